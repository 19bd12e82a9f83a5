/*
 * Runs the network manager against a scripted server: connecting, losing and regaining the link,
 * and requests that wait for a reply. Say delivers a server message, and the tests compare dial
 * attempts, sent lines, shown texts and callbacks. After a loss the client may dial again by
 * itself, and what was waiting goes out once c_reconnect_flag 1 has come. Requests share one queue
 * in which a single one waits at a time, so the order of calls and replies matters throughout.
 */
#include "link/networkMgr.h"

#include "base/envConst.h"
#include "link/gameFixture.h"
#include "screen/scene/services.h"

namespace {

using testing::StartsWith;

class NetworkTest : public GameTest {
 protected:
  NetworkTest() {
    // Counts links given up for good, not each loss: five cuts that are each followed by a
    // successful reconnect leave it at 0.
    networkMgr().AddEvent(NetworkMgr::NETEVENT_DISCONNECTED, "test", [this] { ++givenUp; });
  }
  void Play(int SceneId = kCity) {
    LogIn();
    Enter(SceneId);
    // Reset last, so that a test counts only the dials made after the login.
    attempts = 0;
  }
  void Cut() {
    server.Close();
    // Closing has no effect until the client runs. The first frame notices the loss and dials, and
    // by the second the reconnect message has left.
    Frames(2);
  }

