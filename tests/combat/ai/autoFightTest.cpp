#include "base/global.h"
#include "base/settingPaths.h"
#include "combat/ai/auto/autoFightComp.h"
#include "combat/buff/buffMgr.h"
#include "combat/hud/hudFixture.h"
#include "record/sheetRows.h"
#include "record/userMgr.h"

namespace {

using testing::IsSupersetOf;
using testing::SizeIs;

class AutoFightTest : public HudTest {
 protected:
  static constexpr int kMinute = 60 * Const::FPS;

  static clsAutoFightComp& SwitchOn() {
    Input().SwitchAutoFight(true);
    return *Hero().GetAutoFight();
  }
  static Value Ask(const std::string& question) {
    return Rule<AutoContext>(ParseExpression(question))(Hero().GetAutoFight()->context);
  }
  static int Choice() {
    const AutoCmdRow* const row = GetCmdList(Hero().GetAutoFight()->context);
    return row ? row->id : 0;
  }

  // As in the arena, locked on to the rival.
  clsBaseFighter& BeginDuel() {
    Insert("stage/stage_cfg", "BaseStageCfg = {", R"([900] = {
      Name = "duel", SrcIds = { 100 }, StageType = 10, NoMercenary = true, AutoLock = true,
      Opponent = {
        HeroInfo = { Name = "rival", Level = 12, MLevel = 12, UseMid = 35010 },
        MercenaryInfo = { { Id = 35010 } } } },)");
    Write("maps/100",
          "PlayerAppearInfo = { { AreaX = 2048, AreaY = 1500 }, { AreaX = 2048, AreaY = 2500 } }");
    Begin(900);
    return *AsFighter(ObjsOf(ObjKind::ArenaPlayer).at(0));
  }

  // The skills that a fighter casts until something holds.
  template <class Holds>
  std::vector<int> CastsUntil(const Ref<clsBaseFighter>& fighter, Holds holds, int most) {
    std::vector<int> casts;
    int number = fighter->casting.m_CastNumber;
    const auto note = [&] {
      if (fighter && fighter->casting.m_CastNumber != number) {
        number = fighter->casting.m_CastNumber;
        casts.push_back(fighter->casting.m_CurSkillInfo->SkillId);
      }
      return holds(casts);
    };
    FramesUntil(note, most);
    return casts;
  }
  std::vector<int> NextCasts(std::size_t count, int most = 600) {
    return CastsUntil(
        HeroFighter(), [&](const auto& casts) { return casts.size() >= count; }, most);
  }
  std::vector<int> CastsToTheEnd(clsBaseFighter& fighter) {
    const auto isOver = [](const auto&) { return stage::InstMgr().run.end.IsWon().has_value(); };
    return CastsUntil(&fighter, isOver, 4 * kMinute);
  }
};

TEST_F(AutoFightTest, TheHeroWalksUpUsesItsSkillsInTheOrderOfItsGroupAndThenItsChainOfAttacks) {
  Give(Play(), {{"Op", 100}, {"Atk", 1}});
  const clsMonster& dummy = SpawnDummy({700, -900});
  SwitchOn();
  EXPECT_THAT(NextCasts(7), ElementsAre(1008, 1006, 1005, 1001, 1002, 1003, 1004));
  EXPECT_LT(dummy.GetHp(), dummy.GetMaxHp());
}

TEST_F(AutoFightTest, TheButtonSwitchesItAndAnyInputMakesItRest) {
  Play();
  SpawnDummy({0, 1800});
  Click("AutoFightBtn");
  ASSERT_TRUE(FramesUntil([] { return Hero().IsWalking(); }, 15)) << "that touch does not count";

  Key(Const::VK_S, true);
  Key(Const::VK_S, false);
  Seconds(2.5);
  EXPECT_FALSE(Hero().IsWalking());
  EXPECT_TRUE(FramesUntil([] { return Hero().IsWalking(); }, 30));

  Click("AutoFightBtn");
  EXPECT_FALSE(Hero().IsAutoFightting());
  EXPECT_THAT(NextCasts(1, 150), IsEmpty());
}

TEST_F(AutoFightTest, APressThatWaitsForTheTurnIsDroppedByAStopAndByTheSwitch) {
  Play().SetRotateSpeed(0.05);
  SpawnDummy({0, -150});
  for (const bool byStop : {true, false}) {
    Hero().SetRotationY(Const::PI);
    clsAutoFightComp& controller = SwitchOn();
    ASSERT_TRUE(FramesUntil([] { return Hero().turning.IsRotating(); }));
    byStop ? Input().UpdateTouchTime() : Hero().EnableAutoFight(false);
    EXPECT_TRUE(!byStop || controller.IsStopped());
    EXPECT_THAT(NextCasts(1, 80), IsEmpty());
  }
}

TEST_F(AutoFightTest, APressThatStartsNothingDoesNotBlockTheNext) {
  Play();
  SpawnDummy();
  Hero().progress.CmdEnd();
  const clsAutoFightComp& controller = SwitchOn();
  ASSERT_TRUE(FramesUntil([&] { return controller.IsUsingSkill(); }));
  ASSERT_EQ(SkillCast(), 0);
  Hero().progress.CmdInput();
  EXPECT_THAT(NextCasts(1, 15), SizeIs(1));
}

