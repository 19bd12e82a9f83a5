#include "base/timeMgr.h"
#include "combat/skill/skillFixture.h"
#include "world/worldFixture.h"

namespace {

// A skill each of whose phases tells that it has run.
std::string Telling(const std::string& name, int CDPos = 1) {
  std::string fields = "CDPos = " + std::to_string(CDPos) + ",";
  for (const auto& [phase, word] : {std::pair{"CDEffect", " cools"},
                                    {"ComsumeEffect", " pays"},
                                    {"AttackSkillEffect", " starts"},
                                    {"SkillEndEffect", " ends"}}) {
    fields += phase + (" = do 发布事件('Step', '" + name + word + "') end,");
  }
  return fields;
}

std::string ChainStep(int next, const std::string& more = {}) {
  return "ComboSkillInfo = { start = 990001, next = " + std::to_string(next) + ", " + more + "},";
}

}  // namespace

using CastingTest = SkillTest;

TEST_F(CastingTest, TheOldCastEndsBeforeTheNewOneCoolsPaysAndStarts) {
  BeginWith({Telling("a", 2), Telling("b") + "InterruptSkill = { 990001 },"});
  Press(BaseSkill);
  EXPECT_THAT(Steps(), ElementsAre("a pays", "a starts"));
  Press(FirstSkill);
  EXPECT_THAT(Steps(), ElementsAre("a cools", "a ends", "b cools", "b pays", "b starts"));
  EXPECT_TRUE(Hero().casting.m_IsLastSkillCut);
  AwaitEnd();
  EXPECT_THAT(Steps(), ElementsAre("b ends"));
  EXPECT_FALSE(Hero().casting.m_IsLastSkillCut);
}

TEST_F(CastingTest, ACastIsRefusedOrPutOff) {
  BeginWith({"NotInterruptSkill = { 990002 },", "InterruptSkill = { 990001 },",
             "CastCondition = when Attacker.Op > 0 and nil,"});
  EXPECT_EQ(Press(ThirdSkill), Result::Refused);
  EXPECT_EQ(Press(SecondSkill), Result::NotNow);

  Press(BaseSkill);
  EXPECT_EQ(Press(FinalSkill), Result::NotNow);
  AwaitRecovery();
  EXPECT_EQ(Press(FirstSkill), Result::NotNow);
  Hero().SetOp(1);
  EXPECT_EQ(Press(SecondSkill), Result::Cast) << "only false itself refuses";

  Hero().CallState(ActState::Stun, true);
  EXPECT_EQ(Press(BaseSkill), Result::NotNow);
  Hero().SetHp(0);
  EXPECT_EQ(Press(BaseSkill), Result::Refused);
}

TEST_F(CastingTest, AQueuedPressIsCastInTheRecoveryAndAFollowUpAtTheEnd) {
  BeginWith({"", "AttackSkillEffect = do 施放技能(990003) end,"});
  Press(BaseSkill);
  Hero().casting.m_NextSkill = FirstSkill;
  AwaitRecovery();
  Frames(2);
  EXPECT_EQ(CastLast(), 990002);
  AwaitRecovery();
  EXPECT_EQ(CastLast(), 990002);
  AwaitEnd();
  EXPECT_EQ(CastLast(), 990003);

  Press(FirstSkill);
  CombatMgr::InterruptCurSkill(Hero());
  Seconds(2);
  EXPECT_EQ(CastLast(), 990002);
}

TEST_F(CastingTest, AChainCoolsDownOnceWhenItBreaksOffAndGivesItsIconBack) {
  BeginWith({Telling("a", 2) + ChainStep(990005, "changeicon = 'more'") + "SkillBtnIcon = 'own',",
             "", "", "", Telling("b", 2) + ChainStep(990006), ChainStep(0)});
  Press(BaseSkill);
  AwaitRecovery();
  Press(BaseSkill);
  EXPECT_THAT(buttons.Shown(), ElementsAre("icon BaseSkillBtn more"));
  AwaitEnd();
  EXPECT_THAT(Steps(), ElementsAre("a pays", "a starts", "a ends", "b pays", "b starts", "b cools",
                                   "b ends"));
  EXPECT_THAT(buttons.Shown(), ElementsAre("icon BaseSkillBtn own"));
  EXPECT_EQ(CombatMgr::GetTheRightSkill(Hero(), BaseSkill)->SkillId, 990001);
}

