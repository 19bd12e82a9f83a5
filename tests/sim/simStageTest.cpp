#include <cmath>

#include "base/const.h"
#include "base/eventMgr.h"
#include "combat/battle/stage/leave.h"
#include "combat/battle/stage/sceneFile.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/buff/buffRpc.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"
#include "screen/scene/baseTouchMgr.h"
#include "sim/ownStageFixture.h"

namespace {

class SimStageTest : public StageRulesTest {
 protected:
  // All that a scene or a screen may leave behind.
  std::string CountWhatIsHeld() {
    std::string held =
        Line("", {host().time.TimerCount(), UserMgr().CountSubscriptions(),
                  EventMgr().CountSubscriptions(), UserMgr().Hero()->CountSubscriptions()});
    for (const auto& [kind, count] : host().dev.CountObjects()) held += Line(" " + kind, {count});
    return held;
  }
};

TEST_F(SimStageTest, TheMountainRoadIsFoughtGateByGateAndPaidFor) {
  LogIn();
  const double money = UserMgr().GetHeroMoney();
  EnterStage(101);
  EXPECT_THAT(StateLine(), HasSubstr("scene=CombatScene view=none stage=101 result=none"));
  EXPECT_EQ(ObjsOf(ObjKind::Mercenary).size(), 1u);  // the other one is the hero's form
  EXPECT_THAT(ObjsOf(ObjKind::Npc), IsEmpty());
  Frames(20);
  EXPECT_NEAR(std::cos(BoundHero()->GetRotationY()), -1, 0.01);  // it looks up the road

  std::size_t beaten = 0;
  const auto nextWaveComes = [&] { return FramesUntil([] { return MonsterCount() > 0; }, 90); };
  const auto beatWave = [&] {
    beaten += MonsterCount();
    BeatAll();
  };
  for (const Vec2 gate : {Vec2{1280, 2240}, Vec2{1792, 4288}}) {
    ASSERT_GT(MonsterCount(), 0u);
    while (nextWaveComes()) {
      EXPECT_EQ(host().world.GetBlock(gate.x, gate.y), 1);
      beatWave();
    }
    EXPECT_EQ(host().world.GetBlock(gate.x, gate.y), 0);
    PutHero(gate.x, gate.y + 320);
  }
  while (nextWaveComes()) beatWave();

  ASSERT_TRUE(StateHas("result=won"));
  ASSERT_TRUE(FramesUntil([] { return IsOpen(StageFrames::kEvaluate); }));
  EXPECT_EQ(stage::InstMgr().run.Stars, 3);
  EXPECT_EQ(StageRecords().stages[101].Score, 3);
  const double paid = money + 400 + (beaten - 1) * 20 + 100;  // the chief carries more
  EXPECT_EQ(UserMgr().GetHeroMoney(), paid);
  for_caller().Send("s_finish_stage", {101, 1, 3});  // it pays once

  stage::Leave(stage::LeaveFrom::Stars);
  ASSERT_TRUE(IsBackInCity());
  Seconds(4);
  EXPECT_THAT(StateLine(), HasSubstr("stage=none result=won"));
  EXPECT_EQ(UserMgr().GetHeroMoney(), paid);
  EXPECT_EQ(ObjsOf(ObjKind::Npc).size(),
            SceneFile::kTable.At(Cur3DScene()->GetId()).NpcInfo.size());
}

TEST_F(SimStageTest, WhoLeapsOverAStepOfTheWayStillMeetsWhatWaitsThere) {
  EnterStage(101);
  while (FramesUntil([] { return MonsterCount() > 0; }, 90)) BeatAll();
  PutHero(1792, 4608);  // past the first step, to the second
  EXPECT_TRUE(FramesUntil([] { return MonsterCount() > 0; }, 90));
}

TEST_F(SimStageTest, AGateShutsBehindThePlayerAndAllWhoFollowHimUntilTheAmbushIsBeaten) {
  constexpr Vec2 kGate{1280, 2240};
  LogIn();
  EnterStage(10201);
  const auto isShut = [&] { return host().world.GetBlock(kGate.x, kGate.y) == 1; };
  const auto beatAllWhoCome = [&] {
    while (FramesUntil([] { return MonsterCount() > 0; }, 90)) BeatAll();
  };
  beatAllWhoCome();
  ASSERT_FALSE(isShut());

  const clsSceneObj& companion = *ObjsOf(ObjKind::Mercenary).front();
  ASSERT_LT(companion.GetPosition().z, kGate.y);
  PutHero(kGate.x, kGate.y + 600);
  ASSERT_TRUE(FramesUntil(isShut));
  EXPECT_GT(companion.GetPosition().z, kGate.y);
  beatAllWhoCome();
  EXPECT_FALSE(isShut());
}

TEST_F(SimStageTest, AShrineGivesItsBuffOnceAndIsGone) {
  constexpr int kShrineBuff = 1007;
  EnterOwn("", R"(TriggerInfo = {
    { TriggerId = 4, args = { "1007" }, AreaX = 2400, AreaY = 2048, AreaRadius = 100 } })");
  const auto state = [] {
    return std::pair(HeroFighter()->HasBuff(kShrineBuff), ObjsOf(ObjKind::Trigger).size());
  };
  EXPECT_EQ(state(), std::pair(false, std::size_t{1}));
  PutHero(2400, 2048);
  EXPECT_EQ(state(), std::pair(true, std::size_t{0}));
  Seconds(11);
  PutHero(2048, 2048);
  PutHero(2400, 2048);
  EXPECT_EQ(state(), std::pair(false, std::size_t{0}));
}

