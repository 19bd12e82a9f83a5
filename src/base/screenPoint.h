#pragma once

#include "core/handle.h"
#include "core/vec.h"

class Node;

// Between the world, the device and the 1280 x 720 design space of the widgets.
namespace math {

// Where a world point shows in the design space, stretched over the whole device, and its distance
// along the view.
Vec3 WorldToScreen(const Vec3& point = {});

// A point counted from a widget's top-left corner. Without a widget the point stays as it is.
Vec2 ConvertToUIWorldSpace(const Ref<Node>& widget, double x = 0, double y = 0);
// A point in device pixels.
Vec2 ConvertPointUIWorldSpace(double x = 0, double y = 0);

}  // namespace math
