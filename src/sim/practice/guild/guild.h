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
  struct Info {
    LASTS(Info, GuildUid, GuildName, ChairmanUid, ChairmanName, DeputyUid, Level, Notice)

    int GuildUid = 0;
    std::string GuildName;
    double ChairmanUid = 0;    // 0 = he has yet to come
    std::string ChairmanName;  // until then
    double DeputyUid = 0;      // 0 = none
    int Level = 1;
    std::string Notice;
  };
  struct Event {
    LASTS(Event, Time, Text)

    double Time = 0;
    std::string Text;
  };
  LASTS(Guild, info, events, applicants, boss)

  void Note(const std::string& event);

  Info info;
  std::vector<Event> events = {};        // the latest first
  std::vector<Caller*> applicants = {};  // the oldest first
  GuildBoss boss = {};
};

Guild* GuildOf(Caller& me);                              // or none
Guild* FindGuild(PracticeServer& server, int GuildUid);  // or none
std::vector<Caller*> MembersOf(PracticeServer& server, const Guild& guild);
// As clients get it, with what follows from its members.
Table InfoOfGuild(PracticeServer& server, const Guild& guild);
void TakeIn(Guild& guild, Caller& who);

struct GuildClosed {  // there is no such guild any more
  int uid;
};

struct GuildJoined {};

struct GuildInvited {  // an account that is in none
  int uid;
};
