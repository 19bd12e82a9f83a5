/*
 * Checks the render stages that RenderMgr sets up and how effects are switched in and out of them.
 * The picture passes between two large targets: an effect reads the one that holds the current
 * picture and writes the other, so switching one effect changes the targets of those after it.
 * Chain writes the active stages out as one line of text, which lets a test compare the whole
 * route at once. Other tests cover resizing, the shadow camera and the particle level.
 */
#include "screen/render/renderMgr.h"

#include "screenFixture.h"

using testing::ElementsAre;

namespace {

// Each part names a stage, its inputs and, after the arrow, its target; output3d has no target of
// its own and draws to the screen.
constexpr auto kStart =
    "main > A; distort A > B; camera_depthblur_1 B > 426x239; "
    "camera_depthblur_3 B + 426x239 > A; output3d A > screen";

class RenderMgrTest : public ScreenTest {
 protected:
  explicit RenderMgrTest(Size device = {1280, 720}) : ScreenTest(device) {}

  // The way of the 3-D picture through the active stages. A and B are the targets of the ring.
  std::string Chain() {
    std::string chain;
    for (const Render::Stage& stage : host.render.Stages()) {
      // The shadow stage is active from the start but takes no part in passing the picture on, so
      // it is left out.
      if (!stage.active || stage.kind == Render::Stage::Kind::Shadow) continue;
      if (!chain.empty()) chain += "; ";
      chain += stage.name.Str();
      if (stage.inputs[0]) chain += " " + TextOf(stage.inputs[0]);
      if (stage.inputs[1]) chain += " + " + TextOf(stage.inputs[1]);
      chain += " > " + TextOf(stage.color);
    }
    return chain;
  }

  std::string TextOf(const Hold<Texture>& texture) {
    if (!texture) return "screen";
    // A and B can have the same size, so A is recognised by being the target of the main stage.
    // This test has to come before the one for width, which would call both of them B.
    if (texture == Stage("main").color) return "A";
    if (texture->width >= 1280) return "B";
    return std::to_string(texture->width) + "x" + std::to_string(texture->height);
  }

  const Render::Stage& Stage(Name name) { return *host.render.FindStage(name); }

