// Four cards after a trial: one comes with the win, and another one is for sale.

#include "sim/practice/play/trialCards.h"

#include "combat/battle/stage/stageRow.h"
#include "sim/practice/rewards.h"
#include "sim/practice/stages.h"
#include "sim/practiceServer.h"

namespace {

struct TrialCards {
  LASTS(TrialCards, begin, order, won, sold)

  double begin = 0;        // of the run that they belong to
  std::vector<int> order;  // which of the rule's entries lies in each place
  int won = 0, sold = 0;   // places, from 1 on
};

// None if the present run has brought none.
TrialCards* CardsOf(Account& me) {
  TrialCards& cards = me.State<TrialCards>();
  const bool areThere = me.run && cards.begin == me.run->begin && !cards.order.empty();
  return areThere ? &cards : nullptr;
}

Rewards ListCards(const StageRow& stage, const TrialCards& cards) {
  const Rewards all = GetRewardListByBonusId(stage.Cards());
  Rewards list;
  for (const int entry : cards.order) list.push_back(all.at(entry));
  return list;
}

void DealCards(Account& me, const StageWon& won) {
  if (!me.run || !won.stage.Cards()) return;
  TrialCards& cards = me.State<TrialCards>() = {.begin = me.run->begin};
  constexpr int kCards = StageCards::kCount;
  for (int i = 0; i < kCards; ++i) {
    cards.order.insert(cards.order.begin() + host().time.Random(0, i), i);
  }
  cards.won = host().time.Random(1, kCards);
  me.Give(ListCards(won.stage, cards)[cards.won - 1]);
}

// It may be asked again, if the answer was lost, and takes the price once.
void s_trial_diamond_card(Account& me, int StageId, int Pos) {
  TrialCards* const cards = CardsOf(me);
  const bool isThere = Pos >= 1 && std::cmp_less_equal(Pos, StageCards::kCount);
  if (!cards || me.run->stage->id != StageId || !isThere || Pos == cards->won) return me.Refuse();
  if (cards->sold && cards->sold != Pos) return me.Refuse(kSoldOut);
  if (!cards->sold) {
    if (!me.Pay(ItemRow::kDiamonds, StageCards::kPrice)) return;
    cards->sold = Pos;
    me.Give(ListCards(*me.run->stage, *cards)[Pos - 1]);
  }
  me.Send("c_trial_diamond_card"_n, {1, StageId, Pos});
}

}  // namespace

void TellTrialCards(Account& me) {
  const TrialCards* const cards = CardsOf(me);
  if (!cards) return;
  Table list;
  for (const Reward& card : ListCards(*me.run->stage, *cards)) {
    list.Push(
        Table{{"idx", list.Count() + 1}, {"ItemId", card.item.Int()}, {"Count", card.Amount}});
  }
  me.Send("c_drop_stage"_n, {Table{{"Card", list}}});
  me.Send("c_drop_card_pos"_n, {cards->won});
}

void AnswerTrialCards(PracticeServer& server) {
  ANSWER(s_trial_diamond_card);
  server.On(DealCards);
}
