#include "world/plainFactory.h"

#include "base/const.h"
#include "base/setting.h"
#include "core/math.h"
#include "record/arenaUserMgr.h"
#include "record/mercenaryMgr.h"
#include "record/monsterMgr.h"
#include "record/npcMgr.h"
#include "record/userMgr.h"
#include "world/plainFigure.h"

PlainFactory::PlainFactory() {
  Client::Current().Provide<SceneObjFactory>(*this);
  const std::pair<clsListener&, std::string> managers[] = {{UserMgr(), "User"},
                                                           {ArenaUserMgr(), "ArenaUser"},
                                                           {MercenaryMgr(), "Mercenary"},
                                                           {NpcMgr(), "Npc"},
                                                           {MonsterMgr(), "Monster"}};
  for (const auto& [manager, kind] : managers) {
    manager.AddEvent("SceneAdd" + kind, {"Add" + kind},
                     [](const Raised& event) { AddSceneObj(*event[0].Object<clsWorldData>()); });
    manager.AddEvent("SceneDel" + kind, {"Del" + kind},
                     [this](const Raised& event) { DelObj(event[0]); });
  }
}

void PlainFactory::AddSceneObj(const clsWorldData& record) {
  clsBase3DScene* const scene = Cur3DScene();
  if (!scene || !host().world.Current() || scene->GetSceneObjByUid(record.GetUid())) return;
  const Table Oci = record.GetOci();
  const int shapeId =
      Oci["ShapeId"_n].Int(record.GetByName("ShapeId"_n).Int(Const::PLAIN_SHAPE_ID));
  const Name path = ALLSETTING("SHAPE_CFG"_n)["ShapeConfig"_n][shapeId]["ModelPath"_n].AsName();
  const bool isHero = record.GetUid() == UserMgr().HEROUID;

  auto figure = std::make_unique<clsPlainFigure>(*scene, path);
  figure->OnCreate(Oci);
  figure->SetHp(1);
  figure->EnterWorld(record.GetX(), record.GetY());
  figure->SetRotationY(math::Radians(Oci["Face"_n].Number()));
  const Name othersStyle = record.IsSubObj("clsNpcData"_n) ? "m9"_n : "m12"_n;
  figure->ShowName(record.GetByName("Name"_n).Text(), isHero ? "m14"_n : othersStyle);
  clsBaseSceneObj& added = scene->GetFighterMap().Add(std::move(figure));
  if (!isHero) return;
  scene->BindSceneObj(added.GetUid());
  added.SetRotationY(scene->GetCameraRadian());  // seen from behind
}
