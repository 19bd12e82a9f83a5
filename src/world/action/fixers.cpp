/*
 * Picks the animation that opens a state from the list given for it, which must not be empty.
 * FixFirstAction goes by the object's state and hands blows, launches, runs, rushes and jumps to a
 * chooser each. Choosing has side effects: a blow can turn the object, and entering Hit clears the
 * queue and stores an index and a speed in the action component, which HitReturn uses again. Hit
 * therefore has to come before HitReturn for the two to match.
 */
#include "world/action/fixers.h"

#include <cmath>

#include "base/client.h"
#include "base/combatConst.h"
#include "base/const.h"
#include "core/math.h"
#include "world/action/actionComp.h"
#include "world/object/clsSceneObj.h"

namespace {

using ActionList = std::span<const Name>;

// With a box position the object turns by the line between that and itself; otherwise it takes the
// attacker's yaw plus half a turn, so that the two face each other. Ranged objects and bosses keep
// their yaw.
void FaceBlow(clsSceneObj& object) {
  const std::optional<Blow>& blow = object.reactions.m_CurHitInfo;
  if (!blow || !blow->attackerYaw || object.IsRanged()) return;
  if (object.GetActionComp().GetActionTemplet() == ACTION_TEMPLET::BOSS) return;
  object.SetRotationY(blow->AtkBoxPos ? math::Point2Rotation(*blow->AtkBoxPos, object.GetPosition())
                                      : *blow->attackerYaw + Const::PI);
}

// By the side that the blow comes from, and as fast as it asks.
Name CheckHitRandom(clsSceneObj& object, ActionList actions) {
  clsActionComp& machine = object.GetActionComp();
  if (object.GetState() == ActState::Hit) {
    const Blow blow = object.reactions.m_CurHitInfo.value_or(Blow());
    FaceBlow(object);
    machine.queue.Clear();
    // AtkDir counts from 1: a 2 picks actions[1]. A 0 or a number past the list falls back to the
    // first action below, at its own speed.
    machine.m_CurHitActIdx = blow.AtkDir - 1;
    machine.m_CurHitAniSpeed = blow.HitAniSpeed;
  }
  if (!machine.m_CurHitActIdx || *machine.m_CurHitActIdx >= actions.size()) return actions.front();
  const Name action = actions[*machine.m_CurHitActIdx];
  object.GetEntity()->Info(action)->AddSpeed(0, machine.m_CurHitAniSpeed);
  return action;
}

// A falling body takes the third entry, if there is one. A player in the air gets the first name
// with "2" added and isn't turned to the blow.
Name CheckHitAir(clsSceneObj& object, ActionList actions) {
  const bool isFalling = object.GetSpeed() && object.GetSpeed()->step.y < 0;
  if (isFalling && actions.size() >= 3) return actions[2];
  if (object.GetObjKind() == ObjKind::Player && object.IsInAir()) {
    return actions.front().Str() + "2";
  }
  FaceBlow(object);
  return actions.front();
}

Name CheckRushAction(clsSceneObj& object, ActionList actions) {
  if (object.IsRanged()) object.CheckSkillAction(object.GetState());  // others have been asked
  const std::optional<double> direction =
      object.GetMoveCmd() ? object.GetMoveCmd() : object.motion.Direction;
  const double turn = direction ? math::easyRad(*direction - object.GetRotationY() + Const::PI) : 0;
  constexpr const char* kSuffixes[] = {"01", "04", "02", "03", "01"};  // by quarters, from ahead
  // Rounds to the nearest quarter: 90 degrees gives 1 and "04", 180 gives 2 and "02", 350 gives 4
  // and "01" again. The index fits the table only while easyRad gives 0 to a full turn.
  const int quarter = static_cast<int>(std::ceil(turn / Const::PI_2 - 0.5));
  return actions.front().Str() + kSuffixes[quarter];
}

Name CheckJumpAction(const clsSceneObj& object, ActionList actions) {
  constexpr int kScytheJob = 3;
  if (object.motion.JumpSeq != 2) return actions.front();
  if (object.IsRanged()) return "gun_jump_up2"_n;
  return object.GetJobId() == kScytheJob ? "sc_jump_up2"_n : "sw_jump_up2"_n;
}

}  // namespace

Name FixFirstAction(clsSceneObj& object, std::span<const Name> actions) {
  switch (object.GetState()) {
    using enum ActState;
    case Born: return object.GetStartAnim().Empty() ? actions.front() : object.GetStartAnim();
    case Hit:
    case HitReturn: return CheckHitRandom(object, actions);
    case HitFly: return CheckHitAir(object, actions);
    case Move:
    case ThornMove: return CheckRunDirection(object, actions);
    case Rush:
    case ThornRush: return CheckRushAction(object, actions);
    case JumpUp: return CheckJumpAction(object, actions);
    case GroundA1: return object.IsRanged() ? AimedAction(actions.front()) : actions.front();
    default: return actions.front();
  }
}

Name CheckRunDirection(const clsSceneObj& object, std::span<const Name> actions) {
  return actions[actions.size() > 1 && object.GetThornState() != 0 ? 1 : 0];
}

Name AimedAction(Name action) {
  constexpr std::string_view kUp = "_up";
  const bool looksUp = host().camera.Forward().y >= Const::PI / 12;
  const std::string_view text = action.Text();
  // A name that already fits is left alone, so asking again with the current action never adds a
  // second suffix.
  if (looksUp == text.ends_with(kUp)) return action;
  return looksUp ? Name(action.Str().append(kUp)) : Name(text.substr(0, text.size() - kUp.size()));
}
