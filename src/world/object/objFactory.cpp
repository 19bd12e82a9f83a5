/*
 * Builds scene objects from the records that the managers announce and removes them again. An add
 * event leads to AddSceneObj, which either queues the record, in the main city, or has MakeObj
 * create the object and enter it into the scene; a timer later feeds the queue back with Force
 * set. Looks are cached by version: GetDynShape asks the server once, and UpdateDynShape stores
 * the answer and refreshes the objects that wear that version.
 */
#include "world/object/objFactory.h"

#include "base/guarded.h"
#include "base/messages.h"
#include "core/math.h"
#include "record/arenaUserMgr.h"
#include "record/mercenaryMgr.h"
#include "record/monsterMgr.h"
#include "record/npcMgr.h"
#include "record/objdata.h"
#include "record/triggerMgr.h"
#include "record/userMgr.h"
#include "screen/scene/sceneKinds.h"
#include "screen/view/settingDataMgr.h"
#include "world/component/moveComp.h"
#include "world/kind/clsNpc.h"
#include "world/kind/clsTriggerObj.h"
#include "world/kind/kindOrders.h"
#include "world/object/moveOrders.h"
#include "world/object/moveTouchMgr.h"
#include "world/object/objWalk.h"

namespace {

constexpr int kTempHeroShapeVer = 1;

ObjKind KindOfRecord(const clsWorldData& record) {
  const std::pair<Name, ObjKind> kinds[] = {{"clsMonsterData"_n, ObjKind::Monster},
                                            {"clsTriggerData"_n, ObjKind::Trigger},
                                            {"clsNpcData"_n, ObjKind::Npc},
                                            {"clsUserData"_n, ObjKind::Player},
                                            {"clsMercenaryData"_n, ObjKind::Mercenary},
                                            {"clsArenaUserData"_n, ObjKind::ArenaPlayer}};
  for (const auto& [className, kind] : kinds) {
    if (record.IsSubObj(className)) return kind;
  }
  // Plain means that the record is of none of these classes; AddSceneObj makes nothing for it.
  return ObjKind::Plain;
}

Table OciOfRecord(const clsWorldData& record, ObjKind kind) {
  Table Oci = settingDataMgr().AddShadowOci(record.GetOci());
  // The record's own shape only fills a gap: a ShapeId that is already in the Oci wins.
  if (!Oci["ShapeId"_n]) Oci.Set("ShapeId"_n, record.GetByName("ShapeId"_n));
  if (kind == ObjKind::Monster) {
    Oci.Set("MissionLv"_n, record.GetByName("MissionLv"_n).Int(1));
    Oci.Set("Owner"_n, record.GetByName("Owner"_n).Int());
  }
  return Oci;
}

void WelcomePlayer(clsBase3DScene& scene, const clsUserData& player) {
  const Value uid = player.GetUid();
  if (uid == UserMgr().HEROUID || player.GetTempType()) {
    // The scene is bound to the hero, and to a temporary player in the same way. This needs the
    // object to be in the scene already, so it follows MakeObj.
    scene.BindSceneObj(uid);
    if (player.GetDramaId()) vm::RPC("s_init_born_pos"_n, {player.GetDramaId()});
  }
  for_caller().Send("s_hero_object_after_create"_n, {uid});
  if (!player.GetTempType()) return;
  const Value stage = objdata::GetRoleCfg(player.GetTypeId())["BornStageId"_n];
  if (stage) for_maker().Call("c_peak_attr"_n, {uid, stage, Table()});
}

}  // namespace

clsSceneObjFactory& objFactory() { return Client::Current().Get<clsSceneObjFactory>(); }

clsSceneObjFactory::clsSceneObjFactory() {
  Client::Current().Provide<SceneObjFactory>(*this);
  Register<clsNpc>(ObjKind::Npc);
  Register<clsTriggerObj>(ObjKind::Trigger);
  InstallMoveHandlers();
  InstallKindHandlers();
  Listen(MonsterMgr(), "Monster");
  Listen(TriggerMgr(), "Trigger");
  Listen(NpcMgr(), "Npc");
  Listen(UserMgr(), "User");
  Listen(MercenaryMgr(), "Mercenary");
  Listen(ArenaUserMgr(), "ArenaUser");
  UserMgr().AddEvent("SceneWeather"_n, {"FrameQuality"_n}, [](const Raised&) {
    if (clsSceneObj* const hero = BoundHero()) hero->cameraEffects.CheckSceneCameraEffect();
  });
}

