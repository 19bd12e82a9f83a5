#include "feature/guide/guideMgr.h"

#include <array>

#include "combat/battle/hud/hudWidgets.h"
#include "combat/battle/stage/stage.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/item/itemFrames.h"
#include "feature/quest/npcTalk.h"
#include "feature/quest/questRow.h"
#include "feature/quest/taskMgr.h"
#include "feature/worn/soulStones.h"
#include "host/gui/sprites.h"
#include "link/loginEnterView.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "screen/scene/sceneObj.h"
#include "screen/view/comp2DPromptMgr.h"
#include "screen/view/popupMgr.h"
#include "screen/view/views.h"
#include "sim/practice/quests.h"
#include "sim/practiceFixture.h"
#include "world/object/clsSceneObj.h"

namespace {

// A newcomer whom nobody has shown around yet.
class GuideTest : public PracticeTest {
 protected:
  static constexpr Vec2 kMail{1236, 196};  // its button

  GuideTest() {
    std::string table = *client.host.files.Read("script/setting/practice.cfg");
    const std::string_view field = "FinishDrama = 4, Guided = true";
    Write("practice", table.replace(table.find(field), field.size(), "FinishDrama = 4"));
    std::string roles = *client.host.files.Read("script/setting/shared/roles.cfg");
    const std::string_view taught = "Guided = true, ";
    Write("shared/roles", roles.replace(roles.find(taught), taught.size(), ""));
    LogIn("newcomer");
  }
  bool OpensMail() {
    Tap(kMail);
    return Until([] { return uiMgr().IsUiShow("MailView"); }, 1);
  }
  // Plays the main chain up to where this quest is accepted, as its screens would ask for it.
  void AcceptQuest(int last) {
    constexpr int kFirst = 10000;
    for (int id = kFirst; id <= last; ++id) {
      Ask("s_task_accept", {id});
      if (id == last) break;
      Fulfil(id);
      Ask("s_task_submit", {id});
    }
    ClosePopups();
  }
  void Fulfil(int quest) {
    const int stage = quest == 10001 ? 98 : quest == 10003 ? 99 : 0;
    if (quest == 10004) return Ask("s_change_role_name", {"晨星"});
    if (!stage) return Ask("s_task_chat", {quest, quest == 10000 ? 1014 : 1019});
    Ask("s_start_chapterstage", {stage, 0});
    Ask("s_finish_stage", {stage, 10, 3});
    LeaveStage();
  }
  void ClosePopups() {
    while (TapsTheButton()) Seconds(1);
  }
  bool TapsTheButton() {
    const Lines texts = Texts();
    for (const char* const button : {"点击屏幕继续", "点击任意处继续", "知道了", "点击继续", "继续",
                                     "接受任务", "完成任务", "告辞", "开始挑战", "出战", "确定"}) {
      if (!std::ranges::count(texts, button)) continue;
      Tap(button);
      return true;
    }
    return false;
  }
  // Where the finger points.
  bool TapsTheTarget() {
    const Name finger = PicturePath("通用新_新手指引手指");
    std::optional<Vec2> target;
    WalkShown(client.host.gui.GetRoot(), [&](Node& node) {
      const Ref<Sprite> sprite = node.As<Sprite>();
      if (sprite->GetTexture() == finger) target = node.GetParent()->ConvertToWorldSpace(0, 0);
    });
    if (target) Tap(*target);
    return target.has_value();
  }
  // Taps go to the windows of newly opened features first.
  void Obey(int id) {
    const auto& done = dynamic_cast<const clsGuideMgr&>(guide()).GetDoneIds();
    for (int act = 0; act < 40 && !done.contains(id); ++act) {
      Seconds(1);
      if (!TapsTheTarget() && !TapsTheButton()) Tap({640, 360});  // a line of talk
    }
    EXPECT_TRUE(done.contains(id) && done.at(id) == 1) << id;
  }
  void Ask(Name request, const Args& fields) {
    for_caller().Send(request, fields);
    Seconds(1);
  }
  void LeaveStage() {
    ASSERT_TRUE(Until([] { return sceneMgr().IsCombatScene() && !loading().IsLoading(); }));
    Ask("s_leave_chapterstage", {98, 0});
    ASSERT_TRUE(Until([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); }));
    Seconds(1);
  }
};

TEST_F(GuideTest, EachSetOffersItsNextRank) {
  const struct {
    clsGuideMgr::Counts done;
    int first;
  } cases[] = {
      {{}, 1000},
      {{{1000, 0}}, 1000},             // begun
      {{{1001, 1}}, 1002},             // the ranks between them do not exist
      {{{1000, 1}, {1009, 1}}, 1010},  // whatever was left out before
      {{{9999, 1}}, 1000},
  };
  for (const auto& [done, first] : cases) {
    const auto due = clsGuideMgr::DueGuides(done);
    ASSERT_FALSE(due.empty());
    EXPECT_EQ(due.front()->id, first);
  }
}

