#include "combat/fighter/fighterKinds.h"

#include "combat/fighter/mercenary.h"
#include "combat/fighter/player.h"
#include "world/object/objFactory.h"

FighterKinds::FighterKinds() {
  objFactory().Register<clsPlayer>(ObjKind::Player);
  objFactory().Register<clsArenaPlayer>(ObjKind::ArenaPlayer);
  objFactory().Register<clsMonster>(ObjKind::Monster);
  objFactory().Register<clsMercenary>(ObjKind::Mercenary);
}
