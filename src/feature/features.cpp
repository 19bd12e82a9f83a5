#include "feature/features.h"

#include "base/client.h"
#include "feature/activity/achievement.h"
#include "feature/activity/deals.h"
#include "feature/activity/festivals.h"
#include "feature/activity/loginPush.h"
#include "feature/activity/lottery.h"
#include "feature/activity/schedule.h"
#include "feature/activity/sevenDay.h"
#include "feature/activity/welfare.h"
#include "feature/arena/arena.h"
#include "feature/badge.h"
#include "feature/battlefield.h"
#include "feature/buttons/exbtnMgr.h"
#include "feature/chat/barrage.h"
#include "feature/chat/chat.h"
#include "feature/cityService.h"
#include "feature/faction.h"
#include "feature/friend/friend.h"
#include "feature/friend/page.h"
#include "feature/growth/companions.h"
#include "feature/growth/growth.h"
#include "feature/growth/heroGear.h"
#include "feature/growth/lineUp.h"
#include "feature/growth/skills.h"
#include "feature/growth/strong.h"
#include "feature/growth/weaponWindow.h"
#include "feature/guide/guideMgr.h"
#include "feature/guild/adventure.h"
#include "feature/guild/boss.h"
#include "feature/guild/dungeon.h"
#include "feature/guild/guildList.h"
#include "feature/guild/invitations.h"
#include "feature/home/exploration.h"
#include "feature/home/homeTown.h"
#include "feature/home/missions.h"
#include "feature/item/itemFrames.h"
#include "feature/item/rewardFrame.h"
#include "feature/mail.h"
#include "feature/manual.h"
#include "feature/notice.h"
#include "feature/play/adventures.h"
#include "feature/play/expedition.h"
#include "feature/play/method.h"
#include "feature/play/nest.h"
#include "feature/play/realm.h"
#include "feature/quest/npcTalk.h"
#include "feature/quest/taskMgr.h"
#include "feature/quest/taskViews.h"
#include "feature/ranking.h"
#include "feature/sceneLine.h"
#include "feature/settings.h"
#include "feature/shop/shop.h"
#include "feature/team/team.h"
#include "feature/titles.h"
#include "feature/unlock.h"

void AddFeatures(Client& client) {
  client.Add<clsFuncOpenDataMgr>();
  client.Add<CityService>();
  client.Add<clsRedDotMgr>();
  client.Add<ItemFrames>();
  client.Add<RewardFrame>();
  client.Add<clsTaskMgr>();
  client.Add<clsNpcTalkMgr>();
  client.Add<clsExBtnMgr>();
  client.Add<clsGuideMgr>();
  client.Add<clsChatMgr>();
  client.Add<clsBarrageMgr>();
  client.Add<clsFriendMgr>();
  client.Add<PlayerPage>();
  client.Add<clsGuildDataMgr>();
  client.Add<GuildInvitations>();
  client.Add<GuildList>();
  client.Add<clsGuildBossMgr>();
  client.Add<clsGuildDungeonMgr>();
  client.Add<clsFactionDataMgr>();
  client.Add<clsExploreData>();
  client.Add<clsHomeTownDataMgr>();
  client.Add<clsMailDataMgr>();
  client.Add<clsManualMgr>();
  client.Add<clsToplistMgr>();
  client.Add<Growth>();
  client.Add<Companions>();
  client.Add<HeroGear>();
  client.Add<Skills>();
  client.Add<Strong>();
  client.Add<WeaponWindow>();
  client.Add<clsShopDataMgr>();
  client.Add<Schedule>();
  client.Add<Deals>();
  client.Add<Achievements>();
  client.Add<SevenDay>();
  client.Add<Welfare>();
  client.Add<Festivals>();
  client.Add<Lottery>();
  client.Add<LoginPush>();
  client.Add<UpdateNotice>();
  client.Add<clsTeamMgr>();
  client.Add<clsAthleticsDataMgr>();
  client.Add<Battlefield>();
  const Client::Scope scope(client);
  OfferAdventures();
  OfferExpedition();
  OfferGuildAdventures();
  OfferLineUp();
  OfferMethodView();
  OfferMissionView();
  OfferNestView();
  OfferPlayerInfoView();
  OfferRealmView();
  OfferScenelineView();
  OfferSettingsView();
  OfferTaskViews();
  OfferTitleView();
}
