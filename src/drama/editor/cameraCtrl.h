#pragma once

#include "screen/widget/comp2D.h"

// Steers the camera by hand while it follows nobody: W, A, S, D, Q and E fly it, a drag with the
// right button turns it round what it looks at, and the wheel pushes it there.
class clsCompCameraCtrl : public clsComp2D {
  GAME_CLASS(clsCompCameraCtrl, clsComp2D)

 public:
  void OnCreate();  // over the whole screen
  void OnUpdate();  // one frame of the flight

 private:
  double DELTA = 50;  // world units a frame; the keys plus and minus change it
};
