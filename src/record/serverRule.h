#pragma once

#include <vector>

#include "base/row/rowTable.h"

// What the game server measures of a player: "Level", { "GetStar", 1 } or { "GetPassStage", 1, 15
// }.
struct MeasureRow {
  void Read(RowReader& in);

  Name word;          // the server's
  int arguments = 0;  // that a rule adds
  Value detail;       // what else it is told
  int Total = 0;      // the argument that the progress of a goal runs up to; 0 = none
  bool Anew = false;  // of an event counts only what is done in it
};
using Measures = RowTable<MeasureRow>;

// A rule that the server works out and the client only shows: an entry of its table's list of
// measures, and what the rule adds, as in { 56, 30 }.
struct ServerRule {
  explicit ServerRule(const Measures& table) : measures(&table) {}
  void Read(RowReader& in);

  explicit operator bool() const { return entry > 0; }
  const MeasureRow& Measure() const { return measures->At(entry); }
  bool IsWhole() const;  // unless its table is damaged: then nobody fulfils it
  double Total() const;  // 0 without one

  const Measures* measures;
  int entry = 0;
  std::vector<Value> arguments;
};
