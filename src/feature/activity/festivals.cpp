#include "feature/activity/festivals.h"

#include "base/client.h"
#include "base/messages.h"
#include "feature/activity/activityRows.h"
#include "feature/activity/deals.h"
#include "feature/activity/schedule.h"
#include "feature/badge.h"
#include "feature/entrances.h"
#include "record/userMgr.h"

namespace {

GoalStates StatesOf(const Table& List) {
  GoalStates states;
  states.Keep(List, {}, "Status"_n, "CompCount"_n);
  return states;
}

// Without a way to claim them, the server sends the rewards by mail.
std::vector<Goal> GoalsOf(const GoalGroup* group, const GoalStates& states,
                          const Closure<Closure<void()>(int index)>& claim = {}) {
  std::vector<Goal> goals;
  if (!group) return goals;
  int index = 0;
  for (const ConditionGoal& goal : group->goals) {
    const GoalStates::Entry state = states.Get(++index);
    goals.push_back({.text = goal.Text(state.count),
                     .rewards = goal.Rewards,
                     .state = state.state,
                     .claim = claim ? claim(index) : Closure<void()>(),
                     .way = goal.GoTo});
  }
  return goals;
}

// A partner's platform doubles what one recharges there.
void c_activity_public_sync(int ActivityId, int Enabled, const Table& List) {
  constexpr int kPrivilege = 1;
  clsUserData* const hero = UserMgr().Hero();
  if (ActivityId != kPrivilege || !hero) return;
  Table data{{"ActiveId", kPrivilege}, {"IsActive", Enabled}};
  for (const auto& [place, attr] : List) {
    if (attr["Atr"_n] == "AddMoney") data.Set("AddMoneyNum"_n, attr["Value"_n]);
  }
  hero->SetBrivoltActData(data);
}

}  // namespace

Festivals& festivals() { return Client::Current().Get<Festivals>(); }

void AddFestivals(Client& client) { client.Add<Festivals>(); }

Festivals::Festivals() {
  clsForMaker& on = for_maker();
  on.Install("c_festival_achieve_data",
             [this](const Table& List) { told.festival = StatesOf(List); });
  INSTALL_HANDLER(c_activity_public_sync);

  OfferGoals("FestivalActivity"_n, "节日活动", Deals::News({"c_festival_achieve_data"}), [this] {
    std::vector<GoalPage> pages{{"登录有礼", [this] { return FestivalGoals(); }}};
    std::ranges::copy(deals().PagesOf("FestivalActivity"_n), std::back_inserter(pages));
    return pages;
  });
  RedDotMgr().Answer(327, [this] { return HasReward(FestivalGoals()); });

  const auto runs = [](int sort) { return schedule().IsCheckActivityStatusById(sort); };
  OfferEntrance("FestivalNode"_n, {}, [runs] { return runs(Schedule::kFestival); });
}

std::vector<Goal> Festivals::FestivalGoals() const {
  const auto* const activity = schedule().GetActivityDataBySort(Schedule::kFestival);
  return GoalsOf(
      activity ? GoalGroup::kFestival.Find(activity->ID) : nullptr, told.festival, [](int index) {
        return Claims("s_festival_achieve_get_reward", {index}, "c_festival_achieve_data");
      });
}
