#include "feature/features.h"

#include "base/client.h"
#include "feature/item/rewardFrame.h"
#include "feature/mail.h"
#include "feature/ranking.h"

void AddFeatures(Client& client) {
  client.Add<RewardFrame>();
  client.Add<clsMailDataMgr>();
  client.Add<clsToplistMgr>();
}
