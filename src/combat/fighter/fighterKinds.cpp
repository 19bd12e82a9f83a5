#include "combat/fighter/fighterKinds.h"

#include "combat/fighter/mercenary.h"
#include "combat/fighter/player.h"
#include "combat/hit/damageRow.h"
#include "combat/missile/missileRow.h"
#include "world/model/boxMgr.h"
#include "world/object/objFactory.h"

FighterKinds::FighterKinds() {
  objFactory().Register<clsPlayer>(ObjKind::Player);
  objFactory().Register<clsArenaPlayer>(ObjKind::ArenaPlayer);
  objFactory().Register<clsMonster>(ObjKind::Monster);
  objFactory().Register<clsMercenary>(ObjKind::Mercenary);

  BoxMgrInst().AddHitCheck([](const HitData& hit) {
    const bool isKnown = hit.DamageId == 0 || DamageRow::kTable.Find(hit.DamageId);
    return isKnown ? "" : "setting/damage_cfg has no row " + std::to_string(hit.DamageId);
  });
  BoxMgrInst().AddHitCheck([](const HitData& hit) { return MistakeInMissileId(hit.MissileId); });
}
