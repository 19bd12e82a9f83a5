#pragma once

#include <array>
#include <vector>

#include "feature/growth/fightingCal.h"
#include "feature/growth/growthStep.h"

// How companions grow, as the tables have it. Clients and the server read the same rows.

// ---- Of a companion, by the row of 佣兵表

std::string NameOfCompanion(int companion);  // empty if there is none, as a server may tell
std::string NamesOfCompanions(const std::vector<int>& companions);  // "烈风、小满"
int CompanionOfCard(int ItemId);                                    // 0 if it is none
int CardOf(int companion);                                          // the item that brings it
int FragmentOf(int companion);  // and of what that card, or a star, is made
// So many percent of attack, by which its blows go; and of health as well.
AttributeGains AttackOf(int companion, double percent);
AttributeGains StrengthOf(int companion, double percent);

// ---- Its rank, from four pieces that are used up

struct CompanionRankRow {
  static const RowTable<CompanionRankRow> kTable;  // by the rank that they lead to
  void Read(RowReader& in);
  static const CompanionRankRow* After(int rank);  // none at the top

  static constexpr int kPieces = 4;
  int NeedLevel = 1;
  std::array<Id<ItemRow>, kPieces> Items;  // all different

  bool Has(int ItemId) const;
  std::string Barrier(int level) const;
};
bool IsWorn(const Value& pieces, int ItemId);  // among the Items of a companion
constexpr double kPercentOfRank = 5, kPercentOfPiece = 1;

// ---- Its stars, from fragments

struct CompanionStarRow {
  static const RowTable<CompanionStarRow> kTable;  // by the star that they lead to
  void Read(RowReader& in);

  static GrowthStep After(int companion, int star);
  static constexpr int kMost = 5;

  int Fragments = 0;
};
constexpr double kPercentOfStar = 8;
