#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/module.h"
#include "combat/battle/stage/chests.h"
#include "core/table.h"

class clsCompBaseUI;

// The duel of two players in real time, as the server leads through it: a frame before each bout,
// one after it, and at last the report. Its window has the search for an opponent.
class Battlefield : public Module {
 public:
  Battlefield();
  ~Battlefield() override;

  void ClearData() override;

  // What shows over a duel, also over one of the factions, until the next frame or scene.
  clsCompBaseUI& Open(const std::string& layout, Name layer, const Table& texts);
  void Close();
  void Rest(bool rests);  // the battle, from the word of a bout to its beginning

 private:
  // The window, in battlefieldView.cpp.
  void OfferView();
  void FillView(clsCompBaseUI& view);
  void ShowStanding(const clsCompBaseUI& view) const;
  void ShowTeam(clsCompBaseUI& view);
  void ListCandidates(clsCompBaseUI& view, std::size_t place);
  const std::vector<int>& Team() const;
  void ShowSearch(const clsCompBaseUI& view) const;
  void ShowReports(clsCompBaseUI& frame) const;
  std::vector<Chest> Chests() const;

  struct Told {
    int Rank = 1, Ranking = 0;  // the tier, and the place
    int Score = 0, FightCount = 0, WinCount = 0;
    int CurGameId = 0;      // the season; 0 = none runs
    double RemainTime = 0;  // seconds until it ends, or until the next one begins
    int RemainMode = 0;     // which of the two, as DuelSeasonRow::Change
    std::vector<int> Team;  // who fights for the hero, in their order
    int HallGameId = 0;     // a season, and its best
    Table Infos;
    std::vector<Table> Reports;  // the newest last
    struct Boxes {
      int duels = 0, taken = 0;  // as bits
    };
    std::map<int, Boxes> boxes;  // of the day and of the week
  } told;
  std::vector<int> m_Chosen;                 // the team that the player has put together since
  std::optional<std::int64_t> m_SeeksSince;  // ms: an opponent
  std::unique_ptr<clsCompBaseUI> m_Frame;    // the one that shows
  bool m_IsResting = false;
};
