// Walks that need no enemy: strolls, patrols, the way along a scene's guide points, flight.

#include "base/battleClock.h"
#include "base/client.h"
#include "base/const.h"
#include "combat/ai/aiPlaces.h"
#include "combat/ai/api/entries.h"
#include "combat/battle/stage/sceneFile.h"
#include "core/math.h"
#include "world/object/ground.h"

namespace AiApi {
namespace {

Vec3 OnGround(const Vec2& point) { return {point.x, 0, point.y}; }

bool IsWalking(AiContext& c) { return c.self.IsWalking(); }
void StopWalking(AiContext& c) { c.self.CancelMoveTo(); }

void RunAhead(AiContext& c, double distance) {
  const Vec3 way = StepTowards(c.self.GetRotationY() + Const::PI) * distance;
  c.self.MoveToPos(c.self.GetPosition() + way, {.IsRun = true});
}

// Within so many percent of its guard distance from where it was born.
Vec3 DrawNearHome(const clsMonster& self, double percent) {
  const double distance = GuardDistanceOf(self) * percent / 100 * std::sqrt(host().time.Random());
  return self.GetBornPos() + StepTowards(host().time.Random() * 2 * Const::PI) * distance;
}

void Stroll(AiContext& c, double percent) {
  c.self.motion.InFightFollowState = false;
  c.self.MoveToPos(DrawNearHome(c.self, percent));
}

void LookAround(AiContext& c, double percent) {
  if (host().time.Random(1, 2) == 1) {
    return c.self.MoveToPos(DrawNearHome(c.self, percent), {.IsRun = true});
  }
  c.self.RotateTo(math::Radians(host().time.Random(0, 360)));
}

void TurnAbout(AiContext& c, std::optional<AiStatus> next) {
  c.self.turning.RotateTo(c.self.GetRotationY(), false, [&c, next] {
    if (next && c.ai.GetStatus()) c.ai.Run(*next);
  });
}

void Flee(AiContext& c) {
  c.self.motion.InFightFollowState = false;
  c.self.MoveToPos(FindEscapePos(c.self),
                   {.CallBack = [&c] { TurnAbout(c, AiStatus::Prey); }, .IsRun = true});
}

// ---- Patrols

const SceneFile::Monster* PatrolOf(const clsMonster& self) {
  const SceneFile* const file = SceneFileOf(self);
  return file ? file->FindMonster(self.GetBallId()) : nullptr;
}

bool HasPatrol(AiContext& c) {
  const SceneFile::Monster* const patrol = PatrolOf(c.self);
  return patrol && !patrol->points.empty();
}
bool IsOnPatrolWay(AiContext& c) { return c.ai.memory.isOnWay; }
bool IsResting(AiContext& c) { return battleClock().NowMs() < c.ai.memory.restsUntil; }

// A point to which no way leads counts as reached.
void WalkPatrol(AiContext& c) {
  constexpr double kUsualRest = 2000;
  AiMemory& memory = c.ai.memory;
  const SceneFile::Monster* const patrol = PatrolOf(c.self);
  if (!patrol || c.self.IsWalking()) return;

  const bool goesHome = memory.nextPoint >= patrol->points.size();
  const auto arrived = [&memory, goesHome, rest = patrol->DullTime.value_or(kUsualRest)] {
    memory.isOnWay = false;
    memory.nextPoint = goesHome ? 0 : memory.nextPoint + 1;
    memory.restsUntil = battleClock().NowMs() + static_cast<std::int64_t>(rest);
  };
  c.self.following.CancelFollow();
  c.self.motion.InFightFollowState = false;
  c.self.MoveToPos(OnGround(goesHome ? patrol->spot.centre : patrol->points[memory.nextPoint]),
                   {.CallBack = arrived,
                    .CancelCallback = [&memory] { memory.isOnWay = false; },
                    .FailedCallback = arrived});
  memory.isOnWay = c.self.IsWalking();
}

// ---- Guide points

// Of those that it has yet to reach, the nearest with the smallest number.
const SceneFile::Trigger* NextGuide(AiContext& c) {
  const SceneFile* const file = SceneFileOf(c.self);
  if (!file) return nullptr;
  const auto rank = [&c](const SceneFile::Trigger& guide) {
    return std::pair(guide.GuideId,
                     math::Dist2D(c.self.GetPosition(), OnGround(guide.spot.centre)));
  };
  const SceneFile::Trigger* next = nullptr;
  for (const SceneFile::Trigger& guide : file->TriggerInfo) {
    if (guide.GuideId == 0 || std::ranges::count(c.ai.memory.reachedGuides, guide.Idx) > 0)
      continue;
    if (!next || rank(guide) < rank(*next)) next = &guide;
  }
  return next;
}

// The next status begins at the guide point of that number, or when none is left.
void WalkToGuide(AiContext& c, std::optional<bool> runs, std::optional<AiStatus> next,
                 std::optional<int> GuideId) {
  const SceneFile::Trigger* const guide = NextGuide(c);
  if (!guide && next) c.ai.Run(*next);
  if (!guide || c.self.IsWalking()) return;

  const auto arrived = [&c, guide, next, GuideId] {
    c.ai.memory.reachedGuides.push_back(guide->Idx);
    if (next && guide->GuideId == GuideId) c.ai.Run(*next);
  };
  c.self.following.CancelFollow();
  c.self.MoveToPos(OnGround(guide->spot.centre),
                   {.CallBack = arrived, .IsRun = runs.value_or(false)});
}

}  // namespace

void AddWalkEntries(RuleBook<AiContext>& book) {
  book.Add<IsWalking>("正在移动");
  book.Add<StopWalking>("停止移动");
  book.Add<RunAhead>("向前移动", {1000});
  book.Add<Stroll>("随机移动", {100});
  book.Add<LookAround>("模拟搜索目标", {100});
  book.Add<TurnAbout>("转身");
  book.Add<Flee>("逃跑移动");
  book.Add<HasPatrol>("是否有巡逻路点");
  book.Add<IsOnPatrolWay>("正在按路点巡逻");
  book.Add<IsResting>("正在呆滞");
  book.Add<WalkPatrol>("按路点巡逻");
  book.Add<WalkToGuide>("移动到路点");
}

}  // namespace AiApi
