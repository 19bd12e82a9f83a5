#include "host/scene/effect.h"

#include <algorithm>

Effect::Effect(Models* models, Name file, Name clip)
    : AnimNode(models, file, {&clip, 1}), m_ClipName(clip) {}

void Effect::Play(bool loop) {
  m_Loop = loop;
  Start(m_ClipName, false);
}

void Effect::OnEnd(Closure<void()> call) {
  SetEvent("__end__"_n, [this, call = std::move(call)](const Args&) {
    if (!m_Loop && GetParent() && call) call();
  });
}

Ref<EffectUnit> Effect::FirstUnit() { return IsNull() ? nullptr : &m_FirstUnit; }

double Effect::GuessLength(const ClipInfo& clip) const {
  constexpr double kLeast = 1000;
  return std::max(clip.m_LastVolumeKey, kLeast);
}
