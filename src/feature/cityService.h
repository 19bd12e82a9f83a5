#pragma once

#include "base/client.h"
#include "core/closure.h"
#include "core/name.h"

// What features ask of the main city's screen. Elsewhere nothing shows, and `onEnd` runs at once.
class CityService : public Module {
 public:
  // A picture or a flash over the whole screen, or both.
  virtual void ShowPropagandaFrame(Name /*IconName*/, int /*FlashId*/,
                                   const Closure<void()>& onEnd) {
    onEnd();
  }
  virtual void ShowMenuPage(int /*Num*/) {}  // of the bar of features: 1 or 2
};

inline CityService& cityService() { return Client::Current().Get<CityService>(); }
