// What holds for the whole stay on a server: time, latency, stamina, lines, feedback.

#include <algorithm>

#include "base/setting.h"
#include "base/timeMgr.h"
#include "core/literal.h"
#include "link/pingMgr.h"
#include "record/messageMgr.h"
#include "record/rpc/rpc.h"
#include "record/sceneLineMgr.h"
#include "record/seeInfoMgr.h"
#include "record/userMgr.h"
#include "screen/view/settingDataMgr.h"

namespace {

// Takes in server messages that are not tied to one scene and hands each to the manager that keeps
// its state. Times outside 0 to the year 10000 are dropped here, so TimeMgr never gets one from
// this handler. The stamina handler later reads that clock to plan its next request, and so
// depends on it being set. Scene lines, the recharge list and feedback end in events, raised after
// the data is ready for their listeners.
void c_send_time(const std::string& Type, int ID, double Time, const Value& /*Other*/) {
  constexpr double kYear10000 = 253'402'300'800;  // no calendar goes further
  if (Time >= 0 && Time < kYear10000) TimeMgr().UpdateTimeData(Type, ID, Time);
}

void c_receive_ping_time(double SendPingTime, double ServerTime) {
  PingMgr().ReceivePingTime(SendPingTime, ServerTime);
}

void c_client_stat(int StatId, const Value& NumList, const Value& /*StrList*/) {
  // Only the frame rate statistic is used, and only if it brings a first number.
  if (StatId != clsStatMgr::kFps || !NumList[1]) return;
  settingDataMgr().SettingData.SetServerRecommendQuality(NumList[1].Int());
}

// Keeps the time of the next regain and plans a request for then. At full stamina the time is
// still stored, but no new request is planned.
void c_strength_info(double Num) {
  clsUserData* const hero = UserMgr().Hero();
  if (!hero) return;
  hero->SetStrengthRegainTime(Num);
  if (hero->GetStrength() >= CONST()["STRENGTH_CONST"]["MAX_REGAIN_STRENGTH"].Number()) return;
  // A time in the past must not start a loop of requests.
  constexpr double kSoonest = 1, kLatest = 24 * 60 * 60;
  // The timer has one name and is removed before it is made again, so repeated messages leave one
  // request pending.
  rpc().timers.Remove("Strength"_n);
  // A time 5 seconds past waits 1 second; one two days ahead waits 86400, a single day.
  rpc().timers.Create("Strength"_n, std::clamp(Num - TimeMgr().GetTime(), kSoonest, kLatest), false,
                      [] { for_caller().Send("s_strength_info"_n); });
}

void c_get_scene_line_info(int CurSceneId, int CurLineId, const Value& List) {
  Table lines;
  for (const auto& [place, line] : List) {
    lines.Push(Table{{"Id", place},
                     {"SceneId", line["SceneId"]},
                     {"LineId", line["LineId"]},
                     {"Status", line["Status"]},
                     {"Name", "分线" + place.ToText()}});
  }
  SceneLineMgr().SetCurSceneId(CurSceneId);
  SceneLineMgr().SetCurLineId(CurLineId);
  SceneLineMgr().SetLines(lines);
  // Comes last, so that listeners find the new ids and the new lines together.
  SceneLineMgr().DispatchEvent("UpdateSceneline"_n);
}

// "A = 1 B = { 2 }" as a table, an empty one if anything in it is no such definition.
Table ReadDefinitions(const std::string& text) {
  Table defined;
  // A failure halfway clears what was already read, so the caller gets all definitions or none.
  try {
    LiteralReader reader;
    reader.Open(text, "c_chunk");
    while (reader.Peek()) {
      const std::string_view name = reader.TakeWord();
      reader.Expect('=');
      defined.Set(name, reader.ReadValue());
      // Separators may be left out: "A = 1, B = 2; C = 3" and "A = 1 B = 2" both read.
      if (!reader.Take(';')) reader.Take(',');
    }
  } catch (const AssertError&) {
    defined.Clear();
  }
  return defined;
}

// The text is read as plain definitions, never run. Only RECHARGELIST is used; without it, or with
// a text above 262144 bytes, no event is raised.
void c_chunk(const std::string& ChunkStr) {
  constexpr std::size_t kMostBytes = 256 << 10;
  if (ChunkStr.size() > kMostBytes) return;
  const Value list = ReadDefinitions(ChunkStr)["RECHARGELIST"];
  if (list) UserMgr().DispatchEvent("RechargeList"_n, {list});
}

void c_feedback_message(const Value& MsgId, const Value& Msg, const Value& /*CallbackID*/) {
  // A newer server may have more to say.
  if (MessageMgr().GetMsgById(MsgId)) MessageMgr().AddMessageById(MsgId, Msg);
  // Raised even for an id without a text of its own.
  UserMgr().DispatchEvent("FeedBackMessage"_n, {MsgId, Msg});
}

void c_get_player_seeinfo(const Value& HeroInfo, const Value& ShapeCacheId,
                          const Value& MercenaryInfo, const Value& GalaxyInfo) {
  PlayerSeeInfoDataMgr().AddPlayerSeeInfoData(HeroInfo.AsTable(), ShapeCacheId, MercenaryInfo,
                                              GalaxyInfo);
}

}  // namespace

void InstallOtherHandlers() {
  INSTALL_HANDLER(c_send_time);
  INSTALL_HANDLER(c_receive_ping_time);
  INSTALL_HANDLER(c_client_stat);
  INSTALL_HANDLER(c_strength_info);
  INSTALL_HANDLER(c_get_scene_line_info);
  INSTALL_HANDLER(c_chunk);
  INSTALL_HANDLER(c_feedback_message);
  INSTALL_HANDLER(c_get_player_seeinfo);
}
