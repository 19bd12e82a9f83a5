#include "feature/features.h"

#include "base/client.h"
#include "feature/badge.h"
#include "feature/buttons/exbtnMgr.h"
#include "feature/chat/barrage.h"
#include "feature/chat/chat.h"
#include "feature/cityService.h"
#include "feature/growth.h"
#include "feature/guide/guideMgr.h"
#include "feature/item/itemFrames.h"
#include "feature/item/rewardFrame.h"
#include "feature/mail.h"
#include "feature/manual.h"
#include "feature/method.h"
#include "feature/quest/npcTalk.h"
#include "feature/quest/taskMgr.h"
#include "feature/quest/taskViews.h"
#include "feature/ranking.h"
#include "feature/shop.h"
#include "feature/team/team.h"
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
  client.Add<clsMailDataMgr>();
  client.Add<clsManualMgr>();
  client.Add<clsToplistMgr>();
  client.Add<Growth>();
  client.Add<clsShopDataMgr>();
  client.Add<clsTeamMgr>();
  const Client::Scope scope(client);
  OfferMethodView();
  OfferTaskViews();
}
