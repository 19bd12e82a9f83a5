#include "host/scene/bones.h"

#include "core/nameMap.h"

namespace {

NameMap<Vec3> MakeRests() {
  NameMap<Vec3> rests;
  for (const char* root : {"", "scene root", "000", "bip001 footsteps"}) rests[root] = {};
  rests["bip001"] = {0, 100, 0};
  rests["bip001 pelvis"] = {0, 100, 0};
  rests["bip001 spine"] = {0, 112, 0};
  rests["bip001 spine1"] = {0, 125, 0};
  rests["bip001 spine2"] = {0, 140, 0};
  rests["bip001 neck"] = {0, 165, 0};
  rests["bip001 head"] = {0, 180, 0};
  for (const char* back : {"dummy001", "dummy_chibang", "chibang", "bone_chibang01"}) {
    rests[back] = {0, 140, 15};
  }

  const auto limb = [&rests](const char* bone, const Vec3& right) {
    rests[std::string("bip001 r ") + bone] = right;
    rests[std::string("bip001 l ") + bone] = {-right.x, right.y, right.z};
  };
  limb("hand", {-35, 95, -15});
  limb("finger01", {-35, 95, -15});
  limb("forearm", {-30, 115, 0});
  limb("calf", {-12, 45, 0});
  limb("foot", {-12, 5, -8});
  limb("toe0", {-12, 5, -8});
  rests["bip001 prop1"] = {-35, 95, -15};
  rests["bip001 prop2"] = {35, 95, -15};
  return rests;
}

}  // namespace

Vec3 BoneRest(Name bone) {
  static const NameMap<Vec3> rests = MakeRests();
  const Vec3* const rest = rests.Find(bone);
  return rest ? *rest : Vec3{0, 100, 0};
}
