#include "sim/practice/stageLines.h"

#include <algorithm>

#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageRow.h"
#include "sim/practice/boughtTries.h"
#include "sim/practice/play/nest.h"
#include "sim/practice/rewards.h"
#include "sim/practice/stages.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

const StageRow* FirstIn(int line) {
  for (const StageRow& row : StageRow::kTable) {
    if (row.LineId() == line) return &row;
  }
  return nullptr;
}

template <class Count>
Count CountIn(const std::map<int, Count>& counts, int line) {
  const auto found = counts.find(line);
  return found == counts.end() ? Count() : found->second;
}

struct TriesOfToday {
  // Further ones lie in two maps, which earlier versions read, too.
  static constexpr std::string_view kKeptAs = "TriesOfToday";
  void Read(RowReader& in) {
    std::map<int, int> bought, kept, spent;  // the last only in accounts of those versions
    FIELDS(in, day, taken, bought, kept, resets, spent);
    in.IgnoreRest();
    for (const auto& [line, count] : bought) further[line].bought = count;
    for (const auto& [line, count] : kept) further[line].kept = count;
    for (const auto& [line, count] : spent) further[line].kept -= count;
  }
  void Write(RowWriter& out) const {
    std::map<int, int> bought, kept;
    for (const auto& [line, tries] : further) {
      bought[line] = tries.bought;
      kept[line] = tries.kept;
    }
    WRITE_FIELDS(out, day, taken, bought, kept, resets);
  }

  int LeftFor(const StageRow& row) const {
    const StageLineRow* const line = row.Line();
    const bool areShared = line && line->Times;
    int left = areShared ? line->Times + CountIn(further, row.LineId()).Further() : row.DayTimes;
    for (const auto& [id, times] : taken) {
      const StageRow* const other = StageRow::kTable.Find(id);
      if (id == row.id || (areShared && other && other->LineId() == row.LineId())) left -= times;
    }
    return std::max(left, 0);
  }
  void TakeOver(TriesOfToday& last) {
    for (auto& [line, tries] : last.further) {
      const StageRow* const first = FirstIn(line);
      if (first) further[line].TakeOver(tries, last.LeftFor(*first));
    }
  }

  // What was bought until then has been used, and is none that the next day could keep.
  void Reset(const StageRow& row) {
    ++resets[row.ResetId()];
    if (!row.Line()->Times) {
      taken.erase(row.id);
      return;
    }
    further[row.LineId()].UseUp();
    std::erase_if(taken, [&row](const auto& entry) {
      const StageRow* const other = StageRow::kTable.Find(entry.first);
      return other && other->LineId() == row.LineId();
    });
  }

  int day = 0;
  std::map<int, int> taken;            // by stage
  std::map<int, BoughtTries> further;  // by line
  std::map<int, int> resets;           // by line, or by stage if each has its own tries
};

int ResetsOf(Account& me, const StageRow& row) {
  return CountIn(OfToday<TriesOfToday>(me).resets, row.ResetId());
}

int BoughtIn(Account& me, int line) {
  return CountIn(OfToday<TriesOfToday>(me).further, line).bought;
}

// What is still to be done for it; empty if it is open. Who has won one keeps it, also if a later
// version puts another before it.
std::string BarrierTo(Account& me, const StageRow& row) {
  const StageLineRow* const line = row.Line();
  if (!line) return {};
  std::string barrier = BarrierToFeature(me, line->Feature.Int());
  if (!barrier.empty()) return barrier;
  const StageRow* const before = row.Before();
  const bool isOpen =
      !before || BestOf(me, before->id) || BestOf(me, row.id) || WasAlwaysOpen(me, row);
  return isOpen ? "" : "先通关“" + before->name + "”";
}

// ---- What its client knows

void TellRuins(Account& me) {
  const StageRow* const first = FirstIn(STAGE_STORY_EXPEND_TYPE);
  if (!first) return;
  me.Send("c_stage_info"_n, {Table::List({Table{{"Type", +first->type},
                                                {"Times", TriesLeft(me, *first)},
                                                {"ResetTimes", ResetsOf(me, *first)},
                                                {"BuyTimes", BoughtIn(me, first->LineId())}}})});
}

void TellTrials(Account& me) {
  Table ids, statuses, stars, firstRewards, trials;
  for (const StageRow& row : StageRow::kTable) {
    if (row.type != STAGE_TRIAL_TYPE || !row.Line() || !IsOpen(me, row)) continue;
    const int best = BestOf(me, row.id);
    ids.Push(row.id);
    statuses.Push(+(best ? clsStageRecords::STATUS_CLEAR : clsStageRecords::STATUS_ALLOW));
    stars.Push(best);
    firstRewards.Push(Taken(me, kFirstWin).contains(row.id) ? 1 : 0);
    if (row.Before()) continue;
    trials.Push(Table{{"TrialId", row.ChapterID},
                      {"Times", TriesLeft(me, row)},
                      {"BuyTimes", BoughtIn(me, row.LineId())}});
  }
  me.Send("c_trialstage_list"_n, {ids, statuses, stars, firstRewards, trials});
}

void s_chapterstage_list(Account& me) { TellStages(me); }

// ---- One more win in a line, for diamonds