// For "Monster" this hears "AddMonster" under the key "SceneAddMonster", and likewise for the
// removal. An add event must carry the record first, a delete event only the uid.
void clsSceneObjFactory::Listen(clsListener& manager, const std::string& kind) {
  manager.AddEvent("SceneAdd" + kind, {"Add" + kind},
                   [this](const Raised& event) { AddSceneObj(*event[0].Object<clsWorldData>()); });
  manager.AddEvent("SceneDel" + kind, {"Del" + kind},
                   [this](const Raised& event) { DelObj(event[0]); });
}

std::unique_ptr<clsSceneObj> clsSceneObjFactory::New(ObjKind kind) const {
  // A registered maker returns here, so the move component and the main city's limit below go to
  // plain objects only.
  if (const Maker& maker = m_Makers[static_cast<std::size_t>(kind)]) return maker();
  auto plain = std::make_unique<clsSceneObj>(kind);
  plain->AddCompObj<clsMoveComp>(*plain);
  const clsBase3DScene* const scene = Cur3DScene();
  if (scene && scene->GetKind().isMainCity) plain->limit.On("MainScene"_n);
  return plain;
}

std::unique_ptr<clsBaseTouchMgr> clsSceneObjFactory::NewTouchMgr() {
  return m_TouchMgrMaker ? m_TouchMgrMaker() : std::make_unique<clsMoveTouchMgr>();
}

// ---- Coming and going

void clsSceneObjFactory::AddSceneObj(clsWorldData& record, bool Force) {
  clsBase3DScene* const scene = Cur3DScene();
  const ObjKind kind = KindOfRecord(record);
  if (!scene || !host().world.Current() || kind == ObjKind::Plain) return;
  const Value uid = record.GetUid();
  // The hero and the NPCs skip the queue.
  const bool canWait = kind != ObjKind::Npc && uid != UserMgr().HEROUID;
  if (scene->GetKind().isMainCity && canWait && !Force) return Enqueue(record);

  const bool isNew = !scene->GetSceneObjByUid(uid);
  if (isNew) MakeObj(*scene, record, kind);
  // Looked up again because MakeObj may have failed. An object that was there before is kept and
  // passes through the steps below once more, without being made or welcomed anew.
  clsSceneObj* const object = FindObj(ToObjUid(uid));
  if (!object) return;
  if (const Value ShapeVer = record.GetByName("ShapeVer"_n)) {
    object->SetShapeVer(ShapeVer.Int());
    // Called for its request to the server. The version is set on the object first, since
    // UpdateDynShape finds by it whom to refresh when the answer comes.
    GetDynShape(ShapeVer.Int());
  }
  object->AfterCreate();

  if (const auto* const player = dynamic_cast<const clsUserData*>(&record)) {
    if (isNew) WelcomePlayer(*scene, *player);
    const DynShape* const look = player->GetTempType() ? GetDynShape(kTempHeroShapeVer) : nullptr;
    if (look) object->SetAttach(ToTable(look->Attach));
  }
  if (scene->GetKind().isBattle && object->IsRunHere()) object->AddPassiveSkillEffect();
  if (isNew) MonsterMgr().BringMinionsOf(*object);
}

void clsSceneObjFactory::MakeObj(clsBase3DScene& scene, clsWorldData& record, ObjKind kind) {
  std::unique_ptr<clsSceneObj> made = New(kind);
  clsSceneObj& object = *made;
  object.body.__OnlyCityAni__ = kind == ObjKind::Player && scene.GetKind().isMainCity;
  const Table Oci = OciOfRecord(record, kind);
  // The object joins the scene only after OnCreate has succeeded, so a failure leaves nothing half
  // made in the fighter map.
  if (!Guarded([&] { object.OnCreate(Oci); })) return Destroy(made);

  // Only the pointer changes hands; the object stays where it is, so the reference taken above
  // remains good.
  scene.GetFighterMap().Add(std::move(made));
  object.SetBodyBlock(scene.GetIsBodyBlock());
  object.SetCurScene(&scene);
  object.EnterWorld(record.GetX(), record.GetY());
  if (const Value& Face = Oci["Face"_n]) {
    // A mercenary's Face is in radians already, the others' in degrees: 90 becomes about 1.57.
    object.SetRotationY(kind == ObjKind::Mercenary ? Face.Number() : math::Radians(Face.Number()));
  }
  if (record.GetStartAnim()) object.PlayStartAnim(record.GetStartAnim().AsName());
}

