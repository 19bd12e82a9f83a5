#pragma once

#include <vector>

#include "feature/guild/guild.h"

// All guilds, a page at a time, for a hero who is in none; and how he founds one.
class GuildList : public Module {
 public:
  GuildList();
  void ClearData() override { told = {}; }

 private:
  void Fill(clsCompBaseUI& view) const;
  void Show(clsCompBaseUI& view) const;

  struct Told {
    int Page = 1, GuildCount = 0;
    std::vector<GuildInfo> GuildInfos;  // of the page
  } told;
};
