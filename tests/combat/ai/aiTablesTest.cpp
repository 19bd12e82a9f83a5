// The package's AI skills and skill groups at work.

#include <set>

#include "base/setting.h"
#include "combat/ai/aiFixture.h"
#include "combat/ai/jointAttack.h"
#include "combat/skill/skillInfo.h"
#include "core/text.h"
#include "world/model/description.h"
#include "world/model/shapeRow.h"

using Phase = AiAttack::Phase;
using testing::ElementsAre;

class AiTablesTest : public AiTest {
 protected:
  // A monster that is to fight on after its first skill has begun, and to finish its last attack.
  struct Trial {
    int group;
    Ref<clsMonster> monster;
    int framesLeft;
    bool hasBegun = false;
  };
  struct Outcome {
    std::set<int> neverBegan, neverEnded;
  };

  static std::vector<int> KeysOf(const std::string& table) {
    std::vector<int> keys;
    for (const auto& [key, row] : setting().Get("setting/" + table)) keys.push_back(key.Int());
    return keys;
  }

  // Monsters that are hurt and can summon meet the hero, some dozens at a time, one for each group.
  Outcome TryGroups(const std::vector<int>& groups, int seconds) {
    constexpr std::size_t kAtOnce = 40;
    std::string rows;
    for (const int group : groups) {
      rows += text::Format(R"([%d] = monster("own", 20013) + fights(%d) +
        { CallList = { 20001 }, CallNum = 1, CallMaxNum = 1, CallRadius = 100 },)",
                           {MonsterWith(group), group});
    }
    Insert("monster_cfg", "怪物表 = {", rows);
    Begin().immunity.OnNoHurt();

    Outcome outcome;
    std::vector<Trial> trials;
    auto next = groups.begin();
    for (int quiet = 0; quiet < kLongestWait && (next != groups.end() || !trials.empty());
         ++quiet) {
      for (; next != groups.end() && trials.size() < kAtOnce; ++next, quiet = 0) {
        trials.push_back(Start(*next, seconds));
      }
      Frames();
      std::erase_if(trials, IsOver);
    }
    for (const Trial& trial : trials) {
      (trial.hasBegun ? outcome.neverEnded : outcome.neverBegan).insert(trial.group);
    }
    outcome.neverBegan.insert(next, groups.end());
    return outcome;
  }

  // Those that the skills of a group, and of the groups below it, play by themselves.
  static void AddClipsOf(const SkillGroupRow& group, std::set<const SkillGroupRow*>& seen,
                         std::vector<Name>& clips) {
    if (!seen.insert(&group).second) return;
    std::vector<int> ids = group.SkillList;
    for (const SkillGroupRow::Entry& entry : group.Judgement) {
      ids.push_back(entry.Skill);
      if (entry.SkillGroup) AddClipsOf(*entry.SkillGroup, seen, clips);
    }
    for (const int id : ids) {
      const AiSkillRow* const skill = AiSkillRow::kTable.Find(id);
      if (!skill || skill->RealSkillId) continue;
      clips.insert(clips.end(), skill->ActionQue.begin(), skill->ActionQue.end());
    }
  }

 private:
  static constexpr int kLongestWait = 35 * 30;  // frames; a group may wait for a fight of 30 s

  static int MonsterWith(int group) { return 10000000 + group; }

  static Trial Start(int group, int seconds) {
    const Vec3 at = Hero().GetPosition() + StepTowards(group) * 250;
    clsMonster& monster = *AsMonster(AsFighter(&SpawnMonster(MonsterWith(group), {at.x, at.z})));
    monster.SetHp(1);
    AiOf(monster).threat.AddHatredValue(Hero(), 1);
    AiOf(monster).Run(AiStatus::Fight);
    return {group, &monster, seconds * 30};
  }

  static bool IsOver(Trial& trial) {
    if (!trial.monster || trial.monster->IsDead()) return trial.hasBegun;
    clsMonsterAi& ai = AiOf(*trial.monster);
    trial.monster->SetHp(1);
    if (!trial.hasBegun) {
      trial.hasBegun = ai.attack.GetPhase() == Phase::Using;
      if (!trial.hasBegun) EndCooldowns(ai);
      return false;
    }
    if (--trial.framesLeft > 0 || ai.attack.IsGoing2Atk()) return false;
    trial.monster->SelfDestroy();
    return true;
  }

  static void EndCooldowns(clsMonsterAi& ai) {
    for (clsMonsterSkill& skill : ai.skills.GetSkillDatas()) skill.LastTime = -skill.CD;
  }
};

TEST_F(AiTablesTest, WithEachGroupAMonsterFights) {
  const std::vector<int> groups = KeysOf("ai_group");
  ASSERT_GE(groups.size(), 491u);
  const Outcome outcome = TryGroups(groups, 10);
  EXPECT_THAT(outcome.neverBegan, ElementsAre(1017));              // it has no skill
  EXPECT_THAT(outcome.neverEnded, ElementsAre(1032, 1033, 1040));  // rays that stay on
}