TEST_F(AutoFightTest, TheMarkStaysOnALivingEnemyWithinTheDistance) {
  Play();
  clsMonster& first = SpawnDummy({0, 900});
  clsAutoFightComp& controller = SwitchOn();
  controller.LockNearestEnemy(5000);
  clsMonster& second = SpawnDummy({0, -400});
  Give(SpawnDummy({100, 0}), {{"IgnoreHatred", true}});
  const auto markAfter = [&](double keep) {
    Hero().targets.SetRemindEnemy(&first);
    controller.LockNearestEnemy(keep);
    return Hero().targets.GetRemindEnemy();
  };
  EXPECT_EQ(markAfter(5000), &first);
  EXPECT_EQ(markAfter(100), &second);
  first.SetHp(0);
  EXPECT_EQ(markAfter(5000), &second);
  second.SetHp(0);
  EXPECT_EQ(markAfter(5000), nullptr);
}

TEST_F(AutoFightTest, AnEnemyWhoseBodyIsABoxIsStruckToo) {
  constexpr int kCrate = 11;
  Play();
  const int camp = SpawnDummy({0, 3000}).GetCamp();
  SpawnDummy({0, -400}, kCrate).SetCamp(camp);
  SwitchOn();
  EXPECT_THAT(NextCasts(1, 150), SizeIs(1));
}

TEST_F(AutoFightTest, ItWalksToEveryPointOfAGuideStepWithTheCameraBehind) {
  Write("maps/100", *client.host.files.Read("script/setting/maps/100.cfg") + R"(TriggerInfo = {
    { GuideId = 1, AreaX = 2048, AreaY = 3500 }, { GuideId = 1, AreaX = 600, AreaY = 3500 } })");
  Play();
  SwitchOn();
  for (const Vec3& point : {Vec3{2048, 0, 3500}, Vec3{600, 0, 3500}}) {
    EXPECT_TRUE(FramesUntil([&] { return GroundDistance(Hero().GetPosition(), point) < 40; }));
  }
  EXPECT_NEAR(math::RelativeRad(CurBattle()->GetCameraRadian(), Const::PI_2), 0, 0.1);
}

TEST_F(AutoFightTest, EachControllerKeepsTheTimesOfItsRules) {
  Insert("autofight_cfg", "使用技能组() end", ", Interval = 60000");
  Play();
  SpawnDummy();
  for (int round = 0; round < 2; ++round) {
    SwitchOn();
    EXPECT_THAT(NextCasts(2, 150), SizeIs(1));
    Input().SwitchAutoFight(false);
  }
}

TEST_F(AutoFightTest, TheFirstJudgementThatHoldsDecides) {
  Insert("autofight_cfg", "\nCmdGroup = {", R"(
    [1] = group(1000, { { Cond = when 真() }, { Cond = when 怒气达到(101), Cmd = 1001 },
                        { Cond = when 真(), Cmd = 1002 }, { Cond = when 真(), Cmd = 1003 } }),
    [2] = group(1000, { { Cond = when 真(), CmdGroup = 3 }, { Cond = when 真(), Cmd = 1003 } }),
    [3] = {},
    [4] = group(1000, { { Cond = when 真(), CmdGroup = 4 } }),)");
  Play();
  SwitchOn();
  for (const auto& [group, row] : {std::pair{1, 1002}, {2, 0}, {4, 0}, {0, 0}}) {
    Give(Hero(), {{"CmdGroupId", group}});
    EXPECT_EQ(Choice(), row) << group;
  }
  EXPECT_THAT(log, Contains(HasSubstr("自动战斗按键组嵌套不能超过20层")).Times(1));
}

TEST_F(AutoFightTest, TheGroupFollowsTheCharacterAndTheHealerWaitsForWounds) {
  Play().SetId(35005);
  Hero().SetUseMid(35005);
  Give(Hero(), {{"MaxHp", 1000}, {"Op", 0}});
  SwitchOn();
  for (const auto& [hp, row] : {std::pair{1000, 1300}, {950, 1301}, {800, 1303}}) {
    Hero().SetHp(hp);
    EXPECT_EQ(Choice(), row) << hp;
  }
}

TEST_F(AutoFightTest, OneWhoIsTransformedChoosesByTheSkillsOfItsForm) {
  Play().SetId(35022);
  Hero().SetUseMid(35022);
  Hero().SetOp(100);
  SwitchOn();
  Hero().StartFinalSkillCd(40);
  EXPECT_EQ(Choice(), 1803) << "the skill that both forms have comes first";
  Give(Hero(), {{"CmdGroupId", 1018}});
  EXPECT_EQ(Choice(), 1802);
  Hero().AddOwnBuff(1480);
  EXPECT_TRUE(FramesUntil([] { return Choice() == 1804; }, 1)) << "its other final skill is ready";
}

