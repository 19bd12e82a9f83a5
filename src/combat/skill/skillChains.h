#pragma once

#include <optional>

#include "core/pool.h"

class clsBaseFighter;
enum class SkillSlot;
struct ComboSkillInfo;
struct SkillInfo;

// What a slot stands for besides its own skill: a replacement, or the next step of a chain. Both go
// by the id that the slot holds.
class SkillChains {
 public:
  explicit SkillChains(clsBaseFighter& owner) : m_Owner(owner) {}

  int FindTheRightSkillId(int BaseId) const;  // it need not have a row

  // Gives the replacement that there was; 0 is none.
  int Replace(int BaseId, int SkillId);

  void OnCast(const SkillInfo& skill, std::optional<SkillSlot> slot);
  bool GoesOnWith(const SkillInfo* next) const;  // it is of the chain that was cast last
  void OnSkillEnd(const SkillInfo* next);
  void Break(int start) { m_ComboSkillInfo.erase(start); }
  void RestoreIcon(int start);

 private:
  const ComboSkillInfo* LiveStep(int start) const;

  clsBaseFighter& m_Owner;
  PoolMap<int, int> m_ChangeSkillId;
  PoolMap<int, const ComboSkillInfo*> m_ComboSkillInfo;  // the step that was cast last
  PoolMap<int, SkillSlot> m_IsChangeIcon;                // the button that shows the chain's icon
  int m_OriginSkillId = 0;                               // of the last cast
};
