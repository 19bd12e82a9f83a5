#include "feature/arena/arena.h"

#include "combat/battle/stage/leave.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"
#include "link/loginEnterView.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "screen/view/views.h"
#include "sim/lastingFixture.h"
#include "sim/practice/arena.h"
#include "sim/practiceServer.h"
#include "sim/sharedStageFixture.h"

namespace {

class ArenaTest : public StageTest {
 protected:
  void OpenView() {
    LogIn();
    Seconds(0.5);
    ShowAthleticsView();
    Seconds(0.5);
  }
  // Against the best of those who are offered: 铁衣, of rank 14.
  void Challenge() {
    Tap("挑战");
    isNamed = false;
    ASSERT_TRUE(FramesUntil([this] {
      isNamed = isNamed || Shows("铁衣");
      return stage::Type() == STAGE_ARENA_TYPE && !loading().IsLoading();
    }));
    Seconds(5);
  }
  void ShareRank() {
    Tap("分享");
    ASSERT_FALSE(client.host.phone.requests.empty());
    EXPECT_EQ(client.host.phone.requests.back().name, "share");
    EXPECT_TRUE(Shows("已发出分享"));
  }
  void End(bool isWon) {
    stage::EndDuel(isWon);
    Seconds(3);
    if (isWon) ShareRank();
    stage::Leave(stage::LeaveFrom::Result);
    ASSERT_TRUE(FramesUntil([] { return uiMgr().IsUiShow("AthleticsView"); }));
    Seconds(0.5);
  }

