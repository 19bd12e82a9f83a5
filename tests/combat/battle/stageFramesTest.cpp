#include <random>

#include "base/battleClock.h"
#include "base/global.h"
#include "combat/battle/frame/merDetailFrame.h"
#include "combat/battle/stage/leave.h"
#include "combat/battle/stageFrames.h"
#include "combat/buff/buffMgr.h"
#include "combat/hud/hudFixture.h"
#include "combat/services.h"
#include "core/text.h"
#include "record/messageMgr.h"
#include "screen/view/services.h"
#include "screen/view/settingDataMgr.h"
#include "world/component/moveComp.h"

namespace {

// The frames as a player meets them: read from the screen, and tapped.
class StageFramesTest : public HudTest {
 protected:
  using enum StageFrames::Slot;
  static constexpr Vec2 kAside{200, 100};

  static clsStageFrame* Frame(StageFrames::Slot slot) {
    return CurBattle() ? CurBattle()->frames().Get(slot) : nullptr;
  }
  bool Opens(StageFrames::Slot slot) {
    return FramesUntil([&] { return Frame(slot) != nullptr; }, 200);
  }
  void Fall() {
    FramesUntil([] { return !Hero().GetNoHurt(); });  // a revival protects it for a while
    Run("扣除生命(9999999)", Hero(), Hero());
    ASSERT_TRUE(FramesUntil([] { return Frame(kReborn) || Frame(kPassFail); }));
    Seconds(1);
  }
  void Pause() {
    Click("CloseBtn");
    Seconds(0.6);
  }
  bool IsBackInCity(int withinFrames = 100) {
    return FramesUntil([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); },
                       withinFrames);
  }
  void ExpectLostAndLeftByATap() {
    ASSERT_TRUE(Opens(kPassFail));
    Tap(kAside);
    EXPECT_FALSE(stage::InstMgr().run.end.IsAsking());  // not in its opening
    Seconds(1.5);
    Tap(kAside);
    EXPECT_TRUE(IsBackInCity());
    EXPECT_THAT(StateLine(), HasSubstr("stage=none result=lost"));
  }
};

TEST_F(StageFramesTest, TheDevelopersResultBeginsTheFightAnew) {
  clsCombatScene& battle = EnterStage();
  SpawnMonster(1, {2048, 2600});
  const Value before = stage::InstMgr().GetStageUid();
  battle.frames().ShowResult(false);
  EXPECT_TRUE(Shows("你输了，大侠请重新来过!"));
  battle.frames().ShowResult(true);
  EXPECT_TRUE(Shows("是在下输了,你赢了"));
  Seconds(0.4);
  Tap("再来一次");
  ASSERT_TRUE(FramesUntil(
      [&] { return stage::InstMgr().GetStageUid() != before && !loading().IsLoading(); }));
  EXPECT_THAT(ObjsOf(ObjKind::Monster), IsEmpty());
  EXPECT_TRUE(HeroFighter() && !Frame(kResult));
}

TEST_F(StageFramesTest, TheGateOffersTheStagesEachTimeTheHeroWalksIn) {
  LogIn();
  Seconds(1);
  const auto walkTo = [&](double z) {
    BoundHero()->SetPosition({2048, 0, z});
    Seconds(0.5);
    return uiMgr().IsUiShow("StageView");
  };
  ASSERT_TRUE(walkTo(200));
  EXPECT_TRUE(Shows("山道关卡") && Shows("不使用复活"));
  Tap(Vec2{1180, 56});
  EXPECT_FALSE(walkTo(180));
  EXPECT_FALSE(walkTo(600));
  ASSERT_TRUE(walkTo(200));
  Tap("开始挑战");
  Tap("出战");
  EXPECT_TRUE(FramesUntil([] { return stage::InstMgr().GetCurrentId() == 101; }));
  EXPECT_FALSE(uiMgr().IsUiShow("StageView"));
}

TEST_F(StageFramesTest, ANewcomerSeesAWayToTheStagesAndWalksIntoIt) {
  LogIn();
  Seconds(2);
  EXPECT_TRUE(Shows("关卡传送门"));
  Key(Const::VK_W, true);
  Seconds(0.3);
  Key(Const::VK_A, true);
  EXPECT_TRUE(FramesUntil([] { return uiMgr().IsUiShow("StageView"); }, 60));
}

