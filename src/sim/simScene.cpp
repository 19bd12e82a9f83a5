#include "sim/simScene.h"

#include <algorithm>
#include <cmath>

#include "base/setting.h"
#include "combat/battle/stage/sceneFile.h"
#include "combat/simulation.h"
#include "core/math.h"
#include "core/tableTools.h"
#include "record/objdata.h"

namespace {

// How one kind of object travels.
struct TravelKind {
  Name name;
  Name announce;
  std::vector<Name> extras;       // what its announce tells after the place and the versions
  Name request, reply;            // of the full record
  std::vector<Name> replyExtras;  // what follows that
};

const TravelKind kKinds[] = {
    {"Player",
     "c_create_player_ver",
     {"WeaponType", "Camp"},
     "s_get_player_info",
     "c_get_player_info",
     {"X", "Y"}},
    {"ArenaPlayer",
     "c_create_arena_player_ver",
     {"WeaponType"},
     "s_get_arena_player_info",
     "c_get_arena_player_info",
     {"X", "Y", "Grooves", "Skills", "Attach", "BulletAUid", "BulletBUid"}},
    {"Npc", "c_create_npc_ver", {}, "s_get_npc_info", "c_get_npc_info", {"X", "Y"}},
    {"Monster",
     "c_create_monster_ver",
     {"ControlUid", "Owner", "IsOwnerDieDel"},
     "s_get_monster_info",
     "c_get_monster_info"},
    {"Mercenary",
     "c_create_mercenary_ver",
     {"ClientMode"},
     "s_get_mercenary_info",
     "c_get_mercenary_info"},
};

// It travels whole.
void AnnounceTrigger(const Viewer& viewer, const Value& trigger) {
  viewer("c_create_trigger"_n,
         {trigger["Uid"_n], trigger["Id"_n], trigger["X"_n], trigger["Y"_n], trigger["Face"_n],
          trigger["Width"_n], trigger["Height"_n], trigger["Args"_n].AsTable()});
  viewer("c_trigger_state"_n, {trigger["Uid"_n], trigger["State"_n]});
}

void AnnounceTo(const Viewer& viewer, const Value& object) {
  if (object["Kind"_n] == "Trigger"_n) return AnnounceTrigger(viewer, object);
  const TravelKind* const kind =
      std::ranges::find(kKinds, object["Kind"_n].AsName(), &TravelKind::name);
  Assert(kind != std::end(kKinds), "a simulated object of no known kind");
  std::vector<Value> fields{object["Uid"_n], object["X"_n], object["Y"_n], object["Version"_n],
                            object["ShapeVer"_n]};
  for (const Name extra : kind->extras) fields.push_back(object[extra]);
  viewer(kind->announce, Args(fields));
}

// What a cut-scene knows it by, and how it comes in.
void SetActor(Table& object, const Summon& summon) {
  if (!summon.StartAnim.Empty()) object.Set("StartAnim"_n, summon.StartAnim);
  if (!summon.Alias.Empty()) object.Set("Alias"_n, summon.Alias);
}

}  // namespace

SimScene::SimScene(const Value& SceneId, double firstUid)
    : m_Id(SceneId), m_Uid(firstUid), m_LastUid(firstUid) {}

Vec2 SimScene::EntryOf(const Value& SceneId) {
  const Value place = GetMapFile(SceneId)["PlayerAppearInfo"_n][1];
  return {place["AreaX"_n].Number(), place["AreaY"_n].Number()};
}

// ---- Objects

Table SimScene::CreatePlayerByTypeId(int TypeId, const Value& Oci) {
  const Table player = table::add(table::clone(Oci), objdata::GetRoleCfg(TypeId));
  return table::add(player, Table{{"Kind", "Player"},
                                  {"TypeId", TypeId},
                                  {"Uid", AllocSceneObjUid()},
                                  {"Camp", CONST()["CAMP"_n]["USER1"_n]}});
}

Table SimScene::CreateMonsterById(const Summon& summon, const Value& ControlUid) {
  Table monster{{"Kind", "Monster"},
                {"Uid", AllocSceneObjUid()},
                {"Id", summon.Id},
                {"Face", summon.Face},
                {"MissionLv", summon.MissionLv},
                {"ControlUid", ControlUid},
                {"Owner", summon.Owner},
                {"IsOwnerDieDel", summon.IsOwnerDieDel ? 1 : 0}};
  SetActor(monster, summon);
  AddSceneObj(summon.place, monster);
  return monster;
}

Table SimScene::CreateNpcById(const Summon& npc) {
  Table object{{"Kind", "Npc"}, {"Uid", AllocSceneObjUid()}, {"Id", npc.Id}, {"Dir", npc.Face}};
  SetActor(object, npc);
  AddSceneObj(npc.place, object);
  return object;
}

Value SimScene::AddTrigger(int TriggerId, const MapSpot& spot, const Table& extras) {
  Table trigger = table::add(Table{{"Kind", "Trigger"},
                                   {"Uid", AllocSceneObjUid()},
                                   {"Id", TriggerId},
                                   {"Face", spot.Face},
                                   {"Width", spot.reach.x},
                                   {"Height", spot.reach.y}},
                             extras);
  if (!trigger["State"_n]) trigger.Set("State"_n, 1);
  AddSceneObj(spot.centre, trigger);
  Announce(trigger);
  return trigger["Uid"_n];
}