// Nobody would reach one that appears on a rock, and its area would never be cleared.
TEST_F(SimStageTest, EveryPackAppearsOnFreeGround) {
  for (const int id : {98, 99, 101, 102, 103, 104, 105, 106, 107, 108, 166, 110}) {
    EnterStage(id);
    for (const SceneFile::Monster& pack : SceneFile::kTable.At(id).MonsterInfo) {
      bool isBlocked = false;
      for (double angle = 0; angle < 2 * Const::PI; angle += 0.05) {
        for (const double out : {0.6, 0.8, 1.0}) {
          const Vec2 place =
              pack.spot.centre + Vec2{std::sin(angle), std::cos(angle)} * (pack.spot.reach.x * out);
          isBlocked |= host().world.Blocked(place.x, place.y);
        }
      }
      EXPECT_FALSE(isBlocked) << "row " << pack.BallId << " of stage " << id;
    }
  }
}

TEST_F(SimStageTest, NobodyAppearsInAWallBesideHisPlace) {
  EnterOwn("",
           "AreaInfo = { [1] = {} }, MonsterInfo = { { AreaId = 1, Id = 1, Amount = 16, "
           "AreaX = 200, AreaY = 200, AreaRadius = 300 } }");
  ASSERT_TRUE(FramesUntil([] { return MonsterCount() == 16; }));
  for (const clsSceneObj* const monster : ObjsOf(ObjKind::Monster)) {
    const Vec3 place = monster->GetPosition();
    EXPECT_FALSE(host().world.Blocked(place.x, place.z)) << place.x << " " << place.z;
  }
}

TEST_F(SimStageTest, FiftyStagesInARowLeaveNothingBehind) {
  const std::function<void(StageFrames&)> endings[] = {
      [](StageFrames& frames) { frames.ShowExitFrame(); },
      [](StageFrames& frames) { frames.ShowRebornFrame(); },
      [](StageFrames& frames) { frames.ShowPassFail(); },
      [](StageFrames& frames) {
        frames.ShowEvaluate({3, {1, 2, 3}});
      },
      [](StageFrames& frames) { frames.ShowArenaBalance(true); }};
  Lines counts;
  for (int round = 0; round < 10; ++round) {
    for (const auto& ending : endings) {
      ending(EnterStage(101).frames());  // most go straight from one into the next
      Frames(round * 2);
    }
    stage::Leave(stage::LeaveFrom::Exit);
    ASSERT_TRUE(IsBackInCity());
    Seconds(5);
    counts.push_back(CountWhatIsHeld());
  }
  counts.erase(counts.begin());  // the pools fill
  EXPECT_THAT(counts, testing::Each(counts.front()));
}

