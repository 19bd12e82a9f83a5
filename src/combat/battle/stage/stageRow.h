#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "base/row/rowTable.h"
#include "combat/battle/stage/sceneFile.h"
#include "combat/battle/stage/stageType.h"
#include "core/closure.h"
#include "core/nameMap.h"

struct BuffRow;
struct MonsterSheetRow;
struct NpcSheetRow;
struct RewardRule;

// The sheets of setting/stage/stage_cfg.

// What a stage gives a fighter in place of its own strength.
struct PeakAttrRow {
  static const RowTable<PeakAttrRow> kTable;
  void Read(RowReader& in);

  int id = 0;
  NameMap<double> Msic;  // by attribute
  Value others;          // TransType and what else the row says of the fighter's form
};

// Rewards by bonus id; 0 = none. The table writes each as {{id}}.
struct BonusId {
  void Read(RowReader& in);

  int id = 0;
};

struct ChapterRow {
  static const RowTable<ChapterRow> kTable;
  void Read(RowReader& in);

  int id = 0;
  std::string name;  // of its page, in a window of its own
  int DramaGroup = 0;
  static constexpr int kStarChests = 3;
  BonusId StarReward(int step) const;  // 1 to 3
  int StarsFor(int step) const;        // that it takes
  BonusId ChapterBox;                  // when all is won
  std::vector<int> StageIds;           // of the story; others name their chapter
  bool IsShowSweepFrame = false;       // the player is told when they can be swept

  struct Progress {
    int stars = 0;
    bool isWon = true;  // with a star at least in each of its stages
  };
  Progress ProgressWith(const Closure<int(int StageId)>& starsOf) const;

 private:
  std::vector<int> OwnStages() const;

  std::array<BonusId, kStarChests> m_StarRewards;
};

// The keys of the buttons that a stage offers.
struct ButtonSetRow {
  static const RowTable<ButtonSetRow> kTable;
  void Read(RowReader& in);

  std::vector<Name> keys;
};

struct StageDrop {
  void Read(RowReader& in);

  Id<RewardRule> Rule;
  int Chance = 100;  // percent
  int Level = 1;     // of the player, from which on he finds it
};

// A feature that unlocks.
struct FeatureSheetRow : RawRow {
  static const RowTable<FeatureSheetRow> kTable;
};

// After a trial lie four cards, with what a rule gives. One is won, and another one is for sale.
struct StageCards {
  static constexpr std::size_t kCount = 4;
  static constexpr int kPrice = 20;  // diamonds
};

// A way to play that is a line of stages: by their type. Each opens with the one before it, and who
// wins one pays as if he had swept it.
struct StageLineRow {
  static const RowTable<StageLineRow> kTable;
  void Read(RowReader& in);
  // Diamonds for one more win today, if there is one for sale.
  std::optional<int> PriceOf(int bought, int VipLevel) const;
  // Diamonds for all wins of a day again, once they are used up.
  std::optional<int> PriceOfReset(int resets) const;

  int id = 0;
  Id<FeatureSheetRow> Feature;           // that opens it
  int Times = 0;                         // wins a day in the whole line; 0 = in each its DayTimes
  std::vector<int> Prices;               // of further ones
  std::vector<int> Resets;               // of all of them again
  std::vector<Id<ChapterRow>> Chapters;  // its pages, if it has a window of its own
  bool PerChapter = false;               // each of them is a line for itself
  std::vector<Id<RewardRule>> Cards;     // by difficulty; StageCards tells more
};

struct StageRow {
  static const RowTable<StageRow> kTable;
  void Read(RowReader& in);

  static constexpr int kStars = 3;

  const StageTraits& Traits() const { return TraitsOf(type); }
  const StageLineRow* Line() const {
    return ChapterID ? StageLineRow::kTable.Find(+type) : nullptr;
  }
  // The way to play in whose window it stands: some have no line, but a place at a city's gate.
  StageType OfferedAs() const;
  int LineId() const;              // which all of its line have; 0 = none
  int ResetId() const;             // which all have whose tries come back together
  const StageRow* Before() const;  // the one of its line that has to be won first; or none
  Value Cards() const;             // the rule of those after it; or nothing
  int TeamLimit() const;           // how many players it takes
  // In place of a monster that its parts name.
  int WhoComesFor(int monster) const;
  const std::string& StarText(int star) const {
    return star == 1 ? OneStar : star == 2 ? TwoStar : ThreeStar;
  }

  int id = 0;
  std::string name;
  StageType type = STAGE_NORMAL_TYPE;  // the column StageType
  int ChapterID = 0;
  bool NotLocalMode = false;          // the server runs it, for a team
  std::vector<Id<SceneFile>> SrcIds;  // its parts, in their order; of a shared one a place a week
  std::vector<SceneFile::Monster> MoreMonsters;  // beside those of its only part
  std::map<int, Id<MonsterSheetRow>> Instead;    // who comes for a monster that its parts name
  std::vector<Id<MonsterSheetRow>> PreloadMonsterList;
  std::vector<Id<NpcSheetRow>> PreloadNPCList;

  // ---- Rules

  int Level = 1;                          // of its monsters
  double TimeLimit = 0;                   // seconds; 0 = none
  bool TimeType = false;                  // who lasts until then wins
  std::vector<Id<BuffRow>> MonsterBuffs;  // that each of them has
  Value MonsterEffect;                    // of a shared one: a list of { counter, value }
  // Won when one of each has fallen. Without any, when the scene's areas are cleared.
  std::vector<Id<MonsterSheetRow>> WinMonsters;
  // The stars are for clearing it, for doing so without a revival, and within so many seconds.
  double StarTime = 0;
  std::optional<int> RebornTimes;  // paid ones that it allows; by itself none, but one online
  int DayTimes = 0;                // wins; by itself they are not counted
  double CDTime = 0;               // seconds until the hero's final skill is first ready
  bool NoMercenary = false;        // the hero's companions stay behind
  Id<PeakAttrRow> PeakAttr;
  Value Opponent;  // of a duel, where the arena names none; see Simulation::opponent

  // ---- Rewards

  int EnterStrength = 0;  // the stamina that a win takes, also by a sweep
  double RewardExp = 0, MercenaryExp = 0, RewardMoney = 0;
  std::vector<StageDrop> MonsterDrop, BossDrop, StagePassDrop;
  std::vector<StageDrop> AllDrops() const;
  BonusId BossBox, FirstReward;  // once, for who has won it

  // ---- World and camera

  std::vector<int> HideGroupIdList;
  std::optional<std::vector<int>> TerrainIds;
  // Only the first counts: {distance, height, degrees, 1 to lock it, field of view}, or in a duel
  // the eye and the point that it looks at.
  std::vector<std::vector<double>> CameraInfo;
  std::optional<std::pair<double, double>> CameraInfo2;  // percent of distance and height if free
  bool CameraFree = false;                               // the player may choose that
  int CameraEff = 0;
  bool AutoLock = false;  // it begins with lock-on switched on

  // ---- HUD

  Id<ButtonSetRow> ButtonType = 1;
  int WareTime = 2;  // waves
  bool IsWare = false;
  int RunAwayNum = 0;
  int TypeFlashId = 0;
  bool IsPlayTypeFlash = false;
  std::string PlayTypeName, PlayTypeStr;
  int PlayTypeMonster = 0;  // whom they are about: they are told again when it joins the fight
  Name PlayTypeIcon;
  std::string WinEventStr;
  std::string OneStar, TwoStar, ThreeStar;
};

double RebornCost(StageType type, int used);  // of the next revival, in diamonds
