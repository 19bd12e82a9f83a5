// Questions about the target of the current skill, and about that of the threat list.

#include "base/combatConst.h"
#include "combat/ai/aiPlaces.h"
#include "combat/ai/api/entries.h"
#include "world/object/ground.h"

namespace AiApi {
namespace {

double DistanceToTarget(AiContext& c) {
  constexpr double kNoTarget = 9999999999;
  const clsBaseFighter* const target = c.ai.GetCurTarget();
  return target ? GroundDistance(c.self.GetPosition(), target->GetPosition()) : kNoTarget;
}

bool IsTargetBetween(AiContext& c, std::optional<double> least, std::optional<double> most) {
  if ((!least && !most) || !c.ai.GetCurTarget()) return false;
  const double distance = DistanceToTarget(c);
  return distance >= least.value_or(0) && distance <= most.value_or(distance);
}

bool IsAtLeastDistance(AiContext& c, double bias) {
  const double kept = c.self.GetMinAtkDistance();
  return kept > 0 && IsTargetBetween(c, kept - bias, kept + bias);
}

bool IsTargetLost(AiContext& c) {
  const clsBaseFighter* const target = c.ai.GetCurTarget();
  return !target || target->GetHp() <= 0 ||
         DistanceToTarget(c) > c.ai.attack.GetReach().value_or(200);
}

bool HasTargetStance(AiContext& c, Name stance) {
  const clsBaseFighter* const target = c.ai.GetCurTarget();
  return target && target->GetFightState() == stance;
}
bool IsTargetDown(AiContext& c) { return HasTargetStance(c, STATE_TYPE::Down); }
bool IsTargetAirborne(AiContext& c) { return HasTargetStance(c, STATE_TYPE::Flight); }

bool IsTargetedBack(AiContext& c) {
  const clsBaseFighter* const target = c.ai.threat.GetTarget();
  return target && target->GetAiMgr() && target->GetAiMgr()->threat.GetTarget() == &c.self;
}

bool StandsBeforeTarget(AiContext& c, std::optional<double> arc, double most) {
  const clsBaseFighter* const target = c.ai.threat.GetTarget();
  return target && GroundDistance(c.self.GetPosition(), target->GetPosition()) <= most &&
         IsInFrontOf(*target, c.self, arc.value_or(180));
}

bool HasCommonTarget(AiContext& c) { return c.ai.threat.GetCommonTarget() != nullptr; }

void FaceEnemy(AiContext& c, clsBaseFighter* enemy) {
  if (enemy) FaceAtOnce(c.self, *enemy);
}

}  // namespace

void AddTargetEntries(RuleBook<AiContext>& book) {
  book.Add<DistanceToTarget>("与敌人距离");
  book.Add<IsTargetBetween>("与敌人距离范围");
  book.Add<IsAtLeastDistance>("是否到达最小攻击范围", {0});
  book.Add<IsTargetLost>("目标失效");
  book.Add<IsTargetDown>("目标是否倒地");
  book.Add<IsTargetAirborne>("目标是否浮空");
  book.Add<IsTargetedBack>("是否被目标攻击");
  book.Add<StandsBeforeTarget>("是否在目标正面范围");
  book.Add<HasCommonTarget>("存在共享敌人");
  book.Add<FaceEnemy>("立即面向敌人");
}

}  // namespace AiApi
