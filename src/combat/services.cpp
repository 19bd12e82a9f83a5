#include "combat/services.h"

#include "base/client.h"
#include "screen/view/popupMgr.h"

RewardService& rewardService() { return Client::Current().Get<RewardService>(); }
TeamService& teamService() { return Client::Current().Get<TeamService>(); }
ChatService& chatService() { return Client::Current().Get<ChatService>(); }
GuildService& guild() { return Client::Current().Get<GuildService>(); }
WeaponService& weaponService() { return Client::Current().Get<WeaponService>(); }
GodBodyService& godBodyService() { return Client::Current().Get<GodBodyService>(); }
LadderService& ladder() { return Client::Current().Get<LadderService>(); }
ExplorationService& exploration() { return Client::Current().Get<ExplorationService>(); }
StageBuffService& stageBuffs() { return Client::Current().Get<StageBuffService>(); }
FactionService& factions() { return Client::Current().Get<FactionService>(); }

void AddRewardPopup(const Table& rewards) {
  popupMgr().AddPopup(
      [rewards] { rewardService().ShowCountFrame(rewards, [] { popupMgr().EndPopupView(); }); });
}
