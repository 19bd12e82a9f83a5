// The chests of the chapters and of the bosses.

#include "combat/battle/stage/stageRow.h"
#include "sim/practice/ledger.h"
#include "sim/practice/mail.h"
#include "sim/practice/rewards.h"
#include "sim/practice/stageLines.h"
#include "sim/practice/stages.h"
#include "sim/practiceServer.h"

namespace {

constexpr const char* kStarChests[ChapterRow::kStarChests] = {"first chest", "second chest",
                                                              "third chest"};
constexpr const char *kChapterBox = "chapter box", *kBossBox = "boss box";

void TellStarChests(Account& me) {
  Table list;
  for (int step = 1; step <= ChapterRow::kStarChests; ++step) {
    for (const int id : Taken(me, kStarChests[step - 1])) {
      list.Push(Table{{"ChapterId", id}, {"Step", step}});
    }
  }
  me.Send("c_chapterstage_Reward_list"_n, {list});
}

void TellChapterBoxes(Account& me) {
  me.Send("c_chapterstage_boxreward_list"_n, {ListIds(Taken(me, kChapterBox))});
}

void TellBossBoxes(Account& me) {
  me.Send("c_chapterstage_Boss_Reward"_n, {ListIds(Taken(me, kBossBox))});
}

ChapterRow::Progress ProgressIn(Account& me, const ChapterRow& chapter) {
  return chapter.ProgressWith([&me](int stage) { return BestOf(me, stage); });
}

// A later version may add stages to a chapter, which shuts its chests again. Those that were full
// come by mail then.
void FollowChests(Account& me) {
  Rewards owed;
  const auto follow = [&](const char* what, int id, bool isFull, const BonusId& holds) {
    std::set<int>& full = me.State<Ledger>().reached[what];
    if (!holds.id || Taken(me, what).contains(id)) {
      full.erase(id);
    } else if (isFull) {
      full.insert(id);
    } else if (full.erase(id)) {
      Taken(me, what).insert(id);
      for (const Reward& held : GetRewardListByBonusId(holds.id)) owed.push_back(held);
    }
  };
  for (const ChapterRow& row : ChapterRow::kTable) {
    const ChapterRow::Progress progress = ProgressIn(me, row);
    for (int step = 1; step <= ChapterRow::kStarChests; ++step) {
      follow(kStarChests[step - 1], row.id, progress.stars >= row.StarsFor(step),
             row.StarReward(step));
    }
    follow(kChapterBox, row.id, progress.isWon, row.ChapterBox);
  }
  if (!owed.empty()) SendRewards(me, "DAY_REWARD"_n, "关卡", owed);
}

bool Empty(Account& me, const char* what, int id, bool isDue, const BonusId& holds) {
  return Claim(me, what, id, isDue && holds.id, GetRewardListByBonusId(holds.id));
}

void s_chapterstage_Reward(Account& me, int ChapterId, int Step) {
  const ChapterRow* const row = ChapterRow::kTable.Find(ChapterId);
  if (!row || !row->StarReward(Step).id) return me.Refuse();
  const bool isDue = ProgressIn(me, *row).stars >= row->StarsFor(Step);
  if (!Empty(me, kStarChests[Step - 1], ChapterId, isDue, row->StarReward(Step))) return;
  TellStarChests(me);
  me.Send("c_chapterstage_Reward"_n, {ChapterId, Step, 1});
}

void s_chapterstage_box_reward(Account& me, int ChapterId) {
  const ChapterRow* const row = ChapterRow::kTable.Find(ChapterId);
  if (!row) return me.Refuse();
  if (!Empty(me, kChapterBox, ChapterId, ProgressIn(me, *row).isWon, row->ChapterBox)) return;
  TellChapterBoxes(me);
  me.Send("c_chapterstage_box_reward"_n, {ChapterId, 1});
}

void s_chapterstage_get_bossreward(Account& me, int StageId) {
  const StageRow* const row = StageRow::kTable.Find(StageId);
  if (!row) return me.Refuse();
  if (!Empty(me, kBossBox, StageId, BestOf(me, StageId) > 0, row->BossBox)) return;
  TellBossBoxes(me);
  me.Send("c_chapterstage_get_bossreward"_n, {StageId, 1});
}

void s_get_first_reward(Account& me, int StageId) {
  const StageRow* const row = StageRow::kTable.Find(StageId);
  if (!row) return me.Refuse();
  if (!Empty(me, kFirstWin, StageId, BestOf(me, StageId) > 0, row->FirstReward)) return;
  me.Send("c_first_reward"_n, {ListRewards(GetRewardListByBonusId(row->FirstReward.id))});
  me.Send("c_get_first_reward"_n, {StageId, 1});
}

}  // namespace

void AnswerChests(PracticeServer& server) {
  ANSWER(s_chapterstage_Reward);
  ANSWER(s_chapterstage_box_reward);
  ANSWER(s_chapterstage_get_bossreward);
  ANSWER(s_get_first_reward);
  server.OnLogin(FollowChests);
  server.On<StageWon>([](Account& me, const StageWon&) { FollowChests(me); });
  server.OnLogin(TellStarChests);
  server.OnLogin(TellChapterBoxes);
  server.OnLogin(TellBossBoxes);
}