TEST_F(StageFramesTest, TheHeroIsRevivedForARisingPriceAndThenLosesForGood) {
  PlayOwnStage("RebornTimes = 2, NoMercenary = true");
  const double gold = UserMgr().Hero()->GetGold();
  for (const auto& [button, price] : {std::pair{"复活 (2/2)", "20"}, {"复活 (1/2)", "40"}}) {
    Fall();
    EXPECT_THAT(Texts(), testing::Contains(price));
    Tap(button);
    ASSERT_TRUE(FramesUntil([] { return !Frame(kReborn) && Hero().IsIdle(); }));
    EXPECT_EQ(Hero().GetHp(), Hero().GetMaxHp());
    EXPECT_FALSE(CurBattle()->ai.IsAiStop());
  }
  EXPECT_EQ(UserMgr().Hero()->GetGold(), gold - 60);
  Fall();
  ExpectLostAndLeftByATap();
}

TEST_F(StageFramesTest, TheCountdownFailsTheStageButWaitsForAPaidRevival) {
  Play();
  Fall();
  Seconds(14);
  ASSERT_TRUE(Frame(kReborn));
  faults.delay = 60;
  Tap("复活 (99/99)");
  ASSERT_TRUE(FramesUntil([] { return !Frame(kReborn); }));
  ASSERT_FALSE(Frame(kPassFail));
  Seconds(3);

  UserMgr().Hero()->SetGold(0);
  Fall();
  Tap("复活 (98/99)");
  EXPECT_TRUE(FramesUntil([&] { return Shows("钻石不足"); }, 10));
  Seconds(15);
  ExpectLostAndLeftByATap();
}

TEST_F(StageFramesTest, ATrialThatIsWonOverTheFallenHeroIsNotLostToTheCountdown) {
  PlayOwnStage("StageType = 4, RebornTimes = 1, NoMercenary = true");
  Fall();
  simulation().FinishStage();
  EXPECT_TRUE(FramesUntil([this] { return Shows("战斗结束"); }, 300));
  Seconds(20);
  EXPECT_FALSE(Frame(kReborn) || Frame(kPassFail));
}

TEST_F(StageFramesTest, GivingUpARevivalAsksOnceMore) {
  Play();
  Fall();
  const auto tap = [this](const char* text) {
    Tap(text);
    Seconds(0.3);  // no double tap
  };
  tap("放弃");
  tap("取消");
  EXPECT_TRUE(Frame(kReborn) && !Frame(kExitConfirm));
  tap("放弃");
  tap("确定");
  EXPECT_FALSE(Frame(kReborn) || Frame(kExitConfirm));
  ExpectLostAndLeftByATap();
}

TEST_F(StageFramesTest, TimeRunsOutButNotInThePauseNorWhileTheHeroMayRise) {
  PlayOwnStage("TimeLimit = 6, RebornTimes = 1");
  MessageMgr().ShowMessage("小心", clsMessageMgr::kCombatInfo);
  EXPECT_TRUE(Shows("小心"));
  Pause();
  EXPECT_FALSE(Shows("小心"));
  Seconds(8);
  Tap("继续战斗");
  Seconds(1);
  Fall();
  const std::string left = TextOf("TimeLab");
  for (int frame = 0; frame < 8 * Const::FPS; ++frame) {
    Frames();
    ASSERT_EQ(TextOf("TimeLab"), left) << frame;
  }
  Tap("复活 (1/1)");
  Seconds(1);
  ASSERT_FALSE(Frame(kExit) || Frame(kPassFail) || CurBattle()->IsPause());
  ExpectLostAndLeftByATap();
}

TEST_F(StageFramesTest, AMonstersSkillSurvivesThePause) {
  Play();
  DEBUG_FLAG().PAUSEAI = false;
  clsMonster& monster = Spawn();
  const AiAttack& attack = monster.GetAiMgr()->attack;
  const auto isStriking = [&] { return attack.GetPhase() == AiAttack::Phase::Using; };
  ASSERT_TRUE(FramesUntil(isStriking));
  const clsMonsterSkill* const skill = attack.GetCurSkill();
  const Name clip = monster.GetActionComp().GetCurAction();
  Pause();
  Seconds(8);
  Tap("继续战斗");
  ASSERT_TRUE(FramesUntil([] { return !CurBattle()->IsPause(); }));
  EXPECT_TRUE(isStriking());
  EXPECT_EQ(attack.GetCurSkill(), skill);
  EXPECT_EQ(monster.GetActionComp().GetCurAction(), clip);
}

