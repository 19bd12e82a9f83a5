#include "feature/badge.h"
#include "feature/raisingFixture.h"
#include "feature/worn/relics.h"
#include "record/item/itemData.h"
#include "screen/view/views.h"

namespace {

constexpr int kFirst = 20111, kFourth = 20141, kTokens = 1018, kMoney = 1001;

class RelicsTest : public RaisingTest {
 protected:
  static const clsItemData& Piece(int item) { return *bag().GetItemDataById(item); }
  static double UidOf(int item) { return Piece(item).GetUid(); }
  static double Defence() { return Of(35010).GetByName("Def"_n).Number(); }
  static Lines Belongings() {
    Lines all{Line("hero", {Held(kTokens), Held(kMoney), UserMgr().Hero()->GetFighting()})};
    for (const Ref<clsItemData>& item : bag().GetItemByItemType({"防具"_n})) {
      all.push_back(Line("piece", {item->GetUid(), item->GetGrid(), item->GetLevel()}));
    }
    return all;
  }
  void WearAll() {
    for (int item = kFirst; item <= kFourth; item += 10) Ask("s_equip_use", {UidOf(item)});
  }
};

TEST_F(RelicsTest, FourPiecesThatAreWornLightUpTheirSuite) {
  const double power = UserMgr().Hero()->GetFighting(), defence = Defence();
  WearAll();
  const double withSuite = Defence();
  for (int item = kFirst; item <= kFourth; item += 10) EXPECT_TRUE(Piece(item).IsWorn());
  EXPECT_GT(UserMgr().Hero()->GetFighting(), power);
  EXPECT_GT(relics().GetPower(), 0);

  Ask("s_equip_unwield", {UidOf(kFirst)});  // it gives health, the suite defence
  EXPECT_FALSE(Piece(kFirst).IsWorn());
  EXPECT_NEAR(withSuite - Defence(), 20, 1);
  for (int item = kFirst + 10; item <= kFourth; item += 10) Ask("s_equip_unwield", {UidOf(item)});
  EXPECT_EQ(Defence(), defence);
  EXPECT_EQ(UserMgr().Hero()->GetFighting(), power);
}

TEST_F(RelicsTest, ThroughTheWindowAPieceIsPutOnAndWhatTheHeroGainsIsListed) {
  ShowArmorView();
  Seconds(0.5);
  Tap(Vec2{580, 232});  // its first place
  Seconds(0.5);
  Tap("装备");
  Seconds(0.5);
  EXPECT_TRUE(Piece(kFirst).IsWorn());
  EXPECT_TRUE(Shows("战斗力  "));
}

TEST_F(RelicsTest, APieceTakesThePlaceOfAnother) {
  constexpr int kBetter = 20112;
  Get(kBetter, 1);
  Ask("s_equip_use", {UidOf(kFirst)});
  AskTwice("s_equip_use", {UidOf(kBetter)});
  EXPECT_TRUE(Piece(kBetter).IsWorn());
  EXPECT_FALSE(Piece(kFirst).IsWorn());
}

TEST_F(RelicsTest, APieceGrowsByTokensUpToASixthOfTheHerosLevel) {
  EXPECT_EQ(Held(kTokens), 50);
  for (const auto& [level, tokens] : {std::pair(2, 49), {3, 47}, {4, 44}, {4, 44}}) {
    Ask("s_equip_enhance", {UidOf(kFirst)});
    EXPECT_EQ(Piece(kFirst).GetLevel(), level);
    EXPECT_EQ(Held(kTokens), tokens);
  }
}

TEST_F(RelicsTest, AGalaxyFollowsItsPieces) {
  const double money = Held(kMoney);
  WearAll();
  Ask("s_galaxy_enhance", {1});
  EXPECT_EQ(relics().GetGalaxyLevel(1), 1);  // its pieces are at +0
  for (int item = kFirst; item <= kFourth; item += 10) Ask("s_equip_enhance", {UidOf(item)});
  const double defence = Defence();
  AskTwice("s_galaxy_enhance", {1});
  EXPECT_EQ(relics().GetGalaxyLevel(1), 2);
  EXPECT_EQ(Held(kMoney), money - 1000);
  EXPECT_NEAR(Defence() - defence, 30, 1);
}

TEST_F(RelicsTest, WhatCannotBeDoneChangesNothing) {
  constexpr int kClosed = 20512, kBook = 53101;
  Get(kClosed, 1);
  Ask("s_equip_use", {UidOf(kFirst)});
  const double worn = UidOf(kFirst), free = UidOf(kFourth);
  const Lines before = Belongings();
  for (const auto& [request, fields] : std::initializer_list<std::pair<Name, std::vector<Value>>>{
           {"s_equip_use"_n, {worn}},
           {"s_equip_use"_n, {UidOf(kClosed)}},
           {"s_equip_use"_n, {UidOf(kBook)}},
           {"s_equip_use"_n, {7}},
           {"s_equip_unwield"_n, {free}},
           {"s_equip_enhance"_n, {UidOf(kBook)}},
           {"s_galaxy_enhance"_n, {9}},
           {"s_equip_analyze"_n, {Table()}},
           {"s_equip_analyze"_n, {Table::List({free, free})}},
           {"s_equip_analyze"_n, {Table::List({free, worn})}},
           {"s_equip_analyze"_n, {Table::List({free, 7})}}}) {
    Ask(request, Args(fields));
    EXPECT_EQ(Belongings(), before) << request.Str() << " " << fields[0].ToText();
  }
}

TEST_F(RelicsTest, BadgesCallWhereAPieceOrItsGalaxyCanGrow) {
  const auto calls = [this] {
    Seconds(1.5);
    std::string ids;
    for (const int id : {306, 307, 308, 313}) {
      if (RedDotMgr().ResultOf(id)) ids += std::to_string(id) + ' ';
    }
    return ids;
  };
  EXPECT_EQ(calls(), "308 ");  // four that are worn nowhere
  WearAll();
  EXPECT_EQ(calls(), "307 ");
  Get(kFirst, 1);  // another of them
  for (int item = kFirst; item <= kFourth; item += 10) Ask("s_equip_enhance", {UidOf(item)});
  EXPECT_EQ(calls(), "306 307 313 ");
}

TEST_F(RelicsTest, AFinerPieceIsBetterOnlyIfItMakesMoreOfTheHero) {
  constexpr int kFinerFirst = 20112, kFinerSecond = 20122, kHasBetter = 308;
  WearAll();
  for (int i = 0; i < 4; ++i) Ask("s_equip_enhance", {UidOf(kFirst)});
  for (const auto& [finer, isBetter] : {std::pair(kFinerFirst, false), {kFinerSecond, true}}) {
    Get(finer, 1);
    Seconds(1.5);
    EXPECT_EQ(RedDotMgr().ResultOf(kHasBetter), isBetter) << finer;
    const double power = UserMgr().Hero()->GetFighting();
    Ask("s_equip_use", {UidOf(finer)});
    EXPECT_EQ(UserMgr().Hero()->GetFighting() > power, isBetter) << finer;
    Ask("s_equip_use", {UidOf(finer == kFinerFirst ? kFirst : finer)});
  }
}

TEST_F(RelicsTest, SixPlainPiecesOfAPlaceMakeABlueOneAndNoneThatHasGrown) {
  constexpr int kBlue = 20112, kCanMakeFiner = 310;
  Get(kFirst, 6);  // seven, of which one has grown and one is worn
  Ask("s_equip_enhance", {UidOf(kFirst)});
  EXPECT_EQ(Held(kFirst), 6);
  Bag::Items all = bag().GetItemByItemType({"防具"_n});
  std::erase_if(all, [](const Ref<clsItemData>& one) { return one->GetItemId() != kFirst; });
  Ask("s_equip_use", {all.back()->GetUid()});
  EXPECT_EQ(Held(kFirst), 5);
  Ask("s_item_compound", {kBlue});
  EXPECT_FALSE(bag().Has(kBlue));
  Seconds(1.5);
  EXPECT_FALSE(RedDotMgr().ResultOf(kCanMakeFiner));
  Get(kFirst, 1);
  Seconds(1.5);
  EXPECT_TRUE(RedDotMgr().ResultOf(kCanMakeFiner));
  AskTwice("s_item_compound", {kBlue});
  EXPECT_EQ(Held(kBlue), 1);
  EXPECT_EQ(Held(kFirst), 0);
  EXPECT_EQ(Piece(kFirst).GetLevel() + Piece(kFirst).IsWorn(), 2);  // those two are left
}

TEST_F(RelicsTest, AllThatIsWornOfAGalaxyGrowsEvenlyWhileTokensLast) {
  Ask("s_equip_enchance", {1});
  EXPECT_EQ(Held(kTokens), 50);  // nothing is worn
  WearAll();
  AskTwice("s_equip_enchance", {1});
  EXPECT_EQ(Held(kTokens), 50 - 4 * (1 + 2 + 3));  // as far as the hero's level lets them
  for (int item = kFirst; item <= kFourth; item += 10) EXPECT_EQ(Piece(item).GetLevel(), 4);
}

TEST_F(RelicsTest, APieceThatIsRebornGivesBackAllItsTokens) {
  constexpr int kDiamonds = 1002;
  WearAll();
  const double diamonds = Held(kDiamonds), defence = Defence(), uid = UidOf(kFirst + 20);
  Ask("s_equip_enchance", {1});
  EXPECT_GT(Defence(), defence);
  AskTwice("s_equip_rebirth", {uid});
  EXPECT_EQ(Held(kDiamonds), diamonds - 30);
  EXPECT_EQ(Held(kTokens), 26 + 6);
  EXPECT_EQ(Defence(), defence);
  EXPECT_TRUE(Piece(kFirst + 20).IsWorn());
}

TEST_F(RelicsTest, FromFifteenOnStarsMakeAPieceStronger) {
  const double uid = UidOf(kFirst + 20);
  Ask("s_wizcmd", {"$level 75"});
  for (int i = 0; i < 4; ++i) Get(kTokens, 999);
  Ask("s_equip_use", {uid});
  Ask("s_equip_up_grade_star", {uid});
  EXPECT_TRUE(Shows("强化到+15才能升星"));
  AskTwice("s_equip_enchance", {1});
  EXPECT_EQ(bag().Find(uid)->GetLevel(), 16);
  const double tokens = Held(kTokens), defence = Defence();
  for (int star = 1; star <= 6; ++star) Ask("s_equip_up_grade_star", {uid});
  EXPECT_EQ(bag().Find(uid)->GetStarLv(), 5);
  EXPECT_EQ(Held(kTokens), tokens - 200 * (1 + 2 + 3 + 4 + 5));
  EXPECT_NEAR(Defence() - defence, 0.2 * (10 + 15 * 2), 1);
  Ask("s_equip_rebirth", {uid});
  EXPECT_EQ(Held(kTokens), 50 + 4 * 999);
  EXPECT_EQ(bag().Find(uid)->GetStarLv(), 0);
}

TEST_F(RelicsTest, WhatCouldBeWornOrHasGrownIsBrokenDownOnlyAfterAQuestion) {
  ShowArmorView();
  Seconds(0.5);
  Tap(Vec2{580, 232});  // its first place
  for (const auto& [name, answer] : {std::pair("启明星核1型", "取消"), {"启明星核1型+1", "确定"}}) {
    Seconds(0.5);
    Tap("分解 +3");
    Seconds(0.5);
    EXPECT_TRUE(bag().Has(kFirst));
    EXPECT_TRUE(Shows("确定分解" + std::string(name) + "？"));
    Tap(answer);
    Seconds(0.5);
    if (bag().Has(kFirst)) Ask("s_equip_enhance", {UidOf(kFirst)});
  }
  EXPECT_FALSE(bag().Has(kFirst));
}

TEST_F(RelicsTest, PiecesBreakDownIntoTokens) {
  AskTwice("s_equip_analyze", {Table::List({UidOf(kFirst), UidOf(kFourth)})});
  EXPECT_EQ(Held(kTokens), 50 + 3 + 3);
  EXPECT_FALSE(bag().Has(kFirst));
}

TEST_F(RelicsTest, DiamondsDrawPiecesOfOpenGalaxies) {
  constexpr int kDiamonds = 1002;
  const double diamonds = Held(kDiamonds);
  const std::size_t pieces = bag().GetItemByItemType({"防具"_n}).size();
  const int draws = static_cast<int>(diamonds) / 50;
  for (int i = 0; i < draws + 1; ++i) Ask("s_lottery_gene", {1});  // the last is too dear
  EXPECT_EQ(Held(kDiamonds), diamonds - 50 * draws);
  const Bag::Items all = bag().GetItemByItemType({"防具"_n});
  EXPECT_EQ(all.size(), pieces + draws);
  for (const Ref<clsItemData>& piece : all) {
    EXPECT_LT(piece->GetItemId(), 20500);
    EXPECT_LE(piece->GetQuality(), 4);
  }
}

}  // namespace