TEST_F(SimStageTest, TwentyLineChangesLeaveNothingBehind) {
  LogIn();
  const std::pair<const char*, const char*> lines[] = {{"分线3", "长庚"}, {"分线2", "听潮"}};
  Lines counts[2];
  for (int change = 0; change < 20; ++change) {
    uiMgr().Show("ScenelineMainView"_n);
    Seconds(0.5);
    Tap("前往");  // to the last of the others
    ASSERT_TRUE(IsBackInCity());
    Seconds(6);  // the people come one a second
    const auto& [line, resident] = lines[change % 2];
    EXPECT_TRUE(Shows(line));
    EXPECT_THAT(Present(), Contains(resident));
    counts[change % 2].push_back(CountWhatIsHeld());
  }
  for (const Lines& held : counts) EXPECT_THAT(held, testing::Each(held.back()));
}

TEST_F(SimStageTest, AStageWithoutAPlaceIsRefusedAndThePlayerStays) {
  WriteStages("[900] = own + { SrcIds = { 902 } }");
  Write("maps/902", "PlayerAppearInfo = { { AreaX = 2048, AreaY = 2048 } }");
  LogIn();
  Frames(30);
  const std::size_t others = ObjsOf(ObjKind::Npc).size();
  for_caller().Send("s_start_chapterstage", {kOwnStage, 0});
  Frames(60);
  EXPECT_TRUE(sceneMgr().IsMainScene());
  EXPECT_GT(others, 0u);
  EXPECT_EQ(ObjsOf(ObjKind::Npc).size(), others);
}

TEST_F(SimStageTest, AnEmptyStageNeverEndsAndTakesSummons) {
  EnterStage();
  const Ref<clsSceneObj> monster = &SpawnMonster(1, {2048, 2400});
  EXPECT_EQ(monster->GetPosition(), (Vec3{2048, 0, 2400}));
  Beat(*monster);
  EXPECT_FALSE(monster);
  EXPECT_FALSE(StateHas("result=won", 90));
}

TEST_F(SimStageTest, WavesComeByTheClockOrWhenTheLastHaveFallen) {
  EnterOwn("", R"(
    make at(area) = { AreaId = area, Id = 1, AreaX = 1000, AreaY = 1000 },
    AreaInfo = { {}, { After = { 1 }, Latest = 6 } },
    MonsterInfo = { at(1) + { Times = 2, Interval = 3 }, at(2) + { Amount = 2, Times = 2 } })");
  EXPECT_EQ(MonsterCount(), 1u);
  Seconds(3.1);
  EXPECT_EQ(MonsterCount(), 2u);
  Seconds(3.1);
  EXPECT_EQ(MonsterCount(), 4u);
  BeatAll();
  EXPECT_EQ(MonsterCount(), 2u);
  EXPECT_FALSE(StateHas("result=won", 60));
  BeatAll();
  EXPECT_TRUE(StateHas("result=won"));
}

TEST_F(SimStageTest, NobodyWaitsForAMonsterWhoseAreaTheSceneLacks) {
  EnterOwn("MoreMonsters = { { AreaId = 7, Id = 1, AreaX = 1000, AreaY = 1000 } }", R"(
    AreaInfo = { {} }, MonsterInfo = { { AreaId = 1, Id = 1, AreaX = 1000, AreaY = 1000 } })");
  BeatAll();
  EXPECT_TRUE(StateHas("result=won"));
}

TEST_F(SimStageTest, ACutSceneFindsTheMonstersOfItsArea) {
  LogIn();
  std::optional<std::size_t> present;
  UserMgr().AddEvent("test", {"c_play_drama"}, [&](const Raised&) { present = MonsterCount(); });
  EnterOwn("", R"(
    AreaInfo = { { Play = "caravan_road" } },
    MonsterInfo = { { AreaId = 1, Id = 1, AreaX = 1000, AreaY = 1000 } })");
  ASSERT_TRUE(FramesUntil([&] { return present.has_value(); }, 90));
  EXPECT_EQ(present, 1u);
}

