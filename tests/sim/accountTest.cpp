#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "sim/practice/account.h"
#include "sim/practice/bag.h"
#include "sim/practiceFixture.h"
#include "sim/practiceServer.h"

namespace {

constexpr int kRune = 49060;

struct SpellsOfWeek {
  LASTS(SpellsOfWeek, week, cast)
  int week = 0, cast = 0;
};

class AccountTest : public PracticeTest {
 protected:
  Account& Me() { return *practiceServer().Find(UserMgr().HEROUID); }
  void Request(Name message, const Args& fields) {
    for_caller().Send(message, fields);
    Seconds(0.5);
  }
};

TEST_F(AccountTest, APriceIsPaidWholeAndAtLeastOnce) {
  LogIn();
  Account& me = Me();
  const double money = me.Get("Money"_n);
  const Reward coins(ItemRow::kMoney, 10);
  for (const double times : {0.0, -3.0, std::nan("")}) EXPECT_FALSE(me.Pay(coins, times));
  EXPECT_FALSE(me.Pay({coins, Reward(kRune, 1e6)}));
  EXPECT_EQ(me.Get("Money"_n), money);
  EXPECT_TRUE(me.Pay(coins, 3));
  me.Give(coins, 2);
  EXPECT_EQ(me.Get("Money"_n), money - 10);
}

TEST_F(AccountTest, ANameInAMessageIsNoMarkup) {
  LogIn();
  Me().Inform("#s99大[m5]");
  Frames(3);
  EXPECT_TRUE(Shows("＃s99大［m5］"));
}

TEST_F(AccountTest, WhatIsLockedOrHasGrownIsNeitherPaidNorSold) {
  LogIn();
  Account& me = Me();
  const double before = CountItem(me, kRune);
  me.Give(kRune, 1);
  const double Uid = StacksOf(me).back().Uid;
  const auto isSpare = [&] { return CountItem(me, kRune) == before + 1; };
  EXPECT_TRUE(isSpare());

  SetExtra(me, Uid, "EngraveName"_n, "听雪");
  SetExtra(me, Uid, "Status"_n, 1);
  Request("s_item_sell"_n, {Uid, 1});
  EXPECT_FALSE(isSpare());
  ASSERT_TRUE(FindStack(me, Uid));
  EXPECT_EQ(bag().Find(Uid)->GetStatus(), 1);
  EXPECT_EQ(bag().Find(Uid)->GetEngraveName(), "听雪");

  SetExtra(me, Uid, "EngraveName"_n, 0);
  SetExtra(me, Uid, "Status"_n, 0);
  EXPECT_TRUE(isSpare());
  FindStack(me, Uid)->Level = 1;
  Request("s_item_sell"_n, {Uid, 1});
  EXPECT_FALSE(isSpare());
  FindStack(me, Uid)->Level = 0;
  Request("s_item_sell"_n, {Uid, 1});
  EXPECT_FALSE(FindStack(me, Uid));
}

TEST_F(AccountTest, AWeekComesBackAfterAClockThatWasWrongForAnEvening) {
  constexpr int kWeek = 7 * 24 * 60 * 60;
  LogIn();
  OfThisWeek<SpellsOfWeek>(Me()).cast = 3;
  client.host.time.SetWall(client.host.time.Wall() + kWeek);
  EXPECT_EQ(OfThisWeek<SpellsOfWeek>(Me()).cast, 0);
  client.host.time.SetWall(client.host.time.Wall() - kWeek);
  EXPECT_EQ(OfThisWeek<SpellsOfWeek>(Me()).cast, 3);
  EXPECT_EQ(OfThisWeek<SpellsOfWeek>(practiceServer()).cast, 0);  // what all have together
}

TEST_F(AccountTest, AClosedFeatureTakesNothingAndNamesItsLevel) {
  LogIn("newcomer");
  Me().Give(ItemRow::kMoney, 1e6);
  const double money = Me().Get("Money"_n);
  Request("s_weapon_enhance"_n, {Me().role["UseMid"_n]});
  EXPECT_TRUE(Shows("2级开放武器"));
  EXPECT_EQ(Me().Get("Money"_n), money);
}

}  // namespace
