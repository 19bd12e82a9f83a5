#pragma once

#include "host/gui/node.h"

// Fits a root to the device: the design space lies in its middle, as large as it can be, and bars
// cover what it leaves free. A press on a bar reaches nothing else.
void AdjustUILayout(const Ref<Node>& root);
