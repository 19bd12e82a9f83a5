// The unattended stages: auto-battle plays them, and after a win it goes on by itself.

#include "feature/play/onHook.h"

#include <algorithm>
#include <cmath>

#include "base/client.h"
#include "base/messages.h"
#include "base/row/neededRows.h"
#include "base/row/rowReader.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/frame/balanceFrame.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/stage/stageRow.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/goals.h"
#include "feature/growth/lineUp.h"
#include "link/networkMgr.h"
#include "screen/view/uiMgr.h"

const RowTable<OnHookRow> OnHookRow::kTable("setting/onhook_cfg", "BuffInfo");
const NeededRows kNeededBonus{&OnHookRow::kTable};

void OnHookRow::Read(RowReader& in) { REQUIRED_FIELDS(in, RateInfo); }

void OnHookRow::Rate::Read(RowReader& in) { REQUIRED_FIELDS(in, AddDesc, Percent); }

const OnHookRow::Rate* OnHookRow::Find(int kind, int rate) {
  const OnHookRow* const row = kTable.Find(kind);
  const bool isThere = row && rate >= 1 && std::cmp_less_equal(rate, row->RateInfo.size());
  return isThere ? &row->RateInfo[rate - 1] : nullptr;
}

int OnHookRow::PercentFor(Kind what, int kind, int rate) {
  const Rate* const drawn = what == kind ? Find(kind, rate) : nullptr;
  return drawn ? drawn->Percent : 0;
}

std::vector<const StageRow*> OnHookStages() {
  std::vector<const StageRow*> stages;
  for (const StageRow& row : StageRow::kTable) {
    if (row.type == STAGE_ONHOOK_TYPE) stages.push_back(&row);
  }
  std::ranges::sort(stages, {}, &StageRow::id);
  return stages;
}

namespace {

Goal Redraw(const std::string& text, int type, bool isBest = false) {
  return {.text = text,
          .state = isBest ? Goal::kTaken : Goal::kReady,
          .claim = Claims("s_onhookstage_refresh", {type}, "c_onhookstage_refresh_result"),
          .action = type ? "提高" : "更换",
          .done = "已是最高",
          .price = {ItemRow::kDiamonds, OnHookRow::kPrice},
          .pays = type ? "提高今日加成" : "更换今日加成"};
}

Rewards FindsOf(const StageRow& stage) {
  Rewards finds;
  for (const StageDrop& drop : stage.StagePassDrop) {
    std::ranges::copy(GetRewardListByBonusId(drop.Rule.Key()), std::back_inserter(finds));
  }
  return finds;
}

// The hardest first, and behind them the one that opens next.
std::vector<Goal> ListDifficulties() {
  const OnHook::Told& told = onHook().Get();
  std::vector<Goal> goals;
  if (const OnHookRow::Rate* const bonus = OnHookRow::Find(told.BuffType, told.RateId)) {
    const bool isBest = bonus == &OnHookRow::kTable.At(told.BuffType).RateInfo.back();
    goals.push_back(Redraw("今日加成  " + bonus->AddDesc, 0));
    if (const int times = told.RefreshTimes) {
      goals.back().note = text::Format("今天已更换%d次", {times});
    }
    goals.push_back(Redraw(isBest ? "加成幅度" : "提高加成幅度", 1, isBest));
  }
  const std::vector<const StageRow*> stages = OnHookStages();
  for (int level = std::min<int>(told.Record + 2, stages.size()); level > 0; --level) {
    const StageRow& row = *stages[level - 1];
    const bool isOpen = level <= told.Record + 1;
    goals.push_back(
        {.text = text::Format("难度%d", {level}),
         .rewards = FindsOf(row),
         .state = !isOpen          ? Goal::kOpen
                  : told.Times > 0 ? Goal::kReady
                                   : Goal::kTaken,
         .claim = [level, id = row.id] { ChooseLineUp(id, "s_start_onhookstage", {level}); },
         .action = "出发",
         .done = "明天再来",
         .isQuiet = true,
         .note = isOpen ? text::Format("敌人%d级  今日剩%d次", {row.Level, told.Times})
                        : text::Format("通关难度%d后开放", {level - 1})});
  }
  return goals;
}

// What a try has brought. Who is there to tap goes home; otherwise the next one begins, as long as
// the server allows it.
class clsOnHookSettlement : public clsBalanceFrame {
  GAME_CLASS(clsOnHookSettlement, clsBalanceFrame)

