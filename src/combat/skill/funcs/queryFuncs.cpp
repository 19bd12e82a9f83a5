// What the phases of skills may ask about the hit, the fighters and the stage.

#include <algorithm>
#include <cmath>

#include "base/battleClock.h"
#include "base/rule/ruleBook.h"
#include "combat/ai/monsterAi.h"
#include "combat/battle/stage/stage.h"
#include "combat/fighter/player.h"
#include "combat/services.h"
#include "combat/skill/funcs/acting.h"
#include "combat/skill/funcs/companionFuncs.h"
#include "combat/skill/funcs/skillFuncs.h"
#include "combat/skill/skillInfo.h"
#include "combat/skill/skillInterFace.h"
#include "core/math.h"
#include "record/sheetRows.h"

namespace SkillFuncs {
namespace {

using MaybeTrue = std::optional<bool>;  // nothing where the question does not apply

// ---- The hit

bool IsHitterEnemy(SkillContext& context, bool OnlyMainCamp) {
  return context.Attacker.IsEnemyOf(context.Hitter, OnlyMainCamp);
}
bool HasHitAnybody(SkillContext& context) { return context.Attacker.progress.m_AttackEnemy; }
int CountOfTargets(SkillContext& context) { return context.Attacker.strikes.m_TargetListNum; }
bool IsMissileAtEnd(SkillContext& context) { return context.Hit.IsMissileEnd; }
int MissileHitCount(SkillContext& context) { return context.Hit.HitObjCount; }
int HitsOnThisTarget(SkillContext& context) { return context.Hit.CurHitTime; }

std::optional<int> MissileSerialNumber(SkillContext& context) {
  const HitInfo& hit = context.Hit;
  if (hit.MissileId == 0 && hit.MissileSerialNum == 0) return {};
  return hit.MissileSerialNum;
}

Value ReasonOfHit(SkillContext& context) {
  return context.Hit.HitReason.Empty() ? Value() : Value(context.Hit.HitReason);
}

double DistanceFromBox(SkillContext& context) {
  const std::optional<Vec3>& centre = context.Hit.AtkBoxPos;
  return centre ? std::sqrt(math::Dist2D(*centre, context.HitterPosition())) : 0;
}

// The hitter of a missile's end is where that has ended.
Vec3 PlaceOf(SkillContext& context, clsBaseFighter* Target) {
  return Target ? Target->GetPosition() : context.HitterPosition();
}

double DistanceBetween(SkillContext& context, clsBaseFighter* Fighter, clsBaseFighter* Target) {
  const Vec3& from = (Fighter ? *Fighter : context.Attacker).GetPosition();
  return std::sqrt(math::Dist2D(from, PlaceOf(context, Target)));
}

// ---- The cast

bool IsOneOfSkills(SkillContext& context, const OneOrList<int>& SkillIds) {
  return std::ranges::count(SkillIds, context.Skill.SkillId) > 0;
}

MaybeTrue IsCastingSkill(SkillContext& context, int SkillId) {
  const SkillInfo* const skill = context.Attacker.casting.m_CurSkillInfo;
  return skill && skill->SkillId == SkillId ? MaybeTrue(true) : std::nullopt;
}

bool WasCutShort(SkillContext& context, int SkillId) {
  const Casting& casting = context.Attacker.casting;
  return casting.m_IsLastSkillCut && casting.m_LastSkillId == SkillId;
}

bool IsInJointAttack(SkillContext& context) {
  const clsMonsterAi* const ai = context.Attacker.GetAiMgr();
  return context.Attacker.m_IsFetterSkill || (ai && ai->attack.IsInJointSkill());
}

bool MayChangeShape(SkillContext& context) {
  const ActState state = context.Attacker.GetState();
  return state == ActState::Idle || state == ActState::Move;
}

// ---- Fighters

double AttackOf(clsBaseFighter* Target) { return Target ? Target->GetAtk() : 0; }
double MagicAttackOf(clsBaseFighter* Target) { return Target ? Target->GetMagAtk() : 0; }
bool IsTheHero(clsBaseFighter* Target) { return Target && Target->HasHeroUid(); }

bool IsControlledHere(SkillContext& context, clsBaseFighter* Target) {
  return (Target ? *Target : context.Attacker).IsRunHere();
}

MaybeTrue IsMonsterOfId(clsBaseFighter* Target, int MonsterId) {
  return Target && Target->IsMonster() ? MaybeTrue(Target->GetId() == MonsterId) : std::nullopt;
}

MaybeTrue IsMercenaryOfId(clsBaseFighter* Target, int MercenaryId) {
  if (!Target || !(Target->IsPlayer() || Target->IsMercenary())) return {};
  return Target->GetId() == MercenaryId;
}

std::string RoleOf(clsBaseFighter* Target) {
  const auto* const row = Target ? MercenarySheetRow::kTable.Find(Target->GetUseMid()) : nullptr;
  return row && row->fields["Location"_n] ? row->fields["Location"_n].ToText() : "无";
}

double FixedDefenceOfSkill(SkillContext& context, int SkillId) {
  const clsPlayer* const player = TalentOwner(context.Attacker);
  return player ? SkillInterFace::GetSkillDefense(*player, SkillId) : 0;
}

double GemValue(SkillContext& context, int ItemId) {
  return godBodyService().GetPassiveValue(context.Attacker.GetObjUid(), ItemId);
}

// ---- Their AI

bool IsLockedTarget(SkillContext& context, clsBaseFighter* CheckTarget) {
  return OwnTargetOf(context.Attacker) == CheckTarget;
}

bool HasAiSkill(clsBaseFighter* Target, int SkillId) {
  return Target && Target->GetAiMgr() && Target->GetAiMgr()->skills.ListsRealSkill(SkillId);
}

// A fighter or its uid; 0 = no lock, -1 = it keeps the target that it has.
void LockAiOn(clsBaseFighter* Fighter, Value LockTarget) {
  clsMonsterAi* const ai = Fighter ? Fighter->GetAiMgr() : nullptr;
  if (!ai) return;
  if (LockTarget.IsNumber()) ai->targets.LockTargetUid = ToObjUid(LockTarget);
  if (const auto target = LockTarget.Object<clsBaseFighter>()) {
    ai->targets.LockTargetUid = target->GetObjUid();
  }
}

// ---- The stage

int ArenaShieldPercent() { return 50; }

std::optional<int> ArenaKind() {
  const StageType type = stage::Type();
  if (type == STAGE_SYNC_ARENA_TYPE || type == STAGE_GUILD_PVP_TYPE) return 1;
  if (type == STAGE_ARENA_TYPE || type == STAGE_EXPLORE_FIGHT_TYPE) return 2;
  return {};
}

bool HasStageJustBegun(double LimitTime) {
  return battleClock().GetTime() - stage::InstMgr().run.CurrentTime <= LimitTime;
}

}  // namespace

void AddQueryFuncs(RuleBook<SkillContext>& book) {
  book.Add<IsHitterEnemy>("是否敌人", {false});
  book.Add<HasHitAnybody>("是否击中某人");
  book.Add<CountOfTargets>("目标总数");
  book.Add<IsMissileAtEnd>("是否箭矢结束");
  book.Add<MissileHitCount>("箭矢命中数量");
  book.Add<HitsOnThisTarget>("子弹命中次数");
  book.Add<MissileSerialNumber>("获取子弹编号");
  book.Add<ReasonOfHit>("获取命中来源");
  book.Add<DistanceFromBox>("中心距离");
  book.Add<PlaceOf>("获取位置", {Value()});
  book.Add<DistanceBetween>("目标距离", {Value(), Value()});

  book.Add<IsOneOfSkills>("是否技能");
  book.Add<IsCastingSkill>("是否正在施放技能");
  book.Add<WasCutShort>("是否是切换技能");
  book.Add<IsInJointAttack>("合击技能中");
  book.Add<MayChangeShape>("是否符合切换造型");

  book.Add<AttackOf>("获取攻击");
  book.Add<MagicAttackOf>("获取法强");
  book.Add<IsTheHero>("是否主角");
  book.Add<IsControlledHere>("是否拥有控制权", {Value()});
  book.Add<IsMonsterOfId>("是否怪物ID");
  book.Add<IsMercenaryOfId>("是否佣兵ID");
  book.Add<RoleOf>("获取目标职业");
  book.Add<FixedDefenceOfSkill>("获取固定防御");
  book.Add<GemValue>("宝石加值");

  book.Add<IsLockedTarget>("是否是锁定目标", {Value()});
  book.Add<HasAiSkill>("是否拥有AI技能");
  book.Add<LockAiOn>("设置AI锁定目标");

  book.Add<ArenaShieldPercent>("竞技场护盾系数");
  book.Add<ArenaKind>("是否在竞技场");
  book.Add<HasStageJustBegun>("是否副本刚开始", {30});
}

}  // namespace SkillFuncs
