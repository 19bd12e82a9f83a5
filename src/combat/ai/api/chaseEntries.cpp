// What a fighter does about its target between two skills.

#include "base/client.h"
#include "base/const.h"
#include "combat/ai/aiPlaces.h"
#include "combat/ai/api/entries.h"
#include "combat/ai/pursuit.h"
#include "core/math.h"
#include "world/object/ground.h"

namespace AiApi {
namespace {

constexpr double kUsualDistance = 300;

double KeptDistance(const clsMonster& self, double otherwise) {
  return self.GetMinAtkDistance() > 0 ? self.GetMinAtkDistance() : otherwise;
}

// A little way around the target.
void SideStep(clsMonster& self, const clsBaseFighter& target, double radius) {
  const double turn = host().time.Random(1, 2) == 1 ? Const::PI / 8 : -Const::PI / 8;
  const Vec3 way = StepTowards(DirectionAway(self, target) + turn) * radius;
  self.MoveToPos(target.CheckPath(target.GetPosition() + way));
}

void Hover(AiContext& c, clsBaseFighter& target, bool sideSteps, double distance) {
  auto& [self, ai] = c;
  self.following.CancelFollow();
  self.CancelMoveTo();
  if (!ai.attack.IsInPostTime() && (ai.ExsitAvailbleSkill() || ai.attack.IsGoing2Atk())) return;

  const double kept = KeptDistance(self, distance);
  if (!ai.stepBack.IsTooNear(target, kept)) {
    if (!sideSteps) return;
    ai.memory.hasTaunted = !ai.memory.hasTaunted && host().time.Random(1, 2) == 1;
    ai.memory.hasTaunted ? self.CallState(ActState::Taunt) : SideStep(self, target, kept);
  } else if (ai.stepBack.IsInBackCD()) {
    if (sideSteps) SideStep(self, target, kept);
  } else if (const double reach = ai.attack.GetReach().value_or(distance);
             ai.stepBack.CanReach(reach)) {
    ai.stepBack.MoveBack(target, reach, true);
  }
}

void Chase(AiContext& c, bool sideSteps, double distance, std::optional<double> secondsToPace) {
  clsBaseFighter* const target = c.ai.CheckCanUseSkill() ? c.ai.GetCurTarget() : nullptr;
  if (!target) return;
  c.self.motion.InFightFollowState = true;
  const auto arrived = [&c, enemy = Ref(target), sideSteps, distance] {
    if (enemy) Hover(c, *enemy, sideSteps, distance);
  };
  if (c.ai.stepBack.IsTooNear(*target, KeptDistance(c.self, distance))) return arrived();

  Following::Order order{.Distance = distance, .Callback = arrived};
  if (secondsToPace) order.CheckCallback = ChangingPace(c.self, *secondsToPace);
  c.self.following.Follow(*target, std::move(order));
}

void GetBehindTarget(AiContext& c) {
  clsMonster& self = c.self;
  clsBaseFighter* const target = c.ai.threat.GetTarget();
  if (!target) return;
  const double direction = target->GetRotationY() + math::Radians(host().time.Random(-60, 60));
  const Vec3 goal =
      target->GetPosition() + StepTowards(direction) * KeptDistance(self, kUsualDistance);
  if (target->CheckPath(goal) != goal) return;
  self.MoveToPos(goal, {.CallBack = [&self, enemy = Ref(target)] {
                   if (enemy) FaceAtOnce(self, *enemy);
                 }});
}

}  // namespace

void AddChaseEntries(RuleBook<AiContext>& book) {
  book.Add<Chase>("跟随目标", {false, kUsualDistance, Value()});
  book.Add<GetBehindTarget>("绕敌人背后");
}

}  // namespace AiApi
