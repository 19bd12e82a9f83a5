#pragma once

#include "base/client.h"
#include "core/handle.h"
#include "core/name.h"

class clsComp2D;

// What features ask of the main city's screen. Elsewhere nothing shows.
class CityService : public Module {
 public:
  // A picture or a flash over the whole screen, or both.
  virtual Ref<clsComp2D> ShowPropagandaFrame(Name /*IconName*/, int /*FlashId*/) { return {}; }
  virtual void ShowFuncSoonOpenView(int /*FuncId*/) {}  // tells when a closed feature opens
  virtual void ShowMenuPage(int /*Num*/) {}             // of the bar of features: 1 or 2
};

inline CityService& cityService() { return Client::Current().Get<CityService>(); }
