// All that is claimed or won is given in one way.

#include "sim/practice/rewards.h"

#include <cmath>

#include "base/const.h"
#include "core/tableTools.h"
#include "sim/practice/home/energyTower.h"
#include "sim/practice/ledger.h"
#include "sim/practice/partyBoxes.h"
#include "sim/practiceServer.h"

Table ListIds(const std::set<int>& ids) {
  Table list;
  for (const int id : ids) list.Push(id);
  return list;
}

// Messages have them as `reward` or as `item_reward`.
Table ListRewards(const Rewards& rewards) {
  Table list;
  for (const Reward& reward : rewards) {
    const int id = reward.item.Int();
    list.Push(Table{{"Id", id},
                    {"Type", 1},
                    {"Amount", reward.Amount},
                    {"ItemId", id},
                    {"Count", reward.Amount}});
  }
  return list;
}

std::set<int>& Taken(Account& me, const std::string& what) {
  return me.State<Ledger>().taken[what];
}

bool Claim(Account& me, const std::string& what, int id, bool isDue, const Rewards& rewards) {
  constexpr int kNotYet = 1303, kTaken = 1304;  // two of feedback_cfg
  if (!isDue || !Taken(me, what).insert(id).second) {
    me.Refuse(isDue ? kTaken : kNotYet);
    return false;
  }
  GiveWon(me, rewards);
  return true;
}

void GiveWon(Account& me, const Rewards& rewards) {
  for (const Reward& reward : UpdateNumByVip(rewards, me.Get("VipLevel"_n))) {
    const bool isEnergy = table::has_value(Const().EnergyItemId, reward.item.Key());
    me.Give(reward.item.Int(),
            isEnergy ? std::floor(reward.Amount * EnergyRate(me) / 100) : reward.Amount);
  }
}

void ShowRewards(Account& me, const Rewards& rewards) {
  me.Send("c_item_showreward"_n, {ListRewards(UpdateNumByVip(rewards, me.Get("VipLevel"_n)))});
}

void ShowFinds(Account& me, const Rewards& finds, int times) {
  Table found;
  for (const Reward& find : finds) {
    found.Push(Table{{"ItemId", find.item.Int()}, {"Count", find.Amount * times}});
  }
  me.Send("c_drop_stage"_n, {Table{{"StagePassDrop", found}}});
}

void PayWinner(Account& me, const Rewards& rewards, bool isDouble) {
  const int times = isDouble ? 2 : 1;
  me.Give(rewards, times);
  ShowFinds(me, rewards, times);
  OweBox(me, times);
}
