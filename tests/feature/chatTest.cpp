#include "feature/chat/chat.h"

#include "base/const.h"
#include "base/global.h"
#include "feature/chat/barrage.h"
#include "feature/chat/voice.h"
#include "screen/view/views.h"
#include "sim/practiceFixture.h"
#include "world/object/clsSceneObj.h"

namespace {

class ChatTest : public PracticeTest {
 protected:
  ChatTest() { LogIn(); }

  static void Press(Client& client, int key) {
    client.host.Inject(input::KeyInput{key, true});
    client.Advance(33);
    client.host.Inject(input::KeyInput{key, false});
    client.Advance(33);
  }
  // Opens the chat, types and sends, all by the keyboard.
  void Say(const std::string& words) {
    Press(client, Const::VK_ENTER);
    client.host.Inject(input::TextInput{words});
    Press(client, Const::VK_ENTER);
  }
  static Lines Heard(Player& player, int channel) {
    const Client::Scope there(player.client);
    ChatMgr().Open(channel);
    player.Seconds(0.3);
    Lines texts = player.Texts();
    ReleaseChatMainView();
    return texts;
  }
};

TEST_F(ChatTest, ALineReachesEverybodyAndShowsAsItWasTyped) {
  Player& veteran = Join("veteran");
  Say("#c1234 #r[m5]好");
  EXPECT_FALSE(uiMgr().IsUiShow("ChatMainView"));
  Both(1);
  EXPECT_THAT(Texts(), Contains("旅人：＃c1234 ＃r［m5］好"));
  EXPECT_THAT(Heard(veteran, 1), Contains("＃c1234 ＃r［m5］好"));
  EXPECT_THAT(veteran.errors, IsEmpty());
}

TEST_F(ChatTest, OneMaySpeakToAllAHundredTimesADay) {
  for (int i = 0; i < 101; ++i) for_caller().Send("s_public_chat", {1, "在吗", ""});
  Seconds(0.5);
  EXPECT_TRUE(Shows("今天在世界频道的发言次数已用完"));
  ChatMgr().Open(1);
  Seconds(0.5);
  EXPECT_TRUE(Shows("今日还可发言0次") && !Shows("发送"));
  client.host.time.SetWall(host().time.Wall() + 24 * 3600);
  Seconds(1);
  EXPECT_TRUE(Shows("今日还可发言100次") && Shows("发送"));
}

TEST_F(ChatTest, WhereNobodyWouldHearItASpeakerIsRefused) {
  const int system = CONST()["NAME2CHANNEL_ID"_n]["CHAT_SYSTEM"_n].Int();
  for_caller().Send("s_public_chat", {system, "在吗", ""});
  Seconds(0.5);
  EXPECT_TRUE(Shows("现在不能这样做"));
}

TEST_F(ChatTest, APrivateLineReachesOnlyItsTwo) {
  Player& veteran = Join("veteran");
  Player third(loginData().Servers);
  third.TapEnter("third");
  Both(1);
  third.Seconds(3);
  const auto uid = [&] {
    const Client::Scope there(veteran.client);
    return UserMgr().HEROUID;
  }();
  ChatMgr().OpenPrivate(uid, "老兵");
  Seconds(0.3);
  client.host.Inject(input::TextInput{"悄悄话"});
  Tap("发送");
  for (int i = 0; i < 3; ++i) Both(1), third.Seconds(1);
  EXPECT_THAT(Heard(*this, clsChatMgr::kPrivate), testing::IsSupersetOf({"悄悄话", "对老兵"}));
  EXPECT_THAT(Heard(veteran, clsChatMgr::kPrivate), testing::IsSupersetOf({"悄悄话", "旅人"}));
  EXPECT_THAT(Heard(third, clsChatMgr::kPrivate), Not(Contains("悄悄话")));
}

TEST_F(ChatTest, APrivateLineWaitsForWhoHasGone) {
  const Value uid = [this] {
    const Client::Scope there(Join("veteran").client);
    return UserMgr().HEROUID;
  }();
  other.reset();
  Seconds(1);
  for_caller().Send("s_private_chat", {uid, "明天见", ""});
  Seconds(1);
  EXPECT_THAT(Heard(*this, clsChatMgr::kPrivate), Contains("明天见"));
  Player& veteran = Join("veteran");
  EXPECT_THAT(Heard(veteran, clsChatMgr::kPrivate), Contains("明天见"));

  // A tap on it in the city answers it.
  veteran.Tap("旅人：明天见");
  Both(1);
  EXPECT_TRUE(veteran.Shows("明天见"));
  veteran.client.host.Inject(input::TextInput{"好的"});
  veteran.Tap("发送");
  Both(1);
  EXPECT_THAT(Heard(*this, clsChatMgr::kPrivate), testing::IsSupersetOf({"明天见", "好的"}));
}

TEST_F(ChatTest, AnotherChannelTakesWhatIsTypedNext) {
  ChatMgr().OpenPrivate(UserMgr().HEROUID, "旅人");
  Seconds(0.3);
  Tap("世界");
  client.host.Inject(input::TextInput{"大家好"});
  Press(client, Const::VK_ENTER);
  Seconds(1);
  EXPECT_THAT(Texts(), Contains("旅人：大家好"));
}

TEST_F(ChatTest, KeysThatAreTypedDoNotWalkTheHero) {
  const Vec3 before = BoundHero()->GetPosition();
  Press(client, Const::VK_ENTER);
  client.host.Inject(input::KeyInput{Const::VK_W, true});
  Seconds(1);
  EXPECT_EQ(BoundHero()->GetPosition(), before);
  client.host.Inject(input::KeyInput{Const::VK_W, false});
  Press(client, Const::VK_ENTER);
  client.host.Inject(input::KeyInput{Const::VK_W, true});
  Seconds(1);
  EXPECT_NE(BoundHero()->GetPosition(), before);
}

TEST_F(ChatTest, AHiddenChannelLeavesTheCitysScreen) {
  Say("第一句");
  Seconds(0.5);
  EXPECT_TRUE(Shows("旅人：第一句"));
  ChatMgr().Open(1);
  Seconds(0.3);
  Tap("在主城隐藏");
  Seconds(0.3);
  ReleaseChatMainView();
  Say("第二句");
  Seconds(0.5);
  EXPECT_FALSE(Shows("第一句") || Shows("第二句"));
  EXPECT_THAT(Heard(*this, 1), testing::IsSupersetOf({"第一句", "第二句"}));
}

TEST_F(ChatTest, AChannelKeepsItsNewestLines) {
  for (int i = 1; i <= 230; ++i) {
    serverMessages().Handle("c_public_chat",
                            {1, 9, "berta", 0, 1, 0, "no " + std::to_string(i), ""});
  }
  const Lines texts = Heard(*this, 1);
  EXPECT_EQ(std::ranges::count(texts, "berta"), 200);
  EXPECT_THAT(texts, Contains("no 230"));
}

TEST_F(ChatTest, ALineOfBrokenCharactersHangsNobody) {
  std::string line;
  for (int i = 0; i < 40; ++i) line += "\xff中中";
  serverMessages().Handle("c_public_chat", {1, 7, "ben", 0, 3, 0, line, ""});
  EXPECT_TRUE(Shows("ben："));
}

TEST_F(ChatTest, TheSystemHasNoCard) {
  serverMessages().Handle("c_public_chat", {7, 0, "", 0, 0, 0, "维护通知", ""});
  ChatMgr().Open(7);
  Seconds(0.5);
  EXPECT_TRUE(Shows("维护通知"));
  Tap("系统");
  Tap(Vec2{400, 162});
  EXPECT_TRUE(uiMgr().IsUiShow("ChatMainView"));
}

TEST_F(ChatTest, LinksAreReadAsTheyAreWritten) {
  const auto read = [](const char* links) {
    const Table msg;
    ReadItemLinks(msg, links);
    return Line("", {msg["LinkType"], msg["VoiceTime"], msg["VoiceUrl"], msg["LinkDesc"],
                     table::Table2String(msg["LinkParams"].AsTable())});
  };
  global().EnableVoiceMsg = true;
  EXPECT_EQ(read("1|12|"), " 1 12  nil {}");
  EXPECT_EQ(read("3|desc|a||b"), R"( 3 nil nil desc {[1] = "a",[2] = "",[3] = "b",})");
  EXPECT_EQ(read("2|"), " 2 nil nil  {}");
  EXPECT_EQ(read("plain"), " nil nil nil nil {}");
  global().EnableVoiceMsg = false;
  EXPECT_EQ(read("1|12|"), " 1 nil nil nil {}");
}

TEST_F(ChatTest, TheReplyOfACommandIsALineOfTheHeros) {
  ChatMgr().SetChannel(1);
  for (const char* const reply : {"{ Cmd = \"level\", Value = 5 }",
                                  "{ Value = { abcdefghijklmnopqrstuvwxyz = 1 } }", "os.exit()"}) {
    serverMessages().Handle("c_wizcmd_ret", {reply});
  }
  EXPECT_THAT(Texts(),
              testing::IsSupersetOf({"旅人：5", "旅人：        ［\"abcdefghijklmnopqrstuvwxyz…"}));
  EXPECT_THAT(log, Contains("GM 命令 = level"));
}

TEST_F(ChatTest, CommentsCrossSomeCutScenes) {
  BarrageMgr().ShowBarrageView(3);
  EXPECT_FALSE(Shows("弹幕"));
  BarrageMgr().ShowBarrageView(10001);
  Seconds(3);
  const std::size_t before = Texts().size();
  Tap(Vec2{190, 40});
  client.host.Inject(input::TextInput{"#r我也在看"});
  Tap("弹幕");
  Seconds(2);
  EXPECT_TRUE(Shows("＃r我也在看"));
  EXPECT_GT(Texts().size(), before);

  std::string words;
  while (words.size() < 100) words += "看";
  serverMessages().Handle("c_update_barrage", {10001, words, "normal", "m5"});
  Seconds(2);
  std::optional<Vec2> begin;
  WalkShown(client.host.gui.GetRoot(), [&](Node& node) {
    const Ref<Label> label = node.As<Label>();
    if (label && label->GetText() == words) begin = node.ConvertToWorldSpace(0, 0);
  });
  ASSERT_TRUE(begin);
  EXPECT_LT(begin->x, 1280);  // however long it is
  BarrageMgr().HideBarrageView();
  EXPECT_FALSE(Shows("我也在看"));
}

// A voice message is a line by which somebody else says what is to be played.
TEST_F(ChatTest, AVoiceMessageIsPlayedFromHereOrFromTheOperator) {
  global().EnableVoiceMsg = true;
  ChatMgr().Open(1);
  Seconds(0.5);
  client.host.phone.Answer("OnVoiceSent", {3, ""});
  Seconds(0.5);
  Tap("(语音3秒) 点击播放");
  ASSERT_FALSE(client.host.audio.Sounds().empty());
  EXPECT_EQ(client.host.audio.Sounds().back().file, "sounds/voice.ogg");
  Seconds(4);

  Write("operator_cfg", "VoiceHosts = { \"voice.example\" }");
  const auto play = [&](const std::string& address) {
    PlayVoice(Table{{"IsVoice", true}, {"VoiceTime", 5}, {"VoiceUrl", address}});
    return client.host.http.IsBusy();
  };
  for (const char* const address :
       {"http://voice.example/a.ogg", "https://voice.example@evil/a.ogg",
        "data/practice_server.cfg", "https://voice.example.evil/a.ogg", "file:///etc/passwd"}) {
    EXPECT_FALSE(play(address)) << address;
  }
  EXPECT_TRUE(client.host.audio.Sounds().empty());
  EXPECT_TRUE(play("https://voice.example/a.ogg"));
}

}  // namespace
