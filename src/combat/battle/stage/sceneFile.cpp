#include "combat/battle/stage/sceneFile.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "base/client.h"
#include "base/row/rowReader.h"
#include "base/setting.h"
#include "record/sheetRows.h"
#include "screen/scene/mapResRow.h"
#include "world/model/description.h"

const RowTable<SceneFile> SceneFile::kTable("setting/maps", FilePerRow());

namespace {

template <class Entry>
const Entry* FindEntry(const std::vector<Entry>& entries, int Entry::*key, int wanted) {
  const auto found = std::ranges::find(entries, wanted, key);
  return found == entries.end() ? nullptr : &*found;
}

void ComplainOf(RowReader& in, Name list, int entry, std::string_view missing, int id) {
  in.Complain(list, "no " + std::string(missing) + ' ' + std::to_string(id));
  in.mistakes.back().keys.push_back(entry);
}

void CheckAreaIds(RowReader& in, const SceneFile& file, Name list, int entry,
                  const std::vector<int>& ids) {
  for (const int id : ids) {
    if (!file.FindArea(id)) ComplainOf(in, list, entry, "area", id);
  }
}

// Areas that wait for themselves or for each other would never begin.
void CheckOrder(RowReader& in, const SceneFile& file) {
  if (!in.IsTableCheck()) return;
  std::set<int> begun;
  const auto begins = [&](const SceneFile::Area& area) {
    return area.Latest || std::ranges::all_of(area.After, [&](int id) {
             return begun.contains(id) || !file.FindArea(id);
           });
  };
  for (std::size_t before = 1; before != begun.size();) {
    before = begun.size();
    for (const SceneFile::Area& area : file.AreaInfo) {
      if (begins(area)) begun.insert(area.AreaId);
    }
  }
  for (const SceneFile::Area& area : file.AreaInfo) {
    if (begun.contains(area.AreaId)) continue;
    in.Complain("AreaInfo"_n, "it never begins, as it waits for itself");
    in.mistakes.back().keys.push_back(area.AreaId);
  }
}

void Shut(WalkGrid& grid, const Closure<bool(const Vec2&)>& isShut) {
  for (int place = 0; place < grid.Width() * grid.Depth(); ++place) {
    const Vec2 at = WalkGrid::Centre({place % grid.Width(), place / grid.Width()});
    if (isShut(at)) grid.SetBlock(at.x, at.y, WalkGrid::kFixed);
  }
}

// By cell: where players get to.
std::vector<bool> ReachedIn(const WalkGrid& grid, const std::vector<MapSpot>& entries) {
  std::vector<bool> reached(static_cast<std::size_t>(grid.Width() * grid.Depth()));
  std::vector<WalkGrid::Cell> next;
  const auto visit = [&](WalkGrid::Cell cell) {
    if (!grid.IsFree(cell) || reached[grid.Place(cell)]) return;
    reached[grid.Place(cell)] = true;
    next.push_back(cell);
  };
  for (const MapSpot& entry : entries) visit(WalkGrid::CellAt(entry.centre));
  while (!next.empty()) {
    const auto [x, z] = next.back();
    next.pop_back();
    for (const WalkGrid::Cell cell : {WalkGrid::Cell{x + 1, z}, {x - 1, z}, {x, z + 1}, {x, z - 1}})
      visit(cell);
  }
  return reached;
}

// Goes through a scene as players do who win each fight: what they clear opens gates, and these
// lead on.
std::string FindLostArea(const SceneFile& file, const WalkGrid& world) {
  if (!world.HasCells() || file.PlayerAppearInfo.empty()) return {};
  std::set<int> cleared;
  const auto areCleared = [&](const std::vector<int>& areas) {
    return std::ranges::all_of(areas, [&](int id) { return cleared.contains(id); });
  };
  for (std::size_t before = 1; before != cleared.size();) {
    before = cleared.size();
    WalkGrid grid = world;
    Shut(grid, [&](const Vec2& at) {
      return std::ranges::any_of(file.TriggerInfo, [&](const SceneFile::Trigger& gate) {
        return gate.spot.Holds(at) && !areCleared(gate.OpensAfter);
      });
    });
    const std::vector<bool> reached = ReachedIn(grid, file.PlayerAppearInfo);
    const auto isReached = [&](const MapSpot& spot) {
      const WalkGrid::Cell cell = WalkGrid::CellAt(spot.centre);
      return !grid.IsInside(cell) || reached[grid.Place(cell)];  // what is outside is told already
    };
    for (const SceneFile::Area& area : file.AreaInfo) {
      const SceneFile::Trigger* const way =
          FindEntry(file.TriggerInfo, &SceneFile::Trigger::Idx, area.Reach);
      const bool begins = area.Latest || (areCleared(area.After) && (!way || isReached(way->spot)));
      const auto isBeaten = [&](const SceneFile::Monster& monster) {
        return monster.AreaId != area.AreaId || monster.IsOptional || isReached(monster.spot);
      };
      if (begins && std::ranges::all_of(file.MonsterInfo, isBeaten)) cleared.insert(area.AreaId);
    }
  }
  for (const SceneFile::Area& area : file.AreaInfo) {
    if (!area.OnCall && !cleared.contains(area.AreaId))
      return "no way leads to area " + std::to_string(area.AreaId);
  }
  return {};
}

// A trap opens when those with whom it shuts a player in have fallen. So he has to be inside with
// all of them, and so have those who follow him.
std::string FindDeadTrap(const SceneFile& file, const WalkGrid& world) {
  for (const SceneFile::Trigger& gate : file.TriggerInfo) {
    if (gate.ShutDuring.empty() || !world.HasCells()) continue;
    const SceneFile::Area* const first = file.FindArea(gate.ShutDuring.front());
    const SceneFile::Trigger* const way =
        first ? FindEntry(file.TriggerInfo, &SceneFile::Trigger::Idx, first->Reach) : nullptr;
    if (!way) return "nothing tells that a player is inside: its first area needs a Reach";
    const Vec2 apart = way->spot.centre - gate.spot.centre,
               size = way->spot.reach + gate.spot.reach;
    if (std::max(std::abs(apart.x) - size.x, std::abs(apart.y) - size.y) < SceneFile::kFollowers)
      return "companions would stay outside: trigger " + std::to_string(way->Idx) + " is too near";
    WalkGrid grid = world;
    Shut(grid, [&](const Vec2& at) { return gate.spot.Holds(at); });
    const std::vector<bool> inside = ReachedIn(grid, {way->spot});
    for (const SceneFile::Monster& monster : file.MonsterInfo) {
      const WalkGrid::Cell cell = WalkGrid::CellAt(monster.spot.centre);
      const bool isAwaited =
          std::ranges::count(gate.ShutDuring, monster.AreaId) && !monster.IsOptional;
      if (isAwaited && grid.IsInside(cell) && !inside[grid.Place(cell)])
        return "it shuts out the monster " + std::to_string(monster.BallId);
    }
  }
  return {};
}

}  // namespace

