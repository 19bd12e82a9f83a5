// The recruiting celebration: a list that shows a new player the whole game once, and boxes for the
// points that it brings.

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
#include "screen/view/services.h"
#include "screen/view/uiMgr.h"

namespace {

class Celebration : public Module {
 public:
  Celebration();
  void ClearData() override { told = {}; }

 private:
  std::vector<Goal> Goals() const;
  std::vector<Goal> Boxes() const;

  struct Told {
    GoalStates goals, boxes;
    double Score = 0;
    bool isOn = false;
  } told;
};

constexpr int kGoal = 1, kBox = 2;  // what is claimed

Celebration::Celebration() {
  clsForMaker& on = for_maker();
  on.Install("c_recruit_system_data",
             [this](const Table& Goals, const Table& Rewards, double Score) {
               told.goals.Keep(Goals, "TargetKey"_n, "Status"_n, "Cur"_n);
               told.boxes.Keep(Rewards, "RewardKey"_n, "Status"_n, {});
               told.Score = Score;
               told.isOn = !Goals.Empty();
             });
  on.Install("c_update_recruitsystem_data",
             [this](int TargetKey, double Cur, double /*Total*/, int /*Type*/, int Status) {
               told.goals.Set(TargetKey, Status, Cur);
             });
  on.Install("c_go_and_get_reward", [this](int RewardKey, int RewardStatus, double Score,
                                           const Value& Goal) {
    constexpr int kTaken = 2, kNone = -1;
    told.Score = Score;
    const CelebrationBox* const box = CelebrationBox::kTable.Find(RewardKey);
    if (box) told.boxes.Set(RewardKey, RewardStatus, Score);
    if (Goal["Status"_n] != kNone) {
      told.goals.Set(Goal["TargetKey"_n].Int(), Goal["Status"_n].Int(), Goal["Cur"_n].Number());
    }
    if (box && RewardStatus == kTaken) AddRewardPopup(box->Gives());
  });

  const std::vector<Name> news{"c_recruit_system_data", "c_update_recruitsystem_data",
                               "c_go_and_get_reward"};
  OfferGoals("RecruitView"_n, "招生庆典", news, [this]() -> std::vector<GoalPage> {
    if (!told.isOn) return {};
    return {{.name = "庆典目标",
             .list = [this] { return Goals(); },
             .hint = schedule().TimeLeft(Schedule::kCelebration)}};
  });
  OfferGoals("RecruitDetailView"_n, "招生庆典详情", news, [this]() -> std::vector<GoalPage> {
    if (!told.isOn) return {};
    return {{.name = "庆典宝箱",
             .list = [this] { return Boxes(); },
             .hint = schedule().TimeLeft(Schedule::kCelebration)}};
  });
  RedDotMgr().Answer(79, [this] { return HasReward(Goals()) || HasReward(Boxes()); });
  OfferEntrance("RecruitBtn"_n, {"c_recruit_system_data"_n}, [this] {
    return told.isOn && Client::Current().Get<FuncOpenService>().IsFuncOpen("福利");
  });
}

std::vector<Goal> Celebration::Goals() const {
  std::vector<Goal> goals;
  if (!told.isOn) return goals;
  const bool isDue = HasReward(Boxes());
  goals.push_back({.text = text::Format("庆典积分：%d", {told.Score}),
                   .state = Goal::kReady,
                   .claim = [] { uiMgr().Show("RecruitDetailView"_n); },
                   .action = isDue ? "开启宝箱" : "查看宝箱",
                   .isQuiet = true});
  for (const Deal& deal : NeededRow<DealPage, DealPage::kCelebration>().In(1)) {
    const GoalStates::Entry state = told.goals.Get(deal.id);
    goals.push_back({.text = deal.Text,
                     .have = state.count,
                     .need = deal.Need,
                     .state = state.state,
                     .claim = Claims("s_go_and_get_reward", {kGoal, deal.id}),
                     .way = deal.Way,
                     .note = text::Format("积分+%d", {deal.Point})});
  }
  return goals;
}

std::vector<Goal> Celebration::Boxes() const {
  std::vector<Goal> goals;
  for (const CelebrationBox& box : CelebrationBox::kTable) {
    goals.push_back({.text = text::Format("庆典积分达到%d", {box.Score}),
                     .have = told.Score,
                     .need = box.Score,
                     .rewards = box.Gives(),
                     .state = told.boxes.Get(box.id).state,
                     .claim = Claims("s_go_and_get_reward", {kBox, box.id})});
  }
  return goals;
}

}  // namespace

void AddCelebration(Client& client) { client.Add<Celebration>(); }
