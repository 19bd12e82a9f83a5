#include "feature/activity/sevenDay.h"

#include <algorithm>

#include "base/client.h"
#include "base/extension/sdk.h"
#include "base/messages.h"
#include "base/row/neededRows.h"
#include "base/setting.h"
#include "base/timeMgr.h"
#include "core/text.h"
#include "feature/activity/dealRows.h"
#include "feature/activity/schedule.h"
#include "feature/badge.h"
#include "feature/cityService.h"
#include "feature/entrances.h"
#include "feature/pay/orders.h"
#include "feature/pay/payRows.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"
#include "screen/view/popupMgr.h"
#include "screen/view/services.h"
#include "screen/view/views.h"

namespace {

bool RunsSevenDays() {
  const int day = SevenDay::GetSevenCurDay();
  const int last = CONST()["SEVEN_ACT_CONST"_n]["SEVEN_ACT_DOING_DAYS"_n].Int(SevenEdition::kDays);
  return day && day <= last;
}

bool IsEventOpen(const char* feature) {
  return Client::Current().Get<FuncOpenService>().IsFuncOpen(feature);
}

int LoginDaysOfHero() {
  return UserMgr().Hero() ? std::max(UserMgr().Hero()->GetTotalLoginDays(), 1) : 1;
}

}  // namespace

SevenDay& sevenDay() { return Client::Current().Get<SevenDay>(); }

void AddSevenDay(Client& client) { client.Add<SevenDay>(); }

SevenDay::SevenDay() {
  clsForMaker& on = for_maker();
  on.Install("c_seven_act_achieve_info", [this](const Table& List) {
    told.goals.Keep(List, "id"_n, "status"_n, "curvalue"_n);
  });
  on.Install("c_seven_act_achieve_get_reward", [this](int Id) {
    told.goals.Take(Id);
    if (const SevenGoal* const goal = FindSevenGoal(Id))
      AddRewardPopup(UpdateNumByVip(goal->Reward), 30);
  });
  on.Install("c_seven_act_buy_info", [this](const Table& List) {
    told.bought.clear();
    for (const auto& [place, one] : List) {
      told.bought.emplace(one["Day"_n].Int(), one["Number"_n].Int());
    }
  });
  on.Install("c_seven_act_buy", [this](int Day, int Number) {
    told.bought.emplace(Day, Number);
    const SevenOffer* const offer = Edition().OfferOf(Day, Number);
    if (offer) AddRewardPopup(UpdateNumByVip({offer->Item}), 30);
  });
  KEEP(c_seven_act_exchange_info, told.prizes);
  on.Install("c_seven_act_exchange", [this](int Id) {
    told.prizes.insert(Id);
    const std::vector<SevenPrize>& prizes = Edition().Prizes();
    if (Id < 1 || std::cmp_greater(Id, prizes.size())) return;
    AddRewardPopup(UpdateNumByVip(prizes[Id - 1].Reward), 30);
  });
  on.Install("c_seven_act_buy_limit_buy_count_info", [this](const Table& List) {
    told.limits.clear();
    for (const auto& [place, one] : List) told.limits[one["Id"_n].Int()] = one["Count"_n].Int();
    WatchLimits();
  });
  on.Install("c_seven_act_limit_buy_count", [this](int Id, int Count) { told.limits[Id] = Count; });
  KEEP(c_total_login_info, told.loginDays);
  KEEP(c_seven_act_sign_info, told.signs, told.hasSigns);
  on.Install("c_total_login_get_reward", [this](int Day) { TakeLoginReward(Day); });

  OfferGoals("SevenActivityView"_n, "七日活动",
             {"c_seven_act_achieve_info", "c_seven_act_achieve_get_reward", "c_seven_act_buy_info",
              "c_seven_act_buy", "c_seven_act_exchange_info", "c_seven_act_exchange",
              "c_seven_act_buy_limit_buy_count_info", "c_seven_act_limit_buy_count",
              "c_seven_act_sign_info", "c_pay_wallet"},
             [this] { return Pages(); });
  OfferGoals("AddLoginRewardView"_n, "登录奖励", {"c_total_login_info", "c_total_login_get_reward"},
             [this]() -> std::vector<GoalPage> {
               return {{"登录奖励", [this] { return LoginDays(); }}};
             });
  RedDotMgr().Answer(123, [this] {
    return std::ranges::any_of(Pages(),
                               [](const GoalPage& page) { return HasReward(page.list()); });
  });
  RedDotMgr().Answer(210, [this] { return HasLoginReward(); });
  OfferEntrances();
}