WalkGrid GridOf(const Value& scene) {
  const MapResRow* const row = MapResRow::kTable.Find(scene);
  return row ? host().world.GridOf(row->fields["MapFile"_n].ToText()) : WalkGrid();
}

// The world is read once for all of them.
void CheckPlaces(RowReader& in, Name field, const Value& scene,
                 const std::vector<SceneFile::Monster>& monsters) {
  if (!in.IsTableCheck()) return;
  const Closure<bool(const Vec2&)> isBlocked =
      [scene, grid = std::optional<WalkGrid>()](const Vec2& place) mutable {
        if (!grid) grid = GridOf(scene);
        return grid->GetBlock(place.x, place.y) != 0;
      };
  for (const SceneFile::Monster& monster : monsters) {
    in.CheckLater(field, [isBlocked, place = monster.spot.centre] {
      return isBlocked(place) ? "nobody can stand there" : "";
    });
    in.lateChecks.back().keys.push_back(monster.BallId);
  }
}

void MapSpot::Read(RowReader& in) {
  double AreaRadius = 0;
  FIELDS(in, AreaRadius, Face);
  reach = {AreaRadius, AreaRadius};
  in.Field("AreaX"_n, centre.x);
  in.Field("AreaY"_n, centre.y);
  in.Field("AreaWidth"_n, reach.x);
  in.Field("AreaHeight"_n, reach.y);
}

bool MapSpot::Holds(const Vec2& point) const {
  return std::abs(point.x - centre.x) <= reach.x && std::abs(point.y - centre.y) <= reach.y;
}

void SceneFile::Npc::Read(RowReader& in) {
  REQUIRED_FIELDS(in, id);
  FIELDS(in, StartAnim, Alias);
  if (!StartAnim.Empty()) CheckAnimations(in, "StartAnim"_n, {{StartAnim}});
  spot.Read(in);
}

