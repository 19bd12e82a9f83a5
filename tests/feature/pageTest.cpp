#include "feature/titles.h"
#include "screen/view/views.h"
#include "sim/practiceFixture.h"

namespace {

// Two friends who look at each other's pages, by taps and typing.
class PageTest : public PracticeTest {
 protected:
  static constexpr Vec2 kSignature{440, 506}, kWords{875, 630}, kClose{1180, 56};

  PageTest() {
    LogIn();
    veteran = &Join("veteran");
    Send(*this, "s_friend_apply", {UidOf(*veteran)});
    Send(*veteran, "s_friend_accept", {UidOf(*this)});
  }
  ~PageTest() override { EXPECT_THAT(veteran->errors, IsEmpty()); }

  static Value UidOf(Player& player) {
    const Client::Scope there(player.client);
    return UserMgr().HEROUID;
  }
  void Send(Player& player, Name request, const std::vector<Value>& fields) {
    {
      const Client::Scope there(player.client);
      for_caller().Send(request, Args(fields));
    }
    Both(1);
  }
  void Press(Player& player, const std::string& text) {
    player.Tap(text);
    Both(1);
  }
  void Type(Player& player, Vec2 at, const std::string& text) {
    player.Tap(at);
    player.client.host.Inject(input::TextInput{text});
    player.Frames();
  }
  void OpenOwn(Player& player) {
    const Client::Scope there(player.client);
    ShowPlayerView();
    Both(1);
  }
  // By his name in the list of friends.
  void OpenFriends() {
    ShowFriendMainView();
    Both(1);
    Press(*this, "老兵");
    Press(*this, "主页");
  }

