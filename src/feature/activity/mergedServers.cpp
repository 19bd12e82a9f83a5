// What there is for a week after servers were merged: rewards for logging in and for recharging,
// packs, and a race for combat power.

#include "base/client.h"
#include "base/messages.h"
#include "base/row/neededRows.h"
#include "core/text.h"
#include "feature/activity/activityRows.h"
#include "feature/activity/dealRows.h"
#include "feature/activity/schedule.h"
#include "feature/badge.h"
#include "feature/entrances.h"
#include "feature/goals.h"
#include "feature/pay/orders.h"
#include "feature/ranking.h"
#include "record/userMgr.h"
#include "screen/widget/fontStyle.h"

namespace {

class MergedServers : public Module {
 public:
  MergedServers();
  void ClearData() override { told = {}; }

 private:
  std::vector<GoalPage> Pages() const;
  std::vector<Goal> Deeds(int entry) const;
  std::vector<Goal> Packs() const;
  std::vector<Goal> Tiers() const;
  std::vector<Goal> Places() const;

  struct Told {
    std::map<int, GoalStates> deeds;  // by entry
    std::map<int, int> bought;        // today, by pack
    Table racers;
  } told;
};

const MergedRace& Race() { return NeededRow<MergedRace, 1>(); }

MergedServers::MergedServers() {
  clsForMaker& on = for_maker();
  on.Install("c_act_combined_server_achieve_data", [this](int ActId, const Table& List) {
    told.deeds[ActId].Clear();
    told.deeds[ActId].Keep(List, {}, "Status"_n, "CompCount"_n);
  });
  on.Install("c_act_combined_server_shop_data", [this](int /*ActId*/, const Table& Bought) {
    told.bought.clear();
    for (const auto& [place, pack] : Bought) {
      told.bought[pack["Id"_n].Int()] = pack["Count"_n].Int();
    }
  });
  on.Install("c_act_combined_server_toplist",
             [this](const Table& Header, const Table& PageData, int /*HeaderCnt*/,
                    const Table& /*sInfo*/) { told.racers = RecordsOf(Header, PageData); });

  OfferGoals(
      "MergeServerView"_n, "合服活动",
      {"c_act_combined_server_achieve_data", "c_act_combined_server_shop_data",
       "c_act_combined_server_toplist"},
      [this] { return Pages(); },
      [] { for_caller().Send("s_act_combined_server_toplist"_n, {1}); });
  OfferEntrance("MergeServerBtn"_n, {},
                [] { return schedule().IsCheckActivityStatusById(Schedule::kMerged); });
  RedDotMgr().Answer(330, [this] {
    return HasReward(Deeds(ActivityEntry::kLogins)) || HasReward(Deeds(ActivityEntry::kPays));
  });
}

std::vector<GoalPage> MergedServers::Pages() const {
  if (!schedule().IsCheckActivityStatusById(Schedule::kMerged)) return {};
  const auto deeds = [this](int entry) { return [this, entry] { return Deeds(entry); }; };
  const auto nameOf = [](int entry) { return ActivityEntry::kMerged.At(entry).name; };
  const std::string left = schedule().TimeLeft(Schedule::kMerged);
  return {
      {.name = nameOf(ActivityEntry::kLogins), .list = deeds(ActivityEntry::kLogins), .hint = left},
      {.name = nameOf(ActivityEntry::kPays),
       .list = deeds(ActivityEntry::kPays),
       .hint = orders().WalletText(Schedule::kMerged)},
      {.name = nameOf(ActivityEntry::kPacks), .list = [this] { return Packs(); }, .hint = left},
      {.name = nameOf(ActivityEntry::kRace),
       .list = [this] { return Tiers(); },
       .hint = Race().Rule},
      {.name = "冲刺排行", .list = [this] { return Places(); }, .hint = Race().Rule}};
}

// As far as the server tells: the last may be out of reach.
std::vector<Goal> MergedServers::Deeds(int entry) const {
  const auto found = told.deeds.find(entry);
  const GoalStates states = found == told.deeds.end() ? GoalStates() : found->second;
  const int page =
      entry == ActivityEntry::kLogins ? DealPage::kMergedLogins : DealPage::kMergedPays;
  std::vector<Goal> goals;
  for (const Deal& deal : DealPage::kTable.At(page).In(1)) {
    if (!states.Has(deal.id)) break;
    const GoalStates::Entry state = states.Get(deal.id);
    goals.push_back({.text = deal.Text,
                     .have = state.count,
                     .need = deal.Need,
                     .rewards = deal.Gives,
                     .state = state.state,
                     .claim = Claims("s_act_combined_server_achieve_get_reward", {entry, deal.id},
                                     "c_act_combined_server_achieve_data"),
                     .way = deal.Way});
  }
  return goals;
}

std::vector<Goal> MergedServers::Packs() const {
  std::vector<Goal> goals;
  int id = 0;
  for (const MergedGoods& pack : NeededRow<MergedShop, 1>().goods) {
    const auto bought = told.bought.find(++id);
    const int left = pack.BuyTimes - (bought == told.bought.end() ? 0 : bought->second);
    goals.push_back(
        {.text = text::Format("合服礼包%d", {id}),
         .rewards = pack.ItemList,
         .state = left > 0 ? Goal::kReady : Goal::kTaken,
         .claim = Claims("s_act_combined_server_buy", {id}, "c_act_combined_server_shop_data"),
         .action = "购买",
         .done = "已售罄",
         .price = {pack.Currency.Int(), pack.Price},
         .pays = "购买这份礼包",
         .note = text::Format("今日剩余%d次", {left})});
  }
  return goals;
}

// ---- The race

std::vector<Goal> MergedServers::Tiers() const {
  const clsUserData* const hero = UserMgr().Hero();
  const double power = hero ? hero->GetFighting() * MergedRace::kCounted : 0;
  std::vector<Goal> goals;
  for (const MergedRace::Tier& tier : Race().Tiers()) {
    goals.push_back({.text = text::Format("冲刺战力%d万", {tier.Fighting / 10'000}),
                     .have = power,
                     .need = tier.Fighting,
                     .rewards = tier.Rewards});
  }
  return goals;
}

std::vector<Goal> MergedServers::Places() const {
  std::vector<Goal> goals;
  int place = 0;
  for (const MergedRace::Tier& tier : Race().Places()) {
    const Value& racer = told.racers[++place];
    const std::string who = racer ? PlainText(racer["Name"_n].ToText()) : "虚位以待";
    goals.push_back({.text = text::Format("第%d名   %s", {place, who}),
                     .rewards = tier.Rewards,
                     .note = racer ? text::Format("冲刺战力%d", {racer["Fighting"_n]})
                                   : text::Format("冲刺战力达到%d万", {Race().Least() / 10'000})});
  }
  return goals;
}

}  // namespace

void AddMergedServers(Client& client) { client.Add<MergedServers>(); }
