#pragma once

#include <map>
#include <optional>
#include <set>
#include <vector>

#include "core/closure.h"
#include "sim/practiceServer.h"

// What a player has of his faction, and of its battle.
struct FactionMember {
  static constexpr std::string_view kKeptAs = "FactionMember";
  void Read(RowReader& in) {
    int week = 0;
    double contri = 0;  // as accounts kept those of one week, and only the monsters beaten
    FIELDS(in, id, weeks, exp, win, fail, killp, killm, isSignedUp, isInLobby, place, fightCounts,
           captain, week, contri);
    in.IgnoreRest();
    if (contri > 0) weeks[week] = contri;
    if (week) win = killm;
    if (exp > 0) return;  // accounts have not always kept it
    for (const auto& [which, sum] : weeks) exp += sum;
  }
  void Write(RowWriter& out) const {
    WRITE_FIELDS(out, id, weeks, exp, win, fail, killp, killm, isSignedUp, isInLobby, place,
                 fightCounts, captain);
  }

  int id = 0;
  std::map<int, double> weeks;  // contributions; those of a past one until it has been paid
  double exp = 0;               // all contributions that there have been
  double win = 0, fail = 0;     // fights
  double killp = 0, killm = 0;  // players and monsters that it has beaten

  double Contri() const {
    const auto now = weeks.find(PracticeServer::ThisWeek());
    return now == weeks.end() ? 0 : now->second;
  }
  bool isSignedUp = false;
  bool isInLobby = false;       // or in a fight that began there
  int place = 0;                // that nobody else of its side has there
  bool fightCounts = false;     // until the battle in which it has begun is over
  ObjUid foe = 0;               // the monster of the lobby that it fights
  std::map<int, double> rests;  // companions that have lost, and until when
  int captain = 0;              // whom it had before the battle
};

// The battles of a week that are over, the latest first.
struct FactionWeek {
  LASTS(FactionWeek, week, count, battles)

  struct Battle {
    LASTS(Battle, time, scores, points)

    double time = 0;
    std::map<int, double> scores;     // by faction
    std::map<double, double> points;  // by the uid of whoever has fought
  };
  int week = 0, count = 0;
  std::vector<Battle> battles;
};

void TellFaction(Account& me);
// The best of all members who have some figure.
Table RankMembers(PracticeServer& server, int page,
                  const Closure<std::optional<double>(Account&)>& figure);
