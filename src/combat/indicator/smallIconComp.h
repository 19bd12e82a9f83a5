#pragma once

#include <optional>

#include "world/component/baseComp.h"
#include "world/overhead/widgets.h"

struct EdgeIconPlace {
  Vec2 board, arrow;
  double rotation = 0;  // of the arrow, which points down at 0
  double alpha = 0;
};
// For somebody at this place of the design space, with its depth. None if that is in view.
std::optional<EdgeIconPlace> PlaceEdgeIcon(const Vec3& seen);

// At the edge of the screen: the portrait of a player or a companion who is out of view.
class clsSmallIconComp : public Comp<CompType::SmallIconComp> {
 public:
  explicit clsSmallIconComp(clsSceneObj& owner);

  void OnUpdate() override;
  void OnDestroy() override;

 private:
  Ref<Node> m_ParentPanel;
  Ref<Sprite> m_ImageIconBoard, m_ImageArrrow;
};
