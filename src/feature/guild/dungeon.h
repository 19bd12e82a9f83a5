#pragma once

#include <map>

#include "base/module.h"
#include "core/table.h"

class clsCompBaseUI;

// How far the hero has come in the dungeons of the guilds, and how often a win still pays today.
class clsGuildDungeonMgr : public Module {
 public:
  clsGuildDungeonMgr();
  void ClearData() override { told = {}; }

  void ShowDungeon(clsCompBaseUI& page) const;

 private:
  struct Told {
    int ChallengeTime = 0, BuyChallengeTime = 0;
    std::map<int, int> SublineList;  // the hardest difficulty that is won, by dungeon
  } told;
};

clsGuildDungeonMgr& GuildDungeonMgr();
