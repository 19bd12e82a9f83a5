#include "combat/battle/stage/leave.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/buff/buffMgr.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"
#include "feature/badge.h"
#include "record/item/bag.h"
#include "sim/practice/stages.h"
#include "sim/stageFixture.h"

namespace {

constexpr int kNormal = 50001, kHard = 50002;
constexpr int kHour = 60 * 60;
constexpr int kFineDust = 49052;

class NestTest : public StageTest {
 protected:
  void Win(int StageId) {
    EnterStage(StageId);
    simulation().FinishStage();
    ASSERT_TRUE(FramesUntil([this] { return Shows("获得物品"); }));
    Seconds(0.5);
    Tap("点击屏幕继续");
    ASSERT_TRUE(FramesUntil([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); }));
    Seconds(0.5);
  }
  static bool CallsForVisits() { return RedDotMgr().ResultOf(110) > 0; }
};

// Marks and runes have numbers in the same order.
TEST_F(NestTest, OnesOwnRuneDoublesTheAttackAndAnyOtherPunishes) {
  constexpr int kFirstMark = 1346, kFirstRune = 10131, kRunes = 4, kPower = 1354;
  EnterStage(kHard);
  clsBaseFighter& hero = *HeroFighter();
  const auto markOf = [&hero] {
    for (int i = 0; i < kRunes; ++i) {
      if (hero.HasBuff(kFirstMark + i)) return i;
    }
    return kRunes;
  };
  const auto rune = [](int number) {
    return roster().FindIf([number](const clsBaseFighter& other) {
      return other.GetId() == kFirstRune + number && other.IsAlive();
    });
  };
  ASSERT_TRUE(FramesUntil([&] { return markOf() < kRunes && rune(kRunes - 1); }));
  const int own = markOf(), other = (own + 1) % kRunes;
  CurBattle()->ai.StopAllAi();

  const double hp = hero.GetHp(), attack = hero.GetAtk();
  hero.SetPosition(rune(other)->GetPosition());
  Seconds(0.5);
  EXPECT_LT(hero.GetHp(), hp);
  EXPECT_TRUE(rune(other) && markOf() == own);

  hero.SetPosition(rune(own)->GetPosition());
  Seconds(0.5);
  EXPECT_TRUE(hero.HasBuff(kPower));
  EXPECT_NEAR(hero.GetAtk(), 2 * attack, 0.2 * attack);
  EXPECT_EQ(markOf(), kRunes);
  Seconds(2);
  EXPECT_TRUE(!rune(own) && rune(other));
  Seconds(7);
  EXPECT_FALSE(rune(other)) << "it has to go by itself";
}

TEST_F(NestTest, AVisitThatIsWonBringsARuneAndComesBackWithTime) {
  LogIn();
  Seconds(5);  // the badges are looked at one by one
  EXPECT_TRUE(CallsForVisits());
  const double dust = bag().GetItemAmountByItemId(kFineDust);
  Win(kNormal);
  EXPECT_EQ(bag().GetItemAmountByItemId(kFineDust), dust + 2);
  EXPECT_TRUE(Shows("剩余次数 9/10") && Shows("60分钟后恢复一次"));
  Seconds(5);
  EXPECT_FALSE(CallsForVisits());

  // It was quick enough to be swept from now on.
  for_caller().Send("s_chapterstage_sweep", {kNormal, 9, 0, 0});
  Seconds(1);
  EXPECT_TRUE(Shows("剩余次数 0/10"));
  for_caller().Send("s_start_chapterstage", {kNormal, 0});
  Seconds(2);
  EXPECT_TRUE(sceneMgr().IsMainScene());

  client.host.time.SetWall(client.host.time.Wall() + kHour);
  for_caller().Send("s_nest_strength");
  Seconds(1);
  EXPECT_TRUE(Shows("剩余次数 1/10"));
  EnterStage(kNormal);
}

TEST_F(NestTest, TheTenthWinCallsItsLordOnce) {
  constexpr int kEssence = 48104;
  LogIn("level25");
  Win(kNormal);
  for_caller().Send("s_chapterstage_sweep", {kNormal, 8, 0, 0});
  Seconds(1);
  EXPECT_TRUE(Shows("再胜1次，石心之主现身") && !Shows("讨伐"));
  const double diamonds = UserMgr().Hero()->GetGold();
  Tap("+5次 30#e002");
  Seconds(0.5);
  EXPECT_TRUE(Shows("剩余次数 6/10"));
  EXPECT_EQ(UserMgr().Hero()->GetGold(), diamonds - 30);
  for_caller().Send("s_chapterstage_sweep", {kNormal, 1, 0, 0});
  Seconds(1);

  const double before = bag().GetItemAmountByItemId(kEssence);
  Tap("讨伐");
  Seconds(0.5);
  Tap("出战");
  ASSERT_TRUE(
      FramesUntil([] { return stage::Type() == STAGE_BONUS_TYPE && !loading().IsLoading(); }));
  CutAt("c_end_chapterstage", true, [] { simulation().FinishStage(); });
  EXPECT_EQ(bag().GetItemAmountByItemId(kEssence), before + 2);
  stage::Leave(stage::LeaveFrom::Stars);
  ASSERT_TRUE(FramesUntil([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); }));
  Seconds(1);
  Tap("点击屏幕继续");  // what he has left
  Seconds(1);
  EXPECT_TRUE(Shows("再胜10次，石心之主现身"));
  for_caller().Send("s_start_neststage");
  Seconds(2);
  EXPECT_TRUE(sceneMgr().IsMainScene());
}

TEST_F(NestTest, EachFifthLordLeavesABoxOfAChosenRune) {
  constexpr int kBox = 49058, kLord = 50101;
  LogIn("level25");
  Account& me = *practiceServer().Find(UserMgr().HEROUID);
  const StageRow& lord = StageRow::kTable.At(kLord);
  me.run = Account::Run{.stage = &lord};
  for (int beaten = 1; beaten <= 5; ++beaten) {
    practiceServer().Raise(me, StageWon{lord, 3});
    Frames(3);
    EXPECT_EQ(bag().GetItemAmountByItemId(kBox), beaten / 5);
  }
  me.run.reset();
}

}  // namespace
