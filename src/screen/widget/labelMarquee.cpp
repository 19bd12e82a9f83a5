#include "screen/widget/labelMarquee.h"

#include "base/client.h"
#include "base/const.h"

LabelMarquee::~LabelMarquee() { host().time.Remove(m_Timer); }

void LabelMarquee::Start(const Ref<Label>& label, Closure<void()> onWhole) {
  host().time.Remove(m_Timer);
  m_Label = label;
  m_OnWhole = std::move(onWhole);
  label->ShowFirst(0);
  m_Timer = host().time.Call(Const::FPS_TIME, true, [this, shown = std::size_t{0}]() mutable {
    m_Label->ShowFirst(++shown);
    if (m_Label->Layout().glyphs.size() < shown) Finish();
  });
}

void LabelMarquee::Finish() {
  if (!m_Timer) return;
  host().time.Remove(std::exchange(m_Timer, 0));
  m_Label->ShowFirst({});
  m_OnWhole();
}
