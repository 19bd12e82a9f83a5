#pragma once

#include <optional>
#include <span>

#include "core/handle.h"
#include "core/pool.h"
#include "core/vec.h"

class clsSceneObj;

// A skill that a fighter and its partner cast together: where the two are put for it.
struct FetterSkillInfo {
  Ref<clsSceneObj> Target;  // may be gone
  Vec3 TargetPos;
  Ref<clsSceneObj> PartnerObj;
  double FetterSkillDist = 100;        // from the target to the caster
  int FetterPartnerId = 0;             // the partner's skill; 0 = it stays out
  std::optional<Vec2> FetterSkillPos;  // of the partner: degrees and distance from the caster
};

// What the state Skill plays. The lists go with the animations place by place and may be shorter;
// the state copies them.
struct SkillActions {
  PoolVector<Name> Actions;
  std::span<const int> IsLoop, LoopTimes, IsCanMove;  // 1 = yes
  std::optional<FetterSkillInfo> Fetter;
};
