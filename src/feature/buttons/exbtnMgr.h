#pragma once

#include "core/nameMap.h"
#include "feature/buttons/exbtnRow.h"
#include "host/gui/node.h"
#include "screen/scene/services.h"

// The buttons that some quests add to the city's screen, for what is neither a fight nor a talk:
// gestures before an NPC, sweeping, fireworks, gathering.
class clsExBtnMgr : public ExBtnService {
 public:
  clsExBtnMgr();

  void CheckTaskBtn() override;  // soon, and once for several calls
  void ClearData() override;

 private:
  struct Btn {
    int HitCount = 0;
    std::int64_t ReadyAt = 0;  // host's ms
    Ref<Node> Obj;
  };
  struct Group {
    ExBtnContext::Data data;
    std::map<int, Btn> Btns;
  };

  void DoCheckTaskBtn();
  void CreateExBtnGroup(const ExBtnGroupRow& row, clsBaseFighter& hero);
  void DelExBtnGroup(Name GroupName);
  Ref<Node> CreateExBtn(const ExBtnRow& row, bool IsAlone);
  void OnExBtnClick(Name GroupName, const ExBtnRow& row);

  NameMap<Group> m_Groups;  // that show
  int m_Timer = 0;          // of the next check
};
