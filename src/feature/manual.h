#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/module.h"
#include "base/row/rowTable.h"
#include "record/item/reward.h"

class clsCompBaseUI;

// An entry of the function manual: a feature, what opens it and what is to be done then.
struct ManualRow {
  static const RowTable<ManualRow> kTable;
  void Read(RowReader& in);
  Rewards GetRewards() const;

  int ID = 0;
  int SortedId = 0;
  std::string name, Condition;
  Name Icon, TinyIcon;
  bool EntranceEffect = false;  // a flash draws the eye to it
  int FuncId = 0;               // its feature, by setting/openfunc_cfg
  int Wins = 0;                 // stages to be won from then on

 private:
  std::vector<std::pair<Id<RewardRule>, int>> ReWardID;  // rules, and how often each
};

// The manual leads the player through the features one by one. The server tells how far each is.
class clsManualMgr : public Module {
 public:
  enum Status { BNOTOPEN, BOPEN, CANFINISH, FINISH };

  clsManualMgr();

  // The entry on which the view opens, and the one that the main city shows. 0 until the server has
  // told any.
  int DecideNum() const { return FirstWith({CANFINISH, BNOTOPEN, BOPEN}); }
  int DecideMainSceneNum() const { return FirstWith({BNOTOPEN, CANFINISH}); }
  bool IsDone() const;  // all of it
  // What the city says of an entry: when its feature opens, or what there is to do.
  std::string HintOf(const ManualRow& row) const;

  void ClearData() override { told = {}; }

 private:
  struct Entry {
    Entry() = default;
    explicit Entry(const Value& record)
        : Status(record["Status"_n].Int()), Wins(record["Targets"_n][1].Int()) {}

    int Status = BNOTOPEN, Wins = 0;
  };

  int StatusOf(const ManualRow& row) const;
  int FirstWith(std::initializer_list<Status> statuses) const;
  void ShowEntries(clsCompBaseUI& view);

  struct Told {
    std::map<int, Entry> entries;  // by id
  } told;
};

clsManualMgr& ManualMgr();