bool BuyTry(Account& me, const StageRow& first) {
  constexpr int kNoneForSale = 1302;  // in feedback_cfg
  const auto price =
      first.Line()->PriceOf(BoughtIn(me, first.LineId()), me.role["VipLevel"_n].Int());
  if (!price) return me.Refuse(kNoneForSale), false;
  if (!me.Pay(ItemRow::kDiamonds, *price)) return false;
  ++OfToday<TriesOfToday>(me).further[first.LineId()].bought;
  TellStages(me);
  return true;
}

void s_buy_hero_story_times(Account& me) {
  const StageRow* const first = FirstIn(STAGE_STORY_EXPEND_TYPE);
  if (!first || !IsOpen(me, *first)) return me.Refuse();
  if (!BuyTry(me, *first)) return;
  me.Send("c_buy_hero_story_times"_n, {1, BoughtIn(me, first->LineId()), TriesLeft(me, *first)});
}

void s_trialstage_buy(Account& me, int TrialId) {
  const StageRow* const first = FirstIn(TrialId);
  if (!first || first->type != STAGE_TRIAL_TYPE || !IsOpen(me, *first)) return me.Refuse();
  if (BuyTry(me, *first)) me.Send("c_trialstage_buy"_n, {TrialId, BoughtIn(me, TrialId)});
}

// ---- All of a day's wins again

bool ResetTries(Account& me, const StageRow& row) {
  constexpr int kNoneForSale = 1302;  // in feedback_cfg
  const auto price = row.Line()->PriceOfReset(ResetsOf(me, row));
  if (TriesLeft(me, row) > 0) return me.Refuse(), false;
  if (!price) return me.Refuse(kNoneForSale), false;
  if (!me.Pay(ItemRow::kDiamonds, *price)) return false;
  OfToday<TriesOfToday>(me).Reset(row);
  return true;
}

// The list comes behind each answer, by which its client counts for itself.
void s_chapterstage_reset(Account& me, int StageId) {
  const StageRow* const row = StageRow::kTable.Find(StageId);
  if (!row || !row->Line() || row->Line()->Times || !IsOpen(me, *row)) return me.Refuse();
  if (!ResetTries(me, *row)) return;
  me.Send("c_chapterstage_reset"_n, {StageId, 1});
  TellStages(me);
}

void s_hero_story_reset(Account& me) {
  const StageRow* const first = FirstIn(STAGE_STORY_EXPEND_TYPE);
  if (!first || !IsOpen(me, *first)) return me.Refuse();
  if (!ResetTries(me, *first)) return;
  me.Send("c_hero_story_reset"_n, {1});
  TellStages(me);
}

}  // namespace

bool IsOpen(Account& me, const StageRow& row) { return BarrierTo(me, row).empty(); }

void TellStages(Account& me) {
  Table ids, statuses, scores, leftTimes, resetTimes;
  for (const StageRow& row : StageRow::kTable) {
    if (!row.ChapterID || !IsOpen(me, row)) continue;
    const int stars = BestOf(me, row.id);
    ids.Push(row.id);
    statuses.Push(+(stars ? clsStageRecords::STATUS_CLEAR : clsStageRecords::STATUS_ALLOW));
    scores.Push(stars);
    leftTimes.Push(TriesLeft(me, row));
    resetTimes.Push(ResetsOf(me, row));
  }
  TellRuins(me);
  TellTrials(me);
  me.Send("c_chapterstage_list"_n, {ids, statuses, scores, leftTimes, resetTimes});
}

int TriesLeft(Account& me, const StageRow& row) {
  return row.type == STAGE_MONSTERNEST_TYPE ? NestVisitsOf(me)
                                            : OfToday<TriesOfToday>(me).LeftFor(row);
}

int TriesTaken(Account& me, const StageRow& row) {
  const bool areFew = row.Line() && row.Line()->Times;
  return areFew ? CountIn(OfToday<TriesOfToday>(me).taken, row.id) : 0;
}

void TakeTries(Account& me, const StageRow& row, int times) {
  OfToday<TriesOfToday>(me).taken[row.id] += times;
}

int LackFor(Account& me, const StageRow& row) {
  constexpr int kTooTired = 912, kNoTriesLeft = 915;
  if (!row.DayTimes && row.type != STAGE_MONSTERNEST_TYPE) return 0;
  if (TriesLeft(me, row) == 0) return kNoTriesLeft;
  return me.Get("Strength"_n) < row.EnterStrength ? kTooTired : 0;
}

bool MayEnter(Account& me, const StageRow& row) {
  if (const std::string barrier = BarrierTo(me, row); !barrier.empty()) {
    return me.Refuse(barrier), false;
  }
  const int lack = LackFor(me, row);
  if (lack) me.Refuse(lack);
  return !lack;
}

void AnswerStageLines(PracticeServer& server) {
  ANSWER(s_chapterstage_list);
  ANSWER(s_buy_hero_story_times);
  ANSWER(s_trialstage_buy);
  ANSWER(s_chapterstage_reset);
  ANSWER(s_hero_story_reset);
  server.Tells(TellStages);
  server.On<FeatureOpened>([](Account& me, const FeatureOpened&) { TellStages(me); });
}
