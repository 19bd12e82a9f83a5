#pragma once

#include <map>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "combat/services.h"
#include "feature/arena/arenaTable.h"
#include "screen/scene/loadingArena.h"

class clsCompBaseUI;

// The hero's place in the arena and those whom it may challenge, as the server has told them.
// Badges hear "ATHLETICS_UPDATE", "AthleticsReward" and "AthleticsIntegral" on EventMgr().
class clsAthleticsDataMgr : public LadderService {
 public:
  clsAthleticsDataMgr();

  int GetRank() const { return told.Rank; }  // -1 = unranked
  int GetSection() const { return told.Section; }

  Value GetAhtleticsDataByRankId(int Section, int Rank) const override;
  std::optional<ArenaRanks> GetArenaRanks() const override;
  void ShowAthleticsShareUI(int Rank, int Section) override;
  void ClearData() override;

 private:
  using Place = std::pair<int, int>;  // section and rank

  // For the loading screen of a duel.
  struct Loading : ArenaService {
    explicit Loading(const clsAthleticsDataMgr& arena) : owner(arena) {}
    Duel GetDuel() const override;
    Value GetModelAttachs(const Value& MercenaryId, bool IsRobot) const override;
    const clsAthleticsDataMgr& owner;
  };

  struct Own {
    int MaxRank = 0, MaxSection = 0, LeftTimes = 0, ChallengeCD = 0, BuyTimes = 0, Fought = 0;
  };
  void KeepOwn(const Table& info);

  enum PrizeKind { kForDuels, kForRank };
  static const std::vector<ArenaTable::Prize>& Prizes(PrizeKind kind);
  bool IsEarned(PrizeKind kind, int index) const;
  bool IsCheckIntegral() const;  // one waits to be taken
  void TakePrize(PrizeKind kind, int index);
  Rewards RewardsFor(PrizeKind kind, int index) const;

  ArenaTable::Rung OwnRung() const { return {told.Section, told.Rank}; }
  void Challenge(int Section, int Rank);
  void BuyTry() const;

  void FillView(clsCompBaseUI& view);
  void ShowOpponents(clsCompBaseUI& view);
  void ShowOwn(clsCompBaseUI& view) const;
  void ShowRaise(clsCompBaseUI& view);  // the way into the upper section
  void ShowPrizes(clsCompBaseUI& view);
  void ShowReports(clsCompBaseUI& view);

  struct Told {
    int Rank = -1, Section = 1;  // -1 = unranked
    Own own;
    std::set<int> taken[2];            // prizes, by kind; they count from 1
    std::map<Place, Table> opponents;  // as Simulation::opponent has them
    std::vector<Place> offers, raises;
    std::vector<int> Embattle;   // the hero's companions in a duel
    std::vector<Table> reports;  // oldest first
  } told;
  ArenaRanks m_Duel;  // the last one that was chosen here
  Loading m_Loading{*this};
};

clsAthleticsDataMgr& AthleticsDataMgr();