// Buffs, cooldowns, delayed effects, what asks how long ago something was, and the meter.
TEST_F(StageFramesTest, TheClockOfTheBattleStandsInThePause) {
  constexpr int kFrozen = 1001;
  PlayOwnStage("TimeLimit = 600");
  clsMonster& monster = SpawnDummy();
  clsMonsterSkill& skill = monster.GetAiMgr()->skills.GetSkillDatas().front();
  Run("减生命()", Hero(), monster);
  skill.StartCooling();
  skill.CD = 4000;
  bool isLate = false;
  Hero().Delay(3, [&] { isLate = true; });
  clsBuffObj* const buff = monster.GetBuffMgr().AddBuff(kFrozen, {.Life = 4});
  ASSERT_TRUE(buff);
  Seconds(2);
  const std::int64_t sinceHit = battleClock().NowMs() - monster.health.m_LastDamagedTime;
  Pause();
  Seconds(1);
  const std::string rate = TextOf("DpsLab1");
  Seconds(20);
  EXPECT_FALSE(isLate);
  EXPECT_EQ(TextOf("DpsLab1"), rate);
  Tap("继续战斗");
  ASSERT_TRUE(FramesUntil([] { return !CurBattle()->IsPause(); }));
  EXPECT_NEAR(battleClock().NowMs() - monster.health.m_LastDamagedTime, sinceHit, 100);
  EXPECT_TRUE(skill.IsCooling() && monster.HasBuff(kFrozen));
  Seconds(2.2);
  EXPECT_FALSE(skill.IsCooling() || monster.HasBuff(kFrozen));
  EXPECT_TRUE(isLate);

  Hero().SetMoveCmd(0);
  Frames(2);
  Hero().SetMoveCmd({});
  Seconds(1);
  const std::int64_t lastMove = Hero().GetCompObj<clsMoveComp>()->GetLastMoveTime();
  EXPECT_NEAR(battleClock().NowMs() - lastMove, 1000, 100);
}

TEST_F(StageFramesTest, ThePauseTellsTheGoalsAndGivesUp) {
  Play(101);
  Hero().OnPickUp(1001, 35);
  Pause();
  EXPECT_TRUE(Shows("120秒内通关") && Shows("已获得金币：35"));
  Tap("退出关卡");
  EXPECT_TRUE(IsBackInCity());
  EXPECT_THAT(StateLine(), HasSubstr("result=lost"));
}

TEST_F(StageFramesTest, WhoStandsBeforeABossIsAskedOnceMore) {
  constexpr int kChief = 4;
  Play();
  Spawn(kChief);
  Pause();
  Tap("退出关卡");
  Tap("取消");
  EXPECT_TRUE(Frame(kExit) && !Frame(kExitConfirm));
  Tap("退出关卡");
  Tap("确定");
  EXPECT_TRUE(IsBackInCity());
}

TEST_F(StageFramesTest, SettingsHoldOnlyOnceTheyAreSaved) {
  Play();
  const clsSettingData& stored = settingDataMgr().SettingData;
  for (const bool saves : {false, true}) {
    Pause();
    for (const char* const text : {"设置", "流畅", "小", "开启", "战况", "设置"}) Tap(text);
    saves ? Tap("保存") : Tap(Vec2{970, 160});
    Seconds(0.6);
    EXPECT_FALSE(Frame(kExit));
    EXPECT_EQ(stored.GetFrameQuality(), saves ? SettingDataMgr::LOW : SettingDataMgr::HIGH);
    EXPECT_EQ(stored.GetVideoVolume(), saves ? 0.3 : 1);
    EXPECT_EQ(stored.GetPowerSaving(), saves);
  }
}

