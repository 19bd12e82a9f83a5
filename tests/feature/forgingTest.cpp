#include "feature/raisingFixture.h"
#include "screen/view/uiMgr.h"

namespace {

constexpr int kShell = 40034, kPowder = 40035, kMagazine = 49005;

class ForgingTest : public RaisingTest {};

TEST_F(ForgingTest, ARecipeTakesItsPriceOnceAndNothingIfAShellIsLacking) {
  const double money = Held(ItemRow::kMoney), magazines = Held(kMagazine);
  Get(kShell, 69);
  Get(kPowder, 20);
  Ask("s_item_forge", {1001});
  EXPECT_TRUE(Shows("弹壳不足"));
  EXPECT_EQ(Held(ItemRow::kMoney), money);
  EXPECT_EQ(Held(kPowder), 20);

  uiMgr().Show("PlantView"_n);
  Seconds(0.5);
  Tap("获取材料");
  Seconds(0.5);
  EXPECT_TRUE(Shows("各主线关卡"));  // where shells come from
  Ask("s_wizcmd", {"$item 40034,1"});
  AskTwice("s_item_forge", {1001});
  EXPECT_EQ(Held(kMagazine), magazines + 1);
  EXPECT_EQ(Held(kShell), 0);
  EXPECT_EQ(Held(kPowder), 12);
  EXPECT_EQ(Held(ItemRow::kMoney), money - 10000);
}

}  // namespace
