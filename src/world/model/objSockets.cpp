/*
 * Keeps the two socket nodes found by LookUp and turns them into world and screen points on
 * demand.
 */
#include "world/model/objSockets.h"

#include "base/screenPoint.h"
#include "world/object/clsSceneObj.h"

void ObjSockets::LookUp() {
  const Ref<Model> model = m_Owner.GetEntity();
  m_BloodNode = model->Child("bloodpoint"_n);
  m_CenterNode = model->Child("center"_n);
}

Vec3 ObjSockets::PointOf(const Ref<SceneNode>& node) const {
  // An object at height 20 without the socket gives 120.
  return node ? node->WorldPosition() : m_Owner.GetPosition() + Vec3{0, 100, 0};
}

Vec3 ObjSockets::GetBloodScenePos() const { return math::WorldToScreen(GetBloodPoint()); }

Vec3 ObjSockets::GetCenterScenePos() const { return math::WorldToScreen(GetCenterPoint()); }
