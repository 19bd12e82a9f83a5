#pragma once

#include <optional>
#include <set>
#include <string>
#include <vector>

#include "combat/services.h"
#include "feature/guild/bossRow.h"

class clsCompBaseUI;

// The boss that the hero's guild fights today: how it stands, who has hurt it most, and which of
// the hero's companions have fallen there.
class clsGuildBossMgr : public GuildBossService {
 public:
  clsGuildBossMgr();

  int GetBossId() const override;
  Table GetBossExtra() const override;
  double GetBossHp() const override { return told.Hp; }

  void Clear();  // the hero has left the guild
  void ClearData() override { told = {}; }

  void ShowBoss(clsCompBaseUI& page) const;
  void AskForRanks() const;
  std::string DescribeFight() const;  // the last one, and what it has brought

 private:
  const GuildBossRow* GetRow() const { return GuildBossRow::kTable.Find(told.Id); }
  const GuildBossRow::Kind* GetBossCfg() const;
  void UpdateNotice() const;
  void ForgetRanks();      // those of another day or guild
  double OwnHurt() const;  // today, as the guild counts it

  struct Rank {
    explicit Rank(const Value& record)
        : index(record["index"_n].Int()),
          Uid(record["Uid"_n]),
          Name(record["Name"_n].Text()),
          Hurt(record["Hurt"_n].Number()) {}

    int index;
    Value Uid;
    std::string Name;
    double Hurt;
  };
  struct Told {
    int Id = 0, Cur_level = 0, Max_level = 0, Type = 0;
    double Hp = 0, Starttime = 0;
    bool Isfighting = false, Iswin = false;
    int BossChallengeNum = 0;                         // fights of today
    std::optional<std::set<int>> MercenaryListOfDie;  // none before the server has told
    Table FightMercenarys;                            // who has fought the last one
    std::vector<Rank> ranks;
    std::int64_t ranksSince = 0;
    double ownHurtBefore = 0;  // the fight
  } told;
};

clsGuildBossMgr& GuildBossMgr();
