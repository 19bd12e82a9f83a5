#include "combat/buff/buffMgr.h"
#include "feature/badge.h"
#include "feature/growth/growth.h"
#include "feature/raisingFixture.h"
#include "record/item/itemData.h"

namespace {

constexpr int kDefence = 1, kAttack = 2, kFirst = 48321, kLast = 48326, kEssence = 48104;

class GodBodiesTest : public RaisingTest {
 protected:
  GodBodiesTest() : RaisingTest("veteran") {}

  static const clsItemData& Piece(int item) { return *bag().GetItemDataById(item); }
  static double Power() { return UserMgr().Hero()->GetFighting(); }
};

TEST_F(GodBodiesTest, AllThatIsBetterIsWornAtOnce) {
  const double power = Power(), bodies = growth().GetBodyPower();
  AskTwice("s_shenti_quick_wield", {kDefence});
  for (int item = kFirst; item <= kLast; ++item) EXPECT_TRUE(Piece(item).IsWorn()) << item;
  EXPECT_GT(Power(), power);
  EXPECT_GT(growth().GetBodyPower(), bodies + 8400);  // what the effect of six is worth

  for_caller().Send("s_start_chapterstage", {101, 0});
  ASSERT_TRUE(Until([] { return BoundHero() != nullptr && sceneMgr().IsCombatScene(); }));
  Seconds(1);
  EXPECT_TRUE(BoundHero()->HasBuff(81101));
}

TEST_F(GodBodiesTest, BadgesCallUntilAllIsWornAndCanGrowNoFurther) {
  constexpr int kSuffix = 318, kEvolve = 319, kBetter = 320;
  const auto calls = [this](int badge) { return Seconds(1.5), RedDotMgr().ResultOf(badge); };
  EXPECT_TRUE(calls(kBetter));
  EXPECT_FALSE(calls(kEvolve));  // there is essence of another type only
  Ask("s_shenti_quick_wield", {kDefence});
  EXPECT_FALSE(calls(kBetter));
  EXPECT_TRUE(calls(kEvolve));
  EXPECT_FALSE(calls(kSuffix));
  Get(kEssence, 4);
  EXPECT_TRUE(calls(kSuffix));
}

TEST_F(GodBodiesTest, ANewcomerHasToWaitForHisLevel) {
  constexpr int kNewcomers = 55001;
  Player& friendly = Join("guest");  // of level 18
  const Client::Scope there(friendly.client);
  for_caller().Send("s_wizcmd", {"$item 55001,1"});
  Both(1);
  for_caller().Send("s_shenti_quick_wield", {kAttack});
  Both(1);
  EXPECT_FALSE(Piece(kNewcomers).IsWorn());
}

TEST_F(GodBodiesTest, APieceEvolvesWithTheEssenceOfItsType) {
  constexpr int kSource = 1026;
  for (int i = 0; i < 5; ++i) Get(kSource, 999);  // the most at once
  Ask("s_shenti_quick_wield", {kDefence});
  double held = Held(kSource);
  const double defence = Of(35012).GetByName("Def"_n).Number();
  for (int level = 1; level <= 6; ++level) {
    Ask("s_shenti_evolution", {Piece(kFirst).GetUid()});
    EXPECT_EQ(Piece(kFirst).GetLevel(), std::min(level, 5));
    if (level <= 5) held -= 400 * level;
    EXPECT_EQ(Held(kSource), held);
  }
  EXPECT_GT(Of(35012).GetByName("Def"_n).Number(), defence);
}

TEST_F(GodBodiesTest, WhatIsBrokenDownOpensTheSuffixOfAnother) {
  const double uid = Piece(kFirst).GetUid();
  Ask("s_shenti_activesuffix", {uid, 1});
  EXPECT_TRUE(Piece(kFirst).GetExtraInfo().Empty());  // there is nothing to pay it with
  for (const int item : {kLast, kLast - 1}) AskTwice("s_shenti_decompose", {Piece(item).GetUid()});
  EXPECT_FALSE(bag().Has(kLast));
  EXPECT_EQ(Held(kEssence), 4);
  AskTwice("s_shenti_activesuffix", {uid, 1});
  EXPECT_EQ(Piece(kFirst).GetExtraInfo().Count(), 1u);
  EXPECT_EQ(Held(kEssence), 0);

  constexpr int kWorn = 48311;
  Ask("s_shenti_decompose", {Piece(kWorn).GetUid()});
  EXPECT_TRUE(Piece(kWorn).IsWorn());
}

}  // namespace
