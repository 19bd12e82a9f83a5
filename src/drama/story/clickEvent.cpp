#include "drama/story/clickEvent.h"

#include <algorithm>

#include "base/row/rowReader.h"
#include "base/rule/ruleBook.h"
#include "combat/battle/stage/sceneFile.h"
#include "combat/battle/stage/stageRow.h"
#include "drama/dramaFile.h"
#include "drama/story/miniScene.h"
#include "record/sheetRows.h"
#include "record/storyRow.h"
#include "screen/scene/mapResRow.h"

const RowTable<ClickEvent> ClickEvent::kTable("setting/stage/stage_drama_cfg", "BaseDramaCfg");

namespace {

void OverDrama(StoryTown& town) { town.scene.OverDrama(); }
void EnterStageDrama(StoryTown& town, Id<StageRow> stage) {
  town.scene.EnterStageDrama(stage.Int());
}

// Whether its person stands in the town, by the town's map.
bool StandsThere(const SceneFile& town, const StoryRow& row) {
  return row.NpcId
             ? std::ranges::count(town.NpcInfo, row.NpcId, &SceneFile::Npc::id) > 0
             : std::ranges::count(town.MonsterInfo, row.MonsterId, &SceneFile::Monster::id) > 0;
}

// Why a player would wait for it in vain, or nothing.
std::string WhyItNeverPlays(const StoryRow& row) {
  const StoryRow* before = nullptr;
  const StoryGroup* chapter = nullptr;
  for (const StoryGroup& group : StoryGroup::kTable) {
    const auto found = std::ranges::find(group.Dramas, row.id, &Id<StoryRow>::Int);
    if (found == group.Dramas.end()) continue;
    chapter = &group;
    if (found != group.Dramas.begin()) before = std::prev(found)->Find();
  }
  if (!chapter) return "no chapter has it";
  const SceneFile* const town = SceneFile::kTable.Find(chapter->Dramas.front()->SrcId.Key());
  if (!town) return "its chapter has no town";
  if (row.file.empty() || !GetDramaInfo(row.file)) return "it has no file";

  const bool hasPerson = row.NpcId || row.MonsterId;
  if (hasPerson && StandsThere(*town, row)) {
    return row.AutoPlay || row.hasClickEvet ? "" : "a tap on its person does nothing";
  }
  if (row.hasClickEvet) return "nobody stands there for its ClickEvet";
  if (row.AutoPlay) return "";
  return hasPerson && before && StandsThere(*town, *before)
             ? ""
             : "nothing begins it: it has neither AutoPlay nor somebody to tap";
}

}  // namespace

void StoryTown::Describe(RuleBook<StoryTown>& book) {
  book.Add<::OverDrama>("OverDrama");
  book.Add<::EnterStageDrama>("EnterStageDrama");
}

void ClickEvent::Read(RowReader& in) {
  FIELDS(in, ClickEvet);
  in.IgnoreRest();  // StoryRow has it
  in.CheckLater([id = in.Key()]() -> std::string {
    const StoryRow* const row = StoryRow::kTable.Find(id);
    return row ? WhyItNeverPlays(*row) : "";
  });
}
