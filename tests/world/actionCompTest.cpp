#include "world/objectFixture.h"

namespace {

// The machine by itself, on tables of the test's own.
class MachineTables : public ObjectTest {
 protected:
  MachineTables() {
    Write("combat/action_cfg", R"(
      make once(action) = { Actions = { action } },
      ACTION_CFG = {
        通用 = {
          待机 = once("idle") + { IsLoop = true }, 死亡 = once("die"), 闪避 = once("rush"),
          跳跃上升 = once("up"), 空中A1 = once("air"),
          受击 = { Actions = { "left", "middle", "right" } },
        },
        BOSS = { 待机 = once("glower") + { IsLoop = true } },
      },
      CMD_CFG = {
        通用 = { 待机 = { rush = "闪避", jump = "跳跃上升" },
                 跳跃上升 = { jump = "跳跃上升", A = "跳跃上升" } },
        BOSS = { 待机 = { rush = "死亡" } },
      })");
    Write("state_limit", "StateLimit = { 眩晕 = { 死亡 = true } }");
    Write("status_action_limit", R"(
      AllStatus = {
        Tired = { Pri = 2, ActStatus = { "待机" }, Actions = { "yawn" } },
        Sick = { Pri = 1, ActStatus = { "待机" }, Actions = { "cough" } },
      },
      ActionLimit = { rush = { "Sick" }, 技能 = { "Sick" } })");
  }
};

class ActionCompTest : public MachineTables {
 protected:
  using enum ActState;