 public:
  void OnCreate(const Args&) override {
    constexpr double kSeconds = 10;
    const StageRun& run = stage::InstMgr().run;
    clsBalanceFrame::OnCreate(run.end.IsWon(), stage::LeaveFrom::Stars);
    const StageRow* const row = stage::InstMgr().GetCurStageCfg();
    const OnHook::Told& told = onHook().Get();
    if (run.end.IsWon() != true || !row) return;
    const int more = OnHookRow::PercentFor(OnHookRow::kExp, told.BuffType, told.RateId);
    const double exp = row->RewardExp + std::round(row->RewardExp * more / 100);
    const bool goesOn = told.Times > 0;
    SetText(
        "DetailLab"_n,
        text::Format("%s#r%s#r%s#r%s",
                     {row->name, NamesOf({{ItemRow::kExp, exp}, {ItemRow::kMoney, run.MoneyWon}}),
                      NamesOf(RewardsOf(run.TrialItemData), 4),
                      goesOn ? text::Format("%d秒后再次出发", {kSeconds}) : "今日次数已用完"}));
    if (!goesOn) return;
    CreateTimer("Next"_n, kSeconds, false, [level = told.Diff] {
      const auto close = [] { uiMgr().Release("OnHookSettlementView"_n); };
      networkMgr().SendPto("s_start_onhookstage"_n, {"c_enter_place"_n}, {close}, {level});
    });
  }
};

}  // namespace

OnHook& onHook() { return Client::Current().Get<OnHook>(); }

OnHook::OnHook() {
  KEEP(c_onhookstage_times, told.Times);
  KEEP(c_onhookstage_refreshtimes, told.RefreshTimes);
  KEEP(c_onhookstage_record, told.Record);
  KEEP(c_start_onhookstage, told.Diff);
  clsForMaker& on = for_maker();
  on.Install("c_onhookstage_buff_tips", [this] {
    const OnHookRow::Rate* const bonus = OnHookRow::Find(told.BuffType, told.RateId);
    clsCombatScene* const battle = CurBattle();
    if (battle && bonus) battle->hud().counters.ShowBonus(bonus->AddDesc);
  });
  // Type 0 draws the kind of the bonus, any other its rate.
  on.Install("c_onhookstage_pay", [this](int Type) {
    const auto draw = [](std::size_t count) {
      return host().time.Random(1, static_cast<int>(count));
    };
    if (Type == 0) {
      told.BuffType = draw(OnHookRow::kTable.Size());
    } else {
      told.RateId = draw(OnHookRow::kTable.At(std::max(told.BuffType, 1)).RateInfo.size());
    }
  });
  on.Install("c_onhookstage_refresh_result", [this](int Type, int Arg) {
    if (Type == 0) told.BuffType = std::max(Arg, 0);
    if (Type == 1) told.RateId = std::max(Arg, 0);
  });
}

void AddOnHook(Client& client) {
  client.Add<OnHook>();
  RedDotMgr().Answer(1300, [] { return onHook().Get().Times > 0; });
  uiMgr().Offer<clsOnHookSettlement>("OnHookSettlementView");
  OfferGoals("OnHookView"_n, "致命领地",
             {"c_onhookstage_times", "c_onhookstage_record", "c_onhookstage_refresh_result"}, [] {
               return std::vector<GoalPage>{{"领地", ListDifficulties}};
             });
}
