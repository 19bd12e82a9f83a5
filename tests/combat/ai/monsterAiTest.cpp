#include "base/combatConst.h"
#include "combat/ai/aiFixture.h"
#include "combat/buff/buffMgr.h"
#include "combat/skill/combatMgr.h"
#include "combat/skill/funcs/reactionFuncs.h"
#include "core/math.h"
#include "core/text.h"
#include "record/mercenaryData.h"
#include "record/userMgr.h"

using MonsterAiTest = AiTest;
using Phase = AiAttack::Phase;
using testing::ElementsAre;

TEST_F(MonsterAiTest, AMonsterNoticesApproachesFacesAndPlaysItsRotation) {
  clsPlayer& hero = Begin();
  clsMonster& monster = Spawn(kMelee, {0, 1500});
  Frames(60);
  EXPECT_EQ(AiOf(monster).GetStatus(), AiStatus::Patrol);

  Put(monster, {600, 500});
  monster.CancelMoveTo();
  ASSERT_TRUE(FramesUntil([&] { return monster.IsEnterFighting(); }, 30));
  ASSERT_TRUE(Reaches(monster, AiStatus::Fight, 35));
  ASSERT_TRUE(Reaches(monster, Phase::Using));
  EXPECT_LE(Apart(monster, hero), 300 + hero.GetRadius());
  EXPECT_TRUE(Ask(monster, "正在播放动作(\"atk01\")"));
  const Vec3 here = monster.GetPosition();
  EXPECT_LT(std::abs(math::RelativeAngle(here, monster.GetRotationY(), hero.GetPosition())), 2);
  EXPECT_THAT(NextSkills(monster, 6), ElementsAre(160, 161, 163, 161, 164, 160));
}

TEST_F(MonsterAiTest, EachMonsterOfTheFirstStageHurtsTheHeroWithEachSkill) {
  clsPlayer& hero = Begin();
  Give(hero, {{"DodgeRate", 0}});
  const Vec3 middle = hero.GetPosition();
  for (const int id : {kMelee, kDuellist, kBrute}) {
    clsMonster& monster = Spawn(id, {0, 600});
    monster.SetHp(1);
    for (int use = 0; use < 5; ++use) {
      const double before = hero.GetHp();
      const std::vector<int> used = NextSkills(monster, 1);
      ASSERT_EQ(used.size(), 1u) << id;
      EXPECT_LT(hero.GetHp(), before) << used[0];
    }
    monster.DoDead();
    hero.SetPosition(middle);
  }
}

TEST_F(MonsterAiTest, EachMindAttacksWhenItShould) {
  enum Attacks { OnSight, WhenHit, Never };
  const std::pair<std::string, Attacks> minds[] = {
      {"远程小怪AI", OnSight},   {"门卫AI", OnSight},
      {"通用BOSSAI", OnSight},   {"移动机关AI", OnSight},
      {"马桶机关AI", OnSight},   {"影子模式一AI", OnSight},
      {"播报怪物AI", OnSight},   {"恶魔军团小怪AI", OnSight},
      {"竞技场佣兵AI", OnSight}, {"竞技场远程佣兵AI", OnSight},
      {"被动怪物AI", WhenHit},   {"站立式AI", WhenHit},
      {"游走AI", Never},         {"任务巡逻AI", Never},
      {"塔防行走播报AI", Never}, {"SBAI", Never}};
  int id = kOwn;
  for (const auto& [mind, attacks] : minds) {
    Insert("monster_cfg", "怪物表 = {",
           text::Format(R"([%d] = monster("own", 20013) + fights(1085, "%s"),)", {++id, mind}));
  }
  Begin();

  id = kOwn;
  for (const auto& [mind, attacks] : minds) {
    clsMonster& monster = Spawn(++id, {0, 500});
    const bool onSight = Reaches(monster, Phase::Using, 150);
    monster.hits.MarkHit();
    monster.CallState(ActState::Hit, true);
    EXPECT_EQ(onSight                               ? OnSight
              : Reaches(monster, Phase::Using, 200) ? WhenHit
                                                    : Never,
              attacks)
        << mind;
    monster.DoDead();
  }
}

