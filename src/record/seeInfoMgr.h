#pragma once

#include "record/recordMgr.h"

// The details of other players, kept for a minute. Besides its own event with the uid it raises
// one for each player, "c_get_player_seeinfo" followed by the uid, with the details and the look.
class clsPlayerSeeInfoDataMgr : public clsManager {
  GAME_CLASS(clsPlayerSeeInfoDataMgr, clsCoreObj)
  GAME_EVENT(c_get_player_seeinfo)

 public:
  // The answer comes as the player's event. `UnNeedOnline` always asks the server, and also finds a
  // player who is not online.
  void GetPlayerSeeInfoData(const Value& Uid, bool UnNeedOnline = false);
  void AddPlayerSeeInfoData(Table HeroInfo, const Value& ShapeCacheId, const Value& MercenaryInfo,
                            const Value& GalaxyInfo);
  void CheckTimeOut();

  // { RefreshTime, PageCache }, or an empty table.
  Table GetAllPlayerSeeInfoData(const Value& Uid) const {
    return m_PlayerSeeInfoData[Uid].AsTable();
  }
  // The details that came last, if they are this player's; or an empty table.
  Table GetAllZoneMercenary(const Value& Uid) const { return m_AllZoneMercenary[Uid].AsTable(); }
  void CleanAllZoneMercenary(const Value& Uid = {});

 private:
  Table m_PlayerSeeInfoData;
  Table m_AllZoneMercenary;
};

clsPlayerSeeInfoDataMgr& PlayerSeeInfoDataMgr();
