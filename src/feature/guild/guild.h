#pragma once

#include "combat/services.h"
#include "feature/activity/goals.h"

class clsCompBaseUI;

// What the client knows of guilds: the hero's own, and the pages of those that he may join.
class clsGuildDataMgr : public GuildService {
 public:
  clsGuildDataMgr();
  void ClearData() override { told = {}; }

  int GetApplyCount() const { return told.ApplyCount; }  // who wants to join the hero's guild

  // Of the line-up against another guild.
  std::vector<int> GetEmbattle() const override;
  Value GetSpyGuildPvpInfo() const override { return told.SpyGuildPvpInfo; }
  void SetSpyGuildPvpInfo(const Table& opponent) { told.SpyGuildPvpInfo = opponent; }

  enum Position { kHead = 1, kDeputy, kMember };
  enum MemberOper { kAppoint = 1, kDismiss };

 private:
  void UpdateApplyCount(int count);
  void UpdateRecruitCount(int count);
  void RemoveGuildData();  // the hero is in none any more

  void FillGuild(clsCompBaseUI& view);
  void ShowGuild(clsCompBaseUI& view);
  void ShowMembers(clsCompBaseUI& view);
  void ShowApplies(clsCompBaseUI& view);
  std::vector<Goal> Donations() const;
  std::vector<Goal> Events() const;
  void FillGuildList(clsCompBaseUI& view);
  void ShowGuildList(clsCompBaseUI& view);

  struct Told {
    Table guild;  // the hero's; empty without one
    int GuildRank = 0;
    Table members, applies;
    int tab = 0;
    int Position = 0;                  // of the hero
    double Donate = 0, GuildCoin = 0;  // what it has given, and all together
    int DonateCount = 0;               // today
    Table events;
    std::int64_t eventsSince = 0;
    int ApplyCount = 0, RecruitCount = 0;
    int wishNews = 0, spyBonus = 0;  // for the badges

    int Page = 1, GuildCount = 0;
    Table GuildInfos;  // of the page

    Table Embattle, MerHpInfo;
    Value SpyGuildPvpInfo;  // none before a duel
  } told;
};

clsGuildDataMgr& GuildDataMgr();
