#include "combat/battle/stage/leave.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/fighter/fighter.h"
#include "feature/titles.h"
#include "link/loginEnterView.h"
#include "record/item/bag.h"
#include "screen/view/views.h"
#include "sim/ownStageFixture.h"

namespace {

constexpr int kFriend = 35011, kReserve = 35012;
constexpr int kHealing = 1, kAttack = 2;

class ExpeditionTest : public StageRulesTest {
 protected:
  ExpeditionTest() : ExpeditionTest("") {}
  // Who has won these stages before.
  explicit ExpeditionTest(const std::string& cleared) {
    std::string table = *client.host.files.Read("script/setting/shared/roles.cfg");
    const std::string_view list = "Cleared = { 98, 99";
    Write("shared/roles", table.insert(table.find(list) + list.size(), cleared));
    LogIn();
    Seconds(0.5);
  }

  void Ask(Name request, const Args& fields) {
    for_caller().Send(request, fields);
    Seconds(0.3);
  }
  bool IsInLayer() {
    return FramesUntil(
        [] { return stage::Type() == STAGE_EXPEDITION_TYPE && !loading().IsLoading(); });
  }
  void Enter(int layer) {
    Ask("s_start_expedition_stage", {1, layer});
    ASSERT_TRUE(IsInLayer());
    Seconds(1);
  }
  void Leave() {
    stage::Leave(stage::LeaveFrom::Stars);
    ASSERT_TRUE(IsBackInCity());
    Seconds(1);
  }
  void Win() {
    for (int wave = 0; wave < 10 && !StateHas("result=won", 90); ++wave) BeatAll();
    ASSERT_TRUE(StateHas("result=won"));
  }
  static double Held() { return bag().GetItemAmountByItemId(ItemRow::kExpeditionMoney); }
  static std::vector<int> Companions() {
    std::vector<int> ids;
    for (const clsSceneObj* const one : ObjsOf(ObjKind::Mercenary))
      ids.push_back(one->GetByName("Id").Int());
    return ids;
  }
};

TEST_F(ExpeditionTest, WoundsStayThroughARunAndOthersTakeOver) {
  uiMgr().Show("FBExpeditionView");
  Seconds(0.5);
  Tap("出征");
  Seconds(0.5);
  Tap("挑战");
  Seconds(0.5);
  Tap("出战");
  ASSERT_TRUE(IsInLayer());
  Seconds(1);
  EXPECT_THAT(Companions(), ElementsAre(kFriend));
  HeroFighter()->SetHp(HeroFighter()->GetMaxHp() * 0.4);
  HitInfo fatal;
  fatal.Damage = 1e6;
  static_cast<clsBaseFighter*>(ObjsOf(ObjKind::Mercenary)[0])->health.SubHp(fatal);
  Seconds(5);
  Win();
  EXPECT_EQ(stage::InstMgr().run.Stars, 2);  // one is for losing nobody
  Leave();
  Tap("点击屏幕继续");
  Seconds(1);
  EXPECT_EQ(Held(), 40);

  Tap("挑战");
  Seconds(0.5);
  EXPECT_THAT(Texts(), Contains(HasSubstr("已倒下")));
  Ask("s_mercenary_fighting", {kReserve, 3});
  Tap("出战");
  ASSERT_TRUE(IsInLayer());
  Seconds(1);
  EXPECT_EQ(HeroFighter()->GetHp(), std::floor(HeroFighter()->GetMaxHp() * 0.4));
  EXPECT_THAT(Companions(), ElementsAre(kReserve));
  HeroFighter()->SetHp(1);
  stage::Leave(stage::LeaveFrom::Exit);
  ASSERT_TRUE(IsBackInCity());
  Ask("s_expedition_stage_buy_attr", {1, kHealing});
  Enter(2);
  EXPECT_EQ(HeroFighter()->GetHp(), std::floor(HeroFighter()->GetMaxHp() * 0.31));
  EXPECT_THAT(Companions(), ElementsAre(kReserve));  // it helps nobody who has fallen
}

TEST_F(ExpeditionTest, WhoClosesTheWindowBehindAWinIsAsWoundedTheNextTime) {
  Ask("s_expedition_stage_open", {1});
  Enter(1);
  HeroFighter()->SetHp(HeroFighter()->GetMaxHp() / 2);
  Win();
  ReturnToLogin();
  Seconds(1);
  LogIn();
  Enter(2);
  EXPECT_NEAR(HeroFighter()->GetHp() / HeroFighter()->GetMaxHp(), 0.5, 0.01);
}

TEST_F(ExpeditionTest, WhatDoesNotFitIsRefusedAndCostsNothing) {
  const auto refuses = [this](Name request, const Args& fields) {
    const double diamonds = UserMgr().Hero()->GetGold(), coins = Held();
    Ask(request, fields);
    return stage::Type() == STAGE_NO_TYPE && UserMgr().Hero()->GetGold() == diamonds &&
           Held() == coins;
  };
  EXPECT_TRUE(refuses("s_start_expedition_stage", {1, 1}));  // it has not set out
  EXPECT_TRUE(refuses("s_start_expedition_stage", {0, 1}));
  EXPECT_TRUE(refuses("s_expedition_stage_open", {2}));
  Ask("s_expedition_stage_open", {1});
  EXPECT_TRUE(refuses("s_expedition_stage_open", {1}));
  EXPECT_TRUE(refuses("s_start_expedition_stage", {1, 2}));
  EXPECT_TRUE(refuses("s_expedition_stage_buy_attr", {0, kAttack}));
  Enter(1);
  const double attack = HeroFighter()->GetAtk();
  Win();
  Leave();
  EXPECT_TRUE(refuses("s_start_expedition_stage", {1, 1}));
  EXPECT_TRUE(refuses("s_expedition_stage_buy_attr", {1, kHealing}));  // nobody is hurt
  const double power = UserMgr().Hero()->GetFighting();
  for_caller().Send("s_expedition_stage_buy_attr", {1, kAttack});
  Ask("s_expedition_stage_buy_attr", {1, kAttack});
  EXPECT_EQ(Held(), 0);
  Enter(2);
  EXPECT_NEAR(HeroFighter()->GetAtk() / attack, 1.1, 0.01);
  Leave();
  EXPECT_EQ(UserMgr().Hero()->GetFighting(), power);

  const double diamonds = UserMgr().Hero()->GetGold();
  Ask("s_expedition_stage_open", {1});
  EXPECT_EQ(UserMgr().Hero()->GetGold(), diamonds - 50);
  Enter(1);
  Leave();
  EXPECT_TRUE(refuses("s_expedition_stage_open", {1}));  // twice a day
}

TEST_F(ExpeditionTest, ALayerIsWonOnceThoughTheLinkIsLostAndTheRunGoesOnTheNextDay) {
  Ask("s_expedition_stage_open", {1});
  Enter(1);
  HeroFighter()->SetHp(HeroFighter()->GetMaxHp() / 2);
  faults.cuts = [left = 1](Name request) mutable {
    const bool isDue = request == "s_finish_stage" && left-- > 0;
    return isDue ? Cable::Faults::Cut::BehindServer : Cable::Faults::Cut::None;
  };
  Win();
  Leave();
  EXPECT_EQ(attempts, 2);
  EXPECT_EQ(Held(), 40);

  client.host.time.SetWall(host().time.Wall() + 24 * 60 * 60);
  Seconds(1);
  Enter(2);
  EXPECT_NEAR(HeroFighter()->GetHp() / HeroFighter()->GetMaxHp(), 0.5, 0.01);
  Leave();
  const double diamonds = UserMgr().Hero()->GetGold();
  Ask("s_expedition_stage_open", {1});
  EXPECT_EQ(UserMgr().Hero()->GetGold(), diamonds);  // the day's first run is free
  Enter(1);
  EXPECT_EQ(HeroFighter()->GetHp(), HeroFighter()->GetMaxHp());
}

TEST_F(ExpeditionTest, EachLayerLeavesAChestThatIsPaidForOnce) {
  constexpr int kStone = 47001;
  Ask("s_expedition_stage_open", {1});
  Ask("s_expedition_stage_buy_chests", {0});
  const double stones = bag().GetItemAmountByItemId(kStone), diamonds = UserMgr().Hero()->GetGold();
  Enter(1);
  Win();
  Leave();
  for_caller().Send("s_expedition_stage_buy_chests", {1});
  Ask("s_expedition_stage_buy_chests", {1});
  EXPECT_EQ(bag().GetItemAmountByItemId(kStone), stones + 4);
  EXPECT_EQ(UserMgr().Hero()->GetGold(), diamonds - 30);
}

class MasteredExpeditionTest : public ExpeditionTest {
 protected:
  MasteredExpeditionTest()
      : ExpeditionTest(", 70101, 70102, 70103, 70104, 70105, 70106, 70107, 70108, 70109, 70110") {}
};

TEST_F(MasteredExpeditionTest, AMasteredLevelIsSweptAndItsStarsAndCoinsAreWorthSomething) {
  constexpr int kTitle = 101, kBlue = 20112;
  const auto twice = [this](Name request, const Args& fields) {
    for_caller().Send(request, fields);
    Ask(request, fields);
    return Held();
  };
  EXPECT_TRUE(titles().Get().HonorList.contains(kTitle));
  Ask("s_expedition_stage_clean_up", {10});  // it has not set out
  EXPECT_EQ(Held(), 0);
  Ask("s_expedition_stage_open", {1});
  EXPECT_EQ(twice("s_expedition_stage_clean_up", {10}), 10 * 40);
  Ask("s_expedition_star_exchange", {45});  // it has 30
  EXPECT_EQ(twice("s_expedition_star_exchange", {15}), 550);
  const double had = bag().GetItemAmountByItemId(kBlue);
  EXPECT_EQ(twice("s_shop_wmzz_buy", {kBlue, 4}), 150);  // for the second it is too poor
  EXPECT_EQ(bag().GetItemAmountByItemId(kBlue), had + 4);
  ShowBillboardView();
  Seconds(0.5);
  Tap("文明榜");
  Seconds(0.5);
  EXPECT_THAT(Texts(), testing::IsSupersetOf({"旅人", "30"}));

  Ask("s_expedition_stage_open", {2});
  uiMgr().Show("FBExpeditionView"_n);
  Seconds(0.5);
  EXPECT_TRUE(Shows("挑战"));  // it opens at the level where the run is
}

TEST_F(MasteredExpeditionTest, TheFirstWinOfALevelIsToldAndPaidOnce) {
  const auto isPromised = [this] {
    uiMgr().Show("FBExpeditionView"_n);
    Seconds(0.5);
    return Shows("首次通过第10层");
  };
  Ask("s_expedition_stage_open", {1});
  Ask("s_expedition_stage_clean_up", {9});
  EXPECT_TRUE(isPromised());
  const double diamonds = UserMgr().Hero()->GetGold();
  Enter(10);
  HeroFighter()->SetPosition({1536, 0, 1800});  // the boss comes to whoever steps ahead
  Win();
  Leave();
  EXPECT_EQ(UserMgr().Hero()->GetGold(), diamonds + 50);
  EXPECT_FALSE(isPromised());
}

}  // namespace
