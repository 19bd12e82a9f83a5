#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "combat/services.h"

enum : int {
  EXPLORE_MAPNODE_COUNT = 10,     // points of a map
  EXPLORE_ITEM_SHOW_COUNT = 5,    // rewards in view
  EXPLORE_SPECIAL_BOX_LIMIT = 1,  // of a map
  EXPLORE_TOTAL_LIMIT = 10,       // boxes a day
};
enum class EXPLORE_MAPPOINT_TYPE { COMMON_BOX = 1, SPECIAL_BOX, FIGHT };

// The midnight exploration: the boards of the home town, whose points the player visits one after
// the other. The server keeps how far he is on each.
class clsExploreData : public ExplorationService {
 public:
  clsExploreData();

  struct Opponent {
    double Uid = -1;
    int ShapeId = 0;  // 0 = the hero's own
    std::string Name;
    int Level = 1;
    double Fighting = 0;
  };
  struct Point {
    EXPLORE_MAPPOINT_TYPE type = EXPLORE_MAPPOINT_TYPE::COMMON_BOX;
    bool isDone = false;
    Opponent opponent;
  };
  struct Won {
    int ItemId, Point;
    double Count;
  };
  struct Map {
    Point& At(int point) { return points[point - 1]; }
    const Point& At(int point) const { return points[point - 1]; }
    int Progress() const;  // the last point that is done; 0 before the first
    bool IsGetSpecialBox() const;

    std::array<Point, EXPLORE_MAPNODE_COUNT> points;
    std::vector<Won> rewards;  // in their order
  };

  int GetPlayMapId() const { return told.PlayMapId; }
  void SetPlayMapId(int Map) { told.PlayMapId = Map; }
  const Map& GetPlayMap() const { return GetMap(told.PlayMapId); }
  const Map& GetMap(int id) const;
  int GetRemainingTimes() const { return EXPLORE_TOTAL_LIMIT - told.used; }
  int GetUsedDailyResetTimes() const { return told.UsedDailyResetTimes; }
  int GetLastMap() const { return told.LastMap; }  // on which the hero was last

  void SetOpponent(const Opponent& opponent) { told.challenged = opponent; }
  // Of the last fight, until the board has shown it. None if that has not taken place, as the link
  // broke on the way there.
  std::optional<bool> GetFightResultFlag() const {
    return GetPlayMap().Progress() < told.foughtAt ? std::nullopt : told.isWon;
  }
  void CloseFightResult() { told.isWon.reset(); }
  double AtStake() const override;
  double GetLoss() const { return told.stake; }  // by the last one, if that was lost

  Exploration GetExploration() const override;
  void ClearData() override { told = {}; }

 private:
  // The point that a record of the server is about, or none.
  Point* PointOf(const Value& record);
  void UpdateExploreMapProcListData(const Table& MapProcList);
  void UpdateExplorePointTypeListData(const Table& PointTypeList);
  void UpdateExploreArenaOpponentListData(const Table& ArenaOpponentList);
  void UpdateExploreMapRewardListData(const Table& MapRewardList);
  void MeetOpponent(int StageId, int Section, int Rank);
  void ReturnToBoard();

  struct Told {
    int PlayMapId = 0, LastMap = 0;
    int used = 0;  // explorations of today
    int UsedDailyResetTimes = 0;
    std::map<int, Map> maps;
    std::optional<Opponent> challenged;
    std::optional<bool> isWon;
    int foughtAt = 0;  // the point
    double stake = 0;
  } told;
};

clsExploreData& ExploreData();