TEST_F(SimStageTest, TheMusicOfBossesLastsFromTheFirstToTheLast) {
  EnterOwn("", R"(
    make at(area, id) = { AreaId = area, Id = id, AreaX = 1000, AreaY = 1000 },
    AreaInfo = { {}, { After = { 1 } } },
    MonsterInfo = { at(1, 12010) + { Times = 2, Interval = 2 }, at(2, 1) })");
  const Audio::Sound& music = host().audio.Music();
  EXPECT_EQ(music.event, "music/boss"_n);
  const int begun = music.id;
  Seconds(2.1);
  ASSERT_EQ(MonsterCount(), 2u);
  Beat(*ObjsOf(ObjKind::Monster).at(0));
  EXPECT_EQ(music.id, begun);
  Beat(*ObjsOf(ObjKind::Monster).at(0));
  EXPECT_TRUE(host().audio.MusicPaused()) << "the scene goes on with its own";
}

TEST_F(SimStageTest, ABossBringsHelpAndItsFallWinsWhoeverStillStands) {
  EnterOwn("WinMonsters = { 3 }", R"(
    make at(area, id) = { AreaId = area, Id = id, AreaX = 1000, AreaY = 1000 },
    AreaInfo = { { Below = { 3, 50 } }, { OnCall = true } },
    MonsterInfo = { at(0, 3), at(1, 1), at(2, 1), at(2, 2), at(2, 2) })");
  const clsSceneObj& boss = *ObjsOf(ObjKind::Monster).at(0);
  for (const auto& [hp, count] : {std::pair(51, 1u), std::pair(50, 2u)}) {
    simulation().OnHpChange(boss.GetObjUid(), hp, 100);
    Frames(2);
    EXPECT_EQ(MonsterCount(), count);
  }
  EXPECT_FALSE(simulation().AddMonsterByAreaId(7));
  EXPECT_TRUE(simulation().AddMonsterByAreaId(2, {.RandomNum = 2}));
  Frames(2);
  EXPECT_EQ(MonsterCount(), 4u);
  Beat(boss);
  for (const clsSceneObj* const helper : ObjsOf(ObjKind::Monster)) EXPECT_TRUE(helper->IsDead());
  EXPECT_TRUE(StateHas("result=won"));
}

TEST_F(SimStageTest, TimeRunsOutAgainstTheHeroUnlessItIsToSurviveAndStandsInAPause) {
  WriteStages("[900] = own + { TimeLimit = 3 }, [901] = own + { TimeLimit = 3, TimeType = true }");
  clsCombatScene& battle = EnterStage(900);
  const double start = stage::InstMgr().run.CurrentTime;
  battle.frames().ShowExitFrame();
  Seconds(5);
  battle.frames().HideExitFrame();
  EXPECT_FALSE(StateHas("result=lost", 30));
  EXPECT_NEAR(stage::InstMgr().run.CurrentTime, start, 0.5);  // by the clock of the battle
  EXPECT_TRUE(StateHas("result=lost"));
  EXPECT_TRUE(IsOpen(StageFrames::kPassFail));
  Seconds(1.6);
  EXPECT_TRUE(Shows("时间到了，下次直奔目标吧"));

  EnterStage(901);
  EXPECT_TRUE(StateHas("stage=901 result=won"));

  EnterStage(901);
  global().Hero->SetHp(0);
  EXPECT_TRUE(StateHas("stage=901 result=lost"));
}

TEST_F(SimStageTest, TheFallOfAFriendIsTold) {
  LogIn("veteran");
  EnterStage(101);
  const auto isFriend = [](const clsBaseFighter& fighter) { return fighter.IsMercenary(); };
  ASSERT_TRUE(FramesUntil([&] { return roster().FindIf(isFriend); }));
  Frames(3);
  clsBaseFighter& companion = *roster().FindIf(isFriend);
  const std::string news = companion.GetName() + "倒下";
  EXPECT_FALSE(Shows(news));
  companion.SetHp(0);
  EXPECT_TRUE(FramesUntil([&] { return Shows(news); }));
}