  Host& host = client.host;
  RenderMgr& mgr = client.Add<RenderMgr>();
};

TEST_F(RenderMgrTest, StartsWithDistortionAndDepthBlur) {
  EXPECT_EQ(Chain(), kStart);
  const Render::Stage& main = Stage("main");
  // The 3-D picture is drawn larger than the device by a factor of 1.2: 1280 * 1.2 = 1536 and 720
  // * 1.2 = 864.
  EXPECT_EQ(main.color->width, 1536);
  EXPECT_EQ(main.color->height, 864);
  EXPECT_EQ(main.depth, host.render.depth);
  EXPECT_EQ(main.clearColor, 2155905279);
  EXPECT_TRUE(Stage("shadow").active);
}

TEST_F(RenderMgrTest, EffectsTakeTheirPlacesInTheChain) {
  mgr.EnableScreenGray(true);
  mgr.EnableXray(true);
  mgr.EnableBloom(true);
  mgr.EnableCameraSpeedup(true);
  // The order in the chain is fixed and doesn't follow the order of the calls: gray was enabled
  // first but comes after the camera speedup. The blur for bloom is made at a quarter of the
  // device size, 320x180, and merged back into the full picture.
  EXPECT_EQ(Chain(),
            "main > A; xray1 A > B; xray2 > B; "
            "screen_gaussianblur B > 320x180; bloom_merge B + 320x180 > A; "
            "distort A > B; camera_speedup B > A; screen_gray A > B; "
            "camera_depthblur_1 B > 426x239; camera_depthblur_3 B + 426x239 > A; "
            "output3d A > screen");
  EXPECT_EQ(Stage("bloom_merge").material, "game/bloom_merge"_n);
  const std::size_t stages = host.render.Stages().size();
  const Hold<Texture> blur = Stage("screen_gaussianblur").color;

  // Ends with the effects off. The route must be the first one again, with neither a new stage nor
  // a new blur texture left over from the switching.
  for (const bool on : {false, true, false}) {
    mgr.EnableScreenGray(on);
    mgr.EnableXray(on);
    mgr.EnableBloom(on);
    mgr.EnableCameraSpeedup(on);
  }
  EXPECT_EQ(Chain(), kStart);
  EXPECT_EQ(host.render.Stages().size(), stages) << "stages are made once";
  EXPECT_EQ(Stage("screen_gaussianblur").color, blur);
  EXPECT_THROW(mgr.EnabledPost("Sepia", true), AssertError);
}

TEST_F(RenderMgrTest, XrayDrawsModelsAndEffectsInAStageOfTheirOwn) {
  mgr.EnableXray(true);
  // Models and effects leave the main stage, or they would be drawn twice. The second stage shares
  // the depth buffer and has no clear colour, since clearing would wipe what xray1 has just
  // written to the same target.
  EXPECT_EQ(Stage("main").nodes, Render::Entity | Render::Primitive);
  EXPECT_EQ(Stage("xray2").nodes, Render::Actor | Render::Effect);
  EXPECT_EQ(Stage("xray2").depth, host.render.depth);
  EXPECT_FALSE(Stage("xray2").clearColor);
  mgr.EnableXray(false);
  EXPECT_EQ(Stage("main").nodes, Render::AllNodes);
}

TEST_F(RenderMgrTest, ANewSizeKeepsTheEffects) {
  mgr.EnableXray(true);
  const std::string chain = Chain();
  const Hold<Texture> before = Stage("main").color;
  // The targets already have this factor, so they are kept. The factor 1 below makes new ones of
  // 1280x720, and the stages must then point to those, depth buffer included.
  mgr.Recreate(1.2);
  EXPECT_EQ(Stage("main").color, before);

  mgr.Recreate(1);
  EXPECT_EQ(Chain(), chain);
  EXPECT_EQ(Stage("main").color->width, 1280);
  EXPECT_EQ(Stage("main").color->height, 720);
  EXPECT_EQ(Stage("xray2").depth->width, 1280);

  mgr.ScreenShot3D("shot.png");
  EXPECT_EQ(host.render.saved.back().texture, Ref<Texture>(Stage("main").color));
}

TEST_F(RenderMgrTest, SomePhonesKeepTheDistortion) {
  EnvConst().PHONE_BRAND = "MeiZu";
  // With the first brand the call to switch distortion off has no effect; with the other one it
  // works.
  mgr.EnableDistort(false);
  EXPECT_TRUE(Stage("distort").active);
  EnvConst().PHONE_BRAND = "other";
  mgr.EnableDistort(false);
  EXPECT_FALSE(Stage("distort").active);
}

TEST_F(RenderMgrTest, TheShadowCameraComesCloserOnRequest) {
  const Render::Shadow& shadow = host.render.shadow;
  mgr.DisableShadow();
  // Asking for the camera also switches the shadow stage back on after DisableShadow. The shadow
  // map shrinks to 256 while this camera is in use and goes back to 1024 afterwards, when the
  // camera and the light are dropped together.
  mgr.DefineDynamicShadowCamera({0, -1, 1}, Vec3{1, -1, 0});
  EXPECT_TRUE(Stage("shadow").active);
  EXPECT_EQ(shadow.camera->target, (Vec3{0, -1, 1}));
  EXPECT_TRUE(shadow.customLight);
  EXPECT_EQ(shadow.light, (Vec3{1, -1, 0}));
  EXPECT_EQ(shadow.size, 256);

  mgr.UndefineDynamicShadowCamera();
  EXPECT_FALSE(shadow.camera || shadow.customLight);
  EXPECT_EQ(shadow.size, 1024);
}

TEST_F(RenderMgrTest, TheEffectLevelChoosesTheLevelOfParticles) {
  std::vector<Render::Level> levels;
  for (const double level : {0.0, 0.5, 1.0, 2.0}) {
    mgr.SetEffectLevel(level);
    levels.push_back(host.render.particleLevel);
  }
  using enum Render::Level;
  // Both 0.5 and 1 give the middle level; of these values only 0 gives the low one and only 2 the
  // high one.
  EXPECT_THAT(levels, ElementsAre(Low, Middle, Middle, High));
}

class WideRenderMgrTest : public RenderMgrTest {
 protected:
  WideRenderMgrTest() : RenderMgrTest({2400, 1080}) {}
};

TEST_F(WideRenderMgrTest, BlurredPicturesHaveTheShapeOfTheDevice) {
  // The width stays at 426 and the height follows the device, rounded down: 426 * 1080 / 2400 =
  // 191.7 gives 191. The shader gets the size of one pixel of that texture, so its values must
  // change along with it.
  EXPECT_EQ(TextOf(Stage("camera_depthblur_1").color), "426x191");
  EXPECT_THAT(*Stage("camera_depthblur_1").values.Find("u_offsetinfo"),
              ElementsAre(1.0 / 426, 1.0 / 191, 0, 0));
}

}  // namespace
