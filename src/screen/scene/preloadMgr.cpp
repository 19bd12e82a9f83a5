#include "screen/scene/preloadMgr.h"

#include <utility>

#include "base/callout.h"
#include "base/client.h"
#include "base/const.h"
#include "base/userHub.h"
#include "screen/scene/services.h"

clsPreloadMgr& PreloadMgr() { return Client::Current().Get<clsPreloadMgr>(); }

void clsPreloadMgr::StartLoading(Closure<void(double)> OnCallback, Closure<void()> FinishCallback,
                                 const Args& Params) {
  ClearData();
  m_OnCallback = std::move(OnCallback);
  m_FinishCallback = std::move(FinishCallback);
  m_IsLoading = true;
  m_Steps.Start(Params, {.shapes = false, .effects = true, .replaysFrom80 = true});
  m_TimerId = callout().Call(Const::FPS_TIME, true, [this] { OnUpdate(); });
}

void clsPreloadMgr::OnUpdate() {
  const bool isDone = m_Steps.Step();
  if (!m_IsLoading) return;  // a message has led to the logout
  if (isDone) m_Steps.End();
  if (m_OnCallback) m_OnCallback(m_Steps.RoundedProgress());
  if (!isDone) return;
  callout().Remove(std::exchange(m_TimerId, 0));
  if (const auto finish = std::exchange(m_FinishCallback, nullptr)) {
    finish();
  } else {
    FinishHandle();
  }
}

void clsPreloadMgr::FinishHandle() {
  ClearData();
  UserHub().DispatchEvent("PlayStageLineEffect"_n);
  drama().RePlayerDrama();
}

void clsPreloadMgr::ClearData() {
  callout().Remove(std::exchange(m_TimerId, 0));
  m_Steps.End();
  m_OnCallback = nullptr;
  m_FinishCallback = nullptr;
  m_IsLoading = false;
}
