#pragma once

#include <vector>

#include "core/closure.h"
#include "host/gui/node.h"

// Ready-made movements of panels. A node that is missing is left out; the operations that give an
// action back then only make it, to be put into another one. Speed is a factor of the time taken.
namespace Comp2DActionDataMgr {

using Callback = Closure<void()>;

Action GeneralGradientDisplay(const Ref<Node>& Parent, Callback CallBack = {},
                              double AlphaNum = 255);
Action GeneralGradientDisappear(const Ref<Node>& Parent, Callback CallBack = {});
Action GeneralScaleDisplay(const Ref<Node>& Parent, Callback CallBack = {}, double Scale = 1,
                           double Time = 0.5);
Action GeneralScaleDisappear(const Ref<Node>& Parent, Callback CallBack = {}, double Scale = 0.5);
// From the first scale over the second to the third.
Action GeneralScaleChange(const Ref<Node>& Parent, double Scale1, double Scale2, double Scale3,
                          Callback CallBack, double Speed);

void GeneralLeftPageAction(const std::vector<Ref<Node>>& Parents);  // appear one after the other
void GeneralScaleYFrame(const Ref<Node>& Parent, Callback CallBack = {}, double Speed = 1);
void GeneralScaleYFrameShirink(const Ref<Node>& Parent, Callback CallBack, double Speed);

// From one place over a second to the last. A loop repeats the moves and the call.
void GeneralMoveToFrame(const Ref<Node>& Parent, Vec2 Cur, Vec2 Max, Vec2 Fin, double Speed = 1,
                        Callback CallBack = {}, bool Loop = false);
void GeneralMoveSpeedToPanel(const Ref<Node>& Parent, Vec2 Cur, Vec2 Max, Vec2 Fin,
                             double Speed = 1, Callback CallBack = {}, bool Loop = false);
// To the last place, and swings once more about it.
void GeneralMoveSpeedAgainToPanel(const Ref<Node>& Parent, Vec2 Cur, Vec2 Max, Vec2 Again, Vec2 Fin,
                                  double Speed = 1, Callback CallBack = {}, bool Loop = false);
void GeneralMoveToAndAphaFrame(const Ref<Node>& Parent, Vec2 Cur, Vec2 Max, Vec2 Fin);

void GeneralCheckBtnAction(const Ref<Node>& Btn, bool IsCheck);  // the knob of a switch

}  // namespace Comp2DActionDataMgr
