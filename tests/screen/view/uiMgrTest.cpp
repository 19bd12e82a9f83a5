/*
 * Checks how views are opened, stacked, hidden and closed, and what this does to the world, the
 * music and the way back. The fixture offers test views whose steps are noted for ViewLife(), so a
 * test can compare the exact order of create, show, hide and destroy. Some views wait beneath the
 * next one, others are destroyed when they are left, and many expectations rest on this
 * difference.
 */
#include "screen/view/uiMgr.h"

#include "screen/view/viewFixture.h"
#include "screen/view/views.h"

using testing::Contains;
using testing::HasSubstr;

namespace {

class UiMgrTest : public ViewsTest {
 protected:
  UiMgrTest() {
    OfferTestViews({"ItemView", "ShopView", "SkillMainView", "TaskView", "TeamView", "ChatMainView",
                    "MethodView", "MailView"});
  }

  bool IsWorldDrawn() { return client.host.render.FindStage("main")->active; }
  bool IsVisible(Name key) { return uiMgr().GetObj(key)->IsVisible(); }
};

TEST_F(UiMgrTest, SomeViewsWaitBeneathAndOthersGo) {
  Show("MainScene", 1);
  ShowItemView({"weapons"});
  ShowShopView();
  EXPECT_FALSE(IsVisible("ItemView"));
  ShowTaskView();
  // The shop did not wait: it went when the quests came. The bag stays in the list although it is
  // hidden.
  EXPECT_THAT(uiMgr().CurUINameList(), ElementsAre("ItemView", "TaskView"));
  ReleaseTaskView();
  EXPECT_TRUE(IsVisible("ItemView"));
  EXPECT_EQ(uiMgr().GetCurUiName(), "ItemView"_n);
  // The bag is shown again before the view above it is destroyed, so the order of the last two
  // entries matters.
  EXPECT_THAT(ViewLife(), ElementsAre("ItemView create weapons", "ItemView show weapons",
                                      "ItemView hide", "ShopView create", "ShopView show",
                                      "ShopView hide", "ShopView destroy", "TaskView create",
                                      "TaskView show", "ItemView show again", "TaskView destroy"));
}

TEST_F(UiMgrTest, AskingForAnOpenViewTellsTheOneOnTop) {
  Show("MainScene", 1);
  ShowItemView();
  ShowSkillMainView();
  // Reading the record empties it, so the check below sees only what comes after.
  ViewLife();
  // The bag is open beneath the skills. This call does not bring it up: the view on top gets the
  // parameter as its tab.
  ShowItemView({2});
  EXPECT_THAT(ViewLife(), ElementsAre("SkillMainView tab 2"));
  EXPECT_THAT(uiMgr().CurUINameList(), ElementsAre("ItemView", "SkillMainView"));
}

TEST_F(UiMgrTest, AButtonBringsUpWhatWaitsBeneath) {
  Show("MainScene", 1);
  ShowItemView();
  ShowSkillMainView();
  ViewLife();
  // Unlike ShowItemView(), a call from a button destroys the waiting view and creates it anew on
  // top with the new parameter.
  uiMgr().Show(ViewCall(Table::List({"ItemView", 2})));
  EXPECT_THAT(uiMgr().CurUINameList(), ElementsAre("SkillMainView", "ItemView"));
  EXPECT_THAT(ViewLife(), ElementsAre("ItemView destroy", "SkillMainView hide", "ItemView create 2",
                                      "ItemView show 2"));
  // Leads calls for one view to another with its own parameter. The bag is on top already and is
  // still created afresh to receive the 3.
  uiMgr().Lead("GodBodyDetailView"_n, "ItemView"_n, {3});
  uiMgr().Show(ViewCall("GodBodyDetailView"));  // on top already
  EXPECT_THAT(ViewLife(), ElementsAre("ItemView destroy", "ItemView create 3", "ItemView show 3"));
  ReleaseItemView();
  EXPECT_TRUE(IsVisible("SkillMainView"));
}

TEST_F(UiMgrTest, TeamStaysVisibleUnderTheChat) {
  Show("MainScene", 1);
  ShowItemView();
  ShowTeamView();
  ShowChatMainView();
  // The chat hides the bag as usual but leaves the team in view.
  EXPECT_TRUE(IsVisible("TeamView"));
  EXPECT_FALSE(IsVisible("ItemView"));
}

TEST_F(UiMgrTest, FullScreenViewsCoverTheWorldButNotTheBattle) {
  UserHub().RegisterEvent("CanSweepEquipNum");
  int lastGone = 0;
  // The event is to come when the last view has gone: not after the first release, while the bag
  // is still open, but after the second.
  UserHub().AddEvent("test", {"CanSweepEquipNum"}, [&](const Raised&) { ++lastGone; });

  Show("MainScene", 1);
  ShowItemView();
  EXPECT_FALSE(IsWorldDrawn());
  ShowMethodView();
  // The view on top does not fill the screen, so the world is drawn although the bag lies beneath
  // it.
  EXPECT_TRUE(IsWorldDrawn());
  ReleaseMethodView();
  EXPECT_FALSE(IsWorldDrawn());
  EXPECT_EQ(lastGone, 0);
  ReleaseItemView();
  EXPECT_TRUE(IsWorldDrawn());
  EXPECT_EQ(lastGone, 1);

  Show("CombatScene", 2);
  ShowItemView();
  EXPECT_TRUE(IsWorldDrawn());
}

TEST_F(UiMgrTest, ViewsGoWithTheSceneThatTheyLieOn) {
  Show("MainScene", 1);
  ShowItemView();
  Show("CampScene", 2);
  ShowSkillMainView();
  ShowMethodView();
  // The two views opened over the camp go with it, and the bag that was left in the city is back.
  Show("MainScene", 1);
  EXPECT_THAT(uiMgr().CurUINameList(), ElementsAre("ItemView"));
  EXPECT_EQ(uiMgr().GetCurUiName(), "ItemView"_n);
  EXPECT_TRUE(IsVisible("ItemView"));
  ReleaseItemView();
  // Would fail if the views that went with the camp still counted as covering the world.
  EXPECT_TRUE(IsWorldDrawn());
}

TEST_F(UiMgrTest, MusicIsLowerAsLongAsAViewWantsIt) {
  settingDataMgr().SettingData.SetBgMusicVolume(0.5);
  const auto volume = [&] { return client.host.audio.GetMusicVolume(); };
  audio().SetBgMusicVolume(1);
  const double usual = volume();

  Show("MainScene", 1);
  ShowItemView();
  ShowSkillMainView();
  ReleaseSkillMainView();
  // Both views want the music low. One of them is still open, so the volume must not come back
  // yet.
  EXPECT_LT(volume(), 0.9 * usual);
  ReleaseItemView();
  EXPECT_DOUBLE_EQ(volume(), usual);
  // Lowering the music leaves the volume that was set untouched.
  EXPECT_EQ(audio().GetBgVolume(), 1);
}

TEST_F(UiMgrTest, ViewWithoutAClassReportsItselfOnceAndChangesNothing) {
  Show("MainScene", 1);
  ShowItemView();
  ViewLife();
  log.clear();
  ShowGuildView();
  ShowGuildView();
  // Two calls give one line in the log.
  EXPECT_THAT(log, ElementsAre(HasSubstr("公会系统界面")));
  EXPECT_THAT(ViewLife(), IsEmpty());
  EXPECT_EQ(uiMgr().GetCurUiName(), "ItemView"_n);
}

TEST_F(UiMgrTest, ViewThatFailsToOpenLeavesTheOneBelow) {
  struct Broken : clsComp2D {
    void OnCreate(const Args& params) override {
      // The base builds its part first, so the failure leaves a view half made that has to be
      // taken back.
      clsComp2D::OnCreate(params);
      Fail("no data");
    }
  };
  uiMgr().Offer<Broken>("GuildView");
  Show("MainScene", 1);
  ShowItemView();
  EXPECT_EQ(ErrorOf([] { ShowGuildView(); }), "no data");
  EXPECT_THAT(uiMgr().CurUINameList(), ElementsAre("ItemView"));
  EXPECT_EQ(uiMgr().GetCurUiName(), "ItemView"_n);
  EXPECT_TRUE(IsVisible("ItemView"));
}

TEST_F(UiMgrTest, WayBackSkipsTheViewItself) {
  Show("MainScene", 1);
  const auto open = [](Name key, const Args& params) {
    uiMgr().Show(key, params);
    uiMgr().PushUI(key, params);
  };
  open("TaskView", {1});
  open("MailView", {2});
  // The newest step is the open mail view itself. It is skipped, and the quests return with their
  // parameter 1.
  uiMgr().ShowPreUI();
  EXPECT_EQ(uiMgr().GetCurUiName(), "TaskView"_n);
  EXPECT_EQ(ViewLife().back(), "TaskView show 1");
  uiMgr().ShowPreUI();  // nothing is left
  EXPECT_TRUE(uiMgr().GetCurUiName().Empty());

  open("MailView", {3});
  ClearClientData();
  EXPECT_TRUE(uiMgr().GetTopUI().key.Empty());
}

// The chat, the mail, the quests and the shop go when they are left. The bag and the skills wait.
TEST_F(UiMgrTest, TheCloseButtonLeadsBackToWhatWasLeftForTheView) {
  Show("MainScene", 1);
  const auto closeAll = [](std::initializer_list<Name> opened) {
    for (const Name key : opened) uiMgr().Show(key, {"of " + key.Str()});
    std::string way;
    // Closes whatever is on top until nothing is left and notes the names on the way, so a wrong
    // step back shows in the text.
    while (const Ref<clsComp2D> top = uiMgr().GetCurUi()) {
      way += uiMgr().GetCurUiName().Str() + " ";
      uiMgr().Close(*top);
    }
    return way;
  };
  EXPECT_EQ(closeAll({"ChatMainView", "MailView", "TaskView"}), "TaskView MailView ChatMainView ");
  // Once when it was opened and once on the way back, with the same parameter.
  EXPECT_THAT(ViewLife(), Contains("ChatMainView show of ChatMainView").Times(2));
  EXPECT_EQ(closeAll({"ChatMainView", "SkillMainView", "ShopView"}),
            "ShopView SkillMainView ChatMainView ");
  // Coming back to the chat drops the steps in between, so one close ends it.
  EXPECT_EQ(closeAll({"ChatMainView", "MailView", "ChatMainView"}), "ChatMainView ") << "a circle";

  ShowItemView();
  ShowMailView();
  ShowTaskView();
  // Released without Close(), the view also gives up its way back to the mail. Opened again, it
  // leads to the bag, which is what lies beneath it now.
  ReleaseTaskView();  // by itself
  EXPECT_EQ(closeAll({"TaskView"}), "TaskView ItemView ");
}

TEST_F(UiMgrTest, AnotherPageOfAViewIsNoStepOnTheWayBack) {
  Show("MainScene", 1);
  ShowTaskView();
  ShowMailView({1});
  // The mail turns to page 2 while it is open. Page 1 must not become a step, so closing leads
  // straight to the quests.
  uiMgr().Show(ViewCall(Table::List({"MailView", 2})));
  uiMgr().Close(*uiMgr().GetCurUi());
  EXPECT_EQ(uiMgr().GetCurUiName(), "TaskView"_n);
}

TEST_F(UiMgrTest, AViewFadesInAndTakesTapsMeanwhile) {
  Show("MainScene", 1);
  // A new scene ignores taps for a moment, so the wait comes before the view opens. The tap then
  // meets the view while its alpha is still 0.
  Seconds(0.3);
  ShowShopView();
  const Ref<Node> root = uiMgr().GetCurUi()->GetUiParent();
  const Hold<Button> button = resMgr().CreateButton("全透明按钮");
  int clicks = 0;
  button->SetPosition(600, 300);
  button->On(UiEvent::OnLButtonUp, [&] { ++clicks; });
  root->AddChild(button);
  EXPECT_EQ(root->GetAlpha(), 0);
  Tap(600, 300);
  EXPECT_EQ(clicks, 1);
  Seconds(0.5);
  EXPECT_EQ(root->GetAlpha(), 255);
  EXPECT_EQ(root->GetPosition().y, 0);
}

TEST_F(UiMgrTest, TutorialFindsTheLayoutsThatItsTableNames) {
  // The table names two layouts, and only the login one is marked as a view. "prompt/toast" is
  // missing from it and therefore is not found below.
  Write("guide_cfg", R"(WidgetCfg = {
    a = { UiFile = "login/loginEnterView", IsUiView = true }, b = { UiFile = "prompt/alert" } })");
  const auto make = [this](const char* layout, bool isFloating = false) {
    auto view = std::make_unique<clsCompBaseUI>();
    view->OnCreate(layout, false, isFloating);
    view->JoinIn(root);
    return view;
  };
  auto first = make("login/loginEnterView"), second = make("login/loginEnterView");
  auto alert = make("prompt/alert"), toast = make("prompt/toast"),
       floating = make("prompt/alert", true);
  // Of two views with the same layout the newer one is found. The floating alert is newer too, but
  // it is passed over for the plain one.
  EXPECT_EQ(uiMgr().GetUiViewObj("login/loginEnterView"), second);
  EXPECT_EQ(uiMgr().GetUiViewObj("prompt/alert"), alert);
  EXPECT_FALSE(uiMgr().GetUiViewObj("prompt/toast"));
  // The alert was opened later but is not marked IsUiView, so the login view is still the last.
  EXPECT_EQ(uiMgr().GetLastUiViewFile(), "login/loginEnterView"_n);

