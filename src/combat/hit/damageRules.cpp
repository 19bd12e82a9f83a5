#include "combat/hit/damageRules.h"

#include <algorithm>
#include <cmath>

#include "base/battleClock.h"
#include "base/client.h"
#include "base/debugPrint.h"
#include "base/formulas.h"
#include "base/global.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/statistics/combatDataComp.h"
#include "combat/buff/buffDataMgr.h"
#include "combat/fighter/player.h"
#include "combat/hit/damageRow.h"
#include "combat/hit/weakness.h"
#include "combat/skill/funcs/companionFuncs.h"
#include "combat/skill/skillInfo.h"
#include "combat/skill/skillInterFace.h"
#include "record/userMgr.h"

namespace {

using DamageSide = DamageSource::Side;

bool HasCompanionPassives(const clsBaseFighter& fighter) {
  return fighter.IsPlayer() || fighter.IsMercenary();
}

DamageSource SourceOfHit(const SkillContext& context, const DamageRow& row) {
  const auto& [Attacker, Hitter, Skill, Hit] = context;
  const bool isOfSkill =
      Hit.DamageId == DamageRow::kOfSkill || Skill.SkillType >= SkillInfo::kDodge;
  const int code = Hit.HitDamageType != 0 ? Hit.HitDamageType
                   : isOfSkill            ? Skill.SkillType
                                          : row.DamageType;
  return DamageSource::Of(code, {.atk = Attacker.GetAtk(),
                                 .magAtk = Attacker.GetMagAtk(),
                                 .fixedDamage = Hit.BaseAttackDamage,
                                 .targetMaxHp = Hitter.GetMaxHp(),
                                 .targetHpPercent = Hit.TargetHpPecDamage});
}

// The factor of a critical hit, or none.
std::optional<double> RollCrit(SkillContext& context, DamageSide side, const DamageChange& change) {
  const clsBaseFighter& Attacker = context.Attacker;
  const double rate =
      side == DamageSide::Physical ? Attacker.GetCritRate() : Attacker.GetMagCritRate();
  const double chance =
      std::min((rate + context.Hit.CritPerc) * 100 + change.AddCritPercent, 100.0);
  const auto [moreChance, moreDamage] =
      HasCompanionPassives(Attacker) ? SkillFuncs::CompanionCrit(context) : std::pair(0.0, 0.0);
  if (!RollsUnder(chance + moreChance)) return {};
  return CritFactorOf(
      Attacker.GetCritFactor() + change.AddCritDamagePercent / 100 + moreDamage / 100,
      context.Hitter.GetCritFactorResist());
}

double WithDamageSkills(double factor, const std::vector<PassiveSkills::DamageSkill>& skills,
                        SkillContext& context) {
  for (std::size_t i = 0; i < skills.size(); ++i) {
    const PassiveSkills::DamageSkill entry = skills[i];
    if (!entry.isOn) continue;
    context.Hit.OnDamageSkillLevel = entry.level;
    SkillContext swapped{context.Hitter, context.Attacker, context.Skill, context.Hit};
    const Value percent = entry.skill->HitSkillEffect(entry.isSwapped ? swapped : context);
    factor = WithPassivePercent(factor, percent.Number());
  }
  return factor;
}

double ComboFactor(SkillContext& context) {
  const clsCombatDataComp* const sums = CombatDataOf(&context.Attacker);
  context.Hit.ComboNum = sums ? sums->GetCombatNum() : 0;
  return sums ? WithDamageSkills(1, context.Attacker.passives.SkillOnCombo, context) : 1;
}

double CheckHitPassivePec(SkillContext& context, double factor) {
  factor = WithDamageSkills(factor, context.Attacker.passives.SkillOnDoDamage, context);
  factor = WithDamageSkills(factor, context.Hitter.passives.SkillOnTakeDamage, context);
  if (HasCompanionPassives(context.Attacker)) factor *= SkillFuncs::CompanionDamageFactor(context);
  if (HasCompanionPassives(context.Hitter)) factor *= SkillFuncs::CompanionHurtFactor(context);
  return factor;
}

double PvpBalanceOf(int SkillId) {
  const StageType type = stage::Type();
  if (type != STAGE_ZHENYING_PVP_TYPE && type != STAGE_SYNC_ARENA_TYPE) return 1;
  const PvpBalanceRow* const row = PvpBalanceRow::kTable.Find(SkillId);
  if (!row) return 1;
  return (type == STAGE_ZHENYING_PVP_TYPE ? row->ZhenYingPVPPec : row->ArenaPVPPec) / 100;
}

// What the level of the skill adds. Companions have it only on the hero's side.
double FixedSkillDamage(const SkillContext& context) {
  const auto& [Attacker, Hitter, Skill, Hit] = context;
  const int upgraded = Hit.UpgradeSkillId != 0     ? Hit.UpgradeSkillId
                       : Skill.UpgradeSkillId != 0 ? Skill.UpgradeSkillId
                       : Skill.IsNormalSkill       ? 0
                                                   : Skill.SkillId;
  const bool isOfHero =
      Attacker.GetOwner() == 1 || Attacker.GetOwner() == ToObjUid(UserMgr().HEROUID);
  if (upgraded == 0 || (Attacker.IsMercenary() && !isOfHero)) return 0;
  const clsPlayer* const holder = SkillFuncs::TalentOwner(Attacker);
  return holder ? SkillInterFace::GetSkillHurt(*holder, upgraded) : 0;
}

// The magazine and its tricks say how hard a gun hits. Whatever else flies goes by its skill alone.
double PowerOfShot(const SkillContext& context) {
  return context.Skill.SkillId == Shooting::kSkill ? context.Hit.DamageRate / 100 : 1;
}

double DefenceAgainst(const SkillContext& context, const DamageSource& source) {
  const auto& [Attacker, Hitter, Skill, Hit] = context;
  if (!source.meetsDefence || source.side == DamageSide::None) return 0;
  const double rate = source.side == DamageSide::Physical
                          ? Hitter.GetDefRate() - Attacker.GetPscPene()
                          : Hitter.GetMagDefRate() - Attacker.GetMagPene();
  return std::max(rate, 0.0) * (1 - Hit.ArmourPiercingRate / 100);
}

double DamageBonus(const SkillContext& context, const DamageSource& source, double percent) {
  const auto& [Attacker, Hitter, Skill, Hit] = context;
  const bool isJuggled = Hitter.GetState() == ActState::FlyUp && !Hitter.hits.IsLaunchedNow();
  return (source.takesBonus ? Attacker.GetAllDamageAdd() : 0) +
         (Hitter.IsMonster() ? Attacker.GetMonsterDamage() : 0) + percent / 100 +
         (isJuggled ? std::max(Attacker.GetFlyHitCombo(), -1.0) : 0);
}

// Rounded up, suppressed or not.
double CalDamageByDJYZ(double Damage, const clsBaseFighter& Attacker,
                       const clsBaseFighter& Hitter) {
  if (!Attacker.IsMonsterFighter() || !Hitter.IsPlayerFighter() || Hitter.GetObjLevel() <= 0) {
    return std::ceil(Damage);
  }
  const HitConst& rules = *HitConst::kTable;
  if (std::ranges::count(rules.DAMAGE_DJYZ_STAGE_TYPE, stage::Type()) == 0) {
    return std::ceil(Damage);
  }
  const int difference = Attacker.GetObjLevel() - Hitter.GetObjLevel();
  return LevelSuppression::Apply(Damage, rules.DAMAGE_DJYZ_BY_LEVEL.PercentAt(difference));
}

void SettleDamage(SkillContext& context, double damage) {
  const auto& [Attacker, Hitter, Skill, Hit] = context;
  Hit.Damage = damage;
  BuffDamageCalculate(Attacker, Hitter, Hit);
  damage = Hit.Damage;
  Hit.Damage = std::ceil(Hitter.shields.AbsorbDamage(damage, Hit));
  Hit.SkillId = Skill.SkillId;
  if (Hit.DeadType == DeathKind::Unset) Hit.DeadType = DeathKind::Launched;
  if (damage > 0) Hitter.health.m_LastDamagedTime = battleClock().NowMs();
  Attacker.battleState.EnterBattle();
  Hitter.battleState.EnterBattle();

  // Online, both wait for the server's word of the loss.
  if (!global().IsLocalMode) return;
  if (clsCombatScene* const battle = BattleOf(Attacker)) {
    battle->damageRecord.UpdateDamageRecord(Attacker.GetObjUid(), Skill.SkillId, Hit.Damage);
  }
  Attacker.battleState.OnSuckBlood(Hitter, Skill.SkillId, Hit.Damage);
}

}  // namespace

