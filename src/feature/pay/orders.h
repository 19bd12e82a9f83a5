#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "base/module.h"
#include "feature/goals.h"

// What is bought for practice money: an order from the operator, a payment by the phone, and the
// server hears of it until it has answered.
class Orders : public Module {
 public:
  Orders();

  bool GetFristRecharge() const { return told.FirstRecharge == 1; }  // has ever paid
  double GetPayNum() const { return told.PayNum; }                   // so much in all
  Goal Offer(int goods) const;                                       // that can be bought
  bool CanPay(int goods) const;                                      // with what the wallet has
  bool CanRiseTo(int vipLevel) const;                                // the same
  // That of the player, that it is no real money, and how long that activity still runs.
  std::string WalletText(int Sort = 0) const;

  void ClearData() override { told = {}; }

 private:
  std::vector<GoalPage> Pages() const;
  std::vector<Goal> Packs() const;
  std::vector<Goal> Past() const;
  std::string NextLevelText() const;  // how far that is, and what it allows
  void Buy(const Value& goods);
  void Order(const Value& goods);
  void Report();

  struct Told {
    int FirstRecharge = 0;
    double PayNum = 0, Yuan = 0;
    std::set<int> bought;  // goods
    Table orders;          // the last ones: what, and when
    Table paying;          // one that the phone has not answered yet, as Report tells it
  } told;
};

Orders& orders();
