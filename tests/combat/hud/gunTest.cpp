#include "combat/battle/cameraAni.h"
#include "combat/fighter/sight.h"
#include "combat/hud/hudFixture.h"
#include "combat/skill/coolDownComp.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "record/userMgr.h"

namespace {

// The hero has a gun on his back.
class GunTest : public HudTest {
 protected:
  void PlayArmed() {
    Play().RefreshModelShow(0, {{"weapon", 5001}, {"gun", 5002}});
    WaitForModel(Hero());
    Frames();
  }
  void Draw() {
    Press(Const::VK_I);
    ASSERT_TRUE(FramesUntil([] { return Hero().IsRanged(); }));
  }
  static void Load(int first, int second = 0) {
    bag().Put(Table{{"Uid", 7}, {"ItemId", first}});
    UserMgr().Hero()->SetBulletAUid(7);
    if (!second) return;
    bag().Put(Table{{"Uid", 8}, {"ItemId", second}});
    UserMgr().Hero()->SetBulletBUid(8);
  }
  static double LostBy(const clsBaseFighter& target) { return target.GetMaxHp() - target.GetHp(); }
  // What it loses to so many rounds.
  double LostTo(int rounds, const clsBaseFighter& target) {
    Seconds(0.5);
    Hero().SetSp(rounds);
    const double before = LostBy(target);
    Key(Const::VK_H, true);
    Seconds(2);
    Key(Const::VK_H, false);
    return LostBy(target) - before;
  }
};

TEST_F(GunTest, ItsButtonShowsToWhoHasOneAndDrawsIt) {
  Play().RefreshModelShow(0, {});
  Frames();
  EXPECT_FALSE(IsShown("GunBtn"));
  PlayArmed();
  ASSERT_TRUE(IsShown("GunBtn"));
  Click("GunBtn");
  EXPECT_TRUE(FramesUntil([] { return Hero().IsRanged(); }));
  EXPECT_TRUE(FramesUntil([] { return IsShown("SightIcon"); }));
  Seconds(0.5);
  Click("GunBtn");
  EXPECT_TRUE(FramesUntil([] { return !Hero().IsRanged(); }));
}

// Some have another one for a while, which may come and go while the gun is in hand.
TEST_F(GunTest, TheAttackButtonShowsItsBlowWheneverTheSwordIsInHand) {
  const auto shows = [](Name holder, Name picture) {
    const std::vector<Ref<Node>> icons = CurBattle()->hud().Find(holder)->Children();
    return icons.size() == 1 && icons[0]->As<Sprite>()->GetTexture().Str() == PicturePath(picture);
  };
  const Name gun = "技能_射击", other = "技能_冰棱";
  PlayArmed();
  Draw();
  CurBattle()->hud().ChangeSkillBtnIcon(SkillSlot::BaseSkill, other);
  EXPECT_TRUE(shows("BaseSkillIcon", gun));
  EXPECT_TRUE(shows("GunIcon", other));
  Hero().weapons.PutGunAway();
  EXPECT_TRUE(shows("BaseSkillIcon", other));
  EXPECT_TRUE(shows("GunIcon", gun));
}

TEST_F(GunTest, AHeldAttackShootsWhomTheSightGoesTo) {
  PlayArmed();
  clsMonster& far = SpawnDummy({700, 1300});
  Draw();
  Key(Const::VK_H, true);
  Seconds(3);
  EXPECT_GT(LostBy(far), 0);
  const double before = LostBy(far);
  Key(Const::VK_D, true);  // also while he walks
  Seconds(1.5);
  EXPECT_GT(LostBy(far), before);
  Key(Const::VK_D, false);
  Key(Const::VK_H, false);
  Seconds(1);
  const double after = LostBy(far);
  Seconds(1);
  EXPECT_EQ(LostBy(far), after);
}

TEST_F(GunTest, AnEmptyGunFiresNothingAndFillsAgain) {
  PlayArmed();
  clsMonster& target = SpawnDummy({0, 500});
  Draw();
  Give(Hero(), {{"SpRe", 0}});
  Hero().SetSp(3);
  Key(Const::VK_H, true);
  Seconds(3);
  EXPECT_EQ(Hero().GetSp(), 0);
  const double lost = LostBy(target);
  EXPECT_GT(lost, 0);
  Seconds(2);
  EXPECT_EQ(LostBy(target), lost);
  Give(Hero(), {{"SpRe", 3}});
  Seconds(3);
  EXPECT_GT(LostBy(target), lost);
}

TEST_F(GunTest, TheSecondPlaceHasATriggerAndAMissileOfItsOwn) {
  constexpr int kPlain = 49005, kLight = 49007;  // which does not reach so far
  PlayArmed();
  EXPECT_FALSE(IsShown("TeamSkillBtn"));
  Load(kPlain, kLight);
  clsMonster& far = SpawnDummy({0, 1400});
  Draw();
  Frames();
  EXPECT_TRUE(IsShown("TeamSkillBtn"));
  Key(Const::VK_P, true);
  Seconds(2);
  EXPECT_EQ(LostBy(far), 0);
  EXPECT_LT(Hero().GetSp(), 25);
  clsMonster& near = SpawnDummy({0, 500});
  Seconds(2);
  EXPECT_GT(LostBy(near), 0);
  Key(Const::VK_P, false);
  near.SetHp(0);
  Seconds(2);
  Key(Const::VK_H, true);
  Seconds(2);
  EXPECT_GT(LostBy(far), 0);
}

TEST_F(GunTest, AMagazineSaysHowHardItsShotsHit) {
  struct {
    int magazine;
    int rounds;    // of one shot
    double power;  // of a blow, percent
  } constexpr kCases[] = {{49005, 1, 45}, {49013, 1, 55}, {49008, 6, 150}};
  PlayArmed();
  Give(Hero(), {{"SpRe", 0}, {"CritRate", 0}});
  clsMonster& target = SpawnDummy({0, 600});
  for (const auto& [magazine, rounds, power] : kCases) {
    Load(magazine);
    if (!Hero().IsRanged()) Draw();
    EXPECT_EQ(LostTo(rounds, target), Hero().GetAtk() * power / 100) << magazine;
  }
}

// Each breakthrough of a magazine keeps what its text promises, also against who is well armoured.
TEST_F(GunTest, EachTrickOfAMagazineMakesItsShotsHarder) {
  struct {
    int magazine, rounds, breaks;
    double gain;  // at least, as a factor of the hit without it
  } constexpr kCases[] = {{49013, 1, 2, 1.14}, {49013, 1, 3, 1.05}, {49013, 1, 4, 1.1},
                          {49007, 1, 1, 1.05}, {49008, 6, 2, 1.05}, {49008, 6, 3, 1.1},
                          {49008, 6, 4, 1.4}};  // a second blast
  PlayArmed();
  Give(Hero(), {{"SpRe", 0}, {"CritRate", 0}});
  clsMonster& target = SpawnDummy({0, 700});
  Give(target, {{"DefRate", 0.5}});
  Draw();
  const auto hitWith = [&](int magazine, int rounds, int breaks) {
    Load(magazine);
    bag().Find(7)->SetBreakTime(breaks);
    return LostTo(rounds, target);
  };
  for (const auto& [magazine, rounds, breaks, gain] : kCases) {
    const double plain = hitWith(magazine, rounds, breaks - 1);
    EXPECT_GE(hitWith(magazine, rounds, breaks), plain * gain) << magazine << ' ' << breaks;
  }
}

TEST_F(GunTest, TheLastTricksOfAMagazineGiveEnergyPushAndJuggle) {
  constexpr int kLight = 49011, kHeavy = 49012;
  PlayArmed();
  Give(Hero(), {{"SpRe", 0}, {"OpTimeRe", 0}});
  clsMonster& target = SpawnDummy();
  Draw();
  struct Shot {
    double energy = 0, push = 0, height = 0;
  };
  const auto shoot = [&](int magazine, int rounds, int breaks) {
    Load(magazine);
    bag().Find(7)->SetBreakTime(breaks);
    target.SetPosition(Hero().GetPosition() + Vec3{0, 0, 500});
    Hero().SetOp(0);
    Hero().SetSp(rounds);
    Shot shot;
    Key(Const::VK_H, true);
    for (int frame = 0; frame < 3 * Const::FPS; ++frame) {
      Frames();
      shot.height = std::max(shot.height, target.GetPosition().y);
    }
    Key(Const::VK_H, false);
    shot.energy = Hero().GetOp();
    shot.push = GroundDistance(target.GetPosition(), Hero().GetPosition()) - 500;
    return shot;
  };
  EXPECT_GT(shoot(kLight, 12, 4).energy, shoot(kLight, 12, 3).energy * 1.5);
  EXPECT_GT(shoot(kLight, 3, 5).push, shoot(kLight, 3, 4).push + 100);
  EXPECT_GT(shoot(kHeavy, 6, 5).height, shoot(kHeavy, 6, 4).height + 50);
}

TEST_F(GunTest, AHeavyShellShowsItsArcAndBurstsAmongAPack) {
  constexpr int kHeavy = 49008;
  PlayArmed();
  Load(kHeavy);
  clsMonster &one = SpawnDummy({20, 500}), &other = SpawnDummy({180, 560}),
             &far = SpawnDummy({0, 1000});
  Draw();
  Seconds(0.5);
  EXPECT_FALSE(IsShown("SightIcon"));
  Key(Const::VK_H, true);
  Frames(3);
  Key(Const::VK_H, false);
  Seconds(2);
  EXPECT_GT(LostBy(one), 0);
  EXPECT_GT(LostBy(other), 0);
  EXPECT_EQ(LostBy(far), 0);
  one.SetHp(0);
  other.SetHp(0);
  Seconds(1);
  Key(Const::VK_H, true);
  Seconds(2.5);
  EXPECT_GT(LostBy(far), 0);
}

TEST_F(GunTest, AHeldAttackMakesRoomForTheGunAndTheLine) {
  PlayArmed();
  SpawnDummy({0, 300});
  Key(Const::VK_H, true);
  Seconds(1);
  Press(Const::VK_I);
  EXPECT_TRUE(FramesUntil([] { return Hero().IsRanged(); }));
  Press(Const::VK_J);
  ASSERT_TRUE(FramesUntil([] { return !Hero().IsRanged(); }));
  Seconds(1);
  Press(Const::VK_O);
  EXPECT_TRUE(FramesUntil([] { return Hero().grapple.GetThornState() != THORN_STATE::None; }));
  Key(Const::VK_H, false);
}

TEST_F(GunTest, WhoAttacksWhileHeDrawsShootsAndASkillGivesTheViewBack) {
  PlayArmed();
  clsMonster& target = SpawnDummy({0, 1200});
  const double far = CurBattle()->GetCameraDistance();
  for (const auto& [frames, skill] :
       {std::pair(0, Const::VK_J), {1, Const::VK_K}, {5, Const::VK_L}}) {
    Press(Const::VK_I);
    if (frames > 0) Frames(frames);
    Press(skill);
    Seconds(3);
    EXPECT_FALSE(Hero().IsRanged()) << frames;
    EXPECT_NEAR(CurBattle()->GetCameraDistance(), far, 1) << frames;
  }
  Draw();
  Seconds(0.5);
  Hero().weapons.PutGunAway();
  Frames();
  CurBattle()->cameraAni().StopCameraAniTo();  // as auto-battle does
  Seconds(0.5);
  EXPECT_NEAR(CurBattle()->GetCameraDistance(), far, 1);
  Press(Const::VK_I);
  Key(Const::VK_H, true);
  Seconds(2);
  EXPECT_GT(LostBy(target), 0);
  Key(Const::VK_H, false);
}

TEST_F(GunTest, TheSightLeavesWhomNoShotReaches) {
  PlayArmed();
  clsMonster &safe = SpawnDummy({0, 500}), &other = SpawnDummy({300, 1200});
  Draw();
  Key(Const::VK_H, true);
  Seconds(1);
  EXPECT_GT(LostBy(safe), 0);
  EXPECT_EQ(LostBy(other), 0);
  Give(safe, {{"DodgeRate", 1}});
  Seconds(5);
  EXPECT_GT(LostBy(other), 0);
}

TEST_F(GunTest, ADragAimsAndWinsOverTheSight) {
  PlayArmed();
  SpawnDummy({0, 700});
  Draw();
  const Vec2 trigger = PlaceOf("BaseSkillBtn");
  Down(trigger);
  Seconds(1);
  const double yaw = CurBattle()->GetCameraRadian();
  Drag(trigger + Vec2{-60, 0});
  Drag(trigger + Vec2{-160, 0});
  const double turned = CurBattle()->GetCameraRadian();
  EXPECT_GT(std::abs(turned - yaw), 0.3);
  Seconds(1);
  EXPECT_NEAR(CurBattle()->GetCameraRadian(), turned, 0.01);
  Seconds(3);
  EXPECT_NEAR(CurBattle()->GetCameraRadian(), yaw, 0.1);
  Up(trigger);
}

TEST_F(GunTest, WhatHeLacksTheEnergyForIsRefusedOnce) {
  PlayArmed();
  Draw();
  Seconds(0.5);
  Key(Const::VK_Y, true);
  Key(Const::VK_Y, false);
  Frames(10);
  EXPECT_EQ(std::ranges::count(Texts(), "能量不足"), 1);
  EXPECT_TRUE(Hero().IsRanged());
}

TEST_F(GunTest, ASkillAndAutoBattleBringTheSwordBack) {
  PlayArmed();
  SpawnDummy({0, 300});
  const double height = CurBattle()->GetCameraHeight();
  Draw();
  Seconds(0.5);
  EXPECT_LT(CurBattle()->GetCameraHeight(), height);
  Press(Const::VK_J);
  EXPECT_FALSE(Hero().IsRanged());
  EXPECT_EQ(Hero().GetState(), ActState::Skill);
  Seconds(3);
  EXPECT_NEAR(CurBattle()->GetCameraHeight(), height, 1);

  Draw();
  Input().SwitchAutoFight(true);
  EXPECT_FALSE(Hero().IsRanged());
}

TEST_F(GunTest, TheLineDrawsHimToWhomHeHasMarkedForABlow) {
  Play();
  SpawnDummy({0, 400}).SetCamp(Hero().GetCamp());  // it passes by a friend
  clsMonster &archer = SpawnDummy({0, 850}), &guard = SpawnDummy({150, 850});
  ASSERT_TRUE(IsShown("HookBtn"));
  ASSERT_TRUE(FramesUntil([&] { return Hero().targets.GetRemindEnemy() == &archer; }));
  Press(Const::VK_O);
  ASSERT_TRUE(FramesUntil([] { return Hero().grapple.GetThornState() == THORN_STATE::EndEmit; }));
  Seconds(1);  // it holds
  EXPECT_TRUE(IsShown("HookPullLab"));
  EXPECT_FALSE(Hero().GetCompObj<clsCoolDownComp>()->IsInCoolDown(Grapple::kSkill));
  EXPECT_EQ(LostBy(archer), 0);
  Press(Const::VK_O);
  ASSERT_TRUE(FramesUntil([] { return Hero().GetState() == ActState::ThornLand; }));
  EXPECT_FALSE(IsShown("HookPullLab"));
  EXPECT_LT(GroundDistance(Hero().GetPosition(), archer.GetPosition()), 260);
  Seconds(1);
  EXPECT_GT(LostBy(archer), 0);
  EXPECT_GT(LostBy(guard), 0);
  Press(Const::VK_O);
  Seconds(1);
  EXPECT_EQ(Hero().grapple.GetThornState(), THORN_STATE::None);  // not yet again
}

}  // namespace
