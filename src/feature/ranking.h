#pragma once

#include "base/module.h"
#include "feature/goals.h"
#include "feature/pageCache.h"

class clsCompBaseUI;

// The rankings: pages of records, by type. A record has the server's columns, and the texts that
// follow from them.
class clsToplistMgr : public Module {
 public:
  clsToplistMgr();

  // Raises "FreshTopListData" on UserHub() with type, records and page information: at once if the
  // page is held, else when it has come.
  void GetToplistData(int ToplistType, int Page);
  // The same for the rewards of the combat-power ranking, as "FightingRewardList".
  void GetFightingToplistData(int ToplistType, int Page);

  static std::string Num2String(const Value& value);  // the name of a difficulty

  void ClearData() override;

 private:
  static constexpr int kFightingRank = 1;  // its type
  std::vector<Goal> FightingPlaces();
  void FillView(clsCompBaseUI& view);
  void Turn(int type, int page);
  void ShowPage(clsCompBaseUI& view);

  int m_Type = 1, m_Page = 1;  // that the view shows
  int m_OwnRank = 0;           // there; 0 = none
  PageCache m_Pages{60}, m_RewardPages{60};
};

clsToplistMgr& ToplistMgr();

// What a page of the server's says, line by line, by its columns.
Table RecordsOf(const Table& Header, const Table& PageData);
