#include "feature/badge.h"
#include "feature/growth/squadRows.h"
#include "feature/raisingFixture.h"
#include "record/userMgr.h"
#include "screen/view/uiMgr.h"

namespace {

constexpr int kThree = 1, kHealers = 2;  // rows of recommend_squads

using SquadsTest = RaisingTest;

TEST_F(SquadsTest, WhoHasAllOfOneIsRewardedOnceAndTheirBondMakesThemStronger) {
  constexpr int kDiamond = 1002, kCard = 10105, kFriend = 35008, kBadge = 335;
  Get(10108, 1);
  const double health = Of(kFriend).GetByName("MaxHp").Number();
  Ask("s_mercenary_squad_reward", {kHealers});
  Seconds(1);
  EXPECT_EQ(RedDotMgr().ResultOf(kBadge), 1);  // three who were there from the start
  Get(kCard, 1);
  Seconds(1);
  EXPECT_EQ(RedDotMgr().ResultOf(kBadge), 2);
  EXPECT_GT(Of(kFriend).GetByName("MaxHp").Number(), health);
  const double diamonds = Held(kDiamond);
  AskTwice("s_mercenary_squad_reward", {kHealers});
  EXPECT_EQ(Held(kDiamond), diamonds + 30);
}

TEST_F(SquadsTest, WhoHasJoinedGoesIntoTheLineUp) {
  uiMgr().Show("ArmingView", {101});
  Seconds(0.5);
  Tap("推荐");
  Seconds(0.5);
  ASSERT_TRUE(Shows("晨星三人行"));
  Ask("s_mercenary_squad_fighting", {kHealers});  // of whom one is here
  EXPECT_EQ(UserMgr().Hero()->GetUseMid(), 35010);
  EXPECT_EQ(Of(35012).GetFightPos(), 2);
  EXPECT_EQ(Of(35011).GetFightPos(), 3);  // who makes room for him
  Ask("s_change_shape_id", {35012});
  Tap(Vec2{990, 176});  // the first of the list
  Seconds(0.5);
  EXPECT_TRUE(Shows("队长将换成凌霄"));
  Tap("确定");
  Seconds(1);
  EXPECT_FALSE(Shows("晨星三人行"));
  EXPECT_EQ(UserMgr().Hero()->GetUseMid(), 35010);
  EXPECT_TRUE(Shows("出 阵"));
  EXPECT_EQ(Of(35011).GetFightPos(), 2);
  EXPECT_EQ(Of(35001).GetFightPos(), 3);
}

}  // namespace
