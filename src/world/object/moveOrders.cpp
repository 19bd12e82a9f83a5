/*
 * Carries out the server's orders that place an object, walk it or stop its walk. Each handler
 * looks the object up by its uid and does nothing to the scene if there is none. The position may
 * go to the user's record as well or instead, so that a player who is still to be created appears
 * at the right spot.
 */
#include "world/object/moveOrders.h"

#include "base/messages.h"
#include "core/math.h"
#include "link/wire.h"
#include "record/userMgr.h"
#include "world/component/moveComp.h"
#include "world/object/objWalk.h"

namespace {

void c_nobj_teleport(const Value& Uid, double X, double Y, double Face, const Value& /*Effect*/) {
  if (const Ref<clsUserData> user = UserMgr().GetUserDataByUid(Uid)) {
    user->UpdateInfo(Table{{"X", X}, {"Y", Y}});
  }
  const ObjUid uid = ToObjUid(Uid);
  if (!Cur3DScene() || uid == 0) return;

  const auto bring = [&](clsSceneObj& object) {
    // The message's Y is the scene's z; the height is taken from the land at that spot.
    object.SetPosition({X, object.UpdateLandY(X, Y), Y}, false, true);
    object.RotateTo(math::Radians(Face));
  };
  if (clsSceneObj* const object = FindObj(uid)) {
    bring(*object);
    // The dead must not be set idle. One still flung up goes straight to Dead, and its queued
    // state is dropped so that nothing follows.
    if (!object->IsDead()) {
      object->CallState(ActState::Idle, true);
    } else if (object->GetState() == ActState::FlyUp) {
      object->CallState(ActState::Dead, true);
      object->ClearNextState();
    }
  }
  // Mercenaries, monsters and shadows that the object owns are brought to the same spot, whatever
  // they were doing.
  ForEachObj(*Cur3DScene(), [&](clsSceneObj& other) {
    const ObjKind kind = other.GetObjKind();
    const bool canFollow =
        kind == ObjKind::Mercenary || kind == ObjKind::Monster || kind == ObjKind::Shadow;
    if (!canFollow || other.GetOwner() != uid) return;
    bring(other);
    other.CallState(ActState::Idle, true);
  });
}

void c_move_to_pos(const Value& Uid, double FinalX, double FinalZ, double /*Dir*/,
                   double CurSpeed) {
  const double X = wire::FromMilli(FinalX), Z = wire::FromMilli(FinalZ);
  if (const clsSceneObj* const object = FindObj(ToObjUid(Uid))) {
    auto* const move = object->GetCompObj<clsMoveComp>();
    if (move) move->ThirdMoveToPos(X, Z, wire::FromMilli(CurSpeed));
    return;
  }
  // Who is still to appear does so where he has gone meanwhile. With a speed it is but a heading.
  const Ref<clsUserData> user = UserMgr().GetUserDataByUid(Uid);
  if (!user || CurSpeed > 0) return;
  // The record's Y is the second axis of the ground, which the scene calls z.
  user->SetX(X);
  user->SetY(Z);
}

void c_hero_cancel_move_to(const Value& Uid) {
  if (clsSceneObj* const object = FindObj(ToObjUid(Uid))) object->CancelMoveTo();
}

}  // namespace

void InstallMoveHandlers() {
  INSTALL_HANDLER(c_nobj_teleport);
  INSTALL_HANDLER(c_move_to_pos);
  INSTALL_HANDLER(c_hero_cancel_move_to);
}
