#include "host/gui/sprites.h"
#include "screen/render/audio.h"
#include "world/objectFixture.h"

namespace {

class SoundsFixture : public ObjectTest {
 protected:
  SoundsFixture() {
    Write("audio_cfg/test", R"(Content = {
      [9901] = { Path = { "fight", "swing" } },
      [9902] = { Path = { "fight", "roar" }, MusicType = 2 },
      [9903] = { Path = { "fight", "final" }, MusicType = 1 } })");
  }
};

class AnimEventTest : public SoundsFixture {
 protected:
  clsSceneObj& hero = EnterField();
  NotingObj& object = Spawn<NotingObj>(kBody, {1000, 0, 1000}, {{"Camp", 9}});
};

TEST_F(AnimEventTest, WhatAnAnimationHoldsEndsWithItHoweverItEnds) {
  for (const char* cue : {"nohurt", "nohurt", "nohitact", "nohitact", "minnohitact", "rushnohurt",
                          "noblock", "cmd", "back"}) {
    AddCue(object, "guard", 0, cue);
  }
  const std::pair<const char*, std::function<void()>> endings[] = {
      {"played out", [&] { Seconds(1.1); }},
      {"by an error", [&] { object.ActionError(); }},
      {"cut short", [&] { object.GetActionComp().PlayAnimation("other"); }},
      {"by another state", [&] { object.CallState(ActState::Idle, true); }},
      {"in a later round of its loop",
       [&] {
         object.GetActionComp().PlayAnimation("guard", true);
         Seconds(2.5);
         object.CallState(ActState::Idle, true);
       }},
  };
  const auto held = [&] {
    return object.GetNoHurt() + object.GetNoHitAct() + object.immunity.GetMinNoHitAct() +
           object.immunity.m_RushNoHurt + !object.GetBodyBlock();
  };
  for (const auto& [how, end] : endings) {
    object.GetActionComp().PlayAnimation("guard");
    EXPECT_EQ(held(), 5) << how;
    EXPECT_TRUE(object.progress.InBackwave() && object.progress.IsCmdEnd()) << how;
    end();
    EXPECT_EQ(held(), 0) << how;
  }
}

TEST_F(AnimEventTest, AnAnimationReleasesNobodyElsesHold) {
  object.immunity.OnNoHurt();
  RunCue(object, "skillspell", {"3000", "蓄力", "1"});
  RunCue(object, "resethurt");
  RunCue(object, "resethitact");
  Seconds(2);
  EXPECT_TRUE(object.GetNoHurt() && object.GetNoHitAct() && object.windUp.IsPreparing());
  Seconds(1.1);
  EXPECT_FALSE(object.GetNoHitAct() || object.windUp.IsPreparing());
}

TEST_F(AnimEventTest, TheServersSuperArmourGoesWithItsBuff) {
  object.buff = 9;
  object.immunity.ClientAddNoHitActEff(true, 9);
  object.immunity.ClientAddNoHitActEff(true, 7);
  object.immunity.ClientAddNoHitActEff(false);
  Seconds(2.1);
  object.immunity.UpdateNoHitAct();
  EXPECT_TRUE(object.GetNoHitAct() && object.looks.IsOn(MaterialLook::NoHitAct));
  object.buff = 0;
  Seconds(2.1);
  object.immunity.UpdateNoHitAct();
  EXPECT_FALSE(object.GetNoHitAct());

  object.SetDefaultNoHitAct(true);
  object.immunity.UpdateNoHitAct();
  EXPECT_TRUE(object.GetNoHitAct() && !object.looks.IsOn(MaterialLook::NoHitAct));
}

