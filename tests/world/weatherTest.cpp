#include "screen/view/settingDataMgr.h"
#include "world/worldFixture.h"

namespace {

class WeatherTest : public WorldTest {
 protected:
  static constexpr int kDry = 1, kWet = 2;

  WeatherTest() {
    Write("map_res_cfg", R"(
      [1] = { SceneId = 1, Name = "镇", SceneType = "城镇场景", MapFile = "maps/plain" },
      [2] = { SceneId = 2, SceneType = "城镇场景", MapFile = "maps/plain", CameraEff = 10401 },
      [3] = { SceneId = 3, Name = "雪巷", SceneType = "城镇场景", MapFile = "maps/townSnow", CameraEff = 10401 },
      [4] = { SceneId = 4, Name = "镇", SceneType = "城镇场景", MapFile = "maps/townSnow", CameraEff = 10402 })");
    LogIn();
  }

  static Lines Weather() {
    Lines clips;
    const std::function<void(const SceneNode&)> look = [&](const SceneNode& node) {
      const auto* const effect = dynamic_cast<const Effect*>(&node);
      if (effect && effect->ClipName().Text().starts_with("weather")) {
        clips.push_back(effect->ClipName().Str());
      }
      for (const SceneNode* const child : node.Children()) look(*child);
    };
    look(*host().world.Current());
    return clips;
  }
};

TEST_F(WeatherTest, ComesAndGoesWithItsPlace) {
  Enter(kWet);
  EXPECT_THAT(Weather(), ElementsAre("weather_rain"));
  Enter(kDry);
  EXPECT_THAT(Weather(), IsEmpty());
  Say("c_scene_replace_source",
      {Table::List({Table{{"scene_id", kDry}, {"source_path", "maps/townSnow"}}})});
  Enter(kDry);
  EXPECT_THAT(Weather(), ElementsAre("weather_snow")) << "which the other world brings";
}

TEST_F(WeatherTest, GoesAsSoonAsThePictureIsToBeFast) {
  Enter(kWet);
  for (const int quality : {SettingDataMgr::LOW, SettingDataMgr::HIGH}) {
    settingDataMgr().SettingData.SetFrameQuality(quality);
    settingDataMgr().ApplyAll();
    EXPECT_EQ(Weather().size(), quality > SettingDataMgr::LOW);
  }
}

}  // namespace
