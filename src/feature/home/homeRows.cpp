#include "feature/home/homeRows.h"

#include <algorithm>

#include "base/client.h"
#include "base/row/neededRows.h"
#include "base/row/rowReader.h"
#include "combat/battle/stage/sceneFile.h"
#include "combat/battle/stage/stageRow.h"
#include "core/text.h"
#include "feature/home/talents.h"

const RowTable<BuildingRow> BuildingRow::kTable("setting/Hometown_cfg", "建筑概况表");
const RowTable<AlchemyRow> AlchemyRow::kTable("setting/Hometown_cfg", "炼金表");
const RowTable<TowerRow> TowerRow::kTable("setting/Hometown_cfg", "能量塔升级表");
const RowTable<EnergyRow> EnergyRow::kTable("setting/Hometown_cfg", "能量等级表");
const RowTable<ExploreRow> ExploreRow::kTable("setting/Hometown_cfg", "午夜探险");
const RowTable<ExploreMapRow> ExploreMapRow::kTable("setting/Hometown_cfg", "午夜探险地图关卡表");
const RowTable<VisitEventRow> VisitEventRow::kTable("setting/Hometown_cfg", "家园随机奖励表");
const RowTable<HomeConstRow> HomeConstRow::kTable("setting/Hometown_cfg", "常量表");
const NeededRows kNeededHome{&AlchemyRow::kTable,    &EnergyRow::kTable,     &ExploreRow::kTable,
                             &ExploreMapRow::kTable, &VisitEventRow::kTable, &HomeConstRow::kTable};

namespace {

struct BuildingLevels {
  static const RowTable<BuildingLevels> kTable;
  void Read(RowReader& in) { in.Rest(levels); }

  std::vector<BuildingLevelRow> levels;
};

const RowTable<BuildingLevels> BuildingLevels::kTable("setting/Hometown_cfg", "家园建筑升级材料表");

}  // namespace

void BuildingLevelRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, NeedLevel, NeedTime, Tips, Material);
  in.CheckAs<Rewards>({"Material"});
  in.IgnoreRest();
}

void BuildingRow::Read(RowReader& in) {
  std::pair<int, int> OpenConditon;
  REQUIRED_FIELDS(in, Id, name, OpenTips, OpenConditon);
  OpenLevel = OpenConditon.second;
  in.IgnoreRest();
  if (IsToCome()) return;
  in.CheckLater([id = Id, row = *this]() -> std::string {
    for (int level = 0; level == 0 || row.Level(level); ++level) {
      const std::string picture = PictureOf(id, level);
      if (!host().files.Exists(picture)) return "no file " + picture;
    }
    return "";
  });
}

std::string BuildingRow::PictureOf(int building, int level) {
  return text::Format("res/home/%d_%d.png", {building, level});
}

const BuildingLevelRow* BuildingRow::Level(int level) const {
  const BuildingLevels* const all = BuildingLevels::kTable.Find(name);
  const bool has = all && level > 0 && std::cmp_less_equal(level, all->levels.size());
  return has ? &all->levels[level - 1] : nullptr;
}

void AlchemyRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, MoneyOnce, TimeOnce, Warehouse);
  FIELDS(in, CT);
  if (TimeOnce <= 0) in.Complain("TimeOnce has to be above 0");
  in.IgnoreRest();
}

AlchemyRow AlchemyRow::With(int talent) const {
  AlchemyRow sum = *this;
  for (const TalentRow* const row : TalentRow::Of(BuildingRow::kAlchemy)) {
    if (row->id > talent) break;
    sum.MoneyOnce += row->Production;
    sum.Warehouse += row->Warehouse;
    sum.CT += row->CT;
  }
  return sum;
}

void TowerRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, OpenEnergyLv, MakeCount, Material);
  in.IgnoreRest();
}

void EnergyRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, LvExp, Rate);
  in.IgnoreRest();
}

void ExploreRow::Gift::Read(RowReader& in) { in.Items(1, ItemId, Count, Chance); }

void ExploreRow::Read(RowReader& in) {
  Rewards FailCost;
  REQUIRED_FIELDS(in, OpenMapNum, FailCost, NormalReward, SpecialReward, WinReward);
  for (const Reward& cost : FailCost) {
    if (cost.item.Int() != ItemRow::kMoney) in.Complain("a lost fight takes coins only");
    failCost += cost.Amount;
  }
  in.CheckLater("OpenMapNum", [map = OpenMapNum] {
    return ExploreMapRow::Find(map) ? "" : "there is no such map";
  });
  in.IgnoreRest();
}

void ExploreMapRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Map, ExploreMapStage, Stage, StageName);
  in.CheckAs<Id<StageRow>>({"Stage"});
}

const ExploreMapRow* ExploreMapRow::Find(int Map) {
  for (const ExploreMapRow& row : kTable) {
    if (row.Map == Map) return &row;
  }
  return nullptr;
}

int ExploreMapRow::SceneOf(int Map) {
  const ExploreMapRow* const row = Find(Map);
  return row ? row->ExploreMapStage.Int() : kFirstScene;
}

Vec2 ExploreMapRow::PlaceOf(int Map, int Point) {
  const SceneFile& file = SceneFile::kTable.At(SceneOf(Map));
  if (Point < 1 || std::cmp_greater(Point, file.ExploreInfo.size())) {
    return file.PlayerAppearInfo.empty() ? Vec2() : file.PlayerAppearInfo.front().centre;
  }
  return file.ExploreInfo[Point - 1].spot.centre;
}

void VisitEventRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, name, FriendReward, MineReward, Weight);
  in.IgnoreRest();
}

void HomeConstRow::Read(RowReader& in) {
  FIELDS(in, IValue, SValue, ITValue);
  in.IgnoreRest();
}

const std::vector<int>& ScrollsOfTower() {
  return HomeConstRow::kTable.At("能量塔制作物品"_n).ITValue;
}

double SecondsToMake(int scroll) {
  constexpr int kSimplest = 600;  // and as much more for each that comes after it
  const std::vector<int>& all = ScrollsOfTower();
  return kSimplest * (std::ranges::find(all, scroll) - all.begin() + 1.0);
}
