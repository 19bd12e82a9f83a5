#include "feature/growth.h"
#include "feature/shop.h"

#include "base/timeMgr.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "record/mercenaryData.h"
#include "sim/practiceFixture.h"

namespace {

// What the server may tell of growth and trade; the practice server never does.
class GrowthTest : public PracticeTest {
 protected:
  GrowthTest() { LogIn(); }
  void Tell(Name message, const Args& fields) { serverMessages().HandleLocal(message, fields); }
  static Table Goods(int grid, int item) {
    return Table{{"Grid", grid}, {"ItemId", item}, {"Amount", 2}, {"Price", 10}};
  }
};

TEST_F(GrowthTest, GearChangesAndWhatWasSpentComesBack) {
  bag().Put(Table{{"Uid", 70}, {"ItemId", 3001}, {"Amount", 1}});
  Tell("c_equip_enhance", {70, 5});
  EXPECT_EQ(bag().Find(70)->GetLevel(), 5);
  for (const int suffix : {2, 5, 2}) Tell("c_shenti_activesuffix", {70, suffix});
  const Table suffixes = bag().Find(70)->GetExtraInfo();
  ASSERT_EQ(suffixes.Count(), 2u);
  EXPECT_EQ(suffixes[1]["Key"], "Suffix5");
  Tell("c_equip_rebirth", {70, Table::List({Table{{"ItemId", 1001}, {"Count", 300}}})});
  Tell("c_equip_rebirth", {71, Table()});  // unknown
  Seconds(1);
  EXPECT_TRUE(Shows("300"));
}

TEST_F(GrowthTest, CompanionsKeepWhatWasDoneToThem) {
  const Ref<clsMercenaryData> companion = UserMgr().Hero()->FindMercenary(35010);
  ASSERT_TRUE(companion);
  Tell("c_weapon_advanced", {"35010", 3});
  EXPECT_EQ(companion->GetWeaponAdvancedLv(), 3);
  const Table slots =
      Table::List({Table{{"Index", 1}, {"Uid", 0}}, Table{{"Index", 2}, {"Uid", 9}}});
  Tell("c_rune_rabbet_info", {Table::List({Table{{"Id", 35010}, {"RabbetList", slots}}})});
  Tell("c_rune_oper", {44, 1, 35010, 1});
  Tell("c_rune_oper", {44, 2, 35010, 2});
  EXPECT_EQ(companion->GetRuneRabbetList()[1]["Uid"], 44);
  EXPECT_EQ(companion->GetRuneRabbetList()[2]["Uid"], 0);
  Tell("c_mercenary_ranklv_up", {35010, 1});
  EXPECT_TRUE(companion->GetItems().Empty());
}

TEST_F(GrowthTest, SkillPointsAreAskedForWhenTheNextIsDue) {
  const auto requests = [this] {
    return std::ranges::count_if(
        log, [](const std::string& line) { return line.starts_with("[s_skill_spt]"); });
  };
  Tell("c_skill_spt", {1, 3, 0});
  Tell("c_skill_spt", {2, 5, 0});
  Seconds(4);
  EXPECT_EQ(requests(), 0);
  Seconds(3);
  EXPECT_EQ(requests(), 1);
  Tell("c_skill_spt", {1000, 1, 0});
  Seconds(3);
  EXPECT_EQ(requests(), 1);
}

TEST_F(GrowthTest, ShopsHoldTheirNewestGoods) {
  const auto shop = [](const Table& goods) {
    return Table::List({Table{{"ShopId", 4}, {"ShopStatus", 1}, {"Times", 2}, {"List", goods}}});
  };
  Tell("c_shop_allinfo", {60, shop(Table::List({Goods(1, 1021), Goods(2, 1024)}))});
  Tell("c_shop_info", {shop(Table::List({Goods(2, 1024)}))});
  const clsShopDataMgr::Shop* const held = ShopDataMgr().GetShopByShopId(4);
  ASSERT_TRUE(held);
  EXPECT_EQ(held->ResidueTime, 60);
  EXPECT_EQ(held->goods.size(), 1u);
  Tell("c_shop_item_info", {4, 1024, 2, 1});
  EXPECT_EQ(held->goods.at(2)["Status"], 1);
  Tell("c_store_buy", {101, 1024, 2});
  EXPECT_EQ(ShopDataMgr().GetStoreCount(101), 3);
  Tell("c_store_buy", {301, 1001, 2});
  EXPECT_FALSE(ShopDataMgr().GetStoreCount(301));
  ClearClientData();
  EXPECT_FALSE(ShopDataMgr().GetShopByShopId(4));
}

}  // namespace
