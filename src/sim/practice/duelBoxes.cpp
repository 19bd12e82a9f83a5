// The battlefield's boxes, for so many duels of a day and of a week.

#include "combat/battle/stage/stageRow.h"
#include "feature/battlefieldRow.h"
#include "sim/practice/mail.h"
#include "sim/practice/rewards.h"
#include "sim/practiceServer.h"

namespace {

struct Duels {
  LASTS(Duels, periods)

  struct Period {
    LASTS(Period, number, fought, taken)
    int number = 0, fought = 0, taken = 0;  // boxes, as bits
  };
  std::map<int, Period> periods;  // the present day and week, by mode; below 0 the one before
};

bool IsFull(const Duels::Period& period, const std::vector<DuelBoxes::Box>& boxes, int place) {
  return period.fought >= boxes.at(place - 1).duels && (period.taken >> (place - 1) & 1) == 0;
}

// Those that nobody has emptied in time come by mail.
void SendFullBoxes(Account& me, Duels::Period& period, int mode) {
  const std::vector<DuelBoxes::Box>& boxes = DuelBoxes::kTable->Of(mode);
  Rewards owed;
  for (int place = 1; std::cmp_less_equal(place, boxes.size()); ++place) {
    if (!IsFull(period, boxes, place)) continue;
    period.taken |= 1 << (place - 1);
    for (const Reward& held : GetRewardListByBonusId(boxes[place - 1].rule)) owed.push_back(held);
  }
  SendRewards(me, "DAY_REWARD"_n, "决斗场", owed);
}

Duels::Period& PeriodOf(Account& me, int mode) {
  const int number = mode == DuelBoxes::kDay ? PracticeServer::Today() : PracticeServer::ThisWeek();
  std::map<int, Duels::Period>& periods = me.State<Duels>().periods;
  Duels::Period& period = periods[mode];
  if (period.number == number) return period;
  SendFullBoxes(me, period, mode);
  TurnTo(number, &Duels::Period::number, period, periods[-mode]);
  return period;
}

bool MayTake(Account& me, int mode, int place) {
  return IsFull(PeriodOf(me, mode), DuelBoxes::kTable->Of(mode), place);
}

void s_battlefield_check_reward(Account& me, int RewardMode) {
  if (RewardMode != DuelBoxes::kDay && RewardMode != DuelBoxes::kWeek) return me.Refuse();
  const Duels::Period& period = PeriodOf(me, RewardMode);
  me.Send("c_battlefield_reward"_n, {RewardMode, period.fought, period.taken});
}

void TellBoxes(Account& me) {
  for (const auto& [mode, flag] :
       {std::pair(+DuelBoxes::kDay, "c_battlefield_is_has_day_reward"_n),
        std::pair(+DuelBoxes::kWeek, "c_battlefield_is_has_week_reward"_n)}) {
    int waiting = 0;
    for (int place = 1; std::cmp_less_equal(place, DuelBoxes::kTable->Of(mode).size()); ++place) {
      waiting += MayTake(me, mode, place);
    }
    me.Send(flag, {waiting > 0 ? 1 : 0});
    s_battlefield_check_reward(me, mode);
  }
}

void s_battlefield_take_reward(Account& me, int RewardMode, int Place) {
  constexpr int kNotYet = 1303;  // of feedback_cfg
  const std::vector<DuelBoxes::Box>& boxes = DuelBoxes::kTable->Of(RewardMode);
  const bool isMode = RewardMode == DuelBoxes::kDay || RewardMode == DuelBoxes::kWeek;
  if (!isMode || Place < 1 || std::cmp_greater(Place, boxes.size())) return me.Refuse();
  if (!MayTake(me, RewardMode, Place)) return me.Refuse(kNotYet);
  PeriodOf(me, RewardMode).taken |= 1 << (Place - 1);
  const Rewards held = GetRewardListByBonusId(boxes[Place - 1].rule);
  GiveWon(me, held);
  ShowRewards(me, held);
  TellBoxes(me);
}

void CountDuel(Account& me, const DuelOver& duel) {
  if (duel.stage.type != STAGE_SYNC_ARENA_TYPE) return;
  for (const int mode : {DuelBoxes::kDay, DuelBoxes::kWeek}) ++PeriodOf(me, mode).fought;
  TellBoxes(me);
}

}  // namespace

void AnswerDuelBoxes(PracticeServer& server) {
  ANSWER(s_battlefield_check_reward);
  ANSWER(s_battlefield_take_reward);
  server.On(CountDuel);
  server.Tells(TellBoxes);
}
