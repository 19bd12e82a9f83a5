#pragma once

#include "base/setting.h"

// Tells of attributes and kinds of widgets that clsCompBaseUI does not know: they would do nothing,
// and nobody would see why.
void CheckLayout(const Table& layout, const Setting::Complain& complain);

// For tables that point at widgets: a complaint if the layout lacks that one, or else nothing.
std::string MissingWidget(Name layout, Name widget);
