#include "combat/fighter/fighter.h"
#include "feature/badge.h"
#include "feature/growth/potentialRows.h"
#include "feature/raisingFixture.h"
#include "record/userMgr.h"
#include "sim/practice/growth/companions.h"
#include "sim/stageFixture.h"

namespace {

constexpr int kCaptain = 35010, kReserve = 35012, kWashingStone = 47001, kSoul = 1004;

using PotentialTest = RaisingTest;

double AttackOf(const clsMercenaryData& companion) { return companion.GetByName("Atk").Number(); }

TEST_F(PotentialTest, WashingChangesFourRatingsAndCanBeTakenBackAndForth) {
  const double attack = AttackOf(Of(kCaptain));
  AskTwice("s_mercenary_revert", {kCaptain});
  EXPECT_TRUE(Shows("没有可以还原的潜力"));
  while (Of(kCaptain).GetAtkA() <= kLeastRating) {
    const double stones = Held(kWashingStone);
    ASSERT_GE(stones, 3);
    Ask("s_mercenary_refine", {kCaptain});
    EXPECT_EQ(Held(kWashingStone), stones - 3);
  }
  const double washed = AttackOf(Of(kCaptain));
  EXPECT_GT(washed, attack);
  Ask("s_mercenary_revert", {kCaptain});
  EXPECT_EQ(AttackOf(Of(kCaptain)), attack);
  Ask("s_mercenary_revert", {kCaptain});
  EXPECT_EQ(AttackOf(Of(kCaptain)), washed);
}

TEST_F(PotentialTest, ItRisesWithTheStarsAndNoStoneIsLostAtTheTop) {
  constexpr int kMost = MostRating(2);
  Get(kWashingStone, 600);
  double most = 0;
  for (int i = 0; i < 150; ++i) {
    Ask("s_mercenary_refine", {kReserve});
    most = std::max(most, Of(kReserve).GetMaxHpA());
  }
  EXPECT_EQ(most, kMost);
  Account& me = *practiceServer().Find(UserMgr().HEROUID);
  for (const RatingRow& row : RatingsOf(kReserve)) {
    SetOf(me, CompanionOf(me, kReserve), row.now, kMost);
  }
  const double stones = Held(kWashingStone);
  Ask("s_mercenary_refine", {kReserve});
  EXPECT_EQ(Held(kWashingStone), stones);
  EXPECT_TRUE(Shows("升星后可以继续洗练"));
}

TEST_F(PotentialTest, GodStrengthIsWokenBeforeItGrows) {
  Get(kSoul, 400);
  const double souls = Held(kSoul), power = Of(kCaptain).GetFighting();
  Ask("s_mercenary_magic_up", {kCaptain});
  EXPECT_EQ(Held(kSoul), souls);
  AskTwice("s_mercenary_magic_open", {kCaptain});
  EXPECT_EQ(Held(kSoul), souls - 40);
  EXPECT_GT(Of(kCaptain).GetFighting(), power);
  for (int i = 0; i < 5; ++i) Ask("s_mercenary_magic_up", {kCaptain});
  EXPECT_EQ(Of(kCaptain).GetMagicPower(), 5);
  EXPECT_EQ(Held(kSoul), souls - 600);
  EXPECT_TRUE(Shows("神力已达到最高"));
}

class MagicPowerTest : public StageTest {};

TEST_F(MagicPowerTest, ACaptainBeginsWithItsEnergyWhereHisStrengthCounts) {
  LogIn("guest");
  for_caller().Send("s_wizcmd"_n, {"$item 1004,200"});
  for (const Name request : {"s_mercenary_magic_open"_n, "s_mercenary_magic_up"_n}) {
    for_caller().Send(request, {kCaptain});
  }
  for (const auto& [stage, energy] : {std::pair(101, 20), {109, 0}}) {
    EnterStage(stage);
    EXPECT_EQ(HeroFighter()->GetOp(), energy) << stage;
  }
}

TEST(PotentialLevelTest, ItOpensWithItsLevel) {
  Player player;
  const Client::Scope scope(player.client);
  player.SkipPrologue();
  player.TapEnter("newcomer");
  player.Seconds(8);
  for (const Name request : {"s_mercenary_refine"_n, "s_mercenary_magic_open"_n}) {
    for_caller().Send(request, {kCaptain});
    player.Seconds(0.5);
    EXPECT_TRUE(player.Shows(request == "s_mercenary_refine"_n ? "26级开放潜力" : "40级开放神力"));
  }
}

}  // namespace
