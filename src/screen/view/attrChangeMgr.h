#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/module.h"
#include "core/nameMap.h"
#include "core/value.h"

class clsPlayerAttrUnit;

// A line of the pop-up: an attribute of the hero that has changed.
struct AttrChange {
  Name AttrKey;
  std::string ShowName;
  double PreVal = 0;
  double CurVal = 0;
  double ChangeVal = 0;
};

// Shows what the hero gained by new equipment or a new level. The kinds of change, "EQUIP_DRESS"
// and "LEVEL_UP", and the attributes that each lists are rows of ATTR_CHANGE_CFG.
class clsAttrChangeMgr : public Module {
 public:
  clsAttrChangeMgr();
  ~clsAttrChangeMgr() override;

  // Before and after a change: what has risen in between is shown.
  void RecordAttr(Name Type);
  bool HasRecord(Name Type) const { return m_AttrList.Find(Type) != nullptr; }
  void ShowRecordChanges(Name Type);
  // The server tells the changes itself, as a list of {Key, Value}. It may also take.
  void ShowSerChanges(Name Type, const Value& Changes);

  void ClearData() override;

 private:
  void QueueChangeView(std::vector<AttrChange> Changes);
  void ShowChangeView(const std::vector<AttrChange>& Changes);

  NameMap<NameMap<double>> m_AttrList;  // by kind, the values before
  std::unique_ptr<clsPlayerAttrUnit> m_Unit;
};

clsAttrChangeMgr& AttrChangeMgr();
