#pragma once

#include "feature/pay/payRows.h"

class Caller;

// Practice money has been paid for something. Whoever sells more than diamonds hears of it.
struct Paid {
  const PayGoods& goods;
};

void AddYuan(Caller& me, double yuan);  // to its wallet
double YuanPaid(Caller& me);            // in all
