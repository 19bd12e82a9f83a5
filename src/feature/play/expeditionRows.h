#pragma once

#include <string>

#include "base/row/rowTable.h"
#include "feature/growth/growthStep.h"
#include "record/item/reward.h"

// A level of the war of civilisations. A run goes through its layers one by one, and the wounds of
// the hero's side stay until the next run.
struct ExpeditionRow {
  static const RowTable<ExpeditionRow> kTable;
  void Read(RowReader& in);

  static constexpr int kLayers = 10;
  static constexpr int kStars = 30;  // of all its layers

  enum LayerStatus { kAhead, kWon, kSupplied };  // in a run; after a layer one thing can be bought

  int StageOf(int layer) const { return 70000 + 100 * id + layer; }
  bool HasPiece(int layer) const { return layer % 5 == 0; }

  int id = 0;
  std::string name;
  Rewards Prize;                             // of each layer
  Rewards Chest;                             // that is for sale after each
  static constexpr double kChestPrice = 30;  // in diamonds
  int Piece = 0;  // the quality of the relic piece that some layers bring besides
  std::string PieceName;
  Rewards First;  // for winning the last layer for the first time

  // What it takes to set out when so many runs have begun today.
  static GrowthStep RunAfter(int begun);
  static constexpr int kFreeRuns = 1;
};

// What the stars of all levels bring, by how many that takes.
struct StarPrizeRow {
  static const RowTable<StarPrizeRow> kTable;
  void Read(RowReader& in);

  int id = 0;
  Rewards Prize;
};

// A relic piece that the war's own coins buy.
struct WarGoodsRow {
  static const RowTable<WarGoodsRow> kTable;
  void Read(RowReader& in);

  static constexpr int kMostAtOnce = 99;

  int id = 0;  // the item
  double Price = 0;
};

// What the hero can buy after a layer.
struct SupplyRow {
  static const RowTable<SupplyRow> kTable;
  void Read(RowReader& in);

  int id = 0;
  std::string name, Text;
  double Heals = 0, Attack = 0;  // percent
  double Price = 0;              // in the expedition's currency
};
