#include <algorithm>

#include "base/client.h"
#include "screen/view/services.h"
#include "screen/view/uiMgr.h"

// The windows about what the hero wears and who fights for him. While one is open, his own power
// shows as it changes.
class HeroGear : public HeroPowerService {
 public:
  HeroGear();
  bool IsOpen() const override;
};

void AddHeroGear(Client& client) { client.Add<HeroGear>(); }

HeroGear::HeroGear() { Client::Current().Provide<HeroPowerService>(*this); }

bool HeroGear::IsOpen() const {
  const Name kViews[] = {"ArmorView"_n,     "GodBodyView"_n, "FactoryView"_n,
                         "TitleMainView"_n, "ArmingView"_n,  "ArmingRecView"_n};
  return std::ranges::count(kViews, uiMgr().GetCurUiName()) > 0;
}