TEST_F(GuideTest, OnlyTheTargetCanBeTapped) {
  Seconds(0.6);
  ASSERT_TRUE(Shows("欢迎来到晨星镇，newcomer"));
  Tap({640, 360});
  Seconds(0.5);
  EXPECT_TRUE(Shows("点击任务"));
  Tap(kMail);
  Seconds(1);
  EXPECT_FALSE(uiMgr().IsUiShow("MailView"));
  Tap("初来乍到");
  EXPECT_TRUE(Until([this] { return Shows("昨夜城外不太平"); }));
  Seconds(1);
  EXPECT_FALSE(Shows("点击任务"));
}

class GuidePlaceTest : public GuideTest {
 protected:
  // The panel of quests is pointed at by its place alone.
  GuidePlaceTest() {
    std::string table = *client.host.files.Read("script/setting/guide_cfg/widgets.cfg");
    const std::string_view widget =
        R"({ UiFile = "quest/trace", UiComp = "MainBtn", HighlightUiComp = "Main" })";
    Write("guide_cfg/widgets",
          table.replace(table.find(widget), widget.size(), "{ AbsPos = { 150, 160 } }"));
    Tap({640, 360});
    Seconds(0.5);
  }
};

TEST_F(GuidePlaceTest, AFixedPlaceIsATarget) {
  EXPECT_TRUE(Shows("点击任务"));
  EXPECT_FALSE(OpensMail());
  Tap({150, 160});
  EXPECT_TRUE(Until([this] { return Shows("昨夜城外不太平"); }));
}

TEST_F(GuideTest, APopUpIsNotCovered) {
  Tap({640, 360});
  Seconds(0.5);
  serverMessages().Handle("c_funcopen_info", {25, 1});
  Seconds(0.5);
  EXPECT_FALSE(Shows("点击任务"));
  Tap("知道了");
  Seconds(1);
  EXPECT_FALSE(Shows("知道了"));
  EXPECT_TRUE(Shows("点击任务"));  // it goes on
}

TEST_F(GuideTest, AHintWaitsForTheMainLineAndBlocksNothing) {
  Table features;
  for (const int id : {16, 25}) features.Push(Table{{"id", id}, {"status", 1}});
  serverMessages().Handle("c_funcopen_list", {features});
  guide().CheckGuide(true);
  Seconds(0.5);
  EXPECT_TRUE(Shows("欢迎来到晨星镇"));
  EXPECT_FALSE(Shows("竞技场开放了"));
  guide().UpdateGuideData(Table::List({1032}), Table::List({1}));  // the main line is over
  guide().CheckGuide(true);
  Seconds(0.5);
  EXPECT_TRUE(Shows("竞技场开放了"));
  itemFrames().ShowItemTips(45001, 1, Vec2{640, 360});
  Seconds(1);
  EXPECT_FALSE(Shows("竞技场开放了"));  // it would lie over that
  itemFrames().HideItemTips();
  Seconds(0.2);
  EXPECT_TRUE(Shows("竞技场开放了"));
  Tap(kMail);
  EXPECT_TRUE(Until([] { return uiMgr().IsUiShow("MailView"); }, 2));
  Seconds(0.5);
  EXPECT_FALSE(Shows("竞技场开放了"));
  ReleaseMailView();
  Seconds(0.5);
  EXPECT_TRUE(Shows("竞技场开放了"));
  Tap({1118, 500});
  Seconds(1);
  EXPECT_TRUE(uiMgr().IsUiShow("MethodView"));
  ReleaseMethodView();
  Seconds(1);
  EXPECT_TRUE(Shows("竞技场开放了"));  // nobody has been there yet
}

// Who rises by sweeping is in the main line's window, whose layout theirs shares.
TEST_F(GuideTest, TheLessonOfTheRuinsWaitsForTheCity) {
  constexpr int kMethods = 25, kRuins = 18, kBefore = 1028;
  Table features;
  for (const int id : {kMethods, kRuins}) features.Push(Table{{"id", id}, {"status", 1}});
  serverMessages().Handle("c_funcopen_list", {features});
  guide().ClearData();
  guide().UpdateGuideData(Table::List({kBefore}), Table::List({1}));
  ShowStageView();
  Seconds(0.5);
  guide().LookAgain();
  Seconds(1);
  EXPECT_FALSE(TapsTheTarget());
  uiMgr().CloseAllUi();
  Seconds(1);
  EXPECT_TRUE(Shows("圣物遗迹开放了"));
}

