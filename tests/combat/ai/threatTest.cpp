#include "combat/ai/aiFixture.h"

class ThreatTest : public AiTest {
 protected:
  using Fighters = std::vector<const clsBaseFighter*>;

  static Fighters TargetsOf(const clsMonster& monster, const AiSkillRow& skill) {
    AiOf(monster).targets.Forget();
    Fighters found;
    for (const auto& one : AiOf(monster).targets.GetTargetList(&skill)) found.push_back(one.Get());
    return found;
  }
};

TEST_F(ThreatTest, TheTargetChangesForATenthMoreAndATauntHoldsIt) {
  clsPlayer& hero = Begin();
  clsMonster& monster = SpawnDummy({0, 1200});
  clsMonster& ally = SpawnAlly({300, 0});
  clsHatredMgr& threat = AiOf(monster).threat;
  threat.TauntTarget(ally);
  EXPECT_EQ(threat.GetTarget(), nullptr);

  HitInfo hit;
  hit.Damage = 1000;
  threat.OnHit(&hero, hit);
  EXPECT_EQ(threat.GetHatred(hero), 1000);
  threat.AddHatredValue(ally, 1050);
  EXPECT_EQ(threat.GetTarget(), &hero);
  threat.AddHatredValue(ally, 60);
  EXPECT_EQ(threat.GetTarget(), &ally);
  threat.SubHatredValue(ally, 5000);
  EXPECT_EQ(threat.GetTarget(), &hero);

  Give(ally, {{"Atk", 30}, {"MagAtk", 40}});
  threat.TauntTarget(ally);
  EXPECT_DOUBLE_EQ(*threat.GetHatred(ally), 3100);
  threat.AddHatredValue(hero, 5000);
  EXPECT_EQ(TargetsOf(monster, {}), Fighters({&ally, &hero}));
  threat.ReleaseTaunt();
  EXPECT_EQ(TargetsOf(monster, {}), Fighters({&hero}));
}

TEST_F(ThreatTest, APlayerIsMindedLikeAnybodyElse) {
  const clsPlayer& hero = Begin();
  clsMonster& monster = SpawnDummy({0, 700}, kBrute);
  clsMonster& ally = SpawnAlly({0, 500});
  clsHatredMgr& threat = AiOf(monster).threat;
  ASSERT_TRUE(FramesUntil([&] { return threat.GetHatred(ally).has_value(); }));
  EXPECT_EQ(threat.GetHatred(ally), 1);
  EXPECT_EQ(threat.GetHatred(hero), 1);
  threat.AddHatredValue(ally, 0.2);
  Seconds(10);  // in which he only looks on
  EXPECT_EQ(threat.GetHatred(hero), 1);
  EXPECT_EQ(threat.GetTarget(), &ally);
}

TEST_F(ThreatTest, FoesGoForWhomThePlayerGuardsUntilSomebodyHurtsThemMore) {
  constexpr int kLamp = 79043;
  clsPlayer& hero = Begin();
  const clsMonster& monster = SpawnDummy({0, 300}, kBrute);
  clsHatredMgr& threat = AiOf(monster).threat;
  ASSERT_TRUE(FramesUntil([&] { return threat.GetTarget() == &hero; }));
  const clsMonster& lamp = Spawn(kLamp, {0, 900});
  EXPECT_TRUE(FramesUntil([&] { return threat.GetTarget() == &lamp; }));

  HitInfo hit;
  hit.Damage = 0.4 * monster.GetMaxHp();
  threat.OnHit(&hero, hit);
  EXPECT_EQ(threat.GetTarget(), &lamp);
  threat.OnHit(&hero, hit);
  EXPECT_EQ(threat.GetTarget(), &hero);
}

