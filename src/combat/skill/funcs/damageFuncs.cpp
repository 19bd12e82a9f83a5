#include "combat/skill/funcs/damageFuncs.h"

#include <cmath>

#include "base/battleClock.h"
#include "base/debugPrint.h"
#include "base/rule/ruleBook.h"
#include "combat/fighter/fighter.h"
#include "combat/hit/damageRow.h"
#include "combat/hit/dealing.h"
#include "combat/skill/funcs/companionFuncs.h"
#include "combat/skill/funcs/reactionFuncs.h"
#include "combat/skill/funcs/skillFuncs.h"
#include "combat/skill/skillInfo.h"
#include "core/text.h"
#include "record/mercenaryMgr.h"

namespace SkillFuncs {

namespace {

// 本地受击表现: the two skills whose hits no LocalPerformanceType describes. Gives 1 for them.
std::optional<int> ImitateSpecialHit(SkillContext& context) {
  constexpr int kCountedShot = 5012, kHealingWave = 9218, kWaveTalent = 271, kWaveHeal = 422;
  if (context.Skill.SkillId == kCountedShot) {
    context.Hit.BaseAttackDamage = context.Hit.MissileSerialNum;
    Damage(context);
    return 1;
  }
  if (context.Skill.SkillId != kHealingWave) return {};
  const double talent = TalentValue(context.Attacker, kWaveTalent);
  if (talent > 0) Heal(context, context.Hitter, kWaveHeal, 100 - talent);
  return 1;
}

void DamageEntry(SkillContext& context, const Value& DamagePercent, double DamageReduce,
                 double AddCritPercent, double /*AddSuckBlood*/, double AddCritDamagePercent) {
  Damage(context, {PercentOf(DamagePercent), DamageReduce, AddCritPercent, AddCritDamagePercent});
}

void SummonerDamageEntry(SkillContext& context, const Value& DamagePercent, double DamageReduce,
                         double AddCritPercent, double AddSuckBlood, double AddCritDamagePercent) {
  const auto& [Attacker, Hitter, Skill, Hit] = context;
  if (!Attacker.IsMonster()) {
    return XDEBUG("combat"_n, "[WARNING](召唤者来源减生命)只有召唤的怪物技能中可以使用此函数");
  }
  clsBaseFighter* const summoner = Attacker.GetOwnerFighter();
  if (!summoner) {
    return XDEBUG("combat"_n,
                  "[WARNING](召唤者来源减生命)没有找到召唤者,请查看技能函数是否错误 skillId = ",
                  Skill.SkillId, ", OwnerUid = ", Attacker.GetOwner());
  }
  SkillContext credited{*summoner, Hitter, Skill, Hit};
  DamageEntry(credited, DamagePercent, DamageReduce, AddCritPercent, AddSuckBlood,
              AddCritDamagePercent);
}

void HealEntry(SkillContext& context, clsBaseFighter* Target, Id<DamageRow> HealId,
               const Value& HealPercent, double BaseHeal, double TargetHpPec) {
  if (Target) Heal(context, *Target, HealId.Int(), PercentOf(HealPercent), BaseHeal, TargetHpPec);
}

}  // namespace

double PercentOf(const Value& percents) {
  if (!percents.IsTable()) return percents.Number();
  return CombinePercents(ReadAs<std::vector<double>>(percents, "percents"));
}

Vec3 HitPointOn(const clsBaseFighter& hitter) {
  if (!hitter.sockets.GetCenterNode()) {
    XDEBUG("combat"_n, text::Format("can not find CenterNode: %s", {hitter.GetName()}));
  }
  return hitter.sockets.GetCenterPoint();
}

void Damage(SkillContext& context, DamageChange change) {
  const auto& [Attacker, Hitter, Skill, Hit] = context;
  if (Hitter.IsDead() || Hitter.GetNoHurt()) return;
  if (Hitter.immunity.m_RushNoHurt && !Skill.IsIgnoreRushNoHurt) {
    Hitter.health.OnEvaded(Attacker);
    return;
  }

  Hit.AttackerId = Attacker.GetObjUid();
  Hit.AttackFlag = true;
  if (Attacker.IsPlayer() || Attacker.IsMercenary()) {
    change.DamagePercent += MercenaryMgr().FetterPercent(Attacker.GetId(), Skill.LearntId());
  }
  if (!Attacker.strikes.m_IsDamageChangeHeal) return OnHitProcDamage(context, change);

  OnDamage(context, change);
  Hit.Heal = std::exchange(Hit.Damage, 0);
  Hit.IsRecover = true;
  Hit.IsCrit = false;
  Hitter.health.AddHp(Hit);
}

void TakeHp(SkillContext& context, double SubValue, bool IsNotShow) {
  const auto& [Attacker, Hitter, Skill, Hit] = context;
  const bool isDodged =
      Hitter.immunity.m_RushNoHurt && Skill.SkillId != 0 && !Skill.IsIgnoreRushNoHurt;
  if (Hitter.IsDead() || Hitter.GetNoHurt() || isDodged) return;
  Hit.AttackerId = Attacker.GetObjUid();
  Hit.Damage = std::ceil(SubValue);
  Hit.HitPoint = HitPointOn(Hitter);
  Hitter.health.SubHp(Hit, IsNotShow);
}

void Heal(SkillContext& context, clsBaseFighter& Target, int HealId, double HealPercent,
          double BaseHeal, double TargetHpPec) {
  if (TargetHpPec > 0) BaseHeal += std::floor(Target.GetMaxHp() * TargetHpPec / 100);
  Target.health.OnHeal(context.Attacker, context.Hit, HealId, HealPercent, BaseHeal);
}

void GiveHp(SkillContext& context, double AddValue, bool IsNotShow) {
  const auto& [Attacker, Hitter, Skill, Hit] = context;
  if (Hitter.IsDead()) return;
  Hit.Attacker = &Attacker;
  Hit.AttackerId = Attacker.GetObjUid();
  Hit.HitPoint = HitPointOn(Hitter);
  Hit.IsRecover = true;
  Hit.Heal = std::ceil(AddValue);
  Hitter.health.AddHp(Hit, IsNotShow);
}

void ImitateHit(SkillContext& context) {
  enum { kStaggers = 0, kHurts = 1, kHeals = 2, kHealsOrStaggers = 4, kHealsOrHurts = 5 };
  if (ImitateSpecialHit(context)) return;
  const auto& [Attacker, Hitter, Skill, Hit] = context;
  int type = Skill.LocalPerformanceType;
  if (type == kHealsOrStaggers || type == kHealsOrHurts) {
    if (Attacker.IsAvailableTarget(TargetType::Friend, &Hitter)) return Heal(context, Hitter);
    if (!Attacker.IsAvailableTarget(TargetType::Enemy, &Hitter)) return;
    type = type == kHealsOrStaggers ? kStaggers : kHurts;
  }
  if (type == kHeals) Heal(context, Hitter);
  if (type == kStaggers || type == kHurts) Damage(context);
  // The true one often arrives together with the blow, and knows where it ends.
  if (type == kStaggers && !Hitter.hits.IsKnockedByServer()) Stagger(context);
}

void RunSkillEffect(Name EffectType, ObjUid AttackerId, ObjUid HitterId, int SkillId) {
  clsBaseFighter *const Attacker = FindFighter(AttackerId), *const Hitter = FindFighter(HitterId);
  const SkillInfo* const skill = SkillInfo::kTable.Find(SkillId);
  if (!Attacker || !Hitter || !skill) return;
  HitInfo hit;
  hit.Attacker = Attacker;
  hit.HitPoint = Hitter->sockets.GetCenterPoint();
  for (const auto& [word, phase] :
       {std::pair("start"_n, SkillPhase::Attack), std::pair("update"_n, SkillPhase::Hit),
        std::pair("end"_n, SkillPhase::End)}) {
    if (word == EffectType) skill->Run(phase, *Attacker, *Hitter, hit);
  }
}

HitInfo CreateHitInfo(clsBaseFighter& Attacker, clsBaseFighter& Hitter, int DamageId, HitInfo hit) {
  hit.Attacker = &Attacker;
  hit.AttackerId = Attacker.GetObjUid();
  hit.Hitter = &Hitter;
  hit.HitPoint = Hitter.GetPosition();
  hit.PartId = 0;
  hit.DamageId = DamageId;
  if (hit.AtkType.Empty()) hit.AtkType = Attacker.GetAtkType();
  return hit;
}

void AddDamageFuncs(RuleBook<SkillContext>& book) {
  book.Add<DamageEntry>("减生命", {0, 0, 0, 0, 0});
  book.Add<SummonerDamageEntry>("召唤者减生命", {0, 0, 0, 0, 0});
  book.Add<TakeHp>("扣除生命", {false});
  book.Add<HealEntry>("加生命", {0, 0, 0, 0});
  book.Add<GiveHp>("增加生命", {false});
  book.Add<ImitateSpecialHit>("本地受击表现");
  book.Add<RunSkillEffect>("技能效果");
}

}  // namespace SkillFuncs