TEST_F(AnimEventTest, AnAnimationCarriesItsObjectButNotThroughWallsOrTheGround) {
  const Ref<ClipInfo> lunge = object.GetEntity()->Info("lunge");
  lunge->AddRoot(0, {});
  lunge->AddRoot(330, {0, -50, -300});
  lunge->AddScale(0, 2);
  object.SetRotationY(-Const::PI_2);  // it looks along +x
  object.GetActionComp().PlayAnimation("lunge");
  EXPECT_EQ(object.GetEntity()->GetScale(), 2);
  Seconds(1.1);
  EXPECT_THAT(object.GetPosition(), IsAt(Vec3{1600, 0, 1000}));
  EXPECT_EQ(object.GetEntity()->GetScale(), 1);

  Wall(object.GetPosition(), 3, 0);
  object.GetActionComp().PlayAnimation("lunge");
  Seconds(1.1);
  EXPECT_LT(object.GetPosition().x, 1792);

  object.SetPosition({1000, 200, 1000}, false);
  const std::pair<double, double> blends[] = {{0, 200}, {25, 150}, {100, 0}};
  for (const auto& [yPercent, height] : blends) {
    object.progress.OnTransform({}, 1, yPercent);
    EXPECT_EQ(object.GetPosition().y, height);
  }
}

TEST_F(AnimEventTest, CuesRunSkillsOnlyWhereTheyMay) {
  RunCue(object, "skilleffect", {"11"});
  RunCue(object, "castskill", {"12"});
  global().IsLocalMode = true;
  RunCue(object, "castskill", {"13"});
  RunCue(object, "changefashion", {"mask", "14"});
  RunCue(object, "changefashion", {"", "15"});
  EXPECT_THAT(object.notes, ElementsAre("hit 11", "cast 13", "hit 14"));
  EXPECT_TRUE(object.GetEntity()->Element("mask")->visible);

  RunCue(object, "immunefrombuff", {"眩晕//冰冻"});
  EXPECT_TRUE(object.immunity.IsImmuneFromBuff("冰冻"));
  EXPECT_FALSE(object.immunity.IsImmuneFromBuff(""));
}

TEST_F(AnimEventTest, TheHeroHidesItsOwnCampForAWhile) {
  const clsSceneObj& ally = Spawn(kBody, {900, 0, 900}, {{"Camp", hero.GetCamp()}});
  RunCue(hero, "hideothers");
  EXPECT_FALSE(ally.GetEntity()->IsVisible());
  EXPECT_TRUE(object.GetEntity()->IsVisible() && hero.GetEntity()->IsVisible());
  hero.ShowOthers();
  EXPECT_TRUE(ally.GetEntity()->IsVisible());
}

TEST_F(AnimEventTest, AScreenFlashPlaysAtItsAnchorAsOftenAsAsked) {
  const Ref<Node> layer = Scene().GetUiLayer("UI");
  const std::size_t before = layer->Children().size();
  RunCue(object, "heroplayflash", {"30112"});
  RunCue(object, "playflash", {"30112", "3", "20,-30", "LB"});
  ASSERT_EQ(layer->Children().size(), before + 1);
  const Ref<Flash> flash = layer->Children().back()->As<Flash>();
  EXPECT_EQ(flash->GetPosition(), (Vec2{20, 690}));
  const double pass = flash->Length() / 1000;
  Seconds(2.5 * pass);
  EXPECT_TRUE(flash);
  Seconds(pass);
  EXPECT_FALSE(flash);
}

TEST_F(AnimEventTest, SoundsGiveWayToEachOther) {
  const auto heard = [](Name event) {
    return std::ranges::count(host().audio.Sounds(), event, &Audio::Sound::event);
  };
  const Table swing{{"AudioId", 9901}}, roar{{"AudioId", 9902}};
  object.GetActionComp().PlayAnimation("attack");
  object.sounds.PlayAudio(swing);
  EXPECT_EQ(heard("swing"), 0) << "of others only what is tagged";
  object.sounds.PlayAudio(Table{{"AudioId", 9901}, {"SpecialTag", true}, {"DelByChange", true}});
  for (int i = 0; i < 9; ++i) object.sounds.PlayAudio(roar);
  EXPECT_EQ(heard("swing"), 1);
  EXPECT_EQ(heard("roar"), 4);
  object.CallState(ActState::Idle, true);
  Frames();
  EXPECT_EQ(heard("swing"), 0);

  hero.sounds.PlayAudio(Table{{"AudioId", 9903}});
  Frames();
  hero.sounds.PlayAudio(swing);
  EXPECT_EQ(heard("roar") + heard("swing"), 0);
  audio().ClearAllSound();
  Frames();
  hero.sounds.PlayAudio(swing);
  EXPECT_EQ(heard("swing"), 1) << "a final skill's sound that is stopped mutes nothing any more";
}

}  // namespace
