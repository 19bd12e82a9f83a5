#include "record/messageMgr.h"

#include "base/timeMgr.h"
#include "link/gameFixture.h"

namespace {

// The feedback table has a row for each style under its number, and under 100 more the same with
// ChatShow.
class MessageMgrTest : public GameTest {
 protected:
  explicit MessageMgrTest(Platform platform = Platform::Android) : GameTest(platform) {
    std::string rows = R"([50] = { Style = 1, Content = "%s has %d, 100%% of %s" },
                          [208] = { Style = 8, Content = "text 208", ChatShow = 1 },)";
    for (int style = 1; style <= 11; ++style) {
      const std::string row = "Style = " + std::to_string(style) + ", Content = \"text %d.\"";
      rows += '[' + std::to_string(style) + "] = { " + row + " },";
      rows += '[' + std::to_string(100 + style) + "] = { " + row + ", ChatShow = 1 },";
    }
    Write("feedback_cfg", rows);
    UserMgr().RegisterEvent("SystemChat");
    UserMgr().AddEvent("test", {"SystemChat"},
                       [this](const Raised& event) { chat.push_back(event[0]); });
  }
  // Whether the player can read it.
  bool Tell(int id) {
    MessageMgr().AddMessageById(id, Table::List({id}));
    return Shows("text " + std::to_string(id) + '.');
  }
  static bool Restarts() { return host().app.GetEnding() == App::Ending::Restart; }

  std::vector<Value> chat;
};

TEST_F(MessageMgrTest, MessagesOfTheDeviceAreToasts) {
  Lines expected = Texts();
  expected.push_back("休息一下吧！");
  UserHub().DispatchEvent("ShowMessage", {"休息一下吧！", 1});
  EXPECT_THAT(Texts(), testing::UnorderedElementsAreArray(expected));
}

TEST_F(MessageMgrTest, AStyleGoesToTheScreenTheChatOrBoth) {
  struct Case {
    int id;
    bool isShown;
    std::size_t chatLines;
  };
  const Case cases[] = {{1, true, 0},   {2, true, 0},   {3, true, 0},   {4, true, 0},
                        {5, true, 0},   {6, true, 0},   {7, false, 1},  {8, true, 1},
                        {99, false, 0}, {101, true, 1}, {107, false, 1}};
  for (const auto& [id, isShown, chatLines] : cases) {
    chat.clear();
    EXPECT_EQ(Tell(id), isShown) << id;
    EXPECT_EQ(chat.size(), chatLines) << id;
    if (id == clsMessageMgr::kMarquee) Seconds(15);  // it is free again
  }
}

TEST_F(MessageMgrTest, AChatMarqueeThatAlsoAsksForChatGivesTwoLines) {
  MessageMgr().AddMessageById(208);
  EXPECT_TRUE(Shows("text 208"));
  ASSERT_EQ(chat.size(), 2u);
  EXPECT_EQ(Line("chat", {chat[0]["Name"], chat[0]["Channel"], chat[0]["Msg"]}),
            "chat  7 text 208");
  EXPECT_EQ(chat[0]["SendTime"], TimeMgr().GetTime());
}

TEST_F(MessageMgrTest, PlaceholdersAreFilledAsFarAsTheValuesGo) {
  const std::pair<Value, const char*> cases[] = {
      {Table::List({"anna", 3, "all", "spare"}), "anna has 3, 100% of all"},
      {Table::List({"%s%n", "many"}), "%s%n has many, 100% of %s"},
      {Value(), "%s has %d, 100%% of %s"}};
  for (const auto& [values, text] : cases) {
    MessageMgr().AddMessageById(50, values);
    EXPECT_THAT(Texts(), Contains(text));
  }
  EXPECT_EQ(MessageMgr().GetMsgById(208), "text 208");
  EXPECT_FALSE(MessageMgr().GetMsgById(99) || MessageMgr().GetMsgById({}));
}

TEST_F(MessageMgrTest, AMarqueePassesAsOftenAsItIsTold) {
  const auto seconds = [&](const Value& times) {
    MessageMgr().AddMessageById(208, {}, times);
    int count = 0;
    for (; Shows("text 208") && count < 100; ++count) Seconds(1);
    return count;
  };
  const int once = seconds({});
  EXPECT_NEAR(seconds(3), 3 * once, 2);
}

