#pragma once

#include "base/const.h"
#include "combat/ai/monsterAi.h"
#include "combat/fighter/mercenary.h"
#include "combat/fighter/player.h"
#include "combat/fighter/roster.h"
#include "sim/stageFixture.h"
#include "world/object/ground.h"

// A real client on the package's tables, in an empty local stage. The hero stands in its middle and
// looks along +z.
class FightTest : public StageTest {
 protected:
  static constexpr int kMelee = 1, kDuellist = 2, kBrute = 3;  // monsters

  // Tables of the test's own are written before.
  clsPlayer& Begin(int StageId = kBareStage) {
    EnterStage(StageId);
    WaitForModel(Hero());
    Hero().SetRotationY(Const::PI);
    return Hero();
  }
  static clsPlayer& Hero() { return *AsPlayer(HeroFighter()); }

  // So far from the hero, x and z, and facing it. Its AI runs.
  clsMonster& Spawn(int Id = kMelee, const Vec2& offset = {0, 150}) {
    const Vec3 at = Hero().GetPosition() + Vec3{offset.x, 0, offset.y};
    clsMonster& monster = *AsMonster(AsFighter(&SpawnMonster(Id, {at.x, at.z})));
    WaitForModel(monster);
    monster.turning.FaceTo(Hero(), true);
    return monster;
  }
  // One that only stands there, without defence, and takes much.
  clsMonster& SpawnDummy(const Vec2& offset = {0, 150}, int Id = kMelee) {
    clsMonster& dummy = Spawn(Id, offset);
    dummy.GetAiMgr()->Stop();
    Give(dummy, {{"MaxHp", 100000}, {"Hp", 100000}, {"DefRate", 0}, {"MagDefRate", 0}});
    return dummy;
  }
  static void Give(clsBaseFighter& fighter, const Table& attributes) {
    for (const auto& [name, value] : attributes) {
      const bool isState = name == Value("Hp") || name == Value("Op");
      Assert(isState ? fighter.SetByName(name.AsName(), value)
                     : fighter.OverrideVar(name.AsName(), value),
             "no such attribute");
    }
  }

  // Adds to a table of the package.
  void Insert(const std::string& table, const std::string& after, const std::string& text) {
    std::string file = *client.host.files.Read("script/setting/" + table + ".cfg");
    Write(table, file.insert(file.rfind(after) + after.size(), text));
  }

  void WaitForModel(const clsSceneObj& object) {
    Assert(FramesUntil([&] { return !object.body.IsNeedDelay(); }), "the model did not load");
  }
};
