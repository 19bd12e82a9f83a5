#include "feature/worn/machineRows.h"

#include "combat/battle/combatScene.h"
#include "combat/buff/buffMgr.h"
#include "combat/fighter/player.h"
#include "feature/raisingFixture.h"
#include "record/item/itemData.h"

namespace {

constexpr int kMachine = 49402, kCrystal = 49400, kShield = 831;

class MachineTest : public RaisingTest {
 protected:
  MachineTest() : RaisingTest("veteran") {}

  static double Own() {
    const Ref<clsItemData> own = bag().GetItemDataById(kMachine);
    return own ? own->GetUid() : 0;
  }
  static int Level() { return bag().GetItemDataById(kMachine)->GetShenJiLevel(); }
  static double Power() { return UserMgr().Hero()->GetFighting(); }
};

TEST_F(MachineTest, OneIsMadeWornRaisedAndReborn) {
  Get(kCrystal, 30 + 20 + 40 + 59);
  AskTwice("s_shen_ji_composite", {kMachine});
  EXPECT_EQ(Held(kCrystal), 119);
  const double plain = Power();
  Ask("s_shen_ji_oper", {Own()});
  const double worn = Power();
  EXPECT_GT(worn, plain);
  for (int i = 0; i < 3; ++i) Ask("s_shen_ji_upgrade", {Own()});  // the third lacks a crystal
  EXPECT_EQ(Level(), 3);
  EXPECT_EQ(Held(kCrystal), 59);
  EXPECT_GT(Power(), worn);
  Get(ItemRow::kDiamonds, 40);
  AskTwice("s_shen_ji_rebirth", {Own()});
  EXPECT_EQ(Held(kCrystal), 119);
  EXPECT_EQ(Power(), worn);
  Ask("s_shen_ji_oper", {Own()});
  EXPECT_EQ(Power(), plain);
}

TEST_F(MachineTest, ItsShieldHasItsLevel) {
  Get(kCrystal, 30 + 20 + 40);
  Ask("s_shen_ji_composite", {kMachine});
  Ask("s_shen_ji_oper", {Own()});
  for (int i = 0; i < 2; ++i) Ask("s_shen_ji_upgrade", {Own()});
  Ask("s_wizcmd", {"$stage 103"});
  ASSERT_TRUE(Until([] { return CurBattle() && HeroFighter() && !loading().IsLoading(); }));
  Seconds(4);
  AsPlayer(HeroFighter())->EnableAutoFight(true);
  ASSERT_TRUE(Until([] { return HeroFighter()->HasBuff(kShield); }, 60));
  EXPECT_EQ(HeroFighter()->GetBuffMgr().GetBuffById(kShield)->GetLevel(), 3);
}

}  // namespace
