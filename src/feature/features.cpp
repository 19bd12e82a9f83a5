#include "feature/features.h"

#include "base/client.h"
#include "feature/arena/arena.h"
#include "feature/badge.h"
#include "feature/battlefield.h"
#include "feature/chat/barrage.h"
#include "feature/chat/chat.h"
#include "feature/cityService.h"
#include "feature/growth.h"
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
  client.Add<clsMailDataMgr>();
  client.Add<clsToplistMgr>();
  client.Add<clsTaskMgr>();
  client.Add<Growth>();
  client.Add<clsShopDataMgr>();
  client.Add<clsTeamMgr>();
  client.Add<clsAthleticsDataMgr>();
  client.Add<Battlefield>();
  const Client::Scope scope(client);
  OfferMethodView();
}
