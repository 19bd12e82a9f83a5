#pragma once

#include "core/table.h"
#include "screen/widget/compBaseUI.h"
#include "screen/widget/mainNumberComp.h"

struct StageRow;

// The sweeping of a stage, perhaps for an item: what a frame shows of it. The first face tells what
// the stage may drop, the second one replays the sweeps one after the other.
class ItemSweep {
 public:
  ItemSweep(clsCompBaseUI& view, const StageRow& stage, int ItemId, double NeedAmount);

  // On the second face: a list of { info = rewards }, one a sweep.
  void StarSweep(clsCompBaseUI& view, bool isTenfold, const Value& ListReward);

 private:
  void ShowFace(bool isTenfold);
  void ShowMissing() const;
  void ShowHero();
  void EnterSweep();
  void NextSweep();
  void FillRow(const clsCompBaseUI& row, const Value& sweep) const;

  clsCompBaseUI* m_View;
  const StageRow& m_Stage;
  int m_ItemId;
  double m_NeedAmount;
  double m_Held;  // of the item, as far as the sweeps have shown
  Table m_Rewards, m_Rows;
  double m_Strength = 0, m_Exp = 0;  // likewise
  int m_Level = 1;
  std::unique_ptr<clsMainNumberComp> m_Stamina;
  int m_Learners = 0;  // companions who had something left to learn
};
