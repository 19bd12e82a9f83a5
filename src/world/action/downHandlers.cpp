// Fainting, losing a part, dying.

#include <algorithm>

#include "base/battleClock.h"
#include "base/client.h"
#include "base/setting.h"
#include "record/userMgr.h"
#include "screen/scene/services.h"
#include "world/action/actionComp.h"
#include "world/action/handlers.h"
#include "world/object/objWalk.h"
#include "world/overhead/overhead.h"

namespace {

// Mercenaries of other owners don't count, so the camera goes only to the hero's own.
bool IsHerosCompanion(const clsSceneObj& object) {
  return object.GetObjKind() == ObjKind::Mercenary &&
         object.GetOwner() == ToObjUid(UserMgr().HEROUID);
}

// From 0 for the foremost. None for a companion that the hero's roster lacks.
std::optional<std::ptrdiff_t> PlaceInLineUp(const clsSceneObj& companion) {
  const clsUserData* const hero = UserMgr().Hero();
  const Ref<clsMercenaryData> record =
      hero ? hero->FindMercenary(companion.GetByName("Id"_n)) : nullptr;
  if (!record) return {};
  const Name places[] = {"攻"_n, "防"_n, "辅"_n};
  // A Location that is none of the three gives 3, behind all of them.
  return std::ranges::find(places, record->GetByName("Location"_n).AsName()) - places;
}

const clsSceneObj* ForemostLivingCompanion(clsBase3DScene& scene) {
  const clsSceneObj* foremost = nullptr;
  ForEachObj(scene, [&](const clsSceneObj& object) {
    if (!IsHerosCompanion(object) || object.GetHp() <= 0 || !PlaceInLineUp(object)) return;
    // The strict comparison keeps the first one visited when two share a place.
    if (!foremost || PlaceInLineUp(object) < PlaceInLineUp(*foremost)) foremost = &object;
  });
  return foremost;
}

// While the hero is dead, the player watches a companion.
void HandCameraOver(const clsSceneObj& dying) {
  constexpr double kDelay = 2;  // seconds
  clsSceneObj* const hero = BoundHero();
  if (!host().camera.locked || !hero || !dying.GetCurScene()) return;
  // A companion's death matters only while the hero is dead too, since the one being watched may
  // have fallen. Then the choice is made again.
  if (hero != &dying && !(hero->IsDead() && IsHerosCompanion(dying))) return;
  // A second death within the delay starts it afresh instead of leaving two timers.
  hero->RemoveTimer("HandCameraOver"_n);
  hero->CreateTimer("HandCameraOver"_n, kDelay, false, [hero] {
    // Two seconds on, the hero may have been revived or have left the scene. The companion is also
    // chosen only now, so one that died in between is passed over.
    if (!hero->IsDead() || !hero->GetCurScene()) return;
    const clsSceneObj* const companion = ForemostLivingCompanion(*hero->GetCurScene());
    if (companion) drama().SetFollowNode(companion->GetEntity());
  });
}

void BeginDeath(clsSceneObj& owner) {
  owner.UpdateDeadStatus();
  HandCameraOver(owner);
  const ObjKind kind = owner.GetObjKind();
  constexpr int kLastWords = 3;
  if (kind == ObjKind::Monster) owner.Chat(kLastWords);
  if ((kind == ObjKind::Monster || kind == ObjKind::Mercenary) && owner.GetCurScene()) {
    owner.GetCurScene()->GetForceField()->RemoveCharacter(owner.GetEntity());
  }
}

// RunDead can get here from the drop and again from the end of the animation; the flag lets DoDead
// run once.
void CompleteDeath(clsSceneObj& owner) {
  if (!std::exchange(owner.reactions.m_IsDoDead, true)) owner.DoDead();
}

}  // namespace

// It falls, lies for its faint time in the last animation but one, and gets up with the last.
bool RunFaint(StateRun& run) {
  const ActionQueue& queue = run.comp.queue;
  std::optional<std::int64_t>& liesSince = run.comp.scratch.m_StartTime;
  const std::int64_t now = battleClock().NowMs();
  // The time is set only when the body starts to lie, so this branch can't cut the fall short.
  // PlayNextAction then takes the last entry, and with the queue empty the end of that animation
  // finishes the state.
  if (liesSince && queue.Size() == 1) {
    if (now - *liesSince >= run.owner.GetFaintTime()) run.comp.PlayNextAction();
    return false;
  }
  if (!run.IsComplete()) return false;
  if (queue.Size() == 0) return run.Finish();

  if (queue.Size() > 1) {
    const Name taken = *queue.GetNextAction();
    run.comp.UpdateActionQue();
    // Only the entry with a single one behind it is looped as the lying pose.
    if (queue.Size() > 1) return false;
    run.comp.PlayAnimation(taken, true);
  }
  liesSince = now;
  if (HpBar* const bar = run.owner.GetBossHpBar()) bar->OnFaintCountDown(run.owner.GetFaintTime());
  return false;
}

// Each animation lasts until it is complete and its entry in PartDeadActionTimes, in milliseconds,
// has passed. With a hold of 1500 and an animation of 900, the last pose stays for 600 more.
// Without entries the animation alone decides.
bool RunPartBreak(StateRun& run) {
  clsActionLimit& limit = run.owner.limit;
  if (limit.IsOff("Faint"_n)) limit.On("Faint"_n, clsActionLimit::kForTheState);
  const std::int64_t now = battleClock().NowMs();
  std::optional<std::int64_t>& start = run.comp.scratch.m_StartTime;
  if (!start) start = now;
  if (!run.IsComplete()) return false;

  if (std::vector<double>& holds = run.owner.reactions.PartDeadActionTimes; !holds.empty()) {
    if (now - *start < holds.front()) return false;
    // Removed so that the next animation is measured against the next entry, from the new start.
    holds.erase(holds.begin());
  }
  start = now;
  if (run.comp.PlayNextAction(true)) return false;
  // Takes back the Faint limit, which was switched on for the length of this state.
  limit.OnStateEnd();
  return run.Finish();
}

// It has no end of its own: the owner is taken away or revived.
bool RunDead(StateRun& run) {
  clsSceneObj& owner = run.owner;
  if (owner.GetBodyBlock()) owner.SetBodyBlock(false);
  if (run.frame == 1) BeginDeath(owner);

  bool& hasDropped = run.comp.scratch.m_Cond2;
  // A monster drops once, at the end of its animation or after ITEM_DROP_DELAY frames, whichever
  // comes first.
  if (owner.GetObjKind() == ObjKind::Monster && !hasDropped &&
      (run.IsComplete() || run.frame >= CONST()["ITEM_CONST"_n]["ITEM_DROP_DELAY"_n].Int())) {
    hasDropped = true;
    owner.OnDrop();
    // A body with a DeadType completes its death along with the drop, without waiting for the
    // animation. The type is cleared as it is read.
    if (std::exchange(owner.reactions.m_DeadType, DeadType::None) != DeadType::None) {
      CompleteDeath(owner);
    }
  }
  if (!run.IsComplete() || owner.GetState() != ActState::Dead) return false;
  CompleteDeath(owner);
  // DoDead may have changed the state, so it is asked again before the next animation of the dead
  // plays.
  if (owner.GetState() == ActState::Dead) run.comp.PlayNextAction(true);
  return false;
}
