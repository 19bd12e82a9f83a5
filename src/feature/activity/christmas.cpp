#include "feature/activity/christmas.h"

#include "base/client.h"
#include "base/messages.h"
#include "base/row/rowReader.h"
#include "base/timeMgr.h"
#include "combat/battle/stage/stageRow.h"
#include "core/text.h"
#include "feature/activity/schedule.h"
#include "feature/goals.h"
#include "feature/team/team.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"
#include "screen/view/views.h"
#include "screen/widget/resMgr.h"
#include "world/overhead/widgets.h"

const OneRow<ChristmasRules> ChristmasRules::kTable("setting/const_cfg", "CHRISTMAS_CONST");

void ChristmasRules::Read(RowReader& in) {
  std::vector<double> place;
  in.Required("Place", place);
  if (place.size() != 2) return in.Complain("Place", "two numbers tell where he stands");
  Place = {place[0], place[1]};
  REQUIRED_FIELDS(in, Stage, Npc, Town, Level, Times, Rest, Share, Alone);
  if (!host().world.IsKnown(Town)) in.Complain("Town", "no world " + Town);
}

namespace {

class clsChristmas : public Module {
 public:
  clsChristmas();
  void ClearData() override { told = {}; }

 private:
  Goal Dinner(const char* text, const Reward& reward) const;

  struct {
    int LeftTimes = 0;
    double CdTime = 0;  // until then he rests
  } told;
};

clsChristmas::clsChristmas() {
  KEEP(c_christmas_stage_info, std::ignore, told.LeftTimes, told.CdTime);
  OfferGoals("ChristmasView"_n, "圣诞吃鸡", {"c_christmas_stage_info", "c_activity_control_list"},
             [this] {
               const auto list = [this] {
                 const ChristmasRules& rules = *ChristmasRules::kTable;
                 return std::vector{Dinner("与同伴坚守到最后，分享大餐", rules.Share),
                                    Dinner("只有你还站着，独享大餐", rules.Alone)};
               };
               return std::vector<GoalPage>{{.name = "大餐", .list = list}};
             });
}

Goal clsChristmas::Dinner(const char* text, const Reward& reward) const {
  const ChristmasRules& rules = *ChristmasRules::kTable;
  const bool isOpen = schedule().IsCheckActivityStatusById(Schedule::kDinner) &&
                      UserMgr().Hero()->GetLevel() >= rules.Level;
  const std::string rest =
      told.CdTime > TimeMgr().GetTime() ? "    " + DayAndTime(told.CdTime) + "后可再次出发" : "";
  const std::string left =
      told.LeftTimes ? text::Format("今日还有%d份", {told.LeftTimes}) : "今日已分完";
  return {
      .text = text,
      .rewards = {reward},
      .state = isOpen ? Goal::kReady : Goal::kOpen,
      .claim = [stage = rules.Stage.Int()] { TeamMgr().ShowTeamView(stage, STAGE_ACTIVITY_TYPE); },
      .action = "组队",
      .isQuiet = true,
      .note = isOpen ? left + rest : text::Format("庆典期间%d级开放", {rules.Level})};
}

}  // namespace

void AddChristmas(Client& client) { client.Add<clsChristmas>(); }

void ShowFestiveMark(int NpcId, const Ref<Node>& panel) {
  constexpr int kFlash = 53409;
  constexpr double kScale = 0.8, kSide = 108;
  constexpr double kStarScale = 0.4;  // names and titles around it stay readable
  const ChristmasRules& rules = *ChristmasRules::kTable;
  const clsUserData* const hero = UserMgr().Hero();
  if (NpcId != rules.Npc || !panel->Children().empty()) return;
  if (!hero || hero->GetLevel() < rules.Level) return;
  overhead::AddSprite(panel, "结算_亮星"_n)->SetScale(kStarScale);
  overhead::AddLoopingFlash(panel, kFlash, kScale);
  const Hold<Button> button = resMgr().CreateButton("全透明按钮"_n);
  button->SetSize(kSide, kSide);
  panel->AddChild(button);
  button->On(UiEvent::OnLButtonUp, [] {
    if (schedule().IsCheckActivityStatusById(Schedule::kDinner)) return ShowChristmasView();
    MessageMgr().ShowMessage("活动未开启", clsMessageMgr::kToast);
  });
}
