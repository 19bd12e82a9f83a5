#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "combat/services.h"
#include "feature/goals.h"

class clsCompBaseUI;

Value OwnGuildUid();                        // 0 while the hero is in none
Goal WayToGuilds(const std::string& text);  // for such a hero

inline constexpr int kLongestNotice = 60;  // characters

// A guild, as its own window and the list of all show it.
struct GuildInfo {
  GuildInfo() = default;
  explicit GuildInfo(const Value& record);
  Table Row() const;  // for "common/person"

  Value GuildUid;
  std::string GuildName, ChairmanName, Notice;
  int Level = 0, PeopleNum = 0;
  double Recruittime = 0;  // seconds until it may invite the next one
  double Fighting = 0;
};

// What the client knows of the hero's guild.
class clsGuildDataMgr : public GuildService {
 public:
  clsGuildDataMgr();
  void ClearData() override { told = {}; }

  int LevelOfBuilding(int id) const;
  double GetRecruitTime() const { return told.recruitAt; }
  void UpdateRecruitTime(double seconds);
  int GetApplyCount() const { return told.ApplyCount; }  // who wants to join the hero's guild
  bool IsHead() const { return told.Position == kHead; }
  bool MayAccept() const { return IsHead() || told.Position == kDeputy; }
  void ShowMembers(clsCompBaseUI& part) const;  // the layout "guild/people"
  void ShowApplies(clsCompBaseUI& part) const;

  // Of the line-up against another guild.
  std::vector<int> GetEmbattle() const override { return told.Embattle; }
  Value GetSpyGuildPvpInfo() const override { return told.SpyGuildPvpInfo; }
  void SetSpyGuildPvpInfo(const Table& opponent) { told.SpyGuildPvpInfo = opponent; }

  enum Position { kHead = 1, kDeputy, kMember };
  enum MemberOper { kAppoint = 1, kDismiss };

 private:
  void UpdateApplyCount(int count);
  void RemoveGuildData();  // the hero is in none any more
  void ForgetGuild();
  void NoticeChange();

  void FillGuild(clsCompBaseUI& view);
  void ShowGuild(clsCompBaseUI& view, const std::shared_ptr<int>& tab) const;
  std::vector<Goal> Donations() const;
  std::vector<Goal> Buildings() const;
  int LevelsBuilt() const;  // of all buildings together
  void SeeBuildings() const;
  bool KnowsBuildings() const;
  bool HasNewBuilding() const;  // finished since the hero has looked at them
  std::vector<Goal> Events() const;

  // A member, or somebody who wants to be one.
  struct Person {
    explicit Person(const Value& record);

    Value Uid;
    std::string Name;
    int Level, Position;
    double Fighting;
    bool OnLine;
  };
  struct PersonActs;  // what can be done about him
  static void ShowPeople(clsCompBaseUI& part, const std::vector<Person>& people,
                         const Closure<PersonActs(const Person&)>& actsOn);
  struct Building {
    static constexpr int kMostLevel = 1000;  // that is believed

    explicit Building(const Value& record);

    int BId, Level;
    double EndTime;  // of the work on the next level; 0 = there is none
  };
  struct Event {
    explicit Event(const Value& record);

    double Time;
    std::string Text;
  };

  struct Told {
    Value ownUid = 0;  // of the guild that all of this is about
    GuildInfo guild;
    int GuildRank = 0;
    std::vector<Building> buildings;
    double recruitAt = 0;  // when its head may invite the next one
    std::vector<Person> members, applies;
    int Position = 0;                  // of the hero
    double Donate = 0, GuildCoin = 0;  // what it has given, and all together
    double Exploit = 0;                // the tokens that it has got for that
    int DonateCount = 0;               // today
    std::vector<Event> events;
    std::int64_t eventsSince = 0;
    int ApplyCount = 0;

    std::vector<int> Embattle;        // companions
    std::map<int, double> MerHpInfo;  // percent that is left of them
    Value SpyGuildPvpInfo;            // none before a duel
  } told;
};

clsGuildDataMgr& GuildDataMgr();
