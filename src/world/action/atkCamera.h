#pragma once

inline constexpr double AtkStepRad = 0.04;  // that the camera turns in a frame

// In how many such steps the camera follows a hero whose attack has moved it so far, while it looks
// `rad` away from the camera's yaw. 0 = it stays.
int AtkCameraSteps(double moved, double rad);
