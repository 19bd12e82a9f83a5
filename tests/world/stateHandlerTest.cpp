#include "world/action/atkCamera.h"
#include "world/actorFixture.h"

namespace {

class StateHandlerTest : public ActorTest {
 protected:
  void Launch(double SpeedY, int MoveFrame) {
    actor.CallState(FlyUp, true, [&](bool, ActState) { actor.reactions.m_FlyUpInfo.reset(); });
    actor.reactions.m_FlyUpInfo = {kSpot,     kSpot + Vec3{100, 0, 0}, SpeedY,
                                   MoveFrame, StateAnimAt(FlyUp, 2),   StateAnimAt(FlyUp, 3)};
  }
};

TEST_F(StateHandlerTest, NoStateOfAnyTempletKeepsAnObjectUnlessItIsMeantTo) {
  std::vector<Actor*> actors;
  std::vector<std::pair<Name, ActState>> begun;
  for (const Name templet : {"通用"_n, "近战"_n, "镰刀"_n, "远程"_n, "普怪"_n, "BOSS"_n, "机关"_n,
                             "可破坏"_n, "掉落"_n}) {
    for (std::size_t i = 0; i < kActStates; ++i) {
      const auto state = static_cast<ActState>(i);
      Actor& one = *actors.emplace_back(&SpawnActor());
      begun.emplace_back(templet, state);
      one.GetActionComp().ChangeActionTemplet(templet);
      one.SetPosition(kSpot + Vec3{0, 100, 0}, false);
      one.thorn = THORN_STATE::EndMove;
      one.CallState(state, true);
      ASSERT_EQ(one.GetState(), state);
    }
  }
  Seconds(8);
  for (std::size_t i = 0; i < actors.size(); ++i) {
    const auto [templet, state] = begun[i];
    SCOPED_TRACE(templet.Str() + ' ' + StateName(state).Str());
    const bool isHeld = state == Stun || state == Frozen || state == Dead;
    EXPECT_EQ(actors[i]->GetCurState(), StateName(isHeld ? state : Idle));
    EXPECT_TRUE(isHeld || !actors[i]->IsInAir());
    EXPECT_FALSE(actors[i]->GetCompObj<clsParryComp>()->IsInParryState());
    EXPECT_TRUE(actors[i]->limit.IsOff("Faint"));
  }
}

TEST_F(StateHandlerTest, StatesFollowEachOtherAndPlayTheirAnimationsInOrder) {
  actor.leap = {10, 45, 0};
  const std::pair<ActState, Lines> cases[] = {
      {Hit, {"hurt", "hurt_re"}},
      {HitFly, {"fall_up", "hurt_fall", "bounce", "arise"}},
      {Faint, {"fall_down", "fall_down_last", "fall_down_up"}},
      {Jump, {"jump_start", "jump_up", "jump_down", "jump_end"}},
      {LeapForthReady, {"jump_start", "jump_up", "jump_down", "jump_end"}},
      {Parry, {"parry", "parry_end"}},
  };
  for (const auto& [state, clips] : cases) {
    actor.CallState(state, true);
    if (state == HitFly) actor.SetSpeed({{0, 40, 0}});
    EXPECT_EQ(Clips(), clips);
  }
  EXPECT_GT(actor.GetPosition().x, kSpot.x + 200) << "by the leap";
}

TEST_F(StateHandlerTest, TheStickSteersAJumpWithoutEndingIt) {
  actor.SetCurSpeed(10);
  actor.SetMoveCmd(Const::PI_2);
  ASSERT_TRUE(machine.CallCmd("jump"));
  EXPECT_THAT(States(), ElementsAre("跳跃", "跳跃上升", "跳跃下降"));
  EXPECT_GT(actor.GetPosition().x, kSpot.x + 100);
}

TEST_F(StateHandlerTest, AHitHoldsWhileItsVictimIsStiffOrSliding) {
  actor.CallState(Hit);
  actor.reactions.m_Stiff = actor.GetSceneFrame() + 40;
  Frames(38);
  EXPECT_EQ(actor.GetState(), Hit);
  actor.SetSpeed({{20, 0, 0}});
  Frames(8);
  EXPECT_EQ(actor.GetState(), Hit);
  Frames(3);
  EXPECT_EQ(actor.GetState(), HitReturn);
  EXPECT_THAT(actor.GetPosition(), IsAt(kSpot + Vec3{110, 0, 0}));
}

TEST_F(StateHandlerTest, AStaggerWaitsForTheHitStopThenSlidesAndRecovers) {
  for (const int MoveFrame : {4, 0}) {
    actor.SetPosition(kSpot);
    actor.CallState(Stagger, true);
    actor.reactions.m_HitProcInfo = {kSpot, kSpot + Vec3{100, 0, 0}, MoveFrame, "hurt_re"};
    actor.reactions.m_HitStop = actor.GetSceneFrame() + 4;
    Frames(3);
    EXPECT_THAT(actor.GetPosition(), IsAt(kSpot));
    Frames();
    EXPECT_EQ(actor.GetPosition().x, kSpot.x + (MoveFrame == 0 ? 100 : 25));
    EXPECT_EQ(Clips().back(), "hurt_re");
    EXPECT_EQ(actor.GetPosition().x, kSpot.x + 100);
  }
}

TEST_F(StateHandlerTest, TheLaunchedFlyBounceAndGetUpWithEachEffectOnce) {
  actor.reactions.m_IsBounceEffect = 5;
  actor.reactions.m_IsRaiseEffect = 6;
  actor.reactions.m_IsPVPBounceEffect = true;
  for (int launch = 0; launch < 2; ++launch) {
    Launch(30, 10);
    for (const double height : {26, 52, 74}) {  // the second frame loses no speed
      Frames();
      EXPECT_EQ(actor.GetPosition().y, height);
    }
    Frames(10);
    EXPECT_EQ(actor.GetPosition().x, kSpot.x + 90);
    EXPECT_THAT(Clips(), ElementsAre("hurt_fall", "bounce", "arise"));
    EXPECT_THAT(std::exchange(actor.notes, {}), ElementsAre("skill 5", "buff 1018", "skill 6"));
  }

  Launch(30, 10);
  EXPECT_TRUE(FramesUntil([&] { return actor.notes.size() == 3; }));
  actor.notes.clear();
  Launch(30, 10);  // before it stands
  Clips();
  EXPECT_THAT(actor.notes, ElementsAre("skill 5", "buff 1018", "skill 6"));
}

TEST_F(StateHandlerTest, WhoIsKilledByALaunchOrInFlightNeverGetsUp) {
  for (const bool isByLaunch : {true, false}) {
    Launch(30, 10);
    actor.reactions.m_DeadType = isByLaunch ? DeadType::Launched : DeadType::None;
    if (!isByLaunch) actor.m_NextState = Dead;
    EXPECT_TRUE(FramesUntil([&] { return actor.GetState() != FlyUp; }));
    EXPECT_EQ(actor.GetState(), Dead);
    EXPECT_FALSE(actor.IsInAir());
  }
}

TEST_F(StateHandlerTest, AGrabPullsAndThenHolds) {
  for (const int MoveFrame : {4, 0}) {
    actor.CallState(Caught, true);
    actor.reactions.m_CatchInfo = {kSpot, kSpot + Vec3{0, 80, 200}, MoveFrame, 6};
    Frames(MoveFrame + 5);
    EXPECT_THAT(actor.GetPosition(), IsAt(kSpot + Vec3{0, 80, 200}));
    EXPECT_EQ(actor.GetState(), Caught);
    Frames();
    EXPECT_EQ(actor.GetState(), Idle);
  }
}

TEST_F(StateHandlerTest, ABrokenPartHoldsEachAnimationForItsTime) {
  const Name clips[] = {"fall_down", "lie", "fall_down_up"};
  actor.reactions.PartDeadActionTimes = {0, 4000};
  machine.CallStateWithAction(PartBreak, true, clips);
  Seconds(4.8);
  EXPECT_EQ(machine.GetCurAction(), "lie");
  EXPECT_FALSE(actor.limit.IsAllow("AiUpdate"));
  EXPECT_THAT(Clips(), ElementsAre("lie", "fall_down_up"));
  EXPECT_TRUE(actor.limit.IsAllow("AiUpdate"));
}

TEST_F(StateHandlerTest, AMonsterDropsOnceHoweverShortItsDeath) {
  const std::tuple<Name, DeadType, const char*, const char*> cases[] = {
      {"die", DeadType::Standing, "drop 10", "dead 10"},
      {"die", DeadType::None, "drop 10", "dead 3[01]"},
      {"vanish", DeadType::None, "drop [34]", "dead [34]"},
  };
  for (const auto& [clip, type, drop, end] : cases) {
    Actor& monster = SpawnActor(ObjKind::Monster);
    monster.reactions.m_DeadType = type;
    monster.GetEntity()->Info("vanish")->AddSpeed(0, 10);
    monster.GetActionComp().CallStateWithAction(Dead, true, {&clip, 1});
    Seconds(2);
    EXPECT_THAT(monster.notes,
                ElementsAre(testing::MatchesRegex(drop), testing::MatchesRegex(end)));
    EXPECT_FALSE(monster.GetBodyBlock());
  }
}

TEST_F(StateHandlerTest, ASkillPlaysEachLoopAsOftenAsItIsTold) {
  const int loops[] = {0, 1}, times[] = {0, 3};
  actor.skill = {{"hurt", "hurt_re"}, loops, times};  // of 10 frames each
  for (const int added : {0, 2}) {
    actor.CallState(Skill, true);
    machine.AddLoopTimes(2, added);
    const int start = actor.GetSceneFrame();
    EXPECT_THAT(Clips(), ElementsAre("hurt", "hurt_re"));
    EXPECT_NEAR(actor.GetSceneFrame() - start, 41 + added * 10, 2);
  }
}

TEST_F(StateHandlerTest, AnAttackChainsInItsRecoveryAndOnlyThenYieldsToACommand) {
  const Name clips[] = {"swing1", "swing2"};
  for (const Name clip : clips) AddCue(actor, clip, 150, "back");
  machine.CallStateWithAction(GroundA1, true, clips);
  actor.SetNextCmd("A"_n);
  Frames(7);
  EXPECT_EQ(machine.GetCurAction(), "swing2");
  Frames(5);
  EXPECT_EQ(actor.GetState(), GroundA2);
}

TEST_F(StateHandlerTest, AChargeThatIsNotHeldSkipsItsHold) {
  actor.CallState(Shadow);
  EXPECT_THAT(Clips(), ElementsAre("charge_start", "charge_end"));
}

TEST_F(StateHandlerTest, TheGrappleStatesWaitForTheLine) {
  actor.CallState(ThornThrow);
  for (const auto& [line, state] : {std::pair(THORN_STATE::Emitting, ThornThrow),
                                    {THORN_STATE::Moving, ThornPull},
                                    {THORN_STATE::End, Idle}}) {
    actor.thorn = line;
    if (line == THORN_STATE::Moving) actor.SetNextCmd("s6"_n);  // else it holds
    Seconds(2.5);
    EXPECT_EQ(actor.GetState(), state);
  }
  EXPECT_EQ(actor.thorn, THORN_STATE::None);
}

TEST_F(StateHandlerTest, OnlyAnEarlyParryIsAnswered) {
  const clsParryComp& parry = *actor.GetCompObj<clsParryComp>();
  for (const auto& [frame, next] : {std::pair(10, "格挡反击"), {11, "格挡结束"}}) {
    actor.CallState(Parry);
    Frames(frame);
    EXPECT_TRUE(parry.IsInParryState());
    actor.CallState(ParryRebound);
    EXPECT_THAT(States(), ElementsAre("格挡反弹", next));
    EXPECT_FALSE(parry.IsAttached());
  }
}

TEST_F(StateHandlerTest, AWeaponSwitchEndsWithTheOtherWeapon) {
  for (const Name next : {"远程"_n, "近战"_n}) {
    actor.CallState(ChangeWeapon);
    States();
    EXPECT_EQ(actor.GetWeaponType(), next);
    EXPECT_EQ(machine.GetActionTemplet(), next);
  }
}

TEST(AtkCameraTest, TheCameraFollowsOnlyAWideStepAcrossItsView) {
  const std::tuple<double, double, int> cases[] = {{49, Const::PI_2, 0},   {50, Const::PI_2, 5},
                                                   {350, -Const::PI_2, 9}, {900, Const::PI_2, 14},
                                                   {900, 1.7, 0},          {9000, 0.03, 0}};
  for (const auto& [moved, rad, steps] : cases) EXPECT_EQ(AtkCameraSteps(moved, rad), steps);
}

}  // namespace