TEST_F(AutoFightTest, TheEntriesThatNoRuleCallsAnswerToo) {
  Play();
  Give(SpawnDummy({0, 600}), {{"MaxHp", 100}, {"Hp", 60}});
  Give(SpawnDummy({0, 1200}), {{"MaxHp", 1000}, {"Hp", 400}});
  SwitchOn();
  EXPECT_EQ(Ask("返回目标(5)")[1].Object<clsMonster>()->GetHp(), 400);
  EXPECT_EQ(Ask("返回目标(4, 5000, 0, 9)").AsTable().Count(), 2u);
  EXPECT_EQ(Ask("返回目标(4, 500)").AsTable().Count(), 0u);
  EXPECT_TRUE(Ask("血量少于(100) and not 血量少于(99) and not 判断是否可成功使用技能(1005)"));
  ASSERT_TRUE(FramesUntil([] { return Ask("正在移动()") == Value(true); }));
  Ask("停止移动()");
  EXPECT_FALSE(Hero().IsWalking() || Hero().following.GetFollower());
}

TEST_F(AutoFightTest, AfterTheCountBothSidesOfADuelFightUntilOneFalls) {
  clsBaseFighter& rival = BeginDuel();
  EXPECT_FALSE(Hero().IsAutoFightting() || rival.IsAutoFightting());
  ASSERT_TRUE(FramesUntil([&] { return Hero().IsAutoFightting() && rival.IsAutoFightting(); }));
  constexpr int kSafeWhileDown = 1020;
  EXPECT_TRUE(Hero().HasBuff(kSafeWhileDown) && rival.HasBuff(kSafeWhileDown));
  EXPECT_THAT(CastsToTheEnd(rival), IsSupersetOf({1001, 1002, 1005, 1006}));
  EXPECT_EQ(stage::InstMgr().run.end.IsWon(), Hero().GetHp() > 0);
  EXPECT_FALSE(Hero().IsAutoFightting());
  EXPECT_LT(Hero().GetHp(), Hero().GetMaxHp());
}

TEST_F(AutoFightTest, InADuelTheHeroWaitsUntilTheRivalCanBeHurt) {
  constexpr int kKnockedDown = 1019;
  clsBaseFighter& rival = BeginDuel();
  ASSERT_TRUE(FramesUntil([] { return Hero().IsAutoFightting(); }));
  AsPlayer(&rival)->EnableAutoFight(false);
  Seconds(3);
  rival.GetBuffMgr().AddBuff(kKnockedDown);
  Seconds(0.5);  // a blow may have begun
  EXPECT_THAT(NextCasts(1, 40), IsEmpty());
  EXPECT_THAT(NextCasts(1, 40), SizeIs(1));
}

// One that is missing when it is asked for stays so, and gives away that it was read in the fight.
TEST_F(AutoFightTest, TheTablesOfAFightAreReadBehindTheLoadingScreen) {
  DEBUG_FLAG().PAUSEAI = false;
  LogIn();
  global().AutoFlag = true;
  Begin(101);
  Files& files = client.host.files;
  std::map<std::string, std::vector<std::string>> tables;
  for (const SettingPath& known : kSettingPaths) {
    const std::string path = std::string("script/") + known.path;
    tables[known.path] = files.List(path);
    if (files.Exists(path + ".cfg")) tables[known.path] = {path + ".cfg"};
  }
  std::vector<std::string> hidden;
  for (const auto& [table, its] : tables) hidden.insert(hidden.end(), its.begin(), its.end());
  files.HidePackaged(hidden);
  CastsToTheEnd(Hero());
  files.HidePackaged({});
  for (const auto& [table, its] : tables) EXPECT_TRUE(its.empty() || setting().Get(table)) << table;
}

// Alone: without companions, through both gates.
TEST_F(AutoFightTest, EveryCharacterWinsTheMountainRoadWithAllItsSkills) {
  using enum SkillSlot;
  DEBUG_FLAG().PAUSEAI = false;
  LogIn();
  for (const auto& [id, companion] : UserMgr().Hero()->Roster()) companion->SetFight(0);
  global().AutoFlag = true;

  for (const MercenarySheetRow& row : MercenarySheetRow::kTable) {
    const int character = row.id;
    SCOPED_TRACE(character);
    UserMgr().Hero()->SetUseMid(character);
    Begin(101);
    ASSERT_EQ(Hero().GetMLevel(), UserMgr().Hero()->GetLevel());
    Hero().SetHp(std::floor(Hero().GetMaxHp() * 0.75));  // healers wait for wounds
    ASSERT_THAT(ObjsOf(ObjKind::Mercenary), IsEmpty());
    std::vector<int> skills;
    for (const SkillSlot slot : {BaseSkill, FirstSkill, SecondSkill, ThirdSkill, FinalSkill}) {
      skills.push_back(Hud().FindHeroSkill(slot)->SkillId);
    }
    EXPECT_THAT(CastsToTheEnd(Hero()), IsSupersetOf(skills));
    EXPECT_EQ(stage::InstMgr().run.end.IsWon(), true);
    EXPECT_FALSE(Hero().IsAutoFightting());
  }
}

}  // namespace
