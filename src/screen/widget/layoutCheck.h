#pragma once

#include "base/setting.h"

// Tells of attributes and kinds of widgets that clsCompBaseUI does not know: they would do nothing,
// and nobody would see why.
void CheckLayout(const Table& layout, const Setting::Complain& complain);
