#include <cmath>

#include "base/global.h"
#include "base/messages.h"
#include "combat/buff/buffFixture.h"

using testing::HasSubstr;

using BuffMgrTest = BuffTest;

TEST_F(BuffMgrTest, ACastersSecondAddGoesByTheStackingRule) {
  const std::string hooks = R"([1] = { EventOnCreate = do Announce("a") end,
                                       EventOnDestroy = do Announce("b") end })";
  clsPlayer& hero = BeginWith({hooks, R"(SameCasterDo = "失效",)" + hooks,
                               R"(SameCasterDo = "叠加", MaxDoMerge = 2,)" + hooks,
                               R"(SameCasterDo = "共存",)" + hooks, R"(BePrevent = { "ward" })",
                               R"(Category = { "ward" })"});
  const char* const expected[][2] = {
      {"1 1", "ababaa"}, {"2 2", "aa"}, {"3x2 3", "aaa"}, {"4 4 4 4", "aaaa"}};
  for (int id = 0; const auto& [held, told] : expected) {
    ++id;
    for (const ObjUid caster : {7, 7, 7, 8}) Add(hero, id, {.CasterFid = caster});
    EXPECT_EQ(Held(hero), held);
    EXPECT_EQ(Told(), told);
    hero.GetBuffMgr().ClearAll();
    Told();
  }
  for (const int id : {6, 5, 99}) Add(hero, id);
  EXPECT_EQ(Held(hero), "6");
}

TEST_F(BuffMgrTest, LifeAndUpdatesGoByTheBattlesClock) {
  clsPlayer& hero =
      BeginWith({R"([1] = { Life = 2, Interval = 1, EventOnUpdate = do Announce("a") end,
                                 EventOnDestroy = do if BUFF.Life <= 0 then Announce("b") end end })",
                 R"([1] = { EventOnUpdate = do Announce("c") end })",
                 R"(SameCasterDo = "叠加", [1] = { Life = 1 })"});
  Add(hero, 1);
  Seconds(1.2);
  EXPECT_EQ(Told(), "a");
  CurBattle()->loop.Pause(true);
  Seconds(5);
  EXPECT_EQ(Told(), "");
  CurBattle()->loop.Pause(false);
  Seconds(1);
  EXPECT_EQ(Told(), "ab");

  Add(hero, 2);
  Add(hero, 3);
  Seconds(0.8);
  Add(hero, 3);
  Seconds(0.8);
  EXPECT_EQ(Held(hero), "2 3x2");
  EXPECT_EQ(Told(), "ccc");
  Seconds(0.4);
  EXPECT_EQ(Held(hero), "2");
}

TEST_F(BuffMgrTest, WhatABuffHoldsEndsWithIt) {
  BeginWith({R"(EffectId = { 990001 }, EffectPlayPoint = { "base" }, [1] = {
    EventOnCreate = do
      ChangeAttribute("增加全伤害加成", 10 + BUFF.TalentValue)
      GiveInvulnerability(); GiveSuperArmour(); StopAi(); RaiseShield("最大生命", 10)
    end,
    EventOnDestroy = do ChangeAttribute("增加全伤害加成", 50) end })",
             R"([1] = { EventOnCreate = do StopAi() end })"});
  clsMonster& monster = Spawn();
  const auto status = monster.GetAiMgr()->GetStatus();
  Add(monster, 1, {.TalentValue = 15});
  Add(monster, 2);
  EXPECT_DOUBLE_EQ(monster.GetAllDamageAdd(), 0.25);
  EXPECT_TRUE(monster.GetNoHurt() && monster.GetNoHitAct());
  EXPECT_THAT(Shown(monster), ElementsAre(990001));

  Del(monster, 1);
  HitInfo hit;
  EXPECT_EQ(monster.GetAllDamageAdd(), 0);
  EXPECT_FALSE(monster.GetNoHurt() || monster.GetNoHitAct());
  EXPECT_EQ(monster.shields.AbsorbDamage(5, hit), 5);
  EXPECT_THAT(Shown(monster), IsEmpty());
  EXPECT_TRUE(monster.GetAiMgr()->IsHeld());
  Del(monster, 2);
  EXPECT_FALSE(monster.GetAiMgr()->IsHeld());
  EXPECT_EQ(monster.GetAiMgr()->GetStatus(), status);
}

