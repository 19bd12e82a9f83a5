// Choosing skills, and what they do besides their animations.

#include "base/client.h"
#include "combat/ai/api/entries.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/buff/buffMgr.h"
#include "combat/skill/combatMgr.h"

namespace AiApi {
namespace {

bool CanUseSkills(AiContext& c) { return c.ai.CheckCanUseSkill(); }
bool UsesNoSkill(AiContext& c) {
  return !c.ai.attack.IsUsingSkill() && !c.ai.attack.IsPlayingPreAction();
}
bool IsRecovering(AiContext& c) { return c.ai.attack.IsInPostTime(); }
bool HasUsableSkill(AiContext& c, bool /*ForceCheck*/) { return c.ai.ExsitAvailbleSkill(); }
void UseSkillGroup(AiContext& c) { c.ai.UseSkillGroup(); }

clsMonsterSkill* ReadySkill(AiContext& c, const Id<AiSkillRow>& id) {
  clsMonsterSkill* const skill = c.ai.skills.GetSkillById(id.Int());
  if (!skill || !c.ai.skills.IsAvailble(*skill)) return nullptr;
  const SkillInfo* const real = skill->GetRealSkill();
  return !real || CombatMgr::IsCanCastSkill(c.self, *real, nullptr, true) ? skill : nullptr;
}

bool IsSkillReady(AiContext& c, Id<AiSkillRow> id) { return ReadySkill(c, id) != nullptr; }

// A skill that loses the draw cools down as if it had been used.
bool IsSkillReadyByChance(AiContext& c, Id<AiSkillRow> id, double percent) {
  clsMonsterSkill* const skill = ReadySkill(c, id);
  if (!skill) return false;
  if (host().time.Random(1, 100) <= percent) return true;
  skill->StartCooling();
  return false;
}

bool MayUseCommonSkill(AiContext& c) {
  const clsCombatScene* const battle = BattleOf(c.self);
  return battle && battle->hud().arena.CheckCommondCD(c.self.GetObjUid());
}

void BuffTargets(AiContext& c, Id<BuffRow> buff) {
  if (c.ai.GetTargetList().empty()) return;
  const AiSkillRow* const row = c.ai.attack.GetRow();
  BuffArgs args{.CasterFid = c.self.GetObjUid(),
                .Param1 = "AISkill"_n,
                .Param2 = c.self.GetUid(),
                .Param3 = row ? Value(row->id) : Value(),
                .FollowDis = row && row->NeedDistance ? row->NeedDistance->max : 400.0};
  for (const auto& target : c.ai.GetTargetList()) {
    if (target) args.ObjList.push_back(target->GetObjUid());
  }
  c.self.GetBuffMgr().AddBuff(buff.Int(), std::move(args));
}

std::optional<int> CountToSummon(AiContext& c) { return c.self.minions.HasMonsterToCall(); }

void SummonAfter(AiContext& c, double ms) {
  clsMonster& self = c.self;
  const auto summon = [&self] { self.minions.CallMonster(); };
  if (ms <= 0) return summon();
  self.RemoveTimer("CallMonster"_n);
  self.CreateTimer("CallMonster"_n, ms / 1000, false, summon);
}

}  // namespace

void AddSkillEntries(RuleBook<AiContext>& book) {
  book.Add<CanUseSkills>("能使用技能");
  book.Add<UsesNoSkill>("没有使用技能");
  book.Add<IsRecovering>("是否在后摇中");
  book.Add<HasUsableSkill>("有可以使用的技能", {false});
  book.Add<UseSkillGroup>("使用技能组");
  book.Add<IsSkillReady>("可使用指定技能");
  book.Add<IsSkillReadyByChance>("判断是否可成功使用技能", {100});
  book.Add<MayUseCommonSkill>("佣兵使用公共技能");
  book.Add<BuffTargets>("加BUFF");
  book.Add<CountToSummon>("可否召唤小怪");
  book.Add<SummonAfter>("执行召唤小怪", {0});
}

}  // namespace AiApi
