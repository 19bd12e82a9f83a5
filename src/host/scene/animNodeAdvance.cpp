#include <algorithm>
#include <cmath>
#include <limits>

#include "host/app.h"
#include "host/scene/animNode.h"
#include "host/scene/models.h"

namespace {

// Times are whole millionths of a ms: how a frame is cut into steps must not decide whether a key
// is reached.
constexpr double kParts = 1e6;

double Rounded(double ms) { return std::round(ms * kParts) / kParts; }

}  // namespace

void AnimNode::Start(Name clip, bool loop) {
  if (IsNull()) return;
  std::erase_if(m_Effects, [](StartedEffect& started) {
    started.isCurrent = false;
    if (started.delByChange) started.effect->Detach();
    return started.delByChange;
  });
  ++m_Play;
  m_Loop = loop;
  m_Ended = true;  // what has played so far
  m_SpeedScale = 1;
  m_Wanted = clip;
  if (!m_Loading && !Lacks(clip)) TakeUpWanted();
}

void AnimNode::ResetPlay() {
  ++m_Play;
  m_Clip = nullptr;
  ++m_Changes;
  m_Wanted.reset();
  m_SpeedScale = 1;
  m_Time = 0;
  ClearEvents();
  DetachAll();
  RestoreVolumes();
  for (const auto& [name, info] : m_Infos) info->m_Speeds = info->m_SpeedKeys;
}

void AnimNode::TakeUpWanted() {
  m_Clip = &InfoFor(*m_Wanted);
  ++m_Changes;
  m_Wanted.reset();
  m_Ended = false;
  m_ReportedScale = 1;
  m_ReportedShare = -1;
  Rewind();
}

void AnimNode::Rewind() {
  m_Time = m_QuietUntil = 0;
  m_PassedMs = -1;
  m_ReportedRoot = {};
}

void AnimNode::Seek(double ms) {
  if (!m_Clip || m_Wanted) return;
  ++m_Play;
  m_Ended = false;
  m_QuietUntil = 0;
  m_Time = std::clamp(ms, 0.0, m_Clip->GetOriTime());
  m_PassedMs = m_Time;
  m_PassedOrder = std::numeric_limits<unsigned>::max();
  m_ReportedRoot = m_Clip->m_Root.Blend(m_Time, {});
}

void AnimNode::SetAutoUpdate(bool on) {
  m_AutoUpdate = on;
  if (on && m_Models) m_Models->KeepUpdated(*this);
}

void AnimNode::Advance(double ms) {
  if (m_Loading || ms <= 0) return;
  if (!m_Effects.empty()) AdvanceEffects(ms);
  if (m_Wanted) {
    if (Lacks(*m_Wanted)) {
      const std::string text = "no clip " + m_Wanted->Str() + " in " + m_File.Str();
      m_Wanted.reset();
      Fire("__error__"_n, {text});
      return;
    }
    TakeUpWanted();
  }
  if (m_Ended || !m_Clip) return;
  const double to = Rounded(m_Time + ms * m_SpeedScale * m_QuietRate);
  if (to >= m_QuietUntil) return PlayOn(ms);
  m_Time = to;
}

void AnimNode::PlayOn(double ms) {
  m_QuietUntil = 0;
  double left = ms * m_SpeedScale;
  do {
    const double end = m_Clip->GetOriTime();
    const auto* const speed = m_Clip->m_Speeds.UpTo(m_Time);
    const auto* const nextSpeed = m_Clip->m_Speeds.NextAfter(m_Time);
    const double rate = speed ? speed->second : 1;
    const double stop = nextSpeed ? std::min(nextSpeed->first, end) : end;
    double to = m_StepEnd = Rounded(m_Time + left * rate);
    if (to < stop) {
      left = 0;
    } else {
      if (stop > m_Time) left -= (stop - m_Time) / rate;
      to = stop;
    }
    if (!FireCues(to)) return;
    m_Time = to;
    if (to < end) continue;

    if (!ReportMovement() || !ReportCamera()) return;
    if (m_Loop) {
      Rewind();
      m_StepEnd -= end;
    } else {
      m_Ended = true;
    }
    if (!Fire("__end__"_n, {}) || m_Ended) return;
  } while (left * kParts > 1);
  if (ReportMovement() && ReportCamera()) LookAhead();
}

