#include "feature/activity/returning.h"

#include "record/item/bag.h"
#include "record/userMgr.h"
#include "sim/practice/account.h"
#include "sim/practice/activity/deals.h"
#include "sim/practice/quests.h"
#include "sim/practice/stages.h"
#include "sim/practiceFixture.h"

namespace {

constexpr int kTicket = 10999, kReturnPoints = 1035;

class ReturningTest : public PracticeTest {
 protected:
  void Later(int days) {
    client.host.time.SetWall(client.host.time.Wall() + days * 24 * 60 * 60);
    Seconds(1);
  }
  void Open(const std::string& page) {
    uiMgr().CloseAllUi();
    uiMgr().Show("RecurrenceView"_n, {page});
    Seconds(0.5);
  }
  void Take(std::string_view button) {
    Tap(button);
    Seconds(1);
    Tap("获得物品");
    Seconds(0.5);
  }
  void Send(Name request, const std::vector<Value>& fields) {
    for_caller().Send(request, Args(fields));
    Seconds(0.5);
  }
  static Account& Me() { return *practiceServer().Find(UserMgr().HEROUID); }
  static double Held(int item) { return bag().GetItemAmountByItemId(item); }
};

TEST_F(ReturningTest, WhoWasAwayForAMonthHasTwoWeeksOfHisOwn) {
  LogIn("level30");
  Send("s_pay_done", {"an order", 1});  // 60 diamonds, doubled
  Later(30);
  EXPECT_FALSE(returning().GetIsReturner());
  Send("s_deal_take", {+DealPage::kReturnLogin, 1, 1});
  const double gold = Held(ItemRow::kDiamonds);
  Later(31);
  EXPECT_TRUE(returning().GetIsReturner());
  EXPECT_TRUE(Shows("回归"));
  Open("每日登录");
  Take("领取");
  EXPECT_EQ(Held(ItemRow::kDiamonds), gold + 300);

  Open("感恩返赠");
  Take("领取");
  EXPECT_EQ(Held(ItemRow::kDiamonds), gold + 300 + 24);
  EXPECT_FALSE(Shows("领取"));
  Send("s_return_gold", {});
  Open("回归任务");
  Take("领取");
  EXPECT_EQ(Held(kReturnPoints), 5);
  Send("s_deal_take", {+DealPage::kReturnTasks, 1, 1});  // again on the same day
  EXPECT_EQ(Held(kReturnPoints), 5);
  Later(1);
  Open("回归任务");
  Take("领取");
  EXPECT_TRUE(Shows("回归积分：10"));
  Open("回归商店");
  Tap(Vec2{1114, 172});
  Seconds(0.5);
  Take("确定");
  EXPECT_EQ(Held(kReturnPoints), 0);

  Me().Give(ItemRow::kDiamonds, 1000);
  for (int i = 0; i < 3; ++i) Send("s_deal_take", {+DealPage::kReturnOffers, 1, 1});
  EXPECT_EQ(Held(ItemRow::kDiamonds), gold + 1300 + 24 - 2 * 55);  // on two days

  Later(13);
  EXPECT_FALSE(returning().GetIsReturner());
  uiMgr().CloseAllUi();
  uiMgr().Show("MailView");
  Seconds(0.5);
  EXPECT_TRUE(Shows("回归活动奖励"));  // for the second day
}

TEST_F(ReturningTest, AFriendsCodeBringsBothAPresentOnce) {
  UseCable();
  LogIn("level30");
  Join("veteran");
  Value code;
  {
    const Client::Scope there(other->client);
    code = UserMgr().HEROUID.ToText();
  }
  const Value own = UserMgr().HEROUID.ToText();
  const double tickets = Held(kTicket);
  Send("s_return_invite", {code});  // who was not away
  Later(31);
  EXPECT_EQ(Held(kTicket), tickets);
  uiMgr().Show("RecurrenceShareView"_n);
  Seconds(0.5);
  EXPECT_TRUE(Shows(own.ToText()) && Shows("填写"));
  for (const Value& key : {own, Value("nobody"), code, code}) Send("s_return_invite", {key});
  EXPECT_EQ(Held(kTicket), tickets + 3);
  EXPECT_TRUE(Shows("已填写老友的邀请码"));
  {
    const Client::Scope there(other->client);
    uiMgr().Show("MailView");
  }
  Both(1);
  EXPECT_TRUE(other->Shows("北岸听风回来了"));
}

}  // namespace
