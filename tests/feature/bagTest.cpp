#include "record/item/bag.h"

#include "feature/item/itemFrames.h"
#include "record/item/itemData.h"
#include "screen/view/views.h"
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

TEST_F(BagServerTest, ABoxOfRunesBringsTheOneThatIsChosen) {
  constexpr int kBox = 49058, kChosen = 49128;
  Account& account = *practiceServer().Find(UserMgr().HEROUID);
  account.Give(kBox, 3);
  Seconds(0.5);
  const Value uid = bag().GetItemDataById(kBox)->GetUid();
  const auto take = [&](const Table& choice, int count) {
    networkMgr().SendPto("s_item_use", {"c_item_amount"_n, "c_item_del"_n}, {},
                         {uid, count, choice});
    Seconds(0.5);
  };
  for (const Table& none : {Table(), Table::List({49060}), Table::List({4003, kChosen})}) {
    take(none, 1);
    EXPECT_EQ(Held(kBox), 3);
  }
  take(Table::List({kChosen}), 4);
  EXPECT_EQ(Held(kChosen), 0);
  take(Table::List({kChosen}), 2);
  EXPECT_EQ(Held(kChosen), 2);

  ShowItemView({4});
  Seconds(0.5);
  itemFrames().acts.Find("指定符文宝箱"_n)->run(uid);
  Frames(2);
  Tap("锋锐符文");
  Tap("领取");
  Seconds(0.5);
  EXPECT_EQ(Held(49105), 1);
  EXPECT_FALSE(bag().Has(kBox));
}

// By it fighters know their element.
TEST_F(BagServerTest, TheWeaponInHandIsToldWithItsPlace) {
  Account& account = *practiceServer().Find(UserMgr().HEROUID);
  account.Send("c_item_del"_n, {Table::List({bag().GetCurWeaponByUser()->GetUid()})});
  for (const int grid : {2, 1}) {
    const Table weapon{{"Uid", 9000 + grid}, {"ItemId", 2021}, {"Amount", 1}, {"Page", 1},
                       {"Grid", grid},       {"Level", 0},     {"Status", 0}};
    account.Send("c_item_new"_n, {weapon});
  }
  Seconds(0.5);
  ASSERT_TRUE(bag().GetCurWeaponByUser());
  EXPECT_EQ(bag().GetCurWeaponByUser()->GetUid(), 9001);
}

// A list in a message ends at its most.
TEST_F(BagServerTest, AVeryFullBagComesWhole) {
  constexpr int kRune = 49060, kTimes = 6, kAtOnce = 999;
  Account& account = *practiceServer().Find(UserMgr().HEROUID);
  for (int i = 0; i < kTimes; ++i) account.Give(kRune, kAtOnce);
  Seconds(1);
  std::size_t told = 0;
  UserMgr().AddEvent("test", {"c_item_list"_n},
                     [&](const Raised& event) { told += event[0].AsTable().Count(); });
  client.host.link.Close();
  Seconds(10);
  UserMgr().RemoveEvent("test");
  EXPECT_GT(told, kTimes * kAtOnce);
}

// The server has acted, whatever its client has heard of it.
TEST(BagLinkTest, ACutWithinABoxLosesAndDoublesNothing) {
  for (const Name at : {"c_item_del"_n, "c_item_new"_n, "c_item_amount"_n, "c_list_item_pack"_n}) {
    for (const bool isHalf : {false, true}) {
      SCOPED_TRACE((isHalf ? "within " : "behind ") + at.Str());
      Player player;
      const Client::Scope scope(player.client);
      player.UseCable();
      player.TapEnter();
      player.Seconds(5);
      player.CutAt(at, isHalf, [] {
        const Value box = bag().GetItemDataById(10002)->GetUid();
        networkMgr().SendPto("s_item_use"_n, {"c_item_amount"_n, "c_item_del"_n}, {},
                             {box, 1, Table()});
      });
      EXPECT_FALSE(bag().Has(10002));
      EXPECT_EQ(bag().GetItemAmountByItemId(40032), 2);
      EXPECT_EQ(bag().GetItemAmountByItemId(45001), 13);
      EXPECT_THAT(player.errors, IsEmpty());
    }
  }
}

}  // namespace