TEST_F(AiTablesTest, EachSkillBeginsAndEnds) {
  constexpr int kFirstGroup = 20000000;
  std::vector<int> groups;
  std::string rows;
  for (const int skill : KeysOf("ai_skill")) {
    groups.push_back(kFirstGroup + skill);
    rows += text::Format("[%d] = inOrder({ %d }),", {groups.back(), skill});
  }
  Write("ai_group/own", rows);
  const Outcome outcome = TryGroups(groups, 0);
  EXPECT_THAT(outcome.neverBegan, IsEmpty());
  EXPECT_THAT(outcome.neverEnded,
              ElementsAre(kFirstGroup + 85, kFirstGroup + 86, kFirstGroup + 112));
}

// A clip that a model neither lists nor has a stand-in for would play, and strike nobody.
TEST_F(AiTablesTest, TheModelOfEachMonsterKnowsTheClipsOfItsSkills) {
  Lines unknown;
  for (const auto& [id, monster] : AttrSheet("MONSTER_CFG"_n, "怪物表"_n)) {
    if (monster["SkillGroupId"].Int() == 0) continue;
    const Name file = ShapeRow::kTable.At(monster["ShapeId"]).ConfigPathName;
    const ModelDescription& model = ModelDescription::kTable.At(file);
    std::set<const SkillGroupRow*> seen;
    std::vector<Name> clips;
    AddClipsOf(SkillGroupRow::kTable.At(monster["SkillGroupId"]), seen, clips);
    for (const Name clip : clips) {
      if (model.Animation.Has(clip) || model.BlowFor(clip)) continue;
      unknown.push_back(id.ToText() + " " + clip.Str());
    }
  }
  EXPECT_THAT(unknown, IsEmpty());
}

TEST_F(AiTablesTest, TheSwordBossChangesItsSkillsWithItsHealth) {
  Define(R"(ShapeId = 10110, ActionTemplet = "BOSS", AiName = "通用BOSSAI", SkillGroupId = 2752)");
  Begin();
  clsMonster& boss = Spawn(kOwn, {0, 400});
  EXPECT_THAT(NextSkills(boss, 2), ElementsAre(1011007, 1011001));
  boss.SetHp(boss.GetMaxHp() * 0.45);
  EXPECT_THAT(NextSkills(boss, 3), ElementsAre(1011023, 1011020, 1011008));
}

TEST_F(AiTablesTest, TheCrocodileBossSummonsOnceItIsHurt) {
  Define(R"(ShapeId = 10061, ActionTemplet = "BOSS", AiName = "通用BOSSAI", SkillGroupId = 2370)");
  Begin();
  clsMonster& boss = Spawn(kOwn, {0, 400});
  EXPECT_THAT(NextSkills(boss, 2), ElementsAre(1042105, 1042104));
  boss.SetHp(boss.GetMaxHp() * 0.45);
  EXPECT_THAT(NextSkills(boss, 1), ElementsAre(1042107));
  EXPECT_EQ(ObjsOf(ObjKind::Monster).size(), 4u);
}

TEST_F(AiTablesTest, TheDarkBossSummonsAndStrikesWithoutAVolume) {
  Define(R"(ShapeId = 19000, ActionTemplet = "BOSS", AiName = "通用BOSSAI", SkillGroupId = 2171)");
  clsPlayer& hero = Begin();
  Give(hero, {{"DodgeRate", 0}});
  clsMonster& boss = Spawn(kOwn, {0, 900});
  EXPECT_THAT(NextSkills(boss, 1), ElementsAre(2901002));
  ASSERT_EQ(ObjsOf(ObjKind::Monster).size(), 4u);  // two demons and an orb
  for (clsSceneObj* const other : ObjsOf(ObjKind::Monster)) {
    if (other != &boss) AsMonster(AsFighter(other))->SelfDestroy();
  }
  const double before = hero.GetHp();
  EXPECT_THAT(NextSkills(boss, 1), ElementsAre(2901001));
  EXPECT_LT(hero.GetHp(), before);
}

