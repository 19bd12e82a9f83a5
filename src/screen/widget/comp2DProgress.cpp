/*
 * A bar that runs to a new value, over full laps if need be, with a second bar beneath it that
 * blinks ahead to a coming value. UpdateProgress lays the run out as one straight way and starts a
 * timer; Update takes a frame of it, folds it back into the bar's range and reports. SetValue
 * serves both direct and running changes, ends the preview and moves the effect at the head of the
 * fill.
 */
#include "screen/widget/comp2DProgress.h"

#include <algorithm>
#include <cmath>

#include "base/const.h"
#include "core/math.h"
#include "screen/widget/resMgr.h"

void BlinkAhead(ProgressBar& ahead) {
  ahead.SetAlpha(180);
  // Stops the earlier loop, so that repeated calls do not pile up blinks.
  ahead.StopActions();
  ahead.RunAction(action::Sequence({action::FadeTo(1, 50), action::FadeTo(1, 180)}), true);
}

void clsComp2DProgress::OnCreate(Name ResName, Progress Callback, Closure<void()> FinishCallback) {
  clsComp2D::OnCreate();
  const Hold<ProgressBar> effectBar = resMgr().CreateProgress(ResName, false);
  const Hold<ProgressBar> bar = resMgr().CreateProgress(ResName, false);
  effectBar->SetVisible(false);
  AddChild(effectBar);
  AddChild(bar);
  m_EffectBar = effectBar;
  m_Bar = bar;
  m_Callback = std::move(Callback);
  m_FinishCallback = std::move(FinishCallback);
}

void clsComp2DProgress::SetSize(double x, double y) {
  m_Bar->SetSize(x, y);
  m_EffectBar->SetSize(x, y);
}

void clsComp2DProgress::SetValue(double Value) {
  m_Bar->SetValue(Value);
  m_Bar->SetVisible(true);
  m_EffectBar->SetVisible(false);
  PlaceHead();
}

void clsComp2DProgress::PlaceHead() {
  // x counts from the bar's middle: a width of 200 and a share of 0.75 give 50.
  m_Head->SetPosition(m_Bar->GetSize().w * (m_Bar->Share() - 0.5), 0);
}

void clsComp2DProgress::UpdateProgress(double Value, double Duration, int FullTimes) {
  const double full = GetMaxValue();
  const double from = GetValue();
  const double target = std::min(Value, full);
  // A target below the present value can only be reached through a full bar, so at least one pass
  // is made.
  const int passes = target < from ? std::max(FullTimes, 1) : FullTimes;
  const int frames = static_cast<int>(std::ceil(Duration * Const::FPS));
  const double end = target + full * passes;
  // With a maximum of 100, going from 80 to 30 in one pass ends at 130, a way of 50.
  m_Run = {end, end - from, target, FullTimes, frames};

  RemoveTimer("UpdateProgress"_n);
  CreateTimer("UpdateProgress"_n, Const::FPS_TIME, true, [this] { Update(); });
  Update();
}

void clsComp2DProgress::Update() {
  // The node may have gone with its tree; OnDestroy then clears the timer and neither progress
  // callback is called.
  if (!GetUiParent()) return OnDestroy();
  const Run run = m_Run;
  const int frame = ++m_Run.frame;
  const bool isOver = frame > run.frames;
  const double full = GetMaxValue();
  // Counted from the end, so that a full bar is full to the last digit, not empty again.
  const double left = isOver ? 0 : run.change * (run.frames - frame) / run.frames;
  const double way = run.end - left;
  // One less than the rounded-up share: a way of 100 out of 100 still shows 100, while 130 has one
  // pass behind it and shows 30.
  const double passes = full > 0 ? std::max(std::ceil(way / full) - 1, 0.0) : 0;
  SetValue(isOver ? run.target : way - passes * full);
  // Before the callbacks, since either may start a new run.
  if (isOver) RemoveTimer("UpdateProgress"_n);

  if (m_Callback) {
    const double percent = run.frames > 0 ? 100.0 * frame / run.frames : 100;
    // Kept from going below 0, as the forced pass is not counted in laps.
    const int laps = std::max(run.laps - static_cast<int>(passes), 0);
    m_Callback(static_cast<int>(math::Round(percent)), laps, GetValue());
  }
  // The callback above may have destroyed the widget.
  if (isOver && m_FinishCallback && !IsDestroyed()) m_FinishCallback();
}

void clsComp2DProgress::ShowEffect(double Value) {
  if (Value == 0 || Value == GetValue()) return;
  // A preview that fills the bar hides the real one, so that the blinking shows over its whole
  // length.
  m_Bar->SetVisible(Value < GetMaxValue());
  m_EffectBar->SetMaxValue(GetMaxValue());
  m_EffectBar->SetValue(Value);
  m_EffectBar->SetVisible(true);
  BlinkAhead(*m_EffectBar);
}

void clsComp2DProgress::StopEffect() {
  m_EffectBar->StopActions();
  m_EffectBar->SetVisible(false);
  m_Bar->SetVisible(true);
}

void clsComp2DProgress::ShowProEffect(const Value& EffectId) {
  m_Head->RemoveFromParent();
  // An empty id only takes the old effect away.
  if (!EffectId) return;
  const auto [flash, clip] = resMgr().CreateGuiFlash(EffectId);
  AddChild(flash);
  m_Head = flash;
  PlaceHead();
  m_Head->Play(clip, false);
}
