// What an account has paid in all.

#include "sim/practiceServer.h"

namespace {

void TellPaid(Caller& me) {
  const Value& paid = me.Vip()["NeedGold"_n];  // only roles of setting/practice begin with some
  me.Send("c_first_recharge"_n, {paid.Number() > 0 ? 1 : 0, 0});
  me.Send("c_vip_info"_n, {1, Table::List({paid.ToText()})});
}

}  // namespace

void AnswerPaidSums(PracticeServer& server) { server.OnLogin(TellPaid); }
