#pragma once

#include "base/const.h"
#include "core/math.h"
#include "link/gameFixture.h"
#include "world/action/actionComp.h"
#include "world/object/ground.h"
#include "world/object/objFactory.h"

inline void PrintTo(const AttachEntry& entry, std::ostream* out) {
  *out << entry.key.Str() << '=' << entry.value;
}

MATCHER_P(IsAt, point, "") {
  *result_listener << "it is at " << arg.x << ", " << arg.y << ", " << arg.z;
  return math::distance3(arg, point) < 0.01;
}

// A whole client whose hero stands at (2048, 0, 1280) on flat ground, walled only at its edges.
class WorldTest : public GameTest {
 protected:
  static constexpr int kPlainTown = 1, kPlainField = 2;
  static constexpr Vec3 kStart{2048, 0, 1280};

  WorldTest() {
    Write("map_res_cfg", R"(
      [1] = { SceneId = 1, SceneType = "城镇场景", MapFile = "maps/plain" },
      [2] = { SceneId = 2, SceneType = "关卡场景", MapFile = "maps/plain" })");
  }

  // Online, in the main city or in a battle. Tables of the test's own are written before.
  clsSceneObj& EnterTown() { return EnterPlain(kPlainTown); }
  clsSceneObj& EnterField() { return EnterPlain(kPlainField); }
  static clsBase3DScene& Scene() { return *Cur3DScene(); }

  // An object without a record, loaded and in the world. It gets a uid from 100 on.
  template <class Object = clsSceneObj>
  Object& Spawn(int ShapeId, const Vec3& at, Table Oci = {}) {
    return Place(std::make_unique<Object>(), ShapeId, at, Oci);
  }
  template <class Object>
  Object& Place(std::unique_ptr<Object> made, int ShapeId, const Vec3& at, Table Oci = {}) {
    Object& object = *made;
    Oci.Set("Uid"_n, m_NextUid++);
    Oci.Set("ShapeId"_n, ShapeId);
    if (Oci["bNotAsync"_n].IsNothing()) Oci.Set("bNotAsync"_n, true);
    object.OnCreate(Oci);
    Scene().GetFighterMap().Add(std::move(made));
    object.SetBodyBlock(true);
    object.SetCurScene(&Scene());
    object.EnterWorld(at.x, at.z);
    return object;
  }
  static void Remove(const clsSceneObj& object) { Scene().GetFighterMap().Destroy(object); }

  // Blocks the cell so many cells along x and z from a point.
  static void Wall(const Vec3& from, int dx, int dz, bool on = true) {
    host().world.SetBlock(from.x + dx * Const::GRID_SIZE, from.z + dz * Const::GRID_SIZE, on);
  }

  // Gives a clip of the object's model a cue, with its Param1, Param2 ... An empty one is left out.
  static void AddCue(const clsSceneObj& object, Name clip, double ms, Name cue,
                     const Lines& params = {}) {
    Table data;
    for (std::size_t i = 0; i < params.size(); ++i) {
      if (!params[i].empty()) data.Set("Param" + std::to_string(i + 1), params[i]);
    }
    object.GetEntity()->Info(clip)->AddText(ms, cue, data);
  }
  // Plays an animation that has only this cue, at its start.
  void RunCue(clsSceneObj& object, Name cue, const Lines& params = {}) {
    const Name clip = "cue" + std::to_string(++m_Clips);
    AddCue(object, clip, 0, cue, params);
    object.GetActionComp().PlayAnimation(clip);
  }

  // Gives whether it came true within so many frames.
  template <class Holds>
  bool FramesUntil(Holds holds, int most = 300) {
    for (int frame = 0; frame < most && !holds(); ++frame) Frames();
    return holds();
  }

 private:
  clsSceneObj& EnterPlain(int SceneId) {
    if (!UserMgr().Hero()) LogIn();
    Enter(SceneId);
    return *BoundHero();
  }

  int m_NextUid = 100, m_Clips = 0;
};
