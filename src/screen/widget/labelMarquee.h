#pragma once

#include "core/closure.h"
#include "host/gui/label.h"

// Shows a label's text letter by letter.
class LabelMarquee {
 public:
  LabelMarquee() = default;
  LabelMarquee(const LabelMarquee&) = delete;
  LabelMarquee& operator=(const LabelMarquee&) = delete;
  ~LabelMarquee();

  void Start(const Ref<Label>& label, Closure<void()> onWhole);
  void Finish();  // the whole text at once
  bool IsRunning() const { return m_Timer != 0; }

 private:
  Ref<Label> m_Label;
  Closure<void()> m_OnWhole;
  int m_Timer = 0;
};
