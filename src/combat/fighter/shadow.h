#pragma once

#include <memory>
#include <optional>

#include "combat/fighter/monster.h"

struct SkillActionInfo;

// A short-lived copy of a fighter. An AI leads it, and its hits count as its owner's; once that is
// gone, as its own.
class clsShadow : public clsMonster {
  GAME_CLASS(clsShadow, clsMonster)

 public:
  static constexpr int kFirstId = 19000;  // of the monsters' sheet

  clsShadow() : clsMonster(ObjKind::Shadow) {}

  void OnAttack(HitInfo& hit) override;

  std::shared_ptr<const SkillActionInfo> m_SkillInfo;  // of its owner, for its hits; or none
};

namespace shadowmgr {

// Without a position, where the owner stands. None comes of an id that is no shadow's.
clsShadow* CreateShadowObj(clsBaseFighter& owner, int ShadowId, std::optional<Vec3> position = {});

}  // namespace shadowmgr
