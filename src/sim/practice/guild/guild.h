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
  struct Building {
    LASTS(Building, Level, EndTime)

    int Level = 0;
    double EndTime = 0;  // of the work on the next one; 0 = there is none
  };
  LASTS(Guild, info, events, applicants, boss, GuildCoin, buildings)

  void Note(const std::string& event);

  Info info;
  std::vector<Event> events = {};         // the latest first
  std::vector<Account*> applicants = {};  // the oldest first
  GuildBoss boss = {};
  double GuildCoin = 0;  // its fund
  std::map<int, Building> buildings = {};
};

Guild* GuildOf(Account& me);                             // or none
Guild* FindGuild(PracticeServer& server, int GuildUid);  // or none
std::vector<Account*> MembersOf(PracticeServer& server, const Guild& guild);
// As clients get it, with what follows from its members.
Table InfoOfGuild(PracticeServer& server, const Guild& guild);
void TakeIn(Guild& guild, Account& who);
bool IsOfficer(const Guild& guild, const Account& member);  // its head or deputy
void TellGuild(Account& me, Guild& guild);
// Who has left a guild waits a while before the next one: 0 when that is over.
double SecondsToNextGuild(Account& me);
double SecondsToInvite(Account& me);  // the next one
bool HasJustLeftGuild(Account& me);   // refuses, and tells how long he waits

int GuildBuildingLevel(Guild& guild, int building);
Table BuildingsOf(Guild& guild);  // as clients get them

struct GuildClosed {  // there is no such guild any more
  int uid;
};

struct GuildJoined {};

bool IsBossFelled(Account& me);  // that of its guild, today
struct BossSeenFelled {};        // its client has been told

struct GuildInvited {  // an account that is in none
  int uid;
};