TEST_F(CastingTest, AChainWithoutLimitWaitsUntilItsWindowCloses) {
  const std::string window = "CDPos = 1, CDEffect = do 进入冷却(3, 10, nil, 2, 3) end,";
  BeginWith({window + ChainStep(990005, "nolimit = true"), "", "", "",
             window + ChainStep(990006, "nolimit = true"), ChainStep(0)});
  for (const int step : {990001, 990005}) {
    Press(BaseSkill);
    EXPECT_EQ(CastLast(), step);
    AwaitEnd();
  }
  Seconds(3);
  EXPECT_EQ(Press(BaseSkill), Result::NotNow);
  Seconds(6);
  Press(BaseSkill);
  EXPECT_EQ(CastLast(), 990001);
}

TEST_F(CastingTest, ASkillMayBreakAChainWithoutLimit) {
  BeginWith({ChainStep(990005, "nolimit = true, changeicon = 'more'") + "SkillBtnIcon = 'own',",
             "AttackSkillEffect = do 中断连击(990001) end,", "", "", ChainStep(0)});
  Press(BaseSkill);
  AwaitEnd();
  EXPECT_THAT(buttons.Shown(), ElementsAre("icon BaseSkillBtn more"));
  Press(FirstSkill);
  AwaitEnd();
  EXPECT_THAT(buttons.Shown(), ElementsAre("icon BaseSkillBtn own"));
  Press(BaseSkill);
  EXPECT_EQ(CastLast(), 990001);
}

TEST_F(CastingTest, WithAPartnerOrFromAnExtraButtonNothingCoolsDown) {
  BeginWith({Telling("a") + "FetterSkillAct = { 'joint' }, FetterSkillDist = 200,",
             "CDPos = 1, CDEffect = do 进入冷却(1, 9) end,"});
  clsMonster& target = SpawnDummy({0, 600});
  const FetterSkillInfo partner{.Target = &target};
  EXPECT_EQ(CombatMgr::CastSkill(Hero(), BaseSkill, &partner), Result::Cast);
  EXPECT_EQ(Hero().GetActionComp().GetCurAction(), Name("joint"));
  EXPECT_THAT(Hero().GetPosition(), IsAt(target.GetPosition() - Vec3{0, 0, 200}));
  AwaitEnd();
  EXPECT_THAT(Steps(), ElementsAre("a starts", "a ends"));
  EXPECT_FALSE(Hero().m_IsFetterSkill);

  EXPECT_EQ(CombatMgr::CastExtraSkill(Hero(), 990002), Result::Cast);
  EXPECT_FALSE(CoolDowns().IsInCoolDown(990002));
}