TEST_F(SimStageTest, ARevivalCostsGoldAndAStarAndSoDoesTakingLong) {
  clsCombatScene& battle = EnterOwn("RebornTimes = 1, StarTime = 2",
                                    "MonsterInfo = { { Id = 1, AreaX = 900, AreaY = 900 } }");
  const double gold = UserMgr().Hero()->GetGold();
  EXPECT_THAT(simulation().StarGet(2), ElementsAre(1, 2, 3));
  EXPECT_THAT(simulation().StarGet(3), ElementsAre(1, 2));

  battle.frames().OnHeroDead();
  ASSERT_TRUE(IsOpen(StageFrames::kReborn));
  for (int tries = 0; tries < 2; ++tries) for_caller().Send("s_hero_reborn", {kOwnStage, 1});
  Frames(5);
  EXPECT_FALSE(IsOpen(StageFrames::kReborn));
  EXPECT_EQ(UserMgr().Hero()->GetGold(), gold - 20);
  EXPECT_THAT(simulation().StarGet(2), ElementsAre(1, 3));

  // No revival is left, and a lost stage is not won afterwards.
  battle.frames().OnHeroDead();
  EXPECT_TRUE(IsOpen(StageFrames::kPassFail));
  BeatAll();
  EXPECT_FALSE(StateHas("result=won", 90));
}

TEST_F(SimStageTest, AllThatWasRolledHasFallenWhenTheLastMonsterHas) {
  Write("reward/reward_item_cfg", R"(RuleData = {
    [1] = { { SubType = 3001, Amount = 2 }, { SubType = 3001 } }, [2] = { { SubType = 3002 } } })");
  EnterOwn("MonsterDrop = { { 1 } }, BossDrop = { { 2 }, { 2, 0 } }, RewardExp = 7",
           "MonsterInfo = { { Id = 1, Amount = 3, Money = 5, AreaX = 900, AreaY = 900 } }");
  std::map<int, double> fallen;
  for_maker().Replace("c_create_item_ver", [&](const Args& fields) {
    for (const auto& [i, item] : fields[1]) fallen[item["ItemId"].Int()] += item["Num"].Number();
    for (const auto& [i, coins] : fields[2]) fallen[0] += coins.Number();
    for (const auto& [i, exp] : fields[3]) fallen[1] += exp.Number();
  });
  for (const clsSceneObj* const monster : ObjsOf(ObjKind::Monster)) {
    EXPECT_FALSE(fallen.contains(3002));
    for (int twice = 0; twice < 2; ++twice) simulation().CreateDropItems(monster->GetObjUid());
  }
  EXPECT_EQ(fallen, (std::map<int, double>{{0, 15}, {1, 7}, {3001, 3}, {3002, 1}}));
  fallen.erase(0), fallen.erase(1);
  EXPECT_EQ(stage::InstMgr().settlement.items, fallen);
}

TEST_F(SimStageTest, CoinsFallOnlyWhereAWinBringsThem) {
  std::size_t fallen = 0;
  for_maker().Replace("c_create_item_ver",
                      [&](const Args& fields) { fallen += fields[2].AsTable().Count(); });
  WriteStages("[900] = own, [901] = own + { StageType = 13 }",
              "MonsterInfo = { { Id = 1, Amount = 3, Money = 5, AreaX = 900, AreaY = 900 } }");
  for (const auto& [stage, coins] : {std::pair(900, 1u), {901, 0u}}) {
    EnterStage(stage);
    simulation().CreateDropItems(ObjsOf(ObjKind::Monster)[0]->GetObjUid());
    EXPECT_EQ(std::exchange(fallen, 0), coins) << stage;
  }
}

TEST_F(SimStageTest, TheResultTellsTheMoneyThatThePurseHasGot) {
  LogIn();
  const double money = UserMgr().GetHeroMoney();
  EnterOwn("RewardMoney = 70", R"(MonsterInfo = {
    { Id = 1, AreaX = 900, AreaY = 900, Money = 30 },  -- too far to be picked up
    { Id = 11, AreaX = 2048, AreaY = 2048, Money = 5, IsOptional = true } })");
  BeatAll();
  ASSERT_TRUE(StateHas("result=won"));
  for_caller().Send("s_wizcmd", {"$item 1001,500"});  // as a story pays that ends with the stage
  Seconds(10);
  EXPECT_EQ(UserMgr().GetHeroMoney(), money + 105 + 500);
  EXPECT_THAT(Texts(), Contains("105"));
}

