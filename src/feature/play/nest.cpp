#include "feature/play/nest.h"

#include <algorithm>
#include <cmath>

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/extension/notification.h"
#include "base/messages.h"
#include "base/setting.h"
#include "base/timeMgr.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/battle/stageFrames.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/goals.h"
#include "feature/growth/lineUp.h"
#include "feature/item/itemIcon.h"
#include "host/gui/buttons.h"
#include "link/networkMgr.h"
#include "record/userMgr.h"
#include "screen/render/audio.h"
#include "screen/view/uiMgr.h"

namespace {

double UntilFull() { return std::max(nest().Get().FullAt.value_or(0) - TimeMgr().GetTime(), 0.0); }

void ShowVisits(clsCompBaseUI& view) {
  const double untilNext = std::fmod(UntilFull(), NestVisitPeriod());
  const int left = NestVisits(UntilFull());
  const int price = nest().Get().FreshNeedGlod;
  view.FillTexts(Table{{"Left", left},
                       {"Most", MostNestVisits()},
                       {"More", kBoughtNestVisits},
                       {"Price", price},
                       {"Swept", nest().Get().FastSweepTime}});
  view.Show("BuyBtn"_n, price > 0 && left + kBoughtNestVisits <= MostNestVisits());
  for (const auto& card : view.Rows("List"_n)) {
    for (const Name button : {"StartBtn"_n, "SweepBtn"_n}) {
      card->Comp<Button>(button).SetEnabled(left > 0);
    }
  }
  view.SetText("NextLab"_n, UntilFull() == 0
                                ? ""
                                : text::Format("%d分钟后恢复一次", {std::ceil(untilNext / 60)}));
}

// The best that each of its rules can give the hero.
void ShowFinds(const clsCompBaseUI& card, const StageRow& stage) {
  constexpr double kApart = 84, kScale = 0.75;
  std::vector<StageDrop> drops = stage.StagePassDrop;
  std::erase_if(drops, [level = UserMgr().Hero()->GetLevel()](const StageDrop& drop) {
    return drop.Level > level;
  });
  double x = -kApart * (static_cast<double>(drops.size()) - 1) / 2;
  for (const StageDrop& drop : drops) {
    const auto qualityOf = [](const RewardRule::Entry& entry) { return entry.GetItem()->Quality; };
    const RewardRule::Entry& best = *std::ranges::max_element(drop.Rule->entries, {}, qualityOf);
    clsItemIcon icon(&card.Comp("Finds"_n), {best.GetItem().Int(), 1});
    icon.Root()->SetPosition(x, 0);
    icon.Root()->SetScale(kScale);
    icon.ShowIcon();
    icon.CreateHoverTips();
    x += kApart;
  }
}

void ShowLord(clsCompBaseUI& view) {
  const Nest::Told& told = nest().Get();
  const bool isThere = told.BossTime > TimeMgr().GetTime();
  const int left = kWinsToNestLord - told.Ref.value_or(0) % kWinsToNestLord;
  view.Show("LordBtn"_n, isThere);
  view.SetText("LordLab"_n, !told.Ref ? ""
                            : isThere ? "石心之主现身，剩余" + WaitUntil(told.BossTime)
                                      : text::Format("再胜%d次，石心之主现身", {left}));
}

void MeetLord() {
  const StageRow* const stage =
      NestLordStage([](int StageId) { return StageRecords().StarsOf(StageId) > 0; });
  if (stage) ChooseLineUp(stage->id, "s_start_neststage");
}

void ListStrengths(clsCompBaseUI& view) {
  std::vector<const StageRow*> stages;
  Table records;
  for (const StageRow& row : StageRow::kTable) {
    if (row.type != STAGE_MONSTERNEST_TYPE) continue;
    stages.push_back(&row);
    records.Push(Table{{"Name", row.name}, {"Level", row.Level}, {"Sweep", row.ThreeStar}});
  }
  view.FillList("List"_n, "nest/row", records);
  for (std::size_t i = 0; i < stages.size(); ++i) {
    const clsCompBaseUI& card = *view.Rows("List"_n)[i];
    ShowFinds(card, *stages[i]);
    const int id = stages[i]->id;
    card.OnClick("StartBtn"_n, [id] { UserMgr().DispatchEvent("StartStage"_n, {id}); });
    card.OnClick("SweepBtn"_n, [id] { UserMgr().DispatchEvent("SweepStage"_n, {id}); });
    card.Show("SweepBtn"_n, StageRecords().CanSweep(id));
    card.Show("SweepLab"_n, !StageRecords().CanSweep(id));
  }
}

}  // namespace

