#include "base/setting.h"
#include "combat/buff/buffFixture.h"

// By their numbers, as tables that arrive by update call them.
using BuffEntriesTest = BuffTest;

TEST_F(BuffEntriesTest, EveryNumberHasItsFunction) {
  for (int i = 1; i <= 118; ++i) EXPECT_TRUE(Book<BuffContext>().Has(i)) << i;
  for (int i = 1; i <= 38; ++i) EXPECT_TRUE(Book<BuffCheckContext>().Has(i)) << i;
}

TEST_F(BuffEntriesTest, TheTableCheckFollowsWhatHooksHandToSkills) {
  Write("buff/test", R"(BuffInfo = { [1] = { Name = "own", [1] = {
    EventOnCreate = do 111("nowhere"); 108(OP, 9419, { BuffId = 7 }) end } } })");
  EXPECT_THAT(setting().CheckTables(),
              testing::UnorderedElementsAre(testing::HasSubstr("no skill function nowhere"),
                                            testing::HasSubstr(" 7")));
}

// The hero, at half of its health, holds the buff. A step is an event: "D" it deals 100, "T" it
// takes 100, in lower case as a miss; "C" it deals a critical combo hit, "K" it takes a lethal one,
// "S" it hurts itself.
TEST_F(BuffEntriesTest, ChecksKnowTheirEventsAndRemember) {
  clsPlayer& hero = BeginWith({""});
  clsMonster& foe = SpawnDummy();
  hero.SetHp(50000);
  clsBuffObj& buff = *Add(hero, 1, {.Param2 = "5", .Param3 = 2});

  using enum BuffEvent;
  struct Case {
    const char* check;
    BuffEvent event;
    std::string steps, answers;  // "-" is an event that no check has for its own
  };
  const Case cases[] = {
      {"1()", Attack, "D-", "10"},
      {"2(OP, { 1 })", SubHp, "-DT-", "0101"},
      {"2(TP, { 1 })", SubHp, "D", "0"},
      {"3()", SubHp, "dDd-", "0111"},
      {R"(4("肉质"))", SubHp, "dDdT", "0110"},
      {R"(4("机械"))", SubHp, "D", "0"},
      {R"(5("百分比", 60, "小于"))", HpChange, "TD-", "100"},
      {R"(5("整值", 50000, "other"))", HpChange, "T", "1"},
      {"6()", SubHp, "TD", "10"},
      {"7()", SubHp, "tTd", "100"},
      {R"(8("怪物"))", SubHp, "StT-", "0011"},
      {"9()", SubHp, "TK", "01"},
      {"10()", MonsterAngry, "-D-", "011"},
      {R"(11(OP, 50, "大于"))", SubHp, "D", "0"},
      {R"(11(OP, 50, "等于"))", SubHp, "DT", "10"},
      {"12(1)", KillMonster, "-D-", "011"},
      {"12(2) or 12(1, 0) or 12(2, 1)", KillMonster, "D", "0"},
      {"13()", PlainHit, "Tt", "10"},
      {"14()", SubHp, "C-D-", "1100"},
      {"15(-5)", BuffEvent::StageType, "D", "0"},
      {"16()", PlainAttack, "D-", "10"},
      {"17()", SubHp, "CD", "10"},
      {"18(TP)", SubHp, "T-Dt", "1100"},
      {"19()", KillMonster, "-D-", "011"},
      {"20()", SubHp, "DTS", "100"},
      {"20(true)", SubHp, "S", "1"},
      {R"(21(TP, 60, "小于"))", SubHp, "TD", "10"},
      {"22() and 26() and not 27()", BuffEvent::StageType, "D-", "10"},
      {R"(23("大于", 100000))", SubHp, "DT", "10"},
      {R"(24("小于%", 50))", SubHp, "TDS", "100"},
      {"25() and 28() and not 29()", Hit, "TS-", "100"},
      {"30() and 31() and not 32()", FighterReborn, "D-", "10"},
      {"33()", Consume, "-D-", "011"},
      {R"(34(TP, 90, "大于"))", AttackDamage, "DT-", "100"},
      {R"(35("肉质"))", ProcessAttack, "-D-", "011"},
      {"36()", ProcessHit, "T-", "10"},
      {"37()", HitDamage, "T-", "10"},
      {"38()", UseSkill, "TD-", "011"},
  };
  for (const Case& each : cases) {
    buff.Event.reset();
    std::string answers;
    for (const char step : each.steps) {
      const bool takes = step == 'T' || step == 't' || step == 'K';
      HitInfo hit;
      hit.Damage = step == 'K' ? 50000 : 100;
      hit.IsMiss = std::islower(step) != 0;
      hit.ComboNum = hit.IsCrit = step == 'C';
      BuffOccasion occasion{step == '-' ? Update : each.event, &hero, &foe, &hit, 5, takes ? 1 : 2};
      if (takes) std::swap(occasion.OP, occasion.TP);
      if (step == 'S') occasion.TP = &hero;
      const BuffCheckContext context{{occasion, buff, hero}};
      answers += Evaluate(std::string("when ") + each.check, context) ? '1' : '0';
    }
    EXPECT_EQ(answers, each.answers) << each.check;
  }
}