  int givenUp = 0;
};

// ---- Connecting

TEST_F(NetworkTest, GreetsWithItsVersionAndItsDevice) {
  global().ENGINE_VER = 3;
  global().VER = 125;
  global().MAGIC_NUMBER = "m";
  EnvConst().PF = "pf";
  networkMgr().Start();
  networkMgr().Start();  // one is under way
  Frames();
  EXPECT_EQ(attempts, 1);
  // The version joins both numbers: 3 * 10000000 + 125 = 30000125.
  EXPECT_THAT(Sent(),
              ElementsAre("s_login_version 30000125 " + std::to_string(server.CheckNumber()) +
                          " PhoneInfo=" + global().GetPhoneInfo() +
                          "|SDKInfo=|Token=|magickey=m|pf=pf|pf_id=61|pf_tag=|dev_os=1"
                          "|chostid=1001|launchparams="));
}

TEST_F(NetworkTest, WithoutAServerItOnlySaysSo) {
  loginData().Servers.clear();
  networkMgr().Start();
  EXPECT_TRUE(Shows("请选择1区进行游戏"));
  EXPECT_EQ(attempts, 0);
}

TEST_F(NetworkTest, AFailedFirstConnectIsToldAndMayBeTriedAgain) {
  // A link that never opens and never reports an end, so that only a time limit can finish the
  // attempt.
  struct Hanging : Wire {
    bool IsOpen() const override { return false; }
    bool Poll(std::string&) override { return true; }
    void Write(std::string_view) override {}
    std::size_t Unsent() const override { return 0; }
  };
  for (const bool hangs : {false, true}) {
    client.host.link.SetDial(
        [=](const std::string&, int) { return hangs ? std::make_shared<Hanging>() : nullptr; });
    givenUp = 0;
    Tap("进 入 游 戏");
    // A dial that yields no link is given up within 3.5 seconds, a hanging one only later, but
    // before 8.5 seconds have passed.
    Seconds(3.5);
    EXPECT_EQ(givenUp, hangs ? 0 : 1);
    Seconds(5);
    EXPECT_EQ(givenUp, 1);
    EXPECT_TRUE(Shows("无法连接服务器"));
    Tap("确定");
    Frames();
  }
}

TEST_F(NetworkTest, TheConnectBlockTakesEveryTouch) {
  Play();
  // Comes before Cut, because the frames in Cut already make the first attempt.
  isReachable = false;
  Cut();
  const Vec3 before = global().Hero->GetEntity()->GetPosition();
  client.host.Inject(input::TouchDown{0, 160, 570});
  client.host.Inject(input::TouchMove{0, 240, 570});
  Seconds(2);
  EXPECT_EQ(global().Hero->GetEntity()->GetPosition(), before);
}

// ---- Losing the link

TEST_F(NetworkTest, ReconnectsWithTheHeroAndTheCheckString) {
  Play();
  Say("c_login_checkstr", {"proof"});
  int confirmed = 0;
  for (int i = 0; i < 2; ++i) {
    networkMgr().AddEvent(NetworkMgr::NETEVENT_CONNECTED, "test", [&] { ++confirmed; });
  }
  Cut();
  // Sent() hands out each line once, so the result is kept for both checks.
  const Lines sent = Sent();
  ASSERT_EQ(sent.size(), 1u);
  EXPECT_THAT(sent[0],
              testing::MatchesRegex(
                  R"(s_login_reconnect [0-9]+ guest 7 proof\|PhoneInfo=.*\|ClientVer=10000000)"));
  Say("c_reconnect_flag", {0});
  Say("c_reconnect_flag", {1});
  EXPECT_EQ(confirmed, 2);
  // Takes away everything registered under the key, although AddEvent ran twice: the next
  // confirmation leaves the count at 2.
  networkMgr().RemoveEvent(NetworkMgr::NETEVENT_CONNECTED, "test");
  Say("c_reconnect_flag", {1});
  EXPECT_EQ(confirmed, 2);
}

TEST_F(NetworkTest, TriesThreeTimesAndASuccessCountsAnew) {
  Play();
  // Five losses are more than the three attempts allowed in a row. If a confirmed reconnect did
  // not reset the count, the link would be given up on the way.
  for (int i = 0; i < 5; ++i) {
    Cut();
    Say("c_reconnect_flag", {1});
    Seconds(2);
  }
  EXPECT_EQ(givenUp, 0);
  attempts = 0;
  isReachable = false;
  Cut();
  Seconds(30);
  EXPECT_EQ(attempts, 3);
  EXPECT_EQ(givenUp, 1);
  EXPECT_TRUE(Shows("与服务器的连接已断开"));
  Tap("确定");
  EXPECT_EQ(uiMgr().GetCurUiName(), "LoginEnterView");
  EXPECT_FALSE(UserMgr().HEROUID);
}

TEST_F(NetworkTest, SomeLossesAreFinal) {
  Write("map_res_cfg", R"([1] = { MapFile = "a" }, [10000] = { MapFile = "a" })");
  const struct {
    const char* what;
    int SceneId;
    bool isLocal, waits;
  } cases[] = {{"the first scene", 10000, false, false},
               {"a request waits", 1, false, true},
               {"local play that waits", 1, true, true}};
  for (const auto& one : cases) {
    Play(one.SceneId);
    global().IsLocalMode = one.isLocal;
    if (one.waits) networkMgr().SendPto("s_leave_mini_city", {"c_leave_mini_city"});
    givenUp = 0;
    Cut();
    Seconds(20);
    EXPECT_EQ(attempts, 0) << one.what;
    EXPECT_EQ(givenUp, 1) << one.what;
    EXPECT_TRUE(Shows("与服务器的连接已断开")) << one.what;
    EXPECT_FALSE(Shows("网络不给力")) << one.what;
    // Logs out, so that Play can log in afresh for the next row.
    for_maker().Call("c_close_connection", {"已注销"});
  }
}

TEST_F(NetworkTest, AQuestionUnderWayIsAskedAgain) {
  Play();
  networkMgr().SendPto("s_get_mail_list", {"c_get_mail_list"}, {}, {1});
  EXPECT_THAT(Sent(), Contains("s_get_mail_list 1"));
  for (const bool isByKey : {false, true}) {
    // Start on an open link replaces it by a new one. Each round therefore makes one attempt, two
    // in all, and the same question is repeated both times because no reply has ended its wait.
    isByKey ? networkMgr().Start() : Cut();
    Frames();
    Say("c_reconnect_flag", {1});
    EXPECT_THAT(Sent(), Contains("s_get_mail_list 1")) << isByKey;
  }
  EXPECT_EQ(attempts, 2);
  EXPECT_EQ(givenUp, 0);
}

TEST_F(NetworkTest, BehindLocalPlayTheLinkIsOpenedAgainHoweverLongItTakes) {
  Play();
  global().IsLocalMode = true;
  isReachable = false;
  Cut();
  Seconds(60);
  // The limit of three attempts does not hold here, and the player is told nothing while the
  // dialling goes on.
  EXPECT_GT(attempts, 10);
  EXPECT_EQ(givenUp, 0);
  EXPECT_FALSE(Shows("正在连接") || Shows("请重新登录"));
  isReachable = true;
  Seconds(5);
  EXPECT_THAT(Sent(), Contains(StartsWith("s_login_reconnect")));
}

TEST_F(NetworkTest, ALogoutEndsAReconnect) {
  Play();
  server.Close();
  Frames();
  // Only one frame has run, where Cut runs two: the dial is made but s_login_reconnect has not
  // left. The logout has to stop it at this point, so nothing may be sent afterwards.
  ASSERT_EQ(attempts, 1);
  for_maker().Call("c_close_connection", {"已注销"});
  Seconds(10);
  EXPECT_FALSE(networkMgr().IsConnected());
  EXPECT_THAT(Sent(), IsEmpty());
  EXPECT_FALSE(Shows("连接"));
}

TEST_F(NetworkTest, TheServersLastWordStaysOnTheScreen) {
  Play();
  // No frame runs before the link closes, so the client meets the message and the loss together.
  // The message must be handled first, or a reconnect would begin and cover it.
  server.Send("c_close_connection", {"停服维护"});
  Cut();
  Seconds(10);
  EXPECT_TRUE(Shows("停服维护"));
  EXPECT_EQ(attempts, 0);
}

TEST_F(NetworkTest, TheDevelopersTestBreaksTheLinkAtTheReply) {
  Play();
  global().TestBlock = true;
  networkMgr().SendPto("s_get_sync_attr", {"c_peak_attr"}, {}, {kHero});
  Say("c_peak_attr");
  Frames(2);
  EXPECT_THAT(log, Contains("----------Test Net Block1"));
  EXPECT_EQ(attempts, 1);
  // The switch works once and clears itself, otherwise the link would break again at a later
  // reply.
  EXPECT_FALSE(global().TestBlock);
}

TEST_F(NetworkTest, TheTraceOfTheLastRequestIsReportedAtTheNextConnect) {
  client.host.files.Write("blockmsg.txt", "of an earlier run");
  networkMgr().Start();
  Frames();
  // What the file holds at the connect goes out as an error line, and the file is then emptied so
  // that it is not reported twice.
  EXPECT_THAT(Sent(), Contains("s_lua_error of an earlier run"));
  EXPECT_EQ(client.host.files.Read("blockmsg.txt"), "");

  networkMgr().SendPto("s_ping", {"c_ping", "c_login_ok"});
  networkMgr().StopReconnect();
  // The newest step stands first: StopReconnect was called after SendPto.
  EXPECT_EQ(client.host.files.Read("blockmsg.txt"),
            "--:BlockMsg:StopReconnect,SendPto[s_ping],wait[c_ping,c_login_ok]");
}

// ---- Blocking requests

class RequestTest : public NetworkTest {
 protected:
  struct Guide : GuideService {
    void CheckGuide(bool) override { ++checks; }
    int checks = 0;
  };
  // The member tutorial is initialised before this body runs, so it can be handed over here.
  RequestTest() { client.Provide<GuideService>(tutorial); }

