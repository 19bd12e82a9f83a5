#pragma once

#include <map>
#include <set>
#include <string>

#include "sim/practice/states.h"

// By the id of the goal: its status and how far it is.
using Goals = std::map<int, std::pair<int, double>>;

// What an account has done and claimed.
struct Ledger {
  LASTS(Ledger, taken, clears, deeds, signDays, signMonth, loginDay, targetRun)

  std::map<std::string, std::set<int>> taken;  // by the kind of goal
  std::map<int, int> clears;                   // by type of stage
  std::map<std::string, double> deeds;         // how often each was done
  std::set<int> signDays;                      // of one month
  int signMonth = 0, loginDay = 0;
  struct TargetRun {
    LASTS(TargetRun, ActivityID, before)

    int ActivityID = 0;
    std::map<int, double> before;  // what had been done when it began, by target
  } targetRun;
  Goals achievements, sevenDays, targets;  // as its client knows them
};
