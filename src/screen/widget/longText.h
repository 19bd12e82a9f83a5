#pragma once

#include <string>

#include "core/name.h"

class clsCompBaseUI;

// A text that may be longer than its place, in a list of the view. The layout of its only row has
// the label "ContentLab", which is as wide as the row.
void ShowLongText(clsCompBaseUI& view, Name list, const std::string& layout,
                  const std::string& text);
