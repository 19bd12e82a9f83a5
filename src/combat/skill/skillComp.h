#pragma once

#include <map>
#include <memory>

#include "combat/fighter/player.h"

struct GrooveSkill;

// What the skill of a groove makes of one action state.
struct SkillActionInfo {
  int Id = 0;
  int SkillType = 0, SkillSubType = 0;
  int Idx = 0;    // of the state in the skill's list, from 1
  int Level = 1;  // of the groove
  std::vector<Name> Action;
  std::optional<ResourceAmount> UsePoint, RecPoint;
  int AutoAim = 0;
  std::vector<int> Effects;  // of its hits
  int UseEffect = 0;         // on the fighter, when the state begins
  double HurtFactor = 1, BaseDamage = 0;
};

// The skills in a player's grooves, by the action states that they take over. They have nothing to
// do with the skills of its slots.
class clsSkillComp : public Comp<CompType::SkillComp, clsPlayer> {
 public:
  using Entry = std::shared_ptr<const SkillActionInfo>;

  explicit clsSkillComp(clsPlayer& owner);

  void UpdateSkillAction();  // whenever the grooves are set
  const SkillActionInfo* HasSkillState(ActState state) const;
  // The state begins: its skill aims and shows. Gives its animations, if it has a skill.
  std::span<const Name> CheckSkillAction(ActState state);
  void OnActionComplete() { m_CurSkillInfo.reset(); }

  const Entry& GetCurSkillInfo() const { return m_CurSkillInfo; }  // or none
  void DescribeHit(HitInfo& hit, const SkillActionInfo& action) const;

  Entry m_ShadowSkillInfo;  // with which the state Shadow began last

 private:
  void AddSkill(int SkillId, const GrooveSkill& row, const Value& groove);
  void Aim(int AutoAim);

  std::map<ActState, Entry> m_SkillActions;
  Entry m_CurSkillInfo;
};
