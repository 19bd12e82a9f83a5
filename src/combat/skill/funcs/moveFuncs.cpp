// Effect functions that move their caster, and those that give a partner or a trap its chance.

#include <algorithm>
#include <cmath>

#include "base/battleClock.h"
#include "base/client.h"
#include "base/const.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/rule/ruleBook.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/stage/stage.h"
#include "combat/fighter/fighter.h"
#include "combat/simulation.h"
#include "combat/skill/funcs/acting.h"
#include "combat/skill/funcs/skillFuncs.h"
#include "combat/skill/skillInfo.h"
#include "combat/wire.h"
#include "core/math.h"
#include "world/component/forceMoveComp.h"
#include "world/kind/triggerRow.h"
#include "world/object/ground.h"

namespace SkillFuncs {
namespace {

void PlaceTrap(SkillContext& context, Id<TriggerRow> trap, double OffsetDistance,
               bool IsPriorLockEnemy) {
  const clsBaseFighter& caster = context.Attacker;
  if (!trap.Find()) return;
  const clsSceneObj* const enemy = IsPriorLockEnemy ? caster.targets.GetAimedEnemy() : nullptr;
  const Vec3 at = enemy ? enemy->GetPosition() : caster.PointAhead(OffsetDistance);
  const int SkillId = context.Skill.SkillId;
  if (global().IsLocalMode) {
    simulation().CreateTrap(trap.Int(), {at.x, at.z}, caster.GetObjUid(), SkillId);
  } else {
    for_caller().Send("s_create_trap"_n,
                      {caster.GetUid(), trap.Int(), wire::Milli(at.x), wire::Milli(at.z), SkillId});
  }
}

void CallForPartner(SkillContext& context, clsBaseFighter* Target, int WaitFrame, double Rate) {
  constexpr int kPause = 6000;  // ms
  constexpr int kSureTargets[] = {22837, 20050, 23328};
  if (!global().IsLocalMode) return;
  std::optional<std::int64_t>& last = context.Attacker.effectMemory.m_JiBanCooldown;
  if (last && battleClock().NowMs() - *last <= kPause) return;
  last = battleClock().NowMs();

  clsCombatScene* const battle = BattleOf(context.Attacker);
  if (!battle || !Target || stage::IsAsyncArenaStage()) return;
  if (!std::ranges::count(kSureTargets, Target->GetId()) && host().time.Random(1, 100) > Rate) {
    return;
  }
  battle->DispatchEvent("FETTER_SKILL_EVENT"_n,
                        {Target->GetUid(), context.Skill.SkillId, WaitFrame, &context.Attacker});
}

// ---- Moves

void FacePoint(clsBaseFighter& mover, const Vec3& point) {
  if (GroundDistance(point, mover.GetPosition()) < 1) return;
  mover.SetRotationY(math::Point2Rotation(point, mover.GetPosition()));
}

void Push(clsBaseFighter& mover, ForceMove move) {
  mover.GetCompObj<clsForceMoveComp>()->StartForceMove(std::move(move));
}

void StandBefore(clsBaseFighter& mover, const Vec3& aim, double gap) {
  const Vec3 from = mover.GetPosition();
  Vec3 to = from + StepTowards(math::Point2Rotation(from, aim)) * (GroundDistance(from, aim) - gap);
  to.y = mover.UpdateLandY(to.x, to.z);
  FacePoint(mover, aim);  // it may end on the very point
  mover.SetPosition(mover.FixPosition(to, {.CheckCollision = true}));
  FacePoint(mover, aim);
  mover.GetCompObj<clsForceMoveComp>()->TellLeap(from);
}

void Teleport(SkillContext& context, double OffsetDistance, double DelayFrame, bool IsUseTarget,
              clsBaseFighter* Target, std::optional<Vec3> DstPos) {
  clsBaseFighter& mover = context.Attacker;
  Ref<clsSceneObj> target;
  if (IsUseTarget) target = Target ? Target : OwnTargetOf(mover);
  ActAfter(mover, DelayFrame, [&mover, target, DstPos, OffsetDistance] {
    if (target) {
      StandBefore(mover, target->GetPosition(), OffsetDistance + target->GetRadius());
    } else if (DstPos) {
      StandBefore(mover, *DstPos, OffsetDistance);
    }
  });
}

// Of the frames and the speed, the one that is left out follows from the other.
void Dash(SkillContext& context, double MoveLength, std::optional<double> MoveFrame,
          std::optional<double> MoveSpeed, bool IsReverse, double DelayFrame, bool IsLockEnemy,
          bool IsAllowControl, double LimitAngle) {
  clsBaseFighter& mover = context.Attacker;
  const bool hasStruck = &context.Hitter != &mover;
  const Ref<clsSceneObj> struck = &context.Hitter;
  ActAfter(mover, DelayFrame, [=, &mover] {
    double length = MoveLength;
    if (IsLockEnemy) {
      const clsSceneObj* const target = hasStruck ? struck.Get() : OwnTargetOf(mover);
      if (!target) return;
      FacePoint(mover, target->GetPosition());
      length += GroundDistance(mover.GetPosition(), target->GetPosition());
    }
    const double speed =
        std::max(1.0, MoveSpeed.value_or(length / std::max(1.0, MoveFrame.value_or(1))));
    const double frames = std::max(1.0, MoveFrame.value_or(length / speed));
    Push(mover, {{speed},
                 {static_cast<int>(std::lround(frames))},
                 IsReverse,
                 IsAllowControl,
                 math::Radians(LimitAngle)});
  });
}

void StopDash(SkillContext& context) {
  context.Attacker.GetCompObj<clsForceMoveComp>()->EndForceMove();
}

void Dodge(SkillContext& context, const std::vector<double>& MoveSpeedList,
           const std::vector<int>& MoveFrameList, double DelayFrame) {
  clsBaseFighter& mover = context.Attacker;
  ActAfter(mover, DelayFrame, [&mover, move = ForceMove{MoveSpeedList, MoveFrameList}] {
    if (!mover.GetMoveCmd()) mover.SetRotationY(mover.GetRotationY() + Const::PI);
    Push(mover, move);
  });
}

}  // namespace

void AddMoveFuncs(RuleBook<SkillContext>& book) {
  book.Add<PlaceTrap>("创建机关", {0, false});
  book.Add<CallForPartner>("羁绊技能事件", {30, 70});
  book.Add<Teleport>("瞬移", {0, 0, false, Value(), Value()});
  book.Add<Dash>("位移", {0, Value(), Value(), false, 0, false, false, 0});
  book.Add<StopDash>("停止位移");
  book.Add<Dodge>("闪避", {0});
}

}  // namespace SkillFuncs
