#pragma once

#include <map>
#include <string>
#include <vector>

#include "sim/practiceServer.h"

// The boss that a guild fights today.
struct GuildBoss {
  LASTS(GuildBoss, day, felled, hp, hurt)

  int day = 0;
  int felled = 0;  // before it
  double hp = 0;
  std::map<int, double> hurt;  // by the uid of whoever did it
};

struct Guild {
  LASTS(Guild, info, events, applicants, boss)

  void Note(const std::string& event);

  Table info;                            // as clients get it, and the DeputyUid
  std::vector<Table> events = {};        // the latest first
  std::vector<Caller*> applicants = {};  // the oldest first
  GuildBoss boss = {};
};

Guild* GuildOf(Caller& me);  // or none
std::vector<Caller*> MembersOf(PracticeServer& server, const Guild& guild);
