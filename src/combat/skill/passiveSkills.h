#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "combat/hitInfo.h"

enum class SkillPhase;
enum class TargetType;
struct SkillInfo;

// Skills that a fighter runs without casting them: when it hits, from time to time, and to change
// the damage of a hit. All lists may change while one of them runs.
//
// A FuncName is the name of a phase, such as "HitSkillEffect" or "受击技能效果"; an empty one
// stands for the start phase.
class PassiveSkills {
 public:
  // Its hit phase gives a change of the damage in percent.
  struct DamageSkill {
    const SkillInfo* skill;
    bool isOn;
    bool isSwapped;  // runs with the target as the attacker
    int level;
  };
  struct OnAttack {
    int SkillId = 0;
    Value SkillParam;  // variables for its runs, or just its level
    std::vector<int>
        OnAttackId;              // the skills whose hits count; none or 0 = all, 1 = normal attacks
    double TriggerChance = 100;  // percent
    double SkillCd = 0;          // ms, unless the phase gives a number
    bool IsEnable = true;
    TargetType TargetCamp{};
    Name FuncName = {};
    int ArmedBy = 0;  // a buff; each has a trigger of its own, whose values it may renew
  };

  explicit PassiveSkills(clsBaseFighter& owner) : m_Owner(owner) {}

  void ResetPassiveSkill();

  // Of one that it has for the same skills, only IsEnable changes.
  void EnableSkillOnLocalAttack(OnAttack trigger);
  void DoSkillOnLocalAttack(clsBaseFighter& Target, const SkillInfo& skill, HitInfo& hit);
  void DoSkillOnKill(clsBaseFighter& victim, int SkillId);

  // From the next update on, every LoopInv ms; with a LoopCount of 0 without end. It replaces an
  // earlier one of that skill.
  void AddSkillOnUpdate(int SkillId, int LoopCount = 1, double LoopInv = 1, Name FuncName = {},
                        const Value& SkillParam = {});
  void RemoveSkillOnUpdate(int SkillId, int RemoveCount = 99999);
  void DoSkillOnUpdate();

  void AddSkillOnInitGift(int SkillId, int SkillLv = 1, Name FuncName = {}, Name Reason = {});
  void DoSkillOnInitGift();  // runs them once, and forgets them

  std::vector<DamageSkill> SkillOnDoDamage, SkillOnTakeDamage, SkillOnCombo;

 private:
  struct Trigger : OnAttack {
    const SkillInfo* skill = nullptr;
    SkillPhase phase{};
    double LastCdTime = 0;  // ms: it rests until then
  };
  struct Timed {
    int SkillId = 0;
    int LoopCount = 0;
    double LoopInv = 0;
    Name FuncName;
    Value SkillParam;
    double NextUpdateTime = 0;  // ms
    bool IsEnd = false;
  };
  struct Gift {
    int SkillId, SkillLv;
    Name FuncName, Reason;
  };

  bool IsSetOff(const Trigger& trigger, const clsBaseFighter& Target, const SkillInfo& by) const;
  void Fire(std::size_t place, clsBaseFighter& Target, const SkillInfo& by, HitInfo& hit);
  void RunTimed(Timed timed);

  clsBaseFighter& m_Owner;
  std::vector<Trigger> SkillOnLocalAttack;
  std::vector<Timed> SkillOnUpdate;
  std::vector<Gift> SkillOnInitGift;
};
