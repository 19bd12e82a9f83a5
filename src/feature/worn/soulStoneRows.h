#pragma once

#include "base/row/rowTable.h"
#include "feature/growth/fightingCal.h"

// What lies in the holes of god bodies. Each type has a stone of its own, whose gains count for
// each level. Clients and the server read the same rows.
struct SoulStoneRow {
  static const RowTable<SoulStoneRow> kTable;  // by item
  void Read(RowReader& in);

  static const SoulStoneRow& Of(int type);
  static int HolesOf(int worn) { return worn / kInPair * kInPair; }  // with so many pieces
  AttributeGains GainsAt(int level) const;
  // How much stronger a full row, whose levels add up to that, makes the captain's final skill.
  double PercentOfSkill(int levels) const { return StrengthensSkill ? 0.5 * levels : 0; }

  static constexpr int kHoles = 6, kInPair = 2, kMostLevel = 6;
  int id = 0, ShenTiType = 0;
  AttributeGains Gains;
  bool StrengthensSkill = false;
};

// Two of a level make one of the next.
constexpr int kStonesForNext = 2;

// As messages name a hole of a type, which counts from 1 on: its pair, and which of the two.
constexpr int PairOf(int hole) { return (hole - 1) / SoulStoneRow::kInPair + 1; }
constexpr int PlaceInPair(int hole) { return (hole - 1) % SoulStoneRow::kInPair + 1; }
// 0 if there is no such hole.
constexpr int HoleOf(int pair, int place) {
  constexpr int kInPair = SoulStoneRow::kInPair, kPairs = SoulStoneRow::kHoles / kInPair;
  const bool isThere = pair >= 1 && pair <= kPairs && place >= 1 && place <= kInPair;
  return isThere ? (pair - 1) * kInPair + place : 0;
}