void SceneFile::Monster::Read(RowReader& in) {
  in.Key(BallId);
  REQUIRED_FIELDS(in, id);
  FIELDS(in, AreaId, Amount, Times, Interval, GroupId, StartAnim, Alias, Money, IsOptional,
         DullTime);
  in.CheckWithin({"Amount"}, 1);
  if (!StartAnim.Empty()) CheckAnimations(in, "StartAnim"_n, {{StartAnim}});
  spot.Read(in);
  for (Vec2 point;;) {
    const std::string number = std::to_string(points.size() + 1);
    if (!in.Field("PointX" + number, point.x)) break;
    in.Required("PointY" + number, point.y);
    points.push_back(point);
  }
}

void SceneFile::Area::Read(RowReader& in) {
  in.Key(AreaId);
  FIELDS(in, After, Reach, Below, Delay, Latest, OnCall, Wave, Play);
  in.CheckLater("Play", [Play = Play]() -> std::string {
    const Value drama = Play.empty() ? Value() : setting().GetReadable("setting/dramas/" + Play);
    if (!drama) return Play.empty() ? "" : "no cut-scene " + Play;
    for (const auto& [place, command] : drama) {
      if (command["Name"_n] == "恢复AI"_n) return {};
    }
    return "nobody thinks any more after " + Play + ", as it lacks 恢复AI";
  });
}

void SceneFile::Trigger::Read(RowReader& in) {
  in.Key(Idx);
  FIELDS(in, TriggerId, AreaId, args, OpensAfter, ShutDuring, IsGoal, GuideId, GuideDisable);
  spot.Read(in);
}

void SceneFile::Escape::Read(RowReader& in) {
  REQUIRED_FIELDS(in, AreaId);
  spot.Read(in);
}

void SceneFile::Read(RowReader& in) {
  FIELDS(in, PlayerAppearInfo, NpcInfo, ExploreInfo, MonsterInfo, AreaInfo, TriggerInfo, EscapeInfo,
         EffectInfo);
  // Monsters that name no area are there from the start.
  if (FindEntry(MonsterInfo, &Monster::AreaId, 0) && !FindArea(0)) AreaInfo.emplace_back();

  CheckPlaces(in, "MonsterInfo"_n, in.Key(), MonsterInfo);
  std::vector<Monster> players, people;
  for (const MapSpot& spot : PlayerAppearInfo) {
    players.push_back({.BallId = static_cast<int>(players.size()) + 1, .spot = spot});
  }
  for (const Npc& npc : NpcInfo) {
    people.push_back({.BallId = static_cast<int>(people.size()) + 1, .spot = npc.spot});
  }
  CheckPlaces(in, "PlayerAppearInfo"_n, in.Key(), players);
  CheckPlaces(in, "NpcInfo"_n, in.Key(), people);
  CheckOrder(in, *this);
  for (const Monster& monster : MonsterInfo) {
    CheckAreaIds(in, *this, "MonsterInfo"_n, monster.BallId, {monster.AreaId});
  }
  for (const Trigger& trigger : TriggerInfo) {
    CheckAreaIds(in, *this, "TriggerInfo"_n, trigger.Idx, trigger.OpensAfter);
    CheckAreaIds(in, *this, "TriggerInfo"_n, trigger.Idx, trigger.ShutDuring);
  }
  for (const Area& area : AreaInfo) {
    CheckAreaIds(in, *this, "AreaInfo"_n, area.AreaId, area.After);
    if (area.Reach && !FindEntry(TriggerInfo, &Trigger::Idx, area.Reach)) {
      ComplainOf(in, "AreaInfo"_n, area.AreaId, "trigger", area.Reach);
    }
    if (in.IsTableCheck() && area.Below &&
        !std::ranges::count(MonsterInfo, area.Below->first, &Monster::id)) {
      ComplainOf(in, "AreaInfo"_n, area.AreaId, "monster", area.Below->first.Int());
    }
  }
  if (in.IsTableCheck() && in.mistakes.empty()) {
    in.CheckLater("AreaInfo",
                  [file = *this, scene = in.Key()] { return FindLostArea(file, GridOf(scene)); });
    in.CheckLater("TriggerInfo",
                  [file = *this, scene = in.Key()] { return FindDeadTrap(file, GridOf(scene)); });
  }
}

const SceneFile::Monster* SceneFile::FindMonster(int BallId) const {
  return FindEntry(MonsterInfo, &Monster::BallId, BallId);
}

const SceneFile::Area* SceneFile::FindArea(int AreaId) const {
  return FindEntry(AreaInfo, &Area::AreaId, AreaId);
}
