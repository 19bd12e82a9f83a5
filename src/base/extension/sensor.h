#pragma once

namespace vorn_extools {

// The phone's motion sensor, which moves the background of the login view: while the app is in the
// foreground, each of its values raises "ShakingBg" with x, y, z, w on the UserHub.
void StartSensor(int type = 1);
void StopSensor();

}  // namespace vorn_extools
