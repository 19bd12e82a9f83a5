/*
 * Checks the cache of player details: a request is sent just when nothing fresh is held, and
 * subscribers are told both when an answer arrives and when the cache serves a look. Each case
 * goes through Ask and Answer, which share the cache and the list of events told.
 */
#include "record/seeInfoMgr.h"

#include "link/gameFixture.h"

namespace {

class SeeInfoMgrTest : public GameTest {
 protected:
  SeeInfoMgrTest() {
    Connect();
    // This event has the uid in its name, so it is registered before anyone subscribes.
    cache.RegisterEvent("c_get_player_seeinfo8");
    cache.AddEvent("test", {"c_get_player_seeinfo8", "c_get_player_seeinfo"},
                   [this](const Raised& event) {
                     // One event carries the details as a table, the other the bare uid; both are
                     // cut down to one printable value.
                     const Value& who = event[0].IsTable() ? event[0]["Name"] : event[0];
                     told.push_back(Line(event.name, {who, event[1]}));
                   });
  }
  Lines Ask(int uid, bool UnNeedOnline = false) {
    cache.GetPlayerSeeInfoData(uid, UnNeedOnline);
    Frames();
    return Sent();
  }
  void Answer(int uid, const char* name) {
    Say("c_get_player_seeinfo",
        {Table{{"Uid", uid}, {"Name", name}}, 44, Table::List({Table{{"Id", 35011}}}), Table()});
  }

  clsPlayerSeeInfoDataMgr& cache = PlayerSeeInfoDataMgr();
  Lines told;
};

TEST_F(SeeInfoMgrTest, TheSecondLookComesFromTheCache) {
  EXPECT_THAT(Ask(8), ElementsAre("s_get_player_seeinfo 8"));
  Answer(8, "bert");
  EXPECT_THAT(Ask(8), IsEmpty());
  EXPECT_THAT(told, ElementsAre("c_get_player_seeinfo8 bert 44", "c_get_player_seeinfo 8 nil",
                                "c_get_player_seeinfo8 bert nil"));
  EXPECT_EQ(cache.GetAllPlayerSeeInfoData(8)["PageCache"]["MercenaryInfos"][1]["Id"], 35011);
  // With UnNeedOnline set, another request goes out although the details are cached.
  EXPECT_THAT(Ask(8, true), ElementsAre("s_get_player_seeinfobyuid 8"));
}

TEST_F(SeeInfoMgrTest, ARefusalEndsTheWaitAndCachesNothing) {
  Ask(8);
  Say("c_feedback_message", {0, Table(), 0});
  EXPECT_THAT(Ask(8), ElementsAre("s_get_player_seeinfo 8"));
  EXPECT_THAT(told, IsEmpty());
}

TEST_F(SeeInfoMgrTest, DetailsGoAMinuteAfterTheirFirstArrival) {
  const auto at = [](int second) { host().time.SetWall(1'900'000'000 + second); };
  at(0);
  for (const int uid : {1, 2, 8}) Answer(uid, "bert");
  at(50);
  // The renewal at 50 changes the name but not the deadline, so player 8 still goes at 60. Player
  // 3, who first came at 50, stays.
  Answer(8, "berta");
  Answer(3, "carl");
  at(59);
  EXPECT_THAT(Ask(8), IsEmpty());
  EXPECT_EQ(told.back(), "c_get_player_seeinfo8 berta nil");
  at(60);
  EXPECT_THAT(Ask(8), ElementsAre("s_get_player_seeinfo 8"));
  for (const int uid : {1, 2, 3, 8}) {
    EXPECT_EQ(cache.GetAllPlayerSeeInfoData(uid).Empty(), uid != 3) << uid;
  }
}

TEST_F(SeeInfoMgrTest, AUidThatComesAsTextIsTheSamePlayer) {
  cache.AddPlayerSeeInfoData({{"Uid", "8"}, {"Name", "bert"}}, 44, {}, {});
  EXPECT_THAT(Ask(8), IsEmpty());
}

TEST_F(SeeInfoMgrTest, OnlyTheLastPlayerIsKeptForTheCompanionsView) {
  Answer(8, "bert");
  Answer(9, "carl");
  // Cleaning names a player who is no longer held, so the view of 9 must survive.
  cache.CleanAllZoneMercenary(8);
  EXPECT_TRUE(cache.GetAllZoneMercenary(8).Empty());
  EXPECT_TRUE(cache.GetAllZoneMercenary({}).Empty());
  EXPECT_EQ(cache.GetAllZoneMercenary(9)["Name"], "carl");
  Answer(8, "bert");
  EXPECT_TRUE(cache.GetAllZoneMercenary(9).Empty());
  cache.CleanAllZoneMercenary();
  EXPECT_TRUE(cache.GetAllZoneMercenary(8).Empty());
}

}  // namespace