TEST_F(MessageMgrTest, LackOfGoldIsAnOfferAndNoText) {
  Hear(UserMgr(), {"GoldLacking"});
  EXPECT_FALSE(Tell(108));
  EXPECT_THAT(Heard(), ElementsAre("GoldLacking"));
  EXPECT_THAT(chat, IsEmpty());
}

TEST_F(MessageMgrTest, NothingShowsWithoutAStyleOrAPlaceForIt) {
  for (const int style : {0, 7, 8, 12}) MessageMgr().ShowMessage("unseen", style);
  EXPECT_FALSE(Shows("unseen"));
  uiMgr().DestroyAll();
  for (int id = 1; id <= 11; ++id) EXPECT_FALSE(Tell(id)) << id;
}

TEST_F(MessageMgrTest, ABattleDropsToastsAndPutsOffRestarts) {
  LogIn();
  Enter(kStage);
  EXPECT_FALSE(Tell(101));
  EXPECT_THAT(chat, IsEmpty());
  EXPECT_TRUE(Tell(6));
  for (const auto& [id, later] : {std::pair(9, 23), {10, 24}}) {
    EXPECT_FALSE(Tell(id));
    EXPECT_EQ(global().m_NeedAlertMsgId, later);
  }
}

TEST_F(MessageMgrTest, ASuggestedRestartCanWaitAndADemandedOneCannot) {
  Seconds(1);
  EXPECT_TRUE(Tell(9));
  EXPECT_TRUE(Shows("重启"));
  Tap("稍后");
  EXPECT_FALSE(Shows("text 9") || Restarts());

  Seconds(1);
  EXPECT_TRUE(Tell(10));
  EXPECT_FALSE(Shows("稍后"));
  Tap("重启");
  EXPECT_TRUE(Restarts());
}

struct IosMessageTest : MessageMgrTest {
  IosMessageTest() : MessageMgrTest(Platform::Ios) {}
};

TEST_F(IosMessageTest, ThePhoneClosesTheAppInPlaceOfARestart) {
  Seconds(1);
  host().phone.requests.clear();
  EXPECT_FALSE(Tell(10));
  EXPECT_TRUE(Tell(9));
  Tap("执行");
  Lines asked;
  for (const auto& [name, values] : host().phone.requests) {
    asked.push_back(Line(name, Args(values)));
  }
  EXPECT_THAT(asked, ElementsAre("closeApp text 10.", "closeApp text 9."));
  EXPECT_FALSE(Restarts());
}

TEST_F(MessageMgrTest, BeingSentAwayFromAServerEndsTheLinkAndTheRole) {
  LogIn();
  Enter(kCity);
  networkMgr().SendPto("s_get_player_seeinfo", {"c_get_player_seeinfo"}, {}, {8});
  networkMgr().SendPto("s_get_player_seeinfo", {"c_get_player_seeinfo"}, {}, {9});
  Frames();
  Say("c_feedback_message", {11, Table::List({"11"}), 0});
  Seconds(10);
  EXPECT_FALSE(networkMgr().IsConnected());
  EXPECT_EQ(attempts, 1);
  EXPECT_THAT(Sent(), ElementsAre("s_get_player_seeinfo 8"));
  EXPECT_TRUE(Shows("text 11."));

  Tap("重选服务器");
  EXPECT_FALSE(sceneMgr().GetCurScene());
  EXPECT_EQ(uiMgr().GetCurUiName(), "LoginEnterView"_n);
  networkMgr().Start();
  Frames(2);
  EXPECT_THAT(Sent(), Contains(testing::StartsWith("s_login_version")));
}

TEST_F(MessageMgrTest, AtTheLoginViewThatOpensTheServerList) {
  LogIn();
  EXPECT_TRUE(Tell(11));
  Seconds(1);
  EXPECT_FALSE(Shows("二区"));
  Tap("重选服务器");
  EXPECT_TRUE(Shows("二区"));
  EXPECT_FALSE(UserMgr().HEROUID);
}

}  // namespace
