#include "feature/features.h"

#include "base/client.h"
#include "feature/chat/barrage.h"
#include "feature/chat/chat.h"
#include "feature/cityService.h"
#include "feature/growth.h"
#include "feature/friend/friend.h"
#include "feature/item/rewardFrame.h"
#include "feature/mail.h"
#include "feature/method.h"
#include "feature/ranking.h"
#include "feature/shop.h"
#include "feature/unlock.h"

void AddFeatures(Client& client) {
  client.Add<clsFuncOpenDataMgr>();
  client.Add<CityService>();
  client.Add<RewardFrame>();
  client.Add<clsChatMgr>();
  client.Add<clsBarrageMgr>();
  client.Add<clsFriendMgr>();
  client.Add<clsMailDataMgr>();
  client.Add<clsToplistMgr>();
  client.Add<Growth>();
  client.Add<clsShopDataMgr>();
  const Client::Scope scope(client);
  OfferMethodView();
  OfferPlayerInfoView();
}
