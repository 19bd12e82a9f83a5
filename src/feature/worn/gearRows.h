#pragma once

#include <algorithm>
#include <array>
#include <map>
#include <string>
#include <vector>

#include "base/row/rowTable.h"
#include "base/rule/rule.h"
#include "feature/growth/fightingCal.h"
#include "feature/growth/growthStep.h"

struct BuffRow;
struct EffectRow;
struct GeneRow;

// Gene pieces and god-body items, as the tables of gear have them. Clients and the server read the
// same rules.

int FirstLevelOf(int ItemId);  // 1 for genes, which players see as +0, magazines and soul stones

// What the rules of gene pieces know.
struct GeneContext {
  static void Describe(RuleBook<GeneContext>& book);

  struct Piece {
    int Quality = 0;  // 0 = the place is empty
    int Level = 1;    // players see 1 as +0
    int Stars = 0;
    const GeneRow* row = nullptr;
  };
  void Wear(const GeneRow& piece, int level, int stars);  // in its place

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

  // Its way to the next level, and from the last one on to the next star.
  GrowthStep After(int level, int stars, int heroLevel) const;
  static bool IsStarNext(int level) { return level > kMostPlus; }
  // The way back, by which all tokens return that it has taken.
  GrowthStep ToPlain(int level, int stars) const;
  double TokensIn(int level, int stars) const;
  CounterList<double> GainsAt(int level, int stars) const;

  static constexpr int kMostPlus = 15, kMostStars = 5;

  int id = 0;
  int Galaxy = 0, Quality = 1;
  std::array<int, 1> Index{};  // its place
  CounterList<Id<GeneCurveRow>> BaseAttributeList;
  int Cost = 1;               // tokens, times the level that players see
  std::array<int, 1> Coin{};  // tokens that it is broken down into
};
// Plain pieces of a kind together make that of the next colour, whose id comes next.
GrowthStep ToFinerGene(int piece);
constexpr int kGeneTokens = 1018;
constexpr int kGeneDraw = 1;  // the only kind of draw

struct GalaxyRow {
  static const RowTable<GalaxyRow> kTable;
  void Read(RowReader& in);

  // Its way to the next level.
  GrowthStep After(int level, GeneContext& context) const;
  bool IsOpenAt(int heroLevel, int vipLevel) const;

  struct Step {
    void Read(RowReader& in);
    int EnhanceLv = 0;
    Rule<GeneContext> func;
  };
  bool Serves(int companion) const {
    return MercenaryIds.empty() || std::ranges::count(MercenaryIds, companion) > 0;
  }

  int id = 0;
  Rule<GeneContext> Condition;         // it is open
  std::vector<Step> EnhanceCondition;  // it may be enhanced to +1, +2 ...
  std::vector<std::string> EnhanceDesc;
  std::vector<int> MercenaryIds;           // whom it serves
  std::array<Id<ItemRow>, 4> DefaultGene;  // what its places show while they are empty
  std::string Galaxy, Describe, OpenDesc, MercenaryDesc;
};

// What four pieces of a quality activate: attributes, or a buff.
struct GeneSuite {
  void Read(RowReader& in);

  // How far it has grown at a level of its galaxy; 1 at +0.
  int StepAt(int level) const {
    return std::ranges::count_if(RaiseLv, [=](int from) { return from <= level; });
  }

  int ID = 0;
  std::string name, ActivateDesc;
  std::string Desc;  // what its buff does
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

// What orange pieces wake in the companion who leads, as long as they are worn.
struct LegendRow {
  static const RowTable<LegendRow> kTable;
  void Read(RowReader& in);

  static constexpr int kOrange = 5;
  static std::vector<const LegendRow*> Of(int companion);  // that it can have
  static bool IsWokenBy(const GeneContext::Piece& worn) { return worn.Quality >= kOrange; }

  int Companion = 0;         // whose it is; 0 = anybody's
  int Pieces = 1;            // that it needs
  Id<BuffRow> Mark, Effect;  // the effect gives the mark
  std::string Desc;
};

// What the worn pieces of a galaxy of that level add, with the suites that they activate. Only the
// captain has the effects of those.
CounterList<double> GainsOfGalaxy(int galaxy, int level, GeneContext& context, bool isCaptain);

// What the rules of god bodies know.
struct BodyContext {
  static void Describe(RuleBook<BodyContext>& book);

  int heroLevel = 1;
  int worn = 0;  // items of the suite
};

struct BodyRow {
  static const RowTable<BodyRow> kTable;  // by item
  void Read(RowReader& in);

  GrowthStep After(int level) const;  // its way to the next level, from 0 on
  GrowthStep ToSuffix(int opened, BodyContext& context) const;  // to the one after so many
  CounterList<double> GainsAt(int level, int opened) const;
  double PowerAt(int level, int opened, int heroLevel) const {
    return PowerOfGains(GainsAt(level, opened), heroLevel);
  }

  static constexpr int kPlaces = 6, kSuffixes = 5;
  struct Suffix {
    CounterList<double> gains;
    Rule<BodyContext> mayOpen;
  };
  int id = 0;
  int SuiteId = 0, Index = 0;  // its place
  int ShenTiType = 0;          // 1 defends, 2 attacks, 3 helps
  int NeedLevel = 1;
  CounterList<double> BaseAttributeList;
  std::array<Suffix, kSuffixes> suffixes;  // which open one after the other
  Rewards Decompose;                       // what it is broken down into
};

struct BodySuiteRow {
  static const RowTable<BodySuiteRow> kTable;
  void Read(RowReader& in);

  struct Tier {
    void Read(RowReader& in);
    Rule<BodyContext> Condition;
    int Count = 0;
    std::string Desc;
    CounterList<double> AttrList;
    Id<BuffRow> BuffId;
    int Fighting = 0;  // what the buff is worth
  };
  int id = 0, ShenTiType = 0;
  std::string name;
  std::vector<Tier> Attr;
  std::vector<Id<EffectRow>> EffectsIds;  // on what is worn, by the tiers that are active
};
