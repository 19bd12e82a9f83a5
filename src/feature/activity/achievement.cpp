#include <utility>

#include "base/client.h"
#include "base/messages.h"
#include "base/module.h"
#include "feature/activity/achieveRow.h"
#include "feature/badge.h"
#include "feature/goals.h"
#include "feature/item/compoundRow.h"

namespace {

// Of a companion who is to be collected; else 0.
int FragmentOf(const AchieveRow& row) {
  const CompoundRow* const recipe = CompoundRow::kTable.Find(row.ItemId.Int());
  return recipe ? recipe->Materials.front().item.Int() : 0;
}

}  // namespace

// The player's long-term goals, as far as the server has told them.
class Achievements : public Module {
 public:
  Achievements();
  void ClearData() override { told.Clear(); }

 private:
  std::vector<GoalPage> Pages() const;
  std::vector<Goal> ListOf(int kind) const;

  GoalStates told;
};

void AddAchievements(Client& client) { client.Add<Achievements>(); }

Achievements::Achievements() {
  clsForMaker& on = for_maker();
  on.Install("c_achieve_open",
             [this](const Table& List) { told.Keep(List, "id"_n, "status"_n, "curvalue"_n); });
  on.Install("c_achieve_chgstatus",
             [this](const std::vector<int>& Ids, const Table& Statuses, const Table& Values) {
               for (std::size_t i = 0; i < Ids.size(); ++i) {
                 told.Set(Ids[i], Statuses[i + 1].Int(), Values[i + 1].Number());
               }
             });
  on.Install("c_achieve_getreward", [](int Id, int Flag) {
    const AchieveRow* const row = AchieveRow::kTable.Find(Id);
    if (Flag == 1 && row) AddRewardPopup(UpdateNumByVip(row->Reward));
  });
  for (const int kind :
       {AchieveRow::kTeam, AchieveRow::kWeapon, AchieveRow::kStory, AchieveRow::kOthers}) {
    constexpr int kFirstCheck = 24;
    RedDotMgr().Answer(kFirstCheck + kind - AchieveRow::kTeam, [this, kind] {
      return HasReward(ListOf(kind)) ||
             (kind == AchieveRow::kOthers && HasReward(ListOf(AchieveRow::kPartners)));
    });
  }
  OfferGoals("AchievementView"_n, "成就", {"c_achieve_open", "c_achieve_chgstatus"},
             [this] { return Pages(); });
}

std::vector<GoalPage> Achievements::Pages() const {
  std::vector<GoalPage> pages;
  for (const auto& [name, kind] :
       {std::pair("战队", AchieveRow::kTeam), std::pair("武器", AchieveRow::kWeapon),
        std::pair("冒险", AchieveRow::kStory), std::pair("其他", AchieveRow::kOthers),
        std::pair("伙伴收集", AchieveRow::kPartners)}) {
    pages.push_back({name, [this, kind = kind] { return ListOf(kind); }});
  }
  return pages;
}

// Of each tab the goal that comes next; when all are reached, the last. The server tells of none
// that is out of reach.
std::vector<Goal> Achievements::ListOf(int kind) const {
  std::vector<Goal> goals;
  for (const AchieveRow& row : AchieveRow::kTable) {
    const GoalStates::Entry state = told.Get(row.id);
    const AchieveRow* const after = row.After();
    const bool isPast = state.state == Goal::kTaken && after && told.Has(after->id);
    const AchieveRow* const before = row.Tab ? AchieveRow::kTable.Find(row.id - 1) : nullptr;
    const bool isAhead = before && before->Tab == row.Tab && told.Has(before->id) &&
                         told.Get(before->id).state != Goal::kTaken;
    if (!told.Has(row.id) || row.ShowType != kind || isPast || isAhead) continue;
    goals.push_back({.text = row.Desc,
                     .have = state.count,
                     .need = row.SpecialDisplay ? 1 : row.ToValue,
                     .rewards = row.Reward,
                     .state = state.state,
                     .claim = Claims("s_achieve_getreward", {row.id}),
                     .way = row.Way,
                     .icon = row.AchievementIcon.Key().AsName(),
                     .seeks = FragmentOf(row)});
  }
  return goals;
}
