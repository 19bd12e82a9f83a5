#include "feature/worn/ornamentRows.h"

#include "combat/battle/combatScene.h"
#include "combat/fighter/player.h"
#include "feature/badge.h"
#include "feature/raisingFixture.h"
#include "record/item/itemData.h"
#include "sim/practice/measures.h"

namespace {

constexpr int kRing = 49310, kNecklace = 49320, kAmulet = 49330;  // and their quality
constexpr int kGreen = 2, kBlue = 3, kPurple = 4, kOrange = 5;
constexpr int kArmsPoints = 1008, kShards = 40102, kCrystal = 48002;

class OrnamentsTest : public RaisingTest {
 protected:
  OrnamentsTest() : RaisingTest("veteran") {}

  // The newest one of a kind.
  double Find(int item) {
    Get(item, 1);
    double uid = 0;
    for (const Ref<clsItemData>& piece : bag().GetItemByItemType({"饰品"})) {
      if (piece->GetItemId() == item) uid = std::max(uid, piece->GetUid());
    }
    return uid;
  }
  static const clsItemData& Piece(double uid) { return *bag().Find(uid); }
  static Lines LinesOn(double uid) {
    Lines lines;
    for (const auto& [place, line] : Piece(uid).GetAttributeInfos()) {
      lines.push_back(line["key"].ToText() + " " + line["value"].ToText());
    }
    return lines;
  }
  static double Power() { return UserMgr().Hero()->GetFighting(); }
};

TEST_F(OrnamentsTest, AFinerPieceHasMoreLinesWhichAllWhoFightFeel) {
  constexpr int kHasBetter = 333;
  const OrnamentRules& rules = *OrnamentRules::kTable;
  for (const int quality : {kGreen, kBlue, kPurple, kOrange}) {
    const double uid = Find(kRing + quality);
    std::set<std::string> kinds;
    for (const auto& [place, line] : Piece(uid).GetAttributeInfos()) {
      const Name counter = line["key"].AsKnownName();
      kinds.insert(counter.Str());
      EXPECT_LE(line["value"].Number(), rules.MostOf(counter, Piece(uid).GetStarLv()) + 0.01);
      EXPECT_GE(line["value"].Number(), rules.MostOf(counter, 1) * 0.39);
    }
    EXPECT_EQ(kinds.size(), quality - 1u);
  }
  EXPECT_TRUE((Seconds(1.5), RedDotMgr().ResultOf(kHasBetter)));
  const double power = Power(), amulet = Find(kAmulet + kOrange), other = Find(kAmulet + kBlue);
  AskTwice("s_equip_use", {amulet});
  EXPECT_GT(Power(), power);
  Ask("s_equip_use", {other});  // in its place
  EXPECT_FALSE(Piece(amulet).IsWorn());
  Ask("s_equip_unwield", {other});
  EXPECT_EQ(Power(), power);
}

TEST_F(OrnamentsTest, WhatAPieceIsToldToBeWorthIsWhatTheHeroGains) {
  const double power = Power();
  uiMgr().Show("FactoryView");
  Seconds(0.5);
  Tap("卸下");
  Seconds(0.5);
  const double lost = power - Power();
  ASSERT_GT(lost, 0);
  const auto isTold = [&](int off) { return Shows(text::Format("战斗力 +%d", {lost + off})); };
  EXPECT_TRUE(isTold(-1) || isTold(0) || isTold(1));  // each companion's power is a whole number
  EXPECT_TRUE(Shows("饰品战斗力 0"));
}

TEST_F(OrnamentsTest, AGreyButtonTellsWhatIsLacking) {
  constexpr int kSword = 1;
  uiMgr().Show("FactoryView", {kSword});
  Seconds(0.5);
  Tap("采用");
  Seconds(0.3);
  EXPECT_TRUE(Shows("洗练出新的属性后才能采用"));
  Tap("洗练 8");
  Seconds(0.3);
  EXPECT_TRUE(Shows("军备点不足"));
}

TEST_F(OrnamentsTest, TheFurnaceTakesOnlyWhatNobodyWearsOrHasLocked) {
  const double worn = Find(kRing + kPurple), locked = Find(kRing + kPurple);
  const double spare = Find(kRing + kPurple), plain = Find(kNecklace + kGreen);
  Ask("s_equip_use", {worn});
  Ask("s_ornament_change_status", {locked});
  EXPECT_TRUE(Piece(locked).IsLocked());
  Bag::Items free = bag().GetItemByTypeByQuality({"饰品"}, {kGreen, kPurple});
  ASSERT_EQ(free.size(), 2u);
  for (const Table& uids : {Table::List({worn, spare}), Table::List({locked, spare}),
                            Table::List({spare, spare}), Table()}) {
    Ask("s_equip_decompose", {uids});
    EXPECT_EQ(Held(kArmsPoints), 0);
  }
  Ask("s_item_sell", {locked, 1});
  AskTwice("s_equip_decompose", {Table::List({spare, plain})});
  EXPECT_TRUE(Shows("分解获得"));
  EXPECT_EQ(Held(kArmsPoints), 22);
  EXPECT_EQ(Held(kShards), 2);
  EXPECT_TRUE(bag().Find(worn) && bag().Find(locked));
  EXPECT_FALSE(bag().Find(spare) || bag().Find(plain));
  Ask("s_ornament_change_status", {locked});
  Ask("s_equip_decompose", {Table::List({locked})});
  EXPECT_FALSE(bag().Find(locked));
}

TEST_F(OrnamentsTest, RefiningRaisesItsLinesAndGoesOverToAnotherPiece) {
  const double ring = Find(kRing + kPurple), other = Find(kRing + kOrange);
  const double necklace = Find(kNecklace + kPurple);
  Ask("s_equip_use", {ring});
  const double power = Power();
  Ask("s_base_equip_enchance", {ring});
  EXPECT_EQ(Piece(ring).GetLevel(), 0);  // there is nothing to pay it with
  Get(kArmsPoints, 999);
  for (int i = 0; i < 12; ++i) Ask("s_base_equip_enchance", {ring});
  EXPECT_EQ(Piece(ring).GetLevel(), 10);
  EXPECT_GE(Held(kArmsPoints), 999 - 5 * 55);
  EXPECT_GT(Power(), power);
  const double held = Held(kArmsPoints);
  Ask("s_ornament_attr_devolve", {ring, necklace});
  EXPECT_EQ(Held(kArmsPoints), held);
  AskTwice("s_ornament_attr_devolve", {ring, other});
  EXPECT_EQ(Held(kArmsPoints), held - 20);
  EXPECT_EQ(Piece(ring).GetLevel(), 0);
  EXPECT_EQ(Piece(other).GetLevel(), 10);
}

TEST_F(OrnamentsTest, AWashedLineCanBeTakenBackAndForth) {
  const double ring = Find(kRing + kPurple);
  Get(kArmsPoints, 100);
  const Lines before = LinesOn(ring);
  Ask("s_ornament_wash", {ring, 4});  // it has three
  EXPECT_EQ(Held(kArmsPoints), 100);
  Lines washed = before;
  while (washed == before) {  // chance may bring the same
    Ask("s_ornament_wash", {ring, 2});
    washed = LinesOn(ring);
  }
  const auto times =
      MeasureOf(*practiceServer().Find(UserMgr().HEROUID), "GetCount", "OrnamentWash");
  EXPECT_EQ(Held(kArmsPoints), 100 - times * OrnamentRules::kTable->Wash.Amount);
  EXPECT_EQ(washed[0], before[0]);
  EXPECT_EQ(washed[2], before[2]);
  Ask("s_ornament_revert", {ring});
  EXPECT_EQ(LinesOn(ring), before);
  Ask("s_ornament_revert", {ring});
  EXPECT_EQ(LinesOn(ring), washed);
}

TEST_F(OrnamentsTest, ACrystalMakesAPurplePieceOrange) {
  const double ring = Find(kRing + kPurple), blue = Find(kRing + kBlue);
  Get(kShards, 33);
  AskTwice("s_item_compound", {kCrystal});
  EXPECT_EQ(Held(kCrystal), 2);
  const Lines before = LinesOn(ring);
  Ask("s_equip_composite", {blue});
  AskTwice("s_equip_composite", {ring});
  EXPECT_EQ(Held(kCrystal), 1);
  EXPECT_EQ(Piece(ring).GetQuality(), kOrange);
  Lines now = LinesOn(ring);
  ASSERT_EQ(now.size(), 4u);
  now.pop_back();
  EXPECT_EQ(now, before);
}

TEST_F(OrnamentsTest, GemsLieInTheHoleOfFinePieces) {
  constexpr int kFirst = 49341, kSecond = 49342;
  const double ring = Find(kRing + kPurple), blue = Find(kRing + kBlue);
  Get(kFirst, 7);
  AskTwice("s_jewel_composite", {kFirst});
  EXPECT_EQ(Held(kFirst), 1);
  EXPECT_EQ(Held(kSecond), 2);
  const double first = bag().GetItemDataById(kFirst)->GetUid();
  const double second = bag().GetItemDataById(kSecond)->GetUid();
  Ask("s_equip_use", {ring});
  const double power = Power();
  Ask("s_jewel_oper", {second, blue, 1});
  EXPECT_EQ(Held(kSecond), 2);
  Ask("s_jewel_oper", {second, ring, 1});
  EXPECT_GT(Power(), power);
  Ask("s_jewel_oper", {first, ring, 1});  // in its place
  EXPECT_EQ(Held(kSecond), 2);
  AskTwice("s_jewel_oper", {0, ring, 1});
  EXPECT_EQ(Held(kFirst), 1);
  EXPECT_EQ(Power(), power);
  Ask("s_jewel_oper", {second, ring, 1});
  Ask("s_equip_unwield", {ring});
  Ask("s_equip_decompose", {Table::List({ring})});
  EXPECT_EQ(Held(kSecond), 2);  // it comes back
  Ask("s_equip_decompose", {Table::List({Find(kRing + kOrange)})});
  EXPECT_EQ(Held(kFirst), 2);  // for every second piece that had a hole
}

TEST_F(OrnamentsTest, ASwordIsWashedAndForgedAnew) {
  constexpr int kSword = 2001, kNext = 2021, kHeavyGun = 2111;
  if (!bag().Has(kSword)) Get(kSword, 1);
  const double sword = bag().GetItemDataById(kSword)->GetUid();
  Ask("s_weapon_replace_rabbet", {sword});
  const double power = Power();
  Get(kArmsPoints, 400);
  Ask("s_weapon_hight_wash", {sword});
  EXPECT_EQ(Power(), power);
  EXPECT_TRUE(LinesOn(sword).empty());
  AskTwice("s_weapon_use_new_hight_attr", {sword});
  EXPECT_EQ(LinesOn(sword).size(), 1u);
  EXPECT_GT(Power(), power);
  Ask("s_weapon_refine", {sword});
  EXPECT_GE(Piece(sword).GetLevel(), 1);
  Ask("s_item_sell", {sword, 1});
  EXPECT_EQ(Held(kArmsPoints), 387);
  Ask("s_weapon_Advanced", {sword});
  EXPECT_EQ(Piece(sword).GetItemId(), kNext);
  EXPECT_EQ(LinesOn(sword).size(), 1u);
  const bool hasGun = bag().Has(kHeavyGun);
  AskTwice("s_weapon_development", {});
  EXPECT_TRUE(bag().Has(kHeavyGun));
  EXPECT_EQ(Held(kArmsPoints), hasGun ? 287 : 87);
}

TEST_F(OrnamentsTest, ASmithBettersTheLinesOfASwordAndChangesItsElement) {
  constexpr int kFire = 2021, kIce = 2022, kNextIce = 2032;
  Get(kFire, 1);
  const double sword = bag().GetItemDataById(kFire)->GetUid();
  Ask("s_weapon_replace_rabbet", {sword});
  Get(kArmsPoints, 2000);
  Ask("s_weapon_base_wash", {sword});  // it has no lines
  EXPECT_EQ(Held(kArmsPoints), 2000);
  Ask("s_weapon_hight_wash", {sword});
  Ask("s_weapon_use_new_hight_attr", {sword});
  const Lines before = LinesOn(sword);
  double power = Power();
  for (int i = 0; i < 400 && Held(kArmsPoints) > 200; ++i) {
    const double left = Held(kArmsPoints);
    Ask("s_weapon_base_wash", {sword});
    EXPECT_GE(Power(), power);
    power = Power();
    if (Held(kArmsPoints) == left) break;  // all are at their best
  }
  EXPECT_GT(Held(kArmsPoints), 200);
  EXPECT_EQ(LinesOn(sword).size(), before.size());

  Ask("s_weapon_forge", {sword});
  EXPECT_EQ(Piece(sword).GetItemId(), kIce);
  EXPECT_EQ(bag().GetCurWeaponAttributeByUser(), "冰"_n);  // as the gun shoots
  Ask("s_weapon_Advanced", {sword});
  EXPECT_EQ(Piece(sword).GetItemId(), kNextIce);
}

TEST_F(OrnamentsTest, ACritWakesTheSkillOfASword) {
  constexpr int kSword = 2021, kSpirit = 833;
  Get(kSword, 1);
  const double sword = bag().GetItemDataById(kSword)->GetUid();
  Ask("s_weapon_replace_rabbet", {sword});
  Get(kArmsPoints, 160);
  for (int i = 0; i < 6; ++i) Ask("s_weapon_upgrade_skill", {sword});
  EXPECT_EQ(Piece(sword).GetSkillLevel(), 5);
  EXPECT_EQ(Held(kArmsPoints), 10);
  Ask("s_wizcmd", {"$stage 103"});
  ASSERT_TRUE(Until([] { return CurBattle() && HeroFighter() && !loading().IsLoading(); }));
  Seconds(4);  // until the stage is his to play
  const double usual = HeroFighter()->GetByName("AllDamageAddDelta").Number();
  HeroFighter()->OverrideVar("CritRate"_n, 1);
  AsPlayer(HeroFighter())->EnableAutoFight(true);
  ASSERT_TRUE(Until([] { return HeroFighter()->HasBuff(kSpirit); }, 60));
  EXPECT_EQ(HeroFighter()->GetByName("AllDamageAddDelta").Number(), usual + 12);
}

TEST_F(OrnamentsTest, ASwordThatIsRefinedWellShinesInTheHand) {
  constexpr int kSword = 2001;
  if (!bag().Has(kSword)) Get(kSword, 1);
  const double sword = bag().GetItemDataById(kSword)->GetUid();
  Ask("s_weapon_replace_rabbet", {sword});
  Get(kArmsPoints, 500);
  Ask("s_weapon_hight_wash", {sword});
  AskTwice("s_weapon_use_new_hight_attr", {sword});
  const auto shines = [] {
    const AttachList worn = ToAttachList(HeroFighter()->GetAttach());
    return std::ranges::count(worn, 5011, &AttachEntry::value);
  };
  EXPECT_EQ(shines(), 0);
  while (Piece(sword).GetLevel() < 5) Ask("s_weapon_refine", {sword});
  EXPECT_EQ(shines(), 1);
}

TEST_F(OrnamentsTest, AnEngravingIsShort) {
  const double ring = Find(kRing + kGreen);
  Get(kArmsPoints, 20);
  Ask("s_ornament_engrave", {ring, "一二三四五六七八九"});
  Ask("s_ornament_engrave", {ring, " "});
  EXPECT_EQ(Held(kArmsPoints), 20);
  Ask("s_ornament_engrave", {ring, "赠远行人"});
  EXPECT_EQ(Held(kArmsPoints), 10);
  EXPECT_EQ(Piece(ring).GetEngraveName(), "赠远行人");
}

}  // namespace
