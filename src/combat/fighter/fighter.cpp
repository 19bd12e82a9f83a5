#include "combat/fighter/fighter.h"

#include "base/global.h"
#include "combat/fighter/roster.h"

// LATER(fighters): the fighter itself. None is made yet, so the roster is empty.

double clsBaseFighter::GetReach() const { return 0; }
void clsBaseFighter::RebornPlayer(bool /*IsCostGold*/) {}
void clsBaseFighter::StopLogic() {}
void clsBaseFighter::OnPeakAttr(const PeakAttrRow& /*peak*/) {}

clsBaseFighter* FindFighter(ObjUid uid) { return roster().Find(uid); }

clsBaseFighter* HeroFighter() {
  return global().Hero ? FindFighter(ToObjUid(global().Hero->GetUid())) : nullptr;
}
