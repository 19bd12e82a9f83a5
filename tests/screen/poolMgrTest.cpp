/*
 * Checks how PoolMgr lends out models, takes them back and hands them out again. A returned model
 * rests in the pool until a request with the same path, shape and clips picks it up, looking like
 * new to its next owner. The pool itself keeps its models alive, so many tests hold them by Ref
 * alone and use that to see when they are really freed. TestScene lets a test set the scene id and
 * the story state that the pool and the cache clearing look at.
 */
#include "screen/render/poolMgr.h"

#include "screen/render/caches.h"
#include "screen/render/shownScene.h"
#include "screenFixture.h"

namespace {

class TestScene : public ShownScene {
 public:
  int Id() const override { return id; }
  bool TellsStory() const override { return tellsStory; }

  int id = 0;
  bool tellsStory = false;
};

class PoolMgrTest : public ScreenTest {
 protected:
  PoolMgrTest() : scene(client.Add<TestScene>()) { client.Provide<ShownScene>(scene); }

  // A model that is given back at once, which leaves it resting.
  Ref<Model> Rest(Name path, int shape, const ModelRequest& request = {}) {
    // Only a Ref is kept, so from here on the model lives as long as the pool keeps it.
    const Ref<Model> model = pool.GetExtCharacter(path, shape, request);
    pool.BackExtCharacter(model);
    return model;
  }

