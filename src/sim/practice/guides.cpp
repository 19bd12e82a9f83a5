// How often each guide of the tutorial is done. A role that is `Guided` has them all behind it.

#include "feature/guide/guideRow.h"
#include "sim/practice/rewards.h"
#include "sim/practiceServer.h"

namespace {

struct Guides {
  LASTS(Guides, counts)

  explicit Guides(const Caller& me) {
    if (!me.role["Guided"_n]) return;
    for (const GuideRow& guide : GuideRow::kTable) counts[guide.id] = guide.Count;
  }
  std::map<int, int> counts;
};

void TellGuides(Caller& me) {
  Table ids, counts;
  for (const auto& [id, count] : me.State<Guides>().counts) {
    ids.Push(id);
    counts.Push(count);
  }
  me.Send("c_guide_finish"_n, {ids, counts});
}

void s_guide_finish(Caller& me, const std::vector<int>& /*SetList*/,
                    const std::vector<int>& IdList) {
  for (const int id : IdList) {
    const GuideRow* const guide = GuideRow::kTable.Find(id);
    if (!guide || me.State<Guides>().counts[id]++ > 0) continue;
    GiveWon(me, guide->ItemReward);
  }
  TellGuides(me);
}

}  // namespace

void AnswerGuides(PracticeServer& server) {
  ANSWER(s_guide_finish);
  server.OnLogin(TellGuides);
}