TEST_F(BuffMgrTest, AnAddAnewCostsNoneOfTheHealthThatItRaises) {
  BeginWith({R"([1] = { EventOnCreate = do ChangeAttribute("增加最大生命百分比", 50) end })"});
  clsMonster& monster = Spawn();
  const double plain = monster.GetMaxHp();
  Add(monster, 1);
  monster.SetHp(monster.GetMaxHp());
  Add(monster, 1);
  EXPECT_EQ(monster.GetHp(), std::floor(1.5 * plain));
  Del(monster, 1);
  EXPECT_EQ(monster.GetHp(), plain);
}

TEST_F(BuffMgrTest, AStunHoldsForAsLongAsAnyOfThemLasts) {
  const std::string release = "EventOnClientDestroy = do EndForceState() end }";
  BeginWith({"[1] = { EventOnClientCreate = do Stun() end, " + release,
             "[1] = { EventOnClientCreate = do Freeze() end, " + release});
  clsMonster& monster = SpawnDummy();
  Add(monster, 1);
  Add(monster, 2);
  Del(monster, 2);
  EXPECT_EQ(monster.GetState(), ActState::Stun);
  Del(monster, 1);
  EXPECT_EQ(monster.GetState(), ActState::Idle);
}

TEST_F(BuffMgrTest, AShieldThatIsUsedUpEndsItsBuff) {
  clsPlayer& hero = BeginWith({R"([1] = { EventOnCreate = do RaiseShield("最大生命", 1) end })"});
  const clsBuffObj* const shield = Add(hero, 1, {.AbsorbValue = 100});
  HitInfo hit;
  EXPECT_EQ(hero.shields.AbsorbDamage(600, hit), 0);
  EXPECT_EQ(shield->args.AbsorbValue, 500);
  EXPECT_EQ(hero.shields.AbsorbDamage(600, hit), 100);
  EXPECT_EQ(Held(hero), "");
}

TEST_F(BuffMgrTest, AHaloGrantsToThoseInsideUntilItOrItsOwnerEnds) {
  const std::string grants = R"(EventHaloEnter = do AddBuff(TP, 3); Announce("a") end,
                                EventHaloLeave = do EndBuff(TP, 3, nil, true); Announce("b") end })";
  BeginWith({R"([1] = { EventOnCreate = do CheckHalo(false, 300) end,
                        EventOnUpdate = do CheckHalo(false, 300) end,)" +
                 grants,
             R"([1] = { EventOnClientCreate = do StartClientHalo(false, 300) end,)" + grants, ""});
  clsMonster &first = SpawnDummy({100, 150}), &second = SpawnDummy({900, 150});
  for (const int halo : {1, 2}) {
    SCOPED_TRACE(halo);
    clsMonster& owner = SpawnDummy();
    const Vec3 near = first.GetPosition(), far = second.GetPosition();
    Add(owner, halo);
    EXPECT_EQ(Held(first) + "|" + Held(second) + "|" + Held(Hero()), "3||");
    first.SetPosition(far);
    second.SetPosition(near);
    Seconds(0.6);
    EXPECT_EQ(Held(first) + "|" + Held(second), "|3");
    Del(owner, halo);
    EXPECT_EQ(Told(), "abab");

    Add(owner, halo);
    CurBattle()->DelSceneObjByUid(owner.GetUid());
    EXPECT_EQ(Held(second), "");
    EXPECT_EQ(Told(), "ab");
    first.SetPosition(near);
    second.SetPosition(far);
  }
}

