#include "feature/shop/shop.h"

#include "base/eventMgr.h"
#include "base/timeMgr.h"
#include "link/wildFields.h"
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

// What badges and views wait for. After all other events comes the message's own.
TEST_F(GrowthTest, EachMessageRaisesItsEventsInTheirOrder) {
  constexpr int kGear = 70, kNew = 71, kUnknown = 72, kCompanion = 35010;
  bag().Put(Table{{"Uid", kGear}, {"ItemId", 3001}, {"Amount", 1}});
  const Lines armour{"ISCAN_ARMOR_ADVANCE", "ISCAN_ARMOR_ENHANCE", "ISCAN_ARMOR_CHANGE_ARMOR"};
  const Lines arrival{"PACKAGE_BOX_ISCANUSE",     "ISCAN_ARMOR_ADVANCE", "ISCAN_ARMOR_ENHANCE",
                      "ISCAN_ARMOR_CHANGE_ARMOR", "WEAPON_ENHANCE",      "HAS_WEAPON_ADVANCE"};
  Lines firstArrival = arrival;
  firstArrival.insert(firstArrival.begin(), "ITEM_NEW 45437");
  const Table item{{"Uid", kNew}, {"ItemId", 45437}, {"Amount", 1}};
  const Table goods = Table::List({Table{{"ItemId", 1024}, {"SoldNum", 0}}});
  const struct Case {
    Name message;
    std::vector<Value> fields;
    Lines events;
  } cases[] = {
      {"c_item_new", {item}, firstArrival},
      {"c_item_new", {item}, arrival},
      {"c_item_del", {Table::List({0, kNew, kUnknown})}, {"PACKAGE_BOX_ISCANUSE"}},

      {"c_equip_enhance", {kGear, 5}, armour},
      {"c_equip_enhance", {kUnknown, 5}, {}},
      {"c_galaxy_enhance", {1, 2}, armour},
      {"c_get_galaxy_enhancelv", {Table()}, armour},
      {"c_shenti_evolution", {kGear, 2, 1}, {"ISCAN_GODBODY_EVOLUTION"}},
      {"c_shenti_activesuffix", {kGear, 2}, {"ISCAN_GODBODY_ACTIVE"}},
      {"c_soul_stone_enhance", {1024, 2}, {"GODBODY_STONE_EQUIPED"}},
      {"c_soul_stone_unwield", {1, 1, 1}, {"GODBODY_STONE_EQUIPED"}},
      {"c_soul_stone_wield", {1, 1, 1, Table()}, {"GODBODY_STONE_EQUIPED"}},
      {"c_base_equip_enchance", {kGear, 1}, {"EQUIP_ENHANCE_SUCCESS"}},

      {"c_mercenary_fighting", {kCompanion, 1, 1}, {"MERCENARY_FIGHT"}},
      {"c_mercenary_fighting", {kCompanion, 1, 0}, {}},
      {"c_mercenary_recycle", {kCompanion, 1, 1}, {"MERCENARY_FIGHT"}},
      {"c_mercenary_star_up", {kCompanion}, {"MERCENARY_UP_STAR 35010"}},
      {"c_mercenary_magic_up", {7, kCompanion, 1, 3}, {"MERCENARY_GODSTRENGH_UP 35010"}},
      {"c_mercenary_magic_open", {7, kCompanion, 1, 3}, {"MERCENARY_GODSTRENGH_OPEN 35010"}},
      {"c_mercenary_upgrade", {kCompanion, 1}, {"MERCENARY_UP_LEVEL 35010"}},
      {"c_mercenary_add_exp", {1}, {"MERCENARY_UP_LEVEL"}},
      {"c_mercenary_skill_upgrade", {kCompanion, 1, 1}, {"MERCENARY_UP_SKILL 35010"}},
      {"c_mercenary_skill_active", {kCompanion, 1, 1}, {"MERCENARY_UP_SKILL 35010"}},
      {"c_mercenary_add_skillpoint", {kCompanion, 0}, {"MERCENARY_ADD_SKILLPOINT 35010"}},
      {"c_mercenary_mission_info", {Table()}, {"HOME_HUNTER_UPDATE"}},
      {"c_mercenary_mission_finish", {1, 0, Table()}, {"HOME_HUNTER_UPDATE"}},
      {"c_mercenary_add_attr", {1}, {"MERCENARY_ADD_ATTR"}},
      {"c_mercenary_wield_equip", {kCompanion, Table()}, {"MERCENARY_EQUIP_ACTIVATE"}},
      {"c_mercenary_ranklv_up", {kCompanion, 1}, {"MERCENARY_UP_RANK 35010"}},
      {"c_weapon_enhance", {kCompanion, 5}, {"WEAPON_ENHANCE"}},
      {"c_weapon_advanced", {"35010", 3}, {"WEAPON_ENHANCE", "HAS_WEAPON_ADVANCE"}},
      {"c_rune_oper", {44, 1, kCompanion, 1}, {"WEAPON_RUNE_OPER"}},
      {"c_rune_enchance", {44, Table()}, {"WEAPON_RUNE_ENHANCE"}},

      {"c_skill_spt", {2, 5, 0}, {"SKILL_EVHANCE"}},
      {"c_honor_all_info", {Table(), Table(), 0, 0}, {"IS_HAVE_NEW_TITLE"}},
      {"c_honor_update", {Table()}, {"IS_HAVE_NEW_TITLE"}},
      {"c_full_frame_list", {Table()}, {"IS_HAVE_NEW_TITLE"}},
      {"c_honor_del", {Table()}, {"IS_HAVE_NEW_TITLE"}},
      {"c_honor_active", {1}, {"IS_HAVE_NEW_TITLE"}},
      {"c_honor_active_fight", {1}, {"IS_HAVE_NEW_TITLE"}},
      {"c_frame_active", {1}, {"IS_HAVE_NEW_TITLE"}},

      {"c_shop_money_strength", {0, 1}, {"WELFARE_UPDATE"}},
      {"c_shop_money_strength", {1, 1}, {}},
      {"c_mystery_shop_current_discount", {1, 8, 1, 0, goods, 0}, {}},
      {"c_mystery_shop_buy", {1, 2, 1024, 0}, {}},
      {"c_mystery_shop_buy", {1, 2, 1024, 1}, {"MYSTERY_NEW"}},
  };
  std::set<std::string> names;
  for (const auto& [key, name] : CONST()["GLOBAL_EVENT"_n]) names.emplace(name.Text());
  for (const Case& each : cases) {
    for (const std::string& event : each.events) names.insert(event.substr(0, event.find(' ')));
  }
  Table messages;  // and what they carry
  for (const char* const file : {"item", "growth", "shop", "mystery", "trading"}) {
    const Value rows = setting().GetReadable(std::string("setting/allpto/") + file);
    for (const auto& [message, row] : rows["ProtoList"]) {
      if (message.Text().starts_with("c_")) messages.Set(message, row);
    }
  }
  Lines raised;
  EventMgr().AddEvent(
      "test", std::vector<Name>(names.begin(), names.end()),
      [&](const Raised& event) { raised.push_back(Line(event.name, event.values)); });
  for (const auto& [message, row] : messages) {
    UserMgr().AddEvent(message, {message.AsName()},
                       [&](const Raised&) { raised.push_back("told"); });
  }
  const auto expect = [&](Name message, const Args& fields, Lines events) {
    Tell(message, fields);
    events.push_back("told");
    EXPECT_EQ(std::exchange(raised, {}), events) << Line(message, fields);
  };
  for (const Case& each : cases) expect(each.message, Args(each.fields), each.events);

  // All others only tell themselves.
  WildFields some{kGear, 1};
  for (const auto& [message, row] : messages) {
    if (std::ranges::count(cases, message.AsName(), &Case::message)) continue;
    expect(message.AsName(), Args(some.Of(row)), {});
  }
  EventMgr().RemoveEvent("test");
  for (const auto& [message, row] : messages) UserMgr().RemoveEvent(message);
}

}  // namespace