TEST_F(MonsterAiTest, ALeapWithAWarningBringsItWithinReach) {
  Define("GuardDistance = 2000, WarningEffect = 10118", "inOrder({ 900 })",
         R"([900] = strike("atk01", 500, 500, from = 300) + { JumpRange = { 300, 900 } })");
  clsPlayer& hero = Begin();
  const auto isWarned = [] {
    return std::ranges::any_of(host().world.Current()->Children(), [](SceneNode* node) {
      const auto* const effect = dynamic_cast<const AnimNode*>(node);
      return effect && effect->GetClip() == "danger_ring"_n;
    });
  };
  struct Case {
    const char* what;
    double distance;
    bool leaps, isCut = false;
  };
  const Case cases[] = {{"too far", 1000, true}, {"much too far", 1800, true},
                        {"too near", 150, true}, {"near enough", 400, false},
                        {"no room", 560, false}, {"interrupted", 1000, true, true}};
  for (const Case& each : cases) {
    clsMonster& monster = Spawn(kOwn, {0, each.distance});
    const bool leaps =
        FramesUntil([&] { return AiOf(monster).attack.GetPhase() >= Phase::Leap; }) &&
        AiOf(monster).attack.GetPhase() == Phase::Leap;
    EXPECT_EQ(leaps, each.leaps) << each.what;
    EXPECT_EQ(isWarned(), each.leaps) << each.what;
    if (each.isCut) {
      ASSERT_TRUE(FramesUntil([&] { return monster.GetState() == ActState::LeapForthDown; }));
      monster.CallState(ActState::Hit, true);
    }
    ASSERT_TRUE(Reaches(monster, Phase::Using)) << each.what;
    EXPECT_FALSE(isWarned()) << each.what;
    EXPECT_EQ(monster.GetPosition().y, 0) << each.what;
    if (!each.isCut) EXPECT_LE(Apart(monster, hero), 500 + hero.GetRadius()) << each.what;
    monster.DoDead();
  }
}

TEST_F(MonsterAiTest, ItsGroupJoinsInHoweverFarAndOthersDoNot) {
  clsPlayer& hero = Begin();
  clsMonster& far = Spawn(kMelee, {1800, 1800});
  clsMonster& stranger = Spawn(kMelee, {-1800, 1800});
  far.SetGroupId(7);
  stranger.SetGroupId(8);
  Spawn(kMelee, {0, 500}).SetGroupId(7);

  ASSERT_TRUE(Reaches(far, AiStatus::Fight));
  EXPECT_EQ(AiOf(far).threat.GetCommonTarget(), &hero);
  EXPECT_EQ(AiOf(stranger).GetStatus(), AiStatus::Patrol);
}

TEST_F(MonsterAiTest, ItGivesUpAndGoesHome) {
  Define("MissingDistance = 1200");
  clsPlayer& hero = Begin();
  clsMonster& monster = Spawn(kOwn, {0, 800});
  ASSERT_TRUE(Reaches(monster, Phase::Using));

  hero.SetPosition({300, 0, 300});
  ASSERT_TRUE(Reaches(monster, AiStatus::Patrol));
  EXPECT_TRUE(FramesUntil(
      [&] { return GroundDistance(monster.GetPosition(), monster.GetBornPos()) < 100; }));
  EXPECT_EQ(AiOf(monster).threat.GetTarget(), nullptr);
}

