/*
 * Checks the bookkeeping of rendering without looking at a picture: the order of stages, the ring
 * of targets, the list of shadow casters and the models held by a model texture. Plain textures
 * take the place of models and nodes, since these lists accept other host objects as well. Objects
 * that lose their last holder are gone after the next frame, which is why the tests advance the
 * host before they count.
 */
#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "host/host.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

class RenderTest : public testing::Test {
 protected:
  Host host{{.package = {}, .writable = {}, .quiet = true}};
  Render& render = host.render;
};

TEST_F(RenderTest, StagesStandInTheOrderOfDrawing) {
  // The reference is compared with FindStage after two more stages have been added in front of it,
  // so stages must not move in memory when others are inserted.
  Render::Stage& output =
      render.AddStage("output3d", Render::Stage::Kind::Post, 240, "screen_quad");
  render.AddStage("bloom_merge", Render::Stage::Kind::Post, 33);
  render.AddStage("xray2", Render::Stage::Kind::Node, 17);

  std::vector<std::string> names;
  for (const Render::Stage& stage : render.Stages()) names.push_back(stage.name.Str());
  // "shadow" and "main" come with the host. The others follow by their number, 17, 33, 240, not in
  // the order in which they were added.
  EXPECT_THAT(names, ElementsAre("shadow", "main", "xray2", "bloom_merge", "output3d"));
  EXPECT_EQ(render.FindStage("output3d"), &output);
  EXPECT_EQ(render.FindStage("distort"), nullptr);
  EXPECT_THROW(render.AddStage("main", Render::Stage::Kind::Post, 5), AssertError);
}

TEST_F(RenderTest, TheRingHandsOutItsTargetsInTurn) {
  // An empty ring gives an empty handle instead of failing.
  EXPECT_FALSE(render.ring.Next());
  const auto first = render.CreateTexture(1536, 864, Texture::Format::RGBA8);
  const auto second = render.CreateTexture(1536, 864, Texture::Format::RGBA8);
  render.ring.Add(first);
  render.ring.Add(second);
  EXPECT_EQ(render.ring.Next(), first);
  EXPECT_EQ(render.ring.Next(), second);
  EXPECT_EQ(render.ring.Next(), first);
  // Without the reset the next target would be the second.
  render.ring.Reset();
  EXPECT_EQ(render.ring.Next(), first);
}

TEST_F(RenderTest, ANodeCastsItsShadowOnceAndWhileItLives) {
  const auto node = render.CreateTexture(1, 1, Texture::Format::RGBA8);
  auto passing = render.CreateTexture(1, 1, Texture::Format::RGBA8);
  render.CastShadow(node, true);
  render.CastShadow(passing, true);
  passing = nullptr;
  host.Advance(33);
  // Casting again must not enter the node twice, and the object freed in the meantime must have
  // left the list.
  render.CastShadow(node, true);
  EXPECT_THAT(render.shadow.casters, ElementsAre(Ref<HostObject>(node)));
  render.CastShadow(node, false);
  EXPECT_THAT(render.shadow.casters, IsEmpty());
}

TEST_F(RenderTest, AModelTextureKeepsItsModels) {
  auto portrait = render.CreateModelTexture(300, 400, {47, 1, 2048});
  auto model = render.CreateTexture(1, 1, Texture::Format::RGBA8);
  const Ref<Texture> watch = model;
  portrait->AddModel(model);
  // The portrait is now the sole holder, so the texture has to survive the frame.
  model = nullptr;
  host.Advance(33);
  EXPECT_TRUE(watch.Alive());
  EXPECT_THAT(host.dev.CountObjects(), ElementsAre(Pair("ModelTexture", 1), Pair("Texture", 1)));

  portrait = nullptr;
  host.Advance(33);
  EXPECT_FALSE(watch.Alive());
  EXPECT_THAT(host.dev.CountObjects(), IsEmpty());

  // A call through the empty handle does nothing, and the texture made for it finds no holder.
  portrait->AddModel(render.CreateTexture(1, 1, Texture::Format::RGBA8));
  EXPECT_THAT(portrait->Models(), IsEmpty());
}

TEST(HostEnd, ObjectsThatHoldEachOtherGoWithTheHost) {
  Host host({.package = {}, .writable = {}, .quiet = true});
  const auto portrait = host.render.CreateModelTexture(300, 400, {47, 1, 2048});
  // Nothing is expected here: the test is that the end of the host copes with objects left over,
  // as no frame runs to clear them.
  portrait->AddModel(host.render.CreateTexture(1, 1, Texture::Format::RGBA8));
}

}  // namespace
