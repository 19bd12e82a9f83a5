#include "combat/battle/stage/stageRow.h"

#include <algorithm>

#include "base/row/rowReader.h"
#include "base/row/written.h"
#include "base/setting.h"
#include "combat/battle/stage/radarMgr.h"
#include "combat/battle/stage/sceneFile.h"
#include "combat/buff/buffRow.h"
#include "core/text.h"
#include "record/item/reward.h"
#include "record/sheetRows.h"
#include "screen/render/effectRow.h"
#include "screen/scene/mapResRow.h"
#include "screen/widget/resRows.h"

const RowTable<StageRow> StageRow::kTable("setting/stage/stage_cfg", "BaseStageCfg");
const RowTable<ChapterRow> ChapterRow::kTable("setting/stage/stage_cfg", "ChapterStageCfg");
const RowTable<StageLineRow> StageLineRow::kTable("setting/stage/stage_cfg", "StageInfoCfg");
const RowTable<FeatureSheetRow> FeatureSheetRow::kTable("setting/openfunc_cfg", "OpenCfg");
const RowTable<PeakAttrRow> PeakAttrRow::kTable("setting/stage/stage_cfg", "PeakAttrCfg");
const RowTable<ButtonSetRow> ButtonSetRow::kTable("setting/stage/stage_cfg", "ButtonTypeCfg");

void ButtonSetRow::Read(RowReader& in) { in.Convert(in.Here(), keys); }

void PeakAttrRow::Read(RowReader& in) {
  in.Key(id);
  FIELDS(in, Msic);
  in.Rest(others);
}

void BonusId::Read(RowReader& in) {
  Id<RewardRule> rule;
  in.Convert(in.Here()[1][1], rule);
  CheckIsCertain(in, rule);
  id = rule.Int();
}

void ChapterRow::Read(RowReader& in) {
  in.Key(id);
  FIELDS(in, name, DramaGroup, ChapterBox, StageIds, IsShowSweepFrame);
  auto& [FirstReward, SecondReward, ThirdReward] = m_StarRewards;
  FIELDS(in, FirstReward, SecondReward, ThirdReward);
  in.CheckLater([chapter = *this] {
    return chapter.DramaGroup || !chapter.OwnStages().empty() ? "" : "no stage is in this chapter";
  });
}

BonusId ChapterRow::StarReward(int step) const {
  return step < 1 || step > kStarChests ? BonusId() : m_StarRewards[step - 1];
}

std::vector<int> ChapterRow::OwnStages() const {
  std::vector<int> stages;
  for (const StageRow& row : StageRow::kTable) {
    if (row.ChapterID == id) stages.push_back(row.id);
  }
  return stages;
}

int ChapterRow::StarsFor(int step) const {
  return static_cast<int>(OwnStages().size()) * StageRow::kStars * step / kStarChests;
}

ChapterRow::Progress ChapterRow::ProgressWith(const Closure<int(int StageId)>& starsOf) const {
  Progress progress;
  for (const int stage : OwnStages()) {
    const int stars = starsOf(stage);
    progress.stars += stars;
    progress.isWon = progress.isWon && stars > 0;
  }
  return progress;
}

namespace {

// Nobody may make money of the one that he buys.
void CheckCards(RowReader& in, Id<RewardRule> rule) {
  CheckIsCertain(in, rule);
  in.CheckLater("Cards", [rule] {
    if (!rule.Find()) return "";  // a lost one is told already
    const Rewards cards = GetRewardListByBonusId(rule.Key());
    if (cards.size() != StageCards::kCount) return "that rule gives no four things";
    const double price = MostWorth({ItemRow::kDiamonds, StageCards::kPrice});
    const bool isFair =
        std::ranges::all_of(cards, [&](const Reward& card) { return MostWorth(card) < price; });
    return isFair ? "" : "one of them is worth more than it costs";
  });
}

}  // namespace

void StageLineRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, Feature);
  FIELDS(in, Times, Prices, Resets, Chapters, PerChapter, Cards);
  for (const Id<RewardRule>& rule : Cards) CheckCards(in, rule);
}

std::optional<int> StageLineRow::PriceOfReset(int resets) const {
  const bool isThere = resets >= 0 && std::cmp_less(resets, Resets.size());
  return isThere ? std::optional(Resets[resets]) : std::nullopt;
}

std::optional<int> StageLineRow::PriceOf(int bought, int VipLevel) const {
  const int offered = std::min(static_cast<int>(Prices.size()), 1 + VipLevel);
  return bought >= 0 && bought < offered ? std::optional(Prices[bought]) : std::nullopt;
}

