#include "feature/features.h"

#include "base/client.h"
#include "feature/badge.h"
#include "feature/chat/barrage.h"
#include "feature/chat/chat.h"
#include "feature/cityService.h"
#include "feature/faction.h"
#include "feature/growth.h"
#include "feature/home/exploration.h"
#include "feature/home/homeTown.h"
#include "feature/item/itemFrames.h"
#include "feature/item/rewardFrame.h"
#include "feature/mail.h"
#include "feature/method.h"
#include "feature/quest/taskMgr.h"
#include "feature/ranking.h"
#include "feature/shop.h"
#include "feature/team/team.h"
#include "feature/unlock.h"

void AddFeatures(Client& client) {
  client.Add<clsFuncOpenDataMgr>();
  client.Add<CityService>();
  client.Add<ItemFrames>();
  client.Add<RewardFrame>();
  client.Add<clsRedDotMgr>();
  client.Add<clsChatMgr>();
  client.Add<clsBarrageMgr>();
  client.Add<clsFactionDataMgr>();
  client.Add<clsExploreData>();
  client.Add<clsHomeTownDataMgr>();
  client.Add<clsMailDataMgr>();
  client.Add<clsToplistMgr>();
  client.Add<clsTaskMgr>();
  client.Add<Growth>();
  client.Add<clsShopDataMgr>();
  client.Add<clsTeamMgr>();
  const Client::Scope scope(client);
  OfferMethodView();
}
