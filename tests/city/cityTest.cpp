#include "base/const.h"
#include "base/eventMgr.h"
#include "base/timeMgr.h"
#include "city/cityHud.h"
#include "city/functionBar.h"
#include "city/mainScene.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/stage/leave.h"
#include "core/text.h"
#include "feature/activity/sevenDayRows.h"
#include "feature/quest/npcTalk.h"
#include "feature/quest/taskMgr.h"
#include "host/gui/buttons.h"
#include "host/gui/label.h"
#include "record/honorRow.h"
#include "screen/render/audio.h"
#include "screen/view/popupMgr.h"
#include "screen/view/views.h"
#include "sim/practiceFixture.h"
#include "support/tuned.h"

namespace {

class CityTest : public PracticeTest {
 protected:
  static clsMainScene& City() { return dynamic_cast<clsMainScene&>(*sceneMgr().GetCurScene()); }
  void Tell(Name message, const Args& fields) {
    serverMessages().Handle(message, fields);
    Seconds(0.5);
  }
  template <class Action>
  void VisitStage(const Action& act) {
    for_caller().Send("s_start_chapterstage"_n, {100, 0});
    ASSERT_TRUE(Until([] { return CurBattle() && !loading().IsLoading(); }));
    Seconds(1);
    act();
    stage::Leave(stage::LeaveFrom::Exit);
    ASSERT_TRUE(Until([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); }));
    Seconds(1);
  }
  // By a quest.
  void AskForName() {
    const Table step{{"Type", "角色改名"}, {"Id", 0}, {"CompCount", 0}};
    Tell("c_task_info_update", {1, Table{{"Id", 10004},
                                         {"Type", int{TASK_TYPE_MAIN}},
                                         {"Status", int{TASK_STATUS_HAS}},
                                         {"LoopTimes", 0},
                                         {"Cond", Table::List({step})}}});
  }
};