void StageDrop::Read(RowReader& in) {
  in.Items(1, Rule, Chance, Level);
  const bool isPercent = Chance > 0 && Chance <= 100;
  if (in.IsTableCheck() && !isPercent) in.Complain("its chance is in percent");
}

namespace {

// What a rule brings on average, also by what has to be opened or drunk. A box that brings itself
// is told by its own row.
double StaminaIn(const RewardRule& rule, int boxes = 0) {
  constexpr int kMostBoxes = 4;  // in each other
  double sum = 0;
  for (const RewardRule::Entry& entry : rule.entries) {
    const ItemRow* const item = entry.GetItem().Find();
    if (!item) continue;
    const double* const drunk = item->Adds.Find("Strength"_n);
    const double each = item->id == ItemRow::kStamina ? 1 : drunk ? *drunk : 0;
    const bool isOpened = item->Box.Find() && boxes < kMostBoxes;
    sum += entry.Count() * (each + (isOpened ? StaminaIn(*item->Box, boxes + 1) : 0));
  }
  return rule.OneOf ? sum / static_cast<double>(rule.entries.size()) : sum;
}

// Who sweeps a stage has to tire, or he goes on without end.
void CheckSweeps(RowReader& in, const StageRow& stage) {
  if (stage.EnterStrength == 0) return;
  in.CheckLater([drops = stage.AllDrops(), takes = stage.EnterStrength]() -> std::string {
    double gives = 0;
    for (const StageDrop& drop : drops) {
      if (drop.Rule.Find()) gives += StaminaIn(*drop.Rule) * drop.Chance / 100;
    }
    return gives < takes ? "" : text::Format("gives %d stamina and takes %d", {gives, takes});
  });
}

// Whoever has to fall for the win has to come.
void CheckWinMonsters(RowReader& in, const StageRow& stage) {
  for (const Id<MonsterSheetRow>& monster : stage.WinMonsters) {
    in.CheckLater("WinMonsters", [monster, stage]() -> std::string {
      const auto comesIn = [&](const std::vector<SceneFile::Monster>& placed) {
        return std::ranges::any_of(placed, [&](const SceneFile::Monster& each) {
          return stage.WhoComesFor(each.id.Int()) == monster.Int();
        });
      };
      const auto mayComeIn = [&](const Id<SceneFile>& scene) {  // a lost scene is told already
        return !scene.Find() || comesIn(scene->MonsterInfo);
      };
      if (comesIn(stage.MoreMonsters) || std::ranges::any_of(stage.SrcIds, mayComeIn)) return "";
      return "monster " + std::to_string(monster.Int()) + " stands in none of its scenes";
    });
  }
}

}  // namespace

