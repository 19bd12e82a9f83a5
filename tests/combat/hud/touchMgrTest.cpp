#include <random>

#include "base/global.h"
#include "combat/battle/stageFrames.h"
#include "combat/hud/hudFixture.h"
#include "screen/scene/services.h"
#include "screen/view/settingDataMgr.h"

namespace {

using BattleInput = HudTest;

TEST_F(HudTest, TheLastBlowOfARowComesAgainByItsButton) {
  constexpr int kLastBlow = 1004;
  Play();
  SpawnDummy();
  const Ref<Button> button = Hud().Find<Button>("Btn6");
  EXPECT_TRUE(!button->IsEnabled() && button->GetAlpha() == 0);
  Down(PlaceOf("BaseSkillBtn"));
  EXPECT_TRUE(FramesUntil([&] { return button->IsEnabled(); }));
  EXPECT_GT(button->GetAlpha(), 0);
  Up(PlaceOf("BaseSkillBtn"));
  FramesUntil([] { return Hero().GetState() == ActState::Idle; });
  Click("Btn6");
  EXPECT_EQ(SkillCast(), kLastBlow);
  EXPECT_FALSE(button->IsEnabled());
  Seconds(7.5);
  EXPECT_TRUE(button->IsEnabled());
}

TEST_F(BattleInput, TheAttackButtonKillsAMonster) {
  Play();
  const Ref<clsMonster> monster = &Spawn();
  Down(PlaceOf("BaseSkillBtn"));
  EXPECT_TRUE(FramesUntil([&] { return !monster || monster->IsDead(); }));
}

TEST_F(BattleInput, EachKeyCastsItsSkill) {
  const std::pair<int, int> kCases[] = {{'H', 1001}, {'J', 1005}, {'K', 1006},
                                        {'L', 1007}, {'Y', 1008}, {'U', 1009}};
  Play().SetOp(100);
  for (const auto& [key, skill] : kCases) {
    Press(key);
    EXPECT_EQ(SkillCast(), skill);
    ASSERT_TRUE(FramesUntil([] { return Hero().GetState() == ActState::Idle; }));
  }
}

TEST_F(BattleInput, InTheArenaNobodyStrikesBeforeTheCountIsOverAndNoKeyLeadsTheHero) {
  LogIn();
  global().AutoFlag = true;
  const Vec3 start = Begin(109).GetPosition();
  Key(Const::VK_W, true);
  while (!CurBattle()->m_IsStartArenaFighting) {
    ASSERT_EQ(SkillCast(), 0);
    ASSERT_EQ(Hero().GetPosition(), start);
    Press(Const::VK_H);
  }
  EXPECT_TRUE(FramesUntil([] {
    EXPECT_FALSE(Hero().GetMoveCmd());
    return SkillCast() != 0;
  }));
}

TEST_F(BattleInput, KeysWalkAsSeenOnTheScreen) {
  const struct {
    std::string_view keys;
    Vec2 way;  // to the right and into the picture
  } kCases[] = {
      {"W", {0, 1}}, {"D", {1, 0}}, {"AD", {-1, 0}}, {"SW", {0, 1}}, {"SD", {0.707, -0.707}}};
  Play();
  for (const auto& [keys, way] : kCases) {
    for (const char key : keys) Key(key, true);
    Frames(15);
    const Vec3 step = math::normalize(Hero().GetPosition() - Hero().GetPrePosition());
    const Vec3 right = host().camera.Right(), ahead = math::cross(right, {0, 1, 0});
    EXPECT_LT(math::distance2({math::dot(step, right), math::dot(step, ahead)}, way), 0.1) << keys;
    for (const char key : keys) Key(key, false);
    EXPECT_FALSE(Hero().GetMoveCmd());
  }
}

TEST_F(BattleInput, ThreeFingersAtOnceLoseNoRelease) {
  Play();
  Down({160, 520}, 2);
  Down(PlaceOf("BaseSkillBtn"), 0);
  Down(PlaceOf("FirstSkillBtn"), 1);
  EXPECT_TRUE(Input().IsJoystickMove() && Input().GetBaseSkillKeyDown());

  Up({640, 100}, 0);
  EXPECT_FALSE(Input().GetBaseSkillKeyDown());
  EXPECT_TRUE(Input().IsSkillBtnDown(SkillSlot::FirstSkill));
  Up(PlaceOf("FirstSkillBtn"), 1);
  Up({160, 520}, 2);
  EXPECT_FALSE(Input().IsSkillBtnDown(SkillSlot::FirstSkill) || Input().IsJoystickMove());
  EXPECT_TRUE(FramesUntil([] { return Hero().GetState() == ActState::Idle; }));
}

TEST_F(BattleInput, NothingStaysHeldWhenInputIsTakenAway) {
  const std::function<void()> kWays[] = {
      [] { Input().EnableTouch(false); },
      [] { CurBattle()->CancelCurTouch(); },
      [this] { client.host.Inject(input::FocusLost{}); },
  };
  Play();
  for (const auto& takeAway : kWays) {
    Key('H', true);
    Key('W', true);
    takeAway();
    Frames(2);
    EXPECT_FALSE(Input().GetBaseSkillKeyDown() || Input().IsSkillBtnDown(SkillSlot::BaseSkill));
    EXPECT_FALSE(Hero().GetMoveCmd());
    Key('H', false);
    Key('W', false);
    Input().EnableTouch(true);
  }
}

TEST_F(BattleInput, AChargeIsReleasedOnceAndOnlyByItsOwnPress) {
  PlayWith({});
  std::vector<double> held;
  const auto charge = [&] {
    Input().NextFuncOnBtnUp(SkillSlot::FirstSkill, [&](double ms) { held.push_back(ms); });
  };
  charge();  // while nothing is held
  Click("FirstSkillBtn");
  EXPECT_THAT(held, IsEmpty());

  Down(PlaceOf("FirstSkillBtn"));
  charge();
  Frames(9);
  Up({10, 10});
  EXPECT_EQ(Input().presses.GetClickTime(HudButton::FirstSkill), 330);
  Seconds(0.2);
  EXPECT_EQ(Input().presses.GetClickTime(HudButton::FirstSkill), -1);
  Click("FirstSkillBtn");
  EXPECT_THAT(held, ElementsAre(330));
}

TEST_F(BattleInput, OnlyTheLastPressDuringASkillWaitsForIt) {
  PlayWith({});
  Click("FirstSkillBtn");
  Click("SecondSkillBtn");
  Click("ThirdSkillBtn");
  EXPECT_EQ(SkillCast(), kSkill + 1);
  FramesUntil([] { return SkillCast() != kSkill + 1; });
  EXPECT_EQ(SkillCast(), kSkill + 3);
  FramesUntil([] { return SkillCast() != kSkill + 3; });
  EXPECT_EQ(SkillCast(), 0);
}

TEST_F(BattleInput, ASkillThatIsPressedWhileTheHeroReelsComesWhenHeStands) {
  for (const bool attacks : {false, true}) {
    PlayWith({});
    if (attacks) Key('H', true);
    const Vec3& at = Hero().GetPosition();
    Hero().hits.OnHitBack(Hero(), {.end = {at.x, at.z}, .frames = 20, .stiff = 20});
    Click("FirstSkillBtn");
    EXPECT_EQ(Hero().GetState(), ActState::Stagger);
    FramesUntil([] { return SkillCast() == kSkill + 1; });
    EXPECT_EQ(SkillCast(), kSkill + 1) << "while attack is held: " << attacks;
    if (attacks) Key('H', false);
  }
}

TEST_F(BattleInput, AWindowJudgesTouchesButNotKeys) {
  PlayWith({});
  Input().SetLimitTouchTime(500, 99999999);
  Click("FirstSkillBtn");
  Click("CloseBtn");
  EXPECT_EQ(SkillCast(), 0);
  EXPECT_FALSE(CurBattle()->frames().Get(StageFrames::kExit));
  Key('J', true);
  EXPECT_EQ(SkillCast(), kSkill + 1);

  Down(PlaceOf("CloseBtn"));
  Seconds(0.6);
  Up(PlaceOf("CloseBtn"));
  EXPECT_TRUE(CurBattle()->frames().Get(StageFrames::kExit));
}

TEST_F(BattleInput, ALongPressShowsTheTipsUntilItEnds) {
  Play();
  Down(PlaceOf("FirstSkillBtn"));
  EXPECT_EQ(SkillCast(), 1005);
  Seconds(1.9);
  EXPECT_FALSE(Shows("破空刺"));
  Seconds(0.2);
  EXPECT_TRUE(Shows("破空刺"));
  Up({10, 10});
  EXPECT_FALSE(Shows("破空刺"));
}

TEST_F(BattleInput, TheCameraSwitchesOnlyWhileTheHeroStandsOrWalks) {
  PlayOwnStage("CameraInfo = { { 900, 700, 180 } }, CameraFree = true, NoMercenary = true");
  const Ref<CheckButton> button = Hud().Find<CheckButton>("ShotBtn");
  const bool wasFree = CurBattle()->m_IsCameraFree;
  Down(PlaceOf("ShotBtn"));
  Up({640, 360});  // no click
  EXPECT_EQ(button->IsChecked(), wasFree);
  Click("ShotBtn");
  EXPECT_EQ(settingDataMgr().SettingData.GetCameraFree(), !wasFree);

  Click("FirstSkillBtn");
  Click("ShotBtn");
  EXPECT_TRUE(Shows("切换镜头"));
  EXPECT_EQ(CurBattle()->m_IsCameraFree, !wasFree);
  EXPECT_EQ(button->IsChecked(), !wasFree);
}

TEST_F(BattleInput, AutoBattleIsRememberedForTheNextStage) {
  Play();
  Click("AutoFightBtn");
  EXPECT_TRUE(IsShown("ImageAutoFight"));
  Play();
  EXPECT_TRUE(IsShown("ImageAutoFight"));
  Click("AutoFightBtn");
  EXPECT_FALSE(IsShown("ImageAutoFight") || global().AutoFlag);
}

TEST_F(BattleInput, AutoBattleIsNotPassedOnToTheNextAccount) {
  Play();
  Click("AutoFightBtn");
  for_maker().Call("c_close_connection", {"已注销"});
  Seconds(1);
  LogIn("veteran");
  Play();
  EXPECT_FALSE(IsShown("ImageAutoFight"));
}

TEST_F(BattleInput, APartnersOfferShowsItsButtonForAWhile) {
  PlayWith({"", "FetterSkillId = 77,"});
  const int enemy = static_cast<int>(SpawnDummy().GetObjUid());
  clsMonster& partner = SpawnDummy({200, 0});
  const auto offer = [&](int id) {
    CurBattle()->DispatchEvent("FETTER_SKILL_EVENT", {enemy, id, Value(), &partner});
    return IsShown("FetterSkillBtn");
  };
  EXPECT_FALSE(offer(77)) << "from an enemy";
  partner.SetCamp(Hero().GetCamp());
  EXPECT_FALSE(offer(78));
  EXPECT_TRUE(offer(77));
  Frames(29);
  EXPECT_TRUE(offer(77));  // which gives it no more time
  Frames();
  EXPECT_FALSE(IsShown("FetterSkillBtn"));

  offer(77);
  Click("FetterSkillBtn");
  EXPECT_EQ(SkillCast(), kSkill + 1);
  EXPECT_FALSE(IsShown("FetterSkillBtn"));
}

TEST_F(BattleInput, NobodyIsOfferedWhoHasFallen) {
  PlayWith({"", "FetterSkillId = 77,"});
  clsMonster &enemy = SpawnDummy(), &partner = SpawnDummy({200, 0});
  partner.SetCamp(Hero().GetCamp());
  const auto offer = [&] {
    CurBattle()->DispatchEvent("FETTER_SKILL_EVENT", {enemy.GetUid(), 77, Value(), &partner});
    return IsShown("FetterSkillBtn");
  };
  ASSERT_TRUE(offer());
  enemy.SetHp(0);
  Frames();
  EXPECT_FALSE(IsShown("FetterSkillBtn") || offer());
}

TEST_F(BattleInput, CompanionsOfferJointAttacksInWhichBothStrike) {
  const struct {
    std::string account;
    int skill, answer;
  } kCases[] = {{"guest", 1005, 1112}, {"veteran", 1205, 8008}};
  DEBUG_FLAG().PAUSEAI = false;
  for (const auto& [account, skill, answer] : kCases) {
    LogIn(account);
    EnterStage(101);
    WaitForModel(Hero());
    SpawnDummy();
    const clsBaseFighter& companion = *AsFighter(ObjsOf(ObjKind::Mercenary).at(0));
    ASSERT_TRUE(FramesUntil([] { return IsShown("FetterSkillBtn"); }, 3000)) << account;
    Click("FetterSkillBtn");
    EXPECT_EQ(SkillCast(), skill);
    EXPECT_TRUE(IsShown("ComboView"));
    const auto joins = [&, answer = answer] {
      const SkillInfo* const cast = companion.casting.m_CurSkillInfo;
      return cast && cast->SkillId == answer;
    };
    EXPECT_TRUE(FramesUntil(joins, 30)) << account;
    for_maker().Call("c_close_connection", {"已注销"});
    Seconds(1);
  }
}

TEST_F(BattleInput, BannersOfJointAttacksTakeTurns) {
  PlayWith({R"(FetterSkillHead = "头像_小满",)", R"(FetterSkillHead = "头像_砚青",)"});
  const auto shows = [](Name picture) {
    const std::function<bool(Node&)> has = [&](Node& node) {
      if (!node.IsVisible()) return false;
      return node.As<Sprite>()->GetTexture().Str() == PicturePath(picture) ||
             std::ranges::any_of(node.ChildNodes(), [&](Node* child) { return has(*child); });
    };
    return has(*Hud().Layer());
  };
  for (const int id : {kSkill, 0, kSkill + 1}) Input().fetter.FetterHeadView(id);
  Seconds(1);
  EXPECT_TRUE(shows("头像_小满") && !shows("头像_砚青"));
  Seconds(2.2);
  EXPECT_TRUE(!shows("头像_小满") && shows("头像_砚青"));
}

TEST_F(BattleInput, AnyMixOfFingersAndKeysLeavesNothingHeld) {
  const Name kTargets[] = {"BaseSkillBtn", "FirstSkillBtn", "SecondSkillBtn", "FinalSkillBtn",
                           "BlinkBtn",     "ShotBtn",       "SightIcon"};
  const std::string_view kKeys = "HJKLYUWASD";
  Play();
  SpawnDummy();
  std::mt19937 dice(1);
  for (int turn = 0; turn < 1500; ++turn) {
    const int finger = static_cast<int>(dice() % 3);
    const Vec2 at = dice() % 6 ? PlaceOf(kTargets[dice() % std::size(kTargets)]) : Vec2{190, 540};
    switch (dice() % 4) {
      case 0: Down(at, finger); break;
      case 1: Drag(at, finger); break;
      case 2: Up(at, finger); break;
      default: Key(kKeys[dice() % kKeys.size()], turn % 2);
    }
  }
  for (const int finger : {0, 1, 2}) Up({}, finger);
  for (const char key : kKeys) Key(key, false);
  for (int button = 0; button < static_cast<int>(HudButton::kCount); ++button) {
    EXPECT_FALSE(Input().presses.IsHeld(static_cast<HudButton>(button))) << button;
  }
  EXPECT_TRUE(FramesUntil([] { return Hero().GetState() == ActState::Idle; }));
}

TEST_F(BattleInput, ATapOnAnNpcBeginsItsTalkAndADragDoesNot) {
  struct Quests : NpcTalkService {
    void Talk2Npc(int NpcId, bool, int) override { talks.push_back(NpcId); }
    std::vector<int> talks;
  };
  Quests& quests = client.Add<Quests>();
  client.Provide<NpcTalkService>(quests);
  LogIn();
  FramesUntil([] { return !ObjsOf(ObjKind::Npc).empty(); });
  clsSceneObj& npc = *ObjsOf(ObjKind::Npc).at(0);
  for (clsSceneObj* const other : ObjsOf(ObjKind::Npc)) other->SetPosition({});  // out of the way
  npc.SetPosition(BoundHero()->GetPosition() + Vec3{200, 0, 100});
  Seconds(1);
  Tap(Vec2{640, 60});
  const auto place = [&npc] {
    const Vec3 at = host().camera.Project(npc.GetPosition() + Vec3{0, 100, 0});
    return Vec2{at.x, Const::SCREEN_H - at.y};
  };
  const struct {
    const char* what;
    Vec2 down, farthest, up;  // from the NPC
    bool isTap;
  } kCases[] = {
      {"a drag away from it", {0, 0}, {100, 0}, {200, 0}, false},
      {"a drag towards it", {200, 0}, {100, 0}, {0, 0}, false},
      {"a drag there and back", {0, 0}, {200, 0}, {0, 0}, false},
      {"a tap beside it", {200, 0}, {200, 0}, {200, 0}, false},
      {"a tap", {0, 0}, {0, 0}, {0, 0}, true},
      {"a tap by a finger that trembles", {0, 0}, {30, 0}, {45, 0}, true},
  };
  constexpr int kOnTheStick = 1;
  for (const bool walks : {false, true}) {
    if (walks) Down({160, 570}, kOnTheStick);
    for (const auto& [what, down, farthest, up, isTap] : kCases) {
      SCOPED_TRACE(what);
      quests.talks.clear();
      const Vec2 at = place();
      Down(at + down);
      Drag(at + farthest);
      Drag(at + up);
      Up(at + up);
      EXPECT_EQ(quests.talks, std::vector(isTap, npc.GetByName("Id").Int()));
    }
  }
}

TEST_F(BattleInput, TheKeysWalkInTheCityToo) {
  LogIn();
  const Vec3 start = BoundHero()->GetPosition();
  Key('S', true);
  Frames(10);
  EXPECT_GT(math::distance3(BoundHero()->GetPosition(), start), 50);
}

}  // namespace
