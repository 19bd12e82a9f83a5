// A companion and its player.

#include "combat/ai/api/entries.h"
#include "combat/battle/statistics/combatDataComp.h"
#include "combat/fighter/mercenary.h"
#include "world/action/actionComp.h"
#include "world/object/ground.h"

namespace AiApi {
namespace {

bool IsOwnerHpBelow(AiContext& c, double percent) {
  const clsBaseFighter* const owner = c.self.GetOwnerFighter();
  return (owner ? HpPercentOf(*owner) : 100) < percent;
}

bool IsOwnerFighting(AiContext& c) {
  const clsBaseFighter* const owner = c.self.GetOwnerFighter();
  return owner && owner->GetActionComp().IsFightState();
}

bool HasOwnerHitCount(AiContext& c, int least) {
  const clsCombatDataComp* const sums = CombatDataOf(c.self.GetOwnerFighter());
  return sums && sums->GetHitSum() >= least;
}

double DistanceToOwner(AiContext& c) {
  constexpr double kNoOwner = 9999999;
  const clsBaseFighter* const owner = c.self.GetOwnerFighter();
  return owner ? GroundDistance(c.self.GetPosition(), owner->GetPosition()) : kNoOwner;
}

void CancelFollowOwner(AiContext& c) { c.self.RemoveTimer("FollowMaster"_n); }

// It sets out anew only when its owner has gone that distance since the last time.
void FollowOwner(AiContext& c, double distance, std::optional<double> delay) {
  constexpr double kNearEnough = 50;
  clsMonster& self = c.self;
  const clsBaseFighter* const owner = self.GetOwnerFighter();
  if (!owner) return;
  self.motion.InFightFollowState = false;
  std::optional<Vec3>& last = c.ai.memory.ownerPlace;
  if (last && GroundDistance(*last, owner->GetPosition()) < distance) return;
  last = owner->GetPosition();
  if (DistanceToOwner(c) <= distance) return;

  const Vec3 place =
      self.IsMercenary() ? *static_cast<clsMercenary&>(self).GetFormationPos() : *last;
  const Vec3 way = place - self.GetPosition();
  if (std::abs(way.x) < kNearEnough && std::abs(way.z) < kNearEnough) return;
  const auto run = [&self, goal = self.targets.GetSuitableDefaultPos(place)] {
    self.MoveToPos(goal, {.IsRun = true});
  };
  if (!delay) return run();
  CancelFollowOwner(c);
  self.CreateTimer("FollowMaster"_n, *delay, false, run);
}

}  // namespace

void AddOwnerEntries(RuleBook<AiContext>& book) {
  book.Add<IsOwnerHpBelow>("主人血量少于");
  book.Add<IsOwnerFighting>("主人进入战斗");
  book.Add<HasOwnerHitCount>("主人连击数达到", {1});
  book.Add<DistanceToOwner>("离主人距离");
  book.Add<FollowOwner>("跟随主人", {500, Value()});
  book.Add<CancelFollowOwner>("取消跟随主人");
}

}  // namespace AiApi
