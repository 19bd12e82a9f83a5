#include "screen/widget/followNode.h"

#include "base/screenPoint.h"

Action action::FollowNode(const Ref<SceneNode>& node, const Vec3& offset, double life, double near,
                          double far, double factor) {
  const auto place = [node, offset]() -> std::optional<Action::Place> {
    if (!node) return std::nullopt;
    const Vec3 seen = math::WorldToScreen(node->WorldPosition() + offset);
    return Action::Place{{seen.x, seen.y}, seen.z};
  };
  return Follow(place, life, near, far, factor);
}