void AnimNode::LookAhead() {
  if (m_Clip->HasMovement()) return;
  const auto* const speed = m_Clip->m_Speeds.UpTo(m_Time);
  const auto* const nextSpeed = m_Clip->m_Speeds.NextAfter(m_Time);
  const Cue* const cue = m_Clip->CueAfter(m_PassedMs, m_PassedOrder);
  const double end = m_Clip->GetOriTime();
  m_QuietUntil = std::min({end, nextSpeed ? nextSpeed->first : end, cue ? cue->ms : end});
  m_QuietRate = speed ? speed->second : 1;
}

bool AnimNode::FireCues(double until) {
  while (const Cue* const next = m_Clip->CueAfter(m_PassedMs, m_PassedOrder)) {
    if (next->ms > until) break;
    const Cue cue = *next;  // a handler may add others
    m_PassedMs = cue.ms;
    m_PassedOrder = cue.order;
    m_Time = std::max(m_Time, cue.ms);
    if (cue.effect) {
      StartEffect(*cue.effect);
    } else if (!Fire(cue.event, {cue.data})) {
      return false;
    }
  }
  return true;
}

bool AnimNode::ReportMovement() {
  const Vec3 root = m_Clip->m_Root.Blend(m_Time, {});
  const double scale = m_Clip->m_Scales.Blend(m_Time, 1);
  const double share =
      m_Clip->m_HeightShares.Empty() ? -1 : m_Clip->m_HeightShares.Blend(m_Time, 0);
  const Vec3 moved = root - m_ReportedRoot;
  if (moved == Vec3() && scale == m_ReportedScale && share == m_ReportedShare) return true;
  m_ReportedRoot = root;
  m_ReportedScale = scale;
  m_ReportedShare = share;
  return Fire("__transform__"_n, {moved.x, moved.y, moved.z, scale, share});
}

bool AnimNode::ReportCamera() {
  const auto* const key = m_Clip->m_Cameras.UpTo(m_Time);
  if (!key) return true;
  const auto* const next = m_Clip->m_Cameras.NextAfter(m_Time);
  const double until = next ? next->first : m_Clip->GetOriTime();
  const double progress = until > key->first ? (m_Time - key->first) / (until - key->first) : 1;
  return Fire("__anicamera__"_n, {key->second.source, key->second.target, progress});
}

void AnimNode::SetEvent(Name event, EventHandler handler) {
  if (IsNull()) return;
  m_Handlers[event] = std::move(handler);
}

bool AnimNode::Fire(Name event, std::initializer_list<Value> args) {
  const EventHandler* const handler = m_Handlers.Find(event);
  if (!handler || !*handler) return true;
  const unsigned play = m_Play;
  m_Models->GetApp().Guard([&] { (*handler)(Args(args)); });
  return play == m_Play && !IsFreed();
}

void AnimNode::StartEffect(const EffectStart& start) {
  if (!PlaysEffect(start)) return;
  const Ref<SceneNode> place = start.socket.Empty() ? this : Child(start.socket);
  const Hold<Effect> effect = m_Models->CreateEffect(start.file, start.clip);
  if (!place || !effect) return;
  place->AddChild(effect);
  effect->SetPosition(start.position);
  effect->SetRotation(start.rotation);
  effect->SetScale(start.scale);
  effect->SetAutoUpdate(!start.relyUpdate);
  effect->OnEnd([ended = effect.Get()] { ended->Detach(); });
  effect->Play();
  effect->SetSpeedScale(start.speed);
  m_Effects.push_back({effect, true, start.delByChange, start.relyUpdate});
}

void AnimNode::AdvanceEffects(double ms) {
  std::erase_if(m_Effects, [](const StartedEffect& started) {
    return !started.effect || !started.effect->GetParent();
  });
  for (const StartedEffect& started : m_Effects) {
    if (started.relyUpdate) started.effect->Advance(ms);
  }
}

void AnimNode::ClearEffects() {
  std::erase_if(m_Effects, [](const StartedEffect& started) {
    if (started.isCurrent) started.effect->Detach();
    return started.isCurrent;
  });
}
