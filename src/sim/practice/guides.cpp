// How often each guide of the tutorial is done, and a packet for who has learned the first set. A
// role that is `Guided` has those behind it that teach what is open to it.

#include "feature/activity/welfareRows.h"
#include "feature/funcOpenRow.h"
#include "feature/guide/guideRow.h"
#include "sim/practice/rewards.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

struct Guides {
  LASTS(Guides, counts)

  explicit Guides(const Account& me) {
    if (!me.role["Guided"_n]) return;
    for (const GuideRow& guide : GuideRow::kTable) {
      if (!guide.Feature || IsOpenByLevel(me, *guide.Feature)) counts[guide.id] = guide.Count;
    }
  }
  std::map<int, int> counts;
};

void TellGuides(Account& me) {
  Table ids, counts;
  for (const auto& [id, count] : me.State<Guides>().counts) {
    ids.Push(id);
    counts.Push(count);
  }
  me.Send("c_guide_finish"_n, {ids, counts});
}

bool HasLearned(Account& me) {
  constexpr int kBasics = 1;
  const std::map<int, int>& counts = me.State<Guides>().counts;
  for (const GuideRow& guide : GuideRow::kTable) {
    if (guide.GuideSet == kBasics && !counts.contains(guide.id)) return false;
  }
  return true;
}

void TellPacket(Account& me) {
  if (HasLearned(me)) me.Send("c_get_tips_packet"_n, {Taken(me, "tips packet").size()});
}

void s_get_tips_packet(Account& me) {
  const Rewards& packet = SignRules::kTable->TipsPacket;
  if (!Claim(me, "tips packet", 1, HasLearned(me), packet)) return;
  ShowRewards(me, packet);
  TellPacket(me);
}

void s_guide_finish(Account& me, const std::vector<int>& /*SetList*/,
                    const std::vector<int>& IdList) {
  for (const int id : IdList) {
    const GuideRow* const guide = GuideRow::kTable.Find(id);
    if (!guide || me.State<Guides>().counts[id]++ > 0) continue;
    GiveWon(me, guide->ItemReward);
  }
  TellGuides(me);
  TellPacket(me);
}

}  // namespace

void AnswerGuides(PracticeServer& server) {
  ANSWER(s_guide_finish);
  ANSWER(s_get_tips_packet);
  server.OnLogin(TellGuides);
  server.OnLogin(TellPacket);
}
