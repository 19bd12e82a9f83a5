/*
 * Loads the cut-scenes and their groups, and finds a group by its chapter or by one of its
 * cut-scenes. Both searches go through the table in order and return the first match, or null.
 */
#include "record/storyRow.h"

#include <algorithm>

#include "base/row/rowReader.h"
#include "record/item/reward.h"
#include "record/sheetRows.h"
#include "screen/scene/mapResRow.h"

const RowTable<StoryRow> StoryRow::kTable("setting/stage/stage_drama_cfg", "BaseDramaCfg");
const RowTable<StoryGroup> StoryGroup::kTable("setting/stage/stage_drama_cfg", "DramaGroup");

void StoryRow::Read(RowReader& in) {
  in.Key(id);
  std::vector<std::string> DramaName;
  FIELDS(in, DramaName, NextId, AutoPlay, FirstDrama, NpcId, MonsterId, NeedClickIcon, ItemId,
         CameraInfo, SrcId, X, Y, Face);
  if (!DramaName.empty()) file = DramaName.front();
  Value ClickEvet;
  // Only the presence of the field is kept; its value is dropped.
  hasClickEvet = in.Field("ClickEvet"_n, ClickEvet);
}

void StoryGroup::Read(RowReader& in) {
  in.Key(GId);
  FIELDS(in, GId, ChapterId, Dramas, title, Summary, RecomFighting, IsHideBackBtn, PeakAttr);
  std::vector<std::vector<Id<RewardRule>>> Reward;
  FIELDS(in, Reward);
  // Of [[7, 8], [9]] only 7 is taken. An empty outer or first inner list leaves Bonus unset.
  if (!Reward.empty() && !Reward[0].empty()) Bonus = Reward[0][0];
  CheckIsCertain(in, Bonus);
  // For Dramas 1, 2, 3 the NextId must be 2, 3 and none. An id without a row is passed over here.
  in.CheckLater([all = Dramas]() -> std::string {
    for (std::size_t i = 0; i < all.size(); ++i) {
      const StoryRow* const row = all[i].Find();
      const Id<StoryRow> next = i + 1 < all.size() ? all[i + 1] : Id<StoryRow>();
      if (row && row->NextId != next)
        return "NextId of " + all[i].Key().ToText() + " is not the next one";
    }
    return {};
  });
}

const StoryGroup* StoryGroup::OfChapter(int ChapterId) {
  for (const StoryGroup& group : kTable) {
    // Chapter 0 finds nothing, even if a group has no chapter.
    if (ChapterId && group.ChapterId == ChapterId) return &group;
  }
  return nullptr;
}

const StoryGroup* StoryGroup::OfDrama(int DramaId) {
  for (const StoryGroup& group : kTable) {
    if (std::ranges::count(group.Dramas, DramaId, &Id<StoryRow>::Int)) return &group;
  }
  return nullptr;
}
