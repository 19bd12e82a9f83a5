#include "city/entrances.h"

#include <algorithm>

#include "base/setting.h"
#include "city/cityHud.h"
#include "feature/activity/festivals.h"
#include "feature/activity/lottery.h"
#include "feature/activity/schedule.h"
#include "feature/activity/sevenDay.h"
#include "feature/activity/welfare.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"
#include "screen/view/services.h"
#include "screen/view/uiMgr.h"
#include "world/overhead/widgets.h"

namespace {

bool IsFuncOpen(const char* feature) {
  return Client::Current().Get<FuncOpenService>().IsFuncOpen(feature);
}

// What turns and glitters on a button; nothing while that is hidden.
void Adorn(const clsCityHud& hud, Name node, int flash, Name caption = {}) {
  Node& adornment = hud.Comp(node);
  adornment.RemoveAllChild();
  if (flash) overhead::AddLoopingFlash(&adornment, flash);
  if (!caption.Empty()) overhead::AddSprite(&adornment, caption, {0, 28});
}

bool HasSevenDays() {
  const int day = SevenDay::GetSevenCurDay();
  const int last = CONST()["SEVEN_ACT_CONST"_n]["SEVEN_ACT_DOING_DAYS"_n].Int(SevenEdition::kDays);
  return day && day <= last && IsFuncOpen("七日活动");
}

// On the way to the draws, while an offer makes them cheaper.
void ShowDiscount(const clsCityHud& hud) {
  constexpr int kCheaper = 1779;
  const double percent = lottery().Recruiting().DiscountActivity;
  Adorn(hud, "NodeLotteryFlash"_n, percent < 100 ? kCheaper : 0);
  if (percent >= 100) return;
  const Name picture("限时折扣小图_" + Value(percent / 10).ToText());
  overhead::AddSprite(&hud.Comp("NodeLotteryFlash"_n), picture, {-15, -25})->SetScale(0.8);
}

void UpdateDay(clsCityHud& hud) {
  constexpr int kReturning = 1809;
  const bool isSevenDays = HasSevenDays();
  const SevenEdition& edition = SevenDay::Edition();
  Adorn(hud, "SevenBtnNode"_n, isSevenDays ? edition.FlashId : 0,
        isSevenDays ? edition.BtnStrIcon : Name());

  const auto show = [&](Name button, bool runs) { hud.Show(button, runs && hud.CanLead(button)); };
  const auto runs = [](int sort) { return schedule().IsCheckActivityStatusById(sort); };
  const bool isReturner = runs(Schedule::kReturn) && festivals().GetIsReturner();
  show("SevenBtn"_n, isSevenDays);
  show("fightingRankBtn"_n, schedule().IsCheckFightingRankOpen());
  hud.Show("FestivalNode"_n, runs(Schedule::kFestival));
  show("MergeServerBtn"_n, runs(Schedule::kMerged));
  show("RecurrenceActBtn"_n, isReturner);
  Adorn(hud, "RecurrenceActEffect"_n, isReturner ? kReturning : 0);
  hud.SortOpenInterfaceBtn();
  ShowDiscount(hud);
}

// ---- Rewards for logging in

void UpdateRewardStatus(const clsCityHud& hud) {
  constexpr int kFirstDays = 8;  // on which the button always shows
  const int days = std::max(UserMgr().Hero()->GetTotalLoginDays(), 1);
  const int rows = static_cast<int>(LoginDayRow::kTable.Size());
  const int day = std::min(days, rows);
  const LoginDayRow& row = LoginDayRow::kTable.At(day);
  const bool hasMore = !row.IsHideStr || !sevenDay().IsGetRewardByDay(day);
  hud.SetText("RewardLab"_n, row.Str);
  hud.Show("RewardLab"_n, hasMore);
  hud.Show("RewardBtnText"_n, !hasMore);  // in its place
  if (!IsFuncOpen("奖励") || days <= kFirstDays) return;
  int left = 0;
  for (int each = 1; each <= rows; ++each) left += !sevenDay().IsGetRewardByDay(each);
  hud.Show("RewardBtn"_n, left > 0);
}

// ---- The first recharge

double Seconds(Name key, double otherwise) {
  return CONST()["OTHER_CONST"_n][key].Number(otherwise);
}

// A bubble that comes and goes beside the button.
void ShowBubble(clsCityHud& hud, bool isShown) {
  constexpr int kAppears = 1763, kIdle = 1764, kVanishes = 1765;
  Node& bubble = hud.Comp("FirstIcon"_n);
  bubble.RemoveAllChild();
  if (welfare().GetFristRecharge()) return;
  const auto [flash, clip] =
      resMgr().CreateGuiFlash(isShown ? kAppears : kVanishes, [&bubble, isShown] {
        bubble.RemoveAllChild();
        if (isShown) overhead::AddLoopingFlash(&bubble, kIdle);
      });
  bubble.AddChild(flash);
  flash->Play(clip, false);
  const double wait = isShown ? Seconds("FIRST_CHARGE_BUBBLE_DISAPPEAR"_n, 1)
                              : Seconds("FIRST_CHARGE_BUBBLE_SHOW"_n, 100);
  hud.CreateTimer("FirstIcon"_n, wait, false, [&hud, isShown] { ShowBubble(hud, !isShown); });
}

void UpdateFiristStatus(clsCityHud& hud) {
  const bool isAhead = !welfare().GetFristRecharge();
  hud.Show("FirstBtn"_n, isAhead && hud.CanLead("FirstBtn"_n));
  if (!isAhead) hud.Show("FirstIcon"_n, false);
  hud.SortOpenInterfaceBtn();
}

}  // namespace

void AddEntrances(clsCityHud& hud) {
  hud.OnClick("SevenBtn"_n, [] {
    if (SevenDay::GetSevenCurDay()) return uiMgr().ShowSevenActivityView();
    MessageMgr().ShowMessage("活动已结束", clsMessageMgr::kToast);
  });
  ShowBubble(hud, true);
  hud.Follow({"c_first_recharge"_n}, [&hud] { UpdateFiristStatus(hud); });
  hud.Follow({"ChangeDayNum"_n, "UPDATE_FUNCOPEN"_n, "c_activity_control_list"_n,
              "c_act_palyer_return_base_msg"_n},
             [&hud] { UpdateDay(hud); });
  hud.Follow({"UPDATE_FUNCOPEN"_n, "c_total_login_info"_n, "c_total_login_get_reward"_n},
             [&hud] { UpdateRewardStatus(hud); });
  hud.Follow(*UserMgr().Hero(), {"TotalLoginDays"_n}, [&hud] { UpdateRewardStatus(hud); });
}
