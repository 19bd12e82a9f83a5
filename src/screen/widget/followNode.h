#pragma once

#include "host/gui/actions.h"
#include "host/scene/sceneNode.h"

namespace action {

// Follow for a node of the 3-D world: the widget stays over the point that lies `offset` from it.
Action FollowNode(const Ref<SceneNode>& node, const Vec3& offset, double life, double near = 0,
                  double far = 0, double factor = 1);

}  // namespace action
