#include "base/extension/notification.h"
#include "feature/badge.h"
#include "feature/home/missionRows.h"
#include "record/item/bag.h"
#include "record/mercenaryMgr.h"
#include "screen/view/views.h"
#include "sim/practiceFixture.h"

namespace {

constexpr int kCaptain = 35012, kFollower = 35005;

// An hour is two seconds and a half; the longest of the first tier takes 20.
class MissionsTest : public PracticeTest {
 protected:
  MissionsTest() {
    std::string table = *client.host.files.Read("script/setting/Hometown_cfg/bounty.cfg");
    Write("Hometown_cfg/bounty",
          table.replace(table.find("MissionPace = 1"), 15, "MissionPace = 1440"));
    LogIn("veteran");
    Ask("s_mercenary_mission_open", {});
  }

  void Ask(Name request, const Args& fields) {
    for_caller().Send(request, fields);
    Seconds(0.3);
  }
  static int Offered() { return MercenaryMgr().m_MissionOpenInfos[1].Int(); }
  static Value Running() {
    for (const auto& [pid, mission] : MercenaryMgr().GetMissionInfos()) return mission;
    return {};
  }
  void SendSomebody() {
    ShowHomeTownView();
    Seconds(0.5);
    Tap("任务");
    Seconds(0.5);
    Tap("派遣");
    Seconds(0.5);
    ASSERT_TRUE(Running());
  }
};

TEST_F(MissionsTest, WhoIsAwayCannotFightAndBringsHisRewardOnce) {
  SendSomebody();
  EXPECT_LE(client.Get<NotifyTimes>().GetHomeTownTime(), 52);  // then the phone tells of it
  const Value companion = Running()["Mid"][1]["Mid"];
  Ask("s_mercenary_mission_finish", {Running()["Pid"]});  // too early
  for (const auto& [request, fields] :
       {std::pair("s_mercenary_fighting", std::vector<Value>{companion, 3}),
        {"s_change_shape_id", {companion}}}) {
    Ask(request, Args(fields));
    EXPECT_TRUE(Shows("伙伴正在执行任务"));
    Seconds(4);
  }
  Seconds(52);
  EXPECT_TRUE(Shows("已完成"));
  EXPECT_TRUE(RedDotMgr().ResultOf(221));
  const auto& rows = dynamic_cast<clsCompBaseUI&>(*GetObjMercenarygameView()).Rows("List");
  EXPECT_TRUE(rows.front()->Comp("Mark").IsVisible());  // where the dots on the way lead
  EXPECT_FALSE(rows.back()->Comp("Mark").IsVisible());

  const Reward& pay = MissionRow::kTable.At(Running()["Id"]).Reward.back();
  const double held = bag().GetItemAmountByItemId(pay.item.Int());
  for_caller().Send("s_mercenary_mission_finish", {Running()["Pid"]});
  Tap("领取");
  Seconds(0.5);
  EXPECT_EQ(bag().GetItemAmountByItemId(pay.item.Int()), held + pay.Amount);
  EXPECT_TRUE(Shows("获得物品"));
  EXPECT_FALSE(Running());
  Ask("s_mercenary_fighting", {companion, 3});
  EXPECT_EQ(UserMgr().Hero()->FindMercenary(companion)->GetFightPos(), 3);
}

TEST_F(MissionsTest, WhileTheComputerSleepsTheyGoOn) {
  SendSomebody();
  client.host.time.SetWall(client.host.time.Wall() + 52);
  Seconds(0.5);
  EXPECT_TRUE(Shows("已完成"));
}

TEST_F(MissionsTest, WhoComesBackLaterHearsWhatIsOver) {
  SendSomebody();
  serverMessages().Handle("c_close_connection", {"已注销"});
  Seconds(52);
  LogIn("veteran");
  EXPECT_TRUE(MercenaryMgr().HasFinishTask());
}

TEST_F(MissionsTest, OnlyThoseGoWhoAreAskedForAndFree) {
  Table everybody;
  for (const auto& [id, companion] : UserMgr().Hero()->Roster()) {
    if (companion->GetFight() != 1) everybody.Push(id);
  }
  const auto list = [](std::initializer_list<Value> ids) { return Table::List(ids); };
  for (const Table& sent : {Table(), list({kCaptain}), list({kFollower}), list({35999}), everybody,
                            list({everybody[1], everybody[1]})}) {
    Ask("s_mercenary_mission_accept", {Offered(), sent, Table()});
    EXPECT_FALSE(Running()) << sent.Count();
  }
  SendSomebody();
  const Value first = Running()["Pid"];
  Ask("s_mercenary_mission_accept", {Offered(), list({everybody[2]}), Table()});
  EXPECT_TRUE(Shows("同时只能进行1个任务"));
  EXPECT_EQ(Running()["Pid"], first);
}

TEST_F(MissionsTest, TheOfferCanBeRefreshedSixTimesADay) {
  for (int i = 0; i < 7; ++i) Ask("s_mercenary_mission_refresh", {});
  EXPECT_EQ(MercenaryMgr().m_MissionRefreshTimes, 6);
  EXPECT_EQ(MercenaryMgr().m_MissionOpenInfos.Count(), 4);
  EXPECT_TRUE(Shows("今天的刷新次数已用完"));
}

TEST_F(MissionsTest, ADoubleTapRefreshesTheOfferOnce) {
  constexpr Vec2 kRefresh{160, 668};
  ShowMercenarygameView();
  Seconds(0.5);
  Tap(kRefresh);
  Tap(kRefresh);
  Seconds(0.5);
  EXPECT_EQ(MercenaryMgr().m_MissionRefreshTimes, 1);
  Tap(kRefresh);
  Seconds(0.5);
  EXPECT_EQ(MercenaryMgr().m_MissionRefreshTimes, 2);
}

// Mission 37 takes 小满 and another attacker, as which she would do as well.
TEST_F(MissionsTest, SomebodyWhomOnlyOneCanReplaceIsKeptForHisPart) {
  constexpr int kNamed = 35011, kOther = 35001, kHealer = 35005;
  const auto choose = [](std::initializer_list<int> ids) {
    std::vector<MissionRow::Candidate> candidates;
    for (const int id : ids) candidates.emplace_back(id, 49, 7, 1);
    std::vector<int> chosen;
    for (const auto& each : MissionRow::kTable.At(37).Choose(candidates)) chosen.push_back(each.id);
    return chosen;
  };
  EXPECT_THAT(choose({kNamed, kHealer, kOther}), testing::ElementsAre(kOther, kNamed));
  EXPECT_THAT(choose({kNamed, kNamed, kHealer}), IsEmpty());
}

}  // namespace
