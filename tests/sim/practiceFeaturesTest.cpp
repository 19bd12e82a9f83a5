#include <filesystem>
#include <fstream>
#include <regex>

#include "base/timeMgr.h"
#include "combat/battle/stage/leave.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageRow.h"
#include "core/text.h"
#include "link/wildFields.h"
#include "record/item/bag.h"
#include "record/mercenaryData.h"
#include "record/objdata.h"
#include "sim/ownStageFixture.h"
#include "sim/practice/hero.h"
#include "sim/practice/stageLines.h"

namespace {

using PracticeFeaturesTest = StageRulesTest;

TEST_F(PracticeFeaturesTest, WonStagesRaiseTheLevelAndWhatFollowsFromIt) {
  WriteStages("[900] = own + { RewardExp = 11, MercenaryExp = 100 }",
              "MonsterInfo = { { Id = 1, AreaX = 2048, AreaY = 2600 } }");
  SkipPrologue();
  LogIn("newcomer");
  const clsUserData& hero = *UserMgr().Hero();
  const std::string before = Line("", {hero.GetLevel(), hero.GetExp(), hero.GetLevelExp()});
  EXPECT_EQ(before, " 1 0 6");
  const double stamina = hero.GetStrength();
  for (const char* const after : {" 2 5 12", " 3 4 12"}) {
    EnterStage(kOwnStage);
    BeatAll();
    EXPECT_TRUE(StateHas("result=won"));
    Frames(5);
    EXPECT_EQ(Line("", {hero.GetLevel(), hero.GetExp(), hero.GetLevelExp()}), after);
  }
  EXPECT_EQ(hero.GetStrength(), stamina + 40);
  // Which its level held back in the first fight.
  const clsMercenaryData& captain = *hero.FindMercenary(hero.GetUseMid());
  EXPECT_EQ(captain.GetMLevel(), 3);
  EXPECT_EQ(CompanionExpOf(1) + CompanionExpOf(2) + captain.GetExp(), 2 * 100);
}

TEST_F(PracticeFeaturesTest, SpentStaminaComesBackWithoutANewLogin) {
  constexpr double kPeriod = 300;
  LogIn();
  const double full = UserMgr().Hero()->GetStrength();
  Seconds(kPeriod / 2);
  SpendStamina(*practiceServer().Find(UserMgr().HEROUID), 6);
  Seconds(1);
  EXPECT_EQ(UserMgr().Hero()->GetStrength(), full - 6);
  Seconds(kPeriod);
  EXPECT_EQ(UserMgr().Hero()->GetStrength(), full - 5);
  client.host.time.SetWall(host().time.Wall() + 5 * kPeriod);  // the machine has slept
  Seconds(1);
  EXPECT_EQ(UserMgr().Hero()->GetStrength(), full);
}

TEST_F(PracticeFeaturesTest, ANewAccountWinsStagesUntilItsLevelRises) {
  DEBUG_FLAG().PAUSEAI = false;
  global().AutoFlag = true;
  SkipPrologue();
  LogIn("newcomer");
  // On auto-battle it falls in about one fight of seven, and tries again.
  const auto wins = [this] {
    EnterStage(101);
    const auto isOver = [] { return StateLine().find("result=none") == std::string::npos; };
    EXPECT_TRUE(FramesUntil(isOver, 350 * 30));
    if (StateHas("result=won", 1)) return true;
    stage::Leave(stage::LeaveFrom::Stars);
    EXPECT_TRUE(IsBackInCity());
    return false;
  };
  for (const int level : {1, 2}) {
    ASSERT_TRUE(wins() || wins() || wins() || wins());
    ASSERT_TRUE(FramesUntil([&] { return Shows("获得物品"); }));
    Tap("点击屏幕继续");
    ASSERT_TRUE(IsBackInCity());
    EXPECT_EQ(bag().GetItemAmountByItemId(3001), level);  // its monsters drop one each time
    EXPECT_EQ(UserMgr().Hero()->GetLevel(), level);
  }
  EXPECT_TRUE(FramesUntil([&] { return Shows("战队升级"); }));
}

// A risen level gives stamina back.
TEST_F(PracticeFeaturesTest, ADayOfSweepingTheFirstStageStaysBelowLevelTen) {
  SkipPrologue();
  LogIn("newcomer");
  const auto ask = [this](Name request, const Args& fields) {
    for_caller().Send(request, fields);
    Frames(3);
  };
  const auto sweep = [&](int stage, int times) {
    ask("s_chapterstage_sweep", {stage, times, 0, 0});
  };
  EnterStage(101);
  ask("s_finish_stage", {101, 10, 3});
  ask("s_leave_chapterstage", {101, 0});
  ASSERT_TRUE(IsBackInCity());
  sweep(101, 1);
  EXPECT_TRUE(Shows("4级开放扫荡"));
  ask("s_wizcmd", {"$level 4"});
  sweep(102, 1);
  EXPECT_TRUE(Shows("三星通关后才能扫荡"));

  const clsUserData& hero = *UserMgr().Hero();
  for (int hour = 0; hour <= 24; ++hour) {
    ask("s_strength_info", {});
    for (double before = -1; hero.GetStrength() != before;) {
      before = hero.GetStrength();
      sweep(101, 10);  // as often as it can
    }
    client.host.time.SetWall(host().time.Wall() + 3600);
  }
  EXPECT_TRUE(Shows("体力不足"));
  EXPECT_LT(hero.GetStrength(), 6);
  EXPECT_GT(hero.GetLevel(), 6);
  EXPECT_LT(hero.GetLevel(), 10);
}

TEST_F(PracticeFeaturesTest, AnEncounterOfTheExplorationIsNeverSwept) {
  constexpr int kEncounter = 90011;
  EnterStage(kEncounter);
  for_caller().Send("s_explore_fight_end", {1, 1, 1});
  Frames(3);
  for_caller().Send("s_leave_chapterstage", {kEncounter, 0});
  ASSERT_TRUE(IsBackInCity());
  const double money = UserMgr().Hero()->GetMoney();
  for_caller().Send("s_chapterstage_sweep", {kEncounter, 1, 0, 0});
  Frames(3);
  EXPECT_EQ(UserMgr().Hero()->GetMoney(), money);
}

TEST_F(PracticeFeaturesTest, AMainStageTakesStaminaFromWhoWinsIt) {
  constexpr int kStage = 98, kPrice = 6;
  SkipPrologue();
  LogIn("newcomer");
  const clsUserData& hero = *UserMgr().Hero();
  const double stamina = hero.GetStrength();
  for (const bool isWon : {false, true}) {
    EnterStage(kStage);
    if (isWon) for_caller().Send("s_finish_stage", {kStage, 10, 3});
    Frames(3);
    for_caller().Send("s_leave_chapterstage", {kStage, 0});
    ASSERT_TRUE(IsBackInCity());
    EXPECT_EQ(hero.GetStrength(), stamina - kPrice * isWon);
  }

  // What a new level tells is what the player has then.
  EnterStage(kStage);
  practiceServer().Find(hero.GetUid())->Set("Exp"_n, 11);
  for_caller().Send("s_finish_stage", {kStage, 10, 3});
  Frames(3);
  for_caller().Send("s_leave_chapterstage", {kStage, 0});
  ASSERT_TRUE(IsBackInCity());
  Seconds(3);
  EXPECT_TRUE(Shows(text::Format("当前体力        %d", {stamina - 2 * kPrice})));

  practiceServer().Find(hero.GetUid())->Set("Strength"_n, kPrice - 1);
  for_caller().Send("s_start_chapterstage", {kStage, 0});
  Frames(3);
  EXPECT_TRUE(sceneMgr().IsMainScene() && Shows("体力不足"));
}

TEST_F(PracticeFeaturesTest, AnEliteStageOpensWithTheOneBeforeItAndThriceADay) {
  SkipPrologue();
  LogIn("newcomer");
  const clsUserData& hero = *UserMgr().Hero();
  const auto ask = [this](Name request, const Args& fields) {
    for_caller().Send(request, fields);
    Frames(3);
  };
  const auto isRefused = [&](int stage, const char* why) {
    ask("s_start_chapterstage", {stage, 0});
    return sceneMgr().IsMainScene() && Shows(why);
  };
  EXPECT_TRUE(isRefused(99, "先通关"));
  uiMgr().Show("StageView"_n, {107});
  Frames(30);
  EXPECT_TRUE(Shows("赶走闯进校场的斥候"));  // of the first, which is next
  uiMgr().Release("StageView"_n, true);
  EXPECT_TRUE(isRefused(150101, "5级开放精英关卡"));
  ask("s_wizcmd", {"$level 5"});
  EXPECT_TRUE(isRefused(150102, "先通关"));
  EXPECT_FALSE(StageRecords().stages.contains(150102));

  const double stamina = hero.GetStrength();
  EnterStage(150101);
  ask("s_finish_stage", {150101, 10, 3});
  ask("s_leave_chapterstage", {150101, 0});
  ASSERT_TRUE(IsBackInCity());
  EXPECT_TRUE(StageRecords().stages.contains(150102));
  EXPECT_EQ(hero.GetStrength(), stamina - 12);
  ask("s_chapterstage_sweep", {150101, 2, 0, 0});
  EXPECT_TRUE(isRefused(150101, "挑战次数已用完"));
  client.host.time.SetWall(host().time.Wall() + 86400);
  Seconds(2);
  EXPECT_EQ(StageRecords().stages[150101].LeftTimes, 3);
  practiceServer().Find(hero.GetUid())->Set("Strength"_n, 11);
  EXPECT_TRUE(isRefused(150102, "体力不足"));

  // Somebody had won the fourth when another was put before it.
  EnterStage(150104);
  ask("s_finish_stage", {150104, 10, 3});
  ask("s_leave_chapterstage", {150104, 0});
  ASSERT_TRUE(IsBackInCity());
  EXPECT_TRUE(StageRecords().stages.contains(150104));
  EXPECT_FALSE(StageRecords().stages.contains(150103));
}

TEST_F(PracticeFeaturesTest, TheGateLeadsOnThoughNobodyHasFoughtInTheArena) {
  SkipPrologue();
  LogIn("newcomer");
  for_caller().Send("s_wizcmd", {"$level 20"});
  for (const StageRow& row : StageRow::kTable) {
    if (row.ChapterID < 101 || row.ChapterID > 103) continue;  // the first land, without its arena
    EnterStage(row.id);
    for_caller().Send("s_finish_stage", {row.id, 10, 3});
    Frames(3);
    for_caller().Send("s_leave_chapterstage", {row.id, 0});
    ASSERT_TRUE(IsBackInCity());
  }
  for (const char* const page : {"", "主线"}) {
    uiMgr().Show("StageView"_n, {0, page});
    Frames(30);
    EXPECT_TRUE(Shows("穿过驿道"));
    uiMgr().Release("StageView"_n, true);
  }
}

TEST_F(PracticeFeaturesTest, WhoHasWonTheLastStageOfALandIsLedToTheNextLand) {
  int kLast = 0;
  for (const StageRow& row : StageRow::kTable) {
    if (row.ChapterID == 112) kLast = std::max(kLast, row.id);
  }
  LogIn("level25");
  EnterStage(kLast);
  for_caller().Send("s_finish_stage", {kLast, 10, 3});
  Frames(3);
  for_caller().Send("s_leave_chapterstage", {kLast, 0});
  ASSERT_TRUE(IsBackInCity());
  uiMgr().Show("StageView"_n, {kLast, "", true});
  Frames(30);
  EXPECT_TRUE(Shows("穿过流沙峡"));
}

TEST_F(PracticeFeaturesTest, FiveRuinsADayGiveRelicsAndMoreAreForSale) {
  LogIn();
  const clsUserData& hero = *UserMgr().Hero();
  const auto ask = [this](Name request, const Args& fields) {
    for_caller().Send(request, fields);
    Frames(3);
  };
  EnterStage(130001);
  ask("s_finish_stage", {130001, 10, 3});
  ask("s_leave_chapterstage", {130001, 0});
  ASSERT_TRUE(IsBackInCity());
  ask("s_chapterstage_sweep", {130001, 10, 0, 0});  // as often as it may
  EXPECT_EQ(bag().GetItemAmountByItemId(20141), 1 + 5);
  ask("s_start_chapterstage", {130002, 0});
  EXPECT_TRUE(Shows("挑战次数已用完"));

  const double diamonds = hero.GetGold();
  for (const int price : {20, 20 + 40, 20 + 40}) {  // at his VIP level two are for sale
    ask("s_buy_hero_story_times", {});
    EXPECT_EQ(hero.GetGold(), diamonds - price);
  }
  EXPECT_EQ(StageRecords().stages[130002].LeftTimes, 2);
}

TEST_F(PracticeFeaturesTest, ADaysWinsComeBackForDiamondsAndNoneOutlastsIt) {
  constexpr int kRuin = 130001, kElite = 150101;
  LogIn("veteran");
  const clsUserData& hero = *UserMgr().Hero();
  Account& me = *practiceServer().Find(hero.GetUid());
  const auto paysFor = [&](Name request, const Args& fields) {
    const double before = hero.GetGold();
    for_caller().Send(request, fields);
    Seconds(0.2);
    return before - hero.GetGold();
  };
  const StageRow &ruin = StageRow::kTable.At(kRuin), &elite = StageRow::kTable.At(kElite);
  EXPECT_EQ(paysFor("s_chapterstage_reset", {kElite}), 0);  // some are left
  for (const double price : {40, 80, 0}) {
    TakeTries(me, elite, 3);
    EXPECT_EQ(paysFor("s_chapterstage_reset", {kElite}), price);
  }
  EXPECT_EQ(paysFor("s_chapterstage_reset", {kRuin}), 0);  // these have one number for all
  EXPECT_EQ(paysFor("s_buy_hero_story_times", {}), 20);
  TakeTries(me, ruin, 6);
  EXPECT_EQ(paysFor("s_hero_story_reset", {}), 200);
  EXPECT_EQ(StageRecords().stages[kRuin].LeftTimes, 5);
  EXPECT_EQ(paysFor("s_buy_hero_story_times", {}), 40);
  TakeTries(me, ruin, 2);
  client.host.time.SetWall(host().time.Wall() + 86400);
  Seconds(2);
  EXPECT_EQ(StageRecords().stages[kRuin].LeftTimes, 5 + 1);  // the second that was bought
}

TEST_F(PracticeFeaturesTest, ATrialPaysForThoseWhoHaveFallen) {
  LogIn();
  const auto ask = [this](Name request, const Args& fields) {
    for_caller().Send(request, fields);
    Frames(3);
    return UserMgr().Hero()->GetMoney();
  };
  const double money = UserMgr().Hero()->GetMoney();
  EnterStage(40101);
  EXPECT_EQ(ask("s_finish_stage", {40101, 10, 3}), money);
  const double half = ask("s_end_trialstage", {40101, 150, 1, 50, 23}) - money;
  EXPECT_GT(half, 4000);
  EXPECT_EQ(ask("s_end_trialstage", {40101, 150, 3, 100, 46}), money + half);  // it pays once
  const clsStageMgr::Settlement& cards = stage::InstMgr().settlement;
  const int won = cards.CardPos.value_or(0);
  ASSERT_TRUE(won >= 1 && won <= 4 && cards.cards.Count() == 4);
  const Reward bought(cards.cards[won % 4 + 1]);
  const auto owned = [&] {
    const Name currency = objdata::CurrencyOf(bought.item.Int());
    return currency.Empty() ? bag().GetItemAmountByItemId(bought.item.Int())
                            : UserMgr().Hero()->GetByName(currency).Number();
  };
  const double gold = UserMgr().Hero()->GetGold(), before = owned();
  for (const int pos : {won, won % 4 + 1, won % 4 + 1, (won + 1) % 4 + 1}) {
    ask("s_trial_diamond_card", {40101, pos});
  }
  const bool isGold = bought.item == ItemRow::kDiamonds;
  EXPECT_EQ(UserMgr().Hero()->GetGold(), gold - 20 + (isGold ? bought.Amount : 0));
  EXPECT_EQ(owned(), before + bought.Amount - (isGold ? 20 : 0));
  ask("s_leave_trialstage", {40101});
  ASSERT_TRUE(IsBackInCity());
  EXPECT_EQ(StageRecords().stages[40101].Score, 1);

  EXPECT_EQ(StageRecords().stages[40101].LeftTimes, 1);
  EXPECT_EQ(StageRecords().stages[40201].LeftTimes, 2);  // another trial
  const double diamonds = UserMgr().Hero()->GetGold();
  for (int i = 0; i < 2; ++i) {
    ask("s_get_first_reward", {40101});
    EXPECT_EQ(UserMgr().Hero()->GetGold(), diamonds + 20);
  }
  EXPECT_TRUE(StageRecords().trialStages[40101].FirstReward);
}

// This is a Friday.
TEST_F(PracticeFeaturesTest, AtWeekendsATrialPaysTwice) {
  LogIn();
  const auto isDouble = [this] {
    uiMgr().Show("TrialView"_n, {40101});
    Seconds(0.5);
    const bool isTold = Shows("周末双倍");
    uiMgr().CloseAllUi();
    return isTold;
  };
  const auto win = [this](int days = 0) {
    const double money = UserMgr().Hero()->GetMoney();
    EnterStage(40101);
    client.host.time.SetWall(client.host.time.Wall() + days * 86400);
    for_caller().Send("s_end_trialstage"_n, {40101, 150, 3, 100, 46});
    Frames(3);
    const clsStageMgr::Settlement& told = stage::InstMgr().settlement;
    const Reward card(told.cards[told.CardPos.value_or(0)]);
    const double cardCoins = card.item == ItemRow::kMoney ? card.Amount : 0;
    for_caller().Send("s_leave_trialstage"_n, {40101});
    EXPECT_TRUE(IsBackInCity());
    return UserMgr().Hero()->GetMoney() - money - cardCoins;
  };
  EXPECT_FALSE(isDouble());
  const double usual = win();
  client.host.time.SetWall(client.host.time.Wall() + 86400);
  Seconds(0.5);
  EXPECT_TRUE(isDouble());
  EXPECT_EQ(win(), 2 * usual);
  EXPECT_EQ(win(2), 2 * usual);  // it has begun in time
}

TEST_F(PracticeFeaturesTest, TheServerMayOpenTheChoiceOfStages) {
  LogIn();
  serverMessages().Handle("c_open_ui", {"StageView"});
  EXPECT_TRUE(uiMgr().IsUiShow("StageView"));
}

TEST_F(PracticeFeaturesTest, TheServerOpensOnItsFirstDay) {
  LogIn();
  EXPECT_EQ(TimeMgr().GetPassOpenSerTime(), 1);
}

// All that the client's code sends and waits for in play.
TEST_F(PracticeFeaturesTest, NoRequestWaitsForEver) {
  struct Waiting {
    Name request;
    std::vector<Name> replies;
  };
  std::vector<Waiting> all;
  const std::regex call("(SendPto|AskToLeave)\\(([^;]*);"), message("\"(c_\\w+|s_(?!login)\\w+)\"");
  for (const auto& entry : std::filesystem::recursive_directory_iterator(SOURCE_DIR "/src")) {
    if (entry.path().extension() != ".cpp") continue;
    std::stringstream text;
    text << std::ifstream(entry.path()).rdbuf();
    const std::string code = text.str();
    for (std::sregex_iterator at(code.begin(), code.end(), call), end; at != end; ++at) {
      const std::string given = (*at)[2];
      std::vector<Name> requests, replies;
      for (std::sregex_iterator in(given.begin(), given.end(), message); in != end; ++in) {
        const std::string name = (*in)[1];
        (name[0] == 's' ? requests : replies).push_back(name);
      }
      if (replies.empty()) replies = {"c_enter_place"};
      for (const Name request : requests) all.push_back({request, replies});
    }
  }
  EXPECT_GT(all.size(), 20u);

  LogIn();
  const Value rows = ALLSETTING("ALLPTO")["ProtoList"];
  for (const auto& [request, replies] : all) {
    const std::vector<Value> fields(ParseFields(rows[request]).Count());
    bool isOver = false;
    const auto end = [&] { isOver = true; };
    networkMgr().SendPto(request, replies, {end, end}, fields);
    EXPECT_TRUE(FramesUntil([&] { return isOver; }, 90)) << request.Text();
    networkMgr().ResetPtoQueue();
  }
}

// Whoever asks, for whatever, and wherever the requests before have led.
TEST_F(PracticeFeaturesTest, NoRequestBreaksTheServer) {
  LogIn("veteran");
  const double hero = UserMgr().HEROUID.Number();
  for (WildFields wild : std::initializer_list<WildFields>{
           {hero, 0}, {hero, 1}, {hero, 110}, {hero, 300'000'001}, {hero, 1e19}, {777, 1}}) {
    for (const auto& [request, row] : ALLSETTING("ALLPTO")["ProtoList"]) {
      if (!request.Text().starts_with("s_") || request.Text().starts_with("s_login")) continue;
      for_caller().Send(request.AsName(), Args(wild.Of(row)));
      Frames(2);
      ASSERT_THAT(errors, IsEmpty()) << request.Text() << ' ' << wild.number;
    }
  }
  EXPECT_TRUE(networkMgr().IsConnected());
}

// Or the win of the fight that he is in would be lost.
TEST_F(PracticeFeaturesTest, WhoFightsIsLedNowhereElse) {
  constexpr int kStage = 101;
  LogIn("veteran");
  const Account& me = *practiceServer().Find(UserMgr().HEROUID);
  for_caller().Send("s_zhenying_join", {1});
  for_caller().Send("s_zhenying_fight_sign_up");
  for_caller().Send("s_start_chapterstage", {kStage, 0});
  Frames(2);
  for (const auto& [request, fields] : std::initializer_list<std::pair<Name, std::vector<Value>>>{
           {"s_start_chapterstage", {102, 0}},
           {"s_enter_explore_scence", {1}},
           {"s_zhenying_enter_stage", {}},
           {"s_enter_main_city", {10002}}}) {
    for_caller().Send(request, Args(fields));
    Frames(2);
    ASSERT_TRUE(me.run) << request.Text();
    EXPECT_EQ(me.run->stage->id, kStage) << request.Text();
  }
}

// Gives another player diamonds.
void s_lua_error(Account& me, const std::string& Text) {
  constexpr int kDiamonds = 1002, kGift = 800;
  Account* const other = me.server.Find(Text);
  if (!other || !other->IsOnline()) return me.Refuse();
  if (me.Pay(kDiamonds, kGift)) other->Add("Gold"_n, kGift);
}

TEST_F(PracticeFeaturesTest, AnAnswerReachesOtherAccounts) {
  PracticeServer& server = practiceServer();
  ANSWER(s_lua_error);
  LogIn();
  const auto give = [&] {
    for_caller().Send("s_lua_error", {"老兵"});
    Frames(3);
    return UserMgr().Hero()->GetGold();
  };
  EXPECT_EQ(give(), 860);
  EXPECT_TRUE(Shows("现在不能这样做"));

  Player other(loginData().Servers);
  other.TapEnter("veteran");
  for (int frame = 0; frame < 90; ++frame) {
    Frames();
    other.Frames();
  }
  EXPECT_EQ(give(), 60);
  EXPECT_EQ(give(), 60);
  other.Frames(3);
  EXPECT_THAT(other.World(), Contains(HasSubstr("老兵")));
  const Client::Scope there(other.client);
  EXPECT_EQ(UserMgr().Hero()->GetGold(), 12800);
}

void s_ping(Account& /*me*/, double /*one too many*/) {}
void s_login_player_del(Account& /*me*/, const std::string& /*Uid*/) {}
void s_nothing(Account& /*me*/) {}

TEST_F(PracticeFeaturesTest, TheTableCheckHoldsAnswersAgainstTheirRows) {
  PracticeServer& server = practiceServer();
  ANSWER(s_ping);
  ANSWER(s_login_player_del);
  ANSWER(s_nothing);
  EXPECT_THAT(setting().CheckTables(),
              testing::UnorderedElementsAre(
                  HasSubstr("the handler of s_ping (tests/sim/practiceFeaturesTest.cpp:"),
                  HasSubstr("takes another kind for Uid"), HasSubstr("s_nothing")));
  EXPECT_THROW(ANSWER(s_ping), AssertError);
}

}  // namespace