TEST_F(MonsterAiTest, APatrolVisitsItsPointsAndItsCentreAndRestsAtEach) {
  WriteMap(R"(AreaInfo = { [1] = { OnCall = true } }, MonsterInfo = {
    [5] = { AreaId = 1, Id = 1, AreaX = 500, AreaY = 3500, DullTime = 1000,
            PointX1 = 800, PointY1 = 3500, PointX2 = 800, PointY2 = 3200 } })");
  Begin();
  simulation().AddMonsterByAreaId(1);
  ASSERT_TRUE(FramesUntil([] { return !ObjsOf(ObjKind::Monster).empty(); }));
  const clsMonster& guard = *AsMonster(AsFighter(ObjsOf(ObjKind::Monster)[0]));

  for (const Vec3& stop : {Vec3{800, 0, 3500}, {800, 0, 3200}, {500, 0, 3500}, {800, 0, 3500}}) {
    ASSERT_TRUE(FramesUntil([&] { return static_cast<bool>(Ask(guard, "正在呆滞()")); }));
    Frames(25);
    EXPECT_LT(GroundDistance(guard.GetPosition(), stop), 30);
    ASSERT_TRUE(FramesUntil([&] { return static_cast<bool>(Ask(guard, "正在按路点巡逻()")); }, 30));
  }
}

TEST_F(MonsterAiTest, AMarcherTakesTheGuidePointsBySmallestNumberThenNearest) {
  Define(R"(AiName = "塔防奔跑AI")");
  WriteMap(R"(TriggerInfo = {
    [1] = { GuideId = 2, AreaX = 2048, AreaY = 3100 },
    [2] = { GuideId = 1, AreaX = 2900, AreaY = 3000 },
    [3] = { GuideId = 1, AreaX = 2400, AreaY = 3000 } })");
  Begin();
  clsMonster& marcher = Spawn(kOwn, {0, 950});
  Frames(400);
  EXPECT_THAT(AiOf(marcher).memory.reachedGuides, ElementsAre(3, 2, 1));
  Order(marcher, "移动到路点(nil, \"战斗\")");
  EXPECT_EQ(AiOf(marcher).GetStatus(), AiStatus::Fight);
}

class ArcherTest : public AiTest, public testing::WithParamInterface<int> {};
INSTANTIATE_TEST_SUITE_P(BothWaysBack, ArcherTest, testing::Values(1, 2));

TEST_P(ArcherTest, AnArcherMakesRoomBeforeItShootsButNotAgainAtOnce) {
  Define(R"(AiName = "远程怪物AI", MinAtkDistance = 500, BackCD = 60000, BackType = )" +
             std::to_string(GetParam()),
         "inOrder({ 901 })", R"([901] = strike("skill01", 1000, 600))");
  clsPlayer& hero = Begin();
  clsMonster& archer = Spawn(kOwn, {0, 0});
  ASSERT_TRUE(Reaches(archer, Phase::StepBack));
  const double before = Apart(archer, hero);
  ASSERT_TRUE(Reaches(archer, Phase::Using));
  EXPECT_NEAR(Apart(archer, hero), GetParam() == 1 ? 500 : before + 600, 40);

  ASSERT_TRUE(Reaches(archer, Phase::Idle));
  Put(archer, {0, 200});
  AiOf(archer).attack.GotoAttack(*AiOf(archer).skills.GetSkillById(901));
  EXPECT_GT(AiOf(archer).attack.GetPhase(), Phase::StepBack);
}

TEST_F(MonsterAiTest, ABurrowerComesUnderTheGroundAndRisesToStrike) {
  Define(R"(AiName = "遁地怪物AI")");
  Begin();
  clsMonster& worm = Spawn(kOwn, {0, 850});
  ASSERT_TRUE(FramesUntil([&] { return worm.burrow.IsDunLandState() && worm.IsWalking(); }));
  EXPECT_DOUBLE_EQ(worm.GetPosition().y, -300);
  ASSERT_TRUE(Reaches(worm, Phase::Using));
  EXPECT_DOUBLE_EQ(worm.GetPosition().y, 0);
  EXPECT_TRUE(FramesUntil([&] { return worm.burrow.IsDunLandState(); }));
}

TEST_F(MonsterAiTest, APreActionBurrowsUntilTheSkillBegins) {
  Define(
      "", "inOrder({ 901 })",
      R"([901] = strike("atk01", 1000) + { PreAction = "skill01_down", VerticalOffset = -150 })");
  Begin();
  clsMonster& worm = Spawn(kOwn, {0, 850});
  ASSERT_TRUE(Reaches(worm, Phase::PreAction));
  ASSERT_TRUE(Reaches(worm, Phase::Approach));
  Frames(5);
  EXPECT_DOUBLE_EQ(worm.GetPosition().y, -150);
  ASSERT_TRUE(Reaches(worm, Phase::Using));
  EXPECT_DOUBLE_EQ(worm.GetPosition().y, 0);
}

