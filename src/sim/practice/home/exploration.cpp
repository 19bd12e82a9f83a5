// The midnight exploration: boxes, and people to fight. Every day begins anew.

#include "sim/practice/home/exploration.h"

#include <algorithm>

#include "combat/battle/stage/stageRow.h"
#include "core/text.h"
#include "feature/arena/arenaTable.h"
#include "feature/home/exploration.h"
#include "feature/home/homeRows.h"
#include "sim/practice/friend/friend.h"
#include "sim/practice/home/homeTown.h"
#include "sim/practice/stages.h"
#include "sim/practiceServer.h"

namespace {

using enum EXPLORE_MAPPOINT_TYPE;

constexpr EXPLORE_MAPPOINT_TYPE kPoints[EXPLORE_MAPNODE_COUNT] = {
    COMMON_BOX, COMMON_BOX, COMMON_BOX, FIGHT,      COMMON_BOX,
    COMMON_BOX, COMMON_BOX, FIGHT,      COMMON_BOX, SPECIAL_BOX};

struct ExploredMaps {
  LASTS(ExploredMaps, day, playing, used, resets, progress, rewards, isOnBoard)

  int day = 0;
  int playing = 1;
  int used = 0;
  int resets = 0;
  std::map<int, int> progress;  // by map: its last point that is done
  Table rewards;
  bool isOnBoard = false;  // or in a fight that began there
};

// The day before, or the one to which a wrong clock has led.
struct FormerMaps {
  LASTS(FormerMaps, maps)
  ExploredMaps maps;
};

void BeginDay(Account& me) {
  ExploredMaps& maps = me.State<ExploredMaps>();
  const int today = PracticeServer::Today();
  maps.isOnBoard = maps.isOnBoard && maps.day == today;
  TurnTo(today, &ExploredMaps::day, maps, me.State<FormerMaps>().maps);
  // A later package may have fewer, and the file may say anything.
  std::erase_if(maps.progress, [](const auto& map) { return !ExploreMapRow::Find(map.first); });
  for (auto& [map, last] : maps.progress) last = std::clamp<int>(last, 0, EXPLORE_MAPNODE_COUNT);
}

Table ProgressOf(const ExploredMaps& maps) {
  Table list;
  for (const auto& [map, last] : maps.progress) {
    for (int point = 1; point <= EXPLORE_MAPNODE_COUNT; ++point) {
      list.Push(Table{{"Map", map}, {"Point", point}, {"Status", point <= last ? 1 : 0}});
    }
  }
  return list;
}

// The people of the city, at an age at which the hero can beat them. They fight with the line-up of
// the stage's own opponent.
Table OpponentAt(Account& me, int map, int point) {
  std::vector<Value> people;
  for (const auto& [uid, visitor] : me.server.Visitors()) people.push_back(visitor);
  const Value person = people.empty() ? Value(me.role) : people[(map + point) % people.size()];
  const Table look = PracticeServer::LookOf(person["ShapeVer"_n].Int());
  const int level = std::max(me.role["Level"_n].Int() * 2 / 3, 1);
  return Table{{"Map", map},
               {"Point", point},
               {"Uid", person["Uid"_n]},
               {"ShapeId", look["ShapeId"_n]},
               {"Name", person["Name"_n]},
               {"Level", level},
               {"Fighting", ArenaTable::kTable->PowerAt(level)}};
}

int ResetsLeft(Account& me) {
  return static_cast<int>(HomeConstRow::kTable.At("探险重置"_n).IValue) -
         me.State<ExploredMaps>().resets;
}

// A try that no box on the open maps is left for counts as used, as it cannot be. Each reset brings
// all of them again.
int UsedTries(Account& me) {
  const ExploredMaps& maps = me.State<ExploredMaps>();
  const ExploreRow* const level =
      ExploreRow::kTable.Find(HomeBuildingLevel(me, BuildingRow::kExplore));
  if (level && ResetsLeft(me) > 0) return maps.used;
  int boxes = 0;
  for (int map = 1; level && map <= level->OpenMapNum; ++map) {
    const auto last = maps.progress.find(map);
    const int next = last == maps.progress.end() ? 0 : last->second;
    boxes += static_cast<int>(EXPLORE_MAPNODE_COUNT - next -
                              std::count(kPoints + next, std::end(kPoints), FIGHT));
  }
  return std::max(maps.used, EXPLORE_TOTAL_LIMIT - boxes);
}

void TellExploration(Account& me) {
  const ExploredMaps& maps = me.State<ExploredMaps>();
  Table types, opponents;
  for (const auto& [map, last] : maps.progress) {
    for (int point = 1; point <= EXPLORE_MAPNODE_COUNT; ++point) {
      types.Push(
          Table{{"Map", map}, {"Point", point}, {"Type", static_cast<int>(kPoints[point - 1])}});
      if (kPoints[point - 1] == FIGHT) opponents.Push(OpponentAt(me, map, point));
    }
  }
  me.Send("c_explore_info"_n, {maps.resets, UsedTries(me), maps.playing, ProgressOf(maps), types,
                               opponents, maps.rewards});
}

// The next point of the map that it explores, of this kind; or it is refused.
bool IsNext(Account& me, int Map, int Point, bool isFight) {
  const ExploredMaps& maps = me.State<ExploredMaps>();
  const auto found = maps.progress.find(Map);
  return Map == maps.playing && found != maps.progress.end() && Point == found->second + 1 &&
         Point <= EXPLORE_MAPNODE_COUNT && (kPoints[Point - 1] == FIGHT) == isFight;
}

void Win(Account& me, int point, const std::vector<ExploreRow::Gift>& gifts) {
  ExploredMaps& maps = me.State<ExploredMaps>();
  for (const ExploreRow::Gift& gift : gifts) {
    if (host().time.Random(1, 100) > gift.Chance) continue;
    me.Give(gift.ItemId.Int(), gift.Count);
    maps.rewards.Push(Table{{"Map", maps.playing},
                            {"Point", point},
                            {"ItemId", gift.ItemId.Int()},
                            {"Count", gift.Count}});
  }
  me.Send("c_sync_map_rewardlist_info"_n, {maps.rewards});
}

const ExploreRow& Gifts(Account& me) {
  return ExploreRow::kTable.At(HomeBuildingLevel(me, BuildingRow::kExplore));
}

void Finish(Account& me, int point) {
  ExploredMaps& maps = me.State<ExploredMaps>();
  maps.progress[maps.playing] = point;
  me.Send("c_sync_map_proc_info"_n, {ProgressOf(maps)});
}

void EnterBoard(Account& me) {
  ExploredMaps& maps = me.State<ExploredMaps>();
  maps.isOnBoard = true;
  me.EnterPlace(ExploreMapRow::SceneOf(maps.playing),
                ExploreMapRow::PlaceOf(maps.playing, maps.progress[maps.playing]));
}

bool ReturnAfterCut(Account& me) {
  const bool wasHere = me.State<ExploredMaps>().isOnBoard;
  if (wasHere) EnterBoard(me);
  return wasHere;
}

void s_enter_explore_scence(Account& me, int Map) {
  const int level = HomeBuildingLevel(me, BuildingRow::kExplore);
  if (me.run || !level || Map < 1 || Map > Gifts(me).OpenMapNum) return me.Refuse();
  BeginDay(me);
  ExploredMaps& maps = me.State<ExploredMaps>();
  maps.playing = Map;
  maps.progress.try_emplace(Map, 0);
  me.Send("c_sync_last_map"_n, {Map});
  TellHomeTown(me);
  TellExploration(me);
  EnterBoard(me);
}

// All maps begin anew; used tries stay used.
void s_reset_explore(Account& me) {
  if (!me.Town() || me.State<ExploredMaps>().isOnBoard) return me.Refuse();
  BeginDay(me);
  ExploredMaps& maps = me.State<ExploredMaps>();
  if (ResetsLeft(me) < 1) return me.Refuse("今天已经重置过了");
  if (maps.progress.empty()) return me.Refuse("今天还没有探险");
  ++maps.resets;
  maps.progress.clear();
  maps.rewards = {};
  TellExploration(me);
  me.Send("c_used_reset_times"_n, {maps.resets});
}

void s_explore_map_point(Account& me, int Map, int Point) {
  ExploredMaps& maps = me.State<ExploredMaps>();
  if (maps.used >= EXPLORE_TOTAL_LIMIT || !IsNext(me, Map, Point, false)) return me.Refuse();
  Finish(me, Point);
  ++maps.used;
  TellTriesToExplore(me);
  const bool isSpecial = kPoints[Point - 1] == SPECIAL_BOX;
  Win(me, Point, isSpecial ? Gifts(me).SpecialReward : Gifts(me).NormalReward);
}

void ReturnToBoard(Account& me) {
  ExploredMaps& maps = me.State<ExploredMaps>();
  me.LeaveScene();
  me.Send("c_enter_explore_scence"_n, {1});
  me.Appear(ExploreMapRow::PlaceOf(maps.playing, maps.progress[maps.playing]));
}

// The point is done whoever wins, and also if the fight is broken off once it has been seen.
void s_explore_fight_start(Account& me, int Map, int Point, double Uid, int Section, int Rank) {
  if (me.run || !IsNext(me, Map, Point, true)) return me.Refuse();
  Finish(me, Point);
  const StageRow& stage = StageRow::kTable.At(ExploreMapRow::Find(Map)->Stage);
  me.Send("c_explore_fight"_n, {stage.id, Uid, Section, Rank});
  EnterStage(me, stage);
  me.run->leadsBack = ReturnToBoard;
}

void s_explore_fight_give_up(Account& me, int Map, int Point, double /*Uid*/) {
  IsNext(me, Map, Point, true) ? Finish(me, Point) : me.Refuse();
}

void s_leave_explore_scence(Account& me) {
  if (me.Town() || me.run) return me.Refuse();
  me.ReturnToCity("c_leave_explore_scence"_n);
  BeginDay(me);
  TellExploration(me);
}

void RewardFight(Account& me, const StageWon& /*won*/) {
  if (!me.run || me.run->leadsBack != ReturnToBoard) return;
  ExploredMaps& maps = me.State<ExploredMaps>();
  Win(me, maps.progress[maps.playing], Gifts(me).WinReward);
}

// Also at his login, if he has closed the window in that fight.
void TakeFailCost(Account& me, const DuelOver& duel) {
  if (duel.isWon || duel.stage.type != STAGE_EXPLORE_FIGHT_TYPE) return;
  const auto* const level = ExploreRow::kTable.Find(HomeBuildingLevel(me, BuildingRow::kExplore));
  const double lost = level ? std::min(level->failCost, me.Get("Money"_n)) : 0;
  if (lost < 1) return;
  me.Add("Money"_n, -lost);
  SendNews(me, text::Format("探险中落败，损失%d金币", {lost}));
}

void GiveBackPoint(Account& me, const RunUnseen& /*event*/) {
  if (me.run->leadsBack != ReturnToBoard) return;
  ExploredMaps& maps = me.State<ExploredMaps>();
  --maps.progress[maps.playing];
}

}  // namespace

