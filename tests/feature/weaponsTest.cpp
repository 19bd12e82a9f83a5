#include "combat/fighter/player.h"
#include "combat/fighter/roster.h"
#include "feature/badge.h"
#include "feature/raisingFixture.h"
#include "feature/worn/weaponRows.h"
#include "record/item/itemData.h"
#include "screen/view/views.h"
#include "sim/stageFixture.h"

namespace {

constexpr int kCaptain = 35010, kFriend = 35011, kReserve = 35012, kStranger = 35005;
constexpr int kStone = 40021, kOre = 40032, kHardOre = 40033, kDust = 49052;

class WeaponsTest : public RaisingTest {
 protected:
  // Uids of all runes of a kind.
  static std::vector<double> Runes(int item) {
    std::vector<double> uids;
    for (const Ref<clsItemData>& rune : bag().GetItemByItemType({"符文"_n})) {
      if (rune->GetItemId() == item) uids.push_back(rune->GetUid());
    }
    return uids;
  }
  static double InSlot(int companion, int slot) {
    return Of(companion).GetRuneRabbetList()[slot]["Uid"_n].Number();
  }
  void Feed(double rune, const std::vector<double>& food) {
    Table uids;
    for (const double uid : food) uids.Push(uid);
    AskTwice("s_rune_enchance", {rune, uids});
  }
};

TEST_F(WeaponsTest, EachTenthLevelIsAStepIntoTheNextTier) {
  struct Step {
    int from, item;
    double amount;
  };
  for (const auto& [from, item, amount] : {Step{0, kStone, 1},
                                           {8, kStone, 1},
                                           {9, kOre, 3},
                                           {10, kStone, 2},
                                           {37, kStone, 4},
                                           {39, kHardOre, 12},
                                           {69, kHardOre, 21}}) {
    const GrowthStep step = WeaponStepAfter(from, 70);
    ASSERT_EQ(step.price.size(), 1u) << from;
    EXPECT_EQ(step.price[0].item.Int(), item) << from;
    EXPECT_EQ(step.price[0].Amount, amount) << from;
    EXPECT_EQ(step.barrier, "");
    EXPECT_NE(WeaponStepAfter(from, from).barrier, "");
  }
  EXPECT_TRUE(WeaponStepAfter(70, 99).price.empty());
  for (const auto& [level, attack] : {std::pair(1, 2), {19, 38}, {20, 50}, {60, 150}, {70, 170}}) {
    EXPECT_EQ(GainsOfWeapon(level).front().second, attack) << level;
  }
}

TEST_F(WeaponsTest, StonesMakeAWeaponBetterAsFarAsItsOwnerIs) {
  const double attack = Of(kReserve).GetByName("Atk").Number();
  const double power = Of(kReserve).GetFighting();
  AskTwice("s_weapon_enhance", {kReserve});
  EXPECT_EQ(Of(kReserve).GetWeaponEnhanceLv(), 2);
  EXPECT_EQ(Held(kStone), 38);
  EXPECT_EQ(Of(kReserve).GetByName("Atk").Number(), attack + 4);
  EXPECT_EQ(Of(kReserve).GetFighting(), power + 2 * 2 * 2 * 3.5);
  Ask("s_weapon_advanced", {kReserve});
  EXPECT_TRUE(Shows("武器还不能进阶"));
  for (int i = 0; i < 8; ++i) Ask("s_weapon_enhance", {kReserve});
  EXPECT_EQ(Of(kReserve).GetWeaponEnhanceLv(), 9);
  EXPECT_TRUE(Shows("武器需要先进阶"));
  Ask("s_weapon_advanced", {kReserve});
  EXPECT_TRUE(Shows("精炼石不足"));
  Get(kOre, 3);
  AskTwice("s_weapon_advanced", {kReserve});
  EXPECT_EQ(Of(kReserve).GetWeaponAdvancedLv(), 1);
  EXPECT_EQ(Held(kOre), 0);
  for (int i = 0; i < 3; ++i) Ask("s_weapon_enhance", {kReserve});
  EXPECT_EQ(Of(kReserve).GetWeaponEnhanceLv(), 12);  // its own level
  EXPECT_TRUE(Shows("伙伴需达到13级"));
  const double left = Held(kStone);
  Ask("s_weapon_enhance", {kStranger});
  EXPECT_EQ(Held(kStone), left);
}

TEST_F(WeaponsTest, ARuneStrengthensWhoseWeaponItIsInAndIsNowhereElse) {
  constexpr int kRune = 49060, kOther = 49063;
  const std::vector<double> runes = Runes(kRune);
  ASSERT_EQ(runes.size(), 2u);  // each lies by itself
  Get(kOther, 1);
  const double other = Runes(kOther).front(), attack = Of(kCaptain).GetByName("Atk").Number();
  const struct {
    std::vector<Value> fields;
    double first, second;  // what is in two slots then
  } kSteps[] = {
      {{runes[0], 1, kCaptain, 1}, runes[0], 0},
      {{runes[0], 1, kFriend, 1}, runes[0], 0},
      {{other, 1, kCaptain, 7}, runes[0], 0},
      {{other, 1, kStranger, 1}, runes[0], 0},
      {{1001, 1, kCaptain, 2}, runes[0], 0},
      {{other, 1, kCaptain, 2}, runes[0], other},
      {{runes[1], 1, kCaptain, 2}, runes[0], runes[1]},
  };
  for (const auto& step : kSteps) {
    AskTwice("s_rune_oper", Args(step.fields));
    EXPECT_EQ(InSlot(kCaptain, 1), step.first);
    EXPECT_EQ(InSlot(kCaptain, 2), step.second);
  }
  EXPECT_EQ(Of(kCaptain).GetByName("Atk").Number(), attack + 6);
  EXPECT_EQ(Held(kRune), 0);
  EXPECT_EQ(Held(kOther), 1);
  Ask("s_item_sell"_n, {runes[0], 1});
  Ask("s_item_use"_n, {runes[0], 1, Table()});
  AskTwice("s_rune_oper", {runes[0], 2, kCaptain, 1});
  EXPECT_EQ(InSlot(kCaptain, 1), 0);
  EXPECT_EQ(Held(kRune), 1);
}

TEST_F(WeaponsTest, AGoldenRuneThatIsFedMutatesAtTheLatestAtItsTop) {
  constexpr int kGolden = 49128, kFineDust = 49053;
  Get(kGolden, 5);
  Get(kFineDust, 900);
  const Value food = Table::List({Runes(kFineDust).front()});
  Ref<clsItemData> mutated;
  for (const double uid : Runes(kGolden)) {
    mutated = bag().Find(uid);
    const auto isIt = [&] { return mutated->GetIsHasSpecialBuff() == 1; };
    while (!isIt() && mutated->GetLevel() < kMostOfRune) Ask("s_rune_enchance", {uid, food});
    ASSERT_TRUE(isIt());
  }
  EXPECT_TRUE(Shows("永恒符文变异了"));
  const double attack = Of(kCaptain).GetByName("Atk").Number();
  Ask("s_rune_oper", {mutated->GetUid(), 1, kCaptain, 1});
  const double plain = GainsOfRune(kGolden, mutated->GetLevel()).front().second;
  EXPECT_NEAR(Of(kCaptain).GetByName("Atk").Number() - attack, 1.2 * plain, 1);
}

TEST_F(WeaponsTest, ARuneForCriticalHitsRaisesTheirRateAtOnce) {
  constexpr int kKeenRune = 49105;
  Get(kKeenRune, 1);
  const double rate = Of(kCaptain).GetByName("CritRate").Number();
  Ask("s_rune_oper", {Runes(kKeenRune).front(), 1, kCaptain, 1});
  EXPECT_GT(Of(kCaptain).GetByName("CritRate").Number(), rate);
}

TEST_F(WeaponsTest, ARuneEatsWhatLeadsToItsNextLevelAndNoMore) {
  const std::vector<double> runes = Runes(49060);
  Get(kDust, 10);
  const double dust = Runes(kDust).front();
  Feed(runes[0], {dust});
  EXPECT_EQ(bag().Find(runes[0])->GetLevel(), 2);  // 20 and 40
  EXPECT_EQ(Held(kDust), 7);
  Ask("s_rune_oper", {runes[1], 1, kCaptain, 1});
  for (const std::vector<double>& food :
       {std::vector<double>{}, {runes[0]}, {runes[1]}, {dust, dust}, {dust, 77}}) {
    Feed(runes[0], food);
  }
  EXPECT_EQ(bag().Find(runes[0])->GetLevel(), 2);
  EXPECT_EQ(Held(kDust), 7);
  Feed(runes[1], {runes[0], dust});  // what that has eaten goes on
  EXPECT_FALSE(bag().Find(runes[0]));
  EXPECT_EQ(bag().Find(runes[1])->GetLevel(), 2);  // 100 of 120
  Get(kDust, 990);
  for (int i = 0; i < 13; ++i) Feed(runes[1], {dust});
  EXPECT_EQ(bag().Find(runes[1])->GetLevel(), 25);
  EXPECT_TRUE(Shows("已达到最高等级"));
}

TEST_F(WeaponsTest, BadgesCallWhileStonesOrRunesCanBeUsed) {
  constexpr int kBetterRune = 11, kEnhance = 12, kAdvance = 311;
  const auto calls = [this] {
    Seconds(1.5);
    return Lines{std::to_string(RedDotMgr().ResultOf(kBetterRune)),
                 std::to_string(RedDotMgr().ResultOf(kEnhance)),
                 std::to_string(RedDotMgr().ResultOf(kAdvance))};
  };
  EXPECT_EQ(calls(), (Lines{"1", "1", "0"}));  // two runes and forty stones
  for (const int companion : {kCaptain, kFriend}) {
    for (int i = 0; i < 9; ++i) Ask("s_weapon_enhance", {companion});
  }
  int slot = 0;
  for (const double rune : Runes(49060)) Ask("s_rune_oper", {rune, 1, kCaptain, ++slot});
  EXPECT_EQ(calls(), (Lines{"0", "0", "0"}));
  Get(kOre, 3);
  Get(49103, 1);  // stronger than both, and there is a free slot, too
  EXPECT_EQ(calls(), (Lines{"1", "0", "1"}));
}

TEST_F(WeaponsTest, ThroughTheWindowAWeaponARuneAndItsLevelGrow) {
  ShowWeaponnewView({kReserve});
  Frames();
  Tap("强化");  // the page's button, which leads to the next
  Frames();
  ASSERT_TRUE(Shows("攻击 +0"));
}

TEST_F(WeaponsTest, InAFullWeaponABetterRuneTakesThePlaceOfTheWorst) {
  constexpr int kWeak = 49060, kFine = 49102, kFiner = 49103, kWorst = 4;
  Get(kFine, kRuneSlots - 1);
  std::vector<double> runes = Runes(kFine);
  runes.insert(runes.begin() + kWorst - 1, Runes(kWeak).front());
  int slot = 0;
  for (const double rune : runes) Ask("s_rune_oper", {rune, 1, kCaptain, ++slot});
  Get(kFiner, 1);
  ShowWeaponnewView({kCaptain, 3});
  Seconds(0.5);
  Tap(bag().Find(Runes(kFiner).front())->GetItemCfg()->name);
  Seconds(0.5);
  Tap("装备");
  Seconds(0.5);
  EXPECT_EQ(InSlot(kCaptain, kWorst), Runes(kFiner).front());
}

TEST_F(WeaponsTest, NoBadgeCallsForARuneThatWouldBreakUpAWholeSuit) {
  constexpr int kStrong = 49102, kRestOfSuit[] = {49103, 49104, 49105}, kBetterRune = 11;
  Get(kStrong, 2 * kRuneSlots);
  std::vector<double> strong = Runes(kStrong);
  const auto putIn = [&](int companion, int slot, double rune) {
    Ask("s_rune_oper", {rune, 1, companion, slot});
  };
  for (const int companion : {kCaptain, kFriend}) {
    for (int slot = 1; slot <= kRuneSlots; ++slot) {
      putIn(companion, slot, strong.back());
      strong.pop_back();
    }
  }
  int slot = 1;
  for (const int rune : kRestOfSuit) {
    Get(rune, 1);
    putIn(kCaptain, ++slot, Runes(rune).front());  // three of the strong ones are free again
  }
  Seconds(1.5);
  EXPECT_EQ(RedDotMgr().ResultOf(kBetterRune), 0);
  Ask("s_rune_oper", {InSlot(kCaptain, 1), 2, kCaptain, 1});
  putIn(kCaptain, 1, Runes(49060).front());  // there is no suit to keep
  Seconds(1.5);
  EXPECT_EQ(RedDotMgr().ResultOf(kBetterRune), 1);
}

TEST_F(WeaponsTest, TheAtlasTellsWhatSuitsTheCaptainHasBegun) {
  for (const int rune : {49104, 49105}) {
    Get(rune, 1);
    Ask("s_rune_oper", {Runes(rune).front(), 1, kCaptain, rune - 49103});
  }
  ShowWeaponnewView({kCaptain, 3});
  Seconds(0.5);
  EXPECT_TRUE(Shows("精研 2/4"));
  EXPECT_FALSE(Shows("勇武"));  // which he has not begun
  Tap("图鉴");
  Seconds(0.5);
  EXPECT_TRUE(Shows("拥有1"));
  Tap("套装");
  Seconds(0.5);
  EXPECT_TRUE(Shows("精研   队长2/4"));
  EXPECT_TRUE(Shows("勇武   队长0/4"));
}

TEST_F(WeaponsTest, NoSixRunesMakeUpThreeSuits) {
  const std::vector<int> runes = AllRunes();
  std::vector<int> isIn(runes.size());
  std::fill_n(isIn.rbegin(), kRuneSlots, 1);
  do {
    std::vector<int> chosen;
    for (std::size_t i = 0; i < runes.size(); ++i) {
      if (isIn[i]) chosen.push_back(runes[i]);
    }
    EXPECT_LT(EffectsOfSuits(chosen).size(), 3u);
  } while (std::ranges::next_permutation(isIn).found);
}

TEST_F(WeaponsTest, AFineRuneIsEatenOnlyAfterAQuestion) {
  constexpr int kFine = 49102;
  Get(kFine, 1);
  ShowWeaponnewView({kCaptain, 3});
  Seconds(0.5);
  for (const char* const text : {"初级力量符文", "强化", "烈焰符文", "强化"}) {
    Tap(text);
    Seconds(0.5);
  }
  EXPECT_TRUE(bag().Has(kFine) && Shows("确定消耗烈焰符文？"));
  Tap("确定");
  Seconds(0.5);
  EXPECT_FALSE(bag().Has(kFine));
}

class RuneSuitTest : public StageTest {
 protected:
  static const clsMercenaryData& Of(int id) { return *UserMgr().Hero()->FindMercenary(id); }
};

TEST_F(RuneSuitTest, ItsEffectComesWithTheFourthAndIsHisWhoseWeaponItIsIn) {
  LogIn("guest");
  constexpr int kRunes[] = {49120, 49122, 49123, 49124}, kEffect = 70019;
  const auto ask = [this](Name request, const Args& fields) {
    for_caller().Send(request, fields);
    Seconds(0.3);
  };
  int slot = 0;
  for (const int rune : kRunes) {
    ask("s_wizcmd", {text::Format("$item %d,1", {rune})});
    const double uid = bag().GetItemDataById(rune)->GetUid();
    if (rune == kRunes[3]) {
      EnterStage(101);
      EXPECT_FALSE(HeroFighter()->HasBuff(kEffect));
    }
    ask("s_rune_oper", {uid, 1, kCaptain, ++slot});
  }
  EnterStage(101);
  EXPECT_TRUE(HeroFighter()->HasBuff(kEffect));
  EXPECT_GT(HeroFighter()->GetByName("AllDamageReduceDelta").Number(), 0);

  for (int i = 1; i <= 4; ++i) {
    const Value rune = Of(kCaptain).GetRuneRabbetList()[i]["Uid"];
    ask("s_rune_oper", {rune, 2, kCaptain, i});
    ask("s_rune_oper", {rune, 1, kFriend, i});
  }
  EnterStage(101);
  EXPECT_FALSE(HeroFighter()->HasBuff(kEffect));
  const auto has = [](clsBaseFighter& fighter) { return fighter.HasBuff(kEffect); };
  ASSERT_TRUE(roster().FindIf(has));
  EXPECT_EQ(roster().FindIf(has)->GetByName("Id"), kFriend);
}

}  // namespace
