#pragma once

#include <span>
#include <string>
#include <vector>

#include "base/row/rowTable.h"
#include "record/item/reward.h"

// The bounty hunter's sheets of setting/Hometown_cfg. Clients and the server read the same rows.

struct MissionRow;

// What each level of the building allows.
struct HunterLevelRow {
  static const RowTable<HunterLevelRow> kTable;
  void Read(RowReader& in);

  HunterLevelRow With(int talent) const;

  std::string AcceptBarrier(const MissionRow& mission, std::size_t running) const;  // or empty
  std::string RefreshBarrier(int refreshed) const;
  double TimeOf(const MissionRow& mission) const;  // seconds

  int MaxTask = 0;     // at a time
  int OpenTaskLv = 0;  // the highest tier
  int RefreshMax = 0;  // a day

 private:
  std::vector<int> m_Further;  // missions at a time, each by its highest tier
  int m_Shorter = 0;           // percent
};

struct MissionRow {
  static const RowTable<MissionRow> kTable;
  void Read(RowReader& in);

  struct Candidate {
    int id = 0, level = 0, rank = 0, stars = 0;
    double owner = 0;  // the uid of the friend whose companion it is; 0 = one's own
  };
  // The first that will do, another one for each that it asks for. Empty if somebody is lacking.
  std::vector<Candidate> Choose(std::span<const Candidate> candidates) const;

  // One more may go along, who brings the Earning: somebody whom the mission names, or else one of
  // a class, or anybody. Whoever is named and goes anyway brings it, too.
  bool IsHelpedBy(int companion) const;
  std::string Helpers() const;
  bool Takes(const std::vector<Candidate>& sent) const;  // all are needed, but one who helps
  bool Earns(const std::vector<int>& sent) const;

  int id = 0;
  int MissionId = 0;  // the same
  std::string name, Desc;
  std::string RequesDesc;  // whom it asks for
  std::string Diff;        // S, A or B
  int TalentId = 0;        // its tier
  double Time = 0;         // seconds
  Rewards Reward;
  ::Reward Earning{0, 0};
  double ConditonRate = 1;  // the chance of that

 private:
  struct Need {
    void Read(RowReader& in);
    bool IsMetBy(const Candidate& candidate) const;

    Value who;  // a companion, or any of a class
    int level = 0, rank = 0, stars = 0;
  };
  bool Fill(std::span<const Candidate> candidates, std::vector<Candidate>& chosen) const;

  std::vector<Need> Conditon;
  std::vector<int> NeedMids;
  Value m_HelpingClass;  // or none
};

// What it costs to take a friend's companion along, and what that brings his player: by the quality
// of his card, and by his level.
struct RentRow {
  static const RowTable<RentRow> kTable;
  void Read(RowReader& in);

  static double PriceOf(int companion, int level) { return MoneyAt(Of(companion).Rent, level); }
  static double PayOf(int companion, int level) { return MoneyAt(Of(companion).RentOut, level); }

 private:
  struct Band {
    void Read(RowReader& in);

    int Upper = 0;  // level
    double Money = 0;
  };
  static const RentRow& Of(int companion);
  static double MoneyAt(const std::vector<Band>& bands, int level);

  std::vector<Band> Rent, RentOut;  // by level, the last one also for those above
};
