/*
 * Brings a companion into the hero's attacks in two ways. InitJointSkill subscribes to the
 * battle's event, and each raise goes through AnswerJointEvent, which hands the skills that match
 * to OnJointEvent. JoinAsPartner is called directly and casts one given skill while the enemies
 * are held. The subscription has a key made of the fighter's uid, so EndJointSkill must run with
 * the same fighter to remove it.
 */
#include "combat/ai/jointAttack.h"

#include <algorithm>

#include "base/client.h"
#include "combat/ai/aiPlaces.h"
#include "combat/ai/monsterAi.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/input/battleTouchMgr.h"
#include "combat/fighter/monster.h"
#include "combat/indicator/tailShadowComp.h"
#include "combat/skill/skillInfo.h"
#include "core/math.h"

namespace {

std::string JointEventKey(const AiContext& context) {
  return "FetterSkillEvent_" + context.self.GetUid().ToText();
}

// 0 stands for a skill that answers nothing, which lets InitJointSkill use this as a yes-or-no
// test.
int JointTriggerOf(const clsMonsterSkill& skill) {
  return skill.GetRealSkill() ? skill.GetRealSkill()->FetterSkillId : 0;
}

void AnswerJointEvent(AiContext& context, clsBaseFighter* target, int SkillId) {
  const clsMonster& self = context.self;
  // An id of 0 would match every skill without a trigger, so it is turned away before the loop.
  if (SkillId == 0 || self.casting.m_NotTriggerFetterSkill) return;
  if (!target || !self.IsEnemyOf(*target, true)) return;
  for (clsMonsterSkill& skill : context.ai.skills.GetSkillDatas()) {
    if (JointTriggerOf(skill) == SkillId) OnJointEvent(context, *target, skill);
  }
}

// Puts the fighter so far from the target, on the side where it stands now.
auto PlacingBeside(clsMonster& self, clsBaseFighter& target, double jointDistance) {
  // The start is taken now, but the target's place is read when the result is called, which may be
  // at the end of an animation. If the target no longer exists by then, its place of now serves
  // instead.
  const Vec3 start = self.GetPosition(), then = target.GetPosition();
  return [&self, enemy = Ref(&target), jointDistance, start, then](bool = true) {
    const Vec3 centre = enemy ? enemy->GetPosition() : then;
    const double distance = math::distance3(start, then);
    Vec3 place = start;
    // From 400 away with a joint distance of 100 the fighter lands a quarter of the way from the
    // target to its start. If it is already as near as that, it stays at its start. A positive
    // joint distance also makes the divisor positive here.
    if (jointDistance < distance) {
      place = math::Lerp(centre, start, jointDistance / distance);
      place = host().world.CheckScenePath(centre, {place.x, centre.y, place.z});
    }
    if (enemy && enemy->IsNoPathTo()) place = host().world.CheckScenePath(start, place);
    self.SetPosition(place);
    if (enemy) FaceAtOnce(self, *enemy);
  };
}

}  // namespace

void InitJointSkill(AiContext& context) {
  clsCombatScene* const battle = CurBattle();
  if (!battle || std::ranges::none_of(context.ai.skills.GetSkillDatas(), JointTriggerOf)) return;
  // The event carries the target's uid and the id of the skill. The context is a member of the AI,
  // so the guard on the AI's life covers both.
  battle->AddEvent(JointEventKey(context), {"FETTER_SKILL_EVENT"_n},
                   IfAlive(&context.ai, [&context](const Raised& event) {
                     AnswerJointEvent(context, FindFighter(ToObjUid(event[0])), event[1].Int());
                   }));
}

void EndJointSkill(AiContext& context) {
  if (clsCombatScene* const battle = BattleOf(context.self)) {
    battle->RemoveEvent(JointEventKey(context));
  }
}

void OnJointEvent(AiContext& context, clsBaseFighter& target, clsMonsterSkill& skill) {
  auto& [self, ai] = context;
  if (!ai.CheckCanUseSkill() || self.IsDead() || ai.attack.IsInJointSkill()) return;
  if (target.IsDead()) return;
  if (math::distance3(self.GetPosition(), target.GetPosition()) > skill.row.CheckArea) return;

  // The shadow is made before any move, while the fighter still stands at its old place.
  clsTailShadowComp& trail = *self.GetCompObj<clsTailShadowComp>();
  trail.SetNeedShadow(false);
  trail.ForceCreateShadow();
  // The real skill must exist. AnswerJointEvent ensures this, since a skill without one has the
  // trigger 0.
  const SkillInfo& real = *skill.GetRealSkill();
  const auto place = PlacingBeside(self, target, real.FetterSkillDist);
  const bool moves = skill.row.NeedDistance && real.FetterSkillDist > 0;
  // With one animation or none the fighter is placed at once; with two or more it is placed when
  // an animation has ended.
  const bool placesLater = real.FetterSkillAct.size() >= 2;
  if (moves && !placesLater) place();
  FaceAtOnce(self, target);

  // The attack has to come after these steps: both the interruption and Run clear whatever attack
  // is set.
  ai.InterruptCurSkill();
  ai.threat.AddHatredValue(target, 1);
  ai.Run(AiStatus::Fight);
  ai.attack.GotoAttack(skill, true);
  if (moves && placesLater) self.progress.AddAnimEndCallback(place);
  if (clsBattleTouchMgr* const touches = CurTouchMgr())
    touches->fetter.FetterHeadView(real.SkillId);
}

void JoinAsPartner(AiContext& context, int FetterPartnerId) {
  auto& [self, ai] = context;
  clsMonsterSkill* const skill = ai.skills.FindByRealSkill(FetterPartnerId);
  clsCombatScene* const battle = BattleOf(self);
  // Tested before the interruption, so a companion that cannot join goes on with what it is doing.
  if (!skill || !battle) return;

  ai.InterruptCurSkill();
  // InterruptCurSkill leaves the fighter's state alone, so the old action has to be ended here.
  self.CallState(ActState::Idle, true);
  // Its enemies stand still for as long as it lasts.
  ai.attack.UseAtOnce(*skill, [hold = battle->ai.Hold(true)] {});
}
