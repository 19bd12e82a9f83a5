#include "feature/item/itemFrames.h"

#include "base/eventMgr.h"
#include "core/text.h"
#include "link/wildFields.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/view/services.h"
#include "screen/view/views.h"
#include "sim/ownStageFixture.h"
#include "support/digits.h"

namespace {

class ItemViewTest : public PracticeTest {
 protected:
  ItemViewTest() { LogIn(); }
  void OpenBag(int tab = 1) {
    ShowItemView({tab});
    Seconds(0.4);
  }
  static Value UidOf(int ItemId) { return bag().GetItemDataById(ItemId)->GetUid(); }
};

TEST_F(ItemViewTest, FiftyOpeningsLeaveNothingBehind) {
  const auto open = [this](int times) {
    for (int i = 0; i < times; ++i) {
      OpenBag(1 + i % 6);
      itemFrames().ShowItemUseView(UidOf(45001), ItemFrames::Batch::Use);
      itemFrames().ShowItemTips(45001, 1, Vec2{100, 100});
      itemFrames().ShowShedFrame({45001, 1, 5});
      Frames(2);
      itemFrames().ClearData();
      ReleaseItemView();
      Frames(2);
    }
    const int subscriptions = UserHub().CountSubscriptions() + EventMgr().CountSubscriptions();
    std::map<std::string, int> widgets = host().dev.CountObjects();
    widgets.erase("Effect");  // those of the city come and go
    return std::tuple(widgets, host().time.TimerCount(), subscriptions);
  };
  Seconds(6);  // until all who are in the city show
  const auto first = open(6);
  EXPECT_EQ(open(50), first);
}

TEST_F(ItemViewTest, ABurstOfMessagesRebuildsTheBagOnceAndAFullOneGrowsAsItIsScrolled) {
  OpenBag();
  const int before = host().dev.CountObjects()["Node"];
  for (int uid = 2000; uid < 6000; ++uid) {
    serverMessages().Handle("c_item_new", {Table{{"Uid", uid}, {"ItemId", 49060}, {"Amount", 1}}});
  }
  Seconds(0.5);
  EXPECT_LT(host().dev.CountObjects()["Node"], before + 500);
}

// Fingers drag the knob; the two kinds of frame reckon differently.
TEST_F(ItemViewTest, TheKnobChoosesHowMany) {
  const auto count = [this](double from, double to) {
    constexpr double kLeftEnd = 506, kY = 436;
    client.host.Inject(input::TouchDown{1, kLeftEnd + from, kY});
    client.host.Inject(input::TouchMove{1, kLeftEnd + to, kY});
    client.host.Inject(input::TouchUp{1, kLeftEnd + to, kY});
    Frames(1);
  };
  itemFrames().ShowItemUseView(UidOf(40021), ItemFrames::Batch::Sell);
  count(250, 46);
  EXPECT_TRUE(Shows("420"));  // seven at 60
  count(46, 21);
  EXPECT_TRUE(Shows("180"));
  count(21, -100);
  EXPECT_TRUE(Shows("60"));

  int chosen = 0;
  itemFrames().ShowSlider({.Text = "数量",
                           .UseText1 = "选择",
                           .ItemId = 40021,
                           .ItemNum = 10,
                           .ItemMinNum = 3,
                           .ItemMaxNum = 10,
                           .CodeOnConfirm = [&](int n) { chosen = n; }});
  Frames(1);
  count(248, 20);
  Tap("确定");
  EXPECT_EQ(chosen, 3);
}

TEST_F(ItemViewTest, NothingIsSoldAtATapAndTheSwordInTheHandNever) {
  OpenBag();
  // Taps through the grid until it is the details of this that show.
  const auto choose = [this](const std::string& name) {
    for (int place = 0; place < 20 && !Shows(name); ++place) {
      Tap(Vec2{204.0 + 104 * (place % 5), 286.0 + 104 * (place / 5)});
    }
    return Shows(name);
  };
  ASSERT_TRUE(choose("旅人之剑"));
  EXPECT_FALSE(Shows("出售"));
  const Value worn = bag().GetCurWeaponByUser()->GetUid();
  networkMgr().SendPto("s_item_sell", {"c_item_del"}, {}, {worn, 1});
  Seconds(0.5);
  EXPECT_TRUE(bag().Find(worn));

  ASSERT_TRUE(choose("卫队长剑"));
  const Value uid = UidOf(2021);
  constexpr Vec2 kSell{1018, 546};
  Tap(kSell);
  Tap(kSell);
  Seconds(0.5);
  EXPECT_TRUE(bag().Find(uid) && Shows("批量出售"));
  Tap("确定");
  Seconds(0.5);
  EXPECT_FALSE(bag().Find(uid));
}

TEST_F(ItemViewTest, ABoxClosesByATapBesideItsList) {
  itemFrames().ShowBoxView({{45001, 2}}, [] {});
  Frames(2);
  Tap(Vec2{640, 300});
  EXPECT_TRUE(Shows("宝箱内容"));
  Tap(Vec2{200, 300});
  Frames(2);
  EXPECT_FALSE(Shows("宝箱内容"));
}

// What is won shows however the light ends: by itself, by a tap, or with the scene.
TEST_F(ItemViewTest, ALightRunsOverWhatTheBoxOfARingMayHold) {
  constexpr int kBox = 45023;
  enum End { kByItself, kSkipped, kSceneGone };
  practiceServer().Find(UserMgr().HEROUID)->Give(kBox, 3);
  Seconds(0.5);
  const double before = UserMgr().Hero()->GetGold();
  for (const End end : {kByItself, kSkipped, kSceneGone}) {
    itemFrames().acts.Find("师门轮奖励宝箱"_n)->run(UidOf(kBox));
    Seconds(0.5);
    EXPECT_TRUE(Shows("可以得到其中一份"));
    Tap("打开");
    Seconds(1);
    EXPECT_TRUE(Shows("跳过"));
    EXPECT_FALSE(Shows("获得物品"));
    if (end == kSkipped) Tap("跳过");
    if (end == kSceneGone) EventMgr().DispatchEvent("SCENE_HIDE");
    Seconds(end == kByItself ? 4 : 0.5);
    EXPECT_TRUE(Shows("获得物品"));
    EXPECT_FALSE(Shows("可以得到其中一份"));
    Tap("获得物品");
    Seconds(0.5);
  }
  EXPECT_FALSE(bag().Has(kBox));
  EXPECT_GE(UserMgr().Hero()->GetGold(), before + 10);
}

TEST_F(ItemViewTest, WhatIsWonManyTimesOverIsCountedTogether) {
  Rewards won{{49102, 3}};
  for (int i = 0; i < 8; ++i) won.insert(won.end(), {{ItemRow::kMoney, 111}, {45001, 2}});
  AddRewardPopup(won);
  Seconds(0.5);
  EXPECT_THAT(Texts(), testing::IsSupersetOf({"X888", "X16", "X3"}));
}

TEST_F(ItemViewTest, APotionTellsThatItWorked) {
  itemFrames().ShowItemUseView(UidOf(45001), ItemFrames::Batch::Use, 2);
  Tap("确定");
  Seconds(0.3);
  EXPECT_TRUE(Shows("已使用体力药水 ×2"));
}

TEST_F(ItemViewTest, TheOlderBagSortsByKindAndUsesWhatIsTapped) {
  ShowBagView();
  Seconds(0.4);
  EXPECT_TRUE(Shows("普通子弹匣（通用）"));
  EXPECT_FALSE(Shows("体力药水"));
  Tap("伙伴");
  Frames(2);
  EXPECT_TRUE(Shows("训练笔记"));
  EXPECT_FALSE(Shows("皮护腕"));
}

TEST_F(ItemViewTest, WhatIsMadeOfFragmentsLeadsToWhereTheyAre) {
  Write("compound_cfg", "BASE_INFO = { [3001] = { Materials = { { 47002, 5 } } } }");
  itemFrames().ShowShedFrame({3001, 1, 1});
  Seconds(0.4);
  EXPECT_TRUE(Shows("合成需要碎片： #cff00000#n/5"));
  Tap(Vec2{778, 273});  // the first source
  Seconds(0.4);
  UserHub().DispatchEvent("SweepStage"_n, {101});
  Frames(1);
  EXPECT_TRUE(Shows("还缺5个"));
  UserHub().DispatchEvent("SweepStage"_n, {102});  // there nothing is sought
  Frames(1);
  EXPECT_FALSE(Shows("还缺"));
}

TEST_F(ItemViewTest, WhatAnActivityBringsIsWithinReachWhileItRuns) {
  EXPECT_EQ(ViewOfSource("限时累充").key, "WelfareView");
  client.host.time.SetWall(client.host.time.Wall() + 8 * 24 * 60 * 60);
  Seconds(1);
  EXPECT_TRUE(ViewOfSource("限时累充").key.Empty());
}

TEST_F(ItemViewTest, WhoHasFoundWhatWasSoughtGoesOnFromThere) {
  int found = 0;
  itemFrames().ShowItemSweepFrame(101, {47002, 1, 2, [&] { ++found; }});
  for (const int held : {1, 2, 3}) {
    UserHub().DispatchEvent("SweepStage"_n, {101});
    bag().Put(Table{{"Uid", 900}, {"ItemId", 47002}, {"Amount", held}});
    itemFrames().CloseItemSweepFrame();
    EXPECT_EQ(found, held > 1);
  }
}

TEST_F(ItemViewTest, GiftEnergyIsUsedFromTheLargestBottleOrSought) {
  itemFrames().ClickAddGiftEnergy();
  EXPECT_TRUE(Shows("超核能量瓶"));
  bag().Drop(UidOf(45005));
  itemFrames().ClickAddGiftEnergy();
  EXPECT_TRUE(Shows("拥有："));
}

TEST_F(ItemViewTest, TheWaysToAnItemTellWhatOneHasByNow) {
  for (const int item : {+ItemRow::kGiftEnergy, 47002}) {
    itemFrames().ShowShedFrame({item, 1, 5});
    practiceServer().Find("旅人")->Give(item, 1234);
    Seconds(0.5);
    EXPECT_TRUE(Shows(text::Format("%d#n/5", {bag().GetItemAmountByItemId(item)}))) << item;
  }
}

TEST_F(ItemViewTest, WhoWearsTheOnlyPieceHasItThoughItPaysForNothing) {
  constexpr int kRune = 49104;
  bag().Put(Table{{"Uid", 900}, {"ItemId", kRune}, {"Amount", 1}, {"Page", 1}});
  itemFrames().ShowItemTips(kRune, 1, Vec2{100, 100});
  EXPECT_TRUE(Shows("拥有： 1"));
  itemFrames().ShowBuyView({kRune, 1}, {ItemRow::kMoney, 1}, 1, {});
  EXPECT_TRUE(Shows("已有1"));
  itemFrames().ShowShedFrame({kRune, 1, 1});
  EXPECT_TRUE(Shows("0#n/1"));
}

TEST_F(ItemViewTest, ASourceLeadsSomewhereOnceItsFeatureIsUnlocked) {
  constexpr int kArena = 16, kWays = 25;
  constexpr int kEliteStages = 34;  // these are a page of a window that is open before
  for (const auto& [feature, source] :
       {std::pair(kArena, "天梯竞技场"), {kWays, "格斗场"}, {kEliteStages, "精英副本"}}) {
    EXPECT_FALSE(ViewOfSource(source).key.Empty()) << source;
    Client::Current().Get<FuncOpenService>().FuncOpenData.Set(feature, 0);
    EXPECT_TRUE(ViewOfSource(source).key.Empty()) << source;
  }
  itemFrames().ShowShedFrame({20112});
  Frames(1);
  EXPECT_TRUE(Shows("文明之战第1级"));
}

// Of what there is, and of what there isn't.
TEST_F(ItemViewTest, NoMessageOfItemsGrowthOrTradeBreaksTheOpenBag) {
  const double held = UidOf(10002).Number();  // it comes first
  OpenBag();
  itemFrames().ShowShedFrame({45001, 1, 5});
  for (WildFields wild : std::initializer_list<WildFields>{
           {held, 1}, {held, 35010}, {held, 45001}, {held, 0}, {held, 2e9}, {777, 1e19}}) {
    for (const char* const file : {"item", "growth", "shop", "mystery", "trading"}) {
      const Value rows = setting().GetReadable(std::string("setting/allpto/") + file);
      for (const auto& [message, row] : rows["ProtoList"]) {
        if (!message.Text().starts_with("c_")) continue;
        serverMessages().Handle(message.AsName(), Args(wild.Of(row)));
        Frames(2);
        ASSERT_THAT(errors, IsEmpty()) << message.Text() << ' ' << wild.number;
      }
    }
  }
}

class SweepTest : public StageRulesTest {};

TEST_F(SweepTest, AResultTellsWhatCompanionsHaveLearntLast) {
  WriteStages(
      "[900] = own + { ChapterID = 101, DayTimes = 12, RewardExp = 1, MercenaryExp = 77777 }",
      "MonsterInfo = { { Id = 1, AreaX = 2048, AreaY = 2600 } }");
  LogIn();
  ASSERT_GT(UserMgr().Hero()->CountLearners(), 0);
  EnterStage(kOwnStage);
  BeatAll();
  EXPECT_TRUE(FramesUntil([&] { return Shows("+77777"); }));
  EXPECT_EQ(UserMgr().Hero()->CountLearners(), 0);
}

TEST_F(SweepTest, AMasteredStageIsSweptForWhatItDrops) {
  Write(
      "reward/reward_item_cfg",
      "make some(item, amount) = { SubType = item, Amount = amount }\n"
      "RuleData = { [1] = { some(47002, 2), some(40011, 701), some(40012, 702), some(40013, 703), "
      "some(40014, 704), some(40015, 705), some(40021, 706), some(40032, 707), some(40033, 708) } "
      "}");
  WriteStages(
      "[900] = own + { ChapterID = 101, DayTimes = 12, EnterStrength = 2, RewardExp = 1, OneStar = "
      "\"a\", TwoStar = \"b\", ThreeStar = \"c\", StarTime = 100, MonsterDrop = { { 1 } } }",
      "MonsterInfo = { { Id = 1, AreaX = 2048, AreaY = 2600 } }");
  LogIn();
  EnterStage(kOwnStage);
  BeatAll();
  ASSERT_TRUE(FramesUntil([&] { return Shows("获得物品"); }));
  Tap("点击屏幕继续");
  ASSERT_TRUE(IsBackInCity());
  Seconds(0.5);

  const clsUserData& hero = *UserMgr().Hero();
  const double strength = hero.GetStrength();
  itemFrames().ShowItemSweepFrame(kOwnStage, {47002, 1, 5});
  Seconds(0.5);
  Tap("扫荡");
  EXPECT_TRUE(Shows("还缺3个"));
  Tap("连扫十次");
  constexpr int kOfLevel = 20;
  Account& me = *practiceServer().Find(UserMgr().HEROUID);
  me.Set("Exp", me.Get("LevelExp") - 10);  // the tenth brings a level
  Tap("扫荡");
  Seconds(1);
  EXPECT_TRUE(Shows("第1次"));
  for (const char* const amount : {"701", "708"}) EXPECT_TRUE(Shows(amount));  // all of many
  const std::string drawn = DigitsIn(*client.host.gui.GetRoot());
  const auto isLeft = [&](int sweeps) {
    return drawn.find(Value(strength - 2 * sweeps).ToText() + "/") != drawn.npos;
  };
  EXPECT_TRUE(isLeft(1) || isLeft(2) || isLeft(3));
  EXPECT_EQ(hero.GetStrength(), strength - 20 + kOfLevel);
  EXPECT_EQ(bag().GetItemAmountByItemId(47002), 22);
  Seconds(6);
  EXPECT_TRUE(Shows("第10次"));
  EXPECT_TRUE(Shows("已足够"));
  SceneUnitMgr().CloseLevelUpOn(*sceneMgr().GetCurScene()->GetUiParent());

  for (int i = 0; i < 2; ++i) {  // of ten more one is left, and then none
    Tap("再次扫荡");
    Seconds(1);
    EXPECT_EQ(bag().GetItemAmountByItemId(47002), 24);
  }
  Tap(Vec2{640, 600});
  EXPECT_TRUE(Shows("扫荡结果"));
  Tap(Vec2{100, 600});
  EXPECT_FALSE(Shows("扫荡结果"));
}

}  // namespace
