#include "sim/stageFixture.h"

namespace {

TEST_F(StageTest, TheMeterComparesWithTheLastRunsOfItsStage) {
  constexpr int kYard = 98;
  for (const int mean : {1000, 3000, 2000}) {
    EnterStage(kYard);
    EXPECT_FALSE(stage::GetCurMeanHurtNumData());  // of fewer than three
    for_caller().Send("s_stage_statistics_update", {kBareStage, 9000});  // it is elsewhere
    for_caller().Send("s_stage_statistics_update", {kYard, mean});
    for_caller().Send("s_stage_statistics_update", {kYard, 9000});  // once a run
    Seconds(2);
  }
  EnterStage(kYard);
  const auto range = stage::GetCurMeanHurtNumData();
  ASSERT_TRUE(range);
  EXPECT_EQ(range->MinDPS, 1000);
  EXPECT_EQ(range->MaxDPS, 3000);
}

}  // namespace