  bool isNamed = false;  // on the way into the duel
};

TEST_F(ArenaTest, AWinAgainstAChosenRankTakesIt) {
  client.host.time.SetWall(client.host.time.Wall() + 24 * 60 * 60);
  OpenView();
  const auto goalsReached = [this] {
    ShowSevenActivityView({"第2天"});
    Seconds(0.5);
    const auto count = std::ranges::count(Texts(), "领取");
    ReleaseSevenActivityView();
    return count;
  };
  const auto before = goalsReached();
  EXPECT_TRUE(Shows("排名：未进排名"));
  Challenge();
  EXPECT_TRUE(isNamed);
  EXPECT_THAT(Present(), Contains("铁衣"));
  const clsBaseFighter* const foe =
      roster().FindIf([](const clsBaseFighter& one) { return one.IsArenaPlayer(); });
  ASSERT_TRUE(foe);
  EXPECT_GT(foe->GetByName("MaxHpPerDelta").Number(), 0);  // what its row adds
  End(true);
  EXPECT_TRUE(Shows("排名：14"));
  EXPECT_TRUE(Shows("剩余挑战：9次"));
  Tap("战报");
  Seconds(0.5);
  EXPECT_TRUE(Shows("胜利") && Shows("未进排名 → 14"));

  Tap("奖励");
  EXPECT_TRUE(Shows("竞技代币 ×20"));
  const Lines prizes = Texts();  // the first that can't be taken stands below those that can
  EXPECT_LT(std::ranges::find(prizes, "最高排名达到第15名"),
            std::ranges::find(prizes, "今日挑战3次"));
  const double money = UserMgr().GetHeroMoney();
  Tap("领取");
  Seconds(0.5);
  EXPECT_EQ(UserMgr().GetHeroMoney(), money + 3000);
  EXPECT_EQ(goalsReached(), before + 1);
}

TEST_F(ArenaTest, ADuelThatNobodyHasSeenTakesNoTry) {
  UseCable();
  OpenView();
  for (const bool isHalf : {true, false}) {  // or only the way there is lost
    CutAt("c_arena_fight", isHalf, [this] { Tap("挑战"); });
    EXPECT_TRUE(sceneMgr().IsMainScene());
    ShowAthleticsView();
    Seconds(0.5);
    EXPECT_TRUE(Shows("剩余挑战：10次"));
  }
}

TEST_F(ArenaTest, ADuelThatWasLeftIsReportedAsLost) {
  OpenView();
  Challenge();
  ReturnToLogin();
  LogIn();
  Seconds(1);
  EXPECT_TRUE(Shows("竞技场的对决以失败告终"));
  ShowAthleticsView();
  Seconds(0.5);
  EXPECT_TRUE(Shows("剩余挑战：9次"));
  Tap("战报");
  Seconds(0.5);
  EXPECT_TRUE(Shows("失败"));
}

TEST_F(ArenaTest, WhoAsksForOthersIsOfferedOthers) {
  OpenView();
  EXPECT_TRUE(Shows("新丁"));  // the last of all
  const Lines before = Texts();
  Tap("换一批");
  Seconds(0.5);
  EXPECT_NE(Texts(), before);
}

TEST_F(ArenaTest, TheNextRankIsOfferedAtFirstSight) {
  LogIn("level30");
  for_caller().Send("s_arena_get_opponent");  // as the board of an exploration has done
  ShowAthleticsView();
  Seconds(0.5);
  EXPECT_TRUE(Shows("排名：8（第4段）") && Shows("破军"));
}

TEST_F(ArenaTest, StrongPlayersPushNoWeakRobotOff) {
  for (const char* const name : {"level40", "level50", "level60", "level70"}) {
    LogIn(name);
    ReturnToLogin();
  }
  OpenView();
  EXPECT_TRUE(Shows("新丁"));
}

TEST_F(ArenaTest, OnlyWhoseRankIsTakenMakesWay) {
  const std::pair<const char*, int> others[] = {{"level50", 4}, {"level45", 5}, {"level35", 6}};
  for (const auto& [name, after] : others) {  // of the ranks 3, 4 and 6
    LogIn(name);
    ReturnToLogin();
  }
  LogIn("level30");
  ShowAthleticsView();
  Seconds(0.5);
  Challenge();
  End(true);
  EXPECT_TRUE(Shows("排名：3（第2段）"));
  for (const auto& [name, after] : others) {
    EXPECT_EQ(PlaceInArena(practiceServer().Accounts().at(name)).rank, after) << name;
  }
  ReturnToLogin();
  LogIn("level45");
  ShowAthleticsView();
  Seconds(0.5);
  Tap("战报");
  Seconds(0.5);
  EXPECT_TRUE(Shows("顺延") && Shows("4 → 5"));  // it was another who was fought
}

TEST_F(ArenaTest, TheSecondIsAlwaysOfferedTheFirst) {
  LogIn("level70");
  ShowAthleticsView();
  for (int turn = 0; turn < 3; ++turn) {
    Seconds(0.5);
    EXPECT_TRUE(Shows("排名：2（第2段）") && Shows("惊雷"));
    Tap("换一批");
  }
}

using ArenaOfTwoTest = SharedStageTest;

// Both are offered the same; the other is the faster one.
TEST_F(ArenaOfTwoTest, WhoseRankHasChangedHandsIsNotFought) {
  LogInBoth();
  OnBoth([] { ShowAthleticsView(); });
  Both(15);
  mate.Tap("挑战");
  ASSERT_TRUE(BothUntil([&] {
    return On(mate, [] { return stage::Type() == STAGE_ARENA_TYPE && !loading().IsLoading(); });
  }));
  On(mate, [] { stage::EndDuel(true); });
  Both(30);
  ASSERT_TRUE(Shows("铁衣"));
  Tap("挑战");
  Both(15);
  EXPECT_TRUE(sceneMgr().IsMainScene());
  EXPECT_TRUE(Shows("对手的名次已经变动") && Shows("老兵"));
  EXPECT_FALSE(Shows("铁衣"));
  On(mate, [] { stage::Leave(stage::LeaveFrom::Result); });
  ASSERT_TRUE(
      BothUntil([&] { return On(mate, [] { return uiMgr().IsUiShow("AthleticsView"); }); }));
  Both(15);
  mate.Tap("战报");
  Tap("挑战");
  ASSERT_TRUE(
      BothUntil([] { return stage::Type() == STAGE_ARENA_TYPE && !loading().IsLoading(); }));
  stage::EndDuel(true);
  Both(30);
  EXPECT_EQ(On(mate, [] { return AthleticsDataMgr().GetRank(); }), 15);  // was the 14th
  EXPECT_TRUE(mate.Shows("14 → 15"));
}

TEST_F(ArenaOfTwoTest, AnOpponentFightsWithAllThatHeHas) {
  constexpr int kOrange = 20114, kMark = 913;  // of who leads there
  LogInBoth();
  const auto ask = [this](Name request, const Args& fields) {
    On(mate, [&] { for_caller().Send(request, fields); });
    Both(10);
  };
  ask("s_wizcmd", {"$item " + std::to_string(kOrange) + ",1"});
  ask("s_equip_use", {On(mate, [] { return bag().GetItemDataById(kOrange)->GetUid(); })});
  const auto fight = [this](Player& who) {
    On(who, [] { ShowAthleticsView(); });
    Both(15);
    who.Tap("挑战");
    EXPECT_TRUE(BothUntil([&] {
      return On(who, [] { return stage::Type() == STAGE_ARENA_TYPE && !loading().IsLoading(); });
    }));
  };
  const auto strengths = [](bool ofFoes) {
    std::map<int, std::pair<double, double>> found;
    roster().ForEach([&](const clsBaseFighter& one) {
      if (one.IsEnemyOf(*HeroFighter(), true) != ofFoes) return;
      found[one.GetId()] = {one.GetMaxHp(), one.GetByName("Atk").Number()};
    });
    return found;
  };
  fight(mate);
  const auto own = On(mate, [&] { return strengths(false); });
  On(mate, [] { stage::EndDuel(true); });
  Both(30);
  fight(*this);
  EXPECT_EQ(strengths(true), own);
  const clsBaseFighter* const foe =
      roster().FindIf([](const clsBaseFighter& one) { return one.IsArenaPlayer(); });
  ASSERT_TRUE(foe);
  EXPECT_EQ(foe->GetName(), "老兵");
  EXPECT_TRUE(foe->HasBuff(kMark));
}

TEST_F(ArenaTest, ADefeatMovesNobodyAndItsPrizeWaits) {
  OpenView();
  Challenge();
  End(false);
  EXPECT_TRUE(Shows("排名：未进排名"));
  EXPECT_TRUE(Shows("铁衣"));
  client.host.time.SetWall(client.host.time.Wall() + 24 * 60 * 60);
  Seconds(1);
  ShowMailView();
  Seconds(1);
  EXPECT_TRUE(Shows("竞技场奖励"));
}

TEST_F(ArenaTest, OnceAllDuelsAreUsedFurtherOnesAreForSale) {
  OpenView();
  for (int i = 0; i < 10; ++i) {
    EXPECT_FALSE(Shows("购买"));
    Challenge();
    End(false);
  }
  const double before = UserMgr().Hero()->GetGold();
  Tap("购买");
  Seconds(0.5);
  Tap("确定");
  Seconds(0.5);
  EXPECT_TRUE(Shows("剩余挑战：1次"));
  EXPECT_EQ(UserMgr().Hero()->GetGold(), before - 20);

  for (const int days : {1, 1, 7, -7}) {
    client.host.time.SetWall(client.host.time.Wall() + days * 24 * 60 * 60);
    ReleaseAthleticsView();
    ShowAthleticsView();
    Seconds(1);
    EXPECT_TRUE(Shows("剩余挑战：11次")) << days;  // what was paid for stays
  }
  EXPECT_THAT(Texts(), Not(Contains("领取")));
  Challenge();
  End(false);
  EXPECT_THAT(Texts(), Contains("领取")) << "the prize for a duel";
}

class ArenaSectionsTest : public PracticeTest {
 protected:
  void Beat(Player& player, int section, int rank) {
    const auto there = [&](const auto& act) {
      const Client::Scope scope(player.client);
      act();
    };
    there([] { ShowAthleticsView(); });
    Both(1);
    if (section == 2) player.Tap("晋级");
    Both(1);
    there([&] { networkMgr().SendPto("s_arena_fight", {"c_arena_fight"}, {}, {section, rank}); });
    Both(6);
    there([] { stage::EndDuel(true); });
    Both(2);
    EXPECT_EQ(player.Shows("晋级第二赛区"), section == 2);
    there([] { stage::Leave(stage::LeaveFrom::Result); });
    Both(5);
  }
};

TEST_F(ArenaSectionsTest, TheBestRiseAndPushOthersDown) {
  LogIn();
  Join("veteran");
  for (Player* const player : {static_cast<Player*>(this), &*other}) {
    for (const int rank : {14, 8, 3}) Beat(*player, 1, rank);
    Beat(*player, 2, 10);
    EXPECT_TRUE(player->Shows("第二赛区10"));
  }
  ReleaseAthleticsView();
  ShowAthleticsView();
  Both(1);
  EXPECT_TRUE(Shows("排名：1（第1段）"));
  Beat(*this, 2, 10);
  EXPECT_TRUE(Shows("排名：第二赛区10"));
  EXPECT_FALSE(Shows("晋级"));
}

TEST_F(ArenaSectionsTest, WhoIsPushedOffTheUpperChallengesOnlyItsLastOnes) {
  LogIn("level70");
  Join("level60");
  Beat(*this, 2, 10);
  Beat(*other, 2, 10);
  networkMgr().SendPto("s_arena_fight", {"c_arena_fight"}, {}, {2, 7});  // as its window offers
  Both(1);
  EXPECT_TRUE(sceneMgr().IsMainScene());
  EXPECT_TRUE(Shows("对手的名次已经变动") && Shows("排名：1（第1段）"));
}

TEST_F(ArenaSectionsTest, WhoseLastRankIsTakenHasNone) {
  LogIn();
  Join("veteran");
  for (Player* const player : {static_cast<Player*>(this), &*other}) Beat(*player, 1, 20);
  ReleaseAthleticsView();
  ShowAthleticsView();
  Both(1);
  EXPECT_TRUE(Shows("排名：未进排名") && Shows("最高：20（第7段）"));
}

// Accounts of whom only the server knows.
class LadderTest : public LastingAccountsTest {
 protected:
  // Asks for others until that one is among them.
  static void Challenge(Guest& who, int rank) {
    who.Ask("s_get_arena_data");
    for (int turn = 0; turn < 3 && !practiceServer().Find(who.uid)->run; ++turn) {
      if (turn > 0) who.Ask("s_arena_get_opponent");
      who.Ask("s_arena_fight", {1, rank});
    }
  }
  static void Win(Guest& who) {
    who.Ask("s_arena_fight_end", {109, 0, 1});
    who.Ask("s_leave_arena");
  }
  // The result (ArenaTable::Result), whom it was against, and from which rank to which it has led.
  static Lines ReportsOf(Guest& who) {
    static const std::regex kReport(R"re("Result"\] = (\d).*?"Rank"\] = (-?\d+).*?"OldRank"\] = )re"
                                    R"re((-?\d+).*?"Name"\] = "(.*?)")re");
    who.Ask("s_get_reprot");
    Lines reports;
    const std::string& all = who.said.back();
    for (std::sregex_iterator found(all.begin(), all.end(), kReport), end; found != end; ++found) {
      reports.push_back(found->format("$1 $4 $3 $2"));
    }
    return reports;
  }
  static auto HasLostTo(const std::string& name) {
    return Contains(HasSubstr(name + "在竞技场夺走了你的名次"));
  }
};

// Each time both fight the same one at once, at first a robot.
TEST_F(LadderTest, WhoStandsOnARankThatIsTakenIsToldAndAllWhoMakeWayHaveAReport) {
  Program program(data);
  Guest holder(program, "level30"), first(program, "guest"), second(program, "veteran");
  for (const int rank : {14, 8}) {
    for (Guest* const who : {&first, &second}) Challenge(*who, rank);
    Win(first);
    first.said.clear();
    holder.said.clear();
    Win(second);
    for (Guest* const who : {&first, &holder}) who->Ask("s_ping");
    EXPECT_THAT(first.said, HasLostTo("老兵")) << rank;
    EXPECT_THAT(holder.said, Not(HasLostTo("老兵"))) << rank;
  }
  EXPECT_THAT(ReportsOf(first),
              ElementsAre("1 铁衣 -1 14", "2 老兵 14 15", "1 北岸听风 15 8", "2 老兵 8 9"));
  EXPECT_THAT(ReportsOf(holder), ElementsAre("0 旅人 8 9", "0 老兵 9 10"));
}

TEST_F(LadderTest, WhoWasFoughtWhenTheProgramEndedStaysTheOne) {
  Challenge(*std::make_unique<Guest>(*std::make_unique<Program>(data), "veteran"), 14);
  Program program(data);
  Guest other(program, "guest");
  Challenge(other, 14);
  Win(other);
  Guest veteran(program, "veteran");
  EXPECT_THAT(ReportsOf(veteran), ElementsAre("0 铁衣 -1 -1"));
  EXPECT_THAT(ReportsOf(other), ElementsAre("1 铁衣 -1 14"));
}

TEST_F(LadderTest, ADuelOfYesterdayThatNobodyHasSeenAddsNoTryToToday) {
  Program program(data);
  Guest guest(program, "guest");
  Challenge(guest, 14);
  program.client.host.time.SetWall(kMorning + kDay);
  program.Frames(2);
  EXPECT_THAT(Guest(program, "guest").said, Contains(HasSubstr(R"(["LeftTimes"] = 10,)")));
}

}  // namespace
