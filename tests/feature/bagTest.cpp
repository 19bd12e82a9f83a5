#include "record/item/bag.h"

#include "record/item/itemData.h"
#include "sim/practiceFixture.h"

namespace {

class BagServerTest : public PracticeTest {
 protected:
  BagServerTest() {
    UseCable();
    LogIn();
  }
  void Ask(Name request, int ItemId, double count) {
    std::vector<Value> fields{bag().GetItemDataById(ItemId)->GetUid(), count};
    if (request == "s_item_use") fields.push_back(Table());
    networkMgr().SendPto(request, {"c_item_amount"_n, "c_item_del"_n}, {}, fields);
    Seconds(1);
  }
  static double Held(int ItemId) { return bag().GetItemAmountByItemId(ItemId); }
};

TEST_F(BagServerTest, ItemsAreUsedOpenedAndSold) {
  const clsUserData& hero = *UserMgr().Hero();
  const double strength = hero.GetStrength(), money = hero.GetMoney();
  Ask("s_item_use", 45001, 5);
  EXPECT_EQ(Held(45001), 7);
  EXPECT_EQ(hero.GetStrength(), strength + 50);

  Ask("s_item_use", 45022, 2);
  EXPECT_FALSE(bag().Has(45022));
  EXPECT_EQ(Held(40021), 44);
  EXPECT_EQ(hero.GetMoney(), money + 2000);

  Ask("s_item_sell", 47001, 7);
  EXPECT_EQ(Held(47001), 23);
  EXPECT_EQ(hero.GetMoney(), money + 2210);

  for (const double count : {0.0, -1.0, 24.0}) Ask("s_item_sell", 47001, count);
  Ask("s_item_use", 47001, 1);
  EXPECT_EQ(Held(47001), 23);
}

}  // namespace
