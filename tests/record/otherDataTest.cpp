#include "record/otherData.h"

#include "link/gameFixture.h"

namespace {

using OtherDataTest = GameTest;

TEST_F(OtherDataTest, TheWeaponAddsItsLevelAndItsAdvance) {
  Write("item/weapon_cfg", R"(ADVANCE = { [2] = { AddMeleeAtk = 300 } },
                              ENHANCE = { [45] = { MeleeStrongAdd = 45, RangeStrongAdd = 0 } })");
  const Table counters;
  EXPECT_FALSE(OtherData().GetEchanceAddData(counters));
  LogIn().SetWeaponEnhanceLv(45);
  EXPECT_EQ(OtherData().GetEchanceAddData(counters)->melee, 345);
  ASSERT_EQ(counters.Count(), 1u);
  EXPECT_EQ(counters[1][1], "AddMeleeAtk");
}

}  // namespace