TEST_F(StageFramesTest, TheStarsShowWhatWasMetRollTheRewardsAndLeaveByThemselves) {
  Play(101);
  CurBattle()->frames().ShowEvaluate({2, {1, 3}, 3});
  ASSERT_TRUE(Opens(kEvaluate));
  for (int tenth = 0; tenth < 44; ++tenth) {
    Tap(kAside);
    Frames(2);
  }
  Seconds(1.5);
  ASSERT_TRUE(Frame(kEvaluate));
  for (const int star : {1, 2, 3}) {
    EXPECT_EQ(Frame(kEvaluate)->Comp(Numbered("StarLab", star)).GetColor(),
              star == 2 ? 0x808080u : 0x00FFFFu);
    EXPECT_EQ(Frame(kEvaluate)->Comp(Numbered("StarImage", star)).Children().empty(), star == 2);
  }
  EXPECT_THAT(Texts(), testing::IsSupersetOf({"等级 18", "12/270", "+4", "+48", "400"}));
  EXPECT_FALSE(IsBackInCity(100));
  EXPECT_TRUE(IsBackInCity(150 + 30 * 30));  // what has dropped shows for half a minute
}

TEST_F(StageFramesTest, AFailureOffersTheOpenWaysToGetStronger) {
  Play();
  for (const int feature : {5, 8}) {  // companions and weapons
    client.Get<FuncOpenService>().NewFuncOpen(feature, 0);
  }
  CurBattle()->frames().ShowPassFail();
  Seconds(1.6);
  EXPECT_TRUE(Shows("升级技能") && !Shows("培养伙伴") && !Shows("强化武器"));
  Tap(Vec2{640, 446});
  EXPECT_TRUE(global().Skill);
  EXPECT_TRUE(IsBackInCity());
}

TEST_F(StageFramesTest, AStageOfEachTypeIsWonLostAndGivenUpByTapsAlone) {
  std::string table = *client.host.files.Read("script/setting/stage/stage_cfg.cfg"), rows;
  for (int type = 1; type < kStageTypes; ++type) {
    rows += text::Format(
        R"([%d] = { Name = "s", SrcIds = { 100 }, NoMercenary = true, StageType = %d },)",
        {900 + type, type});
  }
  const std::string_view sheet = "BaseStageCfg = {";
  Write("stage/stage_cfg", table.insert(table.find(sheet) + sheet.size(), rows));
  const std::map<int, std::string> kWindows{
      {STAGE_STORY_EXPEND_TYPE, "FigureWillView"}, {STAGE_TRIAL_TYPE, "TrialView"},
      {STAGE_ONHOOK_TYPE, "OnHookView"},           {STAGE_ARENA_TYPE, "AthleticsView"},
      {STAGE_MONSTERNEST_TYPE, "NestView"},        {STAGE_BONUS_TYPE, "NestView"},
      {STAGE_EXPEDITION_TYPE, "FBExpeditionView"}, {STAGE_ELITE_TYPE, "StageView"}};
  for (int type = 1; type < kStageTypes; ++type) {
    for (const std::string_view end : {"won", "lost", "given up"}) {
      SCOPED_TRACE(Line(std::string(end), {type}));
      EnterStage(900 + type);
      Seconds(0.5);
      const StageTraits& traits = stage::Traits();
      if (end == "given up") {
        CurBattle()->frames().ShowExitFrame();
        if (!traits.isCamp) Tap("退出关卡");
        const bool isDuel = traits.isSyncPvp || traits.isArenaLike;
        if (traits.isCamp || isDuel) Tap("确定");  // it asks once more
      } else if (traits.isArenaLike) {
        stage::EndDuel(end == "won");
      } else if (end == "won" && traits.ending == StageTraits::Ending::Nest) {
        simulation().FinishStage();  // the server has to hear of it, for its reward leads on
      } else {
        for_maker().Call("c_result_stage", {900 + type, end == "won" ? 0 : 1, 30, 0});
      }
      for (int tap = 0; tap < 30 && CurBattle(); ++tap) {
        Seconds(0.5);
        Tap(kAside);
      }
      ASSERT_TRUE(IsBackInCity());
      Seconds(0.5);
      const auto window = kWindows.find(type);
      // A duel that is given up is a lost one.
      const bool isOpen = window != kWindows.end() && (end != "given up" || traits.isArenaLike);
      EXPECT_EQ(uiMgr().GetCurUiName().Str(), isOpen ? window->second : "");
      uiMgr().CloseAllUi();
    }
  }
}

