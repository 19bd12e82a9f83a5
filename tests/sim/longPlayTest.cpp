#include <malloc.h>

#include "combat/battle/stage/leave.h"
#include "combat/battle/stage/stageRecords.h"
#include "core/interned.h"
#include "core/pool.h"
#include "sim/stageFixture.h"

namespace {

// Only the optimised build has the time for the whole of it.
#if defined(NDEBUG) && !defined(__SANITIZE_ADDRESS__)
const std::vector kRoundOfStages{101, 102, 103, 104, 105, 106, 107, 108, 109};
constexpr int kMinutesOfPlay = 60;
#else
const std::vector kRoundOfStages{101, 104, 109};
constexpr int kMinutesOfPlay = 0;  // two rounds
#endif

// What a client holds while its hero stands in the city.
struct Holdings {
  std::map<std::string, int> objects = host().dev.CountObjects();
  std::size_t timers = host().time.TimerCount();
  std::size_t names = CountInternedNames();
  // The sanitizers' heap is not counted.
  std::size_t heap = mallinfo2().uordblks + mallinfo2().hblkhd - pool::SpareBytes();
};

// A later round may be the first to load a rare effect or to read the row of a rare skill, or show
// more floating numbers at once, whose panels and digits are kept for the next.
void ExpectLevel(Holdings first, const Holdings& now) {
  constexpr std::size_t kLateNames = 100, kLateBytes = 1024 * 1024;
  constexpr int kLatePanels = 15, kLateDigits = 80;
  SCOPED_TRACE("after " + std::to_string(host().time.NowMs() / 1000) + " s");
  first.objects["Node"] += kLatePanels;
  first.objects["Sprite"] += kLateDigits;
  for (const auto& [kind, count] : now.objects) EXPECT_LE(count, first.objects[kind]) << kind;
  EXPECT_LE(now.timers, first.timers);
  EXPECT_LE(now.names, first.names + kLateNames);
  EXPECT_LE(now.heap, first.heap + kLateBytes);
}

class LongPlayTest : public StageTest {
 protected:
  static constexpr int kFramesASecond = 30;

  void WinAndReturn(int StageId) {
    EnterStage(StageId);
    const StageEnd& end = stage::InstMgr().run.end;
    FramesUntil([&] { return end.IsWon().has_value(); }, 300 * kFramesASecond);
    Assert(end.IsWon() == true, "not won: " + std::to_string(StageId));
    Seconds(5);
    stage::Leave(stage::LeaveFrom::Result);
    Assert(FramesUntil([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); }),
           "not back from " + std::to_string(StageId));
    Seconds(10);  // what fades is gone
  }

  Holdings PlayRound() {
    for (const int id : kRoundOfStages) WinAndReturn(id);
    log = Lines();  // the fixture's own growth
    return {};
  }
};

// The pool takes its next chunk, which the heap counts with the room that it left to align it.
void GrowPool() {
  constexpr std::size_t kBlock = 64 * 1024;
  std::vector<void*> blocks(pool::SpareBytes() / kBlock + 1);
  for (void*& block : blocks) block = pool::Take(kBlock);
  for (void* const block : blocks) pool::Give(block, kBlock);
}

TEST_F(LongPlayTest, RoundAfterRoundOfStagesLeavesNothingBehind) {
  LogIn("veteran");
  global().AutoFlag = true;
  GrowPool();
  const Holdings first = PlayRound();
  do {
    ExpectLevel(first, PlayRound());
  } while (!HasFailure() && host().time.NowMs() < kMinutesOfPlay * 60'000);
}

TEST_F(LongPlayTest, ANewRoleWinsItsFirstStages) {
  SkipPrologue();
  LogIn("recruit");
  global().AutoFlag = true;
  for (const int id : {98, 99}) {
    const double money = UserMgr().GetHeroMoney();
    EnterStage(id);
    ASSERT_TRUE(FramesUntil([] { return stage::InstMgr().run.end.IsWon() == true; }, 1800));
    Seconds(7);
    EXPECT_EQ(StageRecords().stages[id].Score, 3);
    EXPECT_THAT(Texts(), Contains(Value(UserMgr().GetHeroMoney() - money).ToText()));
  }
  EXPECT_EQ(UserMgr().Hero()->GetLevel(), 2);
}

}  // namespace