TEST_F(BuffMgrTest, WithinAFrameAFighterThinksThenRunsItsTimedSkillsThenChecksItsHalos) {
  Write("ai_cfg/z", R"(AiStatus = { own = mind("own") },
    AiSubChecker = { own = { rule(when 真(), do 发出事件("a") end) } })");
  Insert("monster_cfg", "怪物表 = {", R"([900] = monster("own", 20013) + fights(1081, "own"),)");
  WriteSkills({R"(AttackSkillEffect = do 发布事件("b") end)"});
  BeginWith({R"([1] = { EventOnClientCreate = do StartClientHalo(true, 300) end,
                        EventHaloEnter = do Announce("c") end,
                        EventHaloLeave = do Announce("c") end })"});
  clsMonster& monster = Spawn(900);
  Add(monster, 1);
  monster.passives.AddSkillOnUpdate(kSkill, 0);

  // Each round shifts the AI's frame by one against that of the halos.
  Lines frames;
  for (int round = 0; round < 3; ++round) {
    DEBUG_FLAG().PAUSEAI = true;
    Frames();
    Told();
    DEBUG_FLAG().PAUSEAI = false;
    for (int frame = 0; frame < 9; ++frame) {
      monster.SetPosition(Hero().GetPosition() + Vec3{0, 0, frame % 2 ? 200.0 : 600.0});
      Frames();
      frames.push_back(Told());
    }
  }
  EXPECT_THAT(frames, testing::Contains("abc"));
  EXPECT_THAT(frames, testing::Each(testing::AnyOf("b", "ab", "bc", "abc")));
}

TEST_F(BuffMgrTest, ALinkJoinsTheNearestFriendAndTearsWhenTheyPart) {
  const std::string tears =
      R"(EventOnUpdate = do MeasureLink(); if BUFF.m_LinkTargetDisSaq > 250000 then EndItself() end
         end })";
  BeginWith(
      {R"(LineEffect = 990002, ObjEffect = 990001,
                [1] = { EventOnCreate = do LinkToPartner(2, false, 2) end,)" +
           tears,
       "", "[1] = {" + tears,
       R"([1] = { EventOnUpdate = do if BUFF.m_LinkTargetDisSaq < 1 then EndItself() end end })"});
  clsMonster &owner = SpawnDummy(), &far = SpawnDummy({400, 150}), &near = SpawnDummy({200, 150});
  for (const int id : {1, 3, 4}) Add(owner, id);
  Seconds(1);
  EXPECT_EQ(Held(near) + "|" + Held(far), "2|");
  EXPECT_THAT(Shown(owner), ElementsAre(990002));
  EXPECT_THAT(Shown(near), ElementsAre(990001));

  near.SetPosition(near.GetPosition() + Vec3{600, 0, 0});
  Seconds(0.6);
  EXPECT_EQ(Held(owner) + "|" + Held(near), "3 4|");
  EXPECT_EQ(Shown(owner).size() + Shown(near).size(), 0u);
}

TEST_F(BuffMgrTest, AHookMayEndItsBuffOrItsOwner) {
  BeginWith({R"([1] = {
         EventOnCreate = do EndItself(); ChangeAttribute("增加全伤害加成", 10); GiveInvulnerability() end,
         EventOnDestroy = do EndItself(); Announce("a") end })",
             R"([1] = { EventOnClientCreate = do EndBuff(OP, 2) end })",
             R"([1] = { EventOnUpdate = do EndBuff(OP, 3); EndBuff(OP, 4) end })",
             R"([1] = { EventOnUpdate = do Announce("c") end })",
             R"([1] = { EventOnUpdate = do LoseHp(OP.MaxHp) end,
                        EventOnDestroy = do AddBuff(OP, 4); Announce("b") end })"});
  clsMonster& monster = SpawnDummy();
  EXPECT_EQ(Add(monster, 1), nullptr);
  for (const int id : {2, 3, 4}) Add(monster, id);
  Seconds(1);
  EXPECT_EQ(Held(monster) + Told(), "a");
  EXPECT_FALSE(monster.GetNoHurt() || monster.GetAllDamageAdd() != 0);

  Add(monster, 5);
  const Ref<clsMonster> gone = &monster;
  EXPECT_TRUE(FramesUntil([&] { return !gone; }));
  EXPECT_EQ(Told(), "b");
}

