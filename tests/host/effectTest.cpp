/*
 * Checks when effects end, vanish and move on. The first fixture makes effects directly and counts
 * their ends in one shared counter. The second one attaches effect starts to a model's clip, plays
 * it and looks at the nodes that then hang on the model or its socket. Time comes from the host
 * for everything in the world, or from the model alone where a test separates the two.
 */
#include "host/sceneFixture.h"

using testing::IsEmpty;
using testing::SizeIs;

namespace {

class EffectTest : public SceneTest {
 protected:
  Hold<Effect> Make(bool loop = false) {
    const Hold<Effect> effect = host.models.CreateEffect("effect/fire", "ball");
    host.world.Add(effect);
    // Set before Play, so that no end can be missed. The counter is shared by all effects of a
    // test.
    effect->OnEnd([this] { ++ends; });
    effect->Play(loop);
    return effect;
  }
  int ends = 0;
};

TEST_F(EffectTest, EndsOnceAfterItsLastVolumeAndAtLeastASecond) {
  const Hold<Effect> effect = Make();
  // Without volumes the minimum of one second decides: not yet over at 990 ms, over at 1023.
  host.Advance(990);
  EXPECT_EQ(ends, 0);
  host.Advance(33);
  EXPECT_EQ(ends, 1);
  host.Advance(5000);
  EXPECT_EQ(ends, 1);
  // Ending does not take the effect out of the world, so it can be played again.
  EXPECT_TRUE(effect->GetParent());

  // Longer than the minimum, so now the volume decides: open at 1287 ms, over at 1320.
  AddVolume(effect, "ball", {.ms = 1320});
  effect->Play();
  host.Advance(1287);
  EXPECT_EQ(ends, 1);
  host.Advance(33);
  EXPECT_EQ(ends, 2);
}

TEST_F(EffectTest, ALoopAndARemovedEffectDoNotEnd) {
  const Hold<Effect> loop = Make(true);
  const Hold<Effect> removed = Make();
  host.Advance(33);
  host.world.Remove(removed);
  host.Advance(5000);
  EXPECT_EQ(ends, 0);
}

TEST_F(EffectTest, ALoopsVolumesStayClosedOnceTheyAre) {
  const Hold<Effect> effect = Make(true);
  AddVolume(effect, "ball", {.kind = VolumeKind::Attack, .radius = 50})->AddKey({.ms = 330});
  EXPECT_TRUE(host.models.AttackVolume(effect));
  for (int ms = 0; ms < 3000; ms += 33) {
    host.Advance(33);
    // The key at 330 ms closes the volume: it lives at 297 and is gone at 330. It must not come
    // back in later rounds of the loop, which is watched up to 3003 ms.
    EXPECT_EQ(host.models.AttackVolume(effect).Alive(), ms + 33 < 330) << ms;
  }
}

TEST_F(EffectTest, HasOnlyTheClipItWasMadeFrom) {
  WriteTable("effects.json", R"({"effect/fire": {"ball": 500}})");
  const Hold<Effect> effect = Make();
  EXPECT_EQ(effect->Info("ball")->GetOriTime(), 500);
  EXPECT_FALSE(effect->Info("pill"));
  // An fx has a clip with the name of its own file.
  EXPECT_TRUE(host.models.CreateFx("fx/ring")->Info("fx/ring"));
  EXPECT_FALSE(host.models.CreateEffect("effect/fire", ""));
  EXPECT_FALSE(host.models.CreateFx(""));
}

// Effects that a model's clips start.
class ClipEffectTest : public SceneTest {
 protected:
  ClipEffectTest() {
    model->AddSocket("center", "bip001 pelvis");
    host.world.Add(model);
  }
  // File and clip are the same for all starts, so a test names only the options that matter to it.
  void Start(double ms, EffectStart start) {
    start.file = "effect/blade";
    start.clip = "flash";
    model->Info("atk01")->AddEffect(ms, std::make_shared<EffectStart>(start));
  }
  // Those that hang on the model itself.
  std::vector<Effect*> Shown() const {
    // Other child nodes are passed over. The pointers own nothing and hold only as long as the
    // effects stay on the model.
    std::vector<Effect*> effects;
    for (SceneNode* child : model->Children()) {
      if (auto* const effect = dynamic_cast<Effect*>(child)) effects.push_back(effect);
    }
    return effects;
  }