  Player* veteran;
};

TEST_F(PageTest, AFriendLikesItAndLeavesWords) {
  OpenOwn(*veteran);
  Type(*veteran, kSignature, "路还长#r慢慢走");
  Press(*veteran, "改签名");
  Press(*veteran, "改性别");
  Press(*veteran, "伙伴");
  Press(*veteran, "用作头像");
  Press(*veteran, "留言");

  OpenFriends();
  EXPECT_THAT(Texts(), testing::IsSupersetOf({"路还长＃r慢慢走", "男   VIP3", "人气 0   未上榜"}));
  Press(*this, "点赞");
  EXPECT_TRUE(Shows("人气 1   第1名"));
  Press(*this, "点赞");
  EXPECT_TRUE(Shows("今天已经为对方点过赞了"));
  EXPECT_TRUE(veteran->Shows("人气 1"));
  client.host.time.SetWall(host().time.Wall() + 24 * 3600);
  Press(*this, "点赞");
  EXPECT_TRUE(Shows("人气 2") && veteran->Shows("人气 2"));
  Type(*this, kWords, "有空#r来坐坐");
  Press(*this, "发送");
  for (Player* const player : {static_cast<Player*>(this), veteran}) {
    EXPECT_TRUE(player->Shows("有空＃r来坐坐"));
  }
  EXPECT_THAT(Texts(), Not(Contains("删除")));
  Press(*veteran, "删除");
  EXPECT_FALSE(veteran->Shows("有空＃r来坐坐"));

  Press(*this, "人气榜");
  EXPECT_TRUE(Shows("第1名   人气2"));
  Tap(kClose);
  Both(1);
  EXPECT_TRUE(uiMgr().IsUiShow("FriendMainView") && Shows("删除好友"));
}

TEST_F(PageTest, AnOpenPageAndCardFollowWhoseTheyAre) {
  OpenFriends();
  EXPECT_TRUE(Shows("公会：无") && Shows("邀请入会"));
  Send(*veteran, "s_create_guild", {"夜行", ""});
  EXPECT_TRUE(Shows("公会：夜行") && !Shows("邀请入会"));
  ShowPlayerInfoView({UidOf(*veteran)});
  Both(1);
  Send(*veteran, "s_guild_rename", {"星火"});
  EXPECT_THAT(Texts(), Contains("星火"));
}

// Whoever his client says he is.
TEST_F(PageTest, OnlyFriendsAndTheOwnerWriteThere) {
  const Value mine = UidOf(*this), theirs = UidOf(*veteran);
  Send(*this, "s_friend_word", {theirs, "第一句"});
  OpenFriends();
  Send(*veteran, "s_friend_delfriend", {mine});
  EXPECT_TRUE(Shows("加好友") && !Shows("点赞"));
  struct Refusal {
    Name request;
    std::vector<Value> fields;
    const char* answer;
  };
  for (const auto& [request, fields, answer] :
       {Refusal{"s_friend_word", {theirs, "还在吗"}, "你们还不是好友"},
        Refusal{"s_friend_favour", {theirs}, "你们还不是好友"},
        Refusal{"s_friend_favour", {mine}, "你们还不是好友"},
        Refusal{"s_friend_selfword", {" \n "}, "请先写下内容"},
        Refusal{"s_friend_get_zone", {7}, "找不到这名玩家"}}) {
    SCOPED_TRACE(request.Str());
    Seconds(5);
    EXPECT_FALSE(Shows(answer));
    Send(*this, request, fields);
    EXPECT_TRUE(Shows(answer));
  }
  Send(*this, "s_friend_delword", {1});     // his own page has none
  Send(*this, "s_friend_icon", {"35021"});  // whom he hasn't
  Send(*this, "s_friend_sign", {std::string(300, 'a') + "\n"});
  OpenOwn(*veteran);
  EXPECT_TRUE(veteran->Shows("第一句") && !veteran->Shows("还在吗"));
  EXPECT_EQ(practiceServer().Find(mine)->role["FaceIcon"], Value());
  EXPECT_EQ(practiceServer().Find(mine)->role["Sign"], std::string(40, 'a'));
}

TEST_F(PageTest, LikesCountForTheGoalOfOneAndTheTitleOfTheOther) {
  constexpr int kGoal = 771, kPrize = 2500, kTitle = 25;
  const double money = UserMgr().Hero()->GetMoney();
  const Value theirs = UidOf(*veteran);
  Send(*this, "s_friend_favour", {theirs});
  Send(*this, "s_achieve_getreward", {kGoal});
  EXPECT_EQ(UserMgr().Hero()->GetMoney(), money + kPrize);

  practiceServer().Raise(*practiceServer().Find(theirs), DeedDone{"收到点赞", 99});
  Both(1);
  const Client::Scope there(veteran->client);
  EXPECT_TRUE(titles().Get().HonorList.contains(kTitle));
}

TEST_F(PageTest, LikesBringAGiftOnce) {
  const Value mine = UidOf(*this);
  const double gold = UserMgr().Hero()->GetGold();
  Send(*this, "s_friend_gift", {1});  // nobody likes it yet
  Send(*veteran, "s_friend_favour", {mine});
  ShowFriendMainView();
  Both(1);
  Press(*this, "我的主页");
  Press(*this, "人气礼");
  Press(*this, "领取");
  EXPECT_TRUE(Shows("（已领取）"));
  for (const int gift : {1, 2, 7}) Send(*this, "s_friend_gift", {gift});
  EXPECT_EQ(UserMgr().Hero()->GetGold(), gold + 10);
}

TEST_F(PageTest, EachHasACardOfAllThatHeHas) {
  ShowPlayerShowInfoView();
  Both(1);
  EXPECT_THAT(Texts(), testing::IsSupersetOf({"旅人", "金币", "佣兵数量", "4", "晨星旅团"}));
  EXPECT_FALSE(Shows("拉黑"));
  ShowPlayerInfoView({UidOf(*veteran)});
  Both(1);
  Press(*this, "主页");
  EXPECT_TRUE(uiMgr().IsUiShow("PlayerView") && Shows("老兵"));
}

}  // namespace
