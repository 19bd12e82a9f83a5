#include <cmath>

#include "feature/badge.h"
#include "feature/growth/companionRows.h"
#include "feature/growth/fashionRows.h"
#include "feature/raisingFixture.h"
#include "feature/shop/fashionHouse.h"
#include "record/item/itemData.h"
#include "world/object/clsSceneObj.h"

namespace {

constexpr int kWearer = 35010, kOtherWearer = 35011, kUniform = 30022, kCloth = 4103, kCoins = 1016;

class FashionsTest : public RaisingTest {
 protected:
  static double UidOf(int item) {
    const Ref<clsItemData> owned = bag().GetItemDataById(item);
    return owned ? owned->GetUid() : 0;
  }
  static Name DressOfHero() {
    const Ref<MeshElement> dress = BoundHero()->GetEntity()->Element("fashion001");
    return dress->visible ? dress->material : Name();
  }
};

TEST_F(FashionsTest, OneIsMadeOfClothAndWornUntilItIsTakenOff) {
  Get(kCoins, 50);
  AskTwice("s_fashion_house_buy", {kCloth, 15});
  EXPECT_TRUE(Shows("时装代币不足"));
  EXPECT_EQ(Held(kCloth), 15);
  Ask("s_fashion_house_buy", {kCloth, 5});
  AskTwice("s_item_compound", {kUniform});
  EXPECT_EQ(Held(kUniform), 1);

  const double uniform = UidOf(kUniform);
  AskTwice("s_fashion_oper", {uniform, kWearer, 1});
  EXPECT_EQ(Of(kWearer).GetFashion(), uniform);
  EXPECT_EQ(DressOfHero(), "dress/uniform"_n);
  Ask("s_fashion_oper", {uniform, kOtherWearer, 1});  // which the captain wears
  EXPECT_EQ(Of(kOtherWearer).GetFashion(), 0);

  Ask("s_change_shape_id", {kOtherWearer});
  Seconds(1);
  EXPECT_EQ(DressOfHero(), Name());
  Ask("s_change_shape_id", {kWearer});
  Seconds(1);
  EXPECT_EQ(DressOfHero(), "dress/uniform"_n);
  Ask("s_fashion_oper", {uniform, kWearer, 0});
  Seconds(1);
  EXPECT_EQ(Of(kWearer).GetFashion(), 0);
  EXPECT_EQ(DressOfHero(), Name());
}

TEST_F(FashionsTest, WhatItIsMadeOfStaysInSightUntilItIsMadeOrAnotherIsChosen) {
  const auto look = [this] {
    uiMgr().Show("MercenarynewView", {kWearer, 5});
    Seconds(0.5);
    const auto page = dynamic_cast<clsCompBaseUI&>(*uiMgr().GetCurUi()).Part("Page");
    Tap(page->Rows("List").front()->Comp("MakeBtn").ConvertToWorldSpace(0, 0));
    Get(kCoins, 1);
    EXPECT_TRUE(Shows("时装合成"));
  };
  look();
  Tap(NameOfCompanion(kOtherWearer));
  Seconds(0.5);
  EXPECT_FALSE(Shows("时装合成"));
  uiMgr().CloseAllUi();
  look();
  Get(kUniform, 1);
  EXPECT_FALSE(Shows("时装合成"));
}

// Before it is made, and after.
TEST_F(FashionsTest, OneSeesHimInWhatOneLooksAt) {
  uiMgr().Show("MercenarynewView", {kWearer, 5});
  Seconds(0.5);
  const auto dressShown = [] {
    const auto page = dynamic_cast<clsCompBaseUI&>(*uiMgr().GetCurUi()).Part("Page");
    const auto* const picture =
        dynamic_cast<const ModelTexture*>(page->Comp<Sprite>("Figure").CustomTexture().Get());
    auto& figure = dynamic_cast<Model&>(*picture->Models().front());
    const Ref<MeshElement> dress = figure.Element("fashion001");
    return dress->visible ? dress->material : Name();
  };
  EXPECT_EQ(dressShown(), Name());
  Tap(ItemRow::kTable.At(kUniform).name);
  Seconds(0.3);
  EXPECT_EQ(dressShown(), "dress/uniform"_n);
  Get(kUniform, 1);
  Ask("s_fashion_oper", {UidOf(kUniform), kWearer, 1});
  uiMgr().CloseAllUi();
  uiMgr().Show("MercenarynewView", {kWearer, 5});
  Seconds(0.5);
  EXPECT_EQ(dressShown(), "dress/uniform"_n);
}

TEST_F(FashionsTest, ANewOneIsToldOnceAndMarkedUntilItIsLookedAt) {
  constexpr int kNew = 5;
  uiMgr().Show("MercenarynewView", {kWearer, 1});
  Get(kUniform, 1);
  Seconds(1);
  EXPECT_TRUE(Shows("时装 1/39"));
  EXPECT_TRUE(RedDotMgr().HoldsFor(kNew, {kOtherWearer}));
  Tap("穿戴");
  Seconds(1);
  EXPECT_EQ(Of(kWearer).GetFashion(), UidOf(kUniform));
  EXPECT_FALSE(Shows("时装 1/39"));  // nor for the others
  Tap("时装");
  Seconds(0.5);
  for (const int companion : {kWearer, kOtherWearer}) {
    EXPECT_FALSE(RedDotMgr().HoldsFor(kNew, {companion}));
  }
}

// The price of a day holds, whatever a client has seen.
TEST_F(FashionsTest, ClothIsCheaperOnSomeDays) {
  double least = 1;
  int onSale = 0;
  for (const FashionClothRow& cloth : FashionClothRow::kTable) {
    const double part = fashionHouse().GetSalesDiscount(cloth.id);
    onSale += part < 1;
    if (part >= least) continue;
    least = part;
    Get(kCoins, 100);
    const double before = Held(kCoins);
    Ask("s_fashion_house_buy", {cloth.id, 7});
    EXPECT_EQ(before - Held(kCoins), std::ceil(cloth.Price * part * 7 - 0.001));
  }
  EXPECT_EQ(onSale, 2);
  EXPECT_EQ(least, 0.5);
}

TEST_F(FashionsTest, AtWeekendsAllClothIsCheaper) {
  constexpr int kDay = 24 * 60 * 60, kSaturday = 6, kPlain = 4110;
  std::int64_t time = host().time.Wall();
  while (host().time.Local(time).tm_wday != kSaturday) time += kDay;
  client.host.time.SetWall(time + kDay / 2);  // or the day has yet to begin
  Seconds(3);
  EXPECT_EQ(fashionHouse().GetSalesDiscount(FashionClothRow::kHouse), 0.8);
  Get(kCoins, 100);
  const double before = Held(kCoins);
  Ask("s_fashion_house_buy", {kPlain, 20});
  EXPECT_LE(before - Held(kCoins), 32);
  EXPECT_EQ(Held(kPlain), 20);

  // Who asks for the price of the day before is told, and pays nothing.
  const double left = Held(kCoins);
  client.host.time.SetWall(host().time.Wall() + kDay);
  Ask("s_fashion_house_buy", {kPlain, 1});
  EXPECT_EQ(Held(kCoins), left);
  EXPECT_TRUE(Shows("时装屋已换上新的折扣"));
}

TEST_F(FashionsTest, OthersSeeIt) {
  Get(kUniform, 1);
  Player& berta = Join("berta");
  Ask("s_fashion_oper", {UidOf(kUniform), kWearer, 1});
  Both(3);
  const Value me = UserMgr().HEROUID;
  const Client::Scope there(berta.client);
  const clsSceneObj* const hero = FindObj(ToObjUid(me));
  ASSERT_TRUE(hero);
  EXPECT_EQ(hero->GetEntity()->Element("fashion001")->material, "dress/uniform"_n);
}

}  // namespace