// A monster holds buff 1, which the hero has cast. The hero is TP.
class BuffEffectsTest : public BuffTest {
 protected:
  void SetUp() override {
    WriteSkills({R"(AttackSkillEffect = do 扣除生命(HitInfo.ValueCache.Level) end,
                    HitSkillEffect = do 扣除生命(Attacker.Atk) end)"});
    BeginWith({R"(LineEffect = 990002)", "", R"(Category = { "ice" })"});
    owner = &SpawnDummy();
    Renew();
  }
  void Renew() {
    for (clsBaseFighter* const each : std::array<clsBaseFighter*, 2>{owner, &Hero()}) {
      each->GetBuffMgr().ClearAll();
      each->SetHp(50000);
    }
    buff =
        Add(*owner, 1,
            {.CasterFid = Hero().GetObjUid(), .Param1 = "Skill", .Param2 = 55, .SkillId = kSkill});
    hit = {};
    hit.Damage = 101;
  }
  Value Do(const std::string& code) {
    const auto kept = buff->shared_from_this();
    const BuffContext context{{BuffEvent::SubHp, owner, &Hero(), &hit}, *buff, *owner};
    return Evaluate("do " + code + " end", context);
  }

  clsMonster* owner = nullptr;
  clsBuffObj* buff = nullptr;
  HitInfo hit;
};

TEST_F(BuffEffectsTest, AddAndDeleteBuffs) {
  const std::pair<const char*, const char*> cases[] = {
      {"1(TP, 2); 2({ OP.Uid, 12345 }, 3)", "1 3|2"},
      {"58(TP, 2); 58(TP, 2, { CasterFid = 5 }); 11(TP, 2, nil, true)", "1|2"},
      {"58(TP, 2); 58(TP, 2, { CasterFid = 5 }); 11(TP, 2)", "1|"},
      {"2(TP, 2); 50(TP, 2, 1); 10(TP, 2)", "1|2"},
      {"2(TP, 2); 23(2); 83()", "|"},
      {R"(33(100, { "ice" }); 2(OP, 3); 2(OP, 2))", "1 2|"},
      {R"(48("目标", 2, 3); 92("自己", 2); 48("来源", 2, 3))", "1 3|"},
      {R"(91(nil, nil, 2); 91("友方", 3000, 3); 91("友方怪物", 3000, 3))", "1|2"},
      {"93(true, 100, false, 2); 93(true, 500, false, 3, true)", "|3"},
      {"96({ 7, 1 }, 2); 96(7, 3); 101(3); 97(TP.Id, 3)", "1 2|3"},
      {"100(TP, { { 0, 2 }, { 1, 3 } }); 100(OP, { 1, 3, 0, 1 })", "3|2"},
  };
  for (const auto& [code, held] : cases) {
    Renew();
    Do(code);
    EXPECT_EQ(Held(*owner) + "|" + Held(Hero()), held) << code;
  }

  Renew();
  Do("1(TP, 2, 1, { DamagePercent = 8 }, 6); 83()");
  EXPECT_EQ(Held(Hero()), "");
  Seconds(1.1);
  const BuffArgs& added = Hero().GetBuffMgr().GetBuffById(2)->args;
  EXPECT_EQ(added.JoinParams(), "Skill,55,1,,6");
  EXPECT_EQ(added.DamagePercent, 8);
}

TEST_F(BuffEffectsTest, ChangeNumbersAndAnswer) {
  const std::pair<const char*, Value> cases[] = {
      {"63(10.2); return OP.Hp", 49989},
      {"64(10); return OP.Hp", 50010},
      {R"(39("整值", 7); 39("other", 7); return OP.Hp)", 49993},
      {R"(12("other", 15); return OP.Hp)", 50000},
      {R"(19(TP, "最大血量百分比", 10); 19(BUFF.ObjList, "当前血量百分比", 10); return TP.Hp)",
       66000},
      {R"(19(OP, "整值", 999999); return OP.Hp)", 100000},
      {R"(26(TP, "增加全伤害加成", 50); return TP.AllDamageAdd)", 0.5},
      {"107(TP, 990001, { Level = 3 }); return TP.Hp", 49997},
      {"108(0, 990001); 57(); return OP.Hp", 48000},
      {R"(111("扣除生命", 4); 111("unknown"); return OP.Hp)", 49996},
      {"50(TP, 2, 90); 50(TP, 2, 25); return 51(TP, 2)", 100},
      {"50(TP, 2, -200); 51(TP, 2); return BUFF.m_BuffValue", 0},
      {"49(OP, 1); return BUFF.m_Result and not 49(TP, 1)", true},
      {"return 112(0, 1) + 112(0, 1, 0) + 112(0, 1, 1)", 2},
      {R"(return 116("1") and 117(OP.ShapeId) and not 113())", true},
      {"return 102(0, 7) and not 102(0, 7) and not 103(0, 7)", true},
      {"return 104(0.5, 4)", false},
      {"34(); 35(); 36(); 37(); return OP.NoHurt or OP.NoHitAct", false},
      {"71(); let was = OP.DefaultNoHitAct; 70(); return was and not OP.NoHitAct", true},
  };
  for (const auto& [code, result] : cases) {
    Renew();
    EXPECT_EQ(Do(code).ToText(), result.ToText()) << code;
  }

  Hero().SetOp(0);
  buff = Add(Hero(), 2);
  Evaluate("do 65(30); 69(10) end", BuffContext{{.OP = &Hero()}, *buff, Hero()});
  EXPECT_EQ(Hero().GetOp(), 20);
}

TEST_F(BuffEffectsTest, ChangeTheHit) {
  const std::pair<const char*, double> cases[] = {
      {R"(17("百分比", 30))", 71},
      {R"(17("整值", 500))", 0},
      {R"(31("近战攻击", "百分比", 10))", 112},
      {R"(47("百分比", 10))", 111},
      {R"(14("整值", 60); 15())", 41},
      {R"(14("最大血量百分比", 1); 15())", 0},
      {"18(); 25()", 101},
      {R"(47("整值", 49899); 18())", 49999},
  };
  for (const auto& [code, damage] : cases) {
    Renew();
    Do(code);
    EXPECT_EQ(hit.Damage, damage) << code;
  }
  Renew();
  Do(R"(13(OP, "百分比", 200); 16("最大血量百分比", 1); 53("整值", 2))");
  EXPECT_THAT((std::array{hit.AttackerRegain, hit.HitterRegain, hit.CritPerc}),
              ElementsAre(202, 1000, 2));
}

TEST_F(BuffEffectsTest, ActOnTheOwner) {
  clsMonster& it = *owner;
  const double scale = it.body.GetPrimevalScale();
  const std::pair<const char*, std::function<bool()>> steps[] = {
      {"3()", [&] { return it.GetCurState() == "眩晕"_n; }},
      {"4(); 8()", [&] { return it.GetCurState() == "冰冻"_n; }},
      {"9(); 44(); 27(); 28(); 38(); 42(); 43()", [&] { return it.IsIdle(); }},
      {"73(3, 25)", [&] { return std::abs(it.motion.m_ExtraSpeed->y - 25) < 1e-6; }},
      {"73(4, 25); 73(5, 1)", [&] { return std::abs(it.motion.m_ExtraSpeed->y + 25) < 1e-6; }},
      {"74()", [&] { return !it.motion.m_ExtraSpeed; }},
      {"61(50); 62(20); 59(); 60()", [&] { return it.GetAiMgr()->threat.GetHatred(Hero()) >= 30; }},
      {"87(5); 89(6); 88(5)",
       [&] { return it.reactions.m_IsBounceEffect + it.reactions.m_IsRaiseEffect == 6; }},
      {"90(); 75(); 76(); 94()", [&] { return it.strikes.m_IsDamageChangeHeal; }},
      {"95(); 99(false)", [&] { return it.weapons.m_IsHideWeapon; }},
      {"99(true); 40(0.5)", [&] { return it.GetEntity()->GetScale() == 0.5; }},
      {"41()", [&] { return it.GetEntity()->GetScale() == scale; }},
      {"29(-50)", [&] { return it.GetEntity()->GetSpeedScale() == 0.5; }},
      {"30(); 109(); 24()", [&] { return Shown(it) == std::vector{990002}; }},
      {R"(20("LimitMove"); 21("LimitMove"); 68(990001, "base"); 115(2, 1); 54(); 114(0, "body"))",
       [&] { return it.IsAlive(); }},
      {R"(98(nil, "a"); 84("b"))", [&] { return Told() == "b"; }},
      {"32(1, 2, 100); 32(1, 2, 0)", [&] { return ObjsOf(ObjKind::Monster).size() == 3; }},
      {"86(); 3(); 4()", [&] { return it.GetState() == ActState::Dead; }},
  };
  for (const auto& [code, holds] : steps) {
    Do(code);
    EXPECT_TRUE(holds()) << code;
  }
}

TEST_F(BuffEffectsTest, RunTheFunctionsOfSkills) {
  const std::pair<const char*, Value> cases[] = {
      {R"(72(990001, 500, 1, 1, nil, "center", true); return TP.Hp == 50000 - OP.Atk)", true},
      {"72(990001, 500, 2, 1, 990001, nil, false, true); return OP.Hp", 49000},
      {"67(500, 7); return TP.Hp", 49993},
      {"66(10); return OP.Hp", 49990},
      {R"(85(990001); 105("FirstSkillBtn", 3); 52(990001); 78(); 80(); 22("待机"))", {}},
  };
  for (const auto& [code, result] : cases) {
    Renew();
    EXPECT_EQ(Do(code).ToText(), result.ToText()) << code;
  }
  EXPECT_EQ(owner->casting.m_NextAutoCastSkill, kSkill);
  Do("106(990001, { 1 }, { 0 }, { 100 }, { 0 })");
  EXPECT_TRUE(FramesUntil([] { return ObjsOf(ObjKind::Monster).size() == 2; }));
}

TEST_F(BuffEffectsTest, EachBuffArmsASkillOfItsOwn) {
  Do("110(990001, 1, 0, 100, 0, 1); 110(990001, 5, 0, 100, 0, 1)");
  buff = Add(*owner, 2);
  Do("110(990001, 20, 0, 100, 0, 1)");
  owner->passives.DoSkillOnLocalAttack(Hero(), SkillInfo::kTable.At(SkillInfo::kMonsterHit), hit);
  EXPECT_EQ(Hero().GetHp() + owner->GetHp(), 100000 - 25);
}

TEST_F(BuffEffectsTest, AFloorBoostRaisesAttackAndHealth) {
  clsMonster& monster = Spawn();
  const double attack = monster.GetAtk(), health = monster.GetMaxHp();
  Add(monster, 90603);
  EXPECT_NEAR(monster.GetAtk(), attack * 2.2, 2);
  EXPECT_NEAR(monster.GetMaxHp(), health * 1.18, 2);
  monster.SetHp(monster.GetMaxHp());
  Del(monster, 90603);
  EXPECT_EQ(monster.GetHp(), health);
}
