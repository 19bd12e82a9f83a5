#include "combat/buff/buffMgr.h"
#include "feature/badge.h"
#include "feature/raisingFixture.h"
#include "feature/worn/gearRows.h"
#include "feature/worn/godBodies.h"
#include "feature/worn/soulStoneRows.h"
#include "feature/worn/soulStones.h"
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
  const double power = Power(), bodies = godBodies().GetPower();
  int changes = 0;
  UserMgr().Hero()->AddEvent("test", {"Fighting"}, [&](const Raised&) { ++changes; });
  AskTwice("s_shenti_quick_wield", {kDefence});
  UserMgr().Hero()->RemoveEvent("test");
  EXPECT_EQ(changes, 1);  // which is what the player reads
  for (int item = kFirst; item <= kLast; ++item) EXPECT_TRUE(Piece(item).IsWorn()) << item;
  EXPECT_GT(Power(), power);
  EXPECT_GT(godBodies().GetPower(), bodies + 8400);  // what the effect of six is worth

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

TEST_F(GodBodiesTest, TwoStonesMakeOneOfTheNextLevelWhichLiesInAHole) {
  constexpr int kStone = 48222, kHasBetterStone = 328;
  const auto atLevel = [](int level) { return bag().CountAtLevel(kStone, level); };
  Ask("s_shenti_quick_wield", {kDefence});
  Get(kStone, 5);
  const double reduced = Of(35012).GetByName("AllDamageReduceDelta").Number();
  AskTwice("s_soul_stone_enhance", {kStone, 1});
  AskTwice("s_soul_stone_enhance", {kStone, 2});
  EXPECT_EQ(atLevel(1), 1);
  EXPECT_EQ(atLevel(2), 0);
  EXPECT_EQ(atLevel(3), 1);
  EXPECT_EQ(Held(kStone), 1);  // a price takes only what has not grown
  EXPECT_TRUE((Seconds(1.5), RedDotMgr().ResultOf(kHasBetterStone)));

  for (const auto& [type, pair, place, level] : {std::array{kAttack, 1, 1, 3},
                                                 {kDefence, 4, 1, 3},
                                                 {kDefence, 1, 3, 3},
                                                 {kDefence, 1, 1, 2}}) {
    Ask("s_soul_stone_wield", {type, pair, place, kStone, level});
    EXPECT_EQ(atLevel(3), 1);
  }
  AskTwice("s_soul_stone_wield", {kDefence, 1, 1, kStone, 3});
  EXPECT_EQ(soulStones().LevelIn(kDefence, 1), 3);
  EXPECT_NEAR(Of(35012).GetByName("AllDamageReduceDelta").Number() - reduced, 0.45, 0.01);
  Ask("s_soul_stone_wield", {kDefence, 1, 1, kStone, 1});  // takes its place
  EXPECT_EQ(atLevel(3), 1);
  EXPECT_EQ(soulStones().LevelIn(kDefence, 1), 1);
  AskTwice("s_soul_stone_unwield", {kDefence, 1, 1});
  EXPECT_EQ(atLevel(1), 1);
  EXPECT_EQ(soulStones().LevelIn(kDefence, 1), 0);
}

TEST_F(GodBodiesTest, AFullRowOfStonesStrengthensTheFinalSkill) {
  constexpr int kStone = 48221;
  for (int place = 1; place <= BodyRow::kPlaces; ++place) Get(48310 + place, 1);
  Ask("s_shenti_quick_wield", {kAttack});
  Get(kStone, 6);
  const auto percent = [] {
    return godBodyService().GetPassiveValue(ToObjUid(UserMgr().Hero()->GetUid()), kStone);
  };
  for (int hole = 1; hole <= SoulStoneRow::kHoles; ++hole) {
    EXPECT_EQ(percent(), 0);
    Ask("s_soul_stone_wield", {kAttack, PairOf(hole), PlaceInPair(hole), kStone, 1});
  }
  EXPECT_EQ(percent(), 3);
}

TEST_F(GodBodiesTest, FurtherSuffixesOpenOneAfterTheOther) {
  const double uid = Piece(kFirst).GetUid();
  Get(kEssence, 60);
  const auto count = [&] { return bag().Find(uid)->GetExtraInfo().Count(); };
  Ask("s_shenti_activesuffix", {uid, 2});
  EXPECT_EQ(count(), 0u);
  for (const int suffix : {1, 2, 2, 3, 4, 5, 6}) Ask("s_shenti_activesuffix", {uid, suffix});
  EXPECT_EQ(count(), 5u);
  EXPECT_EQ(Held(kEssence), 60 - (4 + 6 + 8 + 10 + 12));
}

}  // namespace
