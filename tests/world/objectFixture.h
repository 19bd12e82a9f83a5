#pragma once

#include "world/worldFixture.h"

// A few shapes and effects of the tests' own, so that none of them hangs on the game's.
class ObjectTest : public WorldTest {
 protected:
  static constexpr int kBody = 1, kGiant = 2;
  static constexpr int kWing = 11, kCape = 12, kSword = 13, kGlow = 14, kCoat = 15, kPet = 16;
  static constexpr int kSpark = 9901, kRope = 9902, kFuse = 9903;

  ObjectTest() {
    Write("shape_info/test", R"(
      make body(id) = { ShapeId = id, ShapeType = "Root", ModelPath = "body", ConfigPathName = "test" },
      make worn(id) = { ShapeId = id, ShapeType = "NodeModel", ModelPath = "worn", DefaultAttach = "back" },
      AttachConfig = {
        back = { Attach = "wing" }, hand = { Attach = "hand" }, coat = { Name = "body", Prefix = "body" },
      },
      ShapeConfig = {
        [1] = body(1),
        [2] = body(2) + { DefaultScale = 2, SelfNodeList = { { "back", 12 } },
                                Effects = { 9901 }, EffectNodes = { "center" } },
        [11] = worn(11), [12] = worn(12), [17] = worn(17),
        [13] = worn(13) + { DefaultAttach = "hand", WeaponType = "近战" },
        [14] = { ShapeId = 14, ShapeType = "NodeFx", FxPath = "fx", FxName = "glow", DefaultAttach = "hand" },
        [15] = { ShapeId = 15, ShapeType = "Piece", PieceType = "body", DefaultAttach = "coat",
                 PieceInfo = { coat = "silk" } },
        [16] = worn(16) + { ConfigPathName = "test", Animation = { "wake", "hover" },
                            ExAttachs = { { 17, "hand", "spin" } } },
      })");
    Write("bounding/test", R"(
      Socket = {
        { Name = "center", Bone = "", Position = { 0, 100, 0 } },
        { Name = "bloodpoint", Bone = "", Position = { 0, 210, 0 } },
        { Name = "wing", Bone = "" }, { Name = "hand", Bone = "" },
        { Name = "camera", Bone = "", Position = { 0, 150, -400 } },
        { Name = "tcamera", Bone = "", Position = { 0, 100, 0 } },
      })");
    Write("effect_info/test", R"(
      [9901] = { Path = "fx", Name = "spark" },
      [9902] = { Path = "fx", Name = "rope", EffectType = 2 },
      [9903] = { Path = "fx", Name = "fuse", EffectType = 3, LinkSpeed = 250 })");
  }

  clsSceneObj& EnterField() {
    clsSceneObj& hero = WorldTest::EnterField();
    hero.body.m_bNotAsync = true;
    hero.RefreshModelShow(kBody, {});
    return hero;
  }

  // The files of what hangs on a socket.
  static Lines On(const clsSceneObj& object, Name socket) {
    Lines files;
    for (SceneNode* const node : object.GetEntity()->Child(socket)->Children()) {
      files.push_back(static_cast<AnimNode*>(node)->File().Str());
    }
    return files;
  }
  static std::vector<int> Worn(const clsSceneObj& object) {
    std::vector<int> shapes;
    for (const AttachData& item : object.attachments.GetItems()) shapes.push_back(item.shapeid);
    return shapes;
  }
};

// One that is the enemy of every other camp, and notes what is asked of it.
class NotingObj : public clsSceneObj {
 public:
  bool IsEnemyOf(const clsSceneObj& other, bool) const override {
    return other.GetCamp() != GetCamp();
  }
  double GetAtkSpeed() const override { return 1.5; }
  bool HasBuff(int BuffId) const override { return BuffId == buff; }
  bool InitWeapon(const Hold<Model>& Child, Name, int) override {
    weapon = Child;
    return true;
  }
  std::array<Ref<Model>, 4> GetWeapons() const override { return {weapon}; }
  void RunOwnSkill(int SkillId, OwnPhase phase, const AnimEvent*) override {
    notes.push_back((phase == OwnPhase::HitSkillEffect ? "hit " : "cast ") +
                    std::to_string(SkillId));
  }

  int buff = 0;
  Hold<Model> weapon;
  Lines notes;
};
