#include "base/client.h"
#include "screen/view/services.h"
#include "screen/view/uiMgr.h"

// The windows about what the hero wears. While one is open, his own power shows as it changes.
class HeroGear : public HeroPowerService {
 public:
  HeroGear();
  bool IsOpen() const override;
};

void AddHeroGear(Client& client) { client.Add<HeroGear>(); }

HeroGear::HeroGear() { Client::Current().Provide<HeroPowerService>(*this); }

bool HeroGear::IsOpen() const { 
  return uiMgr().GetObjArmorView() || uiMgr().GetObjGodBodyView() || uiMgr().GetObjFactoryView();
}