  Destroy(first);
  EXPECT_EQ(uiMgr().GetUiViewObj("login/loginEnterView"), second);
  second->SetVisible(false);
  // A hidden view does not count as the last one, though it has not been destroyed yet.
  EXPECT_TRUE(uiMgr().GetLastUiViewFile().Empty());
  Destroy(second);
  EXPECT_THAT(uiMgr().LastUIViewFile(), IsEmpty());
  for (auto* view : {&alert, &toast, &floating}) Destroy(*view);
}

TEST_F(UiMgrTest, AViewKeepsItsFieldsFromOneOpeningToTheNext) {
  struct Counting : clsComp2D {
    void OnShow(const Args&) override { ++openings; }
    int openings = 0;
  };
  uiMgr().Offer<Counting>("GuildView");
  ShowGuildView();
  ReleaseGuildView();
  EXPECT_FALSE(GetObjGuildView());
  Frames();
  ShowGuildView();
  // The counter is a plain field, so 2 means that the second opening used the same object.
  EXPECT_EQ(static_cast<Counting&>(*uiMgr().GetCurUi()).openings, 2);
  EXPECT_TRUE(uiMgr().GetCurUi()->GetUiParent()->IsShown());
}

TEST_F(UiMgrTest, AViewLeavesTheMusicSilentUnderAVoiceMessage) {
  Show("MainScene", 1);
  client.host.files.Write("voice.amr", "");
  audio().SetBgMusicVolume(1);
  const double usual = audio().GetBgMusicVolume();
  ASSERT_TRUE(audio().PlayLocalFile("voice.amr", 1));
  ShowItemView();
  // Opening the bag adjusts the music, and this must not make it heard while the message plays.
  EXPECT_EQ(audio().GetBgMusicVolume(), 0);
  // Just longer than the 1 given to PlayLocalFile(), so the message is over and the music is back.
  Seconds(1.1);
  EXPECT_DOUBLE_EQ(audio().GetBgMusicVolume(), usual * audio().GetBgVolume());
}

}  // namespace
