#pragma once

#include <map>
#include <string>
#include <string_view>

#include "base/module.h"
#include "base/row/rowTable.h"
#include "screen/view/viewCall.h"

// Something that a player can grow by.
struct StrongRow {
  static const RowTable<StrongRow> kTable;
  void Read(RowReader& in);

  int id = 0;
  std::string name;  // and how the names begin of what it adds to a companion
  std::string Text;
  Name Icon;
  ViewCall Opens;
  std::string Feature;  // that has to be open, if any
};

// Whether nobody who fights can get any further by it. False for what has no last step.
bool IsWayAtTop(std::string_view name);

// The list of them all: what his captain owes to each, and the way there.
class Strong : public Module {
 public:
  Strong();
  void ClearData() override { told = {}; }

 private:
  struct {
    std::map<int, double> shares;  // combat power, by row
  } told;
};
