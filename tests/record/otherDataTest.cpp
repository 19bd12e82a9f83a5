#include "record/otherData.h"

#include "link/gameFixture.h"
#include "screen/view/settingDataMgr.h"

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

TEST_F(OtherDataTest, ARowThatIsMissingAddsNothing) {
  Write("item/weapon_cfg", R"(ADVANCE = { [1] = { AddMeleeAtk = 100, AddRangeAtk = 200 } },
                              ENHANCE = { [19] = { MeleeStrongAdd = 1, RangeStrongAdd = 2 } })");
  clsUserData& hero = LogIn();
  EXPECT_EQ(OtherData().GetEchanceAddData()->range, 0);
  for (const auto& [level, range] : {std::pair(19, 2), {20, 200}, {40, 0}}) {
    hero.SetWeaponEnhanceLv(level);
    const Table counters;
    EXPECT_EQ(OtherData().GetEchanceAddData(counters)->range, range) << level;
    EXPECT_EQ(counters[2][2].Int(), range) << level;
  }
}

TEST_F(OtherDataTest, ABetterPictureShowsMoreHits) {
  using enum SettingDataMgr::Quality;
  for (const auto& [quality, most] : {std::pair(LOW, 2), {MID, 2}, {HIGH, 4}, {PERFECT, 6}}) {
    settingDataMgr().SettingData.SetFrameQuality(quality);
    for (const int frame : {1, 2}) {
      int shown = 0;
      for (int hit = 0; hit < 9; ++hit) shown += OtherData().TakeHitEffect(frame);
      EXPECT_EQ(shown, most);
    }
  }
}

}  // namespace
