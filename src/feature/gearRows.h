#pragma once

#include <algorithm>
#include <array>
#include <map>
#include <string>
#include <vector>

#include "base/row/rowTable.h"
#include "base/rule/rule.h"

struct BuffRow;

// Gene pieces and god-body items, as the tables of gear have them. Clients and the server read the
// same rules.

// What the rules of gene pieces know.
struct GeneContext {
  static void Describe(RuleBook<GeneContext>& book);

  struct Piece {
    int Quality = 0;  // 0 = the place is empty
    int Level = 1;    // players see 1 as +0
  };
  int heroLevel = 1, vipLevel = 0;
  std::array<Piece, 4> worn;  // of the galaxy
};

// An attribute counter and what decides on its amount.
template <class T>
using CounterList = std::vector<std::pair<Name, T>>;

struct GeneCurveRow {
  static const RowTable<GeneCurveRow> kTable;
  void Read(RowReader& in);

  double At(int level) const { return values[std::clamp<int>(level, 1, values.size()) - 1]; }

  std::vector<double> values;  // by level
};

struct GeneRow {
  static const RowTable<GeneRow> kTable;  // by item
  void Read(RowReader& in);

  int Galaxy = 0, Quality = 1;
  std::array<int, 1> Index{};  // its place
  CounterList<Id<GeneCurveRow>> BaseAttributeList;
};

struct GalaxyRow {
  static const RowTable<GalaxyRow> kTable;
  void Read(RowReader& in);

  struct Step {
    void Read(RowReader& in);
    int EnhanceLv = 0;
    Rule<GeneContext> func;
  };
  Rule<GeneContext> Condition;         // it is open
  std::vector<Step> EnhanceCondition;  // it may be enhanced to +1, +2 ...
  std::vector<int> MercenaryIds;       // whom it serves
};

// What four pieces of a quality activate: attributes, or a buff.
struct GeneSuite {
  void Read(RowReader& in);

  // How far it has grown at a level of its galaxy; 1 at +0.
  int StepAt(int level) const {
    return std::ranges::count_if(RaiseLv, [=](int from) { return from <= level; });
  }

  int ID = 0;
  Rule<GeneContext> Condition;
  CounterList<Id<GeneCurveRow>> AttrList;
  std::vector<Id<BuffRow>> Effect;
  std::vector<int> RaiseLv;          // the levels at which it grows
  std::vector<int> RaiseLvFighting;  // what the buff is worth in combat power, by step
};

struct GeneSuitesRow {
  static const RowTable<GeneSuitesRow> kTable;  // by galaxy
  void Read(RowReader& in);

  std::vector<GeneSuite> suites;
};

// What the rules of god bodies know.
struct BodyContext {
  static void Describe(RuleBook<BodyContext>& book);

  int heroLevel = 1;
  int worn = 0;  // items of the suite
};

struct BodyRow {
  static const RowTable<BodyRow> kTable;  // by item
  void Read(RowReader& in);

  int SuiteId = 0, Index = 0;  // its place
  CounterList<double> BaseAttributeList;
  Rule<BodyContext> Condition1;  // its suffix may be opened
};

struct BodySuiteRow {
  static const RowTable<BodySuiteRow> kTable;
  void Read(RowReader& in);

  struct Tier {
    void Read(RowReader& in);
    Rule<BodyContext> Condition;
    CounterList<double> AttrList;
    Id<BuffRow> BuffId;
    int Fighting = 0;
  };
  std::vector<Tier> Attr;
};