TEST_F(AiTablesTest, OnItsOwnRigEachBlowOfABossLands) {
  const struct {
    int shape, skill, blows;
  } cases[] = {{10000, 20130, 1}, {10000, 20131, 7}, {10000, 20134, 1},
               {10000, 20135, 2}, {10000, 20136, 1}, {10000, 20137, 8},
               {10001, 20139, 1}, {10001, 20140, 1}, {10040, 20152, 1}};
  std::string groups;
  for (const auto& c : cases) {
    const int id = 900000 + c.skill;
    groups += text::Format("[%d] = inOrder({ %d }),", {id, c.skill});
    Insert("monster_cfg", "怪物表 = {",
           text::Format(R"([%d] = monster("own", %d) + fights(%d),)", {id, c.shape, id}));
  }
  Write("ai_group/own", groups);
  clsPlayer& hero = Begin();
  Give(hero, {{"DodgeRate", 0}});
  const Vec3 middle = hero.GetPosition();
  for (const auto& c : cases) {
    hero.SetPosition(middle);
    clsMonster& boss = SpawnDummy({0, 250}, 900000 + c.skill);
    clsMonsterAi& ai = AiOf(boss);
    ai.threat.AddHatredValue(hero, 1);
    ai.attack.UseAtOnce(ai.skills.GetSkillDatas().front(), nullptr);
    ai.Stop();
    int blows = 0;
    double health = hero.GetHp();
    ASSERT_TRUE(FramesUntil([&] {
      if (hero.GetHp() < health) ++blows;
      health = hero.GetHp();
      return ai.attack.GetPhase() == Phase::Idle;
    }));
    EXPECT_EQ(blows, c.blows) << c.skill;
    boss.SelfDestroy();
  }
}

TEST_F(AiTablesTest, AHealerWaitsUntilAnAllyIsLow) {
  Define("SkillGroupId = 2160");
  Begin();
  clsMonster& healer = Spawn(kOwn, {0, 600});
  clsMonster& ally = SpawnDummy({500, 900});
  ally.SetHp(60000);
  EXPECT_FALSE(Reaches(healer, Phase::Using, 120));
  ally.SetHp(45000);
  EXPECT_THAT(NextSkills(healer, 1), ElementsAre(20190));
  EXPECT_GT(ally.GetHp(), 50000);
}

TEST_F(AiTablesTest, ASupporterHealsAnAllyThroughItsBuff) {
  Define("SkillGroupId = 1043");
  Begin();
  clsMonster& supporter = Spawn(kOwn, {0, 600});
  clsMonster& ally = SpawnDummy({500, 900});
  ally.SetHp(50000);
  EXPECT_THAT(NextSkills(supporter, 1), ElementsAre(120));
  EXPECT_TRUE(FramesUntil([&] { return ally.GetHp() > 50000; }, 90));
}

TEST_F(AiTablesTest, ATrooperRaisesItsShieldOnceItIsHurt) {
  Define("SkillGroupId = 2452");
  Begin();
  clsMonster& trooper = Spawn(kOwn);
  EXPECT_THAT(NextSkills(trooper, 1), ElementsAre(198));
  trooper.SetHp(trooper.GetMaxHp() * 0.65);
  EXPECT_THAT(NextSkills(trooper, 1), ElementsAre(2452101));
  EXPECT_GT(trooper.GetByName("AllDamageReduce"_n).Number(), 0);
}

// The rigs differ in the clips that they have.
TEST_F(AiTablesTest, EachCharactersKitHurtsWhoStandsBeforeIt) {
  const std::pair<int, int> rigsAndGroups[] = {
      {1001, 10007}, {1002, 10008}, {1003, 10010}, {1004, 10009}, {1005, 10015}, {1006, 10016},
      {1007, 10019}, {1009, 10018}, {1010, 10020}, {1012, 10023}, {1013, 10026}, {1014, 10024},
      {1018, 10025}, {1019, 10027}, {1021, 10028}, {1022, 10029}, {1024, 10030}};
  for (const auto& [rig, group] : rigsAndGroups) {
    Insert("monster_cfg", "怪物表 = {",
           text::Format(R"([%d] = monster("own", %d) + fights(%d),)", {900000 + rig, rig, group}));
  }
  clsPlayer& hero = Begin();
  const Vec3 middle = hero.GetPosition();
  // A heal, a blessing, a summons, two stances.
  const std::set<int> harmless{10004, 10214, 10302, 10304, 10503};
  for (const auto& [rig, group] : rigsAndGroups) {
    clsMonster& fighter = SpawnDummy({0, 200}, 900000 + rig);
    AiOf(fighter).threat.AddHatredValue(hero, 1);
    for (clsMonsterSkill& skill : AiOf(fighter).skills.GetSkillDatas()) {
      if (harmless.contains(skill.GetId())) continue;
      hero.SetPosition(middle);
      const bool isJoint = skill.GetRealSkill()->FetterSkillId != 0;
      Put(fighter, {0, isJoint && skill.row.NeedDistance ? 800.0 : 200.0});
      fighter.turning.FaceTo(hero, true);
      const double before = hero.GetHp();
      isJoint ? OnJointEvent(AiOf(fighter).context, hero, skill)
              : AiOf(fighter).attack.UseAtOnce(skill, nullptr);
      AiOf(fighter).Stop();
      ASSERT_TRUE(Reaches(fighter, Phase::Idle));
      Frames(15);  // a missile is still under way, or a further skill
      ASSERT_TRUE(FramesUntil([&] { return fighter.GetState() != ActState::Skill; }));
      EXPECT_LT(hero.GetHp(), before) << skill.GetId();
    }
    fighter.SelfDestroy();
  }
}
