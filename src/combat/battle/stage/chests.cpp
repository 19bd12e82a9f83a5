#include "combat/battle/stage/chests.h"

#include <algorithm>

#include "combat/battle/stage/stageRecords.h"
#include "core/text.h"

std::vector<StageChest> ChestsOf(const StageRow& stage) {
  const clsStageRecords& records = StageRecords();
  const auto starsOf = [&](int id) {
    const auto found = records.stages.find(id);
    return found == records.stages.end() ? 0 : found->second.Score;
  };
  std::vector<StageChest> chests;
  if (const ChapterRow* const chapter = ChapterRow::kTable.Find(stage.ChapterID)) {
    const ChapterRow::Progress progress = chapter->ProgressWith(starsOf);
    for (int step = 1; step <= ChapterRow::kStarChests; ++step) {
      const int needed = chapter->StarsFor(step);
      chests.push_back({text::Format("%d星", {needed}),
                        chapter->StarReward(step),
                        progress.stars >= needed,
                        records.OpenStarBox.contains({chapter->id, step}),
                        "s_chapterstage_Reward",
                        "c_chapterstage_Reward",
                        {chapter->id, step}});
    }
    chests.push_back({"全部通关",
                      chapter->ChapterBox,
                      progress.isWon,
                      records.OpenChapterBox.contains(chapter->id),
                      "s_chapterstage_box_reward",
                      "c_chapterstage_box_reward",
                      {chapter->id}});
  }
  chests.push_back({"击败首领",
                    stage.BossBox,
                    starsOf(stage.id) > 0,
                    records.OpenBossBox.contains(stage.id),
                    "s_chapterstage_get_bossreward",
                    "c_chapterstage_get_bossreward",
                    {stage.id}});
  std::erase_if(chests, [](const StageChest& chest) { return !chest.holds.id; });
  return chests;
}

bool HasFullChest(StageType type) {
  return std::ranges::any_of(StageRecords().stages, [type](const auto& entry) {
    const StageRow* const row = StageRow::kTable.Find(entry.first);
    return row && row->type == type && std::ranges::any_of(ChestsOf(*row), &StageChest::IsFull);
  });
}