TEST_F(BuffMgrTest, ABuffThatAddsItselfWithoutEndIsStoppedWithAnError) {
  clsPlayer& hero =
      BeginWith({R"([1] = { EventOnCreate = do AddBuff(OP, 1) end })",
                 R"(SameCasterDo = "共存", [1] = { EventOnClientCreate = do AddBuff(OP, 2) end })",
                 R"([1] = { EventOnDestroy = do AddBuff(OP, 3) end })"});
  for (const int id : {1, 2, 3, 3}) Add(hero, id, By(hero));
  EXPECT_EQ(Held(hero), "1 2 3");
  EXPECT_THAT(std::exchange(errors, {}),
              ElementsAre(HasSubstr("存在死循环, BuffId=1"), HasSubstr("存在死循环, BuffId=2"),
                          HasSubstr("存在死循环, BuffId=3")));
}

TEST_F(BuffMgrTest, TriggersHearOfHitsByPriorityChanceAndCoolTime) {
  clsPlayer& hero = BeginWith(
      {R"(Priority = 2, OnHitEvent = true, [1] = { EffectTrigger = do Announce("a") end })",
       R"(OnHitEvent = true, [1] = { CoolTime = 1, EventTrigger = when IsHit(),
                                     EffectTrigger = do Announce("b") end })",
       R"(OnHitEvent = true, [1] = { Probability = 0, EffectTrigger = do Announce("c") end })",
       R"(OnSubHpEvent = true, [1] = {
           EffectTrigger = do LowerDamage("百分比", 30); TargetRegains("整值", 1) end })"});
  clsMonster& monster = SpawnDummy();
  for (const int id : {1, 2, 3, 4}) Add(monster, id);
  Run("扣除生命(101); 扣除生命(10)", hero, monster);
  EXPECT_EQ(Told(), "baa");
  EXPECT_EQ(monster.GetHp(), 100000 - 71 - 7 + 1);
  Seconds(1.1);
  Run("扣除生命(10)", hero, monster);
  EXPECT_EQ(Told(), "ba");
}

TEST_F(BuffMgrTest, TheHooksOfAKillingLossRunInOrderBeforeTheHealthFalls) {
  clsPlayer& hero =
      BeginWith({R"(OnAttackEvent = true, [1] = { EffectTrigger = do Announce("c") end })",
                 R"(OnKillMonsterEvent = true, [1] = { EffectTrigger = do Announce("b") end })",
                 R"(OnSubHpEvent = true, [1] = { EffectTrigger = do Announce("a") end })"});
  for (const int id : {1, 2, 3}) Add(hero, id);
  clsMonster& victim = SpawnDummy();
  victim.SetHp(10);
  std::string before;
  victim.AddEvent("test", {"Hp"}, [&](const Raised&) { before += Told(); });
  Run("扣除生命(10)", hero, victim);
  EXPECT_EQ(before, "abc");
  EXPECT_EQ(Told(), "");
}

TEST_F(BuffMgrTest, ASetBonusComesWithTheStageAndAgainAfterADeath) {
  clsPlayer& hero =
      BeginWith({R"(DriveType = 3, OnStageTypeEvent = true, OnFighterRebornEvent = true,
    [1] = { EventTrigger = when EntersStage() or Revives(),
            EffectTrigger = do GiveBuffTo("自己", 2) end })",
                 R"([1] = { EventOnCreate = do GiveSuperArmour() end })"});
  Add(hero, 1);
  EXPECT_EQ(Held(hero), "1 2");
  hero.DoDead();
  EXPECT_EQ(Held(hero), "1");
  hero.RebornPlayer(false);
  hero.immunity.UpdateNoHitAct();
  EXPECT_EQ(Held(hero), "1 2");
  EXPECT_TRUE(hero.GetNoHitAct());
}

TEST_F(BuffMgrTest, TheLevelComesFromTheAddOrItsSource) {
  clsPlayer& hero = BeginWith({R"([1] = { Life = 1 }, [2] = { Life = 2 }, [3] = { Life = 3 })"});
  UserMgr().Hero()->SetSkillGrooveVar(Table{{1, Table{{"SkillId", 55}, {"Level", 2}}}});
  const ObjUid uid = hero.GetObjUid();
  const std::pair<BuffArgs, double> cases[] = {
      {{.Level = 2}, 2},
      {{.Level = 9}, 1},
      {{.Level = 2, .Life = 8}, 8},
      {{.CasterFid = uid, .Param1 = "GalaxySkill", .Param2 = "3"}, 3},
      {{.CasterFid = 5, .Param1 = "GalaxySkill", .Param2 = "3"}, 1},
      {{.CasterFid = uid, .Param1 = "Skill", .Param2 = 55}, 2},
      {{.CasterFid = uid, .Param1 = "Missile", .Param2 = 3}, 1},
  };
  for (const auto& [args, life] : cases) EXPECT_EQ(Add(hero, 1, args)->GetLife(), life);
}

