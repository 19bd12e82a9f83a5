#include "feature/badge.h"
#include "screen/view/views.h"
#include "sim/practiceFixture.h"

namespace {

// The head of a guild invites others, who are in none.
class GuildInvitationTest : public PracticeTest {
 protected:
  static constexpr int kInvited = 81;  // its badge

  GuildInvitationTest() {
    LogIn();
    newcomer = &Join("veteran");
  }
  ~GuildInvitationTest() override { EXPECT_THAT(newcomer->errors, IsEmpty()); }

  static Value UidOf(Player& player) {
    const Client::Scope there(player.client);
    return UserMgr().HEROUID;
  }
  void Press(Player& player, const std::string& text) {
    player.Tap(text);
    Both(1);
  }
  void Invite() {
    for_caller().Send("s_guild_recruit", {UidOf(*newcomer)});
    Both(1);
  }
  int Badge() const {
    const Client::Scope there(newcomer->client);
    return RedDotMgr().ResultOf(kInvited);
  }
  // The guilds that want to have him.
  void OpenInvitations() {
    const Client::Scope there(newcomer->client);
    ShowGuildListView();
    Both(1);
    Press(*newcomer, "公会邀请");
  }

  Player* newcomer;
};

TEST_F(GuildInvitationTest, WhoAcceptsIsInTheGuild) {
  ShowPlayerView({UidOf(*newcomer)});
  Both(1);
  Press(*this, "邀请入会");
  EXPECT_TRUE(Shows("招募成功"));
  Both(3);
  EXPECT_EQ(Badge(), 1);
  OpenInvitations();
  EXPECT_TRUE(newcomer->Shows("会长旅人  1人"));
  Press(*newcomer, "接受");
  EXPECT_TRUE(newcomer->Shows("人数：2"));
  Both(3);
  EXPECT_EQ(Badge(), 0);
  EXPECT_FALSE(Shows("邀请入会"));
  Invite();
  EXPECT_TRUE(Shows("对方已经加入了公会"));
}

TEST_F(GuildInvitationTest, WhoRefusesMayBeInvitedAgainAfterAWhile) {
  Invite();
  Invite();
  EXPECT_TRUE(Shows("已经邀请过对方了"));
  OpenInvitations();
  Press(*newcomer, "拒绝");
  EXPECT_TRUE(newcomer->Shows("还没有公会邀请你"));
  EXPECT_EQ(practiceServer().Find(UidOf(*newcomer))->Get("GuildUid"), 0);
  Invite();
  EXPECT_TRUE(Shows("秒后才能再次邀请"));
  Both(60);
  Invite();
  EXPECT_TRUE(newcomer->Shows("会长旅人  1人"));  // in the open window
}

// What is no more can't be accepted, and nothing calls for it.
TEST_F(GuildInvitationTest, AnInvitationEndsWithItsGuild) {
  Invite();
  OpenInvitations();
  EXPECT_TRUE(newcomer->Shows("会长旅人  1人"));
  networkMgr().SendPto("s_quit_guild", {"c_quit_guild"});
  Both(3);
  EXPECT_TRUE(newcomer->Shows("还没有公会邀请你"));
  EXPECT_EQ(Badge(), 0);
  Invite();
  EXPECT_TRUE(Shows("只有会长可以这样做"));
}

}  // namespace
