#include "combat/services.h"

#include "base/client.h"

TeamService& teamService() { return Client::Current().Get<TeamService>(); }
ChatService& chatService() { return Client::Current().Get<ChatService>(); }
GuildService& guild() { return Client::Current().Get<GuildService>(); }
GuildBossService& guildBoss() { return Client::Current().Get<GuildBossService>(); }
Wounds& wounds() { return Client::Current().Get<Wounds>(); }
GodBodyService& godBodyService() { return Client::Current().Get<GodBodyService>(); }
LadderService& ladder() { return Client::Current().Get<LadderService>(); }
ExplorationService& exploration() { return Client::Current().Get<ExplorationService>(); }
FactionService& factions() { return Client::Current().Get<FactionService>(); }

double Wounds::LeftOf(StageType type, int companion) const {
  const auto found = m_Left.find(type);
  return found == m_Left.end() ? 100 : found->second(companion);
}
