#include "combat/hit/dealing.h"

#include <cmath>

#include "base/global.h"
#include "combat/ai/monsterAi.h"
#include "combat/battle/combatScene.h"
#include "combat/camp.h"
#include "combat/fighter/monster.h"
#include "combat/hit/damageRow.h"
#include "combat/skill/funcs/damageFuncs.h"
#include "combat/skill/skillInfo.h"

namespace {

void BreakMechanism(SkillContext& strike) {
  const auto& [Attacker, Hitter, Skill, Hit] = strike;
  const clsMonster* const monster = AsMonster(&Hitter);
  if (!monster || !monster->IsBreakable()) return;
  Hit.IsCrit = false;
  Hit.Damage = std::ceil(Hitter.GetMaxHp() / 2);
  Hit.SkillId = Skill.SkillId;
  if (Hit.DeadType == DeathKind::Unset) Hit.DeadType = DeathKind::Launched;
  Hitter.health.SubHp(Hit);
}

void RunHitPhase(SkillContext& strike, StruckBy by) {
  const auto& [Attacker, Hitter, Skill, Hit] = strike;
  Skill.HitSkillEffect(strike);
  clsCombatScene* const battle = BattleOf(Attacker);
  if (by == StruckBy::Volume && battle && Attacker.m_IsFetterSkill && Hit.Damage > 0) {
    battle->DispatchEvent("FETTER_DAMAGE"_n,
                          {Table{{"MId"_n, Attacker.GetId()}, {"Damage"_n, Hit.Damage}}});
  }
  if (clsMonsterAi* const ai = Hitter.GetAiMgr()) ai->threat.OnHit(&Attacker, Hit);
}

void NoteKillingBlow(clsBaseFighter& Hitter, const clsBaseFighter& Attacker, const HitInfo& hit) {
  clsMonster* const monster = AsMonster(&Hitter);
  if (monster && Hitter.GetHp() <= 0) monster->dropinfo = {hit.HitPoint, Attacker.GetPosition()};
}

void ShowStrike(clsBaseFighter& Hitter, HitInfo& hit) {
  Hitter.hits.OnHitEffect(hit);
  if (!hit.Silent) Hitter.hits.OnHitAudio(hit);
}

}  // namespace

bool CheckCamp(int CheckType, const clsBaseFighter& Attacker, const clsBaseFighter& Hitter) {
  const CampMgr& camps = campMgr();
  const int camp = Hitter.GetCamp();
  switch (CheckType) {
    case 1: return camps.IsEnemy(Attacker.GetCamp(), camp);
    case 2: return camps.IsSameCamp(Attacker.GetCamp(), camp);
    case 4: return camp == camps.CAMP.MONSTER || camp == camps.CAMP.MONSTER_D;
    case 6: return &Attacker == &Hitter;
    default: return true;
  }
}

void DealStrike(SkillContext& strike, StruckBy by) {
  const auto& [Attacker, Hitter, Skill, Hit] = strike;
  if (Hit.AtkType.Empty()) Hit.AtkType = Attacker.GetAtkType();
  Hitter.hits.MarkHit();
  if (Skill.SkillType != SkillInfo::kNoTriggers && Attacker.IsRunHere()) {
    Attacker.passives.DoSkillOnLocalAttack(Hitter, Skill, Hit);
  }

  const bool isVolume = by == StruckBy::Volume;
  const bool onlyBreaks = isVolume && Hit.DamageId == DamageRow::kBreaker;
  const bool isAttackers = by == StruckBy::AimedMissile || (isVolume && Skill.IsLockTarget);
  if (Hitter.IsRunHere() || isAttackers) {
    onlyBreaks ? BreakMechanism(strike) : RunHitPhase(strike, by);
  } else if (global().IsLocalPerformance) {
    Hit.IsLocalPerformance = true;
    onlyBreaks ? BreakMechanism(strike) : SkillFuncs::ImitateHit(strike);
    Hit.IsLocalPerformance = false;
  }
  NoteKillingBlow(Hitter, Attacker, Hit);
  ShowStrike(Hitter, Hit);
}

void DealPlainHit(clsBaseFighter& Hitter, HitInfo& hit) {
  if (Hitter.IsDead() || Hitter.GetNoHurt() || !hit.Attacker) return;
  clsBaseFighter& Attacker = *hit.Attacker;
  Hitter.hits.MarkHit();
  hit.AttackerId = Attacker.GetObjUid();
  if (hit.AtkType.Empty()) hit.AtkType = Attacker.GetAtkType();

  const SkillInfo* const skill = Attacker.IsMonster()
                                     ? SkillInfo::kTable.Find(SkillInfo::kMonsterHit)
                                     : Attacker.casting.m_CurSkillInfo;
  if (skill) {
    SkillContext blow{Attacker, Hitter, *skill, hit};
    OnHitProcDamage(blow);
  }
  Hitter.hits.Parries(hit) ? Hitter.hits.Rebound(hit) : Hitter.hits.OnHitProcPhysical(hit);
  ShowStrike(Hitter, hit);
  if (clsMonsterAi* const ai = Hitter.GetAiMgr()) ai->threat.OnHit(&Attacker, hit);
  NoteKillingBlow(Hitter, Attacker, hit);
}

void OnHitProcDamage(SkillContext& blow, const DamageChange& change) {
  const auto& [Attacker, Hitter, Skill, Hit] = blow;
  OnDamage(blow, change);
  if (Hitter.GetHp() <= Hit.Damage) Hitter.hits.EndHurtTint();
  const clsMonster* const monster = AsMonster(&Hitter);
  clsPartData* const part = monster ? monster->parts.GetPartById(Hit.PartId) : nullptr;
  part ? part->Take(Hit) : Hitter.health.SubHp(Hit);
}
