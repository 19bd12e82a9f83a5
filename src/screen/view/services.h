#pragma once

#include "base/module.h"
#include "core/value.h"
#include "screen/view/popupMgr.h"
#include "screen/widget/comp2D.h"

// What the HUD units and the records ask of rooms above them, one service for each neighbour. By
// itself a service knows of nothing; the neighbour installs its own with Client::Provide.

// The gate of features that unlock one by one. By itself it only keeps what the server tells.
class FuncOpenService : public Module {
 public:
  static constexpr int kOpen = 1;
  Table FuncOpenData;  // feature -> status

  virtual bool IsFuncOpen(const Value& feature) const { return FuncOpenData[feature] == kOpen; }
  virtual bool IsViewOpen(Name /*key*/) const { return true; }  // by its feature
  virtual void NewFuncOpen(const Value& feature, int status) { FuncOpenData.Set(feature, status); }
  virtual void Update(const Value& /*feature*/) {}   // its buttons, after a change of its status
  virtual Ref<clsComp2D> CheckOpen() { return {}; }  // opens the frame that announces a new feature

  void ClearData() override { FuncOpenData.Clear(); }
};

// The activities that run for some time only.
class ActivityService : public Module {
 public:
  virtual bool IsCheckActivityStatusById(int /*Sort*/, int /*ID*/ = 0) const { return false; }
};

// The screens that are about the hero's combat power: equipment and titles.
class HeroPowerService : public Module {
 public:
  virtual bool IsOpen() const { return false; }
};

// The companions' views.
class MercenaryService : public Module {
 public:
  virtual int GetMaxLv(int teamLevel) const { return teamLevel; }     // their highest level
  virtual int GetQualityNum(int /*MercenaryId*/) const { return 1; }  // 1 to 6
  // Whether nobody who fights can get any further by that way of setting/strong_info_cfg.
  virtual bool IsAtTop(std::string_view /*way*/) const { return false; }
  virtual bool HasData(const Value& /*MercenaryId*/) const { return false; }
  // Buffs that one of the hero's brings into each fight.
  virtual std::vector<int> GetEffects(int /*MercenaryId*/) const { return {}; }
  // True if a running draw takes it on itself to present the new companion.
  virtual bool LeaveToLottery(const Value& /*MercenaryId*/) { return false; }
  virtual Ref<clsComp2D> ShowMercenaryBirthView(const Value& /*MercenaryId*/) { return {}; }
  // A pop-up.
  virtual void ShowNewFashion(const Value& /*ItemId*/, const Value& /*MercenaryId*/,
                              int /*OwnedCount*/, const Value& /*BestId*/) {
    popupMgr().EndPopupView();
  }
};