TEST_F(MonsterAiTest, ABossRoarsOnceAndChangesItsSkillsWhenItIsLow) {
  Define(
      R"(AiName = "蛮王AI", ActionTemplet = "BOSS")",
      R"(inOrder({ 160 }) + { Judgement = { { Cond = when 当前状态() == "活化", SkillGroup = 1202 } } })");
  Begin();
  clsMonster& boss = Spawn(kOwn, {0, 500});
  EXPECT_THAT(NextSkills(boss, 1), ElementsAre(160));

  boss.SetHp(boss.GetMaxHp() * 0.2);
  const auto roars = [&] { return boss.GetActionComp().GetCurAction() == "angry"_n; };
  ASSERT_TRUE(Reaches(boss, AiStatus::Enraged));
  EXPECT_TRUE(FramesUntil(roars, 20));
  EXPECT_THAT(NextSkills(boss, 2), ElementsAre(304, 306));
  AiOf(boss).Run(AiStatus::Enraged);
  EXPECT_FALSE(FramesUntil(roars, 40));
}

TEST_F(MonsterAiTest, ABossFleesOnceToItsNearestEscapeAreaAndComesBack) {
  Define(R"(AiName = "立回AI", ActionTemplet = "BOSS")");
  WriteMap(R"(EscapeInfo = { { AreaId = 1, AreaX = 300, AreaY = 300, AreaRadius = 50 },
                             { AreaId = 2, AreaX = 2048, AreaY = 3400, AreaRadius = 50 } })");
  Begin();
  clsMonster& boss = Spawn(kOwn, {0, 500});
  boss.SetHp(1);
  ASSERT_TRUE(Reaches(boss, AiStatus::Flee));
  ASSERT_TRUE(Reaches(boss, AiStatus::Prey, 300));
  EXPECT_LT(GroundDistance(boss.GetPosition(), {2048, 0, 3400}), 100);
  ASSERT_TRUE(Reaches(boss, AiStatus::Fight));
  EXPECT_FALSE(Reaches(boss, AiStatus::Flee, 60));
}

TEST_F(MonsterAiTest, OnlyASkillThatRunsToItsEndPausesAndCallsBack) {
  Define("", "inOrder({ 901 })", R"([901] = strike("atk02", 0) + { PostTime = 2000,
    StartCallback = do 状态持续帧数更新(true) end, EndCallback = do 状态持续帧数更新() end })");
  Begin();
  clsMonster& monster = Spawn(kOwn);
  ASSERT_TRUE(Reaches(monster, Phase::Using));
  monster.CallState(ActState::Idle, true);
  EXPECT_EQ(AiOf(monster).GetCurSkill(), nullptr);
  EXPECT_EQ(Ask(monster, "not 是否在后摇中() and 状态持续帧数()"), Value(1));

  EXPECT_THAT(NextSkills(monster, 1), ElementsAre(901));
  EXPECT_EQ(Ask(monster, "是否在后摇中() and 状态持续帧数()"), Value(2));
  EXPECT_FALSE(Reaches(monster, Phase::Using, 58));
}