void SevenDay::OfferEntrances() const {
  OfferEntrance(
      "SevenBtn"_n, {}, [] { return RunsSevenDays() && IsEventOpen("七日活动"); },
      [](const clsCompBaseUI& city, bool isShown) {
        const SevenEdition& edition = Edition();
        AdornEntrance(city, "SevenBtnNode"_n, isShown ? edition.FlashId : 0,
                      isShown ? edition.BtnStrIcon : Name());
        city.OnClick("SevenBtn"_n, [] {
          if (GetSevenCurDay()) return ShowSevenActivityView();
          MessageMgr().ShowMessage("活动已结束", clsMessageMgr::kToast);
        });
      });
  // For some days it always shows, then while there is still something to take.
  constexpr int kAlways = 8;
  OfferEntrance(
      "RewardBtn"_n, {"c_hero_change_int"_n, "c_total_login_info"_n, "c_total_login_get_reward"_n},
      [this] {
        const bool areTaken = told.loginDays.size() >= LoginDayRow::kTable.Size();
        return IsEventOpen("奖励") && (LoginDaysOfHero() <= kAlways || !areTaken);
      },
      [this](const clsCompBaseUI& city, bool) {
        const int day = std::min(LoginDaysOfHero(), static_cast<int>(LoginDayRow::kTable.Size()));
        const LoginDayRow& row = LoginDayRow::kTable.At(day);
        const bool hasMore = !row.IsHideStr || !IsGetRewardByDay(day);
        city.SetText("RewardLab"_n, row.Str);
        city.Show("RewardLab"_n, hasMore);
        city.Show("RewardBtnText"_n, !hasMore);  // in its place
      });
}

// How many are left of each offer is asked again every five minutes, as long as the event runs.
void SevenDay::WatchLimits() {
  constexpr double kPeriod = 300;
  const Name clock = "SEVEN_ACT_BUY_LIMIT"_n;
  TimeMgr().DelClock(clock);
  if (RunsSevenDays()) TimeMgr().AddClock(clock, kPeriod);
}

void SevenDay::TakeLoginReward(int Day) {
  told.loginDays.insert(Day);
  const LoginDayRow* const row = LoginDayRow::kTable.Find(Day);
  if (!row) return;
  AddRewardPopup(UpdateNumByVip(row->Reward), 30);
  const bool isPromoted = !row->Propaganda.Empty() || row->PropagandaFlash1;
  if (isPromoted && LoginDaysOfHero() == Day) {
    popupMgr().AddFrame([row] {
      return cityService().ShowPropagandaFrame(row->Propaganda, row->PropagandaFlash1);
    });
  }
  extension_sdktools().ShowIOSReviewWhenConditionsMeet(Day);
}

// ---- Days

int SevenDay::GetSevenCurDay() {
  const Schedule::Activity* const event = schedule().GetActivityDataBySort(Schedule::kSevenDays);
  if (!event || !event->IsRunning()) return 0;
  return TimeMgr().GameDay() - TimeMgr().GameDay(event->BeginTime) + 1;
}

const SevenEdition& SevenDay::Edition() {
  const Schedule::Activity* const event = schedule().GetActivityDataBySort(Schedule::kSevenDays);
  const SevenEdition* const edition = event ? SevenEdition::kTable.Find(event->ID) : nullptr;
  return edition ? *edition : NeededRow<SevenEdition, 1>();
}

// ---- The windows

std::vector<GoalPage> SevenDay::Pages() const {
  std::vector<GoalPage> pages;
  for (int day = 1; day <= std::min(GetSevenCurDay(), SevenEdition::kDays); ++day) {
    if (GoalsOf(day).empty()) continue;
    pages.push_back({text::Format("第%d天", {day}), [this, day] { return GoalsOf(day); }});
  }
  if (pages.empty()) return pages;
  pages.push_back({"每日特惠", [this] { return Offers(); }});
  pages.push_back({"积分奖励", [this] { return Prizes(); }});
  for (GoalPage& page : pages) page.hint = schedule().TimeLeft(Schedule::kSevenDays);
  pages.back().hint += "   大奖：" + Edition().RewardStr;
  if (!told.hasSigns && std::cmp_less(told.signs.size(), SevenEdition::kLeastSigns)) return pages;
  pages.push_back({.name = "签到",
                   .list = [this] { return Signs(); },
                   .hint = orders().WalletText(Schedule::kSevenDays)});
  return pages;
}

