#pragma once

#include <string>
#include <vector>

#include "base/row/rowTable.h"
#include "core/vec.h"

// A feature that unlocks.
struct FuncOpenRow {
  static const RowTable<FuncOpenRow> kTable;
  void Read(RowReader& in);

  static const FuncOpenRow* Find(const Value& feature);  // by id or by name; or none
  static const FuncOpenRow* OfView(::Name key);          // that such a window belongs to; or none
  const std::string& Title() const { return ShowName.empty() ? name : ShowName; }

  int id = 0;
  std::string name, ShowName;
  int TeamLvRe = 0;       // level of the hero at which it opens; 0 = by a quest
  bool IsRemind = false;  // its opening is announced
  ::Name Icon;
  ::Name View;             // its window: until then nothing leads there
  ::Name UIFile, BtnName;  // the layout with its button
  double LockScale = 1;
  std::vector<Vec2> PosLock, PosText;
  int FontSize = 14;
  std::string UnOpenHint = " ";
};
