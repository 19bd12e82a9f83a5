/*
 * Drives preload runs through PreloadMgr while a combat scene is already open, and checks the
 * progress values, the end callback and the handling of server messages. A run works through the
 * scene's list of entries and then lets the messages held meanwhile through. TestDrama counts
 * replays, which tells a completed run from one that a logout cut short.
 */
#include "screen/loadingFixture.h"

namespace {

struct TestDrama : DramaService {
  void RePlayerDrama() override { ++replays; }
  int replays = 0;
};

TEST_F(LoadingTest, APreloadRunTellsItsProgress) {
  TestDrama& drama = client.Add<TestDrama>();
  client.Provide<DramaService>(drama);
  LoadedScene& scene = Load("CombatScene", 1);
  Seconds(1);
  for (const int messages : {0, 2}) {
    // An empty list, unlike no list, still reports 80, so a run without messages gives 40, 80,
    // 100. Two messages share the last 20 in steps of 10, which adds the 90.
    scene.entries.emplace();
    std::vector<double> progress;
    PreloadMgr().StartLoading([&](double value) { progress.push_back(value); }, {}, {2, 10, 20});
    for (int i = 0; i < messages; ++i) serverMessages().Deliver("c_step", {i});
    EXPECT_TRUE(PreloadMgr().GetLoadingStatus());
    Seconds(1);
    const std::vector<double> quick{40, 80, 100}, slow{40, 80, 90, 100};
    EXPECT_EQ(progress, messages ? slow : quick);
    EXPECT_FALSE(PreloadMgr().GetLoadingStatus());
  }
  EXPECT_EQ(scene.GetId(), Value(2));
  EXPECT_EQ(drama.replays, 2);
}

TEST_F(LoadingTest, WhoeverAsksToFinishAPreloadRunDoesSo) {
  Load("CombatScene", 1);
  Seconds(1);
  int finished = 0;
  PreloadMgr().StartLoading({}, [&] { ++finished; }, {1});
  Seconds(1);
  EXPECT_EQ(finished, 1);
  // With an end callback the run doesn't end itself: the status stays true until FinishHandle is
  // called, although messages are no longer held.
  EXPECT_TRUE(PreloadMgr().GetLoadingStatus());
  Send(1, 1);
  Frames();
  EXPECT_EQ(steps, Count(1, 1));  // messages flow again all the same
  PreloadMgr().FinishHandle();
  EXPECT_FALSE(PreloadMgr().GetLoadingStatus());
}

TEST_F(LoadingTest, LogoutEndsAPreloadRun) {
  TestDrama& drama = client.Add<TestDrama>();
  client.Provide<DramaService>(drama);
  Load("CombatScene", 1);
  Seconds(1);
  // The logout follows before a frame has passed, so the progress handler must not be called even
  // once.
  PreloadMgr().StartLoading([](double) { FAIL(); }, {}, {1});
  ClearClientData();
  Send(1, 1);
  Frames();
  EXPECT_FALSE(PreloadMgr().GetLoadingStatus());
  EXPECT_EQ(steps, Count(1, 1));

  onStep = [](int) { ClearClientData(); };  // the server closes the connection
  PreloadMgr().StartLoading({}, {}, {1});
  serverMessages().Deliver("c_step", {2});
  Seconds(1);
  EXPECT_EQ(steps, Count(1, 2));
  EXPECT_EQ(drama.replays, 0);
}

TEST_F(LoadingTest, APreloadRunWithoutAListGoesOnFrom80) {
  Load("CombatScene", 1);
  Seconds(1);
  std::vector<double> progress;
  PreloadMgr().StartLoading([&](double value) { progress.push_back(value); }, {}, {1});
  for (int i = 0; i < 2; ++i) serverMessages().Deliver("c_step", {i});
  Seconds(1);
  EXPECT_THAT(progress, ElementsAre(40, 90, 100));
}

}  // namespace
