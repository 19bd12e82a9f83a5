#include "feature/growth/heroGear.h"

#include "base/client.h"
#include "feature/growth/godBodies.h"
#include "feature/growth/relics.h"
#include "screen/view/uiMgr.h"

HeroGear::HeroGear() {
  Client::Current().Provide<HeroPowerService>(*this);
  OfferRelics();
  OfferGodBodies();
}

bool HeroGear::IsOpen() const { return uiMgr().GetObjArmorView() || uiMgr().GetObjGodBodyView(); }
