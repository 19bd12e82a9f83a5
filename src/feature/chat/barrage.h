#pragma once

#include <deque>
#include <memory>

#include "base/module.h"
#include "core/table.h"

class clsCompBaseUI;

// Short comments of those who watch, which cross the screen over a cut-scene. They are records
// { Msg, Type, LabTextColor }.
class clsBarrageMgr : public Module {
 public:
  clsBarrageMgr();
  ~clsBarrageMgr() override;
  void ClearData() override { HideBarrageView(); }

  void ShowBarrageView(int DramaId);  // only some cut-scenes have them
  void HideBarrageView();

 private:
  void AddBarrageMsg(const Table& barrageList);
  void AddPriorityBarrageMsg(const Table& BarrageMsg);
  void Fly();

  std::unique_ptr<clsCompBaseUI> m_View;
  std::deque<Value> m_Waiting, m_Canned;  // the next one first
  int m_Lane = 0;
};

clsBarrageMgr& BarrageMgr();