// One repeating timer serves the whole queue: of three records queued together, the last appears
// after about three seconds. A uid announced again replaces its entry and keeps its place in the
// line.
void clsSceneObjFactory::Enqueue(clsWorldData& record) {
  constexpr double kWaitCreateTime = 1;  // seconds
  const Waiting waiting{&record, record.GetUid(), host().world.Current()};
  const auto queued = std::ranges::find(m_WaitCreateMap, waiting.uid, &Waiting::uid);
  if (queued == m_WaitCreateMap.end()) {
    m_WaitCreateMap.push_back(waiting);
  } else {
    *queued = waiting;
  }
  if (m_Timers.Has("WaitCreate"_n)) return;
  m_Timers.Create("WaitCreate"_n, kWaitCreateTime, true, [this] { OnWaitCreateObj(); });
}

void clsSceneObjFactory::OnWaitCreateObj() {
  // Entries whose record is gone, or that were announced for another world, are dropped before one
  // is picked.
  std::erase_if(m_WaitCreateMap, [](const Waiting& waiting) {
    return !waiting.record || waiting.world != host().world.Current();
  });
  if (m_WaitCreateMap.empty()) return m_Timers.Remove("WaitCreate"_n);
  // The first waiting player goes ahead of everything else; without one, the oldest entry is next.
  const auto person = std::ranges::find_if(m_WaitCreateMap, [](const Waiting& waiting) {
    return KindOfRecord(*waiting.record) == ObjKind::Player;
  });
  const auto next = person == m_WaitCreateMap.end() ? m_WaitCreateMap.begin() : person;
  // Erasing makes the iterator invalid, so the record is taken out first.
  const Ref<clsWorldData> record = next->record;
  m_WaitCreateMap.erase(next);
  AddSceneObj(*record, true);
}

void clsSceneObjFactory::DelObj(const Value& Uid) {
  // Without this a record deleted while it waits could still be given an object later.
  std::erase_if(m_WaitCreateMap, [&](const Waiting& waiting) { return waiting.uid == Uid; });
  // Has to come before the base class deletes the object.
  if (clsSceneObj* const object = FindObj(ToObjUid(Uid))) object->KeepCombatStat();
  SceneObjFactory::DelObj(Uid);
}

// ---- Looks by version

const clsSceneObjFactory::DynShape* clsSceneObjFactory::GetDynShape(int ShapeVer) {
  // The entry is made even before the answer, so later calls for this version do not ask again.
  // Pointers to the entries survive the growth of the map, but UpdateDynShape overwrites what they
  // point to.
  const auto [known, isNew] = m_AllDynShapes.try_emplace(ShapeVer);
  if (isNew && ShapeVer > 0) for_caller().Send("s_shape_cachedata"_n, {ShapeVer});
  return known->second.ShapeId > 0 ? &known->second : nullptr;
}

Value clsSceneObjFactory::GetDynShapeId(const Value& ShapeVer) {
  const DynShape* const look = GetDynShape(ShapeVer.Int());
  return look ? look->ShapeId : Value();
}

void clsSceneObjFactory::UpdateDynShape(const Value& ShapeVer, const Value& ShapeId,
                                        const Value& Attach) {
  constexpr double kAskAgainTime = 3;  // seconds
  const int version = ShapeVer.Int();
  if (version == 0) return;
  // Any answer cancels the repeat question that may still be pending for this version.
  m_Timers.Remove(version);
  if (ShapeId.Int() < 0) {  // the server does not know it yet
    // The entry goes back to shape 0 rather than away: GetDynShape then gives none but does not
    // ask by itself, and the timer does so after three seconds. Each further negative answer sets
    // the timer again.
    m_AllDynShapes[version] = {};
    return m_Timers.Create(version, kAskAgainTime, false,
                           [version] { for_caller().Send("s_shape_cachedata"_n, {version}); });
  }

  // The look is stored even without a scene, for objects made later. The loop works on a copy,
  // which stays the same if the map's entry changes meanwhile.
  const DynShape look = m_AllDynShapes[version] = {ShapeId.Int(), ToAttachList(Attach)};
  if (!Cur3DScene()) return;
  ForEachObj(*Cur3DScene(), [&](clsSceneObj& object) {
    if (object.GetShapeVer() != version) return;
    // Guarded one by one, so that a failed refresh does not keep the others from theirs.
    Guarded([&] { object.RefreshModelShow(look.ShapeId, look.Attach); });
  });
}
