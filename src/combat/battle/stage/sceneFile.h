#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/row/rowTable.h"
#include "core/vec.h"

class WalkGrid;
struct MonsterSheetRow;
struct NpcSheetRow;

// A place on the ground, or a rectangle around it.
struct MapSpot {
  void Read(RowReader& in);  // AreaX, AreaY, AreaWidth, AreaHeight, AreaRadius, Face

  bool Holds(const Vec2& point) const;

  Vec2 centre;      // x and z
  Vec2 reach;       // to each side; AreaRadius stands in for either
  double Face = 0;  // degrees; 0 looks towards -z
};

// What stands where in a scene: setting/maps/<scene id>.
struct SceneFile {
  static const RowTable<SceneFile> kTable;
  void Read(RowReader& in);

  struct Npc {
    void Read(RowReader& in);

    Id<NpcSheetRow> id;
    MapSpot spot;
    Name StartAnim;  // as a player comes
    Name Alias;      // by which a cut-scene finds it
  };

  // Where monsters of one kind appear: `Amount` at a time, and that `Times` times.
  struct Monster {
    void Read(RowReader& in);

    int BallId = 0;  // its key
    Id<MonsterSheetRow> id;
    int AreaId = 0;  // the area whose beginning brings it
    MapSpot spot;
    int Amount = 1;
    int Times = 1;
    double Interval = 0;  // seconds to the next time; 0 = when these have fallen
    int GroupId = 0;
    Name StartAnim;
    Name Alias;               // by which a cut-scene finds it
    int Money = 0;            // that each drops
    bool IsOptional = false;  // its area is cleared without it

    std::vector<Vec2> points;        // of its patrol: PointX1, PointY1, PointX2 ...
    std::optional<double> DullTime;  // ms that it rests at each
  };

  // A fight or a wave. It begins `Delay` seconds after all that it names has come about, and is
  // cleared when its monsters have fallen.
  struct Area {
    void Read(RowReader& in);

    int AreaId = 0;          // its key
    std::vector<int> After;  // areas that are cleared
    int Reach = 0;           // a trigger that a player has entered
    // A monster whose health has fallen to so many percent.
    std::optional<std::pair<Id<MonsterSheetRow>, double>> Below;
    double Delay = 0;
    std::optional<double> Latest;  // seconds into the scene at which it begins anyway
    bool OnCall = false;           // only skills and cut-scenes begin it, and no win waits for it
    int Wave = 0;                  // what the HUD counts then
    std::string Play;              // the cut-scene with which it begins
  };

  // Who is farther from his player as a trap shuts is brought to him.
  static constexpr double kFollowers = 450;

  // A rectangle that notices players. With a TriggerId something stands there.
  struct Trigger {
    void Read(RowReader& in);

    int Idx = 0;  // its key
    MapSpot spot;
    int TriggerId = 0;
    int AreaId = 0;  // 990 = the way from a city to the stages
    std::vector<std::string> args;
    std::vector<int> OpensAfter;  // a gate: nobody passes until these areas are cleared
    std::vector<int> ShutDuring;  // a trap: or as long as these are fought for, once one has begun
    bool IsGoal = false;          // the scene is not done before a player is there

    int GuideId = 0;  // the arrow leads to these, the smallest first
    bool GuideDisable = false;
  };

  // Where monsters flee to.
  struct Escape {
    void Read(RowReader& in);

    int AreaId = 0;
    MapSpot spot;
  };

  const Monster* FindMonster(int BallId) const;  // or none
  const Area* FindArea(int AreaId) const;

  std::vector<MapSpot> PlayerAppearInfo;  // in a duel the second is the opponent's
  std::vector<Npc> NpcInfo;
  std::vector<Npc> ExploreInfo;  // on an exploration board: what stands on its points
  std::vector<Monster> MonsterInfo;
  std::vector<Area> AreaInfo;
  std::vector<Trigger> TriggerInfo;
  std::vector<Escape> EscapeInfo;
  Value EffectInfo;  // in the file of a scene's effects, <scene id>_item
};

WalkGrid GridOf(const Value& scene);  // as its world begins; without cells if there is none

// For the table check: monsters of that field that are to appear in the scene where nobody can
// stand.
void CheckPlaces(RowReader& in, Name field, const Value& scene,
                 const std::vector<SceneFile::Monster>& monsters);