TEST_F(GuideTest, WhoDoesWhatAGuideSaysGetsToItsEnd) {
  const auto& guides = dynamic_cast<const clsGuideMgr&>(guide());
  for (const char* const item :
       {"10101,1", "3001,1", "3002,1", "3003,1", "40011,1", "53101,1", "53005,29", "53010,4"}) {
    Ask("s_wizcmd", {std::string("$item ") + item});  // the first is a companion
  }
  ClosePopups();
  Table features;
  for (const int id : {3, 5, 8, 10, 12, 16, 24, 25, 1000})
    features.Push(Table{{"id", id}, {"status", 1}});
  serverMessages().Handle("c_funcopen_list", {features});
  Ask("s_wizcmd", {"$item 49060,2"});
  const struct {
    const char* what;
    int id, before, quest, type, status;
  } cases[] = {
      // in their order
      {"gear and a rank", 1003, 1001, 10001, TASK_TYPE_MAIN, TASK_STATUS_HAS},
      {"a book", 1010, 1009, 10003, TASK_TYPE_MAIN, TASK_STATUS_HAS},
      {"the reward for logging in", 1012, 1011, 10003, TASK_TYPE_MAIN, TASK_STATUS_SUB},
      {"the rank of a friend", 1020, 1016, 10010, TASK_TYPE_MAIN, TASK_STATUS_ACC},
      {"a star", 1022, 1021, 11006, TASK_TYPE_MAIN, TASK_STATUS_ACC},
      {"a weapon", 1013, 1012, 40013, TASK_TYPE_LOOP, TASK_STATUS_HAS},
      {"loop quests", 1025, 1024, 40013, TASK_TYPE_LOOP, TASK_STATUS_HAS},
      {"somebody who joins", 1026, 1025, 40014, TASK_TYPE_LOOP, TASK_STATUS_HAS},
      {"a rune, and what it grows by", 1032, 1030, 40013, TASK_TYPE_LOOP, TASK_STATUS_HAS},
      {"a gun", 1601, 1032, 40013, TASK_TYPE_LOOP, TASK_STATUS_HAS},
      {"the arena", 2001, 1032, 40013, TASK_TYPE_LOOP, TASK_STATUS_HAS},
  };
  for (const auto& [what, id, before, quest, type, status] : cases) {
    SCOPED_TRACE(what);
    const auto tell = [=](int now) {
      const Table info{{"Id", quest}, {"Type", type}, {"Status", now}, {"Cond", Table()}};
      serverMessages().Handle("c_task_info_update", {1, info});
    };
    tell(status);
    guide().ClearData();
    guide().UpdateGuideData(Table::List({before}), Table::List({1}));
    guide().LookAgain();
    for (int act = 0; act < 40 && !guides.GetDoneIds().contains(id); ++act) {
      Seconds(1);
      if (!TapsTheButton() && !TapsTheTarget()) Tap({640, 360});  // a line of talk
    }
    EXPECT_TRUE(guides.GetDoneIds().contains(id));
    uiMgr().CloseAllUi();
    tell(TASK_STATUS_END);
  }
}

TEST_F(GuideTest, NoLessonAsksForWhatIsDone) {
  constexpr int kCaptain = 35010, kFriend = 35001, kBook = 53101;
  for (const int piece : {3003, 40011}) Ask("s_mercenary_wield_equip", {kCaptain, piece});
  Ask("s_mercenary_ranklv_up", {kCaptain});
  ASSERT_EQ(UserMgr().Hero()->FindMercenary(kCaptain)->GetRankLv(), 1);
  Ask("s_total_login_get_reward", {1});
  AcceptQuest(10001);
  Seconds(1);
  EXPECT_FALSE(Shows("还缺一件装备"));
  EXPECT_TRUE(Shows("敌人就在校场"));
  Fulfil(10001);
  Ask("s_task_submit", {10001});
  Ask("s_task_accept", {10002});
  Fulfil(10002);
  Ask("s_task_submit", {10002});
  Ask("s_task_accept", {10003});
  Ask("s_wizcmd", {"$item 10101,1"});
  for (const int reader : {kCaptain, kFriend}) Ask("s_mercenary_add_exp", {reader, kBook, 9});
  ASSERT_EQ(bag().GetItemAmountByItemId(kBook), 0);
  ClosePopups();
  Seconds(1);
  EXPECT_FALSE(Shows("是时候让他们变强了"));
  EXPECT_TRUE(Shows("一起去夺回果园"));
  Fulfil(10003);
  ClosePopups();
  Seconds(2);
  EXPECT_FALSE(Shows("每天登录都有奖励"));
}

TEST_F(GuideTest, NobodyIsToReadWhoKnowsAll) {
  constexpr int kFriend = 35001, kBook = 53101;
  Ask("s_wizcmd", {"$item 10101,1"});
  Ask("s_wizcmd", {"$item 53101,2"});
  Ask("s_mercenary_add_exp", {kFriend, kBook, 1});
  AcceptQuest(10003);
  Seconds(1);
  EXPECT_GT(bag().GetItemAmountByItemId(kBook), 0);
  EXPECT_FALSE(Shows("是时候让他们变强了"));
  EXPECT_TRUE(Shows("一起去夺回果园"));
}