TEST_F(MonsterAiTest, AnUltimateThatIsCutShortStillTellsOfItsEnd) {
  Define("", "inOrder({ 901 })", R"([901] = strike("atk02", 9000) + { EndsAlways = true,
    Condition = when 怒气达到(50), StartCallback = do 发出事件("FinalSkillStar") end,
    EndCallback = do 发出事件("FinalSkillEnd") end })");
  Begin();
  Lines heard;
  for (const Name event : {"FinalSkillStar", "FinalSkillEnd"}) {
    UserMgr().AddEvent(event, {event}, [&, event](const Raised&) { heard.push_back(event.Str()); });
  }
  clsMonster& monster = Spawn(kOwn);
  ASSERT_TRUE(Reaches(monster, Phase::WaitCondition));
  EXPECT_FALSE(AiOf(monster).GetCurSkill()->IsCooling());
  monster.SetOp(50);
  ASSERT_TRUE(Reaches(monster, Phase::Using));
  heard.clear();

  monster.windUp.OnSkillSpell(5000, "", false);
  AiOf(monster).InterruptPrepareSkill();
  EXPECT_EQ(monster.GetState(), ActState::Idle);
  EXPECT_FALSE(monster.windUp.IsPreparing());
  EXPECT_THAT(heard, ElementsAre("FinalSkillEnd"));
}

TEST_F(MonsterAiTest, ASelfDestructorLeavesWithItsSkill) {
  Define("", "inOrder({ 901 })",
         R"([901] = strike("atk02", 0) + { EndCallback = do 自我销毁() end })");
  Begin();
  const Ref<clsMonster> bomb = &Spawn(kOwn);
  EXPECT_TRUE(FramesUntil([&] { return !bomb; }));
}

TEST_F(MonsterAiTest, AHeldMindKeepsWhatItIsAtAndGoesOnAfterTheLastHold) {
  Define(
      "", "inOrder({ 901 })",
      R"([901] = strike("atk01", 1000) + { PreAction = "skill01_down", VerticalOffset = -150 })");
  Begin();
  clsMonster &monster = Spawn(kMelee, {0, 850}), &worm = Spawn(kOwn, {0, 850});
  AiGate& gate = CurBattle()->ai;
  ASSERT_TRUE(Reaches(worm, Phase::PreAction) && Reaches(monster, Phase::Approach));
  gate.StopAllAi();
  AiHold drama = gate.Hold(), partner = gate.Hold(true);
  const Vec3 stopped = monster.GetPosition();
  Frames(90);
  gate.ResumeAllAi();
  drama.reset();
  Frames(90);
  EXPECT_EQ(monster.GetPosition(), stopped);
  EXPECT_EQ(AiOf(monster).attack.GetPhase(), Phase::Approach);
  EXPECT_EQ(AiOf(worm).attack.GetPhase(), Phase::PreAction);

  partner.reset();
  EXPECT_TRUE(Reaches(monster, Phase::Using) && Reaches(worm, Phase::Using));
}

TEST_F(MonsterAiTest, OneThatABuffHasStoppedWaitsForThatBuffWhateverTheBattleResumes) {
  constexpr int kBrokenArmour = 1333;
  Define("");
  Begin();
  clsMonster& monster = Spawn(kOwn, {0, 400});
  for (const bool isBuffFirst : {true, false}) {
    AiOf(monster).Run(AiStatus::Fight);
    if (isBuffFirst) monster.GetBuffMgr().AddBuff(kBrokenArmour);
    CurBattle()->ai.StopAllAi();
    monster.GetBuffMgr().AddBuff(kBrokenArmour);
    CurBattle()->ai.ResumeAllAi();
    EXPECT_TRUE(AiOf(monster).IsHeld()) << isBuffFirst;
    monster.GetBuffMgr().DelBuffById("test", kBrokenArmour);
    EXPECT_FALSE(AiOf(monster).IsHeld()) << isBuffFirst;
    EXPECT_EQ(AiOf(monster).GetStatus(), AiStatus::Fight) << isBuffFirst;
  }
}

