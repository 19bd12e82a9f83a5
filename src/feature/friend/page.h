#pragma once

#include <functional>
#include <map>

#include "base/module.h"
#include "core/table.h"
#include "feature/goals.h"

class clsCompBaseUI;

// The page of a player: what he tells of himself, what his friends have written, who fights for
// him, and whom all like best. The client knows the one that it shows.
class PlayerPage : public Module {
 public:
  PlayerPage();
  void ClearData() override;

  void Fill(clsCompBaseUI& view, const Value& Uid);  // the layout "friend/page"

 private:
  struct Tab;
  static const Tab kTabs[];

  void Open(const Value& Uid);
  bool IsOwn() const;
  void SetOwn(Name field, const Value& value);
  void FillButtons(clsCompBaseUI& view);
  void Show(clsCompBaseUI& view);
  void FillTabs(clsCompBaseUI& view);
  void ShowWords(clsCompBaseUI& view);
  void ShowCompanions(clsCompBaseUI& view);
  void ShowRanking(clsCompBaseUI& view);
  void ShowGifts(clsCompBaseUI& view);
  int GiftsWaiting() const;

  struct Told {
    Value uid;                                      // whose it is
    Table profile;                                  // empty until it has come
    std::map<double, Table, std::greater<>> words;  // by id, the latest first
    Table companions, ranking;
    std::size_t tab = 0;
  } told;
  GoalStates m_Gifts;  // for the likes of the hero's own
};

PlayerPage& playerPage();
