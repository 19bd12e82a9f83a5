#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/module.h"
#include "combat/battle/stage/chests.h"
#include "core/table.h"

class clsCompBaseUI;

// The duel of two players in real time, as the server leads through it: a frame before each bout,
// one after it, and at last the report. What else the battlefield tells is only raised.
class Battlefield : public Module {
 public:
  Battlefield();
  ~Battlefield() override;

  void ClearData() override;

 private:
  clsCompBaseUI& Open(const std::string& layout, Name layer, const Table& texts);
  void Close();

  void FillView(clsCompBaseUI& view);
  std::vector<Chest> Chests() const;

  struct Told {
    int Score = 0, FightCount = 0, WinCount = 0;
    int CurGameId = 0;  // the season; 0 = none runs
    Table Infos;        // the best of the last one
    struct Boxes {
      int duels = 0, taken = 0;  // as bits
    };
    std::map<int, Boxes> boxes;  // of the day and of the week
  } told;
  std::unique_ptr<clsCompBaseUI> m_Frame;  // the one that shows
};
