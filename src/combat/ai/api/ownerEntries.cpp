// A companion and its player.

#include "combat/ai/aiPlaces.h"
#include "combat/ai/api/entries.h"
#include "combat/battle/statistics/combatDataComp.h"
#include "combat/fighter/mercenary.h"
#include "record/mercenaryData.h"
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

bool IsOwnersComboAt(AiContext& c, int least) {
  const clsCombatDataComp* const sums = CombatDataOf(c.self.GetOwnerFighter());
  return sums && sums->GetRunningCombo() >= least;
}

double DistanceToOwner(AiContext& c) {
  constexpr double kNoOwner = 9999999;
  const clsBaseFighter* const owner = c.self.GetOwnerFighter();
  return owner ? GroundDistance(c.self.GetPosition(), owner->GetPosition()) : kNoOwner;
}

void CancelFollowOwner(AiContext& c) { c.self.RemoveTimer("FollowMaster"_n); }

// The first place in the team is that of the player itself.
Vec2 FollowOffsetOf(const clsMonster& self) {
  static constexpr Vec2 kPlaces[] = {{0, 0}, {300, -10}, {0, -100}, {-300, -10}};
  constexpr int kLast = std::size(kPlaces);
  const Ref<clsMercenaryData> own =
      self.IsMercenary() ? static_cast<const clsMercenary&>(self).GetRosterEntry() : nullptr;
  if (!own) return {};
  const int place = own->GetFightPos();
  const Vec2 usual = kPlaces[(place == 0 ? kLast : std::clamp(place, 1, kLast)) - 1];
  const Value chosen = own->GetStandPos();
  return {chosen[1].Number(usual.x), chosen[2].Number(usual.y)};
}

// It plans anew only when its owner has gone that distance since the last time, or when it stands
// too far away to help an owner who stays where he is. A plan that waits keeps its time: were that
// renewed too, it would stand for as long as its owner runs.
void FollowOwner(AiContext& c, double distance, std::optional<double> delay) {
  constexpr double kNearEnough = 50, kHelpsWithin = 1000;  // as ai_cfg has it
  clsMonster& self = c.self;
  const clsBaseFighter* const owner = self.GetOwnerFighter();
  if (!owner) return;
  self.motion.InFightFollowState = false;
  std::optional<Vec3>& last = c.ai.memory.ownerPlace;
  const bool isLeftBehind = !self.IsWalking() && DistanceToOwner(c) >= kHelpsWithin;
  if (last && !isLeftBehind && GroundDistance(*last, owner->GetPosition()) < distance) return;
  last = owner->GetPosition();
  if (DistanceToOwner(c) <= distance) return;

  const Vec3 place = PlaceBeside(self, *owner, FollowOffsetOf(self));
  const Vec3 way = place - self.GetPosition();
  if (std::abs(way.x) < kNearEnough && std::abs(way.z) < kNearEnough) return;
  c.ai.memory.followGoal = self.targets.GetSuitableDefaultPos(place);
  const auto run = [&c] { c.self.MoveToPos(c.ai.memory.followGoal, {.IsRun = true}); };
  if (!delay) return run();
  if (!self.HasTimer("FollowMaster"_n)) self.CreateTimer("FollowMaster"_n, *delay, false, run);
}

}  // namespace

void AddOwnerEntries(RuleBook<AiContext>& book) {
  book.Add<IsOwnerHpBelow>("主人血量少于");
  book.Add<IsOwnerFighting>("主人进入战斗");
  book.Add<IsOwnersComboAt>("主人连击数达到", {1});
  book.Add<DistanceToOwner>("离主人距离");
  book.Add<FollowOwner>("跟随主人", {500, Value()});
  book.Add<CancelFollowOwner>("取消跟随主人");
}

}  // namespace AiApi