TEST_F(GuideTest, NoLessonBeginsThatLeadsToAGreyButton) {
  constexpr int kCaptain = 35010, kUniform = 30022, kFragment = 53010;
  for (const char* const item : {"10101,1", "4103,20", "53010,9"}) {
    Ask("s_wizcmd", {std::string("$item ") + item});  // the first is a companion
  }
  Ask("s_item_compound", {kUniform});
  Ask("s_mercenary_star_up", {kCaptain});
  ASSERT_GT(bag().GetItemAmountByItemId(kFragment), 4);  // too few for the next star
  ClosePopups();
  Ask("s_guide_finish", {Table(), Table::List({1020})});
  guide().LookAgain();
  Seconds(1);
  const auto& guides = dynamic_cast<const clsGuideMgr&>(guide());
  for (const int lesson : {1021, 1022}) EXPECT_TRUE(guides.GetDoneIds().contains(lesson)) << lesson;

  Ask("s_wizcmd", {"$level 5"});  // the town's ring opens
  ClosePopups();
  const auto& ring = TaskMgr().GetTaskDataByType(TASK_TYPE_LOOP);
  ASSERT_FALSE(ring.empty());
  Ask("s_task_accept", {ring.begin()->first});
  CountForQuests(*practiceServer().Find(UserMgr().HEROUID), "通关", 98);
  Ask("s_task_submit", {ring.begin()->first});
  ClosePopups();
  Ask("s_guide_finish", {Table(), Table::List({1024})});
  guide().LookAgain();
  Seconds(1);
  EXPECT_TRUE(guides.GetDoneIds().contains(1025));
}

TEST_F(GuideTest, WhatOpensWithALevelIsTaughtAtOnce) {
  Ask("s_wizcmd", {"$item 49060,1"});  // a rune
  const std::tuple<int, int, const char*> kLessons[] = {{1012, 2, "武器也要常磨"},
                                                        {1014, 3, "招式还可以更进一步"},
                                                        {1023, 7, "天赋觉醒了"},
                                                        {1030, 14, "武器上可以镶嵌符文了"}};
  for (const auto& [before, level, text] : kLessons) {
    Ask("s_guide_finish", {Table(), Table::List({before})});
    Ask("s_wizcmd", {"$level " + std::to_string(level)});
    ClosePopups();
    Seconds(1);
    EXPECT_TRUE(Shows(text)) << text;
  }
}

TEST_F(GuideTest, AQuestBringsWhatAFriendIsCalledWith) {
  constexpr int kFriend = 35005, kCalls = 1026, kQuest = 10011, kAnyStage = 98;
  Ask("s_guide_finish", {Table(), Table::List({kCalls - 1})});
  Ask("s_wizcmd", {"$level 6"});
  Account& me = *practiceServer().Find(UserMgr().HEROUID);
  for (const QuestRow* quest = &QuestRow::kTable.At(10000); !HasFinishedQuest(me, kQuest);
       quest = quest->Next.Find()) {
    for_caller().Send("s_task_accept", {quest->id});
    Frames(3);
    for (const QuestRow::Target& target : quest->Cond) {
      CountForQuests(me, target.Type, target.Id ? target.Id : kAnyStage, target.Count);
    }
    Ask("s_task_submit", {quest->id});
    ASSERT_TRUE(HasFinishedQuest(me, quest->id)) << quest->id;
  }
  if (Shows("告辞")) Tap("告辞");
  ClosePopups();
  Obey(kCalls);
  Seconds(1);
  EXPECT_TRUE(UserMgr().Hero()->FindMercenary(kFriend));

  constexpr int kFirstRelic = 20121;  // the next lesson
  uiMgr().CloseAllUi();
  Ask("s_wizcmd", {"$level 10"});
  Obey(kCalls + 2);
  Seconds(1);
  EXPECT_TRUE(bag().GetItemDataById(kFirstRelic)->IsWorn());
}

TEST_F(GuideTest, TheFirstFashionIsMadeAndWorn) {
  constexpr int kFriend = 35001, kQuest = 10010;
  Ask("s_wizcmd", {"$item 10101,1"});  // who is to wear it
  Ask("s_wizcmd", {"$item 4103,20"});
  ClosePopups();
  serverMessages().Handle("c_funcopen_list", {Table::List({Table{{"id", 5}, {"status", 1}}})});
  const Table quest{{"Id", kQuest},
                    {"Type", int{TASK_TYPE_MAIN}},
                    {"Status", int{TASK_STATUS_HAS}},
                    {"Cond", Table()}};
  serverMessages().Handle("c_task_info_update", {1, quest});
  Ask("s_guide_finish", {Table(), Table::List({1020})});
  Obey(1021);
  Seconds(1);
  EXPECT_GT(UserMgr().Hero()->FindMercenary(kFriend)->GetFashion(), 0);
}