  const Hold<Model> model = host.models.CreateModel("model/fighter");
};

TEST_F(ClipEffectTest, AppearAtTheirPlaceAndGoWhenTheyRunOut) {
  Start(33, {.speed = 4, .scale = 2, .position = {1, 2, 3}});
  Start(33, {.socket = "center"});
  Start(33, {.socket = "missing"});
  model->Play("atk01");
  host.Advance(33);
  // One of three: the second hangs on the socket, and the one with an unknown socket is not shown
  // on the model instead.
  ASSERT_THAT(Shown(), SizeIs(1));
  EXPECT_THAT(Shown()[0]->WorldPosition(), IsAt(1, 2, 3));
  EXPECT_EQ(Shown()[0]->GetScale(), 2);
  EXPECT_THAT(model->Child("center")->Children(), SizeIs(1));
  // Speed 4 shortens the second to 1000 / 4 = 250 ms. The effect on the socket runs at normal
  // speed and needs the 750 ms that follow.
  host.Advance(250);
  EXPECT_THAT(Shown(), IsEmpty());
  EXPECT_THAT(model->Child("center")->Children(), SizeIs(1));
  host.Advance(750);
  EXPECT_THAT(model->Child("center")->Children(), IsEmpty());
}

TEST_F(ClipEffectTest, GoWithTheClipIfTheyBelongToIt) {
  Start(0, {.delByChange = true});
  Start(0, {});
  model->Play("atk01");
  host.Advance(33);
  EXPECT_THAT(Shown(), SizeIs(2));
  // The change of clip takes along only the effect with `delByChange`. The other one is still well
  // within its second.
  model->Play("idle");
  EXPECT_THAT(Shown(), SizeIs(1));
  model->ClearEffects();  // nothing of the clip "idle"
  EXPECT_THAT(Shown(), SizeIs(1));
  model->Play("atk01");
  host.Advance(33);
  model->ClearEffects();
  EXPECT_THAT(Shown(), SizeIs(1));
}

TEST_F(ClipEffectTest, MoveOnOnlyWithTheModelIfTheyRelyOnIt) {
  Start(0, {.relyUpdate = true});
  Start(0, {});
  model->Play("atk01");
  // Starts both effects, which are still at time 0 afterwards. They are kept in the order in which
  // they were added, so the first relies on the model.
  model->Advance(1);
  const std::vector<Effect*> effects = Shown();
  // From here the host no longer moves the model. The dependent effect stands still, while the
  // free one gets the full 99 ms.
  model->SetAutoUpdate(false);
  host.Advance(99);
  EXPECT_EQ(effects[0]->GetTime(), 0);
  EXPECT_EQ(effects[1]->GetTime(), 99);
  model->Advance(33);
  EXPECT_EQ(effects[0]->GetTime(), 33);
}

TEST_F(ClipEffectTest, ARestrictedModelPlaysOnlySpecialOnes) {
  Start(0, {});
  Start(0, {.specialTag = true});
  model->Info("atk01")->AddText(0, "Audio", {});
  int sounds = 0;
  model->SetEvent("Audio", [&](const Args&) { ++sounds; });
  model->SpecialEventsOnly(true);
  model->Play("atk01");
  model->Advance(1);
  EXPECT_THAT(Shown(), SizeIs(1));
  // The restriction holds back effects without the tag, but not the clip's text events.
  EXPECT_EQ(sounds, 1);
}

}  // namespace
