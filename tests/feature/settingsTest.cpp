#include "screen/view/settingDataMgr.h"
#include "sim/practiceFixture.h"

namespace {

using SettingsTest = PracticeTest;

TEST_F(SettingsTest, InTheCityTheMusicCanBeTurnedOffAndTheAccountChanged) {
  LogIn();
  Tap("设置", 40);
  Seconds(0.5);
  Tap({520, 250});  // music: off
  EXPECT_GT(settingDataMgr().SettingData.GetBgMusicVolume(), 0);
  Tap("保存");
  Seconds(0.5);
  EXPECT_EQ(settingDataMgr().SettingData.GetBgMusicVolume(), 0);
  EXPECT_FALSE(uiMgr().IsUiShow("XSettingMainView"));

  Tap("设置", 40);
  Seconds(0.5);
  Tap("切换账号");
  Seconds(1);
  EXPECT_TRUE(uiMgr().IsUiShow("LoginEnterView"));
  LogIn("veteran");
  EXPECT_EQ(UserMgr().Hero()->GetName(), "老兵");
}

}  // namespace