void StageRow::Read(RowReader& in) {
  in.Key(id);
  in.Field("StageType"_n, type);
  if (type == STAGE_NO_TYPE || type >= kStageTypes) in.Complain("StageType"_n, "no type of stage");
  REQUIRED_FIELDS(in, name, SrcIds);
  CheckRoom(in, "Name", 10);
  if (SrcIds.empty()) return in.Complain("a stage needs a scene");
  in.CheckAs<std::vector<Id<MapResRow>>>({"SrcIds"});
  FIELDS(in, ChapterID, NotLocalMode, MoreMonsters, Instead, PreloadMonsterList, PreloadNPCList);
  FIELDS(in, Level, TimeLimit, TimeType, MonsterBuffs, MonsterEffect, WinMonsters, StarTime,
         RebornTimes, DayTimes, CDTime, NoMercenary, PeakAttr, Opponent);
  FIELDS(in, EnterStrength, RewardExp, MercenaryExp, RewardMoney, MonsterDrop, BossDrop,
         StagePassDrop, BossBox, FirstReward);
  FIELDS(in, HideGroupIdList, TerrainIds, CameraInfo, CameraInfo2, CameraFree, CameraEff, AutoLock);
  FIELDS(in, ButtonType, WareTime, IsWare, RunAwayNum, TypeFlashId, IsPlayTypeFlash, WinEventStr,
         PlayTypeName, PlayTypeStr, PlayTypeMonster, PlayTypeIcon, OneStar, TwoStar, ThreeStar);
  if (!in.IsTableCheck()) return;
  in.CheckWithin({"Level", "TimeLimit", "DayTimes", "StarTime"}, 1);
  if (TimeLimit && StarTime > TimeLimit) in.Complain("StarTime"_n, "by then its time is over");
  in.CheckAs<MonsterGains>({"MonsterEffect"});
  in.CheckAs<Id<PictureRow>>({"PlayTypeIcon"});
  in.CheckAs<Id<ChapterRow>>({"ChapterID"});
  in.CheckAs<Id<EffectRow>>({"CameraEff"});
  if (ChapterID && WinEventStr.empty()) in.Complain("WinEventStr"_n, "it has to say how one wins");
  CheckRoom(in, "WinEventStr", 18);
  CheckRoom(in, "PlayTypeStr", 33);
  const bool isSwept = type == STAGE_NORMAL_TYPE || type == STAGE_ELITE_TYPE;
  if (ChapterID && isSwept && !EnterStrength) in.Complain("EnterStrength"_n, "a win has to tire");
  in.CheckLater("ChapterID", [chapter = ChapterID, type = type] {
    if (!ChapterRow::kTable.Find(chapter)) return "";  // a lost one is told already
    if (type == STAGE_NORMAL_TYPE || type == STAGE_ELITE_TYPE) {
      return RadarMgr::CityOf(chapter) ? "" : "no city of city_cfg leads to that chapter";
    }
    const StageLineRow* const line = StageLineRow::kTable.Find(+type);
    const bool isListed =
        !line || line->Chapters.empty() || std::ranges::count(line->Chapters, chapter);
    return isListed ? "" : "StageInfoCfg does not list that chapter";
  });
  in.CheckLater("MoreMonsters", [file = SrcIds.front(), monsters = MoreMonsters] {
    const bool isAnyLost = std::ranges::any_of(monsters, [&](const SceneFile::Monster& monster) {
      return file.Find() && !file->FindArea(monster.AreaId);
    });
    return isAnyLost ? "its scene has no such area" : "";
  });
  in.CheckLater("SrcIds", [scene = SrcIds.front()] {
    const bool isShut = scene.Find() && scene->PlayerAppearInfo.empty();
    return isShut ? "its first scene has no entry in PlayerAppearInfo" : "";
  });
  in.CheckLater("SrcIds", [scenes = SrcIds, isShared = NotLocalMode] {
    const auto isTrap = [](const SceneFile::Trigger& gate) { return !gate.ShutDuring.empty(); };
    const bool isAny = std::ranges::any_of(scenes, [&](const Id<SceneFile>& scene) {
      return scene.Find() && std::ranges::any_of(scene->TriggerInfo, isTrap);
    });
    return isShared && isAny ? "a gate there would shut out who joins later" : "";
  });
  CheckPlaces(in, "MoreMonsters"_n, SrcIds.front().Key(), MoreMonsters);
  CheckWinMonsters(in, *this);
  CheckSweeps(in, *this);
}

StageType StageRow::OfferedAs() const {
  return !Line() && RadarMgr::CityOf(ChapterID) ? STAGE_NORMAL_TYPE : type;
}

int StageRow::LineId() const {
  const StageLineRow* const line = Line();
  return !line ? 0 : line->PerChapter ? ChapterID : +type;
}

int StageRow::ResetId() const {
  const StageLineRow* const line = Line();
  return line && line->Times ? LineId() : id;
}

const StageRow* StageRow::Before() const {
  const StageRow* before = nullptr;
  if (!Line()) return before;
  for (const StageRow& row : kTable) {
    if (row.id >= id || row.LineId() != LineId()) continue;
    if (!before || row.id > before->id) before = &row;
  }
  return before;
}

int StageRow::WhoComesFor(int monster) const {
  const auto other = Instead.find(monster);
  return other == Instead.end() ? monster : other->second.Int();
}

Value StageRow::Cards() const {
  std::size_t difficulty = 0;
  for (const StageRow* row = Before(); row; row = row->Before()) ++difficulty;
  const StageLineRow* const line = Line();
  return line && difficulty < line->Cards.size() ? line->Cards[difficulty].Key() : Value();
}

std::vector<StageDrop> StageRow::AllDrops() const {
  std::vector<StageDrop> all;
  for (const auto* const drops : {&MonsterDrop, &BossDrop, &StagePassDrop}) {
    all.insert(all.end(), drops->begin(), drops->end());
  }
  return all;
}

int StageRow::TeamLimit() const {
  return NotLocalMode ? static_cast<int>(SrcIds.front()->PlayerAppearInfo.size()) : 1;
}

double RebornCost(StageType type, int used) {
  const bool isDear = type == STAGE_GUILD_SUBLINE_TYPE;
  const Table costs =
      CONST()["STAGE_CONST"_n][isDear ? "SECRET_REBORN_COST"_n : "STAGE_REBORN_COST"_n].AsTable();
  return costs[std::min<std::size_t>(std::max(used, 0) + 1ul, costs.Count())].Number();
}