TEST_F(MonsterAiTest, RulesKeepTheirIntervalsAndSingleUsesThroughStatuses) {
  Define(R"(AiName = "own")");
  Write("ai_cfg/z", R"(AiStatus = { own = mind("own") }, AiSubChecker = { own = {
    { Respond = do 消耗怒气(500) end },
    rule(when 真(), do 消耗怒气(100) end) + once + goesOn,
    rule(when 真(), do 消耗怒气(1) end) + every(3000),
    rule(when 真(), do 状态持续帧数更新() end) } })");
  Begin();
  DEBUG_FLAG().PAUSEAI = true;
  clsMonster& monster = Spawn(kOwn);
  monster.SetOp(1000);
  Frames(30);
  DEBUG_FLAG().PAUSEAI = false;
  Frames(45);
  EXPECT_EQ(monster.GetOp(), 899);
  EXPECT_EQ(AiOf(monster).memory.ticks, 4);

  AiOf(monster).Run(AiStatus::Fight);
  Frames(36);
  EXPECT_EQ(monster.GetOp(), 899);
  EXPECT_EQ(AiOf(monster).GetFightingTime(), 1);
  Frames(36);
  EXPECT_EQ(monster.GetOp(), 898);
}

class CompanionAiTest : public AiTest {
 protected:
  clsMercenary& BeginWithCompanion(const std::string& account = "guest", const Table& counts = {}) {
    Write("stage/stage_cfg", R"(BaseStageCfg = { [100] = { Name = "own", SrcIds = { 100 } } },
                                ChapterStageCfg = {})");
    LogIn(account);
    if (!counts.Empty()) UserMgr().Hero()->FindMercenary(35011)->SetCounts(counts);
    Begin();
    Assert(FramesUntil([] { return !ObjsOf(ObjKind::Mercenary).empty(); }), "no companion");
    return static_cast<clsMercenary&>(*ObjsOf(ObjKind::Mercenary)[0]);
  }
};

TEST_F(CompanionAiTest, ACounterThatTheClientDoesNotKnowSpoilsOnlyItsGroup) {
  const auto group = [](const char* counter) { return Table::List({Table::List({counter, 50})}); };
  clsMercenary& companion =
      BeginWithCompanion("guest", {{"A", group("没有的属性")}, {"B", group("增加物攻百分比")}});
  EXPECT_EQ(companion.GetByName("AtkPerDelta"), 50);
  EXPECT_EQ(std::exchange(errors, {}).size(), 1u);
}

TEST_F(CompanionAiTest, ACompanionFollowsItsPlayerAndJoinsTheFight) {
  clsMercenary& companion = BeginWithCompanion();
  Put(Hero(), {0, 900});
  Hero().SetRotationY(0);
  const Vec3 place = Hero().GetPosition() + Vec3{-300, 0, 10};  // that of the second in the team
  EXPECT_TRUE(FramesUntil([&] { return GroundDistance(companion.GetPosition(), place) < 30; }));

  clsMonster& foe = SpawnDummy({0, 600});
  SkillInfo blow = SkillInfo::None();
  blow.IsNormalSkill = true;
  HitInfo hit;
  SkillContext context{companion, foe, blow, hit};
  SkillFuncs::Stagger(context, 4);
  EXPECT_TRUE(foe.IsIdle());  // it holds nobody up
  ASSERT_TRUE(Reaches(companion, Phase::Using));
  EXPECT_EQ(AiOf(companion).GetCurTarget(), &foe);
  EXPECT_TRUE(FramesUntil([&] { return foe.GetHp() < foe.GetMaxHp(); }, 90));
  foe.DoDead();
  EXPECT_TRUE(Reaches(companion, AiStatus::Patrol));

  Put(companion, {0, -1200});  // too far off to help a player who stays where he is
  SpawnDummy({0, 600});
  EXPECT_TRUE(Reaches(companion, Phase::Using));
}

TEST_F(CompanionAiTest, AFollowerStrikesWithAPartOfItsAttackAndHealsWithAllOfIt) {
  const clsMercenary& companion = BeginWithCompanion();
  const double whole = UserMgr().Hero()->FindMercenary(35011)->GetByName("Atk"_n).Number();
  EXPECT_LT(companion.GetAtk(), whole / 2);
  EXPECT_NEAR(companion.GetAtk() * (1 + companion.GetTreatEff()), whole,
              whole / companion.GetAtk());
}

