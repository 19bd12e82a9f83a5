#include "feature/home/exploration.h"

#include <algorithm>

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/simulation.h"
#include "core/tableTools.h"
#include "feature/arena/arenaTable.h"
#include "feature/home/homeRows.h"
#include "feature/home/homeTown.h"
#include "record/userMgr.h"
#include "screen/scene/mapResRow.h"
#include "screen/scene/sceneMgr.h"

clsExploreData& ExploreData() { return Client::Current().Get<clsExploreData>(); }

void AddExploration(Client& client) { client.Add<clsExploreData>(); }

clsExploreData::clsExploreData() {
  Client::Current().Provide<ExplorationService>(*this);
  clsForMaker& on = for_maker();
  on.Install("c_explore_info", [this](int UsedDailyResetTimes, int UsedExploreTimes, int LastMap,
                                      const Table& MapProcList, const Table& PointTypeList,
                                      const Table& ArenaOpponentList, const Table& MapRewardList) {
    told.UsedDailyResetTimes = UsedDailyResetTimes;
    told.used = UsedExploreTimes;
    told.LastMap = LastMap;
    told.maps.clear();
    UpdateExploreMapProcListData(MapProcList);
    UpdateExplorePointTypeListData(PointTypeList);
    UpdateExploreArenaOpponentListData(ArenaOpponentList);
    UpdateExploreMapRewardListData(MapRewardList);
  });
  on.Install("c_sync_map_proc_info",
             [this](const Table& list) { UpdateExploreMapProcListData(list); });
  on.Install("c_sync_map_rewardlist_info",
             [this](const Table& list) { UpdateExploreMapRewardListData(list); });
  on.Install("c_sync_point_type_info",
             [this](const Table& list) { UpdateExplorePointTypeListData(list); });
  on.Install("c_sync_explore_oppoents",
             [this](const Table& list) { UpdateExploreArenaOpponentListData(list); });
  on.Install("c_used_explore_times", [this](int UsedExploreTimes) {
    told.used = UsedExploreTimes;
    EventMgr().DispatchEvent("HOME_EXPLORE_UPDATE"_n);
  });
  KEEP(c_sync_last_map, told.LastMap);
  on.Install("c_used_reset_times", [this](int UsedDailyResetTimes) {
    told.UsedDailyResetTimes = UsedDailyResetTimes;
    EventMgr().DispatchEvent("HOME_EXPLORE_UPDATE"_n);
  });
  on.Install("c_explore_fight", [this](int StageId, double /*Uid*/, int Section, int Rank) {
    MeetOpponent(StageId, Section, Rank);
  });
  on.Install("c_enter_explore_scence", [this](int /*Flag*/) { ReturnToBoard(); });
  UserHub().AddEvent("clsExploreData", {"c_explore_fight_end", "c_leave_explore_scence"},
                     [this](const Raised& event) {
                       if (event.name == "c_explore_fight_end"_n) told.isWon = event[0] == 1;
                       if (event.name == "c_leave_explore_scence"_n) told.isWon.reset();
                     });
}

// ---- What the server tells

int clsExploreData::Map::Progress() const {
  const auto last =
      std::find_if(points.rbegin(), points.rend(), [](const Point& p) { return p.isDone; });
  return static_cast<int>(points.rend() - last);
}

bool clsExploreData::Map::IsGetSpecialBox() const {
  return std::ranges::any_of(points, [](const Point& point) {
    return point.isDone && point.type == EXPLORE_MAPPOINT_TYPE::SPECIAL_BOX;
  });
}

const clsExploreData::Map& clsExploreData::GetMap(int id) const {
  static const Map kUnknown;
  const auto map = told.maps.find(id);
  return map == told.maps.end() ? kUnknown : map->second;
}

clsExploreData::Point* clsExploreData::PointOf(const Value& record) {
  const int point = record["Point"_n].Int();
  if (point < 1 || point > EXPLORE_MAPNODE_COUNT) return nullptr;
  return &told.maps[record["Map"_n].Int()].At(point);
}

void clsExploreData::UpdateExploreMapProcListData(const Table& MapProcList) {
  for (const auto& [place, record] : MapProcList) {
    if (Point* const point = PointOf(record)) point->isDone = record["Status"_n] == 1;
  }
}

void clsExploreData::UpdateExplorePointTypeListData(const Table& PointTypeList) {
  for (const auto& [place, record] : PointTypeList) {
    const int type = std::clamp(record["Type"_n].Int(), 1, 3);
    if (Point* const point = PointOf(record)) point->type = EXPLORE_MAPPOINT_TYPE(type);
  }
}

void clsExploreData::UpdateExploreArenaOpponentListData(const Table& ArenaOpponentList) {
  for (const auto& [place, record] : ArenaOpponentList) {
    Point* const point = PointOf(record);
    if (!point) continue;
    point->opponent = {.Uid = record["Uid"_n].Number(-1),
                       .ShapeId = record["ShapeId"_n].Int(),
                       .Name = record["Name"_n].ToText(),
                       .Level = record["Level"_n].Int(),
                       .Fighting = record["Fighting"_n].Number()};
  }
}

void clsExploreData::UpdateExploreMapRewardListData(const Table& MapRewardList) {
  for (auto& [id, map] : told.maps) map.rewards.clear();
  for (const auto& [place, record] : MapRewardList) {
    told.maps[record["Map"_n].Int()].rewards.push_back(
        {record["ItemId"_n].Int(), record["Point"_n].Int(), record["Count"_n].Number()});
  }
}

// ---- Fights

ExplorationService::Exploration clsExploreData::GetExploration() const {
  const int progress = GetPlayMap().Progress();
  const Vec2 place = ExploreMapRow::PlaceOf(told.PlayMapId, progress);
  return {told.PlayMapId, progress, ExploreMapRow::SceneOf(told.PlayMapId), place.x, place.y};
}

double clsExploreData::AtStake() const {
  const auto* const level =
      ExploreRow::kTable.Find(HomeTownDataMgr().LevelOf(BuildingRow::kExplore));
  return level ? std::min(level->failCost, UserMgr().Hero()->GetMoney()) : 0;
}

// A robot has the companions of the stage's own opponent; of a ranked player the arena knows all.
void clsExploreData::MeetOpponent(int StageId, int Section, int Rank) {
  told.isWon = false;  // unless the fight says otherwise
  told.foughtAt = GetPlayMap().Progress();
  told.stake = AtStake();
  simulation().rank = {Section, Rank};
  const StageRow* const stage = StageRow::kTable.Find(StageId);
  if (!told.challenged || !stage) return;
  const Opponent& opponent = *told.challenged;
  Table known = table::deep_clone(stage->Opponent.AsTable());
  Table hero = known["HeroInfo"_n].AsTable();
  hero.Set("Name"_n, opponent.Name);
  hero.Set("Level"_n, opponent.Level);
  hero.Set("MLevel"_n, opponent.Level);
  hero.Set("Fighting"_n, opponent.Fighting);
  known.Set("HeroInfo"_n, hero);
  for (const auto& [place, companion] : known["MercenaryInfo"_n]) {
    companion.AsTable().Set("MLevel"_n, opponent.Level);
    companion.AsTable().Set("Counts"_n, ArenaTable::kTable->GearAt(opponent.Level));
  }
  simulation().opponent = known;
}

void clsExploreData::ReturnToBoard() {
  const Exploration board = GetExploration();
  sceneMgr().ShowExplorePlayScene({board.SceneId, board.X, board.Y, 1,
                                   MapResRow::kTable.At(board.SceneId).fields["SceneType"_n]});
}