TEST_F(GuideTest, TheFirstRelicAndTheFirstGodBodyAreGivenAndWorn) {
  constexpr int kRelic = 20121, kBody = 55001;
  Ask("s_wizcmd", {"$level 10"});
  Ask("s_guide_finish", {Table(), Table::List({1026})});
  Obey(1028);
  Seconds(1);
  EXPECT_TRUE(bag().GetItemDataById(kRelic)->IsWorn());

  uiMgr().CloseAllUi();
  Ask("s_guide_finish", {Table(), Table::List({1032})});  // the main line is over
  Ask("s_wizcmd", {"$level 20"});
  Obey(1102);
  Seconds(1);
  EXPECT_TRUE(bag().GetItemDataById(kBody)->IsWorn());
  EXPECT_EQ(bag().GetItemDataById(kBody)->GetLevel(), 1);
}

TEST_F(GuideTest, ASoulStoneIsGivenAndTheServerCountsTheLessonOnceItIsPutIn) {
  constexpr int kAttack = 2, kPutIn = 1106;
  Ask("s_guide_finish", {Table(), Table::List({1032})});
  Ask("s_guide_finish", {Table(), Table::List({1102})});
  for (const int body : {48311, 48312}) Ask("s_wizcmd", {text::Format("$item %d,1", {body})});
  Ask("s_wizcmd", {"$level 28"});
  Ask("s_guide_finish", {Table(), Table::List({1104, 1601, 1603})});
  Ask("s_shenti_quick_wield", {kAttack});
  ClosePopups();
  Obey(1105);
  int counts = 0;
  UserMgr().AddEvent("test", {"c_guide_finish"}, [&](const Raised& event) {
    for (const auto& [place, id] : event[0]) counts += id == kPutIn ? event[1][place].Int() : 0;
  });
  for (int act = 0; act < 10 && soulStones().LevelIn(kAttack, 1) == 0; ++act) {
    Seconds(1);
    TapsTheTarget();
  }
  Seconds(1);
  EXPECT_EQ(soulStones().LevelIn(kAttack, 1), 1);
  EXPECT_GT(counts, 0);
  EXPECT_TRUE(Shows("可以合成更高一级"));  // which still comes
  UserMgr().RemoveEvent("test");
}

TEST_F(GuideTest, WhatIsGivenLightsTheForceAndIsPutOnInTheFactory) {
  constexpr int kEnergy = 1020, kRing = 49312;
  Ask("s_guide_finish", {Table(), Table::List({1032})});
  Ask("s_guide_finish", {Table(), Table::List({1102, 1104, 1106, 1601, 1603, 1702})});
  Ask("s_wizcmd", {"$level 36"});
  ClosePopups();
  Obey(1108);
  EXPECT_EQ(bag().GetItemAmountByItemId(kEnergy), 0);
  uiMgr().CloseAllUi();
  Obey(1110);
  EXPECT_TRUE(bag().GetItemDataById(kRing)->IsWorn());
}

TEST_F(GuideTest, ARequestDoesNotEndTheLessonThatPointsAtWhomToAsk) {
  Ask("s_guide_finish", {Table(), Table::List({1032})});
  Ask("s_wizcmd", {"$level 12"});
  ClosePopups();
  practiceServer().OpenAccount("anna");
  Account& anna = practiceServer().Accounts().at("anna");
  ShowFriendMainView();
  Seconds(1);
  ASSERT_TRUE(Shows("想认识的人都在这一页"));
  practiceServer().Act(anna, "s_friend_apply"_n, {UserMgr().HEROUID});
  Obey(1702);
}

// Two accounts have all features, so that all lessons wait at once. One of them leaves each by
// closing its window.
TEST_F(GuideTest, NoLessonKeepsTheOthersWaiting) {
  constexpr int kFullHoles = 1106, kTooWeak = 2006;
  const auto& guides = dynamic_cast<const clsGuideMgr&>(guide());
  for (const char* const account : {"level45", "level50"}) {
    SCOPED_TRACE(account);
    const bool leaves = account == std::string("level45");
    ReturnToLogin();
    log.clear();
    LogIn(account);
    for (int act = 0, idle = 0; act < 160; ++act) {
      Seconds(1);
      const bool isTarget = TapsTheTarget();
      idle = isTarget || TapsTheButton() ? 0 : idle + 1;
      if (leaves ? isTarget : idle > 1) uiMgr().CloseAllUi();
      if (idle > 0) Tap({640, 360});
      if (sceneMgr().IsCombatScene()) {  // a tap has begun the next stage
        Ask("s_leave_chapterstage", {stage::InstMgr().GetCurrentId(), 0});
      }
    }
    for (const GuideRow* const due : clsGuideMgr::DueGuides(guides.GetDoneIds())) {
      if (due->id == kFullHoles || due->id == kTooWeak) continue;
      if (leaves && due->Order > 1) continue;  // it has been begun
      EXPECT_TRUE(leaves) << due->id;
      EXPECT_THAT(log, Contains(HasSubstr(text::Format("{0, %d, ", {due->id})))) << "never shown";
    }
  }
}

