#pragma once

#include <optional>

#include "base/clsCoreObj.h"
#include "base/keyedTimers.h"
#include "link/statMgr.h"

// The latency probe. It asks the server every five seconds and keeps an estimate of its clock. A
// link over which nothing is answered any more counts as lost.
class clsPingMgr : public clsCoreObj, public Module {
  GAME_CLASS(clsPingMgr, clsCoreObj)
  GAME_EVENT(CurrentPing)  // with the new latency, or how long there has been no answer

 public:
  static constexpr int kMostUnanswered = 3;  // probes, before the link is given up

  clsPingMgr();

  void SendPingTime();
  void ReceivePingTime(double SendPingTime, double ServerTime);  // ms

  double GetCurrentPing() const { return m_CurrentPing; }              // ms, one way
  double GetCurrentServerTime() const { return m_CurrentServerTime; }  // seconds

  // While on, the server is told each new latency.
  void SetUploadPingTime(bool on) { m_IsUploadPingTime = on; }
  bool IsUploadPingTime() const { return m_IsUploadPingTime; }
  void UploadPingTimeToServer() const;

  // Every third sample sends the scene's frame rate to the server's log.
  void CountFpsInfo();
  void GetSyncFpsInfo();
  void ClearFpsInfo() { m_Samples = {}; }

 private:
  double m_CurrentPing = 0;
  double m_CurrentServerTime = 0;
  int m_Unanswered = 0;                      // probes
  std::optional<std::int64_t> m_AnsweredAt;  // host's ms
  bool m_IsUploadPingTime = false;
  FpsSamples m_Samples;
  KeyedTimers m_Timers;
};

clsPingMgr& PingMgr();
