// What stands in the scene: who comes and goes, where they are, what changes about them.

#include "base/global.h"
#include "base/setting.h"
#include "core/math.h"
#include "core/tableTools.h"
#include "core/text.h"
#include "record/arenaUserMgr.h"
#include "record/mercenaryMgr.h"
#include "record/monsterMgr.h"
#include "record/npcMgr.h"
#include "record/rpc/rpc.h"
#include "record/triggerMgr.h"
#include "record/userMgr.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/sceneMgr.h"
#include "screen/scene/services.h"

namespace {

// Puts the server's objects into the scene, keeps them up to date and takes them out again. The
// create messages give a manager the position and the version stamps of an object, and the info
// messages bring its record. Everything is found by its Uid, either as a figure in the scene or as
// a record in a manager. A figure can be absent while its record exists, so handlers test for it,
// and some write to both. Attributes arrive as ids or as names and end in SetByName.
constexpr double kWireScale = 1000;  // of positions, speeds and angles that travel as whole numbers

// Turns the number of an attribute into its name through the constants table.
Name AttrName(const Value& id) { return CONST()["ATT_ID2NAME"_n][id].AsName(); }

void Log(const char* text, std::initializer_list<Value> values) {
  // Gives "---- Create Player", 7, 10 and 20 as one line parted by tabs. The brackets matter: text
  // + '\t' alone would move the pointer instead of joining.
  host().app.Log(text + ('\t' + table::join(Table::List(values), "\t")));
}

// ---- Coming and going

// A full record that says "Version" for its DataVer.
Table Versioned(const Value& Info) {
  // Works on a clone, so the message's own table stays as it came.
  Table info = table::clone(Info);
  info.Set("DataVer"_n, Info["Version"_n]);
  return info;
}

Table Placed(Table info, double X, double Y) {
  info.Set("X"_n, X);
  info.Set("Y"_n, Y);
  return info;
}

void c_create_player_ver(const Value& Uid, double X, double Y, const Value& DataVer,
                         const Value& ShapeVer, const Value& WeaponType, const Value& Camp) {
  Log("---- Create Player", {Uid, X, Y});
  UserMgr().AddUser({Uid, X, Y, DataVer, ShapeVer}, WeaponType, Camp);
}

void c_get_player_info(const Value& UserInfo, double X, double Y) {
  const Table info = Versioned(UserInfo);
  // In local play the server's position is left out, and the record goes on without it.
  UserMgr().UpdateUserInfo(global().IsLocalMode ? info : Placed(info, X, Y));
}

void c_create_arena_player_ver(const Value& Uid, double X, double Y, const Value& DataVer,
                               const Value& ShapeVer, const Value& WeaponType) {
  ArenaUserMgr().AddUser({Uid, X, Y, DataVer, ShapeVer}, WeaponType);
}

// Arena fighters bring their grooves, skills, attachments and bullets in the same message. Grooves
// and skills are built up from empty tables, so they replace the earlier ones instead of adding to
// them.
void c_get_arena_player_info(const Value& UserInfo, double X, double Y, const Value& Grooves,
                             const Value& Skills, const Value& Attach, const Value& BulletAUid,
                             const Value& BulletBUid) {
  const Table slots = WithGrooves({}, Grooves);
  Table info = Placed(Versioned(UserInfo), X, Y);
  info.Set("SkillGrooveVar"_n, slots);
  info.Set("SkillList"_n, WithSkills({}, Skills));
  info.Set("Attach"_n, Attach);
  info.Set("BulletAUid"_n, BulletAUid);
  info.Set("BulletBUid"_n, BulletBUid);
  ArenaUserMgr().UpdateUserInfo(info);
  if (const Ref<clsBaseSceneObj> fighter = FindSceneObj(UserInfo["Uid"_n])) {
    // A figure that already stands gets the same grooves as the record.
    fighter->SetByName("SkillGrooveVar"_n, slots);
  }
}

void c_create_npc_ver(const Value& Uid, double X, double Y, const Value& DataVer,
                      const Value& ShapeVer) {
  Log("---- Create Npc", {Uid, X, Y, DataVer, ShapeVer});
  NpcMgr().AddNpc({Uid, X, Y, DataVer, ShapeVer});
}

void c_get_npc_info(const Value& NpcInfo, double X, double Y) {
  NpcMgr().UpdateNpcInfo(Placed(Versioned(NpcInfo), X, Y));
}

void c_create_monster_ver(const Value& Uid, double X, double Y, const Value& DataVer,
                          const Value& ShapeVer, const Value& ControlUid, const Value& OwnerUid,
                          int IsOwnerDieDel) {
  // Only 1 ties the monster's end to that of its owner.
  MonsterMgr().AddMonster({Uid, X, Y, DataVer, ShapeVer}, ControlUid, OwnerUid, IsOwnerDieDel == 1);
}

// Handed on as it came, without the DataVer and position that player, arena and NPC records are
// given here.
void c_get_monster_info(const Value& Info) { MonsterMgr().UpdateMonsterInfo(Info); }

void c_create_mercenary_ver(const Value& Uid, double X, double Y, const Value& DataVer,
                            const Value& ShapeVer, const Value& ClientMode) {
  MercenaryMgr().AddMercenary({Uid, X, Y, DataVer, ShapeVer}, ClientMode);
}

void c_get_mercenary_info(const Value& Info) { MercenaryMgr().UpdateMercenaryInfo(Info); }

void c_create_trigger(const Value& Uid, int Id, double X, double Y, double Face, double Width,
                      double Height, const Value& Args) {
  TriggerMgr().AddTriggerData({{"Uid", Uid},
                               {"X", X},
                               {"Y", Y},
                               {"Id", Id},
                               {"Face", Face},
                               {"Width", Width},
                               {"Height", Height},
                               {"Args", Args}});
}

// The message does not tell what kind of object it means, so all six managers are asked. Each must
// put up with a Uid it does not hold, and a new kind of object needs its own line here.
void c_nobj_del(const Value& Uid, int /*Destroy*/) {
  UserMgr().DelUser(Uid);
  ArenaUserMgr().DelUser(Uid);
  NpcMgr().DelNpc(Uid);
  MonsterMgr().DelMonster(Uid);
  MercenaryMgr().DelMercenary(Uid);
  TriggerMgr().DelTriggerData(Uid);
}

// ---- Looks

void c_change_shape(const Value& Id, const Value& CacheShape, const Value& Shape,
                    const Value& Attach, const Value& WeaponType) {
  const Table changed{{"ShapeVer", CacheShape}, {"WeaponType", WeaponType}};
  // Done before the scene is looked at, so the hero's record changes even if the function ends
  // below.
  if (Id == UserMgr().HEROUID && UserMgr().Hero()) UserMgr().Hero()->UpdateInfo(changed);
  // A current scene without 3D ends it here. With no scene at all it goes on, and the shape is
  // still stored.
  if (sceneMgr().GetCurScene() && !Cur3DScene()) {
    return host().app.Log("c_change_shape not m_FighterMap ");
  }
  if (const Ref<clsBaseSceneObj> object = FindSceneObj(Id)) object->UpdateInfo(changed);
  sceneObjFactory().UpdateDynShape(CacheShape, Shape, Attach);
}

void c_shape_cachedata(const Value& ShapeCacheId, const Value& Shape, const Value& Attach) {
  sceneObjFactory().UpdateDynShape(ShapeCacheId, Shape, Attach);
}

void c_change_hero_scale(const Value& Uid, double Scale) {
  const Ref<clsBaseSceneObj> object = FindSceneObj(Uid);
  // A Scale of 1500 means 1.5. Objects without a user record, such as monsters, keep their size.
  if (object && UserMgr().GetUserDataByUid(Uid)) object->GetEntity()->SetScale(Scale / kWireScale);
}

// ---- Places

void c_debug_draw_pos(double ObjUid, double X, double Y, double Angle) {
  constexpr double kOfNoObject = 9'000'000'000;
  const clsBase3DScene* const scene = Cur3DScene();
  if (!scene) return;
  World& world = host().world;
  auto& markers = rpc().debugMarkers;
  // When the hero is not the one of the last call, the old markers are taken out of the world and
  // forgotten.
  if (std::exchange(rpc().debugHero, scene->GetHero()) != scene->GetHero()) {
    for (const auto& [key, marker] : std::exchange(markers, {})) world.Remove(marker);
  }

  // A uid without an object gets a key of its own: 7 becomes 9000000007, so its marker is kept
  // apart from one with an object. The reference points into the map, so the shape made below is
  // stored there.
  Ref<Shape>& marker = markers[scene->GetSceneObjByUid(ObjUid) ? ObjUid : ObjUid + kOfNoObject];
  if (!marker) {
    // Green for the hero, red for others. The colour is chosen once, when the marker is made.
    const std::uint32_t color = UserMgr().HEROUID == ObjUid ? 0x00FF00 : 0xFF0000;
    marker = world.CreateShape();
    marker->AddCylinder({}, {0, 5, 0}, 100, color);
    marker->AddLine({{}, {0, 0, -200}}, color);
    world.Add(marker);
  }
  // The server's Y is depth in the world: Y 12500 becomes z 12.5, and the height comes from the
  // ground.
  const double x = X / kWireScale, z = Y / kWireScale;
  const std::optional<double> ground = world.LandHeight(x, z);
  // 10 above the ground, or at 100 where no ground is found.
  marker->SetPosition({x, ground ? *ground + 10 : 100, z});
  // An Angle of 90000 is 90 degrees and is drawn at 270.
  marker->SetRotation({0, math::Radians(Angle / kWireScale + 180), 0});
}

// ---- Attributes

void c_sync_int(const Value& Uid, const Value& Info) {
  if (!Cur3DScene()) return;
  const Ref<clsUserData> user = UserMgr().GetUserDataByUid(Uid);
  Ref<clsCoreObj> target = FindSceneObj(Uid);
  if (!target) target = MonsterMgr().GetMonsterByUid(Uid);
  if (!target) target = user;

  for (int i = 1; target && Info[i + 1]; i += 2) {
    const Name name = AttrName(Info[i]);
    target->SetByName(name, Info[i + 1]);
    if (name == "FightStatus"_n) UserMgr().DispatchEvent("UPDATE_FIGHTSTATUS"_n, {Uid});
    const bool isOverHead =
        name == "UsedHonorId"_n || name == "ZhenYingUid"_n || name == "ZhenYingPosition"_n;
    // These three also go into the record, since the target is usually the figure alone.
    if (isOverHead && user) user->SetByName(name, Info[i + 1]);
  }
}

// The figure may be yet to be built, from the record.
void c_sync_str(const Value& Uid, const Value& AtrIndex, const Value& Values) {
  const Ref<clsBaseSceneObj> object = FindSceneObj(Uid);
  const Ref<clsUserData> user = UserMgr().GetUserDataByUid(Uid);
  if (!Cur3DScene() || (!object && !user)) return;
  // Ids and texts run side by side, and the first gap in either ends the loop.
  for (int i = 1; AtrIndex[i] && Values[i]; ++i) {
    const Name name = AttrName(AtrIndex[i]);
    if (object && name == "Name"_n) UserMgr().DispatchEvent("ChangeRoleName"_n, {Values[i]});
    if (user) user->SetByName(name, Values[i]);
    if (object) object->SetByName(name, Values[i]);
  }
}

// Takes numbers only, sent as text: an entry whose value is no number is skipped, and the rest
// still count. Without a figure nothing is set.
void c_change_string(const Value& Uid, const Value& infos) {
  const Ref<clsBaseSceneObj> object = FindSceneObj(Uid);
  for (const auto& [place, info] : infos) {
    const Name name = VarName(info["key"_n]);
    const Value number = text::ToNumber(info["value"_n].Text());
    if (!object || !number) continue;
    object->SetByName(name, number);
    // Other figures are turned at once, 90000 being 90. The hero gets the attribute, but his
    // figure is not turned by the server.
    if (name == "Angle"_n && Uid != UserMgr().HEROUID) {
      object->SetRotationY(number.Number() / kWireScale);
    }
  }
}

// ---- The scene itself

void c_change_block(double TopX, double TopZ, double BottomX, double BottomZ, int Block,
                    int Invert) {
  clsBase3DScene* const scene = Cur3DScene();
  if (!scene) return;
  Log("c_change_block TopX, TopZ, BottomX, BottomZ, Block, Invert :",
      {TopX, TopZ, BottomX, BottomZ, Block, Invert});
  scene->SetSceneBlock(TopX, TopZ, BottomX, BottomZ, Block, Invert);
}

}  // namespace

void InstallWorldHandlers() {
  INSTALL_HANDLER(c_create_player_ver);
  INSTALL_HANDLER(c_get_player_info);
  INSTALL_HANDLER(c_create_arena_player_ver);
  INSTALL_HANDLER(c_get_arena_player_info);
  INSTALL_HANDLER(c_create_npc_ver);
  INSTALL_HANDLER(c_get_npc_info);
  INSTALL_HANDLER(c_create_monster_ver);
  INSTALL_HANDLER(c_get_monster_info);
  INSTALL_HANDLER(c_create_mercenary_ver);
  INSTALL_HANDLER(c_get_mercenary_info);
  INSTALL_HANDLER(c_create_trigger);
  INSTALL_HANDLER(c_nobj_del);
  INSTALL_HANDLER(c_change_shape);
  INSTALL_HANDLER(c_shape_cachedata);
  INSTALL_HANDLER(c_change_hero_scale);
  INSTALL_HANDLER(c_debug_draw_pos);
  INSTALL_HANDLER(c_sync_int);
  INSTALL_HANDLER(c_sync_str);
  INSTALL_HANDLER(c_change_string);
  INSTALL_HANDLER(c_change_block);
}
