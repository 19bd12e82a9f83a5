#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

#include "base/row/rowTable.h"
#include "core/vec.h"
#include "record/item/itemRow.h"
#include "record/item/reward.h"

struct SceneFile;

// The sheets of setting/Hometown_cfg that the client and the practice server read.

using HomePrice = std::pair<int, double>;  // an item and how many

// What it takes to reach a level of a building.
struct BuildingLevelRow {
  void Read(RowReader& in);

  int NeedLevel = 0;    // of the hero
  double NeedTime = 0;  // seconds until it can be raised again
  std::string Tips;     // what the level after it brings
  std::vector<HomePrice> Material;
};

struct BuildingRow {
  static const RowTable<BuildingRow> kTable;
  void Read(RowReader& in);

  enum Building { kStarBase = 1, kBountyHunter, kAlchemy, kPlayground, kPylon, kExplore };

  const BuildingLevelRow* Level(int level) const;         // or none
  static std::string PictureOf(int building, int level);  // 0 before it is built

  int Id = 0;
  std::string name, OpenTips;
  int OpenLevel = 0;                                  // of the hero
  bool IsToCome() const { return OpenLevel >= 100; }  // a level that nobody reaches
};

struct AlchemyRow {
  static const RowTable<AlchemyRow> kTable;
  void Read(RowReader& in);

  AlchemyRow With(int talent) const;

  double MoneyOnce = 0, TimeOnce = 0;  // so much in so many seconds
  double Warehouse = 0;                // the most that it holds
  int CT = 0;                          // percent of the times that it pays double
};

// The energy tower at a level of the building.
struct TowerRow {
  static const RowTable<TowerRow> kTable;
  void Read(RowReader& in);

  int OpenEnergyLv = 1;          // the highest energy level
  int MakeCount = 1;             // so many scrolls at a time
  std::map<int, bool> Material;  // those that it can make
};

struct EnergyRow {
  static const RowTable<EnergyRow> kTable;
  void Read(RowReader& in);

  double LvExp = 0;  // that leads to the next level
  double Rate = 0;   // percent of the energy that is won
};

struct ExploreRow {
  static const RowTable<ExploreRow> kTable;
  void Read(RowReader& in);

  struct Gift {
    void Read(RowReader& in);

    Id<ItemRow> ItemId;
    double Count = 1;
    int Chance = 100;  // percent
  };

  int OpenMapNum = 0;
  double failCost = 0;  // coins, for a lost fight
  std::vector<Gift> NormalReward, SpecialReward, WinReward;
};

struct ExploreMapRow {
  static const RowTable<ExploreMapRow> kTable;
  void Read(RowReader& in);

  static constexpr int kFirstScene = 15001;
  static const ExploreMapRow* Find(int Map);  // or none
  static int SceneOf(int Map);
  // Where the hero stands on that board: at one of its points, or at the entry for 0.
  static Vec2 PlaceOf(int Map, int Point);

  int Map = 0;
  Id<SceneFile> ExploreMapStage;
  int Stage = 0;  // of its fights
  std::string StageName;
};

// What a friend finds in the home town.
struct VisitEventRow {
  static const RowTable<VisitEventRow> kTable;
  void Read(RowReader& in);

  int id = 0;
  std::string name;
  Reward FriendReward, MineReward;  // for him and for the owner
  std::pair<int, int> Weight;       // and that of all together
};

// One of the constants, such as what the alchemy factory says.
struct HomeConstRow {
  static const RowTable<HomeConstRow> kTable;
  void Read(RowReader& in);

  double IValue = 0;
  std::string SValue;
  std::vector<int> ITValue;
};

const std::vector<int>& ScrollsOfTower();  // all that it will ever make, the simplest first
double SecondsToMake(int scroll);