TEST_F(CompanionAiTest, ItSetsOutWhileItsPlayerIsStillRunning) {
  clsMercenary& companion = BeginWithCompanion();
  Frames(30);
  const Vec3 start = companion.GetPosition();
  for (int frame = 0; frame < 90; ++frame) {
    Put(Hero(), {0, 15});
    Frames();
  }
  EXPECT_GT(GroundDistance(companion.GetPosition(), start), 300);
}

TEST_F(CompanionAiTest, AHealerAttacksUntilItsPlayerIsHurt) {
  clsMercenary& healer = BeginWithCompanion("veteran");
  SpawnDummy({0, 500});
  EXPECT_THAT(NextSkills(healer, 2), ElementsAre(10080, 10080));

  Hero().SetHp(100);
  healer.SetOp(90);
  EXPECT_THAT(NextSkills(healer, 1), ElementsAre(10084));
  EXPECT_GT(Hero().GetHp(), 100000);
}

TEST_F(CompanionAiTest, ItAnswersTheLastSwingOfItsPlayersCombo) {
  clsMercenary& companion = BeginWithCompanion();
  clsMonster& foe = SpawnDummy();
  Give(foe, {{"NotHitBack", true}, {"NotHitFly", true}});
  ASSERT_TRUE(FramesUntil(
      [&] {
        CombatMgr::CastSkill(Hero(), SkillSlot::BaseSkill);
        return AiOf(companion).attack.IsInJointSkill();
      },
      1500));
  EXPECT_EQ(AiOf(companion).GetCurSkill()->GetId(), 10165);

  Hero().CallState(ActState::Idle, true);
  const double before = foe.GetHp();
  ASSERT_TRUE(Reaches(companion, Phase::Idle));
  EXPECT_LT(foe.GetHp(), before);
}

TEST_F(CompanionAiTest, ASlotCountsOnceItIsLearned) {
  Define("", "rotation({ 1, 3 })");
  Insert("yongbing_cfg", "10111, 1011)",
         "+ { SkillGroupId = 900, SkillOne = 901, SkillThree = 903 }");
  Insert("yongbing_cfg", "佣兵技能表 = {", "[901] = { AISkill = 161 }, [903] = { AISkill = 163 },");
  clsMercenary& companion = BeginWithCompanion();
  companion.GetRosterEntry()->SetSkillList({{3, 1}});
  SpawnDummy({0, 500});
  EXPECT_THAT(NextSkills(companion, 2), ElementsAre(163, 163));
}

TEST_F(CompanionAiTest, AJointAttackBringsItBesideTheTargetAtOnce) {
  Write("skill_info/own",
        R"(SkillData = { [901] = { ActionQueue = { "skill01" }, FetterSkillId = 77,
                                                     FetterSkillAct = { "heji_1" } } })");
  Define("", "{ JointSkill = 901 }", R"([901] = casts(901, 9000) + { CheckArea = 1500 })");
  clsPlayer& hero = Begin();
  clsMonster& partner = Spawn(kOwn, {0, -1000});
  partner.SetCamp(hero.GetCamp());
  clsMonster& foe = SpawnDummy({0, 600});
  const auto answers = [&](const clsBaseFighter& target, int SkillId) {
    CurBattle()->DispatchEvent("FETTER_SKILL_EVENT", {target.GetUid(), SkillId, 0, &hero});
    return AiOf(partner).attack.IsInJointSkill();
  };

  EXPECT_FALSE(answers(foe, 77));  // too far
  Put(partner, {0, -600});
  EXPECT_FALSE(answers(foe, 78));
  EXPECT_FALSE(answers(hero, 77));
  ASSERT_TRUE(answers(foe, 77));
  EXPECT_NEAR(Apart(partner, foe), 100, 1);
  EXPECT_EQ(partner.GetActionComp().GetCurAction(), "heji_1"_n);
  EXPECT_EQ(AiOf(partner).GetStatus(), AiStatus::Fight);
  ASSERT_TRUE(Reaches(partner, Phase::Idle));

  partner.JoinFetterSkill(901);
  EXPECT_TRUE(CurBattle()->ai.IsAiStop());
  EXPECT_TRUE(FramesUntil([] { return !CurBattle()->ai.IsAiStop(); }));
}
