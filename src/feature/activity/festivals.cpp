#include "base/client.h"
#include "base/messages.h"
#include "feature/activity/activityRows.h"
#include "feature/activity/deals.h"
#include "feature/activity/schedule.h"
#include "feature/badge.h"
#include "feature/entrances.h"
#include "record/userMgr.h"

namespace {

class Festivals : public Module {
 public:
  Festivals();
  void ClearData() override { m_Goals.Clear(); }

 private:
  std::vector<Goal> LoginGoals() const;

  GoalStates m_Goals;
};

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

Festivals::Festivals() {
  for_maker().Install("c_festival_achieve_data", [this](const Table& List) {
    m_Goals.Clear();
    m_Goals.Keep(List, {}, "Status"_n, "CompCount"_n);
  });
  INSTALL_HANDLER(c_activity_public_sync);

  OfferGoals("FestivalActivity"_n, "节日活动", Deals::News({"c_festival_achieve_data"}), [this] {
    std::vector<GoalPage> pages;
    if (schedule().IsCheckActivityStatusById(Schedule::kFestival)) {
      pages.push_back({.name = "登录有礼",
                       .list = [this] { return LoginGoals(); },
                       .hint = schedule().TimeLeft(Schedule::kFestival)});
    }
    std::ranges::copy(deals().PagesOf("FestivalActivity"_n), std::back_inserter(pages));
    return pages;
  });
  RedDotMgr().Answer(327, [this] { return HasReward(LoginGoals()); });
  OfferEntrance("FestivalNode"_n, {},
                [] { return schedule().IsCheckActivityStatusById(Schedule::kFestival); });
}

std::vector<Goal> Festivals::LoginGoals() const {
  const auto* const activity = schedule().GetActivityDataBySort(Schedule::kFestival);
  const GoalGroup* const festival = activity ? GoalGroup::kFestival.Find(activity->ID) : nullptr;
  std::vector<Goal> goals;
  if (!festival) return goals;
  int index = 0;
  for (const ConditionGoal& goal : festival->goals) {
    const GoalStates::Entry state = m_Goals.Get(++index);
    goals.push_back(
        {.text = goal.Text(state.count),
         .rewards = goal.Rewards,
         .state = state.state,
         .claim = Claims("s_festival_achieve_get_reward", {index}, "c_festival_achieve_data"),
         .way = goal.GoTo});
  }
  return goals;
}

}  // namespace

void AddFestivals(Client& client) { client.Add<Festivals>(); }
