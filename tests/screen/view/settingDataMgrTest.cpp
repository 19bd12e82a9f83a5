/*
 * Checks the player's settings: that they are saved and read back, that they reach the renderer
 * and the views, and that frames are counted. Init() reads the stored file and SaveSetting()
 * writes it.
 */
#include "screen/view/settingDataMgr.h"

#include "screen/view/viewFixture.h"
#include "screen/view/views.h"

namespace {

class SettingDataTest : public ViewsTest {};

TEST_F(SettingDataTest, SettingsAreKeptOnTheDevice) {
  settingDataMgr().Init();
  EXPECT_EQ(settingDataMgr().GetBgMusicVolume(), 1);
  settingDataMgr().SettingData.SetBgMusicVolume(0.25);
  settingDataMgr().SettingData.SetFrameQuality(SettingDataMgr::LOW);
  settingDataMgr().SaveSetting();

  // A new manager has nothing in memory, so 0.25 can only come from the device.
  client.Add<SettingDataMgr>().Init();
  EXPECT_EQ(settingDataMgr().GetBgMusicVolume(), 0.25);
  EXPECT_EQ(settingDataMgr().GetSoundVolume(), 1);
  EXPECT_EQ(client.host.render.particleLevel, Render::Level::Low);
}

TEST_F(SettingDataTest, SavingPowerLeavesOutEffectsAndFades) {
  OfferTestViews({"ShopView"});
  clsSettingData& data = settingDataMgr().SettingData;
  data.SetFrameQuality(SettingDataMgr::PERFECT);
  data.SetPowerSaving(true);
  settingDataMgr().ApplyAll();
  // Saving power holds the level at Middle although the quality is PERFECT.
  EXPECT_EQ(client.host.render.particleLevel, Render::Level::Middle);
  ShowShopView();
  // The view is fully opaque at once, with no fade to wait for.
  EXPECT_EQ(uiMgr().GetCurUi()->GetAlpha(), 255);
}

TEST_F(SettingDataTest, FramesAreCountedUntilTold) {
  settingDataMgr().StartCountFps();
  Seconds(4);
  settingDataMgr().StopCountFps();
  const double average = settingDataMgr().GetAverageFps();
  EXPECT_NEAR(average, 30, 10);
  Seconds(4);
  // Frames that pass after the stop must not change the result.
  EXPECT_EQ(settingDataMgr().GetAverageFps(), average);
}

TEST_F(SettingDataTest, DamagedFileGivesTheUsualSettings) {
  // The table breaks off, so reading it fails. The failure is reported once and the volume is the
  // usual 1.
  client.host.files.Write("setting_data.txt", "return { [");
  settingDataMgr().Init();
  EXPECT_EQ(settingDataMgr().GetSoundVolume(), 1);
  EXPECT_EQ(errors.size(), 1u);
}

}  // namespace
