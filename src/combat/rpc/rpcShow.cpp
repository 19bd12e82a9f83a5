// What the server has played for the eye and the ear.

#include "base/client.h"
#include "base/messages.h"
#include "combat/fighter/fighter.h"
#include "combat/rpc/combatRpc.h"
#include "combat/wire.h"
#include "screen/render/audio.h"
#include "screen/render/effectRow.h"
#include "screen/view/uiMgr.h"
#include "world/action/actionComp.h"

bool IsKnownEffect(int EffectId) {
  if (EffectRow::kTable.Find(EffectId)) return true;
  host().app.Log("the server names the unknown effect " + std::to_string(EffectId));
  return false;
}

namespace {

void c_nobj_playaction(ObjUid Uid, const Value& Action, int /*IsLoop*/) {
  clsSceneObj* const object = FindObj(Uid);
  const Name animation = Action.AsKnownName();
  if (object && !animation.Empty()) object->GetActionComp().PlayThenIdle(animation);
}

void c_hit_effects(ObjUid Uid, double X, double Y, double Z, double RotationY,
                   const Value& Effects) {
  clsBaseFighter* const fighter = FighterInBattle(Uid);
  if (!fighter) return;
  for (const auto& [place, id] : Effects) {
    if (!IsKnownEffect(id.Int())) continue;
    fighter->PlayEffect(
        id.Int(), {.OtherPos = wire::Point(X, Y, Z), .OtherRota = wire::Point(0, RotationY, 0)});
  }
}

void c_hit_audio(ObjUid Uid, double X, double Y, double Z, int AudioId) {
  if (clsBaseFighter* const fighter = FighterInBattle(Uid)) {
    fighter->hits.PlayHitSound(AudioId, wire::Point(X, Y, Z));
  }
}

void c_nobj_playeffect(ObjUid Uid, int EffectId, const Value& Pos) {
  clsSceneObj* const object = FindObj(Uid);
  if (!object || uiMgr().GetCurUi() || !IsKnownEffect(EffectId)) return;
  object->PlayEffect(EffectId, {.OtherPos = wire::PlainPoint(Pos)});
}

void c_play_music(int Id) { audio().PlayBgMusic(Id); }
void c_stop_music() { audio().StopBgMusic(); }

}  // namespace

void InstallShowHandlers() {
  INSTALL_HANDLER(c_nobj_playaction);
  INSTALL_HANDLER(c_hit_effects);
  INSTALL_HANDLER(c_hit_audio);
  INSTALL_HANDLER(c_nobj_playeffect);
  INSTALL_HANDLER(c_play_music);
  INSTALL_HANDLER(c_stop_music);
}