TEST_F(SimStageTest, AStageWithoutDropsDoesNotShowThoseOfTheLast) {
  constexpr int kSharedStage = 110;
  EnterStage(101);
  EXPECT_FALSE(stage::InstMgr().settlement.items.empty());
  EnterStage(kSharedStage);
  EXPECT_TRUE(stage::InstMgr().settlement.items.empty());
}

TEST_F(SimStageTest, AStageGoesOnInItsNextScene) {
  EnterOwn("SrcIds = { 900, 901 }",
           "TriggerInfo = { { AreaX = 500, AreaY = 500, AreaRadius = 50, IsGoal = true } }",
           "MonsterInfo = { { Id = 1, AreaX = 900, AreaY = 900 } }");
  const Value run = stage::InstMgr().GetStageUid();
  constexpr int kDefendingGodBody = 81101;
  buffRpc().Keep(kDefendingGodBody, 1, {});
  PutHero(500, 500);
  ASSERT_TRUE(FramesUntil([] { return CurBattle()->GetId() == 901 && MonsterCount() == 1; }));
  EXPECT_EQ(HeroFighter()->casting.m_ExSkillData.size(), 1u);  // its button
  EXPECT_EQ(stage::InstMgr().GetStageUid(), run);
  EXPECT_EQ(BoundHero()->GetPosition(), (Vec3{2048, 0, 2048}));
  BeatAll();
  EXPECT_TRUE(StateHas("result=won"));
}

TEST_F(SimStageTest, WhatIsHeldGoesOnInTheNextScene) {
  const std::vector<std::pair<Event, Event>> kHands[] = {
      {{input::KeyInput{'W', true}, input::KeyInput{'W', false}},
       {input::KeyInput{'H', true}, input::KeyInput{'H', false}}},
      {{input::TouchDown{1, 160, 570}, input::TouchUp{1, 160, 380}},
       {input::TouchDown{2, 1160, 604}, input::TouchUp{2, 1160, 604}}}};
  const auto held = [] {
    const Ref<clsBaseTouchMgr> touches = CurBattle()->GetTouchMgr();
    return std::pair(touches->IsJoystickMove(), touches->GetBaseSkillKeyDown());
  };
  const std::string monster = "MonsterInfo = { { Id = 1, AreaX = 900, AreaY = 900 } }";
  WriteStages("[900] = own + { SrcIds = { 900, 901 } }", monster, monster);
  for (const auto& hand : kHands) {
    EnterStage(kOwnStage);
    Frames(20);  // taps count again
    for (const auto& [down, up] : hand) client.host.Inject(down);
    client.host.Inject(input::TouchMove{1, 160, 380});  // which pulls the stick along
    Frames(2);
    EXPECT_EQ(held(), std::pair(true, true));
    BeatAll();
    ASSERT_TRUE(FramesUntil([] { return CurBattle()->GetId() == 901 && MonsterCount() == 1; }));
    EXPECT_TRUE(FramesUntil([&] { return held() == std::pair(true, true); }, 30));
    for (const auto& [down, up] : hand) client.host.Inject(up);
    Frames(2);
    EXPECT_EQ(held(), std::pair(false, false));
  }
}

