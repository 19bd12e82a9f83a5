#include "drama/actors.h"

#include <strings.h>

#include "base/client.h"
#include "base/debugPrint.h"
#include "core/text.h"
#include "screen/scene/base3DScene.h"
#include "world/object/clsSceneObj.h"

clsSceneObj* FindActor(Name alias, std::string_view command) {
  if (alias == "zhujue"_n) return BoundHero();
  clsBase3DScene* const scene = alias.Empty() ? nullptr : Cur3DScene();
  clsSceneObj* const actor = scene ? AsSceneObj(scene->GetMonsterByAlias(alias).Get()) : nullptr;
  if (!actor && !command.empty()) {
    XDEBUG("drama"_n, text::Format("未找到剧情名字[%s]的怪,剧情[%s]指令未执行", {alias, command}));
  }
  return actor;
}

clsSceneObj* FindActor(Name Type, int Id) {
  if (Type.Empty()) return BoundHero();
  return strcasecmp(Type.Str().c_str(), "monster") == 0 ? GetMonsterById(Id) : GetNpcById(Id);
}

Vec2 FindStand(double x, double z) {
  const Vec2 place = host().world.FreePlace({x, z});
  if (place != Vec2{x, z}) {
    XDEBUG("drama"_n, text::Format("(%g, %g)处无法站立,改为(%g, %g)", {x, z, place.x, place.y}));
  }
  return place;
}

void PlaceActor(clsSceneObj& actor, double x, double z) {
  const Vec2 place = FindStand(x, z);
  actor.SetPosition({place.x, actor.UpdateLandY(place.x, place.y), place.y});
  actor.CallState(ActState::Idle, true);
}
