#include "feature/play/onHook.h"

#include "base/const.h"
#include "combat/battle/stage/leave.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/fighter/player.h"
#include "record/item/bag.h"
#include "sim/stageFixture.h"

namespace {

constexpr int kShells = 40034;

class OnHookTest : public StageTest {
 protected:
  OnHookTest() {
    LogIn("level25");
    Seconds(0.5);
  }
  bool IsInNewTry() {
    const bool isIn = FramesUntil([this] {
      const Value& now = stage::InstMgr().GetStageUid();
      return stage::Type() == STAGE_ONHOOK_TYPE && now != m_Last && !loading().IsLoading();
    });
    m_Last = stage::InstMgr().GetStageUid();
    return isIn;
  }
  void Draw(OnHookRow::Kind kind) {
    for (int i = 0; i < 50 && onHook().Get().BuffType != kind; ++i) {
      const int before = onHook().Get().BuffType;
      for_caller().Send("s_onhookstage_refresh", {0});
      Seconds(0.2);
      EXPECT_NE(onHook().Get().BuffType, before);
    }
  }
  struct Purse {
    bool operator==(const Purse&) const = default;
    double money, shells;
  };
  static Purse Held() { return {UserMgr().GetHeroMoney(), bag().GetItemAmountByItemId(kShells)}; }
  static int TriesLeft() { return onHook().Get().Times; }

 private:
  Value m_Last;
};

TEST_F(OnHookTest, ItGoesOnByItselfUntilTheDaysWinsAreUsedUp) {
  practiceServer().Find(UserMgr().HEROUID)->Give(ItemRow::kDiamonds, 1000);
  Draw(OnHookRow::kMoney);
  uiMgr().Show("OnHookView");
  Seconds(0.5);
  Tap("出发");
  Seconds(0.5);
  Tap("出战");
  ASSERT_TRUE(IsInNewTry());
  Seconds(1);
  EXPECT_TRUE(AsPlayer(HeroFighter())->IsAutoFightting());
  EXPECT_TRUE(Shows("挂机加成"));

  const Purse first = Held();
  CutAt("c_end_chapterstage", false, [] { simulation().FinishStage(); });
  const Purse second = Held();
  const StageRow& row = *stage::InstMgr().GetCurStageCfg();
  const int more =
      OnHookRow::PercentFor(OnHookRow::kMoney, OnHookRow::kMoney, onHook().Get().RateId);
  EXPECT_GE(second.money - first.money, row.RewardMoney * (1 + more / 100.0));
  EXPECT_EQ(second.shells - first.shells, 40);
  EXPECT_EQ(TriesLeft(), 1);

  ASSERT_TRUE(IsInNewTry());
  Seconds(1);
  EXPECT_TRUE(AsPlayer(HeroFighter())->IsAutoFightting());
  simulation().FinishStage();
  Seconds(3);
  EXPECT_EQ(Held().money - second.money, second.money - first.money);
  EXPECT_TRUE(Shows("今日次数已用完"));
  client.host.Inject(input::KeyInput{Const::VK_ENTER, true});  // which opens the chat in a fight
  Seconds(0.5);
  EXPECT_TRUE(Shows("今日次数已用完"));
  for_caller().Send("s_start_onhookstage", {1});
  Seconds(15);
  EXPECT_EQ(stage::InstMgr().run.end.IsWon(), true);  // still the same
  Tap("点击屏幕继续");
  ASSERT_TRUE(FramesUntil([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); }));
  Seconds(1);
  EXPECT_TRUE(Shows("难度2") && Shows("明天再来"));
}

TEST_F(OnHookTest, AFightThatIsGivenUpTakesNoTryAndAHarderOneHasToBeOpened) {
  for_caller().Send("s_start_onhookstage", {3});
  Seconds(2);
  EXPECT_TRUE(sceneMgr().IsMainScene());
  for_caller().Send("s_start_onhookstage", {1});
  ASSERT_TRUE(IsInNewTry());
  Seconds(1);
  for_caller().Send("s_start_onhookstage", {1});  // in the middle of a fight
  Seconds(1);
  stage::Leave(stage::LeaveFrom::Exit);
  Seconds(3);
  Tap("点击屏幕继续");
  ASSERT_TRUE(FramesUntil([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); }));
  EXPECT_EQ(TriesLeft(), 2);
}

}  // namespace
