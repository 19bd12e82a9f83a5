#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/row/rowTable.h"
#include "base/rule/rule.h"
#include "feature/quest/taskMgr.h"

class clsBaseFighter;

// What the rules of the extra buttons run on; exbtnFuncs.cpp says what they may ask and do.
struct ExBtnContext {
  static void Describe(RuleBook<ExBtnContext>& book);

  clsBaseFighter& OP;  // the hero
  // The quest for which the buttons are there, and what it wanted when they came.
  struct Data {
    int TaskId = 0;
    clsTaskMgr::Target Cond;
  };
  Data data = {};
};

using ExBtnRule = Rule<ExBtnContext>;

// An extra button: setting/exbtn_cfg.
struct ExBtnRow {
  static const RowTable<ExBtnRow> kTable;
  void Read(RowReader& in);

  int BtnId = 0;
  std::string BtnName, Desc;
  Name BgRes;  // shown where the button stands alone
  Name BtnRes, IconRes;
  Name UINode;           // of the scene's HUD
  int CDTime = 0;        // ms from tap to tap
  int MaxHit = 0;        // taps until it goes; 0 or less = no end
  ExBtnRule PreHitFunc;  // a tap counts unless it says false
  ExBtnRule HitFunc;
  std::map<int, ExBtnRule> Later;  // ms after the tap
  int BarTime = 0;                 // ms that the hero stands still for it
  ExBtnRule OnBarEnd;
};

// Buttons that come and go together.
struct ExBtnGroupRow {
  static const RowTable<ExBtnGroupRow> kTable;
  void Read(RowReader& in);

  Name BtnGoupName;
  int CheckType = 0;  // 1 = quests bring it
  Name SceneType;
  Id<QuestRow> TaskId;  // that needs them
  std::vector<Id<ExBtnRow>> BtnList;
  ExBtnRule CheckFunc;   // whether it is there
  ExBtnRule CreateFunc;  // fills the data
};