TEST_F(GuideTest, AWindowEndsNoLessonOfWhatItWillOnlyHaveLater) {
  constexpr int kForce = 1107, kFactory = 1109;
  Ask("s_guide_finish", {Table(), Table::List({1032})});
  Ask("s_wizcmd", {"$level 20"});
  ClosePopups();
  for (const Name view : {"SkillMainView"_n, "WeaponnewView"_n}) {
    uiMgr().Show(view);
    Seconds(2);
    uiMgr().CloseAllUi();
  }
  const auto& done = dynamic_cast<const clsGuideMgr&>(guide()).GetDoneIds();
  EXPECT_FALSE(done.contains(kForce) || done.contains(kFactory));
}

// Whatever has been done, and whatever else they wait for.
TEST_F(GuideTest, DevelopersSeeALessonAgain) {
  auto& guides = dynamic_cast<clsGuideMgr&>(guide());
  Ask("s_guide_finish", {Table(), Table::List({1032})});
  const clsGuideMgr::Counts before = guides.GetDoneIds();
  guides.TestSetCurGuideId({1000});
  Seconds(1);
  EXPECT_TRUE(Shows("欢迎来到晨星镇"));
  guides.TestResetGuideId();
  Seconds(1);
  EXPECT_FALSE(Shows("欢迎来到晨星镇"));
  EXPECT_EQ(guides.GetDoneIds(), before);
  guides.TestResetAllGuide();
  Seconds(1);
  EXPECT_TRUE(Shows("欢迎来到晨星镇"));
  guides.GMSkipGuide = true;
  guides.ResetAllGuides();
  Seconds(1);
  EXPECT_FALSE(Shows("欢迎来到晨星镇"));
}

TEST_F(GuideTest, NoFingerPointsAtAGreyButton) {
  constexpr int kAttack = 2;
  Ask("s_wizcmd", {"$level 20"});
  Ask("s_guide_finish", {Table(), Table::List({1032})});
  Obey(1101);
  Seconds(1);
  EXPECT_TRUE(Shows("一次就能装上最好的"));
  Ask("s_shenti_quick_wield", {kAttack});
  Seconds(1);
  EXPECT_FALSE(Shows("一次就能装上最好的"));
  EXPECT_TRUE(Shows("神体还能进化"));
}

TEST_F(GuideTest, TheFirstEliteStageAndTheFirstRuinAreFoundAmongTheWaysToPlay) {
  for (const auto& [before, level, stage] : {std::tuple{1022, 5, 150101}, {1028, 12, 130001}}) {
    Ask("s_guide_finish", {Table(), Table::List({before})});
    Ask("s_wizcmd", {"$level " + std::to_string(level)});
    ClosePopups();
    for (int tap = 0; tap < 8 && !sceneMgr().IsCombatScene(); ++tap) {
      EXPECT_TRUE(TapsTheTarget());
      Seconds(1);
    }
    EXPECT_EQ(stage::InstMgr().GetCurrentId(), stage);
    LeaveStage();
  }
}

TEST_F(GuideTest, ATeamAKeyAndHiredFightersLeadIntoTheTimeRealm) {
  constexpr int kRealm = 1101;
  Ask("s_wizcmd", {"$level 13"});
  Ask("s_guide_finish", {Table(), Table::List({1029})});
  Obey(1030);
  ASSERT_TRUE(Until([] { return sceneMgr().IsCombatScene() && !loading().IsLoading(); }));
  EXPECT_EQ(stage::InstMgr().GetCurrentId(), kRealm);
}

TEST_F(GuideTest, TheFirstFightWithAGunShowsHowToDrawIt) {
  constexpr int kStage = 98;
  Ask("s_wizcmd", {"$level 16"});
  for (const char* const lesson : {"gun_lesson", ""}) {
    Ask("s_start_chapterstage", {kStage, 0});
    ASSERT_TRUE(Until([] { return sceneMgr().IsCombatScene() && !loading().IsLoading(); }));
    Seconds(1);
    EXPECT_EQ(drama().GetCurDramaName(), lesson);
    Ask("s_leave_chapterstage", {kStage, 0});
    ASSERT_TRUE(Until([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); }));
  }
}

class GuideLockTest : public GuideTest {
 protected:
  GuideLockTest() {
    Tap({640, 360});
    Seconds(0.5);
  }
};

