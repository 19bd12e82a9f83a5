#pragma once

#include <vector>

#include "base/row/rowTable.h"
#include "record/item/reward.h"

// What friends bring each other: setting/friend_cfg.
struct FriendRules {
  static const OneRow<FriendRules> kTable;
  void Read(RowReader& in);

  struct PageGift {  // once, when so many have liked a player's page
    void Read(RowReader& in);

    double Likes = 0;
    Rewards Prize;
  };

  Rewards Gift;  // for a point
  std::vector<PageGift> PageGifts;
};
