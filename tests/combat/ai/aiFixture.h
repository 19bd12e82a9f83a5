#pragma once

#include "base/rule/readTable.h"
#include "base/rule/ruleBook.h"
#include "combat/ai/monsterAi.h"
#include "combat/fightFixture.h"
#include "world/action/actionComp.h"

// A fight against a hero that stands still and outlasts it.
class AiTest : public FightTest {
 protected:
  static constexpr int kOwn = 900;  // a monster and its skill group

  // The common melee monster with other columns, and with that group over those AI skills.
  void Define(const std::string& columns, const std::string& group = "inOrder({ 160 })",
              const std::string& skills = "") {
    Insert("monster_cfg", "怪物表 = {",
           "[900] = monster(\"own\", 20013) + fights(900) + {" + columns + "},");
    Write("ai_group/own", "[900] = " + group);
    Write("ai_skill/own", skills);
  }
  void WriteMap(const std::string& sections) {
    Write("maps/100", *client.host.files.Read("script/setting/maps/100.cfg") + sections);
  }

  clsPlayer& Begin(int StageId = kBareStage) {
    clsPlayer& hero = FightTest::Begin(StageId);
    Give(hero, {{"MaxHp", 1000000}, {"Hp", 1000000}, {"NotHitBack", true}, {"NotHitFly", true}});
    return hero;
  }
  // Of the hero's camp, and without a will.
  clsMonster& SpawnAlly(const Vec2& offset) {
    clsMonster& ally = SpawnDummy(offset);
    ally.SetCamp(Hero().GetCamp());
    return ally;
  }

  static clsMonsterAi& AiOf(const clsBaseFighter& fighter) { return *fighter.GetAiMgr(); }
  static Value Ask(const clsMonster& monster, const std::string& question) {
    AiOf(monster).targets.Forget();
    return Rule<AiContext>(ParseExpression(question))(AiOf(monster).context);
  }
  static void Order(const clsMonster& monster, const std::string& call) { Ask(monster, call); }
  static double Apart(const clsSceneObj& a, const clsSceneObj& b) {
    return GroundDistance(a.GetPosition(), b.GetPosition());
  }
  static void Put(clsSceneObj& object, const Vec2& offset) {
    object.SetPosition(Hero().GetPosition() + Vec3{offset.x, 0, offset.y});
  }

  bool Reaches(const clsMonster& monster, AiStatus status, int frames = 150) {
    return FramesUntil([&] { return AiOf(monster).GetStatus() == status; }, frames);
  }
  bool Reaches(const clsMonster& monster, AiAttack::Phase phase, int frames = 900) {
    return FramesUntil([&] { return AiOf(monster).attack.GetPhase() == phase; }, frames);
  }
  // The ids of the next skills that it uses, each to its end; fewer if it stops using any.
  std::vector<int> NextSkills(const clsMonster& monster, std::size_t count) {
    std::vector<int> used;
    while (used.size() < count && Reaches(monster, AiAttack::Phase::Using)) {
      used.push_back(AiOf(monster).GetCurSkill()->GetId());
      if (!Reaches(monster, AiAttack::Phase::Idle)) break;
    }
    return used;
  }
};
