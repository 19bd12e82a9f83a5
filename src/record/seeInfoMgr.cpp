/*
 * Answers requests for another player's details from a short-lived cache or from the server. A
 * request first drops expired entries, then either raises that player's own event with the cached
 * page or sends a message. AddPlayerSeeInfoData stores arriving details and raises the same event,
 * so whoever asked listens in one way for both cases.
 */
#include "record/seeInfoMgr.h"

#include "base/since.h"
#include "core/text.h"
#include "link/networkMgr.h"

namespace {

constexpr int kCacheSeconds = 60;

Name EventOf(const Value& Uid) { return "c_get_player_seeinfo" + Uid.ToText(); }

}  // namespace

clsPlayerSeeInfoDataMgr& PlayerSeeInfoDataMgr() {
  return Client::Current().Get<clsPlayerSeeInfoDataMgr>();
}

void clsPlayerSeeInfoDataMgr::GetPlayerSeeInfoData(const Value& Uid, bool UnNeedOnline) {
  CheckTimeOut();
  const Value page = m_PlayerSeeInfoData[Uid]["PageCache"_n];
  if (page && !UnNeedOnline) return DispatchEvent(EventOf(Uid), {page});
  networkMgr().SendPto(UnNeedOnline ? "s_get_player_seeinfobyuid"_n : "s_get_player_seeinfo"_n,
                       {"c_get_player_seeinfo"_n, "c_feedback_message"_n}, {}, {Uid});
}

void clsPlayerSeeInfoDataMgr::AddPlayerSeeInfoData(Table HeroInfo, const Value& ShapeCacheId,
                                                   const Value& MercenaryInfo,
                                                   const Value& GalaxyInfo) {
  const Value given = HeroInfo["Uid"_n];
  // A uid that comes as text becomes a number, and this one form is the key in both tables and
  // part of the event's name.
  const Value uid = given.IsText() ? text::ToNumber(given.Text()) : given;
  HeroInfo.Set("MercenaryInfos"_n, MercenaryInfo);
  HeroInfo.Set("GalaxyInfos"_n, GalaxyInfo);
  Table entry = GetAllPlayerSeeInfoData(uid);
  if (entry.Empty()) entry.Set("RefreshTime"_n, host().time.Wall());
  entry.Set("PageCache"_n, HeroInfo);
  m_PlayerSeeInfoData.Set(uid, entry);
  // A new table replaces the old one, so the player before is forgotten.
  m_AllZoneMercenary = Table{{uid, HeroInfo}};

  DispatchEvent(EventOf(uid), {HeroInfo, ShapeCacheId});
  DispatchEvent(event_c_get_player_seeinfo, {uid});
}

void clsPlayerSeeInfoDataMgr::CheckTimeOut() {
  for (const auto& [uid, entry] : m_PlayerSeeInfoData) {
    const auto since = static_cast<std::int64_t>(entry["RefreshTime"_n].Number());
    // An entry aged 59 seconds stays, one aged 60 goes.
    if (WallSince(since) >= kCacheSeconds) m_PlayerSeeInfoData.Set(uid, {});
  }
}

void clsPlayerSeeInfoDataMgr::CleanAllZoneMercenary(const Value& Uid) {
  Uid ? m_AllZoneMercenary.Set(Uid, Table()) : m_AllZoneMercenary.Clear();
}
