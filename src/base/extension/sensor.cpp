/*
 * Passes the phone's sensor values on as an event, with the callback registered before the sensor
 * is started, and drops them while the app is in the background.
 */
#include "base/extension/sensor.h"

#include "base/client.h"
#include "base/extension/sdk.h"
#include "base/userHub.h"

void vorn_extools::StartSensor(int type) {
  host().phone.On("SensorResultCallback", [](const Args& args) {
    if (extension_sdktools().__HasEnterBackground) return;
    UserHub().DispatchEvent("ShakingBg"_n, args.From(1));  // without the sensor's type
  });
  host().phone.Ask("startSensor", {type});
}

void vorn_extools::StopSensor() { host().phone.Ask("stopSensor"); }