TEST_F(StageFramesTest, TheArenaTellsARiseInRankAndOffersTheBestToShareIt) {
  struct Arena : LadderService {
    std::optional<ArenaRanks> GetArenaRanks() const override { return ranks; }
    ArenaRanks ranks;
  } arena;
  const struct {
    LadderService::ArenaRanks ranks;
    bool isWon;
    std::string rise;
    bool shares;
  } cases[] = {{{-1, 500, 1, 1, 1}, true, "首次进入排名", true},
               {{1200, 1000, 1, 1, 1}, true, "上升 200 名", false},
               {{3, 900, 1, 2, 2}, true, "", false},
               {{999, 5, 1, 1, 1}, false, "", true}};
  Play();
  client.Provide<LadderService>(arena);
  global().EnableShare = true;
  for (const auto& [ranks, isWon, rise, shares] : cases) {
    arena.ranks = ranks;
    CurBattle()->frames().ShowArenaBalance(isWon);
    EXPECT_EQ(Shows(rise.empty() ? "上升" : rise), !rise.empty());
    EXPECT_EQ(Shows("分享"), shares);
    EXPECT_EQ(Shows("战斗胜利"), isWon);
  }
}

TEST_F(StageFramesTest, TheDetailListHasARowForEachKnownGroupAndClosesOnATapBesideIt) {
  Play();
  bool isClosed = false;
  auto frame = NewFrame<clsMerDetailFrame>([&] { isClosed = true; });
  frame->JoinIn(CurBattle()->GetUiLayer("View"));
  EXPECT_TRUE(Shows("生命 : ") && Shows("#c00ffff | #cffffff5%"));
  Tap(Vec2{640, 360});
  EXPECT_FALSE(isClosed);
  Tap(kAside);
  EXPECT_TRUE(isClosed);
  Destroy(frame);
}

TEST_F(StageFramesTest, TenMinutesOfRandomPressesLeaveNothingStuck) {
  constexpr Vec2 kPlaces[] = {{1234, 46}, {1024, 46}, {1160, 604}, {994, 650}, {876, 662},
                              {770, 550}, {510, 550}, {762, 462},  {518, 462}, {560, 160},
                              {380, 160}, {970, 160}, {640, 550},  {200, 560}, {1094, 46}};
  constexpr int kKeys[] = {'W', 'A', 'H', 'J', 'U', 'Y'};
  std::mt19937 random(7);
  const auto oneIn = [&](unsigned count) { return random() % count == 0; };
  std::optional<Vec2> fingers[2];
  const auto lift = [&](int finger) {
    if (const auto at = std::exchange(fingers[finger], {})) Up(*at, finger);
  };
  std::set<int> seen;
  Play();
  for (const std::int64_t end = host().time.NowMs() + 600'000; host().time.NowMs() < end;) {
    if (!CurBattle() && IsBackInCity()) EnterStage();
    const int finger = random() % 2;
    if (fingers[finger]) {
      lift(finger);
    } else {
      Down(*(fingers[finger] = kPlaces[random() % std::size(kPlaces)]), finger);
    }
    const int key = kKeys[random() % std::size(kKeys)];
    Key(key, oneIn(2));
    Frames(random() % 4);
    if (!CurBattle() || !HeroFighter() || loading().IsLoading()) continue;
    if (oneIn(40) && !CurBattle()->IsPause()) Run("扣除生命(9999999)", Hero(), Hero());
    if (oneIn(200)) simulation().FinishStage();
    for (int slot = 0; slot < kSlots; ++slot) {
      if (Frame(StageFrames::Slot(slot))) seen.insert(slot);
    }
    ASSERT_EQ(CurBattle()->IsPause(), Frame(kExit) || Frame(kRoleIntroduce));
  }
  EXPECT_EQ(seen.size(), kSlots - 2u);  // all but a duel's and the developers'

  for (const int finger : {0, 1}) lift(finger);
  for (const int key : kKeys) Key(key, false);
  Seconds(15);
  Play();
  Seconds(1);
  EXPECT_EQ(Hero().GetState(), ActState::Idle);
  Click("BaseSkillBtn");
  EXPECT_TRUE(FramesUntil([] { return SkillCast() != 0; }, 10));
}

}  // namespace
