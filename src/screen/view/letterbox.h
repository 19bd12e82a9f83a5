#pragma once

#include "host/gui/node.h"

// Fits a root to the device: the design space lies in its middle, as large as it can be, and bars
// cover what it leaves free. The bars lie above the children that the root has by now, and a press
// on one reaches nothing below.
void AdjustUILayout(const Ref<Node>& root);