const StageRow* NestLordStage(const Closure<bool(int StageId)>& hasWon) {
  constexpr int kBehind = 100;  // the stage of that strength without him
  const StageRow* hardest = nullptr;
  for (const StageRow& row : StageRow::kTable) {
    if (row.type == STAGE_BONUS_TYPE && hasWon(row.id - kBehind)) hardest = &row;
  }
  return hardest;
}

int MostNestVisits() { return CONST()["NEST_CONST"_n]["NEST_MAX_STR"_n].Int(); }

double NestVisitPeriod() { return CONST()["NEST_CONST"_n]["REGAIN_MINUTE"_n].Number() * 60; }

int NestVisits(double untilFull) {
  constexpr double kHaste = 0.01;  // so that a clock which is a little behind costs nobody a visit
  const double missing = std::ceil(untilFull / NestVisitPeriod() - kHaste);
  return MostNestVisits() - static_cast<int>(std::clamp(missing, 0.0, 1.0 * MostNestVisits()));
}

Nest& nest() { return Client::Current().Get<Nest>(); }

Nest::Nest() {
  clsForMaker& on = for_maker();
  on.Install("c_nest_info", [this](int Id, int Star, double Prob) {
    told.Id = Id;
    told.Star = Star;
    told.Prob = Prob;
    told.GoldSweep = false;
    networkMgr().SendPto("s_nest_strength"_n, {"c_nest_strength"_n});
  });
  on.Install("c_nest_refresh", [this](int times, double BossTime) {
    constexpr int kRefreshSound = 2147;
    if (told.Ref) audio().PlayUISound(kRefreshSound);
    told.Ref = times;
    told.BossTime = BossTime;
  });
  on.Install("c_nest_strength",
             [this](int /*Str*/, double Gap) { told.FullAt = TimeMgr().GetTime() + Gap; });
  on.Install("c_nest_reward", [this](int Type, const Value& Reward) {
    told.Reward = Reward.AsTable();
    if (Type == 1) told.GoldSweep = true;
    clsCombatScene* const battle = CurBattle();
    if (battle && stage::Type() == STAGE_MONSTERNEST_TYPE)
      battle->frames().ShowNestReward(RewardsOf(Reward));
  });
  on.Install("c_nest_killboss_reward", [this](int KillDeadBossNum, const Value& ReWardList) {
    told.KillDeadBossNum = KillDeadBossNum;
    told.ReWardList = ReWardList.AsTable();
    EventMgr().DispatchEvent("NEST_UPDATE"_n);
  });
  KEEP(c_nest_refreshfastsweeptime, told.FastSweepTime);
  KEEP(c_nest_return_refresh_time, told.FreshType, told.FreshTime, told.FreshNeedGlod);
}

// The rune sanctuary: a fight in several strengths, for the runes that its guardian leaves behind.
void AddNest(Client& client) {
  client.Add<Nest>();
  RedDotMgr().Answer(110, [] { return nest().Get().FullAt && UntilFull() == 0; });
  Client::Current().Get<NotifyTimes>().GetNestRemindTime = UntilFull;
  uiMgr().Offer("NestView"_n, "nest/view", [](clsCompBaseUI& view, const Args&) {
    view.Follow({"c_chapterstage_list"_n}, [&view] { ListStrengths(view); });
    const auto showAll = [&view] {
      ShowVisits(view);
      ShowLord(view);
    };
    view.Follow({"c_nest_strength"_n, "c_nest_refresh"_n, "c_nest_return_refresh_time"_n,
                 "c_nest_refreshfastsweeptime"_n},
                showAll);
    view.CreateTimer("Clock"_n, 1, true, showAll);
    view.OnClick("LordBtn"_n, MeetLord);
    view.OnClick("BuyBtn"_n,
                 Claims("s_nest_return_refresh_time", {}, "c_nest_return_refresh_time"));
  });
}
