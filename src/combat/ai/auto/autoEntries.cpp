// What the rules and the judgements of auto-battle may ask and do.

#include "combat/ai/api/entries.h"
#include "combat/ai/auto/autoFightComp.h"
#include "combat/buff/buffRow.h"
#include "combat/fighter/roster.h"
#include "combat/skill/combatMgr.h"

namespace AutoApi {
namespace {

bool Always() { return true; }

// ---- The fighter

bool IsHpAtMost(AutoContext& c, double percent) { return AiApi::HpPercentOf(c.self) <= percent; }
bool HasRage(AutoContext& c, double amount) { return c.self.GetOp() >= amount; }
bool CarriesBuff(AutoContext& c, Id<BuffRow> buff) { return c.self.HasBuff(buff.Int()); }

// Of either side.
bool IsAnyHpAtMost(double percent) {
  return roster().FindIf([percent](const clsBaseFighter& other) {
    return (other.IsHuman() || other.IsMercenary()) && AiApi::HpPercentOf(other) <= percent;
  });
}

// ---- Skills

bool IsSkillReady(AutoContext& c, Id<SkillInfo> id) {
  return id.Find() && CombatMgr::IsCanCastSkill(c.self, *id, nullptr, true);
}
// It asks for an AI skill, and a player holds none.
bool IsSkillReadyByChance(int /*AiSkillId*/, double /*percent*/) { return false; }
void UseSkillGroup(AutoContext& c) { c.controller.UseSkillGroup(); }

// ---- Enemies

bool ExsitEnemy(AutoContext& c) { return c.self.targets.ExsitEnemy(); }
void LockNearestEnemy(AutoContext& c, double keep) { c.controller.LockNearestEnemy(keep); }
bool IsNearTarget(AutoContext& c) { return c.controller.IsNearFollower(); }

AiTargets::List GetTargetList(AutoContext& c, TargetSelect by, double radius, TargetType type,
                              int count) {
  AiTargets::List targets;
  SearchTargets(c.self, {by, radius, type, count}, targets);
  return targets;
}

// ---- Walking

bool IsWalking(AutoContext& c) { return c.self.IsWalking(); }
void FollowTarget(AutoContext& c) { c.controller.RefreshFollow(); }
void MoveToGuide(AutoContext& c) { c.controller.MoveToGuide(); }
void StopMoving(AutoContext& c) { c.controller.StopMoving(); }

}  // namespace
}  // namespace AutoApi

void AutoContext::Describe(RuleBook<AutoContext>& book) {
  book.Add<AutoApi::Always>("真");
  book.Add<AutoApi::IsHpAtMost>("血量少于");
  book.Add<AutoApi::HasRage>("怒气达到");
  book.Add<AutoApi::CarriesBuff>("是否存在BUFF");
  book.Add<AutoApi::IsAnyHpAtMost>("任何队友血量低于");
  book.Add<AutoApi::IsSkillReady>("可使用指定技能");
  book.Add<AutoApi::IsSkillReadyByChance>("判断是否可成功使用技能", {100});
  book.Add<AutoApi::UseSkillGroup>("使用技能组");
  book.Add<AutoApi::ExsitEnemy>("是否存在敌人");
  book.Add<AutoApi::LockNearestEnemy>("锁定最近敌人", {5000});
  book.Add<AutoApi::IsNearTarget>("是否在目标附近");
  book.Add<AutoApi::GetTargetList>("返回目标", {0, 999999999, 0, 1});
  book.Add<AutoApi::IsWalking>("正在移动");
  book.Add<AutoApi::FollowTarget>("跟随目标");
  book.Add<AutoApi::MoveToGuide>("寻路场景路点");
  book.Add<AutoApi::StopMoving>("停止移动");
}
