#pragma once

#include <vector>

#include "feature/guild/guild.h"

// The guilds that want to have the hero, who is in none; and how the head of his own invites
// others.
class GuildInvitations : public Module {
 public:
  GuildInvitations();
  void ClearData() override { told = {}; }

  void SetCount(int count);
  void OfferIn(clsCompBaseUI& list) const;  // the window of all guilds, over which they show

 private:
  void Fill(clsCompBaseUI& frame) const;

  struct Told {
    int count = 0;
    std::vector<GuildInfo> guilds;
  } told;
};

GuildInvitations& guildInvitations();

// The button by which the head of a guild invites a player who has none. Nobody else sees it.
void OfferInvitation(clsCompBaseUI& view, Name button, const Table& player);