bool RollsUnder(double percent) { return host().time.Random(1, 100) <= percent; }

bool RollsHit(const clsBaseFighter& Attacker, const clsBaseFighter& Hitter) {
  return RollsUnder(formula::HitChance(Attacker.GetHitRate(), Hitter.GetDodgeRate()) * 100);
}

void OnDamage(SkillContext& context, const DamageChange& change) {
  const auto& [Attacker, Hitter, Skill, Hit] = context;
  BuffProcess(Attacker, Hitter, Hit);
  if (!RollsHit(Attacker, Hitter)) {
    Hit.IsMiss = true;
    Hit.Damage = 0;
    return;
  }

  const DamageRow& row = DamageRow::Of(Hit.DamageId);
  const DamageSource source = SourceOfHit(context, row);
  const std::optional<double> crit = RollCrit(context, source.side, change);
  const double passiveFactor =
      ComboFactor(context) * PvpBalanceOf(Skill.SkillId) * WeaknessFactor(context);
  DamageTerms terms{
      .skillDamage = FixedSkillDamage(context),
      .attack = source.attack,
      .boxFactor = Hit.BoxFactor.value_or(row.BoxFactor) / 100 * PowerOfShot(context),
      .extra = source.extra,
      .critFactor = crit.value_or(1),
      .passiveFactor = passiveFactor,
      .bonus = DamageBonus(context, source, change.DamagePercent),
      .defence = DefenceAgainst(context, source),
      .reduction = source.meetsReduction ? Hitter.GetAllDamageReduce() : 0,
      .skillReduction = change.DamageReduce / 100,
      .companionDefence = Hitter.IsMercenary() ? std::min(Skill.MercenaryDef, 100.0) / 100 : 0};
  Hit.OriginDamage = std::floor(DamageOf(terms));

  Hit.PassiveDamageAdd = 0;
  terms.passiveFactor = CheckHitPassivePec(context, passiveFactor);
  terms.bonus += Hit.PassiveDamageAdd / 100;
  const double damage = CalDamageByDJYZ(DamageOf(terms), Attacker, Hitter);
  XDEBUG("combat"_n, "damage", damage, "skill", terms.skillDamage, "attack", terms.attack, "box",
         terms.boxFactor, "crit", terms.critFactor, "passive", terms.passiveFactor, "bonus",
         terms.bonus, "defence", terms.defence, "reduction", terms.reduction);

  Hit.IsCrit = crit.has_value();
  SettleDamage(context, damage);
}
