#pragma once

#include "app/stateLine.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/stage/stage.h"
#include "combat/simulation.h"
#include "sim/practiceFixture.h"
#include "world/object/clsSceneObj.h"

// A player who is logged in at its own practice server and enters stages as the game does. A test
// fails if it leaves an error behind.
class StageTest : public testing::Test, public Player {
 protected:
  // Flat and empty, without companions or an end. The hero stands at (2048, 0, 2048).
  static constexpr int kBareStage = 100;

  StageTest() {
    UseCable();
    client.host.time.FixSeed(1);
  }
  ~StageTest() override { EXPECT_THAT(errors, IsEmpty()); }

  // Tables of the test's own are written before.
  void LogIn(const std::string& account = "guest") {
    TapEnter(account);
    ASSERT_TRUE(FramesUntil([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); }));
  }
  clsCombatScene& EnterStage(int StageId = kBareStage) {
    if (!UserMgr().Hero()) LogIn();
    const Value before = stage::InstMgr().GetStageUid();
    for_caller().Send("s_wizcmd", {"$stage " + std::to_string(StageId)});
    const bool isIn = FramesUntil([&] {
      const Value& now = stage::InstMgr().GetStageUid();
      return now && now != before && !loading().IsLoading();
    });
    Assert(isIn && CurBattle(), "the stage was not entered");
    return *CurBattle();
  }

  // Through the simulation, as a summon comes. Face is in degrees.
  static clsSceneObj& SpawnMonster(int Id, const Vec2& place, double Face = 0) {
    clsSceneObj* const monster = FindObj(simulation().CreateMonsterById({Id, place, Face}));
    Assert(monster, "the monster did not appear");
    return *monster;
  }

  // In the order of their coming.
  static std::vector<clsSceneObj*> ObjsOf(ObjKind kind) {
    std::vector<clsSceneObj*> objects;
    Cur3DScene()->GetFighterMap().Walk([&](clsBaseSceneObj& entry) {
      if (AsSceneObj(&entry)->GetObjKind() == kind) objects.push_back(AsSceneObj(&entry));
    });
    return objects;
  }

  // Gives whether it came true within so many frames.
  template <class Holds>
  bool FramesUntil(Holds holds, int most = 600) {
    for (int frame = 0; frame < most && !holds(); ++frame) Frames();
    return holds();
  }

  Client::Scope scope{client};
};
