#include "link/gameFixture.h"

namespace {

using PlainFigureTest = GameTest;

TEST_F(PlainFigureTest, OnlyTheHeroWalksWithTheStickAndAlongWalls) {
  Write("map_res_cfg", R"([1] = { SceneId = 1, SceneType = "城镇场景", MapFile = "maps/plain" })");
  LogIn();
  Enter(1);
  Say("c_create_npc_ver", {20, 500, 500, 1, 0});
  Say("c_get_npc_info", {Table{{"Uid", 20}, {"Id", 1012}, {"Version", 1}}, 500, 500});
  const Ref<Model> hero = global().Hero->GetEntity();

  // The stick's right is the camera's right, which is +x, as the camera looks along +z.
  client.host.Inject(input::TouchDown{0, 160, 570});
  client.host.Inject(input::TouchMove{0, 240, 570});
  Seconds(0.5);
  EXPECT_GT(hero->GetPosition().x, 2300);
  EXPECT_NEAR(hero->GetPosition().z, 1280, 1e-6);
  // The lower edge of the map is a wall.
  client.host.Inject(input::TouchMove{0, 220, 630});
  Seconds(3);
  EXPECT_NEAR(hero->GetPosition().z, 64, 30);
  EXPECT_GT(hero->GetPosition().x, 3500);
  client.host.Inject(input::TouchUp{0, 220, 630});
  Frames();
  const Vec3 stopped = hero->GetPosition();
  Seconds(0.5);
  EXPECT_EQ(hero->GetPosition(), stopped);
  EXPECT_EQ(FindSceneObj(20)->GetEntity()->GetPosition(), (Vec3{500, 0, 500}));

  EXPECT_TRUE(Shows("铁匠"));
  Say("c_nobj_del", {20, 1});
  EXPECT_FALSE(FindSceneObj(20));
  EXPECT_FALSE(Shows("铁匠"));
}

}  // namespace
