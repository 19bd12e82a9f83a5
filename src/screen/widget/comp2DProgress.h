#pragma once

#include "core/closure.h"
#include "host/gui/sprites.h"
#include "screen/widget/comp2D.h"

// The bar of a value that might come blinks, beneath the one of what there is.
void BlinkAhead(ProgressBar& ahead);

// A bar that fills over time, perhaps several times over: gained experience.
class clsComp2DProgress : public clsComp2D {
  GAME_CLASS(clsComp2DProgress, clsComp2D)

 public:
  // Per cent of the way (more than 100 at its end), laps to go, shown value.
  using Progress = Closure<void(int Percent, int Laps, double Value)>;
  void OnCreate(Name ResName, Progress Callback = {}, Closure<void()> FinishCallback = {});

  void SetSize(double x, double y) override;
  void SetMaxValue(double Value) { m_Bar->SetMaxValue(Value); }
  double GetMaxValue() const { return m_Bar->GetMaxValue(); }
  void SetValue(double Value);
  double GetValue() const { return m_Bar->GetValue(); }

  // Goes to the value, past the full mark so many times. A lower value takes one pass anyway.
  void UpdateProgress(double Value, double Duration = 1, int FullTimes = 0);

  // A blinking second bar beneath, for a value that might come.
  void ShowEffect(double Value);
  void StopEffect();
  // A flash at the end of the bar; none removes it.
  void ShowProEffect(const Value& EffectId = {});

 private:
  struct Run {
    double end = 0;     // over all laps
    double change = 0;  // on the way there
    double target = 0;
    int laps = 0;
    int frames = 0;
    int frame = 0;
  };

  void Update();
  void PlaceHead();

  Ref<ProgressBar> m_Bar;
  Ref<ProgressBar> m_EffectBar;
  Ref<Flash> m_Head;
  Progress m_Callback;
  Closure<void()> m_FinishCallback;
  Run m_Run;
};
