// The unattended stages, whose wins bring more by a bonus that is drawn for the day.

#include "feature/play/onHook.h"

#include <algorithm>
#include <cmath>

#include "combat/battle/stage/stageRow.h"
#include "sim/practice/rewards.h"
#include "sim/practice/stageLines.h"
#include "sim/practice/stages.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

constexpr int kKind = 0, kRate = 1;  // of a redraw

struct OnHookBonus {
  LASTS(OnHookBonus, day, redraws, kind, rate)

  int day = 0, redraws = 0;
  int kind = 0, rate = 0;  // 0 = nobody has paid for another than the day's
};

// By the number of the day, so it is the same for all.
OnHookBonus& OnHookBonusOf(Account& me) {
  OnHookBonus& bonus = OfToday<OnHookBonus>(me);
  const int kinds = static_cast<int>(OnHookRow::kTable.Size());
  if (!OnHookRow::Find(bonus.kind, 1)) bonus.kind = 1 + bonus.day % kinds;
  const int rates = static_cast<int>(OnHookRow::kTable.At(bonus.kind).RateInfo.size());
  if (!OnHookRow::Find(bonus.kind, bonus.rate)) bonus.rate = 1 + bonus.day / kinds % rates;
  return bonus;
}

void TellOnHookBonus(Account& me) {
  const OnHookBonus& bonus = OnHookBonusOf(me);
  me.Send("c_onhookstage_refreshtimes"_n, {bonus.redraws});
  me.Send("c_onhookstage_refresh_result"_n, {kKind, bonus.kind});
  me.Send("c_onhookstage_refresh_result"_n, {kRate, bonus.rate});
}

void TellOnHook(Account& me) {
  const std::vector<const StageRow*> stages = OnHookStages();
  if (stages.empty()) return;
  const auto isWon = [&me](const StageRow* stage) { return BestOf(me, stage->id) > 0; };
  me.Send("c_onhookstage_record"_n, {std::ranges::count_if(stages, isWon)});
  me.Send("c_onhookstage_times"_n, {TriesLeft(me, *stages.front())});
  TellOnHookBonus(me);
}

// Another kind, or a higher rate: nobody pays for less than he has.
void s_onhookstage_refresh(Account& me, int Type) {
  if (IsClosed(me, "致命领地")) return;
  OnHookBonus& bonus = OnHookBonusOf(me);
  const int kinds = static_cast<int>(OnHookRow::kTable.Size());
  const int rates = static_cast<int>(OnHookRow::kTable.At(bonus.kind).RateInfo.size());
  const bool hasOther = Type == kKind ? kinds > 1 : Type == kRate && bonus.rate < rates;
  if (!hasOther) return me.Refuse();
  if (!me.Pay(ItemRow::kDiamonds, OnHookRow::kPrice)) return;
  ++bonus.redraws;
  if (Type == kRate) {
    bonus.rate = host().time.Random(bonus.rate + 1, rates);
  } else {
    bonus.kind = 1 + (bonus.kind - 1 + host().time.Random(1, kinds - 1)) % kinds;
  }
  me.Send("c_onhookstage_pay"_n, {Type});
  TellOnHookBonus(me);
}

// From the city, or from the try that it has just won. Auto-battle begins by itself.
void s_start_onhookstage(Account& me, int Diff) {
  const std::vector<const StageRow*> stages = OnHookStages();
  const bool hasWon = me.run && me.run->isOver && me.run->stage->type == STAGE_ONHOOK_TYPE;
  const bool isThere = Diff >= 1 && std::cmp_less_equal(Diff, stages.size());
  if (!isThere || !(me.IsInCity() || hasWon)) return me.Refuse();
  if (!MayEnter(me, *stages[Diff - 1])) return;
  me.server.TellMissed(me);
  me.Send("c_start_onhookstage"_n, {Diff});
  EnterStage(me, *stages[Diff - 1]);
  me.Send("c_onhookstage_buff_tips"_n);
  me.Send("c_start_auto_fight"_n, {1});
  me.Send("c_open_ui"_n, {"OnHookView"});
}

// What the bonus adds to what the stage has paid already.
void PayOnHookBonus(Account& me, const StageWon& won) {
  if (won.stage.type != STAGE_ONHOOK_TYPE) return;
  me.Send("c_close_ui"_n, {"OnHookView"});
  const OnHookBonus& bonus = OnHookBonusOf(me);
  const auto more = [&bonus](OnHookRow::Kind what, double amount) {
    return amount * OnHookRow::PercentFor(what, bonus.kind, bonus.rate) / 100;
  };
  me.AddExp(std::round(more(OnHookRow::kExp, won.stage.RewardExp)));
  me.Add("Money"_n, std::round(more(OnHookRow::kMoney, won.stage.RewardMoney)));
  Rewards finds;
  for (Reward& find : me.run->drops) {
    // Of a single thing the rate is the chance of another.
    const double chance = host().time.Random(0, 99) / 100.0;
    const double count = std::floor(more(OnHookRow::kDrops, find.Amount) + chance);
    if (count == 0) continue;
    finds.emplace_back(find.item.Int(), count);
    find.Amount += count;
  }
  GiveWon(me, finds);
  TellOnHook(me);
}

}  // namespace

void AnswerOnHook(PracticeServer& server) {
  ANSWER(s_onhookstage_refresh);
  ANSWER(s_start_onhookstage);
  server.On(PayOnHookBonus);
  server.Tells(TellOnHook);
}
