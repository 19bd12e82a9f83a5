#include "feature/friend/friend.h"

#include "base/const.h"
#include "combat/battle/stage/stageRow.h"
#include "feature/badge.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/view/views.h"
#include "sim/practiceFixture.h"
#include "support/tuned.h"
#include "world/object/clsSceneObj.h"

namespace {

class FriendTest : public PracticeTest {
 protected:
  FriendTest() {
    LogIn();
    veteran = &Join("veteran");
    power = PowerOf("旅人");
  }

  static std::string PowerOf(const char* name) {
    return practiceServer().Find(name)->role["Fighting"].ToText();
  }

  static void Open(Player& player, const std::string& tab) {
    const Client::Scope there(player.client);
    ShowFriendMainView();
    player.Seconds(0.5);
    player.Tap(tab);
    player.Seconds(0.3);
  }
  void BecomeFriends() {
    Open(*this, "添加");
    Tap("申请");
    Both(1);
    Open(*veteran, "申请");
    veteran->Tap("接受");
    Both(1);
  }
  static double Points(Player& player) {
    const Client::Scope there(player.client);
    return UserMgr().Hero()->GetFriendShipTime();
  }

  Player* veteran;
  std::string power;
};

TEST_F(FriendTest, AnApplicationThatIsAcceptedMakesFriendsOfBoth) {
  const Value uid = [&] {
    const Client::Scope there(veteran->client);
    return UserMgr().HEROUID;
  }();
  BecomeFriends();
  EXPECT_TRUE(FriendMgr().IsFriend(uid));
  Open(*this, "好友");
  EXPECT_THAT(Texts(),
              testing::IsSupersetOf(Lines{"老兵", "Lv.60  战力" + PowerOf("老兵"), "在线"}));
  Open(*veteran, "好友");
  EXPECT_TRUE(veteran->Shows("Lv.18  战力" + power));

  Tap("老兵");
  Tap("删除好友");
  Seconds(0.5);
  Tap("确定");
  Both(1);
  EXPECT_FALSE(FriendMgr().IsFriend(uid));
  EXPECT_FALSE(veteran->Shows("Lv.18  战力" + power));
  EXPECT_THAT(veteran->errors, IsEmpty());
}

TEST_F(FriendTest, AnOpenWindowFollowsWhatBecomesOfAFriend) {
  BecomeFriends();
  Open(*this, "好友");
  {
    const Client::Scope there(veteran->client);
    networkMgr().SendPto("s_change_role_name", {"c_change_role_name"}, {}, {"远行者"});
    for_caller().Send("s_shenti_quick_wield", {1});
  }
  Both(1);
  EXPECT_TRUE(Shows("远行者") && Shows("在线"));
  EXPECT_TRUE(Shows("Lv.60  战力" + PowerOf("远行者")));
  other.reset();
  Seconds(1);
  EXPECT_TRUE(Shows("离线1分钟"));
  {
    const Client::Scope there(Join("veteran").client);
    EXPECT_TRUE(Shows("在线"));
    for_caller().Send("s_start_chapterstage", {98, 0});
  }
  Both(1);
  const Client::Scope here(client);
  uiMgr().CloseAllUi();
  Open(*this, "好友");
  EXPECT_TRUE(Shows("在" + StageRow::kTable.At(98).name));
}

TEST_F(FriendTest, TwoMayAcceptEachOtherAtOnce) {
  const Value mine = UserMgr().HEROUID;
  const Value theirs = [&] {
    const Client::Scope there(veteran->client);
    for_caller().Send("s_friend_apply", {mine});
    return UserMgr().HEROUID;
  }();
  for_caller().Send("s_friend_apply", {theirs});
  Both(1);
  for (Player* const player : {static_cast<Player*>(this), veteran}) Open(*player, "申请");
  Tap("接受");
  veteran->Tap("接受");
  Both(1);
  EXPECT_FALSE(Shows("找不到这名玩家") || veteran->Shows("找不到这名玩家"));
  for (Player* const player : {static_cast<Player*>(this), veteran}) {
    Open(*player, "好友");
    EXPECT_TRUE(player->Shows("在线"));
  }

  // And each may end it, though the other has been quicker.
  for (int i = 0; i < 2; ++i) {
    networkMgr().SendPto("s_friend_delfriend", {"c_friend_del"}, {}, {theirs});
    Both(1);
    EXPECT_EQ(global().BlockWaitting, BLOCKWAIT_OK);
  }
}

TEST_F(FriendTest, AMessageWaitsBehindANoticeUntilItIsRead) {
  BecomeFriends();
  {
    const Client::Scope there(veteran->client);
    uiMgr().CloseAllUi();
  }
  Open(*this, "好友");
  Tap("老兵");
  Tap(Vec2{930, 626});
  client.host.Inject(input::TextInput{"#r在吗"});
  Tap("发送");
  Both(1);
  EXPECT_TRUE(Shows("＃r在吗"));
  const Client::Scope there(veteran->client);
  EXPECT_EQ(FriendMgr().GetUnreadMsgCount(), 1);
  ASSERT_TRUE(SceneUnitMgr().GetNoticeUnitByKey(Const::NOTICE_FRIEND_UNREAD));
  ShowFriendMainView({true});
  veteran->Seconds(0.5);
  EXPECT_THAT(veteran->Texts(), Contains("1"));
  veteran->Tap("旅人");
  EXPECT_TRUE(veteran->Shows("＃r在吗"));
  EXPECT_THAT(veteran->Texts(), Not(Contains("1")));
  EXPECT_EQ(FriendMgr().GetUnreadMsgCount(), 0);
  EXPECT_FALSE(SceneUnitMgr().GetNoticeUnitByKey(Const::NOTICE_FRIEND_UNREAD));
}

TEST_F(FriendTest, LinesThatAreTypedOneAfterAnotherAllReachTheFriend) {
  BecomeFriends();
  Open(*this, "好友");
  Tap("老兵");
  Tap(Vec2{930, 626});
  for (const char* line : {"第一句", "第二句"}) {
    client.host.Inject(input::TextInput{line});
    client.host.Inject(input::KeyInput{Const::VK_ENTER, true});
    Both(1);
    client.host.Inject(input::KeyInput{Const::VK_ENTER, false});
    Both(1);
  }
  EXPECT_TRUE(Shows("第一句"));
  EXPECT_TRUE(Shows("第二句"));
}

TEST_F(FriendTest, WhatNobodyCanOpenWaitsBehindNoNotice) {
  const auto info = [](int uid) { return Table{{"Uid", uid}, {"Name", "路人"}}; };
  const auto hasNotice = [] {
    return SceneUnitMgr().GetNoticeUnitByKey(Const::NOTICE_FRIEND_UNREAD).Alive();
  };
  serverMessages().Handle("c_friend_msg_send", {77, "远山", "", 0, "在吗", UserMgr().HEROUID, ""});
  EXPECT_TRUE(hasNotice());
  serverMessages().Handle("c_friend_info", {4, Table::List({info(78), info(79)})});
  EXPECT_FALSE(hasNotice());
}

TEST_F(FriendTest, AMessageWaitsForWhoIsOffline) {
  BecomeFriends();
  const Value uid = [&] {
    const Client::Scope there(veteran->client);
    return UserMgr().HEROUID;
  }();
  other.reset();
  Seconds(1);
  for_caller().Send("s_friend_msg_send", {uid, "明天见", ""});
  Seconds(1);
  veteran = &Join("veteran");
  const Client::Scope there(veteran->client);
  EXPECT_EQ(FriendMgr().GetUnreadMsgCount(), 1);
}

TEST_F(FriendTest, AFriendGivesOnePointADayAndTheHeroTakesSoMany) {
  BecomeFriends();
  Open(*veteran, "好友");
  veteran->Tap("赠送");
  Both(1);
  EXPECT_FALSE(veteran->Shows("赠送"));
  Open(*this, "好友");
  const double money = UserMgr().Hero()->GetMoney();
  Tap("领取");
  Both(1);
  EXPECT_GT(UserMgr().Hero()->GetMoney(), money);
  Tap("获得物品");
  Both(1);
  EXPECT_EQ(Points(*this), 1);
  EXPECT_FALSE(Shows("领取"));

  // Neither a second time if they part and meet again.
  for_caller().Send("s_friend_delfriend", {practiceServer().Find("老兵")->Uid()});
  Both(1);
  BecomeFriends();
  Open(*veteran, "好友");
  EXPECT_FALSE(veteran->Shows("赠送"));
  Open(*this, "好友");
  EXPECT_FALSE(Shows("领取"));

  // The last one of the day was taken.
  const Tuned most(CONST()["Const"], "好友友情点领取上限"_n, 1);
  Player third(loginData().Servers);
  third.TapEnter("third");
  for (int i = 0; i < 4; ++i) Both(1), third.Seconds(1);
  const Value hero = UserMgr().HEROUID;
  const Client::Scope there(third.client);
  const Value uid = UserMgr().HEROUID;
  for_caller().Send("s_friend_apply", {hero});
  third.Seconds(1);
  {
    const Client::Scope here(client);
    Seconds(1);
    for_caller().Send("s_friend_accept", {uid});
  }
  Both(1);
  for_caller().Send("s_friend_gift_friship", {hero});
  Both(1);
  Tap("领取");
  Both(1);
  EXPECT_TRUE(Shows("今天的友情点已经领满了"));
  EXPECT_EQ(Points(*this), 1);
}

// Also while he is away, and however late he takes it.
TEST_F(FriendTest, EachDaysGiftArrives) {
  constexpr int kDay = 24 * 60 * 60, kGift = 83;  // a badge
  BecomeFriends();
  Account &giver = *practiceServer().Find("老兵"), &me = *practiceServer().Find(UserMgr().HEROUID);
  const auto give = [&] {
    {
      const Client::Scope there(veteran->client);
      for_caller().Send("s_friend_gift_friship", {me.Uid()});
    }
    Both(1);
  };
  const auto nextDay = [&] {
    client.host.time.SetWall(client.host.time.Wall() + kDay);
    Both(1);
  };
  const auto take = [&] {
    const double money = me.Get("Money");
    for_caller().Send("s_friend_get_friship", {giver.Uid()});
    Both(1);
    return me.Get("Money") - money;
  };
  give();
  nextDay();
  EXPECT_EQ(take(), 1000);
  give();
  practiceServer().Raise(me, DayBegan{});  // all is told anew
  Both(1);
  EXPECT_EQ(RedDotMgr().ResultOf(kGift), 1);
  nextDay();
  give();
  EXPECT_EQ(take(), 1000);
  uiMgr().CloseAllUi();
  ShowMailView();
  Both(1);
  EXPECT_TRUE(Shows("好友赠礼奖励"));
}

TEST_F(FriendTest, WhoIsBlockedIsNotHeard) {
  BecomeFriends();
  Open(*veteran, "好友");
  veteran->Tap("旅人");
  veteran->Tap("拉黑");
  veteran->Seconds(0.5);
  veteran->Tap("确定");
  Both(1);
  EXPECT_FALSE(veteran->Shows("Lv.18  战力" + power));
  for_caller().Send("s_public_chat", {1, "听得到吗", ""});
  Both(1);
  uiMgr().CloseAllUi();
  Seconds(0.3);
  EXPECT_TRUE(Shows("旅人：听得到吗"));
  const Client::Scope there(veteran->client);
  uiMgr().CloseAllUi();
  veteran->Seconds(0.3);
  EXPECT_FALSE(veteran->Shows("听得到吗"));
  Open(*veteran, "添加");
  Both(1);
  veteran->Tap("申请");
  Both(1);
  EXPECT_TRUE(veteran->Shows("请先把对方移出黑名单"));
}

TEST_F(FriendTest, ATapOnAPlayerLeadsToHisCard) {
  const Value uid = UserMgr().HEROUID;
  Account& traveller = *practiceServer().Find(uid);
  const Client::Scope there(veteran->client);
  Both(4);  // the city fills one by one
  traveller.AddExp(traveller.Get("LevelExp"));
  Both(1);
  SceneUnitMgr().ShowPlayerHeadUnit(FindObj(ToObjUid(uid)));
  veteran->Frames();
  veteran->Tap(Vec2{640, 206});
  Both(1);
  EXPECT_THAT(veteran->Texts(), testing::IsSupersetOf(Lines{"旅人", power, "晨星旅团"}));
  veteran->Tap("私聊");
  veteran->Seconds(0.5);
  EXPECT_TRUE(uiMgr().IsUiShow("ChatMainView"));
  EXPECT_TRUE(veteran->Shows("旅人"));
  ShowPlayerInfoView({uid});
  veteran->Seconds(0.5);
  veteran->Tap("拉黑");
  Both(1);
  EXPECT_FALSE(uiMgr().IsUiShow("PlayerInfoView"));

  uiMgr().CloseAllUi();
  EXPECT_TRUE(veteran->Shows("19级"));
  veteran->Tap(Vec2{1000, 600});
  veteran->Frames();
  EXPECT_FALSE(veteran->Shows("19级"));
}

TEST_F(FriendTest, WhoOnlyStandsAboutInTheCityCanBeAskedToo) {
  const auto [uid, visitor] = *practiceServer().Visitors().begin();
  ShowPlayerInfoView({uid});
  Seconds(0.5);
  Tap("加好友");
  Seconds(0.3);
  EXPECT_TRUE(Shows("好友申请已发送"));
}

}  // namespace
