// Effect functions that bring monsters and orbs into the scene, or take them out.

#include <algorithm>
#include <map>
#include <numeric>

#include "base/const.h"
#include "base/debugPrint.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/rule/ruleBook.h"
#include "combat/battle/stage/stage.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/minions.h"
#include "combat/fighter/shadow.h"
#include "combat/simulation.h"
#include "combat/skill/funcs/picking.h"
#include "combat/skill/funcs/reactionFuncs.h"
#include "combat/skill/funcs/skillFuncs.h"
#include "combat/skill/skillInfo.h"
#include "combat/wire.h"
#include "core/math.h"
#include "record/sheetRows.h"
#include "world/action/actionComp.h"
#include "world/kind/clsDropObj.h"
#include "world/object/ground.h"

namespace SkillFuncs {
namespace {

// A list that goes with the monsters place by place, from 1, and may have gaps.
template <class T>
using ByMonster = std::map<int, T>;

double SummonOffset(const ByMonster<double>& list, int place, bool IsRandom) {
  const double value = list.contains(place) ? list.at(place) : 0;
  return IsRandom && value >= 1 ? host().time.Random(1, static_cast<int>(value)) : value;
}

// At the end of a missile, that is where the caster's monsters come.
enum class SummonAt { Caster, Hitter };

template <SummonAt at>
void SummonMonsters(SkillContext& context, const std::vector<Id<MonsterSheetRow>>& MonsterIds,
                    const ByMonster<double>& OffsetDirs, const ByMonster<double>& OffsetDistances,
                    const ByMonster<double>& FaceDirs, const ByMonster<Name>& SpawnAnims,
                    bool IsRandom, int RandomNum, bool IsOwnerDieDel,
                    std::optional<int> LimitCallMax) {
  clsBaseFighter& caster = context.Attacker;
  const bool isAtHitter = at == SummonAt::Hitter || context.Hit.IsMissileEnd;
  const Vec3 centre = isAtHitter ? context.HitterPosition() : caster.GetPosition();
  const double yaw = caster.GetRotationY();
  ++caster.effectMemory.m_CallMonsterCounts[context.Skill.SkillId];

  PoolVector<int> places(MonsterIds.size());
  std::iota(places.begin(), places.end(), 1);
  if (RandomNum > 0 && RandomNum < std::ssize(places)) places = Drawn(places, RandomNum);

  for (const int place : places) {
    if (LimitCallMax) {
      int& counted = caster.effectMemory.m_CallMonsterNum[context.Skill.SkillId];
      if (counted >= *LimitCallMax) return;
      ++counted;
    }
    const Vec3 step =
        StepTowards(yaw + Const::PI + math::Radians(SummonOffset(OffsetDirs, place, IsRandom)));
    const Vec3 point = host().world.CheckScenePath(
        centre, centre + step * SummonOffset(OffsetDistances, place, IsRandom));
    AskForSummon(caster,
                 {.Id = MonsterIds[place - 1].Int(),
                  .place = {point.x, point.z},
                  .Face = FaceDirs.contains(place) ? yaw / math::Radians(1) + FaceDirs.at(place)
                                                   : host().time.Random(0, 360),
                  .MissionLv = caster.IsMercenary() ? 1 : std::max(caster.GetMissionLv(), 1),
                  .StartAnim = SpawnAnims.contains(place) ? SpawnAnims.at(place) : Name(),
                  .Owner = caster.GetObjUid(),
                  .IsOwnerDieDel = IsOwnerDieDel});
  }
}

int CountSummonCalls(SkillContext& context) {
  return context.Attacker.effectMemory.m_CallMonsterCounts[context.Skill.SkillId];
}

void SummonArea(SkillContext& context, int AreaId, std::optional<int> RandomNum,
                bool IsOwnerDieDel) {
  if (!global().IsLocalMode) return;
  const AreaCall call{RandomNum, context.Attacker.GetObjUid(), IsOwnerDieDel};
  if (!simulation().AddMonsterByAreaId(AreaId, call)) {
    XDEBUG("combat"_n, "Can not find the Area info!");
  }
}

// Beside its caster, for so many seconds. Its camp fights monsters alone, so they have none.
void CastShadow(SkillContext& context, Id<MonsterSheetRow> row, double seconds) {
  clsBaseFighter& caster = context.Attacker;
  if (!global().IsLocalMode || caster.IsMonster() || stage::IsPVPStage()) return;
  clsShadow* const shadow = shadowmgr::CreateShadowObj(caster, row.Int(), caster.PointAhead(120));
  if (shadow) shadow->Delay(seconds, [shadow] { shadow->SelfDestroy(); });
}

// It falls when its present state ends.
void Doom(clsBaseFighter* DeadTarget) {
  if (!DeadTarget || DeadTarget->IsDead()) return;
  DeadTarget->SetHp(0);
  DeadTarget->reactions.m_IsDead = true;
  DeadTarget->m_NextState = ActState::Dead;
}

// ---- Soul orbs

void DropSoul(SkillContext& context, double Prob, double MaxLife) {
  constexpr int kNearest = 300, kFarthest = 1000;
  constexpr int kQuarterTurn = 157;  // hundredths of a radian
  clsBaseFighter& caster = context.Attacker;
  if (!caster.GetCurScene() || host().time.Random(1, 100) > Prob) return;
  const int distance = host().time.Random(kNearest, kFarthest);
  const double aside = host().time.Random(-kQuarterTurn, kQuarterTurn) / 100.0;
  Vec3 landing =
      context.HitterPosition() + StepTowards(caster.GetRotationY() + Const::PI + aside) * distance;
  landing.y = host().world.LandHeight(landing.x, landing.z).value_or(landing.y);
  DropOrb(caster, {.TargetPos = landing, .MaxTime = MaxLife});
}

int CallInSouls(SkillContext& context) {
  return context.Attacker.GetCurScene() ? CallInOrbs(context.Attacker) : 0;
}

// ---- Flying knives

// No hit reaches the knife on its way, at whose end it dies.
void PullKnife(SkillContext& context, clsBaseFighter* knife, double UpHeight, double OffsetDistance,
               int MoveFrame, Name AnimName) {
  if (!knife) return;
  SkillContext pulling{context.Attacker, *knife, context.Skill, context.Hit};
  knife->immunity.m_RushNoHurt = false;
  Catch(pulling, UpHeight, OffsetDistance, MoveFrame, 0);
  knife->immunity.m_RushNoHurt = true;
  knife->GetEntity()->SetAutoUpdate(true);
  if (!AnimName.Empty()) knife->GetEntity()->Play(AnimName, true);
  knife->GetActionComp().ReplaceCallBack([knife](bool, ActState) { knife->DoDead(); });

  std::optional<int>& count = context.Attacker.effectMemory.m_AbsorbKnifeNum;
  count = count.value_or(0) + 1;
}

std::optional<int> TakeKnifeCount(SkillContext& context) {
  return std::exchange(context.Attacker.effectMemory.m_AbsorbKnifeNum, {});
}

}  // namespace

void AddSummonFuncs(RuleBook<SkillContext>& book) {
  const std::initializer_list<Value> usual{Table(), Table(), Table(), Table(),
                                           false,   0,       false,   Value()};
  book.Add<SummonMonsters<SummonAt::Caster>>("召唤怪物", usual);
  book.Add<SummonMonsters<SummonAt::Hitter>>("命中召唤怪物", usual);
  book.Add<CountSummonCalls>("召唤次数");
  book.Add<CastShadow>("召唤影子");
  book.Add<SummonArea>("召唤区域怪物", {Value(), false});
  book.Add<Doom>("死亡");
  book.Add<DropSoul>("掉落阳魂");
  book.Add<CallInSouls>("吸收阳魂");
  book.Add<PullKnife>("吸取飞刀", {""});
  book.Add<TakeKnifeCount>("获取吸收飞刀数目");
}

}  // namespace SkillFuncs