TEST_F(BuffMgrTest, TheScreenHearsOfBuffsByTheirViewMode) {
  clsPlayer& hero =
      BeginWith({"ViewMode = 4, [1] = { Life = 5 }", "ViewMode = 5",
                 R"(EffectId = { 990001 }, EffectPlayPoint = { "base" }, IsPlayByOwnSelf = true)"});
  clsMonster& monster = SpawnDummy();
  Lines heard;
  CurBattle()->AddEvent("view", {"BUFF_VIEW_EVENT_INFO", "BUFF_VIEW_EVENT_HEAD"},
                        [&](const Raised& raised) {
                          heard.push_back(Line(raised.name, raised.values.From(2)).substr(16));
                        });
  for (clsBaseFighter* const owner : std::array<clsBaseFighter*, 2>{&hero, &monster}) {
    Add(*owner, 2, {.Param4 = "30", .Param5 = 80});
    Del(*owner, 2);
    Add(*owner, 3);
  }
  Add(monster, 1);
  Del(monster, 1);
  CurBattle()->RemoveEvent("view");
  EXPECT_THAT(heard, ElementsAre("HEAD 2 1 0 30 80", "HEAD 2 1 0 0 100", "HEAD 2 1 0 0 100",
                                 "INFO 1 1 5", "HEAD 1 1 5", "INFO 1 1 0", "HEAD 1 1 0"));
  EXPECT_THAT(Shown(hero), ElementsAre(990001));
  EXPECT_THAT(Shown(monster), IsEmpty());
}

TEST_F(BuffMgrTest, OnlineItMirrorsTheServer) {
  clsPlayer& hero =
      BeginWith({R"(LineEffect = 990002, [1] = { Life = 1, EventOnCreate = do Announce("c") end,
    EventOnClientCreate = do Announce("a") end, EventOnClientDestroy = do Announce("b") end })",
                 "DriveType = 3"});
  const Value uid = hero.GetUid(), other = SpawnDummy().GetUid();
  const auto two = [](const Value& a, const Value& b) { return Table::List({a, b}); };
  const auto say = [](Name message, const Args& fields) {
    serverMessages().HandleLocal(message, fields);
  };
  global().IsLocalMode = false;
  EXPECT_EQ(Add(hero, 1), nullptr);

  const Table ids = two(1, 2), pids = two(41, 42), none = two(0, 0), texts = two("x,,y", "");
  say("c_buff_add", {uid, ids, Table::List({41}), none, none, none, texts});
  EXPECT_EQ(Held(hero), "");
  for (int i = 0; i < 2; ++i) say("c_buff_add", {uid, ids, pids, none, none, two(3, 1), texts});
  say("c_buff_effect_play", {uid, 41, Table::List({other})});
  Del(hero, 1);
  Seconds(1.5);
  EXPECT_EQ(Held(hero) + Told(), "1x3 2a");
  EXPECT_EQ(hero.GetBuffMgr().GetBuffById(1)->args.JoinParams(), "x,,y");
  EXPECT_THAT(Shown(hero), ElementsAre(990002));

  say("c_replace_buffpid", {uid, 41, 43});
  say("c_buff_del", {uid, 43, 1, "生命结束"});
  EXPECT_EQ(Held(hero) + Told(), "2b");
  EXPECT_THAT(Shown(hero), IsEmpty());

  global().IsLocalMode = true;
  EnterStage(101);
  EXPECT_TRUE(Hero().HasBuff(2));
  Hero().ResetBuffs();
  EXPECT_FALSE(Hero().HasBuff(2));
}