TEST_F(CityTest, TheScreenFollowsThePlayer) {
  LogIn();
  EXPECT_TRUE(Shows("旅人") && Shows("Lv.18") && Shows("12.8万") && Shows("96/120"));
  UserMgr().Hero()->SetMoney(99'999);
  UserMgr().Hero()->SetStrength(121);
  EXPECT_TRUE(Shows("99999"));
  EXPECT_FALSE(Shows("121/120"));  // the surplus has a colour of its own
  EXPECT_TRUE(Shows("/120"));
}

TEST_F(CityTest, LevelsMakeTheHeroAndHisCaptainStrongerAndThePlateTellsHow) {
  LogIn();
  const auto power = [] { return UserMgr().Hero()->FindMercenary(35010)->GetFighting(); };
  const double before = power();
  for_caller().Send("s_wizcmd"_n, {"$level 20"});
  Seconds(1);
  for_caller().Send("s_mercenary_add_exp"_n, {35010, 53101, 2});
  Seconds(1);
  EXPECT_GT(power(), before);
  EXPECT_TRUE(Shows("伙伴战斗力") && Shows(text::Format("+%d", {power() - before})));
  Seconds(3);
  Tap(Vec2{60, 680});  // the news of the level go
  Seconds(0.5);
  EXPECT_FALSE(Shows("伙伴战斗力"));
  Tap(Vec2{200, 30});
  EXPECT_TRUE(Shows("物理攻击 : "));
  Tap(Vec2{1200, 300});
  EXPECT_FALSE(Shows("物理攻击 : "));
}

TEST_F(CityTest, ANewCompanionIsPresentedInItsTurn) {
  LogIn();
  for (const int id : {35001, 35002}) {
    Tell("c_add_mercenary_ver", {UserMgr().HEROUID, Table{{"Id", id}, {"MLevel", 1}}});
  }
  for (const char* const name : {"烈风", "青鸢"}) {
    EXPECT_TRUE(Shows("新伙伴加入") && Shows(name)) << name;
    Tap("知道了");
    Seconds(0.5);
  }
  EXPECT_FALSE(Shows("新伙伴加入"));
}

TEST_F(CityTest, SignalAndBatteryAreDrawnInSteps) {
  const std::pair<double, int> signals[] = {{150, 3}, {150.5, 2}, {300, 2}, {301, 1}};
  for (const auto& [ping, bars] : signals) EXPECT_EQ(clsCityHud::SignalBars(ping), bars);
  const std::pair<double, int> levels[] = {{0, 1}, {19, 1}, {20, 2}, {99, 5}, {100, 5}};
  for (const auto& [percent, parts] : levels) {
    EXPECT_EQ(clsCityHud::BatterySprites(percent), parts) << percent;
  }
}

TEST_F(CityTest, AFeatureIsAnnouncedAndThenItsButtonShows) {
  LogIn("newcomer");
  const clsCityHud& hud = *City().Hud();
  EXPECT_FALSE(hud.Comp("Btn3").IsVisible());
  Tell("c_funcopen_info", {25, 1});
  EXPECT_TRUE(Shows("新功能开放") && Shows("玩法"));
  EXPECT_FALSE(hud.Comp("Btn3").IsVisible());
  Tap("知道了");
  Seconds(0.5);
  EXPECT_TRUE(hud.Comp("Btn3").IsVisible());

  EXPECT_FALSE(hud.Comp("ExtraNode").IsVisible());
  Tell("c_funcopen_info", {39, 1});
  Tap("知道了");
  Seconds(0.5);
  EXPECT_TRUE(hud.Comp("ExtraNode").IsVisible());  // the way to the fashion room
  VisitStage([] {});
  EXPECT_TRUE(City().Hud()->Comp("Btn3").IsVisible());
}

// It begins with what its level opens, and has the rest before it.
TEST_F(CityTest, AnAccountOfALevelIsToldAndTaughtWhatOpensNext) {
  LogIn("level15");
  for_caller().Send("s_wizcmd"_n, {"$level 16"});
  Seconds(2);
  EXPECT_TRUE(Shows("战队升级") && Shows("打造工厂"));
  Tap("点击任意处继续");
  Seconds(1);
  EXPECT_TRUE(Shows("新功能开放") && Shows("枪械"));
  Tap("知道了");
  Seconds(2);
  EXPECT_TRUE(Shows("你有了一把枪"));
}

// It keeps its place, under a lock.
TEST_F(CityTest, NoWayLeadsToAClosedFeature) {
  LogIn("newcomer");
  const auto leads = [this] {
    ShowMethodView();
    Seconds(0.5);
    Tap("竞技场");
    Seconds(0.5);
    return uiMgr().IsUiShow("AthleticsView");
  };
  EXPECT_FALSE(leads());
  EXPECT_TRUE(Shows("6级开放"));
  Tap("即将开放");
  Seconds(0.5);
  EXPECT_FALSE(Shows("6级开放"));
  ReleaseMethodView();
  Tell("c_funcopen_info", {16, 1});
  Tap("知道了");
  Seconds(0.5);
  EXPECT_TRUE(leads());
}

TEST_F(CityTest, TheMapsLeadToWhoCallsAndToStarsThatAreLeft) {
  LogIn();
  Tap(Vec2{1180, 30});
  Seconds(0.5);
  EXPECT_TRUE(Shows("主城地图") && Shows("!"));
  Tap("巡夜人");
  EXPECT_TRUE(Until([] {
    return TaskMgr().GetMainTaskData()->Status == TASK_STATUS_HAS ||
           NpcTalkMgr().GetPanel() != clsNpcTalkMgr::Panel::None;
  }));
  NpcTalkMgr().DestroyNpcTalk();

  ShowRadarView();
  ShowWorldMapView();
  Seconds(0.5);
  EXPECT_TRUE(Shows("6/15星") && Shows("随主线任务继续"));
  Tap("近郊");
  Seconds(0.5);
  EXPECT_TRUE(uiMgr().IsUiShow("StageView"));
  uiMgr().Close(*uiMgr().GetCurUi());
  EXPECT_FALSE(uiMgr().GetCurUi()) << "the maps have done their part";
}

TEST_F(CityTest, AClosedPlaceTellsItsLevel) {
  LogIn("newcomer");
  ShowWorldMapView();
  Seconds(0.5);
  EXPECT_TRUE(Shows("5级开放精英关卡") && Shows("21级开放") && Shows("通关2-10后开放"));
  Tap("家园");
  Seconds(0.5);
  EXPECT_FALSE(uiMgr().IsUiShow("HomeTownView"));
}

TEST_F(CityTest, ALandWhoseStagesAreYetToBeMadeIsClosed) {
  std::string places = *client.host.files.Read("script/setting/city_cfg.cfg");
  std::string stages = *client.host.files.Read("script/setting/stage/stage_cfg.cfg");
  const std::string_view land = "stages(\"无星之地\", 117)", chapters = "ChapterStageCfg = {";
  Write("city_cfg", places.replace(places.find(land), land.size(), "stages(\"新地\", 118)"));
  Write("stage/stage_cfg", stages.insert(stages.find(chapters) + chapters.size(), "[118] = {},"));
  LogIn("newcomer");
  ShowWorldMapView();
  Seconds(0.5);
  EXPECT_TRUE(Shows("新地") && Shows("尚未开放"));
}

TEST_F(CityTest, TheSecondMenuTakesThePlaceOfItsButton) {
  LogIn();
  const Node& button = City().Hud()->Comp("Btn8");
  Tap({1170, 276});
  Seconds(0.3);
  EXPECT_FALSE(button.IsVisible());
  EXPECT_EQ(Shows("充值"), uiMgr().IsOffered("VipMallView"));
  Tap("敬请期待");
  Tap({1252, 260});
  Seconds(0.3);
  EXPECT_TRUE(button.IsVisible());
  Tap({1170, 276});
  Tap("邮件", 42);
  Seconds(0.5);
  EXPECT_TRUE(uiMgr().IsUiShow("MailView"));
}

TEST_F(CityTest, AWayThatLeadsNowhereIsNotShown) {
  LogIn();
  const clsCityHud& hud = *City().Hud();
  EXPECT_TRUE(hud.Comp("MailBtn18").IsVisible());
  EXPECT_FALSE(hud.Comp("MergeServerBtn").IsVisible());
  EXPECT_FALSE(hud.Comp("PrerechargeBtn").IsVisible());  // no feature offers it
}

TEST_F(CityTest, EveryButtonInSightLeadsSomewhere) {
  LogIn();
  for (const int page : {1, 2}) {
    cityService().ShowMenuPage(page);
    std::vector<Vec2> places;
    WalkShown(City().Hud()->GetUiParent(), [&](Node& node) {
      const Vec2 middle = node.ConvertToWorldSpace(node.GetSize().w / 2, node.GetSize().h / 2);
      if (node.As<Button>() && middle.x < 1280) places.push_back(middle);
    });
    EXPECT_GT(places.size(), 15u);
    for (const Vec2& place : places) {
      cityService().ShowMenuPage(page);
      Tap(place);
      Seconds(0.5);
      uiMgr().CloseAllUi();
      Seconds(0.2);
    }
  }
  EXPECT_THAT(log, Not(Contains(HasSubstr("no class for the view"))));
}

TEST_F(CityTest, TheWaysToActivitiesShowWhileTheseRun) {
  client.host.time.SetWall(client.host.time.Wall() + 24 * 60 * 60);  // the ranking has begun
  LogIn();
  const clsCityHud& hud = *City().Hud();
  const double now = TimeMgr().GetTime();
  const auto tell = [&](std::initializer_list<int> sorts, double ends) {
    Table windows;
    for (const int sort : sorts) {
      windows.Push(
          Table{{"Sort", sort}, {"ID", 1}, {"BeginTime", now - 60}, {"EndTime", now + ends}});
    }
    Tell("c_activity_control_list", {windows});
  };
  const auto shown = [&] {
    Lines names;
    for (const char* const name :
         {"SevenBtn", "FestivalNode", "MergeServerBtn", "RecurrenceActBtn"}) {
      if (hud.Comp(name).IsVisible()) names.push_back(name);
    }
    return names;
  };
  tell({9, 18, 20, 21}, 60);
  EXPECT_THAT(shown(), ElementsAre("SevenBtn", "FestivalNode", "MergeServerBtn"));
  Tell("c_act_palyer_return_base_msg", {1, 0, "", 0});
  EXPECT_THAT(shown(),
              ElementsAre("SevenBtn", "FestivalNode", "MergeServerBtn", "RecurrenceActBtn"));
  tell({20}, 60);
  EXPECT_THAT(shown(), ElementsAre("MergeServerBtn"));
  EXPECT_TRUE(hud.Comp("fightingRankBtn").IsVisible());  // the server is new
  std::vector<double> places;                            // from the right, without a gap
  for (const Ref<Node>& button : hud.Comp("Node3").Children()) {
    if (button->IsVisible()) places.push_back(button->GetPosition().x);
  }
  std::ranges::sort(places, std::greater());
  for (std::size_t i = 0; i < places.size(); ++i) EXPECT_EQ(places[i], -96 - 85.0 * i);
  tell({9, 18, 20, 21}, -1);
  EXPECT_THAT(shown(), IsEmpty());
}

TEST_F(CityTest, ANewcomersFewFeaturesStandSideBySide) {
  LogIn("newcomer");
  clsMainMenuFactory bar;
  bar.OnCreate();
  bar.ChangeFactoryType();
  std::vector<double> places;
  for (const Ref<Node>& button : bar.Comp("Node3").Children()) {
    if (button->IsVisible()) places.push_back(button->GetPosition().x);
  }
  EXPECT_THAT(places, ElementsAre(-2, -78));  // the shop, and titles
}

TEST_F(CityTest, TheWayToLoginRewardsStaysUntilAllAreTaken) {
  LogIn();
  UserMgr().Hero()->SetTotalLoginDays(9);
  const auto isShownWith = [this](int taken) {
    Table days;
    for (int day = 1; day <= taken; ++day) days.Push(day);
    Tell("c_total_login_info", {days});
    return City().Hud()->Comp("RewardBtn").IsVisible();
  };
  EXPECT_TRUE(isShownWith(9));
  EXPECT_FALSE(isShownWith(static_cast<int>(LoginDayRow::kTable.Size())));
}

TEST_F(CityTest, TheWayToAnActivityWaitsForItsFeature) {
  LogIn("newcomer");
  const Node& button = City().Hud()->Comp("SevenBtn");
  EXPECT_FALSE(button.IsVisible());
  Tell("c_funcopen_info", {37, 1});
  EXPECT_TRUE(button.IsVisible());
}

TEST_F(CityTest, EveryTitleCanBeWorn) {
  LogIn();
  for (const HonorRow& title : HonorRow::kTable) {
    UserMgr().Hero()->SetUsedHonorId(title.id);
    Frames(2);
    EXPECT_EQ(Shows(title.name), title.ShowType == HonorRow::kText) << title.id;
  }
}

TEST_F(CityTest, TheWorldIsTheSameAfterABrokenLink) {
  UseCable();
  LogIn();
  for_caller().Send("s_change_scene_line"_n, {2});
  Seconds(3);  // all people have come
  City().SetCamera({}, {}, 1.5);
  Seconds(1);
  const Lines before = World();
  client.host.link.Close();
  ASSERT_TRUE(Until([&] { return attempts == 2 && World() == before; }));
  EXPECT_NEAR(City().GetCameraRadian(), 1.5, 0.01);
}

TEST_F(CityTest, AWindowThatIsLeftOpenWaitsInTheCity) {
  LogIn();
  ShowItemView();
  const double low = audio().GetBgVolume();
  ShowChatMainView();
  Seconds(0.5);
  VisitStage([this] {
    EXPECT_EQ(uiMgr().GetCurUi(), nullptr);
    EXPECT_EQ(audio().GetBgVolume(), 1);
    client.host.Inject(input::KeyInput{Const::VK_ENTER, true});
    Frames();
    EXPECT_EQ(uiMgr().GetCurUiName(), "ChatMainView"_n);  // at the first press
  });
  EXPECT_EQ(uiMgr().GetCurUiName(), "ItemView"_n);
  EXPECT_EQ(audio().GetBgVolume(), low);
  EXPECT_FALSE(City().Hud()->IsVisible());
  ReleaseItemView();
  EXPECT_TRUE(City().Hud()->IsVisible());
}

TEST_F(CityTest, AFightLeadsBackToItsWindowUnlessAQuestCalls) {
  using stage::LeaveFrom;
  LogIn("level20");
  const auto cameBackTo = [this](int StageId, LeaveFrom from, const Closure<void()>& inFight = {}) {
    popupMgr().ClearUpPopup();
    uiMgr().CloseAllUi();
    for_caller().Send("s_start_chapterstage", {StageId, 0});
    EXPECT_TRUE(Until([] { return CurBattle() && !loading().IsLoading(); }));
    Seconds(1);
    if (inFight) inFight();
    stage::Leave(from);
    EXPECT_TRUE(Until([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); }));
    Seconds(1);
    return uiMgr().GetCurUiName();
  };
  const std::tuple<int, LeaveFrom, Name> cases[] = {{101, LeaveFrom::Failure, "StageView"},
                                                    {101, LeaveFrom::Exit, ""},
                                                    {150101, LeaveFrom::Failure, "StageView"},
                                                    {130001, LeaveFrom::Revive, "FigureWillView"},
                                                    {40101, LeaveFrom::Result, "TrialView"}};
  for (const auto& [id, from, view] : cases) EXPECT_EQ(cameBackTo(id, from), view) << id;
  const auto finish = [this](int id, int type) {
    Tell("c_task_info_update", {1, Table{{"Id", id},
                                         {"Type", type},
                                         {"Status", int{TASK_STATUS_SUB}},
                                         {"LoopTimes", 0},
                                         {"Cond", Table()}}});
  };
  const auto finishLoop = [&] { finish(30014, TASK_TYPE_LOOP); };
  EXPECT_EQ(cameBackTo(101, LeaveFrom::Failure, finishLoop), ""_n);
  // He has seen that it is finished, and has gone on.
  EXPECT_EQ(cameBackTo(101, LeaveFrom::Failure), "StageView"_n);
  constexpr int kRing = 110;
  for_caller().Send("s_create_room", {kRing, "", 0, 0, 1});  // alone in it, he is not drawn there
  EXPECT_TRUE(Until(stage::IsInTeam));
  EXPECT_EQ(cameBackTo(101, LeaveFrom::Failure), "StageView"_n);
  EXPECT_EQ(cameBackTo(101, LeaveFrom::Exit), ""_n);  // which leaves the room, too
  finish(10014, TASK_TYPE_MAIN);
  EXPECT_EQ(cameBackTo(101, LeaveFrom::Failure), ""_n);
}

