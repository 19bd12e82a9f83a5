#include "combat/buff/effects/buffEffects.h"
#include "combat/fighter/minions.h"
#include "combat/hit/damageRow.h"
#include "combat/hit/damageRules.h"
#include "combat/simulation.h"
#include "combat/skill/combatMgr.h"
#include "combat/skill/funcs/damageFuncs.h"
#include "combat/skill/skillButtons.h"
#include "record/sheetRows.h"
#include "screen/render/effectRow.h"

// Buffs that run skills and their effect functions.
namespace BuffEffects {
namespace {

// That of an effect function of skills.
struct SkillFuncName {
  void Read(RowReader& in) {
    in.Convert(in.Here(), name);
    in.CheckLater([wanted = name] {
      return Book<SkillContext>().Has(wanted) ? "" : "no skill function " + wanted.Str();
    });
  }

  Name name;
};

// What a skill is given to work with. The table check follows a BuffId among them.
struct SkillValues {
  void Read(RowReader& in) {
    given = in.Here();
    Id<BuffRow> buff;
    if (const Value& id = given["BuffId"_n]; id && in.IsTableCheck()) in.Convert(id, buff);
  }

  Value given;
};

void CallSkillFunc(Name func, clsBaseFighter& attacker, clsBaseFighter& hitter, const Args& args,
                   const SkillInfo& skill = SkillInfo::None()) {
  HitInfo hit;
  SkillContext context{attacker, hitter, skill, hit};
  Book<SkillContext>().Call(func, context, args);
}

// ---- Effect functions of skills

void CallByName(BuffContext& c, SkillFuncName func, const Value& first, const Value& second,
                const Value& third, const Value& fourth) {
  if (!Book<SkillContext>().Has(func.name)) return;
  CallSkillFunc(func.name, c.owner, c.owner, {first, second, third, fourth});
}

void HitAround(BuffContext& c, double Radius, double Damage, Id<EffectRow> effect,
               const Value& SocketName) {
  CallSkillFunc("范围受击"_n, c.owner, c.owner, {Radius, Damage, effect.Key(), SocketName});
}

// One that is the caster's strikes nobody once that is gone.
void Burst(BuffContext& c, Id<SkillInfo> skill, double Radius, int CampType, Id<DamageRow> damage,
           Id<EffectRow> effect, const Value& SocketName, bool IsNotSelf, bool IsAttacker) {
  if (IsAttacker && !c.Caster()) {
    if (effect) c.owner.PlayEffect(effect.Int(), {.SocketName = SocketName.AsName()});
    return;
  }
  CallSkillFunc("范围伤害"_n, c.owner, c.Caster() ? *c.Caster() : c.owner,
                {skill.Key(), Radius, CampType, damage.Key(), effect.Key(), SocketName, IsNotSelf,
                 IsAttacker});
}

void SummonBySkill(BuffContext& c, Id<SkillInfo> skill,
                   const std::vector<Id<MonsterSheetRow>>& monsters, const Value& OffsetDirs,
                   const Value& OffsetDistances, const Value& FaceDirs, const Value& SpawnAnims,
                   const Value& IsRandom, const Value& RandomNum, const Value& IsOwnerDieDel,
                   const Value& LimitCallMax) {
  const SkillInfo* const row = skill.Find();
  if (!row) return;
  Table MonsterIds;
  for (const Id<MonsterSheetRow>& monster : monsters) MonsterIds.Push(monster.Key());
  CallSkillFunc("召唤怪物"_n, c.owner, c.owner,
                {MonsterIds, OffsetDirs, OffsetDistances, FaceDirs, SpawnAnims, IsRandom, RandomNum,
                 IsOwnerDieDel, LimitCallMax},
                *row);
}

void SummonByChance(BuffContext& c, Id<MonsterSheetRow> monster, int count, double percent) {
  const Vec3 at = c.owner.GetPosition();
  for (int i = 0; i < count; ++i) {
    if (!RollsUnder(percent)) continue;
    AskForSummon(c.owner, {.Id = monster.Int(),
                           .place = {at.x, at.z},
                           .MissionLv = std::max(c.owner.GetMissionLv(), 1),
                           .Owner = c.owner.GetObjUid()});
  }
}

void StartCoolDown(BuffContext& c, Id<SkillInfo> skill) {
  const SkillInfo* const row = skill.Find();
  if (row) CallSkillFunc("技能冷却"_n, c.owner, c.owner, {skill.Key()}, *row);
}

void ShowCharges(Name button, int count) { skillButtons().SkillCoolDownCount(button, count); }

// ---- Whole skills

// The hit that it answers has been parried.
void CastSkill(BuffContext& c, Id<SkillInfo> skill) {
  if (c.owner.IsDead()) return;
  if (c.hit) c.hit->IsParry = true;
  CombatMgr::InterruptCurSkill(c.owner);
  CallSkillFunc("施放技能"_n, c.owner, c.owner, {skill.Key()});
}

// The options become the variables of the run. Anything but a fighter stands for the owner.
void RunPhase(SkillPhase phase, clsBaseFighter& attacker, BuffContext& c, const Value& target,
              Id<SkillInfo> skill, const SkillValues& options) {
  const SkillInfo* const row = skill.Find();
  if (!row) return;
  const Ref<clsBaseFighter> given = target.Object<clsBaseFighter>();
  clsBaseFighter& hitter = given ? *given : c.owner;
  HitInfo hit = SkillFuncs::CreateHitInfo(attacker, hitter, 0);
  hit.SkillId = skill.Int();
  Table variables;  // the skill may write to them, and the options belong to the row
  for (const auto& [key, value] : options.given) variables.Set(key, value);
  hit.ValueCache = variables;
  row->Run(phase, attacker, hitter, hit);
}

void CallCastSkillFunc(BuffContext& c, const Value& target, Id<SkillInfo> skill,
                       const SkillValues& options) {
  RunPhase(SkillPhase::Attack, c.owner, c, target, skill, options);
}

// The hit is the caster's, for as long as that is there.
void CallHitSkillFunc(BuffContext& c, const Value& target, Id<SkillInfo> skill,
                      const SkillValues& options) {
  RunPhase(SkillPhase::Hit, c.Caster() ? *c.Caster() : c.owner, c, target, skill, options);
}

void RunOwnSkillHit(BuffContext& c) {
  const BuffArgs& args = c.BUFF.args;
  SkillFuncs::RunSkillEffect("update"_n, args.CasterFid, c.owner.GetObjUid(), args.SkillId);
}

void ArmSkillForOwnHits(BuffContext& c, Id<SkillInfo> skill, const SkillValues& SkillParam,
                        const OneOrList<int>& OnAttackId, double TriggerChance, double SkillCd,
                        bool IsEnable) {
  c.owner.passives.EnableSkillOnLocalAttack({.SkillId = skill.Int(),
                                             .SkillParam = SkillParam.given,
                                             .OnAttackId = OnAttackId,
                                             .TriggerChance = TriggerChance,
                                             .SkillCd = SkillCd,
                                             .IsEnable = IsEnable,
                                             .ArmedBy = c.BUFF.GetId()});
}

}  // namespace

void AddSkillEffects(EffectBook& book) {
  book.Add<SummonByChance>(32);
  book.Add<CastSkill>(52);
  book.Add<RunOwnSkillHit>(57);
  book.Add<HitAround>(67, {kNil, kNil});
  book.Add<Burst>(72, {kNil, kNil, false, false});
  book.Add<StartCoolDown>(85);
  book.Add<ShowCharges>(105);
  book.Add<SummonBySkill>(106, {kNil, kNil, kNil, kNil, kNil});
  book.Add<CallCastSkillFunc>(107, {kNil});
  book.Add<CallHitSkillFunc>(108, {kNil});
  book.Add<ArmSkillForOwnHits>(110, {0, 100, 0, true});
  book.Add<CallByName>(111, {kNil, kNil, kNil, kNil});
}

}  // namespace BuffEffects
