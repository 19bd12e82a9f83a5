#include "combat/fighter/player.h"
#include "feature/badge.h"
#include "feature/growth/skills.h"
#include "feature/raisingFixture.h"
#include "screen/view/services.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"
#include "sim/stageFixture.h"

namespace {

class SkillsTest : public RaisingTest {
 protected:
  static constexpr int kCaptain = 35010, kReserve = 35012;
  static constexpr int kPoint = 1010, kCoins = 1001, kEnergy = 1003;

  static int LevelOf(int skill) { return learnt().GetSkillLevelById(skill); }
};

TEST_F(SkillsTest, APointAndCoinsRaiseASkillAsFarAsTheCompanionIs) {
  constexpr int kThrust = 1005;
  const double points = Held(kPoint), coins = Held(kCoins), power = Of(kCaptain).GetFighting();
  AskTwice("s_mercenary_skill_upgrade", {kCaptain, kThrust});
  EXPECT_EQ(LevelOf(kThrust), 3);
  EXPECT_EQ(Held(kPoint), points - 2);
  EXPECT_EQ(Held(kCoins), coins - 100 - 400);
  EXPECT_EQ(Of(kCaptain).GetFighting(), power + 2 * 40);
  for (int i = 0; i < 4; ++i) Ask("s_mercenary_skill_upgrade", {kCaptain, kThrust});
  EXPECT_EQ(LevelOf(kThrust), 6);  // a third of its own
  EXPECT_TRUE(Shows("伙伴需达到21级"));

  const double left = Held(kPoint);
  for (const auto& [companion, skill] : {std::pair(kCaptain, 1205),  // of somebody else
                                         {kCaptain, 1009},           // the dodge
                                         {35005, 8001}}) {           // of a stranger
    Ask("s_mercenary_skill_upgrade", {companion, skill});
  }
  EXPECT_EQ(Held(kPoint), left);
  EXPECT_EQ(LevelOf(1205) + LevelOf(8001), 2);
}

TEST_F(SkillsTest, PointsComeBackUpToTheLimit) {
  while (Held(kPoint) > 0) {
    const double left = Held(kPoint);
    for (const int skill : {1201, 1205, 1206, 1207, 1210}) {
      Ask("s_mercenary_skill_upgrade", {kReserve, skill});
    }
    ASSERT_LT(Held(kPoint), left);
  }
  Ask("s_mercenary_skill_upgrade", {kCaptain, 1005});
  EXPECT_TRUE(Shows("技能点不足"));
  EXPECT_EQ(LevelOf(1005), 1);
  for (const auto& [minutes, points] : {std::pair(4, 0), {6, 2}, {600, 35}}) {
    client.host.time.SetWall(client.host.time.Wall() + minutes * 60);
    Ask("s_skill_spt", {});
    EXPECT_EQ(Held(kPoint), points) << minutes;
  }
  client.host.time.SetWall(client.host.time.Wall() + 600 * 60);
  Ask("s_mercenary_skill_upgrade", {kCaptain, 1005});
  EXPECT_EQ(LevelOf(1005), 2);
  EXPECT_EQ(Held(kPoint), 34);  // none for the time for which they were full
}

TEST_F(SkillsTest, WhoBuysPointsGoesOnAtOnce) {
  uiMgr().Show("SkillMainView");
  Seconds(1);
  const double points = Held(kPoint);
  Tap("购买");
  Seconds(0.5);
  Tap("确定");
  Seconds(1);
  EXPECT_EQ(Held(kPoint), points + 10);
  EXPECT_NE(global().BlockWaitting, BLOCKWAIT_ING);
}

TEST_F(SkillsTest, EnergyRaisesTalentsWhichStrengthenItsCompanionAtOnce) {
  constexpr int kAttack = 37, kThrust = 38, kOfAStranger = 17;
  const double attack = Of(kCaptain).GetByName("Atk").Number();
  const double power = Of(kCaptain).GetFighting();
  EXPECT_EQ(Held(kEnergy), 100);
  AskTwice("s_gift_upgrade", {kAttack});
  EXPECT_EQ(learnt().GetGiftLevelById(kAttack), 1);
  EXPECT_TRUE(Shows("超核能量不足"));
  EXPECT_EQ(Held(kEnergy), 50);
  EXPECT_GT(Of(kCaptain).GetByName("Atk").Number(), attack);
  EXPECT_EQ(Of(kCaptain).GetFighting(), power + 50 + 39);  // its own worth, and that of 1 %
  for (const int talent : {kOfAStranger, 132, 9999}) Ask("s_gift_upgrade", {talent});
  EXPECT_EQ(Held(kEnergy), 50);

  Get(kEnergy, 5000);
  for (int i = 0; i < 11; ++i) Ask("s_gift_upgrade", {kThrust});
  EXPECT_EQ(learnt().GetGiftLevelById(kThrust), 10);
  EXPECT_TRUE(Shows("已达到最高等级"));
}

TEST_F(SkillsTest, TheWindowRaisesWhatIsChosenAndBadgesCallUntilNothingCanBe) {
  constexpr int kTalents = 22;
  Seconds(2);
  EXPECT_EQ(RedDotMgr().ResultOf(kTalents), 1);
  ShowSkillMainView();
  Frames();
  Tap("回风斩");
  Frames();
  Tap("强化");
  Seconds(0.5);
  EXPECT_EQ(LevelOf(1006), 2);
  ReleaseSkillMainView();
  for (const char* const talent : {"剑气凌霄", "破空刺·锋锐"}) {
    ShowSkillMainView({kCaptain, 2});
    Frames();
    Tap(talent);
    Frames();
    Tap("升级");
    Seconds(0.5);
    EXPECT_TRUE(Shows(std::string(talent) + "   Lv.1"));
    ReleaseSkillMainView();
  }
  Seconds(2);
  EXPECT_EQ(RedDotMgr().ResultOf(kTalents), 0);
}

TEST_F(SkillsTest, TheListOfWaysTellsWhatEachHasBrought) {
  ShowStrongMainView();
  Seconds(0.5);
  EXPECT_TRUE(Shows("+220"));
  Tap(Vec2{952, 196});  // the first of them
  Frames();
  const Name way = uiMgr().GetCurUiName();
  EXPECT_NE(way, "StrongMainView"_n);
  Ask("s_mercenary_skill_upgrade", {kCaptain, 1005});
  uiMgr().Release(way);
  Seconds(0.5);
  EXPECT_TRUE(Shows("+260"));
}

TEST_F(SkillsTest, NothingLeadsOnToWhatIsAtItsTop) {
  constexpr int kMost = 70;
  for (const bool isAtTop : {false, true}) {
    ShowStrongMainView();
    Seconds(0.5);
    EXPECT_EQ(Shows("已达到最高"), isAtTop);
    EXPECT_EQ(client.Get<MercenaryService>().IsAtTop("武器"), isAtTop);
    ReleaseStrongMainView();
    for (const auto& [id, companion] : UserMgr().Hero()->Roster()) {
      if (companion->GetFight() == 1) companion->SetWeaponEnhanceLv(kMost);
    }
  }
}

class PractisedTest : public StageTest {};

TEST_F(PractisedTest, LevelsCountInAStageButNotInADuel) {
  constexpr int kCaptain = 35010, kYard = 101, kDuel = 109, kThrust = 1005, kThrustTalent = 38;
  LogIn();
  for_caller().Send("s_mercenary_skill_upgrade", {kCaptain, kThrust});
  for_caller().Send("s_gift_upgrade", {kThrustTalent});
  for (const auto& [stage, level] : {std::pair(kYard, 2), {kDuel, 0}}) {
    EnterStage(stage);
    Seconds(0.5);
    const clsPlayer& hero = *AsPlayer(HeroFighter());
    EXPECT_EQ(LevelIn({hero.CombatSkillInfo.begin(), hero.CombatSkillInfo.end()}, kThrust), level);
    EXPECT_EQ(hero.CombatGiftInfo.contains(kThrustTalent), level > 0);
  }
}

TEST_F(SkillsTest, PointsCanBeBoughtThreeTimesADay) {
  constexpr int kDiamond = 1002;
  Get(kDiamond, 500);
  const double diamonds = Held(kDiamond), points = Held(kPoint);
  for (int i = 0; i < 4; ++i) Ask("s_skill_spt_buy", {});
  EXPECT_EQ(Held(kDiamond), diamonds - 120);
  EXPECT_EQ(Held(kPoint), points + 30);
}

TEST_F(SkillsTest, TheirOlderWindowsLeadToItsPages) {
  for (const auto& [key, power] :
       {std::pair("SkillGiftView", "天赋战力"), {"SkillView", "技能战力"}}) {
    uiMgr().Show(key);
    Seconds(0.5);
    EXPECT_EQ(uiMgr().GetCurUiName(), "SkillMainView"_n);
    EXPECT_TRUE(Shows(power));
  }
}

}  // namespace
