#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <unordered_map>

#include "combat/hitInfo.h"
#include "combat/skill/exSkillButton.h"

enum class SkillSlot;
struct FetterSkillInfo;
struct SkillInfo;

// What a fighter casts and has cast. CombatMgr and the effect functions write it.
struct Casting {
  // Both stay after the skill has ended.
  const SkillInfo* m_CurSkillInfo = nullptr;
  Value m_CurSkillValueCache;

  // Only while the state Skill is being entered for it.
  struct Coming {
    const SkillInfo* skill = nullptr;
    const FetterSkillInfo* partner = nullptr;
  } m_StateSkillInfo;

  // Where its cooldown shows: ButtonOf(slot). A cast with an empty one books none.
  Name m_PressSlotBtnName = "Btn"_n;

  // What waits for a later moment of a cast keeps its number, and asks then.
  int m_CastNumber = 0;
  bool IsStillIn(int cast) const { return cast == m_CastNumber && m_LastSkillStartTime != 0; }

  std::int64_t m_LastSkillStartTime = 0;    // ms; 0 while it casts nothing
  std::int64_t m_LastSkillReleaseTime = 0;  // ms: when the wind-up of this cast ended
  int m_LastSkillId = 0;                    // the one that has ended last
  bool m_IsLastSkillCut = false;

  std::optional<SkillSlot> m_NextSkill;    // pressed too early: cast once the recovery begins
  std::optional<SkillSlot> m_ReeledSkill;  // pressed while he reeled: cast once he stands
  int m_NextAutoCastSkill = 0;             // cast when the state ends

  double m_MoXueDamageTaken = 0;  // health paid towards the next blood mark
  double m_MoXueChargeNum = 0;

  // ---- Until the skill ends

  std::shared_ptr<const void> m_Others;    // the minds of its enemies, held for a joint attack
  std::optional<SkillSlot> m_XuLiBtnName;  // is held to charge it
  TargetList m_FixedTarget;
  double m_LastOpValue = 0;  // its energy before it paid
  bool m_HasPlayLined = false;
  bool m_NotTriggerFetterSkill = false;
  bool m_IsUseCopySkill = false;

  // ---- From cast to cast

  std::map<int, double> m_LastSkillTime;              // battle clock: when each cooldown began
  std::unordered_map<Value, double> m_ExLastUseTime;  // and when special effects last took it
  std::vector<ExSkillButton> m_ExSkillData;           // of the hero
  std::optional<int> m_RecordCopySkill, m_RecordCopyBuff;
  int m_YuKeLastSkill = 0;
  double m_QuickEvade = 0;  // percent of its dodges that cool down at once
};