  TestScene& scene;
  PoolMgr& pool = client.Add<PoolMgr>();
  const std::vector<Name> cityClips{"idle_city", "run_city", "runstop_city"};
};

TEST_F(PoolMgrTest, AReturnedModelServesTheNextRequestForTheSameAsNew) {
  // Held for the whole test, so that the comparison with the second request is one of living
  // models and not of a reused address.
  const Hold<Model> first = pool.GetExtCharacter("a.model", 1001, {.bNotAsync = true});
  first->SetPosition({1, 2, 3});
  first->SetRotation({0, 2, 0});
  first->SetVisible(false);
  first->HideAllElements();
  first->SetMacro("M_FEATURE1", true);
  first->SetValue("color", {1, 0, 0, 0.5});
  first->SetAutoUpdate(false);
  first->hints.ignoresCameraClipping = first->hints.receivesShadow = true;
  // This handler must be gone after the return: the "hit" event added further down comes up when
  // the clip plays, and a leftover handler would fail the test.
  first->SetEvent("hit", [](const Args&) { FAIL(); });
  first->SetOffset({0, 9, 0});
  first->SetValue("xcolor", {0.5, 0, 0, 0});
  first->Element("body")->SetBlend("add");
  first->Element("body")->material = "dress/night";
  first->Attach(client.host.models.CreateFx("smoke"));
  first->Info("atk")->AddSpeed(0, 3);
  pool.BackExtCharacter(first);
  // Were the model put to rest twice, two requests could get it at the same time. The last check
  // of this test asks for a second model and must get a different one.
  pool.BackExtCharacter(first);  // once is enough

  const Hold<Model> again = pool.GetExtCharacter("a.model", 1001, {.DefaultScale = 1.5});
  EXPECT_EQ(again, first);
  EXPECT_EQ(again->GetPosition(), Vec3());
  EXPECT_EQ(again->GetRotation(), Vec3());
  EXPECT_EQ(again->GetScale(), 1.5);
  EXPECT_TRUE(again->IsVisible());
  EXPECT_TRUE(again->Element("body")->visible);
  EXPECT_FALSE(again->HasMacro("M_FEATURE1"));
  EXPECT_EQ(again->GetValue("color"), (Look::Numbers{1, 1, 1, 1}));
  EXPECT_TRUE(again->IsAutoUpdate());
  EXPECT_FALSE(again->hints.ignoresCameraClipping || again->hints.receivesShadow);
  again->Info("atk")->AddText(0, "hit", {});
  again->Play("atk");
  again->Advance(1);
  // A leftover speed of 3 from the first owner would have carried the clip to 3 instead of 1.
  EXPECT_EQ(again->GetTime(), 1);
  EXPECT_EQ(again->GetOffset(), Vec3());
  EXPECT_EQ(again->GetValue("xcolor"), Look::Numbers());
  EXPECT_TRUE(again->Element("body")->GetBlend().Empty());
  EXPECT_TRUE(again->Element("body")->material.Empty());
  EXPECT_TRUE(again->Children().empty());

  EXPECT_NE(pool.GetExtCharacter("a.model", 1001), first) << "only one model rested";
}

TEST_F(PoolMgrTest, OnlyRequestsForTheSameShapeAndClipsShareModels) {
  const Ref<Model> older = pool.GetExtCharacter("a.model", 1001);
  const Ref<Model> newer = pool.GetExtCharacter("a.model", 1001);
  pool.BackExtCharacter(older);
  pool.BackExtCharacter(newer);
  const Ref<Model> inCity = Rest("a.model", 1001, {.clips = cityClips});

  // A different path or a different shape leads to a new model, and so does bForceCreate, even
  // though two models that fit are resting.
  for (const Ref<Model>& other :
       {Ref<Model>(pool.GetExtCharacter("b.model", 1001)),
        Ref<Model>(pool.GetExtCharacter("a.model", 1002)),
        Ref<Model>(pool.GetExtCharacter("a.model", 1001, {.bForceCreate = true}))}) {
    EXPECT_TRUE(other != older && other != newer && other != inCity);
  }
  EXPECT_EQ(pool.GetExtCharacter("a.model", 1001, {.clips = cityClips}), Hold<Model>(inCity));
  // The model returned last is handed out first, so the newer one comes before the older one. The
  // model with the city clips is never offered to a request without clips.
  EXPECT_EQ(pool.GetExtCharacter("a.model", 1001), Hold<Model>(newer));
  EXPECT_EQ(pool.GetExtCharacter("a.model", 1001), Hold<Model>(older));
  EXPECT_FALSE(pool.GetExtCharacter("", 1001));
}

TEST_F(PoolMgrTest, ThePoolKeepsItsModelsUntilItIsCleared) {
  const Ref<Model> out = pool.GetExtCharacter("a.model", 1);
  const Ref<Model> resting = Rest("a.model", 2);
  // While the pool is off it hands out fresh models that it doesn't own, even when one that fits
  // is resting, and it doesn't take them back.
  pool.IsEnable = false;
  Hold<Model> own = pool.GetExtCharacter("a.model", 2);
  EXPECT_NE(own, Hold<Model>(resting));
  pool.BackExtCharacter(own);  // ignored
  // The last Hold ends with this statement, so the model is freed, while the two pooled ones live
  // on without a Hold.
  const Ref<Model> freed = std::exchange(own, nullptr);
  Frames();
  EXPECT_TRUE(out && resting && !freed);

  // Clearing lets go of the models that are still lent out as well as the resting ones. An owner
  // that needs its model beyond this point must have a Hold of its own.
  pool.ClearCharacter();
  Frames();
  EXPECT_FALSE(out || resting);
}

TEST_F(PoolMgrTest, ClipsAndBoxesAreLoadedOncePerPooledModel) {
  const Hold<Model> model = pool.GetExtCharacter("a.model", 1);
  EXPECT_TRUE(pool.NeedLoadBoxCharacter(model));
  // Asking is what marks the boxes as loaded: the first call says yes, later ones say no. The mark
  // stays with the model through a return and a new request.
  EXPECT_FALSE(pool.NeedLoadBoxCharacter(model));
  pool.BackExtCharacter(model);
  ASSERT_EQ(pool.GetExtCharacter("a.model", 1), model);
  EXPECT_FALSE(pool.NeedLoadBoxCharacter(model));

  pool.ClearCharacter();
  // The Hold keeps the model alive, but the pool no longer knows it, so there is nowhere to keep
  // the mark and the answer is yes each time.
  for (int i = 0; i < 2; ++i) EXPECT_TRUE(pool.NeedLoadBoxCharacter(model)) << "no longer pooled";
}

TEST_F(PoolMgrTest, ModelsLoadInTheBackgroundUnlessTheyAreNeededAtOnce) {
  const auto loads = [&](const ModelRequest& request = {}) {
    // The model is not given back, so each call makes a new one and none arrives already loaded by
    // an earlier call.
    return pool.GetExtCharacter("a.model", 1, request)->IsLoading();
  };
  EXPECT_TRUE(loads());
  EXPECT_FALSE(loads({.bNotAsync = true}));
  global().IS_SHOW_LOADING = true;
  EXPECT_FALSE(loads());
  // Switched off again so that the story alone accounts for the next result.
  global().IS_SHOW_LOADING = false;
  scene.tellsStory = true;
  EXPECT_FALSE(loads());
}

TEST_F(PoolMgrTest, TheEndOfALoadReachesOnlyTheHandlersOfThePresentOwner) {
  std::string calls;
  const auto note = [&](char letter) { return [&calls, letter] { calls += letter; }; };
  const Ref<Model> model = pool.GetExtCharacter("a.model", 1);
  pool.SetModelLoadFinishCallback(model, note('x'));
  // Returning the model drops the handler of its first owner, although the load goes on and the
  // same model is lent out again before it ends.
  pool.BackExtCharacter(model);  // still loading
  ASSERT_EQ(pool.GetExtCharacter("a.model", 1), Hold<Model>(model));
  pool.AddModelLoadFinishCallback(model, note('a'));
  pool.AddModelLoadFinishCallback(model, note('b'));

  const Ref<Model> other = pool.GetExtCharacter("a.model", 2);
  pool.AddModelLoadFinishCallback(other, note('x'));
  // Set replaces what was added before, while Add appends. So this 'x' is dropped too, and the
  // handlers run in the order they were added: a, b, then c.
  pool.SetModelLoadFinishCallback(other, note('c'));
  Frames();
  EXPECT_EQ(calls, "abc");
}

TEST_F(PoolMgrTest, ClearingAllCachesSparesTheModelsOfTheOpeningStage) {
  struct Case {
    int scene;
    bool keeps;
  };
  int clears = 0;
  // Only scene 166 spares the resting model. The render caches are still cleared in all three
  // cases, once per call.
  for (const auto& [id, keeps] : {Case{0, false}, {1001, false}, {166, true}}) {
    const Ref<Model> model = Rest("a.model", 1);
    scene.id = id;
    ClearAllCache();
    Frames();
    EXPECT_EQ(model.Alive(), keeps) << id;
    EXPECT_EQ(client.host.render.cacheClears, ++clears);
    EXPECT_EQ(client.host.render.uiCacheClears, clears);
  }
}

}  // namespace
