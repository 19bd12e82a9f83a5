#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/row/rowTable.h"

struct ItemRow;
struct MapResRow;
struct MonsterSheetRow;
struct NpcSheetRow;
struct RewardRule;

// A cut-scene of the story, as the player meets it in the town of its chapter.
struct StoryRow {
  static const RowTable<StoryRow> kTable;
  void Read(RowReader& in);

  int id = 0;
  std::string file;         // below setting/dramas/
  Id<StoryRow> NextId;      // none ends the chapter
  bool AutoPlay = false;    // as soon as the one before has ended
  bool FirstDrama = false;  // the chapter's title comes first

  // Whom the player taps for it, the icon over them, and the item beside that.
  Id<NpcSheetRow> NpcId;
  Id<MonsterSheetRow> MonsterId;
  int NeedClickIcon = 0;  // 1 talk, 2 fight, 3 change of scene
  Id<ItemRow> ItemId;
  bool hasClickEvet = false;  // the tap does something else than play it; see drama/story/

  // Only the first counts: {distance, height, degrees, 1 to lock it, field of view}.
  std::vector<std::vector<double>> CameraInfo;

  // Where the hero stands.
  Id<MapResRow> SrcId;
  std::optional<double> X, Y;
  double Face = 0;
};

// The cut-scenes of a chapter, in their order.
struct StoryGroup {
  static const RowTable<StoryGroup> kTable;
  void Read(RowReader& in);

  static const StoryGroup* OfChapter(int ChapterId);  // or none
  static const StoryGroup* OfDrama(int DramaId);      // or none

  int GId = 0;  // its key
  int ChapterId = 0;
  std::vector<Id<StoryRow>> Dramas;
  std::string title, Summary;  // what is shown before the first and after the last
  Id<RewardRule> Bonus;        // for the whole chapter
  double RecomFighting = 1;    // the combat power that it takes
  bool IsHideBackBtn = false;  // a new role stays to the end
  int PeakAttr = 0;            // the hero's strength there, a row of PeakAttrCfg
};