TEST_F(CityTest, ATapBesideTheStaminaTellsWhenItComesBack) {
  LogIn();
  Tap({468, 24});
  Seconds(0.5);
  EXPECT_TRUE(Shows("后恢复1点") && Shows("后全部恢复"));
  Tap({640, 300});
  EXPECT_FALSE(Shows("后恢复1点"));
  Seconds(0.5);
  UserMgr().Hero()->SetStrength(120);
  Tap({468, 24});
  Seconds(0.5);
  EXPECT_TRUE(Shows("体力已满"));
}

TEST_F(CityTest, ANameOfSixCharactersIsTakenAsItIsTyped) {
  LogIn();
  AskForName();
  ASSERT_TRUE(Shows("请为自己起名"));
  const auto enter = [&](const std::string& name) {
    Ref<Edit> field;
    WalkShown(client.host.gui.GetRoot(), [&](Node& node) {
      if (const Ref<Edit> edit = node.As<Edit>()) field = edit;
    });
    field->SetText(name);
    Tap("确定");
    Seconds(0.5);
  };
  for (const char* const refused : {"", " 　 ", "一二三四五六七"}) {
    enter(refused);
    EXPECT_TRUE(Shows("请为自己起名")) << refused;
  }
  enter("#r[t9]");
  EXPECT_FALSE(Shows("请为自己起名"));
  EXPECT_EQ(UserMgr().GetHeroName(), "#r[t9]");
  EXPECT_GE(std::ranges::count(Texts(), "＃r［t9］"), 2);  // on the screen and above the hero
  EXPECT_FALSE(popupMgr().ExsitPopup());
}

