#pragma once

#include <map>
#include <set>
#include <string>

#include "sim/practice/states.h"

class Account;

// By the id of the goal: its status and how far it is.
using Goals = std::map<int, std::pair<int, double>>;

// One time that an activity ran, as an account was in it.
struct DealTurn {
  LASTS(DealTurn, ActivityID, end, before, rests, taken, reached)
  int ActivityID = 0;                 // 0 = none: it never ends
  double end = 0;                     // until when it owes what is ready; 0 = no more
  std::map<int, double> before;       // what was done outside it, by deal
  bool rests = false;                 // it does not run: what was done in it, then
  std::map<int, int> taken, reached;  // how often, and how often it could have been
};

// What an account has done and claimed. What counts for a time is kept by that time, so that a
// clock that is wrong for an evening begins a page of its own.
struct Ledger {
  static constexpr std::string_view kKeptAs = "Ledger";
  explicit Ledger(const Account& me);
  void Read(RowReader& in);
  void Write(RowWriter& out) const;

  std::map<std::string, std::set<int>> taken;    // by the kind of goal
  std::map<std::string, std::set<int>> reached;  // and not yet taken
  std::map<int, int> clears;                     // by type of stage
  std::map<std::string, double> deeds;           // how often each was done

  struct SignMonth {
    LASTS(SignMonth, days, totals, shared, replenished)
    std::set<int> days, totals;  // signed; numbers of days whose reward has been paid
    std::set<int> shared;        // likewise, for telling others
    int replenished = 0;         // days that had been missed
  };
  std::map<int, SignMonth> signs;

  std::set<int> loginDays;  // game days
  std::set<int> returns;    // those of them on which it came back after a long time
  void NoteLogin();
  int LastLogin() const;    // none that a wrong clock has put into the future
  int DaysInARow(int last, int since = 0) const;
  int MostDaysInARow() const;
  double ReturnTime() const;  // the beginning of the day on which it came back lately; 0 = none
  // From when on what lasts for days counts. The clock may be behind a day that is known.
  double Begin() const;

  std::map<int, std::map<int, DealTurn>> turns;  // by page of deals, and TurnNumber
  Goals achievements;                            // as its client knows them

 private:
  bool IsReturn(int day) const;
  void BringFormerEvents(const std::map<int, std::map<int, double>>& before, int sevenDaysEdition);
};
