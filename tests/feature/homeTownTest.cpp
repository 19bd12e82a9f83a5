#include "base/extension/notification.h"
#include "base/messages.h"
#include "feature/badge.h"
#include "feature/home/exploration.h"
#include "feature/home/homeRows.h"
#include "feature/home/missionRows.h"
#include "record/item/bag.h"
#include "screen/scene/services.h"
#include "screen/view/views.h"
#include "sim/practice/bag.h"
#include "sim/practice/rewards.h"
#include "sim/practiceFixture.h"

namespace {

class HomeTownTest : public PracticeTest {
 protected:
  void Open(const std::string& account) {
    LogIn(account);
    ShowHomeTownView();
    Seconds(1);
  }
};

TEST_F(HomeTownTest, MoneyIsCollectedAndABuildingRaised) {
  Open("veteran");
  const double money = UserMgr().GetHeroMoney(), diamonds = UserMgr().Hero()->GetGold();
  ASSERT_TRUE(Shows("库存 1000/39888 金币"));
  Tap("收取");
  Seconds(1);
  EXPECT_EQ(UserMgr().GetHeroMoney(), money + 1000);
  EXPECT_TRUE(Shows("库存 0/39888 金币"));
  for_caller().Send("s_excavate_money", {});  // nothing is left
  Seconds(1);
  EXPECT_EQ(UserMgr().GetHeroMoney(), money + 1000);

  EXPECT_FALSE(Shows("Lv.2"));
  EXPECT_EQ(std::ranges::count(Texts(), "升级"), 4);
  Tap("升级");  // the lowest: the exploration
  Tap("确定");
  Seconds(1);
  EXPECT_TRUE(Shows("Lv.2") && Shows("建造中"));
  for_caller().Send("s_level_up_building", {+BuildingRow::kExplore});  // not before it is built
  Seconds(1);
  EXPECT_EQ(UserMgr().Hero()->GetGold(), diamonds - 10);
}

// One board has eight boxes. A reset a day brings as many again, for the tries that are left.
TEST_F(HomeTownTest, AResetLeadsEachTryToABox) {
  Open("veteran");
  const auto explore = [this](int points) {
    Tap("探险");
    Seconds(1);
    for (int point = 1; point <= points; ++point) {
      const bool isFight =
          ExploreData().GetPlayMap().At(point).type == EXPLORE_MAPPOINT_TYPE::FIGHT;
      isFight ? for_caller().Send("s_explore_fight_give_up"_n, {1, point, 0})
              : for_caller().Send("s_explore_map_point"_n, {1, point});
      Seconds(0.3);
    }
    for_caller().Send("s_leave_explore_scence"_n);
    Seconds(2);
    ShowHomeTownView();
    Seconds(0.5);
  };
  explore(EXPLORE_MAPNODE_COUNT);
  EXPECT_TRUE(Shows("今日剩余 2 次"));
  EXPECT_EQ(std::ranges::count(Texts(), "探险"), 0);
  EXPECT_EQ(RedDotMgr().ResultOf(226), 1);
  Tap("重置");
  Seconds(0.5);
  EXPECT_EQ(RedDotMgr().ResultOf(226), 0);
  const double money = UserMgr().GetHeroMoney();
  explore(2);
  EXPECT_GE(UserMgr().GetHeroMoney(), money + 20000);
  EXPECT_TRUE(Shows("今日已探完") && !Shows("重置"));
  for_caller().Send("s_reset_explore"_n);
  Seconds(0.5);
  EXPECT_TRUE(Shows("今日已探完"));
}

TEST_F(HomeTownTest, ATalentNeedsTheOneBeforeItAndIronForBoth) {
  Open("veteran");
  const auto iron = [] { return bag().GetItemAmountByItemId(20003); };
  Tap("天赋");  // of the factory
  Seconds(0.5);
  Tap("开启");
  Seconds(0.5);
  EXPECT_TRUE(Shows("不足") && !Shows("已开启"));
  Tap(Vec2{838, 118});  // where it comes from
  for_caller().Send("s_wizcmd"_n, {"$item 20003,11"});
  Seconds(0.5);
  for (const int left : {10, 7, 4}) {
    Tap("开启");
    Seconds(0.5);
    EXPECT_EQ(iron(), left);
  }
  for_caller().Send("s_home_talent"_n, {+BuildingRow::kBountyHunter});
  for_caller().Send("s_home_talent"_n, {+BuildingRow::kPylon});  // which has none
  Seconds(0.5);
  EXPECT_EQ(iron(), 3);
  EXPECT_TRUE(Shows("库存 1000/45888 金币"));

  const HunterLevelRow office = HunterLevelRow::kTable.At(1);
  const MissionRow &simple = MissionRow::kTable.At(13), &hard = MissionRow::kTable.At(68);
  EXPECT_EQ(office.With(204).AcceptBarrier(simple, 3), "");
  EXPECT_NE(office.With(204).AcceptBarrier(simple, 4), "");
  EXPECT_NE(office.With(204).AcceptBarrier(hard, 1), "");
  EXPECT_EQ(office.With(211).TimeOf(simple), simple.Time * 0.85);
  EXPECT_EQ(office.With(216).RefreshMax, office.RefreshMax + 5);
}

TEST_F(HomeTownTest, AVisitPaysBothOnceADay) {
  practiceServer().OpenAccount("level30");  // accepts each friendship
  LogIn("veteran");
  Account& me = *practiceServer().Find(UserMgr().HEROUID);
  Account& other = practiceServer().Accounts().at("level30");
  const auto visit = [&] {
    ShowPlayerView({other.Uid()});
    Seconds(0.5);
    Tap("拜访家园");
    Seconds(0.5);
  };
  const auto wealth = [](Account& who) {
    double sum = who.Get("Money"_n);
    for (const ItemStack& stack : StacksOf(who)) sum += stack.Amount;
    return sum;
  };
  for_caller().Send("s_friend_apply"_n, {other.Uid()});
  Seconds(0.5);
  visit();
  EXPECT_TRUE(Shows(other.role["Name"_n].ToText() + "的家园") && Shows("Lv.1"));
  const double before = wealth(me), others = wealth(other);
  Tap("查看");
  Seconds(0.5);
  const double won = wealth(me) - before;
  EXPECT_GT(won, 0);
  EXPECT_EQ(wealth(other), others + won);
  EXPECT_TRUE(Shows("今天这里一切安好"));

  for (const int days : {1, -1}) {  // by a wrong clock
    client.host.time.SetWall(client.host.time.Wall() + days * 86400);
    Seconds(2);
  }
  visit();
  EXPECT_FALSE(Shows("查看"));
  for_caller().Send("s_take_visit_event"_n, {other.Uid()});
  Seconds(0.5);
  EXPECT_EQ(wealth(me), before + won);
}

TEST_F(HomeTownTest, TheEnergyTowerMakesScrolls) {
  Open("veteran");
  const double scrolls = bag().GetItemAmountByItemId(40011);
  Tap("制作");
  ASSERT_TRUE(Shows("需要 10 分钟") && Shows("能量塔2级开放"));
  Tap("制作");
  Seconds(1);
  ASSERT_TRUE(Shows("正在制作卷轴"));
  for_caller().Send("s_make_scroll_done"_n);  // too early
  for_caller().Send("s_scroll_make"_n, {40011});
  Seconds(1);
  EXPECT_EQ(bag().GetItemAmountByItemId(40011), scrolls);

  Seconds(600);
  EXPECT_TRUE(Shows("卷轴已完成"));
  Tap("收取");
  for_caller().Send("s_make_scroll_done"_n);  // a second time
  Seconds(1);
  EXPECT_EQ(bag().GetItemAmountByItemId(40011), scrolls + 2);
  EXPECT_TRUE(Shows("需要 10 分钟"));
}

TEST_F(HomeTownTest, WhoDrinksEnergyWinsMoreOfIt) {
  Open("veteran");
  Account& veteran = *practiceServer().Find("老兵");
  const auto win = [&] {
    const double before = veteran.Get("GiftEnergy"_n);
    GiveWon(veteran, {{1003, 100}});
    return veteran.Get("GiftEnergy"_n) - before;
  };
  EXPECT_EQ(win(), 100);
  Tap("制作");
  veteran.Give(45008, 1);
  Seconds(1);
  Tap("使用能量瓶");
  Tap("确定");
  Seconds(1);
  // As far as the building allows. The rest counts once that is raised.
  EXPECT_TRUE(Shows("能量等级 2   获得的能量 +30%") && Shows("提升能量塔后可以继续升级"));
  EXPECT_EQ(win(), 130);
  for_caller().Send("s_level_up_building"_n, {+BuildingRow::kPylon});
  Seconds(1);
  EXPECT_EQ(win(), 160);
}

TEST_F(HomeTownTest, WhoCannotPayIsToldWhatIsLacking) {
  Open("veteran");
  for (const auto& [currency, text] : {std::pair(1001, "金币不足"), {1002, "钻石不足"}}) {
    EXPECT_FALSE(practiceServer().Find("老兵")->Pay(currency, 1e9));
    Seconds(0.5);
    EXPECT_TRUE(Shows(text)) << currency;
  }
}

TEST_F(HomeTownTest, ThePhoneTellsWhatIsReadyFirst) {
  Open("veteran");
  const NotifyTimes& times = client.Get<NotifyTimes>();
  const double untilFull = times.GetHomeTownTime();
  EXPECT_GT(untilFull, 3600);
  Tap("升级");
  Tap("确定");
  Seconds(1);
  EXPECT_GT(times.GetHomeTownTime(), 0);
  EXPECT_LT(times.GetHomeTownTime(), untilFull);
}

TEST_F(HomeTownTest, ResidentsLeadToTheHomeTownAndTheFactions) {
  LogIn("veteran");
  for (const auto& [resident, view] :
       {std::pair(1015, "FactionMainView"), {1017, "HomeTownView"}}) {
    npcTalk().Talk2Npc(resident, true);
    EXPECT_TRUE(Until([view = Name(view)] { return uiMgr().IsUiShow(view); })) << view;
    uiMgr().Release(view);
    Seconds(1);
  }
}

TEST_F(HomeTownTest, TheFactoryGoesOnWhileThePageIsOpen) {
  Open("veteran");
  Seconds(310);
  EXPECT_TRUE(Shows("库存 1345/39888 金币"));
}

TEST_F(HomeTownTest, BuildingsOpenByTheHerosLevel) {
  Open("guest");  // of level 18
  EXPECT_TRUE(Shows("21级开放") && Shows("22级开放"));
  EXPECT_FALSE(Shows("收取"));
}

}  // namespace
