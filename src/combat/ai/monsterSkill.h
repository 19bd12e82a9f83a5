#pragma once

#include "combat/ai/aiSkillRows.h"

class clsBaseFighter;

// An AI skill as one fighter holds it. Times are ms of the battle's clock.
class clsMonsterSkill {
 public:
  explicit clsMonsterSkill(const AiSkillRow& config);

  int GetId() const { return row.id; }
  const SkillInfo* GetRealSkill() const;  // or none
  // The animations of a use: its own, those of a joint attack, or those of a whole chain of skills.
  PoolVector<Name> GetActionQue(clsBaseFighter& owner, bool isJoint = false) const;

  bool IsCooling() const;
  void StartCooling();  // from now, for a time drawn anew

  const AiSkillRow& row;
  std::int64_t LastTime = -10000000;
  double CD = 0;
  int SkillIdx = 0;  // animations begun in this use
};
