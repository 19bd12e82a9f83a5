#include "base/extension/notification.h"
#include "core/tableTools.h"
#include "feature/badge.h"
#include "feature/home/missionRows.h"
#include "feature/home/missions.h"
#include "link/gameFixture.h"
#include "record/item/bag.h"
#include "record/mercenaryData.h"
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
  static int Offered() { return missions().GetOpen()[1].Int(); }
  static Value Running() {
    for (const auto& [pid, mission] : missions().GetMissionInfos()) return mission;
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
  EXPECT_TRUE(missions().HasFinishTask());
}

TEST_F(MissionsTest, OneMoreBringsAFurtherGain) {
  const auto crew = [](std::initializer_list<int> ids) {
    std::vector<MissionRow::Candidate> all;
    for (const int id : ids) all.push_back({id, 60, 9, 5});
    return all;
  };
  const MissionRow& named = MissionRow::kTable.At(13);  // asks for 35001, and names 35008
  const MissionRow& any = MissionRow::kTable.At(11);    // asks for 35016
  EXPECT_TRUE(named.Takes(crew({35001})) && !named.Earns({35001}));
  EXPECT_TRUE(named.Takes(crew({35001, 35008})) && named.Earns({35001, 35008}));
  EXPECT_TRUE(any.Takes(crew({35016, 35008})) && any.Earns({35016, 35008}));
  EXPECT_FALSE(named.Takes(crew({35001, 35002})));
  EXPECT_FALSE(named.Takes(crew({35008})));
  EXPECT_FALSE(named.Takes(crew({35001, 35001})));
  EXPECT_FALSE(any.Takes(crew({35016, 35008, 35002})));
  EXPECT_FALSE(any.Takes({}));

  // As the server does it, with the first that is offered and for which somebody is free.
  std::vector<MissionRow::Candidate> free;
  for (const auto& [id, one] : UserMgr().Hero()->Roster()) {
    if (one->GetFight() == 1) continue;
    free.push_back({one->GetId(), one->GetMLevel(), one->GetRankLv(), one->GetStar()});
  }
  const MissionRow* mission = nullptr;
  for (int i = 0; i < 7 && !Running(); ++i, Ask("s_mercenary_mission_refresh", {})) {
    for (const auto& [place, id] : Table(missions().GetOpen())) {
      mission = &MissionRow::kTable.At(id);
      Table sent;
      for (const auto& each : mission->Choose(free)) sent.Push(each.id);
      for (const auto& each : free) {
        const bool goes = table::has_value(sent, each.id);
        if (sent.Empty() || goes || !mission->IsHelpedBy(each.id)) continue;
        sent.Push(each.id);
        break;
      }
      if (mission->ConditonRate < 1 || sent.Empty()) continue;
      Ask("s_mercenary_mission_accept", {id, sent, Table()});
      if (Running()) break;
    }
  }
  ASSERT_TRUE(Running());
  EXPECT_GT(Running()["Mid"].AsTable().Count(), 1u);
  double expected = mission->Earning.Amount;
  for (const Reward& pay : mission->Reward) {
    if (pay.item == mission->Earning.item) expected += pay.Amount;
  }
  const int gain = mission->Earning.item.Int();
  const double held = bag().GetItemAmountByItemId(gain);
  Seconds(65);
  Ask("s_mercenary_mission_finish", {Running()["Pid"]});
  EXPECT_EQ(bag().GetItemAmountByItemId(gain), held + expected);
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
  EXPECT_EQ(missions().GetRefreshTimes(), 6);
  EXPECT_EQ(missions().GetOpen().Count(), 4);
  EXPECT_TRUE(Shows("今天的刷新次数已用完"));
}

TEST_F(MissionsTest, ADoubleTapRefreshesTheOfferOnce) {
  constexpr Vec2 kRefresh{160, 668};
  ShowMercenarygameView();
  Seconds(0.5);
  Tap(kRefresh);
  Tap(kRefresh);
  Seconds(0.5);
  EXPECT_EQ(missions().GetRefreshTimes(), 1);
  Tap(kRefresh);
  Seconds(0.5);
  EXPECT_EQ(missions().GetRefreshTimes(), 2);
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

// What is kept of the server's messages.
class MissionRecordTest : public GameTest {
 protected:
  static Table Mission(int Pid, int Status, const Table& sent = {}) {
    return {{"Pid", Pid}, {"Status", Status}, {"Mid", sent}};
  }
};

TEST_F(MissionRecordTest, MissionsKeepTheHerosOwnCompanionsAway) {
  const Table sent =
      Table::List({Table{{"Type", 1}, {"Mid", 11}}, Table{{"Type", 2}, {"Mid", 12}}});
  missions().UpdateMissionInfos(Table::List({Mission(1, 0, sent), Mission(2, 0), Mission(9, 3)}));
  EXPECT_EQ(table::size(missions().GetMissionInfos()), 2u);
  EXPECT_TRUE(missions().CheckMissionMercenary(11));
  EXPECT_FALSE(missions().CheckMissionMercenary(12));
  EXPECT_FALSE(missions().HasFinishTask());

  missions().UpdateMissionInfos(Table::List({Mission(1, 3), Mission(2, 1)}));
  EXPECT_FALSE(missions().CheckMissionMercenary(11));
  EXPECT_TRUE(missions().HasFinishTask());
  EXPECT_EQ(missions().DelMissionInfo(2)["Status"], 1);
  EXPECT_FALSE(missions().DelMissionInfo(2));
}

TEST_F(MissionRecordTest, AnAcceptedMissionLeavesTheOpenListOnceFromTheEnd) {
  missions().UpdateMissionOpenInfos(Table::List({5, 6, 5, 7}), 2);
  missions().DelMissionOpenInfo(5);
  missions().DelMissionOpenInfo(9);
  EXPECT_EQ(table::join(missions().GetOpen(), " "), "5 6 7");
}

TEST_F(MissionRecordTest, AnOfferIsFoundByItsPlayerAndItsCompanion) {
  const Table offers = Table::List({Table{{"Uid", 8}, {"Id", 11}}, Table{{"Uid", 9}, {"Id", 12}}});
  serverMessages().Handle("c_mercneary_mission_rent_list", {offers});
  EXPECT_EQ(missions().GetMissionLoanMerIdBy(9, 12), offers[2]);
  EXPECT_FALSE(missions().GetMissionLoanMerIdBy(8, 12));
}

TEST_F(MissionRecordTest, LogoutLeavesNothingToTheNextAccount) {
  missions().UpdateMissionInfos(Table::List({Mission(1, 1)}));
  missions().UpdateMissionOpenInfos(Table::List({5}), 2);
  const Table offers = Table::List({Table{{"Uid", 8}, {"Id", 11}}});
  serverMessages().Handle("c_mercneary_mission_rent_list", {offers});
  serverMessages().Handle("c_my_rent_list", {offers});
  EXPECT_TRUE(missions().IsAway(11));

  ClearClientData();
  EXPECT_EQ(missions().GetRefreshTimes(), 0);
  EXPECT_FALSE(missions().IsAway(11));
  for (const Table& kept :
       {missions().GetMissionInfos().AsTable(), missions().GetOpen(), missions().GetOffers()}) {
    EXPECT_TRUE(kept.Empty());
  }
}

}  // namespace
