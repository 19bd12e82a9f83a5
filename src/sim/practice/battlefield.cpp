// The battlefield's season and its champions. Nobody is matched for a duel.

#include <ctime>
#include <iomanip>
#include <sstream>

#include "combat/battle/stage/stageRow.h"
#include "feature/battlefieldRow.h"
#include "sim/practice/rewards.h"
#include "sim/practiceServer.h"

namespace {

constexpr const char* kTimeForm = "%Y-%m-%d %H:%M:%S";

// Its number, or 0. The times of the table sort as texts.
int RunningSeason(const Value& seasons) {
  const std::tm now = host().time.Local(host().time.Wall());
  std::ostringstream text;
  text << std::put_time(&now, kTimeForm);
  for (const auto& [number, season] : seasons) {
    const bool hasBegun = season["StartTime"_n].Text() <= text.str();
    if (hasBegun && text.str() <= season["EndTime"_n].Text()) return number.Int();
  }
  return 0;
}

double SecondsUntil(const Value& time) {
  std::tm parsed{};
  std::istringstream(time.ToText()) >> std::get_time(&parsed, kTimeForm);
  return static_cast<double>(host().time.FromLocal(parsed)) - PracticeServer::Now();
}

void s_battlefield_open(Caller& me) {
  const Value cfg = ALLSETTING("BATTLEFIELD_CFG"_n);
  const Value& usual = cfg["ConstCfg"_n];
  const Value& seasons = cfg["FightGameCfg"_n];
  const int season = RunningSeason(seasons);
  const double left = season ? SecondsUntil(seasons[season]["EndTime"_n]) : 0;
  me.Send("c_battlefield_open"_n, {0, usual["DefaultRanking"_n], usual["MinScore"_n], 0, 0, season,
                                   left, 0, usual["DefaultMercenaryList"_n]});
}

// Those who stand about in the city have fought in the seasons before.
void s_battlefield_hallinfo(Caller& me, int StGameId) {
  constexpr int kBestScore = 1500, kApart = 60;
  Table champions;
  for (const auto& [place, visitor] : PracticeServer::Cfg()["Visitors"_n]) {
    champions.Push(Table{{"Name", visitor["Name"_n]},
                         {"Rank", place},
                         {"Score", kBestScore - kApart * place.Int()}});
  }
  me.Send("c_battlefield_hallinfo"_n, {StGameId, champions});
}

void s_battlefield_stmatch(Caller& me) { me.Refuse("现在没有人在等对手，过些时候再来吧"); }

// ---- Boxes for so many duels

struct Duels {
  LASTS(Duels, periods)

  struct Period {
    LASTS(Period, number, fought, taken)
    int number = 0, fought = 0, taken = 0;  // boxes, as bits
  };
  std::map<int, Period> periods;  // the present day and week, by mode; below 0 the one before
};

Duels::Period& PeriodOf(Caller& me, int mode) {
  const int number = mode == DuelBoxes::kDay ? PracticeServer::Today() : PracticeServer::ThisWeek();
  std::map<int, Duels::Period>& periods = me.State<Duels>().periods;
  Duels::Period& period = periods[mode];
  if (period.number == number) return period;
  std::swap(period, periods[-mode]);  // a clock that was wrong for an evening leads back
  if (period.number != number) period = {number};
  return period;
}

bool MayTake(Caller& me, int mode, int place) {
  const Duels::Period& period = PeriodOf(me, mode);
  const DuelBoxes::Box& box = DuelBoxes::kTable->Of(mode).at(place - 1);
  return period.fought >= box.duels && (period.taken >> (place - 1) & 1) == 0;
}

void TellBoxes(Caller& me) {
  for (const auto& [mode, flag] :
       {std::pair(+DuelBoxes::kDay, "c_battlefield_is_has_day_reward"_n),
        std::pair(+DuelBoxes::kWeek, "c_battlefield_is_has_week_reward"_n)}) {
    int waiting = 0;
    for (int place = 1; std::cmp_less_equal(place, DuelBoxes::kTable->Of(mode).size()); ++place) {
      waiting += MayTake(me, mode, place);
    }
    me.Send(flag, {waiting > 0 ? 1 : 0});
  }
}

void s_battlefield_check_reward(Caller& me, int RewardMode) {
  if (RewardMode != DuelBoxes::kDay && RewardMode != DuelBoxes::kWeek) return me.Refuse();
  const Duels::Period& period = PeriodOf(me, RewardMode);
  me.Send("c_battlefield_reward"_n, {RewardMode, period.fought, period.taken});
}

void s_battlefield_take_reward(Caller& me, int RewardMode, int Place) {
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
  s_battlefield_check_reward(me, RewardMode);
}

void CountDuel(Caller& me, const DuelOver& duel) {
  if (duel.stage.type != STAGE_SYNC_ARENA_TYPE) return;
  for (const int mode : {DuelBoxes::kDay, DuelBoxes::kWeek}) ++PeriodOf(me, mode).fought;
  TellBoxes(me);
}

}  // namespace

void AnswerBattlefield(PracticeServer& server) {
  ANSWER(s_battlefield_open);
  ANSWER(s_battlefield_hallinfo);
  ANSWER(s_battlefield_stmatch);
  ANSWER(s_battlefield_check_reward);
  ANSWER(s_battlefield_take_reward);
  server.On(CountDuel);
  server.OnLogin(TellBoxes);
}