  static constexpr Vec3 kSpot{1000, 0, 1000};
  clsSceneObj& hero = EnterField();
  clsSceneObj& object = Spawn(kBody, kSpot);
  clsActionComp& machine = object.GetActionComp();
};

TEST_F(ActionCompTest, AnUnforcedCallKeepsToTheLimitsAndToDeath) {
  const struct {
    ActState from, to;
    bool isDead;
    DeadType deadType;
    bool enters;
  } cases[] = {
      {Stun, Rush, false, DeadType::None, false},     {Stun, Dead, false, DeadType::None, true},
      {Idle, Rush, true, DeadType::None, false},      {Idle, Dead, true, DeadType::None, true},
      {Idle, FlyUp, true, DeadType::Standing, false}, {Idle, FlyUp, true, DeadType::Launched, true},
  };
  for (const auto& [from, to, isDead, deadType, enters] : cases) {
    object.CallState(from, true);
    object.reactions.m_IsDead = isDead;
    object.reactions.m_DeadType = deadType;
    object.CallState(to);
    EXPECT_EQ(object.GetState(), enters ? to : from) << StateName(to).Text();
  }
}

TEST_F(ActionCompTest, EachCallbackIsCalledOnceEvenIfOneEntersAState) {
  Lines told;
  const auto tell = [&](const std::string& who) {
    return [&told, who](bool finished, ActState state) {
      told.push_back(who + (finished ? " done " : " left for ") + StateName(state).Str());
    };
  };
  object.CallState(Stun, true,
                   [&](bool, ActState) { object.CallState(Frozen, true, tell("inner")); });
  object.CallState(Idle, true, tell("outer"));
  Frames(3);
  EXPECT_THAT(told, ElementsAre("inner left for 待机", "outer done 待机"));
}

TEST_F(ActionCompTest, AQueuedStateComesBeforeACommandAndATempletBeforeTheCommonOne) {
  object.m_NextState = Stun;
  object.SetNextCmd("rush"_n);
  object.OnUpdate();
  EXPECT_EQ(object.GetState(), Stun);

  machine.ChangeActionTemplet("BOSS");
  object.CallState(Idle, true);
  EXPECT_EQ(machine.GetCurAction(), "glower"_n);
  EXPECT_EQ(machine.IsAvailableCmd("jump", true), JumpUp);
  object.OnUpdate();
  EXPECT_EQ(object.GetState(), Dead);
}

TEST_F(ActionCompTest, ThereAreTwoJumpsAndOneAttackInTheAir) {
  EXPECT_TRUE(machine.CallCmd("jump"));
  object.SetPosition(kSpot + Vec3{0, 100, 0}, false);
  EXPECT_TRUE(machine.IsAvailableCmd("A", true));
  EXPECT_TRUE(machine.CallCmd("A"));
  EXPECT_EQ(machine.GetCurAction(), "sw_jump_up2"_n);
  EXPECT_FALSE(machine.CallCmd("jump"));
  object.motion.JumpSeq = 0;
  EXPECT_FALSE(machine.CallCmd("A"));
}

TEST_F(ActionCompTest, AStatusForbidsAndReplacesWhileItIsOn) {
  EXPECT_FALSE(object.limit.On("Unlisted"));
  object.limit.On("Sick");
  object.limit.On("Tired");
  EXPECT_EQ(machine.GetCurAction(), "cough"_n);
  EXPECT_FALSE(machine.CallCmd("rush") || object.limit.GetSkillEnable());
  object.limit.Off("Sick");
  EXPECT_EQ(machine.GetCurAction(), "yawn"_n);
  object.limit.ClearStatus();
  EXPECT_EQ(machine.GetCurAction(), "idle"_n);
  EXPECT_TRUE(machine.CallCmd("rush"));
}

TEST_F(ActionCompTest, DodgesAndHitsAreChosenByTheirDirection) {
  const std::pair<double, Name> dodges[] = {
      {180, "rush01"}, {224, "rush01"}, {270, "rush04"}, {0, "rush02"}, {90, "rush03"}};
  for (const auto& [degrees, action] : dodges) {
    object.motion.Direction = math::Radians(degrees);
    object.CallState(Rush, true);
    EXPECT_EQ(machine.GetCurAction(), action) << degrees;
  }

  object.reactions.m_CurHitInfo = Blow{.AtkDir = 3, .attackerYaw = 1};
  object.CallState(Hit, true);
  EXPECT_EQ(machine.GetCurAction(), "right"_n);
  EXPECT_DOUBLE_EQ(object.GetRotationY(), 1 + Const::PI);
  object.reactions.m_CurHitInfo->AtkDir = 0;
  object.CallState(Hit, true);
  EXPECT_EQ(machine.GetCurAction(), "left"_n);
}

TEST_F(ActionCompTest, GivenAnimationsArePlayedAsOftenAsTheirCountsSay) {
  const Name actions[] = {"a", "b"};
  const int counts[] = {2};
  machine.CallStateWithAction(Stun, false, actions, counts);
  std::string played = machine.GetCurAction().Str();
  while (machine.PlayNextAction()) played += machine.GetCurAction().Text();
  EXPECT_EQ(played, "aab");
}

TEST_F(ActionCompTest, AHitStopFreezesTheModelForItsFrames) {
  object.reactions.m_HitStop = object.GetSceneFrame() + 5;
  Frames(2);
  const double time = object.GetEntity()->GetTime();
  Frames(2);
  EXPECT_EQ(object.GetEntity()->GetTime(), time);
  Frames(3);
  EXPECT_GT(object.GetEntity()->GetTime(), time);
}

TEST_F(ActionCompTest, AJointSkillPutsCasterAndPartnerBeforeTheTarget) {
  struct Caster : clsSceneObj {
    std::optional<SkillActions> GetStateSkillActions() override { return cast; }
    void JoinFetterSkill(int SkillId) override { joined = SkillId; }
    SkillActions cast{{"call", "strike"}};
    int joined = 0;
  };
  Caster &caster = Spawn<Caster>(kBody, {1000, 0, 2000}), &partner = Spawn<Caster>(kBody, kStart);
  caster.cast.Fetter = {.Target = &object,
                        .PartnerObj = &partner,
                        .FetterPartnerId = 5,
                        .FetterSkillPos = Vec2{90, 200}};
  caster.CallState(Skill, true);
  EXPECT_EQ(partner.joined, 0) << "not before the first animation has ended";
  ASSERT_TRUE(FramesUntil([&] { return partner.joined == 5; }));
  EXPECT_THAT(caster.GetPosition(), IsAt(Vec3{1000, 0, 1100}));
  EXPECT_THAT(partner.GetPosition(), IsAt(Vec3{800, 0, 1100}));
}

TEST_F(ActionCompTest, WhoIsIdleInTheAirFalls) {
  object.SetPosition(kSpot + Vec3{0, 300, 0}, false);
  ASSERT_TRUE(FramesUntil([&] { return !object.IsInAir(); }, 20));
  EXPECT_EQ(object.GetPosition(), kSpot);
}

}  // namespace