TEST_F(CityTest, WhatOpensByItselfComesInTurnThoughTheHeroLeavesForStages) {
  LogIn();
  const auto shown = [this] {
    Lines frames;
    for (const char* const text : {"知道了", "获得物品", "请为自己起名"}) {
      if (Shows(text)) frames.push_back(text);
    }
    return frames;
  };
  global().LoginPush = true;  // those of this login are through
  Tell("c_login_push", {0});
  Tell("c_vip_info", {1, Table::List({"0"})});
  const Tuned pushed(CONST()["OTHER_CONST"_n], "FIRST_CHARGE_PUSHED_STAGE"_n, Table::List({101}));
  EventMgr().DispatchEvent("STAGE_PASS_FIRST"_n, {101});
  UserMgr().Hero()->SetTotalLoginDays(6);  // with a promotion of the next one
  Tell("c_total_login_get_reward", {6});
  const Table news{{"chat_msg", "镇上的消息"}};
  Tell("c_npc_menu", {Table::List({news}), Table::List({"好的"}), 0, 0});
  AskForName();
  EXPECT_THAT(shown(), ElementsAre("知道了"));
  VisitStage([] {});
  EXPECT_THAT(shown(), ElementsAre("获得物品"));
  VisitStage([] {});
  EXPECT_THAT(shown(), IsEmpty());
  EXPECT_TRUE(popupMgr().ExsitPopup());  // the promotion
  VisitStage([] {});
  EXPECT_THAT(shown(), ElementsAre("请为自己起名"));
  EXPECT_FALSE(Shows("镇上的消息"));
  VisitStage([] {});
  EXPECT_TRUE(Shows("镇上的消息"));  // at last, and it holds up nothing else
  UserMgr().Hero()->SetTotalLoginDays(8);
  Tell("c_total_login_get_reward", {8});
  EXPECT_THAT(shown(), ElementsAre("获得物品"));
}

TEST_F(CityTest, AnimalsStrollAboutWhereTheyBelong) {
  LogIn();
  Seconds(7);  // people come first, one a second
  std::map<const clsSceneObj*, Vec3> starts;
  City().GetFighterMap().Walk([&](clsBaseSceneObj& object) {
    const clsSceneObj* const animal = AsSceneObj(&object);
    if (animal->GetObjKind() == ObjKind::Monster) starts[animal] = animal->GetPosition();
  });
  EXPECT_EQ(starts.size(), 4u);
  Seconds(9);
  for (const auto& [animal, start] : starts) {
    const double way = math::distance3(animal->GetPosition(), start);
    EXPECT_TRUE(way > 5 && way < 450) << way;
  }
}

}  // namespace
