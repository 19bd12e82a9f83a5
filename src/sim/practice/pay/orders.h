#pragma once

#include "feature/pay/payRows.h"

class Caller;

// Practice money has been paid for something. Whoever sells more than diamonds hears of it.
struct Paid {
  const PayGoods& goods;
};

// Of the days since then.
int TimesBought(Caller& me, int goods, int since = 0);
int TimesPaid(Caller& me, double yuan);  // just so much
int DaysPaidOn(Caller& me);
double GoldBought(Caller& me, int since = 0);  // with what first purchases bring more
double MostYuan(Caller& me, int days);         // that could be paid in so many more days
double MostGold(Caller& me, int days);         // that could be bought in so many more days
void AddYuan(Caller& me, double yuan);         // to its wallet
double YuanPaid(Caller& me);                   // in all