  // Its outcome is noted behind what the server has got by then.
  void Ask(int uid, std::vector<Name> replies = {"c_peak_attr", "c_login_error"}) {
    const auto note = [=, this](const char* outcome) {
      return [=, this] {
        // Taking the sent lines inside the callback shows what had left before it ran, which is
        // how the tests see the order of the two.
        for (const std::string& line : Sent()) story.push_back(line);
        story.push_back(outcome + std::to_string(uid));
      };
    };
    networkMgr().SendPto("s_get_sync_attr", std::move(replies), {note("ok "), note("refused ")},
                         {uid});
  }

  Guide& tutorial = client.Add<Guide>();
  Lines story;
};

TEST_F(RequestTest, OneWaitsAtATimeAndTheNextLeavesBeforeTheCallback) {
  Play();
  for (int uid = 1; uid <= 3; ++uid) Ask(uid);
  EXPECT_THAT(Sent(), ElementsAre("s_get_sync_attr 1"));
  // Not among the awaited replies, so request 1 goes on waiting. The next line ends it, and
  // c_lack_money then refuses request 2, though it is not in the list either. The guide is checked
  // only when the queue has run empty, after request 3.
  Say("c_login_ok");
  Say("c_peak_attr");
  Say("c_lack_money");
  EXPECT_EQ(tutorial.checks, 0);
  Say("c_peak_attr");
  // Nobody waits any more, so this reply adds neither an outcome nor a guide check.
  Say("c_peak_attr");
  EXPECT_THAT(story,
              ElementsAre("s_get_sync_attr 2", "ok 1", "s_get_sync_attr 3", "refused 2", "ok 3"));
  EXPECT_EQ(tutorial.checks, 1);
}

TEST_F(RequestTest, FeedbackIsARefusalEvenWhereItIsAwaited) {
  Play();
  // With an empty list the request still waits, and the feedback ends it as well.
  for (const std::vector<Name>& replies : {std::vector<Name>{"c_feedback_message"}, {}}) {
    story.clear();
    Ask(1, replies);
    Say("c_feedback_message", {9999});
    EXPECT_EQ(story.back(), "refused 1");
  }
}

TEST_F(RequestTest, NewsForAllAnswersNobody) {
  Play();
  Ask(1);
  Say("c_feedback_message", {3, Table::List({"somebody's luck"})});
  EXPECT_THAT(story, IsEmpty());
}

TEST_F(RequestTest, WorksWithoutTheOverlay) {
  Connect();
  global().InstBlockWait = nullptr;
  Ask(1);
  Ask(2);
  Say("c_peak_attr");
  Say("c_peak_attr");
  // Both requests wait their turn as usual: the second leaves at the first reply, before "ok 1".
  EXPECT_THAT(story, ElementsAre("s_get_sync_attr 1", "s_get_sync_attr 2", "ok 1", "ok 2"));
}

TEST_F(RequestTest, AReplyEndsTheWaitAlsoIfItsHandlerFails) {
  for_maker().Replace("c_peak_attr", [](const Args&) { Fail("broken"); });
  Play();
  Ask(1);
  Say("c_peak_attr");
  EXPECT_THAT(story, Contains("ok 1"));
  // Takes the expected error out of the list, so that none is left over at the end.
  EXPECT_THAT(std::exchange(errors, {}), ElementsAre("broken"));
}

TEST_F(RequestTest, AReplyThatIsHeldBackEndsTheWaitInItsTurn) {
  Play();
  Ask(1, {"c_change_role_name"});
  // Starts loading a scene, which holds back what follows. The reply therefore ends the wait only
  // after FinishLoading, behind the change of money that came before it.
  server.Send("c_enter_place", {50, 0, 0, kStage, 0});
  server.Send("c_hero_change_int", {9, 500});
  Say("c_change_role_name", {"berta"});
  EXPECT_THAT(story, IsEmpty());
  FinishLoading();
  EXPECT_THAT(story, Contains("ok 1"));
  EXPECT_EQ(UserMgr().GetHeroMoney(), 500);
}

TEST_F(RequestTest, OneMadeWhileTheLinkIsAwayLeavesWhenItIsBack) {
  Play();
  isReachable = false;
  server.Close();
  Frames();
  Ask(1);
  Seconds(5);  // the first attempt has failed
  isReachable = true;
  Seconds(5);
  // The link is open again but not yet confirmed, so the request stays in the queue. The first
  // flag releases it, and the second must not send it again.
  EXPECT_THAT(Sent(), Not(Contains(StartsWith("s_get_sync_attr"))));
  Say("c_reconnect_flag", {1});
  Say("c_reconnect_flag", {1});
  EXPECT_THAT(Sent(), Contains("s_get_sync_attr 1").Times(1));
}

TEST_F(RequestTest, AResetForgetsAllWithoutCallbacks) {
  Play();
  Ask(1);
  Ask(2);
  // Request 2 has not left and never will, and the late reply to request 1 finds nobody waiting.
  // Request 3 can then leave at once.
  networkMgr().ResetPtoQueue();
  Say("c_peak_attr");
  Ask(3);
  EXPECT_THAT(story, IsEmpty());
  EXPECT_THAT(Sent(), ElementsAre("s_get_sync_attr 1", "s_get_sync_attr 3"));
}

TEST_F(NetworkTest, ALinkThatEndedUnderARequestIsToldInEveryScene) {
  Write("map_res_cfg", R"([1] = { MapFile = "a" }, [2] = { MapFile = "a" })");
  Play(1);
  global().IsLocalMode = true;
  networkMgr().SendPto("s_leave_mini_city", {"c_leave_mini_city"});
  Cut();
  Seconds(1);
  EXPECT_TRUE(Shows("与服务器的连接已断开"));

  // Called on the handler directly, because the link is gone. The notice has to outlast the change
  // of scene and go away only with the tap.
  for_maker().Call("c_enter_place", {9, 2048, 1280, 2, 1});
  FinishLoading();
  EXPECT_TRUE(Shows("与服务器的连接已断开"));
  Tap("确定");
  Seconds(1);
  EXPECT_EQ(uiMgr().GetCurUiName(), "LoginEnterView");
  EXPECT_FALSE(Shows("与服务器的连接已断开"));
}

TEST_F(NetworkTest, ARequestForAttributesIsAnsweredWithoutASimulatedScene) {
  Play();
  global().IsLocalMode = true;
  // With local play on, the reply is made on the client, as no Say follows. It must come even
  // though the scene has been left.
  sceneVM().LeaveScene();
  bool isAnswered = false;
  networkMgr().SendPto("s_get_sync_attr", {"c_peak_attr"}, {[&] { isAnswered = true; }}, {kHero});
  Seconds(1);
  EXPECT_TRUE(isAnswered);
}

}  // namespace