TEST_F(BuffMgrTest, SkillsAddAskAndDispel) {
  clsPlayer& hero = BeginWith({R"(Category = { "ice" }, BuffType = "减益", [1] = { Life = 7 })",
                               R"(SameCasterDo = "叠加")"});
  clsMonster& monster = SpawnDummy();
  const std::pair<const char*, const char*> steps[] = {
      {"加buff(Hitter, 1); 群体加buff(0, 2); 加buff(Hitter, 2)", "1 2x2"},
      {R"(if 是否有buff(Hitter, { 9, 1 }) and 当前buff层数(Hitter, 2) == 2 and 获取buff(Hitter, 1).Life == 7
          and 获取buff生命周期(1) == 7 and Buff加值(Hitter, { { 1, 5 }, { 9, 7 } }) == 5
          then 驱散buff(Hitter, 3, "减益") end)",
       "2x2"},
      {R"(改变buff值(Hitter, 2, 90); 改变buff值(Hitter, 2, 30)
          if 获取buff值(Hitter, 2) == 100 then 驱散buff(Hitter, 1, "buff2") end)",
       ""},
      {R"(加buff(Hitter, 1); 驱散buff(Hitter, 2, "ice"); 加buff(Hitter, 2); 群体删buff(0, 2))", ""},
      {"加buff(Hitter, 2, nil, 0.5); 加buff(Hitter, 2, nil, 0.5)", ""},
  };
  for (const auto& [effects, held] : steps) {
    Run(effects, hero, monster);
    EXPECT_EQ(Held(monster), held) << effects;
  }
  Seconds(0.6);
  monster.immunity.AddImmuneFromBuff("ice");
  Run("加buff(Hitter, 1)", hero, monster);
  EXPECT_EQ(Held(monster), "2");
}

TEST_F(BuffMgrTest, HealthThatIsPaidBecomesBloodMarks) {
  Write("buff", R"(make mark() = { Name = "mark" }
    BuffInfo = { [10012] = mark(), [10013] = mark(), [10014] = mark(), [10015] = mark(), [10016] = mark() })");
  clsPlayer& hero = BeginPlain();
  Run("魔血(25000)", hero, hero);
  EXPECT_EQ(Held(hero), "10014 10015");
  Run("魔血(5000)", hero, hero);
  EXPECT_EQ(Held(hero), "10014 10015 10016");
  EXPECT_EQ(hero.GetHp(), 70000);

  clsMonster& monster = SpawnDummy();
  Run("删除所有魔血()", hero, hero);
  Run("嘲讽()", hero, monster);
  EXPECT_EQ(Held(hero) + " " + Held(monster), "10013 10012");
}

// Before a hit is rolled, and once its damage is known.
TEST_F(BuffMgrTest, BothSidesOfAHitHearOfItAndMayChangeIt) {
  clsPlayer& hero =
      BeginWith({R"(OnProcessAttackEvent = true, [1] = { EffectTrigger = do Announce("a") end })",
                 R"(OnProcessHitEvent = true, [1] = { EffectTrigger = do Announce("b") end })",
                 R"(AfterAttackDamageEvent = true,
                    [1] = { EffectTrigger = do Announce("c"); RaiseDamage("攻击", "百分比", 50) end })"});
  clsMonster& dummy = SpawnDummy();
  Add(hero, 1);
  Add(dummy, 2);
  Add(hero, 3);
  EXPECT_EQ(Run("减生命()", hero, dummy).Damage, 1500);
  EXPECT_EQ(Told(), "abc");
  Give(dummy, {{"DodgeRate", 1}});
  EXPECT_TRUE(Run("减生命()", hero, dummy).IsMiss);
  EXPECT_EQ(Told(), "ab");
}

TEST_F(BuffMgrTest, ABuffMayBearThePriceOfASkill) {
  clsPlayer& hero =
      BeginWith({"OnConsumeEvent = true, [1] = { EffectTrigger = when true }",
                 R"(OnConsumeEvent = true, [1] = { EffectTrigger = do Announce("a") end })"});
  Give(hero, {{"Op", 60}, {"OpTimeRe", 0}});
  Add(hero, 2);
  Run("扣除能量(20)", hero, hero);
  EXPECT_EQ(hero.GetOp(), 40);
  Add(hero, 1);
  Run("扣除能量(20)", hero, hero);
  EXPECT_EQ(hero.GetOp(), 40);
  EXPECT_EQ(Told(), "aa");
}