TEST_F(GuideLockTest, ATargetThatHasGoneHoldsNothingBack) {
  ASSERT_FALSE(OpensMail());
  uiMgr().GetUiViewObj("quest/trace"_n)->Show("Main"_n, false);
  Seconds(0.5);
  EXPECT_TRUE(OpensMail());
}

TEST_F(GuideLockTest, WhoTapsInVainIsLetGo) {
  int taps = 0;
  while (taps < 20 && !OpensMail()) ++taps;
  EXPECT_LT(taps, 10);
}

TEST_F(GuideLockTest, ATalkCanBeEnded) {
  constexpr int kSmith = 1012;
  npcTalk().Talk2Npc(kSmith, true, 0);
  ASSERT_TRUE(Until([this] { return Shows("确定"); }));
  Seconds(1);
  Tap("确定");
  Seconds(1);
  EXPECT_FALSE(Shows("确定"));
  EXPECT_TRUE(Shows("点击任务"));         // it goes on,
  EXPECT_FALSE(Shows("欢迎来到晨星镇"));  // and does not begin anew
}

TEST_F(GuideLockTest, AnAlertCanBeAnswered) {
  bool isAnswered = false;
  global().ViewerShared_Prompt->AddAlertMsg("离开？", {.CallBack = [&] { isAnswered = true; }});
  Seconds(0.5);
  Tap("确定");
  Seconds(0.5);
  EXPECT_TRUE(isAnswered);
}

TEST_F(GuideTest, ATalkEndsTheStepThatLedThere) {
  AcceptQuest(10002);
  ASSERT_TRUE(Shows("任务还没有结束"));
  Tap("药师的口信");
  ASSERT_TRUE(Until([this] { return Shows("你来得正好"); }));
  Seconds(1);
  BoundHero()->SetPosition({2048, 0, 400});  // away before it is over
  EXPECT_TRUE(Until([this] { return Shows("话还没有说完"); }, 3));
}

TEST_F(GuideTest, WhoHasLostTheFirstStageMayDoSomethingElse) {
  guide().UpdateGuideData(Table::List({1003}), Table::List({1}));  // the captain has his gear
  AcceptQuest(10001);
  ASSERT_TRUE(Shows("敌人就在校场"));
  Tap("校场试剑");
  ASSERT_TRUE(Until([this] { return Shows("准备好了就开始挑战吧"); }));
  Seconds(0.5);
  Tap("开始挑战");
  LeaveStage();
  EXPECT_TRUE(OpensMail());
}

TEST_F(GuideTest, AfterEachLoginItGoesOnWhereItWas) {
  UseCable();
  faults.delay = 3;
  const auto isGuided = [this] {
    for (const GuideMsgRow& row : GuideMsgRow::kTable) {
      if (Shows(row.Msg.substr(0, row.Msg.find('$')))) return true;
    }
    return false;
  };
  int guided = 0;
  const auto expectTheSame = [&] {
    ClosePopups();
    Seconds(1);
    SCOPED_TRACE(Line("quest", {TaskMgr().GetCurMainTaskId(), TaskMgr().GetCurMainTaskStatus()}));
    const bool wasGuided = isGuided();
    ReturnToLogin();
    LogIn("newcomer");
    Seconds(1);
    EXPECT_EQ(isGuided(), wasGuided);
    guided += wasGuided;
  };
  for (int quest = 10000; quest <= 10003; ++quest) {
    expectTheSame();
    Ask("s_task_accept", {quest});
    expectTheSame();
    Fulfil(quest);
    expectTheSame();
    Ask("s_task_submit", {quest});
  }
  EXPECT_GT(guided, 8);
}

TEST_F(GuideTest, ALessonComesWithTheBadgeThatItWaitsFor) {
  AcceptQuest(10003);
  Ask("s_wizcmd", {"$item 10101,1"});  // the friend of the lessons before
  Fulfil(10003);
  ReturnToLogin();
  LogIn("newcomer");
  EXPECT_TRUE(Until([this] { return Shows("每天登录都有奖励，点这里来领取。"); }, 5));
}

TEST_F(GuideTest, AViewClosedByHandEndsItsStep) {
  AcceptQuest(10004);
  Fulfil(10004);
  Ask("s_task_submit", {10004});
  ClosePopups();
  ASSERT_TRUE(Shows("看看背包里有什么"));
  Tap({1198, 662});
  ASSERT_TRUE(Until([this] { return Shows("得到的东西都会放在这里"); }));
  ReleaseItemView();
  Seconds(0.5);
  EXPECT_FALSE(Shows("得到的东西都会放在这里"));
  EXPECT_TRUE(OpensMail());
}