TEST_F(SimStageTest, ADuelEndsWithTheFirstPlayerWhoFalls) {
  WriteStages(R"([900] = own + { StageType = 10, Opponent = {
    HeroInfo = { Name = "rival", Level = 9, UseMid = 35010 },
    MercenaryInfo = { { Id = 35010 }, { Id = 35011 } } } })");
  for (const bool heroFalls : {true, false}) {
    clsCombatScene& battle = EnterStage(kOwnStage);
    EXPECT_FALSE(battle.m_IsStartArenaFighting);
    const clsSceneObj& rival = *ObjsOf(ObjKind::ArenaPlayer).at(0);
    ASSERT_EQ(ObjsOf(ObjKind::Mercenary).size(), 1u);
    EXPECT_EQ(ObjsOf(ObjKind::Mercenary)[0]->GetOwner(), rival.GetObjUid());
    EXPECT_EQ(ObjsOf(ObjKind::Mercenary)[0]->GetCamp(), rival.GetCamp());
    EXPECT_NE(rival.GetCamp(), BoundHero()->GetCamp());
    Frames(91);
    EXPECT_TRUE(battle.m_IsStartArenaFighting);

    simulation().OnNoHp((heroFalls ? *BoundHero() : rival).GetObjUid());
    EXPECT_TRUE(StateHas(heroFalls ? "result=lost" : "result=won"));
    EXPECT_TRUE(IsOpen(StageFrames::kBalance));
    stage::Leave(stage::LeaveFrom::Result);
    ASSERT_TRUE(IsBackInCity());
  }
}

TEST_F(SimStageTest, ADuelThatTheClockEndsGoesToTheGreaterShareOfHealth) {
  WriteStages(R"([900] = own + { StageType = 10, TimeLimit = 1, Opponent = {
    HeroInfo = { Name = "rival", Level = 60, MLevel = 60, UseMid = 35010 } } })");
  for (const auto& [own, others] : {std::pair(0.5, 0.4), {0.4, 0.5}, {1.0, 1.0}}) {
    EnterStage(kOwnStage);
    clsBaseFighter &hero = *HeroFighter(), &rival = *AsFighter(ObjsOf(ObjKind::ArenaPlayer).at(0));
    hero.SetHp(own * hero.GetMaxHp());
    rival.SetHp(others * rival.GetMaxHp());
    EXPECT_TRUE(StateHas(own > others ? "result=won" : "result=lost", 300)) << own;
    EXPECT_EQ(Shows("时间到了，剩余生命的比例没有高过对手"), own <= others);
    Seconds(3);  // a blow may be on its way
    const double left = hero.GetHp();
    Seconds(10);
    EXPECT_EQ(hero.GetHp(), left) << "the rival fights on";
    stage::Leave(stage::LeaveFrom::Result);
    ASSERT_TRUE(IsBackInCity());
  }
}

TEST_F(SimStageTest, ANewRoleEntersTheStoryWhetherItWinsItsPrologueOrGivesUp) {
  for (const bool wins : {true, false}) {
    TapEnter(wins ? "nova" : "novo");
    Seconds(1);
    Tap(Vec2{640, 200});  // ends the film
    ASSERT_TRUE(StateHas("stage=166", 300));
    Seconds(2);
    ASSERT_TRUE(UserMgr().Hero()->GetTempType());
    const Vec2 skip{1200, 50};
    Tap(skip);
    EXPECT_THAT(Texts(), testing::IsSupersetOf({"砚青", "1"}));
    client.host.dev.CloseSocket();  // which changes nothing
    Seconds(1);
    if (wins) {
      PutHero(1792, 1000);
      ASSERT_TRUE(StateHas("drama=prologue_lesson"));
      while (drama().IsPlaying()) Tap("跳过");  // each part of the lesson for itself
      for (int wave = 0; wave < 6; ++wave, Seconds(3)) BeatAll();
      PutHero(1792, 2400);
      ASSERT_TRUE(StateHas("drama=prologue_end"));
      Frames(3);  // from here on he need not play it again
      EXPECT_NE(practiceServer().Find("nova")->role["FinishDrama"_n], 0);
      Tap(skip);
    } else {
      stage::Leave(stage::LeaveFrom::Exit);
    }
    ASSERT_TRUE(StateHas("scene=MiniScene"));
    ASSERT_TRUE(FramesUntil([] { return !loading().IsLoading(); }));
    Seconds(1);
    EXPECT_TRUE(Shows("推荐战力 400") && !Shows("离开"));  // nobody would lead a new role back here
    EXPECT_EQ(UserMgr().GetHeroName(), wins ? "nova" : "novo");
    EXPECT_THAT(StateLine(), HasSubstr(wins ? "stage=none result=won" : "stage=none result=lost"));
    for_maker().Call("c_close_connection", {"已注销"});
    Seconds(1);
  }
}

}  // namespace