int ExploredMap(Account& me) { return me.State<ExploredMaps>().playing; }

void TellTriesToExplore(Account& me) { me.Send("c_used_explore_times"_n, {UsedTries(me)}); }

void AnswerExploration(PracticeServer& server) {
  ANSWER(s_enter_explore_scence);
  ANSWER(s_reset_explore);
  ANSWER(s_explore_map_point);
  ANSWER(s_explore_fight_start);
  ANSWER(s_explore_fight_give_up);
  ANSWER(s_leave_explore_scence);
  server.OnLogin(BeginDay);
  server.OnLogin(TellExploration);
  server.OnReturn(ReturnAfterCut);
  server.On<SceneEntered>([](Account& me, const SceneEntered&) {
    if (me.Town()) me.State<ExploredMaps>().isOnBoard = false;
  });
  server.On(RewardFight);
  server.On(TakeFailCost);
  server.On(GiveBackPoint);
  server.On<RunResumed>([](Account& me, const RunResumed&) {
    if (me.run->stage->type != STAGE_EXPLORE_FIGHT_TYPE) return;
    if (!HomeBuildingLevel(me, BuildingRow::kExplore)) return;  // a developer has come without one
    me.run->leadsBack = ReturnToBoard;
  });
  server.On<DayBegan>([](Account& me, const DayBegan&) {
    // Who is on a board, or in a fight on it, goes on there.
    if (me.run ? me.run->leadsBack == ReturnToBoard : !me.Town()) return;
    BeginDay(me);
    TellExploration(me);
  });
}