TEST_F(ThreatTest, EnemiesEnterByNearnessAndLeaveByDistanceOrDeath) {
  Define("MissingDistance = 1200");
  clsPlayer& hero = Begin();
  clsMonster& monster = SpawnDummy({0, 800}, kOwn);
  clsMonster& ally = SpawnAlly({0, 300});
  clsMonster& common = SpawnAlly({0, -1500});
  clsHatredMgr& threat = AiOf(monster).threat;
  threat.UpdateByCommonTarget(common, 0.5);
  threat.AddHatredValue(SpawnDummy(), 99);  // of its own camp
  Frames(10);
  EXPECT_EQ(TargetsOf(monster, {.TargetNum = 5}), Fighters({&ally, &hero, &common}));

  Put(ally, {0, -500});
  Frames(10);
  EXPECT_EQ(TargetsOf(monster, {.TargetNum = 5}), Fighters({&hero, &common}));
  common.DoDead();
  EXPECT_EQ(threat.GetCommonTarget(), nullptr);
  EXPECT_EQ(threat.GetTarget(), &hero);
}

TEST_F(ThreatTest, WhoHasJustDiedDoesNotTakeTheTargetOver) {
  clsPlayer& hero = Begin();
  clsHatredMgr& threat = AiOf(SpawnDummy({0, 1200})).threat;
  clsMonster &fallen = SpawnAlly({300, 0}), &third = SpawnAlly({-300, 0});
  threat.AddHatredValue(hero, 100);
  threat.AddHatredValue(fallen, 105);
  threat.AddHatredValue(third, 52);
  fallen.DoDead();
  EXPECT_EQ(threat.GetHatred(fallen), std::nullopt);
  threat.SubHatredValue(hero, 50);
  EXPECT_EQ(threat.GetTarget(), &hero);
}

TEST_F(ThreatTest, AFightingMonsterTurnsOnWhoThreatensItMost) {
  Begin();
  clsMonster& monster = Spawn(kMelee, {0, 300});
  ASSERT_EQ(NextSkills(monster, 1).size(), 1u);
  clsMonster& ally = SpawnAlly({1200, 0});
  AiOf(monster).threat.AddHatredValue(ally, 500);
  ASSERT_TRUE(Reaches(monster, AiAttack::Phase::Using));
  EXPECT_LE(Apart(monster, ally), 300 + ally.GetRadius());
}

TEST_F(ThreatTest, EachSkillHasItsOwnOrderOfTargets) {
  Begin();
  clsMonster& healer = SpawnDummy({0, 1000});
  clsMonster& a = SpawnDummy({100, 1000});
  clsMonster& b = SpawnDummy({200, 1000});
  clsMonster& c = SpawnDummy({300, 1000});
  SpawnDummy({900, 1000});
  Give(a, {{"MaxHp", 200}, {"Hp", 100}, {"Atk", 1}, {"DefRate", 0.2}});
  Give(b, {{"MaxHp", 100}, {"Hp", 50}, {"Atk", 500}, {"DefRate", 0.3}});
  Give(c, {{"MaxHp", 900}, {"Hp", 70}, {"Atk", 900}, {"DefRate", 0.1}});

  using enum TargetSelect;
  const std::pair<TargetSelect, Fighters> cases[] = {{LowestHp, {&b, &c, &a}},
                                                     {HighestDefRate, {&b, &a, &c}},
                                                     {HighestAtk, {&c, &b, &a}},
                                                     {Nearest, {&a, &b, &c}},
                                                     {LowestHpShare, {&c, &a, &b}}};
  AiSkillRow skill{.TargetType = TargetType::OtherFriend, .TargetNum = 5, .CheckArea = 500};
  for (const auto& [order, wanted] : cases) {
    skill.TargetSelectType = order;
    EXPECT_EQ(TargetsOf(healer, skill), wanted) << static_cast<int>(order);
  }
  EXPECT_EQ(AiOf(healer).GetCurTarget(), nullptr);  // in the same tick, by threat

  AiOf(healer).targets.LockTargetUid = b.GetObjUid();
  EXPECT_EQ(TargetsOf(healer, skill), Fighters({&b}));
  AiOf(healer).targets.LockTargetUid = AiTargets::kKeepTarget;
  EXPECT_EQ(TargetsOf(healer, skill), Fighters({&b}));
  b.DoDead();
  EXPECT_EQ(TargetsOf(healer, skill), Fighters({&c, &a}));
  EXPECT_EQ(TargetsOf(healer, skill), Fighters({&c}));
}
