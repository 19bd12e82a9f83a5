#pragma once

#include <cstdint>
#include <optional>

#include "combat/hitInfo.h"

enum class SkillSlot;
struct SkillInfo;

// What a fighter casts and has cast. CombatMgr and the effect functions write it.
struct Casting {
  // Both stay after the skill has ended.
  const SkillInfo* m_CurSkillInfo = nullptr;
  Value m_CurSkillValueCache;

  std::int64_t m_LastSkillStartTime = 0;  // ms; 0 while it casts nothing
  int m_LastSkillId = 0;                  // the one that has ended last
  bool m_IsLastSkillCut = false;

  std::optional<SkillSlot> m_NextSkill;  // pressed too early: cast once the recovery begins
  int m_NextAutoCastSkill = 0;           // cast when the state ends

  // ---- Until the skill ends

  std::optional<SkillSlot> m_XuLiBtnName;  // is held to charge it
  TargetList m_FixedTarget;
  bool m_HasPlayLined = false;
  bool m_NotTriggerFetterSkill = false;
};
