#pragma once

#include "base/setting.h"

// Tells of attributes and kinds of widgets that clsCompBaseUI does not know: they would do nothing,
// and nobody would see why.
void CheckLayout(const Table& layout, const Setting::Complain& complain);

// For tables that point at widgets: a complaint if there is no such layout or if it lacks the
// widget, should one be named, or else nothing.
std::string MissingWidget(Name layout, Name widget);

// Whether a widget of a layout lies in another one.
bool IsWidgetIn(Name layout, Name outer, Name widget);