TEST_F(CastingTest, AChargeEndsByTheTimeThatItsButtonWasHeld) {
  BeginWith({R"(AttackSkillEffect = do
      蓄力攻击("BaseSkill", { { 0, "playpose", { "weak", { 925, "never" } } }, { 800, "castskill", 990003 } })
      发布事件("Step", 是否蓄力中())
    end,)"});
  const auto charge = [&](std::optional<SkillSlot> held) {
    AwaitEnd();
    buttons.held = held;
    Press(BaseSkill);
    Frames(2);
  };
  const auto pose = [] { return Hero().GetEntity()->GetClip().Str(); };

  charge(BaseSkill);
  EXPECT_EQ(pose(), "swing");
  buttons.release(500);
  EXPECT_EQ(pose(), "weak");

  charge(BaseSkill);
  buttons.release(900);
  EXPECT_EQ(CastLast(), 990003);
  buttons.release(500);
  EXPECT_EQ(pose(), "swing") << "that charge is over";

  charge({});
  EXPECT_EQ(pose(), "weak");
  EXPECT_THAT(Steps(), ElementsAre("true", "true", "false"));
}

TEST_F(CastingTest, AWindUpActsOnlyWhileItsCastLasts) {
  BeginWith({"AttackSkillEffect = do 前摇技能效果(500, 990003, { Gift = 7 }) end,",
             "InterruptSkill = { 990001 },",
             "AttackSkillEffect = do 发布事件('Step', 是否前摇结束() and 读取当前技能变量('Gift')) "
             "end,"});
  Press(BaseSkill);
  Seconds(0.4);
  EXPECT_THAT(Steps(), IsEmpty());
  AwaitEnd();
  EXPECT_THAT(Steps(), ElementsAre("7"));

  Press(BaseSkill);
  Press(FirstSkill);
  AwaitEnd();
  clsMonster& caster = SpawnDummy();
  CombatMgr::AiCastSkill(caster, SkillInfo::kTable.At(kSkill), 0, 0);
  Cur3DScene()->GetFighterMap().Destroy(caster);
  Seconds(1);
  EXPECT_THAT(Steps(), IsEmpty());
}

TEST_F(CastingTest, ALoopingAnimationGoesOnForItsAddedRoundsAndNothingCutsIt) {
  BeginWith({R"(ActionQueue = { "swing", "whirl" }, IsLoop = { 0, 1 }, LoopTimes = { 0, 2 },
                AttackSkillEffect = do 增加循环次数(2, 1); 增加循环次数(2, 3) end,
                SkillEndEffect = do 发布事件("Step", "end") end,)"});
  Press(BaseSkill);
  const auto isInRound = [](int round) {
    const HitInfo asked =
        Run("伤害参数('固定伤害', 获取动作索引() * 10 + 获取循环次数())", Hero(), Hero());
    return asked.BaseAttackDamage == 20 + round;
  };
  EXPECT_TRUE(FramesUntil([&] { return isInRound(5); }));
  AwaitRecovery();
  EXPECT_EQ(Press(FirstSkill), Result::NotNow);
  EXPECT_TRUE(FramesUntil([&] { return isInRound(6); }));
  Frames();  // that round is not played
  EXPECT_THAT(Steps(), ElementsAre("end"));
}

TEST_F(CastingTest, InAFrameAHitRunsToItsEndBeforeTimedSkillsAndMissiles) {
  Write("missile_cfg/test", R"(use "setting/shared/missileKinds"
    MissileCfg = { [990001] = bolt(72012, 0, 2000, 200) + { ThroughType = 2, SpecialFuncIds = { 901 } } },
    SpecialFuncCfg = { [901] = special("多段命中", { 1, 99 }) })");
  BeginWith({R"(AttackSkillEffect = do
                  击中敌人时触发(Attacker, 990002); 自动触发技能(Attacker, 990003, 0, 1); 创建子弹(990001, 990004, 150)
                end,
                TargetFilter = do 发布事件("Step", "filter") end,
                HitSkillEffect = do 发布事件("Step", "hit"); 扣除生命(1) end,)",
             R"(AttackSkillEffect = do if 是否箭矢ID(0) then 发布事件("Step", "trigger") end end,)",
             R"(AttackSkillEffect = do 发布事件("Step", "timed") end,)",
             R"(HitSkillEffect = do 发布事件("Step", "missile") end,)"});
  clsMonster& target = SpawnDummy();
  target.AddEvent("test", {"OBJ_HP_CHANGE", "Hp"}, [](const Raised& event) {
    UserMgr().DispatchEvent("Step", {Table::List({event.name})});
  });
  Press(BaseSkill);
  ASSERT_TRUE(FramesUntil([&] {
    if (target.GetHp() < target.GetMaxHp()) return true;
    Steps();
    return false;
  }));
  EXPECT_THAT(Steps(),
              ElementsAre("filter", "trigger", "hit", "OBJ_HP_CHANGE", "Hp", "timed", "missile"));
}

TEST_F(CastingTest, CasterOrTargetMayGoAtAnyPointOfACast) {
  BeginWith({R"(AttackSkillEffect = do
                  前摇技能效果(100, 990002); 发布事件("Step", "late", 6); 加buff(Attacker, 907, nil, 0.2)
                  蓄力攻击("FirstSkill", { { 0, "gotoframe", 2 } }); 自动触发技能(Attacker, 990002, 2, 150)
                end,
                TargetFilter = do 记录固定目标(); 返回固定目标() end,
                HitSkillEffect = do
                  减生命(); 硬直(5); 前摇技能效果(100, 990002)
                  发射子弹(1002, 0, 0, 100, 0, false, 4, 0, true, Hitter, nil, false, true, true)
                end,
                SkillEndEffect = do 创建子弹(1002, 990002, 100, true, 3) end,)",
             "AttackSkillEffect = do 虫洞(1002, 360, 900, 2, 30, 200, 300, 50, 90, 5) end,"});
  for (const bool casterGoes : {true, false}) {
    for (int frames = 0; frames < 36; frames += 3) {
      clsMonster &caster = SpawnDummy({1200, 0}), &target = SpawnDummy({1200, 100});
      const Value uids[] = {caster.GetUid(), target.GetUid()};
      target.SetCamp(Hero().GetCamp());
      caster.turning.FaceTo(target, true);
      CombatMgr::AiCastSkill(caster, SkillInfo::kTable.At(kSkill), 0, 0);
      Frames(frames);
      if (frames > 30) {
        EXPECT_LT(target.GetHp(), target.GetMaxHp());
      }
      CurBattle()->GetFighterMap().DestroyByUid(uids[casterGoes ? 0 : 1]);
      Steps();
      Frames(50);
      if (casterGoes) {
        EXPECT_THAT(Steps(), IsEmpty());
      }
      CurBattle()->GetFighterMap().DestroyByUid(uids[casterGoes ? 1 : 0]);
      Frames();
      EXPECT_EQ(CurBattle()->GetBulletMap().Count(), 0u);
    }
  }
}

