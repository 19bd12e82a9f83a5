#include "feature/raisingFixture.h"
#include "link/loginEnterView.h"
#include "record/item/itemData.h"
#include "record/userMgr.h"
#include "screen/view/uiMgr.h"

namespace {

constexpr int kPlain = 49005, kLight = 49007, kHeavy = 49008;

class BulletsTest : public RaisingTest {
 protected:
  static double UidOf(int item) { return bag().GetItemDataById(item)->GetUid(); }
  // The kind of magazine in each place of the gun; 0 = none.
  static std::pair<int, int> Loaded() {
    const auto kindOf = [](const Value& uid) {
      const Ref<clsItemData> magazine = bag().Find(uid);
      return magazine ? magazine->GetItemId() : 0;
    };
    const clsUserData& hero = *UserMgr().Hero();
    return {kindOf(hero.GetBulletAUid()), kindOf(hero.GetBulletBUid())};
  }
};

TEST_F(BulletsTest, AGunTakesWhatFitsAndKeepsItOverALogin) {
  EXPECT_EQ(Loaded(), std::pair(kPlain, 0));
  Get(kLight, 1);
  Get(kHeavy, 1);
  Ask("s_bullet_oper", {UidOf(kHeavy), 2});
  EXPECT_TRUE(Shows("这把枪装不下这种弹匣"));
  Ask("s_bullet_oper", {UserMgr().Hero()->GetBulletAUid(), 0});
  EXPECT_TRUE(Shows("枪里要留一个弹匣"));
  Ask("s_bullet_oper", {UidOf(kLight), 2});
  EXPECT_EQ(Loaded(), std::pair(kPlain, kLight));
  Ask("s_bullet_interconvert", {});
  EXPECT_EQ(Loaded(), std::pair(kLight, kPlain));
  Ask("s_item_sell", {UidOf(kLight), 1});
  EXPECT_TRUE(bag().Has(kLight));

  ReturnToLogin();
  Seconds(1);
  LogIn();
  EXPECT_EQ(Loaded(), std::pair(kLight, kPlain));
}

TEST_F(BulletsTest, TheBagLoadsAMagazineAndTakesASwordIntoTheHand) {
  constexpr int kBurning = 2021;
  Get(kLight, 1);
  uiMgr().Show("ItemView"_n, {5});
  Seconds(0.5);
  Ask("s_weapon_replace_rabbet", {UidOf(kBurning)});
  EXPECT_EQ(bag().GetCurWeaponByUser()->GetItemId(), kBurning);
  EXPECT_EQ(bag().GetCurWeaponAttributeByUser(), "火"_n);
}

TEST_F(BulletsTest, AMagazineEatsAsFarAsItCanAndBreaksThroughToGoOn) {
  constexpr int kFine = 49009;
  const auto restOf = [] { return bag().GetItemAmountByItemId(kPlain); };
  Get(kFine, 2);
  const double uid = UidOf(kFine);
  const auto feed = [&] {
    Table food;
    for (const Ref<clsItemData>& item : bag().GetItemBySort("子弹"_n)) {
      if (item->GetItemId() == kPlain && !item->IsWorn()) food.Push(item->GetUid());
    }
    AskTwice("s_bullet_upgrade", {uid, food});
  };
  const double plain = restOf();
  const int power = *ItemRow::kTable.At(kFine).GetBulletPower(1, 0);
  feed();
  const clsItemData& grown = *bag().Find(uid);
  EXPECT_EQ(grown.GetLevel(), 5);
  EXPECT_EQ(restOf(), plain - 2);  // 100 for five levels
  EXPECT_TRUE(Shows("需要先突破"));
  Ask("s_bullet_break", {uid});
  EXPECT_EQ(grown.GetBreakTime(), 1);
  EXPECT_FALSE(bag().GetItemAmountByItemId(kFine) > 1);  // the other one has gone into it
  feed();
  EXPECT_EQ(grown.GetLevel(), 10);
  EXPECT_EQ(restOf(), plain - 9);
  EXPECT_GT(*grown.GetItemCfg()->GetBulletPower(grown.GetLevel(), 1), power);

  Ask("s_bullet_rebirth", {uid});
  EXPECT_EQ(grown.GetLevel(), 1);
  EXPECT_EQ(grown.GetBreakTime(), 0);
  EXPECT_EQ(restOf(), plain);
  EXPECT_EQ(bag().GetItemAmountByItemId(kFine), 2);
  Ask("s_bullet_decompose", {uid});
  EXPECT_EQ(bag().GetItemAmountByItemId(kFine), 1);
  EXPECT_EQ(Held(40034), 100);
}

TEST_F(BulletsTest, ThePlantLeadsToWhatMakesAMagazineStronger) {
  uiMgr().Show("PlantView"_n, {"枪械"});
  Seconds(0.5);
  EXPECT_TRUE(Shows("使用中"));
  Tap("查看");
  Seconds(0.3);
  Tap("强化");
  Seconds(0.3);
  EXPECT_TRUE(Shows("选择要消耗的弹匣"));
}

TEST_F(BulletsTest, PowerGrowsWithLevelsAndBreakthroughs) {
  Write("item/bullet_cfg", "POWER = { [1] = { 12.5 } }");
  Write("item/item_cfg", R"(
    [9] = { Name = "", InitPower = 100, QualityValue = 1, PowerFlv = 1, RewardPower = { [2] = 7 } },
    [10] = { Name = "", InitPower = 100, QualityValue = 1, PowerFlv = 2 })");
  const ItemRow& row = ItemRow::kTable.At(9);
  EXPECT_EQ(row.GetBulletPower(3, 2), 132);
  EXPECT_EQ(row.GetBulletPower(2, 0), 113);
  EXPECT_EQ(row.GetBulletPower(0, 0), 100);
  EXPECT_EQ(ItemRow::kTable.At(10).GetBulletPower(3, 2), std::nullopt);
}

}  // namespace
