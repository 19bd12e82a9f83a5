#pragma once

#include "world/component/forceMoveComp.h"
#include "world/component/parryComp.h"
#include "world/component/physicalComp.h"
#include "world/worldFixture.h"

// An object with all that the action states may ask for. It notes what they tell it.
class Actor : public clsSceneObj {
 public:
  explicit Actor(ObjKind kind = ObjKind::Plain) : clsSceneObj(kind) {
    AddCompObj<clsPhysicalComp>(*this);
    AddCompObj<clsForceMoveComp>(*this);
    AddCompObj<clsParryComp>(*this);
  }

  int GetThornState() const override { return static_cast<int>(thorn); }
  void SetThornState(THORN_STATE state) override { thorn = state; }
  std::optional<SkillActions> GetStateSkillActions() override { return skill; }
  Vec3 GetJumpSpeed() const override { return leap; }
  void RunOwnSkill(int SkillId, OwnPhase, const AnimEvent*) override { Note("skill", SkillId); }
  void AddOwnBuff(int BuffId) override { Note("buff", BuffId); }
  void OnDrop() override { Note("drop", GetActionComp().GetCurFrame()); }
  void DoDead() override { Note("dead", GetActionComp().GetCurFrame()); }

  THORN_STATE thorn = THORN_STATE::None;
  SkillActions skill{{"skill01"}};
  Vec3 leap;
  Lines notes;

 private:
  void Note(Name what, int number) { notes.push_back(Line(what, {number})); }
};

// One of them in a field, on the game's own tables. It looks along +z.
class ActorTest : public WorldTest {
 protected:
  using enum ActState;
  static constexpr Vec3 kSpot{1000, 0, 1000};

  Actor& SpawnActor(ObjKind kind = ObjKind::Plain) {
    Actor& made = Place(std::make_unique<Actor>(kind), 1002, kSpot);
    made.SetRotationY(Const::PI);
    return made;
  }
  // What it shows from now until it is idle, each once as it comes.
  template <class Shown>
  Lines Follow(Shown shown) {
    Lines seen;
    EXPECT_TRUE(FramesUntil([&] {
      if (actor.GetState() == ActState::Idle) return true;
      if (seen.empty() || seen.back() != shown().Str()) seen.push_back(shown().Str());
      return false;
    })) << "it stays in "
        << actor.GetCurState().Str();
    return seen;
  }
  Lines States() {
    return Follow([&] { return actor.GetCurState(); });
  }
  Lines Clips() {
    return Follow([&] { return machine.GetCurAction(); });
  }

  clsSceneObj& hero = EnterField();
  Actor& actor = SpawnActor();
  clsActionComp& machine = actor.GetActionComp();
};
