#pragma once

#include <filesystem>

#include "base/combatConst.h"
#include "base/rule/readTable.h"
#include "base/rule/ruleBook.h"
#include "combat/fightFixture.h"
#include "combat/skill/skillInfo.h"
#include "host/gui/sprites.h"
#include "world/action/actionComp.h"

// A fight whose hero has an attack of 1000, a magic attack of 600, and no luck.
class HitTest : public FightTest {
 protected:
  static constexpr int kSkill = 990001;

  HitTest() { DEBUG_FLAG().PAUSEAI = true; }

  // `skills` are the rows from kSkill on.
  void WriteSkills(const Lines& skills) {
    std::string rows;
    for (int id = kSkill; const std::string& fields : skills) {
      rows += "[" + std::to_string(id++) + "] = {" + fields + "},\n";
    }
    Write("skill_info/test", "SkillData = {" + rows + "}");
  }
  clsPlayer& BeginPlain(int StageId = kBareStage) {
    Give(Begin(StageId), {{"Atk", 1000},
                          {"MagAtk", 600},
                          {"CritRate", 0},
                          {"MagCritRate", 0},
                          {"CritFactor", 1.5},
                          {"DefRate", 0},
                          {"DodgeRate", 0},
                          {"HitRate", 1},
                          {"MaxHp", 100000},
                          {"Hp", 100000}});
    return Hero();
  }

  // Runs effect functions as a hit phase would, and gives the record afterwards.
  static HitInfo Run(const std::string& effects, clsBaseFighter& attacker, clsBaseFighter& target,
                     HitInfo hit = {}, const SkillInfo& skill = SkillInfo::None()) {
    hit.Attacker = &attacker;
    hit.HitPoint = target.sockets.GetCenterPoint();
    SkillContext context{attacker, target, skill, hit};
    Lines mistakes;
    const Table read = ReadTable({{"effects", "phase = do " + effects + " end"}}, mistakes);
    EXPECT_THAT(mistakes, IsEmpty());
    const SkillRule phase(read["phase"]);
    phase(context);
    return hit;
  }
  static HitInfo Key(const HitData& key) { return HitInfo(key); }

  // Gives a clip a ball that stays in force from `ms` on.
  static void AddBall(const clsSceneObj& object, Name clip, VolumeKey key) {
    object.GetEntity()->Info(clip)->AddVolume(VolumeShape::Sphere)->AddKey(std::move(key));
  }
  // A cast whose animation strikes all round, once with each key, 100 ms apart.
  void Swing(clsBaseFighter& attacker, const std::vector<HitData>& keys, int SkillId = kSkill) {
    const Name clips[] = {"swing" + std::to_string(++m_Swings)};
    for (double ms = 0; const HitData& key : keys) {
      AddBall(attacker, clips[0],
              {.ms = std::exchange(ms, ms + 100),
               .kind = VolumeKind::Attack,
               .position = {0, 100, 0},
               .radius = 300,
               .data = std::make_shared<HitData>(key)});
    }
    attacker.casting.m_CurSkillInfo = &SkillInfo::kTable.At(SkillId);
    attacker.GetActionComp().CallStateWithAction(ActState::Skill, true, clips);
  }

  // The numbers that float now, each as the names of its pictures: "crit150".
  static std::vector<Ref<Node>> NumberPanels() {
    std::vector<Ref<Node>> panels = CurBattle()->GetUiLayer("CTRL3D")->Children();
    std::erase_if(panels, [](const Ref<Node>& panel) { return Spell(*panel).empty(); });
    return panels;
  }
  static Lines Numbers() {
    Lines numbers;
    for (const Ref<Node>& panel : NumberPanels()) numbers.push_back(Spell(*panel));
    return numbers;
  }

 private:
  static std::string Spell(const Node& panel) {
    std::string spelt;
    for (Node* const child : panel.ChildNodes()) {
      const std::filesystem::path picture = child->As<Sprite>()->GetTexture().Str();
      if (child->IsVisible() && picture.parent_path().filename() == "number") {
        spelt += picture.stem();
      }
    }
    return spelt;
  }

  int m_Swings = 0;
};
