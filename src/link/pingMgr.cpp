/*
 * Measures latency with timed probes and treats silence as a lost link. Each probe carries the
 * host's time. ReceivePingTime takes it back with the server's time, sets latency and clock, and
 * clears the count of unanswered probes that SendPingTime raises and checks. Frame rate samples go
 * to the server by a separate path.
 */
#include "link/pingMgr.h"

#include "base/client.h"
#include "base/const.h"
#include "base/envConst.h"
#include "base/global.h"
#include "base/messages.h"
#include "core/text.h"
#include "link/networkMgr.h"

clsPingMgr& PingMgr() { return Client::Current().Get<clsPingMgr>(); }

clsPingMgr::clsPingMgr() {
  constexpr double PING_TEST_INTERVAL = 5;
  m_Timers.Create("Probe"_n, PING_TEST_INTERVAL, true, [this] { SendPingTime(); });
  // Between answers the clock runs on by frame steps; each answer overwrites it, so drift does not
  // build up.
  m_Timers.Create("Clock"_n, Const::FPS_TIME, true,
                  [this] { m_CurrentServerTime += Const::FPS_TIME; });
  networkMgr().AddEvent(NetworkMgr::NETEVENT_CONNECTED, "clsPingMgr"_n, [this] { SendPingTime(); });
}

void clsPingMgr::SendPingTime() {
  if (global().STOP_STARTWAIT_OUTTIME) {
    m_Unanswered = 0;
    return;
  }
  const std::int64_t now = host().time.NowMs();
  const bool isAway = !networkMgr().IsConnected();
  if (m_AnsweredAt && (isAway || m_Unanswered > 0)) {
    DispatchEvent(event_CurrentPing, {now - *m_AnsweredAt});
  }
  // If probes 1, 2 and 3 stay unanswered, the fourth call closes the link instead of sending. The
  // count restarts at zero, so a new link gets its full three.
  if (isAway || m_Unanswered >= kMostUnanswered) {
    m_Unanswered = 0;
    return isAway ? void() : networkMgr().StopReconnect();
  }
  ++m_Unanswered;
  for_caller().Send("s_send_ping_time"_n, {now});
}

void clsPingMgr::ReceivePingTime(double SendPingTime, double ServerTime) {
  m_AnsweredAt = host().time.NowMs();
  // Half the round trip: sent at 1000 and answered at 1080 gives 40.
  m_CurrentPing = (static_cast<double>(*m_AnsweredAt) - SendPingTime) / 2;
  m_CurrentServerTime = ServerTime / 1000;
  m_Unanswered = 0;
  DispatchEvent(event_CurrentPing, {m_CurrentPing});
  UploadPingTimeToServer();
}

void clsPingMgr::UploadPingTimeToServer() const {
  if (!m_IsUploadPingTime || !for_caller().Has("s_up_ping_time"_n)) return;
  for_caller().Send("s_up_ping_time"_n, {m_CurrentPing});
}

void clsPingMgr::CountFpsInfo() {
  if (m_Samples.Take() && m_Samples.count >= 3) GetSyncFpsInfo();
}

void clsPingMgr::GetSyncFpsInfo() {
  if (!EnvConst().IS_CHECKFPS) return;
  const std::string line =
      text::Format("Act=SceneFps,Level=%d,SceneId=%d,AvgFps=%d",
                   {HeroLevelForStat(), m_Samples.sceneId, m_Samples.Average()});
  ClearFpsInfo();
  for_caller().Send("s_lua_error"_n, {line});
}
