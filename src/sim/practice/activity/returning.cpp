// Who comes back after a long time has two weeks of his own, and brings a present to whoever has
// invited him.

#include <utility>

#include "base/timeMgr.h"
#include "sim/practice/activity/deals.h"
#include "sim/practice/activity/goals.h"
#include "sim/practice/ledger.h"
#include "sim/practice/mail.h"
#include "sim/practice/rewards.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

struct Invitations {
  LASTS(Invitations, greeted, entered, brought)
  int greeted = 0, entered = 0;  // the last returns on which it was: the game days of those
  int brought = 0;               // players who have entered its code
};

// The game day on which it came back, while that counts; 0 = it has not.
int ReturnDayOf(Account& me) {
  const double since = me.State<Ledger>().ReturnTime();
  return since ? TimeMgr().GameDay(since) : 0;
}

std::string InviteKeyOf(const Account& who) { return who.Uid().ToText(); }

Account* FindInviter(Account& me, const std::string& key) {
  for (auto& [name, account] : me.server.Accounts()) {
    if (&account != &me && InviteKeyOf(account) == key) return &account;
  }
  return nullptr;
}

void TellInvitation(Account& me) {
  const int day = ReturnDayOf(me);
  me.Send("c_return_invite"_n, {day && me.State<Invitations>().entered == day ? 1 : 0});
}

void TellPoints(Account& me) {
  constexpr int kTasks = 2;  // an entry of act_player_return_cfg
  me.Send("c_act_palyer_return_points_msg"_n, {kTasks, me.Get("ReturnPoints"_n)});
}

// With the diamonds that wait for it.
void TellReturn(Account& me) {
  const double since = me.State<Ledger>().ReturnTime();
  const bool hasGold = DealsOf(me, DealPage::kReturnGold)[1].status == kReadyGoal;
  const double gold = hasGold ? GivesOf(me, DealPage::kReturnGold, 1)[0].Amount : 0;
  me.Send("c_act_palyer_return_base_msg"_n, {since ? 1 : 0, since, InviteKeyOf(me), gold});
}

// Whoever plays alone gets the code of a neighbour.
void Greet(Account& me) {
  const int day = ReturnDayOf(me);
  if (!day || std::exchange(me.State<Invitations>().greeted, day) == day) return;
  for (const auto& [place, name] : PracticeServer::Cfg()["Neighbours"_n]) {
    const auto neighbour = me.server.Accounts().find(name.ToText());
    if (neighbour == me.server.Accounts().end() || &neighbour->second == &me) continue;
    return SendMail(me, "RETURN_INVITE"_n, InviteKeyOf(neighbour->second));
  }
}

void TellAllOfReturn(Account& me) {
  Greet(me);
  TellReturn(me);
  TellInvitation(me);
  TellPoints(me);
}

void s_return_gold(Account& me) {
  if (IsClosed(me, "福利")) return;
  const std::optional<Rewards> rewards = TakeDeal(me, DealPage::kReturnGold, 1);
  if (!rewards) return;
  ShowRewards(me, *rewards);
  TellReturn(me);
}

void s_return_invite(Account& me, const std::string& InviteKey) {
  constexpr int kMostBrought = 5;
  if (IsClosed(me, "福利")) return;
  const int day = ReturnDayOf(me);
  Invitations& own = me.State<Invitations>();
  if (!day || own.entered == day) return me.Refuse();
  Account* const inviter = FindInviter(me, InviteKey);
  if (!inviter) return me.Refuse("没有这个邀请码");
  own.entered = day;
  const Rewards rewards{{10999, 3}};
  GiveWon(me, rewards);
  ShowRewards(me, rewards);
  if (inviter->State<Invitations>().brought < kMostBrought) {
    ++inviter->State<Invitations>().brought;
    SendRewards(*inviter, "RETURN_THANKS"_n, me.role["Name"_n],
                {{ItemRow::kDiamonds, 50}, {10999, 3}});
  }
  TellInvitation(me);
}

}  // namespace

void AnswerReturning(PracticeServer& server) {
  ANSWER(s_return_gold);
  ANSWER(s_return_invite);
  server.Tells(TellAllOfReturn);
  server.On<DealTaken>([](Account& me, const DealTaken& taken) {
    if (taken.page == DealPage::kReturnTasks || taken.page == DealPage::kReturnShop) TellPoints(me);
  });
}
