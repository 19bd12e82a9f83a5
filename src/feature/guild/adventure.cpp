#include "feature/guild/adventure.h"

#include "feature/guild/boss.h"
#include "host/gui/buttons.h"
#include "record/userMgr.h"
#include "screen/view/uiMgr.h"

void OfferGuildAdventures() {
  uiMgr().Offer("GuildAdventureView"_n, "guild/adventure", [](clsCompBaseUI& view, const Args&) {
    if (!UserMgr().Hero()->GetGuildUid()) {
      uiMgr().ReleaseGuildAdventureView();
      return uiMgr().ShowGuildListView();
    }
    GuildBossMgr().AskForRanks();
    view.Follow(
        {"c_guild_get_boss"_n, "c_guild_boss_user_info"_n, "c_guild_get_attack_boss_rank"_n},
        [&view] { GuildBossMgr().ShowBoss(view.SetPart("Page"_n, "guild/boss")); });
  });
}
