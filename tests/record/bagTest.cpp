#include "record/item/bag.h"

#include "base/eventMgr.h"
#include "link/gameFixture.h"
#include "record/item/itemData.h"
#include "record/item/reward.h"

namespace {

class BagTest : public GameTest {
 protected:
  BagTest() {
    Write("item/item_cfg", R"(
      [1] = { Name = "剑", Category = "武器", Sort = "武器", Quality = 3, IceAtk = true, WindAtk = true },
      [2] = { Name = "药", Category = "消耗品", Sort = "回复类" },
      [4] = { Name = "甲", Category = "防具", Sort = "防具" },
      [5] = { Name = "刀", Category = "武器", Sort = "武器", Series = 1 },
      [6] = { Name = "枪", Category = "武器", Sort = "武器", Series = 2 },
      [3] = { Name = "魂", Category = "魂石", Sort = "魂石", Levels = { { Quality = 2 }, { Quality = 4, Name = "大魂" } } })");
    LogIn();
    Hear(EventMgr(), {"ITEM_NEW"});
  }
  static Table Item(double Uid, int ItemId, double Amount = 1) {
    return {{"Uid", Uid}, {"ItemId", ItemId}, {"Amount", Amount}};
  }
};

TEST_F(BagTest, TheServersWordStandsAboveTheRowAndARefreshKeepsTheRest) {
  Table told = Item(7, 1);
  told.Set("Quality", 5);
  told.Set("Page", 1);
  told.Set("Grid", 1);
  serverMessages().Handle("c_item_list", {Table::List({told, Item(8, 2, 30)})});
  const Ref<clsItemData> sword = bag().Find(7);
  EXPECT_EQ(sword->GetName(), "剑");
  EXPECT_EQ(sword->GetQuality(), 5);
  EXPECT_EQ(bag().GetCurWeaponAttributeByUser(), "冰");

  serverMessages().Handle("c_item_list", {Table::List({Item(7, 1, 2)})});
  EXPECT_EQ(bag().Find(7), sword);
  EXPECT_EQ(sword->GetPage(), 1);
  EXPECT_EQ(bag().GetItemAmountByItemId(2), 30);  // what a list leaves out stays
}

TEST_F(BagTest, OnlyTheFirstOfItsKindIsNewAndOneThatIsGoneIsStillKnown) {
  Say("c_item_new", {Item(7, 2, 5)});
  Say("c_item_new", {Item(8, 2, 5)});
  EXPECT_THAT(Heard(), ElementsAre("ITEM_NEW 2"));
  EXPECT_TRUE(bag().IsCheckIsNewItem(7));
  EXPECT_FALSE(bag().IsCheckIsNewItem(8));

  Say("c_item_amount", {Table::List({Table{{"ItemUid", 7}, {"Amount", 0}}})});
  EXPECT_TRUE(bag().Find(7));
  Say("c_item_del", {Table::List({0, 1, 7, 99})});
  EXPECT_FALSE(bag().Find(7));
  EXPECT_FALSE(bag().IsCheckIsNewItem(7));
  EXPECT_EQ(bag().GetItemAmountByItemId(2), 5);
  Say("c_item_param_list",
      {Table::List({Table{{"Uid", 7},
                          {"NumberList", Table::List({Table{{"id", 1}, {"value", 9}},
                                                      Table{{"id", 999}, {"value", 9}}})}}})});
  EXPECT_EQ(bag().GetItemDataByUid(7)->GetLevel(), 9);
}

TEST_F(BagTest, AnotherHeroBringsNothingFromBefore) {
  for (const int uid : {kHero, kHero + 1, kHero}) {
    Say("c_hero_create", {Table{{"Uid", uid}}, 1001, Table(), 2, 1});
    EXPECT_FALSE(bag().Has(2));
    Say("c_item_new", {Item(7, 2)});
    Frames(2);
    EXPECT_EQ(bag().GetItemAmountByItemId(2), 1);
  }
}

TEST_F(BagTest, ASoulStoneIsAnotherItemAtEachLevel) {
  for (const auto& [level, name] : {std::pair(0, "魂"), {1, "魂"}, {2, "大魂"}, {9, "大魂"}}) {
    EXPECT_EQ(ItemRow::Find(3, level)->name, name) << level;
  }
  Table stone = Item(7, 3);
  stone.Set("Level", 2);
  Say("c_item_new", {stone});
  EXPECT_EQ(bag().Find(7)->GetQuality(), 4);
}

TEST_F(BagTest, WhatIsWornIsOwnedThoughItPaysForNothing) {
  Table worn = Item(7, 4);
  worn.Set("Page", 1);
  for (const Table& piece : {worn, Item(8, 4)}) Say("c_item_new", {piece});
  EXPECT_EQ(bag().GetItemAmountByItemId(4), 1);
  EXPECT_EQ(bag().CountOwned(4, 1), 2);
}

TEST_F(BagTest, AServerThatNeverEndsFillsItOnlySoFar) {
  for (int uid = 2; uid < 100'000; ++uid) serverMessages().Handle("c_item_new", {Item(uid, 2)});
  EXPECT_LE(bag().GetItemAmountByItemId(2), 5000);
  Say("c_item_del", {Table::List({2})});
  Say("c_item_new", {Item(100'001, 1)});
  EXPECT_TRUE(bag().Has(1));
}

TEST_F(BagTest, ARuleGivesItemsCurrenciesAndWhatItReckons) {
  Write("reward/reward_item_cfg", R"(RuleData = {
    [5] = { { SubType = 2, Amount = 5 }, { BonusType = "2", Amount = when 3 * 4 }, { BonusType = "13" } } })");
  const auto lines = [](const Rewards& rewards) {
    Lines all;
    for (const Reward& reward : rewards)
      all.push_back(Line("", {reward.item.Int(), reward.Amount}));
    return all;
  };
  EXPECT_THAT(lines(GetRewardListByBonusId(5)), ElementsAre(" 2 5", " 1001 12", " 1003 1"));
  EXPECT_THAT(lines(GetRewardListByBonusId(5, 1)), ElementsAre(" 2 5"));
  EXPECT_THAT(lines(GetRewardListByBonusId(6)), IsEmpty());
  const Table twice = Table::List({Table{{"Id", 5}, {"Count", 2}}, Table{{"Id", 6}}});
  EXPECT_THAT(lines(GetRewardListByBonusObjs(twice)), ElementsAre(" 2 10", " 1001 24", " 1003 2"));
}

TEST_F(BagTest, GearIsNewUntilItIsLookedAtAndAWeaponIfItIsTheFirstOfItsSeries) {
  const struct {
    double uid;
    int item;
    bool isNew;
  } kCome[] = {{11, 4, true}, {12, 4, true},  {13, 5, false},
               {14, 6, true}, {15, 6, false}, {16, 2, false}};
  serverMessages().Handle("c_item_list", {Table::List({Item(10, 5), Item(9, 4)})});
  for (const auto& [uid, item, isNew] : kCome) {
    Say("c_item_new", {Item(uid, item)});
    EXPECT_EQ(bag().ItemIsNewly(*bag().Find(uid)), isNew) << uid;
  }
  EXPECT_FALSE(bag().ItemIsNewly(*bag().Find(9)));
  bag().RemoveNewly(*bag().Find(11));
  EXPECT_FALSE(bag().ItemIsNewly(*bag().Find(11)));
}

}  // namespace
