/*
 * Checks the shaking of camera and body and the ghost models that fighters leave as trails, copies
 * and followers. The first two tests work out shifts and alphas as plain number series, without a
 * battle. The others begin a battle, hand a fighter a cue built by ShadowCue, step frame by frame
 * and read the camera offset or the ghosts found in the world. The last one removes a fighter
 * while all its effects run and compares object counts with those taken beforehand.
 */
#include "combat/indicator/indicatorFixture.h"
#include "combat/indicator/shake.h"
#include "combat/indicator/tailShadowComp.h"
#include "world/model/shapeRow.h"

namespace {

using testing::SizeIs;

// Numbers the parameters from 1, so {"10", "270"} becomes Param1 = "10" and Param2 = "270". An
// empty string still takes its number, which keeps later parameters in place.
AnimEvent ShadowCue(const Lines& params) {
  Table data;
  for (int i = 0; const std::string& param : params) data.Set("Param" + std::to_string(++i), param);
  return AnimEvent(data);
}

// The frames are shared out among the swings: 500 ms gives twelve frames, so two swings take six
// each, the first peaking at 90 and the second at half of that. 240 ms, a zero distance or a zero
// count gives no frames at all.
TEST(CameraSwings, FollowTheirPattern) {
  const struct {
    double distance, ms;
    int count;
    std::vector<double> shifts;
  } cases[] = {{10, 270, 4, {10, 0, 5, 0, -10, 0, 10, 0}},
               {10, 270, 2, {5, 10, 5, 0, 2.5, 5, 2.5, 0}},
               {90, 500, 2, {30, 60, 90, 60, 30, 0, 15, 30, 45, 30, 15, 0}},
               {10, 240, 4, {}},
               {0, 270, 4, {}},
               {10, 270, 0, {}}};
  for (const auto& [distance, ms, count, shifts] : cases) {
    const Swings swings = Swings::OfCamera(distance, ms, count);
    std::vector<double> got;
    // Frames count from 1 up to and including Frames(), so an empty pattern never calls At.
    for (int frame = 1; frame <= swings.Frames(); ++frame) got.push_back(swings.At(frame));
    EXPECT_EQ(got, shifts) << distance << " " << ms << " " << count;
  }
}

TEST(CopiedShadow, FadesInHoldsAndFadesOut) {
  // The first three numbers are frames of fading in, holding and fading out, the fourth is the
  // peak. {2, 2, 4, 1} lasts 2 + 2 + 4 = 8 frames; the fade out begins at full alpha and ends at
  // 0.25, not at 0.
  const std::pair<CopyFade, std::vector<double>> cases[] = {
      {{2, 2, 4, 1}, {0, 0.5, 1, 1, 1, 0.75, 0.5, 0.25}},
      {{0, 1, 2, 0.5}, {0.5, 0.5, 0.25}},
      {{1, 1, 0, 1}, {0, 1}},
      {{0, 0, 0, 1}, {}}};
  for (const auto& [fade, alphas] : cases) {
    std::vector<double> got;
    // The loop ends on an empty optional, not on an alpha of 0, so a fade in that starts at 0 is
    // still collected.
    for (int frame = 0; fade.AlphaAt(frame); ++frame) got.push_back(*fade.AlphaAt(frame));
    EXPECT_EQ(got, alphas);
  }
}

class ShakeTest : public IndicatorTest {
 protected:
  double NextShift() {
    Frames();
    return client.host.camera.GetOffset().x;
  }
};

// The hero's cue arrives one frame into the monster's shake and is dropped: the next shift is 10,
// not 40. After 2 + 6 = 8 frames the pattern is over, and the same cue now starts at 80 / 2 = 40.
TEST_F(ShakeTest, OneFighterShakesTheCameraAtATime) {
  Begin();
  clsMonster& monster = SpawnDummy();
  const Vec3 rest = client.host.camera.GetOffset();
  monster.OnShakeCamera(ShadowCue({"10", "270", "2"}));
  EXPECT_EQ(NextShift(), 5);
  Hero().OnShakeCamera(ShadowCue({"80", "270", "2"}));
  EXPECT_EQ(NextShift(), 10);
  Frames(6);
  EXPECT_EQ(client.host.camera.GetOffset(), rest);
  Hero().OnShakeCamera(ShadowCue({"80", "270", "2"}));
  EXPECT_EQ(NextShift(), 40);
}

TEST_F(ShakeTest, ACueMayAskForAHitOrForTheHero) {
  Begin();
  clsBaseFighter *const hero = &Hero(), *const monster = &SpawnDummy();
  const struct {
    const char* condition;
    clsBaseFighter* fighter;
    bool hasStruck, shakes;
  } cases[] = {
      {"1", hero, false, false},    {"1", monster, true, true}, {"2", monster, true, false},
      {"2", hero, false, true},     {"3", hero, false, false},  {"3", hero, true, true},
      {"4", monster, false, false}, {"4", monster, true, true}, {"9", monster, false, true}};
  for (const auto& [condition, fighter, hasStruck, shakes] : cases) {
    fighter->progress.m_AttackEnemy = hasStruck;
    fighter->OnShakeCamera(ShadowCue({"10", "270", "2", condition}));
    EXPECT_EQ(NextShift() != 0, shakes) << condition;
    // A shake still running would swallow the cue of the next case.
    cameraShake().ResetCamera();
  }
}

TEST_F(ShakeTest, ASecondHitStartsTheShakeOfTheBodyAnew) {
  Begin().DoShakeBody();
  Frames(2);
  Hero().DoShakeBody();
  // Two frames in, the body stood at 20; the second call goes back to 10 instead of on to the next
  // value. The ninth value shows that it then stays at rest.
  for (const double shift : {10, 20, 10, 0, 10, 20, 10, 0, 0}) {
    Frames();
    EXPECT_EQ(Hero().GetEntity()->GetOffset(), (Vec3{shift, 0, shift}));
  }
}

class ShadowTest : public IndicatorTest {
 protected:
  // Finds ghosts by the model path of the shape and leaves out the hero's own entity, which may
  // share that path. Another fighter of the same shape would be counted as a ghost.
  std::vector<Model*> Ghosts(int ShapeId) {
    std::vector<Model*> ghosts;
    for (AnimNode* const node : InWorld(ShapeRow::kTable.At(ShapeId).ModelPath)) {
      if (node != Hero().GetEntity().Get()) ghosts.push_back(static_cast<Model*>(node));
    }
    return ghosts;
  }
  static double AlphaOf(const Model* ghost) { return ghost->GetValue("color")[3]; }
};

TEST_F(ShadowTest, ATrailReusesItsModelsButNotAfterAChangeOfShape) {
  const int shape = Begin().GetShapeId();
  Seconds(1);  // his arrival ends a trail
  Hero().OnTailShadow(ShadowCue({"on", "3", "4"}));
  Seconds(1);
  ASSERT_THAT(Ghosts(shape), SizeIs(testing::Ge(3)));
  // Ghosts fade with age, so the lowest alpha marks the oldest. Given a range, minmax returns
  // copies of the pointers, so they outlive the temporary vector.
  const auto [oldest, newest] = std::ranges::minmax(Ghosts(shape), {}, AlphaOf);
  const double fresh = AlphaOf(newest);
  EXPECT_LT(AlphaOf(oldest), fresh);
  Frames(2);
  EXPECT_LT(AlphaOf(newest), fresh);
  const auto models = client.host.dev.CountObjects()["Model"];
  Seconds(2);
  // The trail is still on for these two seconds, so an unchanged count means that faded models are
  // used again.
  EXPECT_EQ(client.host.dev.CountObjects()["Model"], models);

  // A cue without parameters ends the trail.
  Hero().OnTailShadow({});
  Seconds(0.5);
  EXPECT_THAT(Ghosts(shape), IsEmpty());
  Hero().ResetModelShow(20011);
  WaitForModel(Hero());
  Hero().GetCompObj<clsTailShadowComp>()->ForceCreateShadow();
  Frames();
  EXPECT_THAT(Ghosts(shape), IsEmpty());
  EXPECT_THAT(Ghosts(20011), SizeIs(1));
}

TEST_F(ShadowTest, ACopyStandsWhereItsCueSaysWithItsOwnWeapon) {
  Begin().OnCopyShadow(
      ShadowCue({"atk01", "0,1.3,1", "4,13,4,60", "0.6,0.6,0.6,0.5,0.5,0.5,1024,1,30303"}));
  // The fade is 4 + 13 + 4 = 21 frames: frame 8 lies in the hold, where alpha is 1, and 8 + 16 =
  // 24 is past the end.
  Frames(8);
  ASSERT_THAT(Ghosts(1024), SizeIs(1));
  const Model& copy = *Ghosts(1024)[0];
  EXPECT_NEAR(copy.GetPosition().z - Hero().GetPosition().z, 60, 1e-3);
  EXPECT_EQ(copy.GetClip(), Name("atk01"));
  EXPECT_EQ(copy.GetValue("color"), (Look::Numbers{0.6, 0.6, 0.6, 1}));
  EXPECT_THAT(copy.Child(ShapeRow::kTable.At(30303).DefaultAttach->Attach)->Children(), SizeIs(1));
  Frames(16);
  EXPECT_THAT(Ghosts(1024), IsEmpty());
}

TEST_F(ShadowTest, OneShadowFollowsEvenIfTheLastStillLoaded) {
  Begin().OnFollowShadow(ShadowCue({"1", "idle,1", "20011", "100"}));
  Hero().OnFollowShadow(ShadowCue({"1", "idle,1", "1024", "100"}));
  Frames(2);
  EXPECT_THAT(Ghosts(20011), IsEmpty());
  ASSERT_THAT(Ghosts(1024), SizeIs(1));
  EXPECT_NEAR(Ghosts(1024)[0]->GetPosition().z - Hero().GetPosition().z, -100, 1e-3);

  // This cue fades the follower out over five frames, in steps of 1 / 5; in the fifth the model is
  // gone.
  Hero().OnFollowShadow(ShadowCue({"3", "1", "5"}));
  for (const double alpha : {0.8, 0.6, 0.4, 0.2}) {
    Frames();
    EXPECT_DOUBLE_EQ(AlphaOf(Ghosts(1024).at(0)), alpha);
  }
  Frames();
  EXPECT_THAT(Ghosts(1024), IsEmpty());
}

TEST_F(ShadowTest, AFighterThatGoesInTheMiddleOfItAllLeavesNothingBehind) {
  Begin();
  Remove(SpawnDummy({0, 300}, kBoss));  // the pool has its model from here on
  Seconds(10);                          // and the HUD its picture of the ping
  const auto objects = client.host.dev.CountObjects();
  const Vec3 rest = client.host.camera.GetOffset();

  // The camera shake of 2000 ms and the copy's 9 + 30 + 9 frames both outlast 20 frames, so the
  // boss goes while they still run.
  for (const int frames : {0, 2, 20}) {
    clsMonster& boss = SpawnShown({0, 300}, kBoss);
    ShowLockComp(&boss, true);
    ShowRemindComp(&boss, true);
    boss.GetCompObj<clsHpStrandComp>()->Chat("休走");
    boss.windUp.OnSkillSpell(3000, "蓄力", true);
    boss.OnShakeCamera(ShadowCue({"50", "2000", "2"}));
    boss.DoShakeBody();
    boss.OnTailShadow(ShadowCue({"on"}));
    boss.OnCopyShadow(ShadowCue({"", "1,1,1", "9,30,9,0"}));
    boss.OnFollowShadow(ShadowCue({"1", "idle,1", "1024", "100"}));
    Frames(frames);
    boss.SetFaintVal(0);
    Remove(boss);
    Frames();
    EXPECT_EQ(client.host.dev.CountObjects(), objects) << frames;
    EXPECT_EQ(client.host.camera.GetOffset(), rest) << frames;
    Seconds(4);
  }
}

}  // namespace