// Does what the screen says, with taps at random between.
class WandererTest : public GuideTest {
 protected:
  bool TapsAtRandom() {
    auto& time = client.host.time;
    if (!sceneMgr().IsMainScene() || time.Random(1, 3) > 1) return false;
    Tap(Vec2{1.0 * time.Random(0, 1280), 1.0 * time.Random(0, 720)});
    return true;
  }
  void Act() {
    constexpr Vec2 kQuest{150, 160}, kAutoFight{1164, 46};
    constexpr double kFirstBelow = 110;
    if (loading().IsLoading() || TapsAtRandom()) return;
    if (Shows("挑选伙伴")) return Tap("挑选伙伴", -kFirstBelow);  // it lies over the button
    if (TapsTheButton()) return;
    if (!sceneMgr().IsMainScene()) {
      if (global().Hero && !global().Hero->IsAutoFightting()) Tap(kAutoFight);
    } else if (!TapsTheTarget()) {
      uiMgr().GetCurUiName().Empty() ? Tap(kQuest) : uiMgr().CloseAllUi();
    }
  }
};

TEST_F(WandererTest, FindsTheWayThroughFourQuests) {
  for (int act = 0; act < 300 && !TaskMgr().IsDoneTask(10003); ++act) {
    Act();
    Seconds(2);
  }
  EXPECT_TRUE(TaskMgr().IsDoneTask(10003));
}

// The client passes a guide over, and the server hears of it.
TEST(GuideLinkTest, WhatIsDoneStaysDoneAfterACut) {
  for (const bool isHalf : {false, true}) {
    SCOPED_TRACE(isHalf);
    Player cut;
    const Client::Scope scope(cut.client);
    std::string table = *cut.client.host.files.Read("script/setting/practice.cfg");
    cut.Write("practice", table.replace(table.find("FinishDrama = 0"), 15, "FinishDrama = 4"));
    cut.UseCable();
    cut.TapEnter("newcomer");
    cut.Seconds(4);
    const auto done = [] { return dynamic_cast<const clsGuideMgr&>(guide()).GetDoneIds(); };
    ASSERT_FALSE(done().contains(1000));
    cut.CutAt("c_guide_finish", isHalf, [&cut] {
      for_caller().Send("s_task_accept", {10000});
      for_caller().Send("s_task_chat", {10000, 1014});
      for_caller().Send("s_task_submit", {10000});
      cut.Seconds(1);
      cut.Tap("点击屏幕继续");
    });
    EXPECT_EQ(done().at(1000), 1);
    EXPECT_FALSE(cut.Shows("欢迎来到晨星镇"));
    EXPECT_THAT(cut.errors, IsEmpty());
  }
}

class GuideHistoryTest : public GameTest {
 protected:
  void Tell(int TaskId, int Status) {
    Say("c_task_info_update", {1, Table{{"Id", TaskId},
                                        {"Type", int{TASK_TYPE_MAIN}},
                                        {"Status", Status},
                                        {"LoopTimes", 0},
                                        {"Cond", Table()}}});
  }
  void Look() {
    Say("c_receive_ping_time", {0, 0});  // the link is alive
    popupMgr().ClearUpPopup();           // and the rewards have been seen
    NpcTalkMgr().DestroyNpcTalk();
    guide().LookAgain();
    Frames(2);
    for (const std::string& request : Sent()) {
      if (request.starts_with("s_guide_finish")) Say("c_guide_finish", {Table(), Table()});
    }
  }
};

TEST_F(GuideHistoryTest, TheMainLineGoesOnWhateverWasMissed) {
  LogIn();
  Enter(kCity);
  constexpr int kStar = 31;
  RedDotMgr().AnswerOne(kStar, [](const Args&) { return true; });  // one waits all the time
  for (int history = 0; history < 40; ++history) {
    guide().ClearData();
    TaskMgr().ClearData();
    guide().UpdateGuideData({}, {});
    for (const QuestRow* quest = &QuestRow::kTable.At(10000); quest; quest = quest->Next.Find()) {
      for (int status = TASK_STATUS_ACC; status <= TASK_STATUS_END; ++status) {
        Tell(quest->id, status);
        if (client.host.time.Random(0, history) == 0) Look();
      }
    }
    Look();  // the last request may still be without an answer
    Look();
    const auto& done = dynamic_cast<const clsGuideMgr&>(guide()).GetDoneIds();
    for (const GuideRow* const guide : clsGuideMgr::DueGuides(done)) {
      // The ring will come again, and so will fragments; elite stages, relics, the god body,
      // potential, soul stones, the force, the factory and its machine, the gun and its plant,
      // neighbours and the arena come at a higher level, and some chapter may be too hard.
      EXPECT_THAT((std::array{1023, 1025, 1026, 1027, 1101, 1103, 1105, 1107, 1109, 1111, 1601,
                              1602, 1604, 1701, 2001, 2006}),
                  Contains(guide->id))
          << history;
    }
  }
}

}  // namespace
