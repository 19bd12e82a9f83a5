#pragma once

#include <string>
#include <string_view>

#include "host/gui/label.h"

// Colour and outline of texts by style names such as "m1" or "t7", from setting/font_style_cfg.

// Fails with the name of a style that the table lacks. Font and size stay.
void SetFontStyle(const Ref<Label>& label, Name style);

// What a player has typed, for a label: no character of it is markup or names a style.
std::string PlainText(std::string_view typed);

// Sets a text in which a style's name in brackets begins that style and "#n" ends it:
// "[t9]12#n/20".
void MatchFontStyle(const Ref<Label>& label, std::string_view text);
