#include "combat/battle/stage/chests.h"

#include <algorithm>

#include "combat/battle/stage/stageRecords.h"
#include "core/text.h"
#include "host/gui/sprites.h"
#include "link/networkMgr.h"
#include "record/item/reward.h"
#include "record/messageMgr.h"
#include "screen/widget/compBaseUI.h"

void ShowChests(clsCompBaseUI& view, const std::vector<Chest>& chests) {
  Table records;
  for (const Chest& chest : chests) records.Push(Table{{"Needs", chest.needs}});
  view.FillList("Chests"_n, "stage/chest", records);
  for (std::size_t i = 0; i < chests.size(); ++i) {
    const Chest& chest = chests[i];
    const clsCompBaseUI& item = *view.Rows("Chests"_n)[i];
    item.Comp<Sprite>("Box"_n).SetDrawFlag(chest.IsFull() ? DrawFlag::Normal : DrawFlag::Grey);
    item.Show("Mark"_n, chest.IsFull());
    item.Show("TakenLab"_n, chest.isTaken);
    item.OnClick("Btn"_n, [chest] {
      if (chest.IsFull()) {
        return networkMgr().SendPto(chest.request, {chest.answer}, {}, chest.fields);
      }
      const std::string held = NamesOf(GetRewardListByBonusId(chest.holds.id), 1);
      MessageMgr().ShowMessage(chest.needs + "#r" + held, clsMessageMgr::kToast);
    });
  }
}

std::vector<Chest> ChestsOf(const StageRow& stage) {
  const clsStageRecords& records = StageRecords();
  const auto starsOf = [&](int id) { return records.StarsOf(id); };
  std::vector<Chest> chests;
  if (const ChapterRow* const chapter = ChapterRow::kTable.Find(stage.ChapterID)) {
    const ChapterRow::Progress progress = chapter->ProgressWith(starsOf);
    for (int step = 1; step <= ChapterRow::kStarChests; ++step) {
      const int needed = chapter->StarsFor(step);
      const bool isReached = progress.stars >= needed;
      // With what counts, as the page lists the stages of other chapters too.
      chests.push_back({isReached ? text::Format("%d星", {needed})
                                  : text::Format("%d/%d星", {progress.stars, needed}),
                        chapter->StarReward(step),
                        isReached,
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
  const auto trial = records.trialStages.find(stage.id);
  chests.push_back({"首次通关",
                    stage.FirstReward,
                    starsOf(stage.id) > 0,
                    trial != records.trialStages.end() && trial->second.FirstReward,
                    "s_get_first_reward",
                    "c_get_first_reward",
                    {stage.id}});
  std::erase_if(chests, [](const Chest& chest) { return !chest.holds.id; });
  return chests;
}

bool HasFullChest(StageType type) {
  return std::ranges::any_of(StageRecords().stages, [type](const auto& entry) {
    const StageRow* const row = StageRow::kTable.Find(entry.first);
    return row && row->type == type && std::ranges::any_of(ChestsOf(*row), &Chest::IsFull);
  });
}
