#pragma once

#include <algorithm>
#include <utility>
#include <vector>

#include "base/row/rowTable.h"

// The main sheets of the attribute files, for ids to point into. Their columns are read through the
// attributes of the records.

struct MonsterSheetRow : RawRow {
  static const RowTable<MonsterSheetRow> kTable;
};

struct PartSheetRow : RawRow {
  static const RowTable<PartSheetRow> kTable;
};

struct NpcSheetRow : RawRow {
  static const RowTable<NpcSheetRow> kTable;
};

// What companions grow by: "AddAtkPer".
struct CounterRow : RawRow {
  static const RowTable<CounterRow> kTable;
};
using CounterGains = std::vector<std::pair<Id<CounterRow>, double>>;

// Of those that companions and monsters share: "增加最大生命百分比".
struct CounterName {
  void Read(RowReader& in);
  Name name;
};
using MonsterGains = std::vector<std::pair<CounterName, double>>;

// While all of ListId are in a player's roster, a skill of the companion Object hits harder, or it
// has more health.
struct BondRow {
  static const RowTable<BondRow> kTable;
  void Read(RowReader& in);

  template <class IsThere>
  bool Holds(const IsThere& isThere) const {
    const auto fits = [&](int companion) { return static_cast<bool>(isThere(companion)); };
    return !ListId.empty() && std::ranges::all_of(ListId, fits);
  }

  int Object = 0, UniqueSkill = 0;
  std::vector<int> ListId;
  double UniqueSkillDamage = 0, Health = 0;  // percent
};

struct MercenarySheetRow : RawRow {
  static const RowTable<MercenarySheetRow> kTable;
  void Read(RowReader& in);

  int id = 0;
  std::vector<Id<BondRow>> Fetter;
};