std::vector<Goal> SevenDay::GoalsOf(int day) const {
  std::vector<Goal> goals;
  for (const auto& [id, goal] : Edition().Goals()) {
    if (goal.Day != day || !told.goals.Has(id)) continue;  // the others are out of reach
    const GoalStates::Entry state = told.goals.Get(id);
    std::string note =
        text::Format("%s积分+%d", {goal.ImportNum ? "[m5]重点#n   " : "", goal.Point});
    const bool isCounted = goal.Total() > 1;  // before the note
    if (!isCounted && !goal.CurStr.empty()) {
      note += "   " + text::Format(goal.CurStr, {state.count});
    }
    goals.push_back({.text = goal.ConditionDesc,
                     .have = state.count,
                     .need = goal.Total(),
                     .rewards = goal.Reward,
                     .state = state.state,
                     .claim = Claims("s_seven_act_achieve_get_reward", {id}),
                     .way = goal.Shed,
                     .note = note});
  }
  return goals;
}

// Whoever cannot rise to the level of one with all his money does not see it.
std::vector<Goal> SevenDay::Offers() const {
  constexpr int kOffers = 2;
  std::vector<Goal> goals;
  const int day = GetSevenCurDay();
  const int level = UserMgr().Hero() ? UserMgr().Hero()->GetVipLevel() : 0;
  for (int number = 1; number <= kOffers; ++number) {
    const SevenOffer* const offer = Edition().OfferOf(day, number);
    if (!offer || (level < offer->VipLimit && !orders().CanRiseTo(offer->VipLimit))) continue;
    const auto sold = told.limits.find(offer->id);
    const int left = offer->LimitCount - (sold == told.limits.end() ? 0 : sold->second);
    const bool isOpen = left > 0 && level >= offer->VipLimit;
    const Closure<void()> buy = Claims("s_seven_act_buy", {day, number});
    Goal& goal = goals.emplace_back(
        Sale(offer->Item, {ItemRow::kDiamonds, offer->Cost}, 1, [buy](int) { buy(); }));
    if (!isOpen) goal.state = Goal::kOpen;
    if (told.bought.contains({day, number})) goal.state = Goal::kTaken;
    goal.done = "已购买";
    goal.note = text::Format("原价%d   剩余%d份", {offer->Price, left});
    if (level < offer->VipLimit) goal.way = "充值";
    if (offer->VipLimit) goal.text += text::Format("（需VIP%d）", {offer->VipLimit});
  }
  return goals;
}

double SevenDay::Points() const {
  double points = 0;
  for (const auto& [id, goal] : Edition().Goals()) {
    if (told.goals.Get(id).state == Goal::kTaken) points += goal.Point;
  }
  return points;
}

std::vector<Goal> SevenDay::Prizes() const {
  std::vector<Goal> goals;
  const double points = Points();
  int id = 0;
  for (const SevenPrize& prize : Edition().Prizes()) {
    const Goal::State state = told.prizes.contains(++id) ? Goal::kTaken
                              : points >= prize.Point    ? Goal::kReady
                                                         : Goal::kOpen;
    goals.push_back({text::Format("活动积分达到%d", {prize.Point}), points, 1.0 * prize.Point,
                     prize.Reward, state, Claims("s_seven_act_exchange", {id})});
  }
  return goals;
}

// Once they are paid for, each day brings something. The server tells of those that he can reach.
std::vector<Goal> SevenDay::Signs() const {
  std::vector<Goal> goals;
  if (!told.hasSigns) {
    goals.push_back(orders().Offer(PayGoods::kSevenSigns));
    goals.back().note = text::Format("购买后每天登录都有奖励，共%d份", {told.signs.size()});
  }
  for (const Deal& deal : NeededRow<DealPage, DealPage::kSevenSigns>().In(0)) {
    if (std::cmp_greater(deal.id, told.signs.size())) break;
    goals.push_back({.text = text::Format("活动期间登录%d天", {deal.id}),
                     .rewards = deal.Gives,
                     .state = GoalStates().Of(told.signs[deal.id - 1]),
                     .claim = Claims("s_seven_act_sign", {deal.id}, "c_seven_act_sign_info")});
  }
  return goals;
}

std::vector<Goal> SevenDay::LoginDays() const {
  std::vector<Goal> goals;
  const int days = LoginDaysOfHero();
  int day = 0;
  for (const LoginDayRow& row : LoginDayRow::kTable) {
    const Goal::State state = IsGetRewardByDay(++day) ? Goal::kTaken
                              : day <= days           ? Goal::kReady
                                                      : Goal::kOpen;
    goals.push_back({text::Format("累计登录%d天", {day}), 1.0 * days, 1.0 * day, row.Reward, state,
                     Claims("s_total_login_get_reward", {day})});
  }
  return goals;
}