TEST_F(CastingTest, WhoDiesOfTheEndOfOneSkillDoesNotCastTheNext) {
  BeginWith(
      {"SkillEndEffect = do 扣除生命(999999999) end,",
       "InterruptSkill = { 990001 }, AttackSkillEffect = do 发布事件('Step', 'starts') end,"});
  Press(BaseSkill);
  Press(FirstSkill);
  EXPECT_EQ(Hero().GetState(), ActState::Dead);
  EXPECT_THAT(Steps(), IsEmpty());
}

TEST_F(CastingTest, APhaseThatFailsIsReportedAndTheCastGoesOn) {
  BeginWith({R"(ComsumeEffect = do 触发技能效果(990001, "技能开始效果") end,
                AttackSkillEffect = do 触发技能效果(990001, "技能开始效果") end,
                SkillEndEffect = do 发布事件("Step", "ends") end,)"});
  Press(BaseSkill);
  AwaitEnd();
  EXPECT_THAT(Steps(), ElementsAre("ends"));
  EXPECT_THAT(std::exchange(errors, {}), Not(IsEmpty()));
}

// The hero, and a monster that another client runs.
class OnlineCastingTest : public WorldTest {
 protected:
  OnlineCastingTest() {
    Write("skill_info/test", R"(SkillData = { [990001] = {
      ActionQueue = { "swing" },
      AttackSkillEffect = do 设置变量("ran", 1) end,
      HitSkillEffect = do 设置变量("hit", 1) end,
    } })");
    hero = AsFighter(&EnterField());
    monster = &Spawn<clsMonster>(20013, kStart, {{"Id", 1}});
    Sent();
  }

  clsBaseFighter *hero, *monster;
};

TEST_F(OnlineCastingTest, TheOwnerAnnouncesACastAndOthersOnlyPlayIt) {
  hero->SetRotationY(Const::PI);
  CombatMgr::CastExtraSkill(*hero, 990001);
  EXPECT_THAT(Sent(), Contains("s_cast_skill " + hero->GetUid().ToText() +
                               " 990001 2048000 1280000 0 2 0 0"));
  EXPECT_TRUE(hero->casting.m_CurSkillValueCache["ran"]);

  CombatMgr::ServerCastSkill(*monster, 990001, 2000, 1500, 1);
  EXPECT_EQ(monster->GetState(), ActState::Skill);
  EXPECT_THAT(monster->GetPosition(), IsAt(Vec3{2000, 0, 1500}));
  EXPECT_FALSE(monster->casting.m_CurSkillValueCache["ran"]);
  EXPECT_THAT(Sent(), Not(Contains(testing::StartsWith("s_cast_skill"))));

  CombatMgr::HitSomeOne(*monster, *hero, 990001);
  EXPECT_TRUE(monster->casting.m_CurSkillValueCache["hit"]);
}

TEST_F(OnlineCastingTest, TheServerHearsOfEachCoolDown) {
  hero->OverrideVar("Cd", 0.2);
  const std::string now = Value(std::round(TimeMgr().GetTime() * 1000)).ToText();
  clsCoolDownComp& coolDowns = *hero->GetCompObj<clsCoolDownComp>();
  coolDowns.SkillCoolDown(1, {CoolDownType::NORMAL_CD, 10}, "FirstSkillBtn");
  coolDowns.SkillCoolDown(2, {CoolDownType::CHARGE_CD, 10, 3}, "Btn");
  coolDowns.SkillCoolDown(3, {CoolDownType::LIMIT_CD, 10, 0, 2, 1.5}, "Btn");
  EXPECT_THAT(Sent(), ElementsAre("s_sync_cool_down_info 1 1 " + now + " 80 FirstSkillBtn 0 0",
                                  "s_sync_cool_down_info 2 2 " + now + " 80 Btn 2 3",
                                  "s_sync_cool_down_info 3 3 " + now + " 80 Btn 2 1500"));
}
