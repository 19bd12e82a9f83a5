#include "combat/battle/frameLoop.h"

#include <algorithm>

#include "base/battleClock.h"
#include "base/client.h"
#include "base/const.h"
#include "base/global.h"
#include "combat/battle/combatScene.h"

namespace {

const Name kSlowTimer = "ChangeUpdateRate", kFreeTimer = "ChangeUpdateRateOfFree";

}  // namespace

// Who is 20 frames behind stays behind.
void FrameLoop::OnUpdate() {
  constexpr int kMostLagMs = 20 * Const::FPS_UTIME;
  for (bool isOverdue = true; isOverdue;) {
    const std::int64_t now = host().time.NowMs();
    m_UpdateLastTime = m_UpdateLastTime.value_or(now) + Const::FPS_UTIME;
    const std::int64_t lag = now - *m_UpdateLastTime;
    m_Scene.Step();
    isOverdue = lag > 0 && lag < kMostLagMs && !global().IsLocalMode && !IsPause();
  }
}

bool FrameLoop::IsPause() const { return !m_Scene.HasTimer("Base3DSceneUpdate"_n); }

void FrameLoop::Pause(bool pause) {
  if (pause ? m_Pauses++ > 0 : m_Pauses == 0 || --m_Pauses > 0) return;
  battleClock().Hold(pause);
  Run(!pause);
  if (pause && !m_Scene.IsStepping()) OneStep();
}

// Slow motion ends with either: it would go on stepping a scene that is to rest.
void FrameLoop::Run(bool on) {
  EndSlowMotion();
  m_Scene.StartUpdate(on && m_Scene.GetHero());
}

void FrameLoop::OnHide() {
  EndSlowMotion();
  m_Pauses = 0;
  battleClock().Reset();
  m_UpdateLastTime.reset();
}

void FrameLoop::EndSlowMotion() {
  m_Scene.RemoveTimer(kSlowTimer);
  m_Scene.RemoveTimer(kFreeTimer);
  m_Slow.clear();
  m_Free.clear();
  m_Scene.m_ChangeUpdateFlag = false;
}

FrameLoop::Segments FrameLoop::SegmentsOf(std::span<const double> Rates,
                                          std::span<const double> FrameCounts) {
  Segments segments;
  if (Rates.size() != FrameCounts.size()) return segments;
  for (std::size_t i = 0; i < Rates.size(); ++i) segments.push_back({Rates[i], FrameCounts[i]});
  return segments;
}

// ---- The whole scene is slow

void FrameLoop::ChangeUpdateRate(std::span<const double> Rates,
                                 std::span<const double> FrameCounts) {
  if (IsHeld() || !m_Slow.empty()) return;
  if (!std::ranges::all_of(Rates, [](double rate) { return rate > 0; })) return;
  m_Slow = SegmentsOf(Rates, FrameCounts);
  if (!m_Slow.empty()) StartSlowSegment();
}

void FrameLoop::StartSlowSegment() {
  m_Scene.StartUpdate(false);
  m_Scene.CreateTimer(kSlowTimer, Const::FPS_TIME / m_Slow.front().rate, true, [this] {
    OnUpdate();
    if (CountStep(m_Slow, kSlowTimer)) StartSlowSegment();
  });
}

// ---- All but the free are

void FrameLoop::ChangeUpdateRateOfFree(std::span<const double> Rates,
                                       std::span<const double> FrameCounts, bool isHeroFree) {
  if (IsHeld() || !m_Free.empty()) return;
  m_Free = SegmentsOf(Rates, FrameCounts);
  if (m_Free.empty()) return;
  m_Scene.m_ChangeUpdateFlag = true;
  m_Scene.m_UpdateFreeUids.clear();
  if (isHeroFree && m_Scene.GetHero()) m_Scene.m_UpdateFreeUids = {m_Scene.GetHero()->GetUid()};
  StartFreeSegment();
}

// The others move in its first step, and then whenever the rate has added up to a whole one.
void FrameLoop::StartFreeSegment() {
  const double rate = m_Free.front().rate, length = rate > 0 ? 1 / rate : 0;
  m_Scene.StartUpdate(false);
  m_Scene.CreateTimer(kFreeTimer, Const::FPS_TIME, true,
                      [this, length, wait = length, isFirst = true]() mutable {
                        const bool isDue = length > 0 && --wait <= 0;
                        if (isDue) wait += length;
                        m_Scene.m_AllFreeFlag = std::exchange(isFirst, false) || isDue;
                        OnUpdate();
                        if (CountStep(m_Free, kFreeTimer)) StartFreeSegment();
                      });
}

bool FrameLoop::CountStep(Segments& segments, Name timer) {
  if (segments.empty() || --segments.front().steps > 0) return false;  // empty: the step ended it
  segments.pop_front();
  m_Scene.RemoveTimer(timer);
  m_Scene.m_ChangeUpdateFlag = !m_Free.empty();
  if (m_Slow.empty() && m_Free.empty()) Run(true);
  return !segments.empty();
}
