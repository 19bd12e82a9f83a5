#include "support/errorOf.h"
#include "world/objectFixture.h"

namespace {

class ObjModelTest : public ObjectTest {
 protected:
  ObjModelTest() { EnterField(); }

  static constexpr Vec3 kSpot{1000, 0, 1000};
};

TEST_F(ObjModelTest, WhatIsAskedForWhileTheBodyLoadsIsWornAfterwards) {
  const AttachList attach{{"back", kWing}, {"back", kCape}, {"", kGlow}, {"", kCoat}};
  clsSceneObj& object = Spawn(kGiant, kSpot, {{"bNotAsync", false}, {"Attach", ToTable(attach)}});
  ASSERT_FALSE(object.body.IsLoadFinish());
  EXPECT_FALSE(object.attachments.ReloadAttachObj(kPet, "hand"));
  ASSERT_TRUE(FramesUntil([&] { return object.body.IsLoadFinish(); }));

  EXPECT_THAT(Worn(object), ElementsAre(kCape, kGlow)) << "the later of two for one socket";
  EXPECT_THAT(On(object, "center"), ElementsAre("fx"));
  EXPECT_EQ(object.GetEntity()->Element("coat")->material, "silk"_n);
  EXPECT_FALSE(object.GetEntity()->Element("skin")->visible);
  EXPECT_THAT(object.sockets.GetBloodPoint(), IsAt(kSpot + Vec3{0, 420, 0}));
}

TEST_F(ObjModelTest, ARebuildKeepsPlaceAndLooksAndDoublesNothing) {
  clsSceneObj& hero = *BoundHero();
  hero.SetRotationY(1);
  hero.looks.ChModelMetrialEff(true, MaterialLook::NoHitAct, true);
  const Hold<Model> old(hero.GetEntity());
  hero.RefreshModelShow(kGiant, {});
  hero.RefreshModelShow(kGiant, {});
  const Ref<Model> model = hero.GetEntity();
  EXPECT_FALSE(old->GetParent() || old->HasMacro("M_FEATURE3"));
  EXPECT_EQ(host().camera.GetFollow(), Ref<SceneNode>(model));
  EXPECT_EQ(model->WorldPosition(), kStart);
  EXPECT_EQ(model->GetRotation().y, 1);
  EXPECT_TRUE(model->HasMacro("M_FEATURE3"));
  EXPECT_THAT(On(hero, "center"), ElementsAre("fx"));
  EXPECT_THAT(Worn(hero), ElementsAre(kCape)) << "what the shape wears by itself";
  hero.RefreshModelShow(kBody, ToAttachList(hero.GetAttach()));
  EXPECT_THAT(Worn(hero), IsEmpty()) << "and takes with it";
  hero.RefreshModelShow(kGiant, {});

  hero.RefreshModelShow(0, {{"back", kWing}});
  EXPECT_EQ(hero.GetEntity(), model);
  EXPECT_THAT(Worn(hero), ElementsAre(kWing));
  EXPECT_THROW(hero.RefreshModelShow(4711, {}), AssertError);
  EXPECT_THAT(Worn(hero), ElementsAre(kWing)) << "an unknown shape changes nothing";
}

TEST_F(ObjModelTest, AnAttachedModelIsUsedAgainAndPlaysAlong) {
  NotingObj& object = Spawn<NotingObj>(kBody, kSpot, {{"Attach", ToTable({{"", kSword}})}});
  EXPECT_TRUE(object.weapon);
  EXPECT_THAT(Worn(object), IsEmpty()) << "the weapon is its owner's";

  Attachments& worn = object.attachments;
  const Ref<Model> wing = worn.ReloadAttachObj(kWing, "wing")->obj;
  worn.ShowAttachObjByName(0, "wing", false);
  const Hanging flapping{.follow = FollowAnimation::From(Table{{"run", "flap"}, {"hit", true}})};
  EXPECT_EQ(worn.ReloadAttachObj(kWing, "wing", flapping)->obj, wing);
  EXPECT_TRUE(wing->IsVisible());
  const std::pair<Name, Name> plays[] = {{"run", "flap"}, {"hit", "hit"}, {"sit", "hit"}};
  for (const auto& [played, along] : plays) {
    object.body.PlayAnimation(played, false, true);
    EXPECT_EQ(wing->GetClip(), along);
    EXPECT_EQ(wing->GetSpeedScale(), 1.5);
  }

  worn.ReloadAttachObj(kWing, "wing", {.IsUnique = false});
  EXPECT_THAT(On(object, "wing"), ElementsAre("worn", "worn"));
  worn.RemoveAttachObj(kWing, "wing");
  EXPECT_THAT(On(object, "wing"), IsEmpty());
  EXPECT_FALSE(worn.ReloadAttachObj(kWing, "tail"));
}

TEST_F(ObjModelTest, AnAttachedModelBringsItsOwnAndGoesThroughItsAnimations) {
  const Hanging tinted{.blend =
                           BlendParam::From(Table{{"blendvalue", Table::List({"xcolor", 9})}})};
  const AttachData pet = *Spawn(kBody, kSpot).attachments.ReloadAttachObj(kPet, "wing", tinted);
  ASSERT_EQ(pet.exobj.size(), 1u);
  EXPECT_EQ(pet.exobj[0]->GetClip(), "spin"_n);
  EXPECT_THAT(pet.exobj[0]->GetValue("xcolor"), ElementsAre(9, 255, 255, 0));
  EXPECT_EQ(pet.obj->GetClip(), "wake"_n);
  Seconds(5);
  EXPECT_EQ(pet.obj->GetClip(), "hover"_n);
}

TEST_F(ObjModelTest, EffectsEndAsTheirKindSays) {
  clsSceneObj& object = Spawn(kBody, kSpot);
  int ended = 0;
  const auto play = [&](int id, bool IsLoop = false) {
    return object.PlayEffect(id, {.IsLoop = IsLoop, .Callback = [&] { ++ended; }});
  };
  const Ref<Effect> spark = play(kSpark), loop = play(kSpark, true), fuse = play(kFuse);
  EXPECT_EQ(spark->WorldPosition(), kSpot);
  Seconds(2.4);
  EXPECT_TRUE(!spark && fuse && loop);
  Seconds(0.2);
  EXPECT_FALSE(fuse);
  EXPECT_EQ(ended, 2);

  EXPECT_FALSE(object.PlayEffect(kSpark, {.SocketName = "tail"}));
  EXPECT_THAT(log, Contains("找不到socket:tail"));
  EXPECT_THAT(ErrorOf([&] { object.PlayEffect(4711); }), HasSubstr("没找到特效:4711"));
}

TEST_F(ObjModelTest, ALinkReachesOutAndThenSticks) {
  clsSceneObj &object = Spawn(kBody, kSpot), &target = Spawn(kBody, kSpot + Vec3{250, 0, 0});
  int ended = 0;
  const Ref<Effect> rope = object.PlayEffect(
      kRope, {.SocketName = "center", .Callback = [&] { ++ended; }, .Target = &target});
  for (const double x : {100, 200, 250, 250}) {
    object.OnUpdate();
    EXPECT_THAT(rope->FirstUnit()->GetPosition(), IsAt(kSpot + Vec3{x, 100, 0}));
  }
  Remove(target);
  Frames(2);
  object.effects.DelLinkEffect(rope);
  Seconds(2);
  EXPECT_FALSE(rope);
  EXPECT_EQ(ended, 1);
}

TEST_F(ObjModelTest, LooksReachTheWeaponsAndAForcedOneOutlastsAPlainEnd) {
  NotingObj& object = Spawn<NotingObj>(kBody, kSpot, {{"Attach", ToTable({{"", kSword}})}});
  object.looks.ChModelMetrialEff(true, MaterialLook::OnHurt);
  object.looks.ChModelMetrialEff(true, MaterialLook::OnHurt, true);
  object.looks.ChModelMetrialEff(false, MaterialLook::OnHurt);
  EXPECT_TRUE(object.weapon->HasMacro("M_FEATURE4"));
  object.looks.ChModelMetrialEff(false, MaterialLook::OnHurt, true);
  EXPECT_FALSE(object.weapon->HasMacro("M_FEATURE4"));

  const Ref<MeshElement> hair = object.GetEntity()->Element("hair");
  hair->SetBlend("alpha");
  object.immunity.OnNoHurt();
  EXPECT_EQ(hair->GetBlend(), "add"_n);
  object.immunity.OnResetHurt();
  EXPECT_EQ(hair->GetBlend(), "alpha"_n);
}

}  // namespace
