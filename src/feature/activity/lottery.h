#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/module.h"
#include "core/value.h"
#include "feature/activity/welfareRows.h"

class clsCompBaseUI;

// The draws that the player has made, by their kind, and the window in which he recruits.
class Lottery : public Module {
 public:
  Lottery();

  bool IsFirstLotteryTen() const;              // the first ten draws are still ahead
  int GetLotterytenSignCount(int type) const;  // draws left to the next tenth; 0 = it is unknown
  bool HasFreeTime() const;                    // a free draw is due
  const DrawRow& Recruiting() const;           // as the offer that runs has it
  GrowthStep StepOf(int type, int times) const;
  std::string UntilFree(int type) const;  // nothing once it is due

  // Who joins by a draw is greeted after it. False if none is under way.
  bool LeaveToDraw(const Value& companion);

  void ClearData() override;

 private:
  const DrawRow& RowOf(int type) const;
  bool IsFree(int type) const;
  void ShowDiscount(const clsCompBaseUI& city) const;
  void ShowDraws(const clsCompBaseUI& view) const;
  void Ask(clsCompBaseUI& view, int times);
  void Draw(int times);
  void ShowResult(const Table& RewardList);

  std::map<int, DrawRecord> told;
  bool m_IsDrawing = false;
  std::vector<Value> m_Newcomers;
};

Lottery& lottery();

Rewards PrizesOf(const Table& list);  // of a draw; the best ones shine
void ShowEquipDraws(clsCompBaseUI& view);
