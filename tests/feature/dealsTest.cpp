#include "feature/activity/deals.h"

#include "record/item/bag.h"
#include "sim/practice/activity/deals.h"
#include "sim/practice/caller.h"
#include "sim/practiceFixture.h"

namespace {

constexpr int kStone = 47001;

class DealsTest : public PracticeTest {
 protected:
  void Later(int days) {
    client.host.time.SetWall(client.host.time.Wall() + days * 24 * 60 * 60);
    Seconds(1);
  }
  Caller& Account() { return *practiceServer().Find(UserMgr().HEROUID); }
  void Spend(double diamonds) {
    Account().Give(ItemRow::kDiamonds, diamonds);
    EXPECT_TRUE(Account().Pay(ItemRow::kDiamonds, diamonds));
    Seconds(0.5);
  }
  void Open(const std::string& page) {
    uiMgr().CloseAllUi();
    uiMgr().Show("WelfareView"_n, {page});
    Seconds(0.5);
  }
};

TEST_F(DealsTest, EachTurnBeginsAnewAndWhatWasReadyAtItsEndComesByMail) {
  Later(15);
  LogIn();
  Open("消费有礼");
  EXPECT_TRUE(Shows("0/100"));
  Spend(120);
  const double held = bag().GetItemAmountByItemId(kStone);
  for_caller().Send("s_deal_take", {+DealPage::kSpent, 1, 2});  // more than there is
  for_caller().Send("s_deal_take", {+DealPage::kSpent, 2, 1});
  Seconds(0.5);
  EXPECT_EQ(bag().GetItemAmountByItemId(kStone), held);
  Tap("领取");
  Seconds(1);
  Tap("获得物品");
  EXPECT_EQ(bag().GetItemAmountByItemId(kStone), held + 2);
  Spend(200);
  EXPECT_TRUE(Shows("领取"));

  Later(7);
  uiMgr().Show("WelfareView");
  Seconds(0.5);
  EXPECT_FALSE(Shows("消费有礼"));
  uiMgr().CloseAllUi();
  uiMgr().Show("MailView");
  Seconds(0.5);
  EXPECT_TRUE(Shows("消费有礼"));

  Later(21);
  Open("消费有礼");
  EXPECT_TRUE(Shows("0/100") && Shows("0/300"));
}

// It may come from a server that has more to tell, or less.
TEST_F(DealsTest, AnOfferThatNoTableKnowsShowsAsFarAsItIsTold) {
  Later(15);
  LogIn();
  const Table stone{{"ItemId", kStone}, {"Num", 5}};
  serverMessages().Handle("c_cumulative_comsume_data_push",
                          {Table::List({Table{{"Id", 1}}, Table{{"Id", 9}},
                                        Table{{"Id", 10}, {"Rewards", Table::List({stone})}}})});
  Open("消费有礼");
  EXPECT_TRUE(Shows("累计消费100钻石") && Shows("×5"));
}

TEST_F(DealsTest, NobodyTakesWhatHasRulesOfItsOwnThisWay) {
  LogIn();
  const double gold = Account().Get("Gold"_n);
  for_caller().Send("s_deal_take", {+DealPage::kSevenOffers, 101, 1});
  for_caller().Send("s_deal_take", {99, 1, 1});
  Seconds(0.5);
  EXPECT_EQ(Account().Get("Gold"_n), gold);
}

}  // namespace