void SimScene::SetTriggerState(const Value& Uid, const Value& State) {
  m_AllSceneObjs[Uid].AsTable().Set("State"_n, State);
  Tell("c_trigger_state"_n, {Uid, State});
}

void SimScene::AddMapNpcs() {
  const SceneFile* const map = SceneFile::kTable.Find(m_Id);
  if (!map) return;
  for (const SceneFile::Npc& npc : map->NpcInfo) {
    CreateNpcById({.Id = npc.id.Int(),
                   .place = npc.spot.centre,
                   .Face = npc.spot.Face,
                   .StartAnim = npc.StartAnim,
                   .Alias = npc.Alias});
  }
}

void SimScene::AddMapMonsters(const Value& ControlUid) {
  const SceneFile* const map = SceneFile::kTable.Find(m_Id);
  if (!map) return;
  for (const SceneFile::Monster& ball : map->MonsterInfo) {
    CreateMonsterById({.Id = ball.id.Int(), .place = ball.spot.centre, .Face = ball.spot.Face},
                      ControlUid);
  }
}

// The client of their player runs them.
std::vector<Table> SimScene::CreateCompanions(const std::vector<Table>& lineUp,
                                              const Value& Owner) {
  std::vector<Table> companions;
  for (const Table& known : lineUp) {
    companions.push_back(table::add(Table{{"Kind", "Mercenary"},
                                          {"Uid", AllocSceneObjUid()},
                                          {"Owner", Owner},
                                          {"ControlUid", Owner},
                                          {"ClientMode", 1}},
                                    known));
  }
  return companions;
}

void SimScene::BringIn(const std::vector<Table>& companions, const MapSpot& spot) {
  constexpr double kBehind = 100, kApart = 240;
  const double yaw = math::Radians(spot.Face);
  const Vec2 back{std::sin(yaw), std::cos(yaw)}, side{back.y, -back.x};
  double aside = kApart;
  for (Table companion : companions) {
    companion.Set("Face"_n, yaw);
    AddSceneObj(spot.centre + back * kBehind + side * aside, companion);
    Announce(companion);
    aside = aside > 0 ? -aside : kApart - aside;
  }
}

void SimScene::AddSceneObj(const Vec2& place, Table object) {
  object.Set("X"_n, place.x);
  object.Set("Y"_n, place.y);
  object.Set("Version"_n, object["Version"_n].Number(1));
  object.Set("ShapeVer"_n, object["ShapeVer"_n].Number());
  m_AllSceneObjs.Set(object["Uid"_n], object);
}

void SimScene::Announce(const Value& object) const {
  for (const auto& [key, viewer] : m_Viewers) {
    if (key != object["Uid"_n]) AnnounceTo(viewer, object);
  }
}

void SimScene::DelSceneObj(const Value& Uid) {
  m_AllSceneObjs.Set(Uid, {});
  Tell("c_nobj_del"_n, {Uid, 1});
}

Value SimScene::FindNpc(int Id) const {
  for (const auto& [uid, object] : m_AllSceneObjs) {
    if (object["Kind"_n] == "Npc"_n && object["Id"_n] == Id) return object;
  }
  return {};
}

// ---- Clients

void SimScene::Watch(const Value& key, Viewer viewer) {
  Unwatch(key);
  m_Viewers.emplace_back(key, viewer);
  for (const auto& [uid, object] : table::clone(m_AllSceneObjs)) AnnounceTo(viewer, object);
}

void SimScene::Unwatch(const Value& key) {
  std::erase_if(m_Viewers, [&](const auto& viewer) { return viewer.first == key; });
}

void SimScene::Tell(Name message, const Args& fields) const {
  for (const auto& [key, viewer] : m_Viewers) viewer(message, fields);
}

void SimScene::TellOne(const Value& key, Name message, const Args& fields) const {
  for (const auto& [other, viewer] : m_Viewers) {
    if (other == key) viewer(message, fields);
  }
}

void SimScene::TellOthers(const Value& key, Name message, const Args& fields) const {
  for (const auto& [other, viewer] : m_Viewers) {
    if (other != key) viewer(message, fields);
  }
}

bool SimScene::Answer(const Viewer& viewer, Name request, const Args& fields) const {
  if (request == "s_get_sync_attr"_n) {
    viewer("c_peak_attr"_n, {fields[0], 0, Table()});  // in no stage
    return true;
  }
  const TravelKind* const kind = std::ranges::find(kKinds, request, &TravelKind::request);
  if (kind == std::end(kKinds)) return false;
  const Value object = m_AllSceneObjs[fields[0]];
  if (object["Kind"_n] != kind->name) return true;  // it has gone meanwhile
  Table record = table::clone(object);
  record.Set("DataVer"_n, object["Version"_n]);
  std::vector<Value> reply{record};
  for (const Name field : kind->replyExtras) reply.push_back(object[field]);
  viewer(kind->reply, Args(reply));
  return true;
}
