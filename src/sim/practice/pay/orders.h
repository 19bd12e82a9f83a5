#pragma once

#include "feature/pay/payRows.h"

class Account;

// Practice money has been paid for something. Whoever sells more than diamonds hears of it.
struct Paid {
  const PayGoods& goods;
};

// Of the days since then.
int TimesBought(Account& me, int goods, int since = 0);
int TimesPaid(Account& me, double yuan);  // just so much
int DaysPaidOn(Account& me);
double GoldBought(Account& me, int since = 0);  // with what first purchases bring more
double MostYuan(Account& me, int days);         // that could be paid in so many more days
double MostGold(Account& me, int days);         // that could be bought in so many more days
void AddYuan(Account& me, double yuan);         // to its wallet
double YuanPaid(Account& me);                   // in all
