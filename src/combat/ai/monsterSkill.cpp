/*
 * Holds the cooldown of one AI skill and works out which animations a use of it plays. The row is
 * shared configuration and is only read; the time of the last use and the present length of the
 * cooldown belong to this object.
 */
#include "combat/ai/monsterSkill.h"

#include <algorithm>

#include "base/battleClock.h"
#include "combat/skill/skillInfo.h"

namespace {

// A table from ChangeAnim replaces the skill's own queue. It is asked before any hit, so the
// context has an empty one and the owner in both places.
void AddActionsOf(const SkillInfo& skill, clsBaseFighter& owner, PoolVector<Name>& actions) {
  HitInfo hit;
  SkillContext context{owner, owner, skill, hit};
  if (const Value others = skill.ChangeAnim(context); others.IsTable()) {
    for (const auto& [place, action] : others) actions.push_back(action.AsName());
  } else {
    actions.insert(actions.end(), skill.ActionQueue.begin(), skill.ActionQueue.end());
  }
}

}  // namespace

clsMonsterSkill::clsMonsterSkill(const AiSkillRow& config) : row(config), CD(config.CD) {
  // Without InitCD, LastTime lies so far back that a usual cooldown has already run out.
  if (row.InitCD) LastTime = battleClock().NowMs();
}

const SkillInfo* clsMonsterSkill::GetRealSkill() const { return row.RealSkillId.Find(); }

PoolVector<Name> clsMonsterSkill::GetActionQue(clsBaseFighter& owner, bool isJoint) const {
  const SkillInfo* step = GetRealSkill();
  if (!step) return Copied(row.ActionQue);
  if (isJoint && !step->FetterSkillAct.empty()) return Copied(step->FetterSkillAct);

  PoolVector<Name> actions;
  PoolVector<const SkillInfo*> chain;
  // The chain ends at a skill it has already met: A, B and back to A gives the animations of A and
  // B once.
  while (step && std::ranges::count(chain, step) == 0) {
    chain.push_back(step);
    AddActionsOf(*step, owner, actions);
    step = step->ComboSkillInfo ? step->ComboSkillInfo->next.Find() : nullptr;
  }
  return actions;
}

bool clsMonsterSkill::IsCooling() const { return battleClock().NowMs() - LastTime < CD; }

void clsMonsterSkill::StartCooling() {
  LastTime = battleClock().NowMs();
  // The draw is added to the row's CD, not to the last result, so draws do not pile up. 5000 with
  // a draw of -300 gives 4700, and the result is at least 1.
  if (row.CDOffset) CD = std::max(row.CD + row.CDOffset->Draw(), 1);
}
