#pragma once

#include <deque>
#include <span>

#include "combat/ai/monsterSkill.h"

// The skills that a fighter holds, and the choice among them.
class clsMonsterSkillGroup {
 public:
  explicit clsMonsterSkillGroup(AiContext& context) : m_Context(context) {}

  // Holds every skill that the group and those below it name.
  void InitSkill(const SkillGroupRow& group);

  std::deque<clsMonsterSkill>& GetSkillDatas() { return m_Skills; }
  clsMonsterSkill* GetSkillById(int Id);  // none, with a line in the log
  clsMonsterSkill* FindByRealSkill(int SkillId);
  // Whether the list that was last chosen from has an AI skill for that skill.
  bool ListsRealSkill(int SkillId) const;

  // Off cooldown, and with a target if it needs one.
  bool IsAvailble(const clsMonsterSkill& skill, bool IgnoreCD = false);
  // The first candidate that is available, or none. Only a use moves a rotation on.
  clsMonsterSkill* Choose(bool isUse);

 private:
  struct Offer {
    std::span<const int> skills;
    const SkillGroupRow* group = nullptr;
  };

  void Visit(const SkillGroupRow& group, std::vector<const SkillGroupRow*>& visited);
  void Hold(int value);
  clsMonsterSkill* Find(int Id);
  bool IsSlot(int value) const;
  int GetSlotSkillId(int slot) const;  // 0 for an empty one
  bool HasLearned(int slot) const;

  Offer Judge();
  clsMonsterSkill* Weigh(int value, bool IgnoreCD);
  bool ExsitPartBroken(const AiSkillRow& row) const;

  AiContext& m_Context;
  std::deque<clsMonsterSkill> m_Skills;
  const SkillGroupRow *m_OriGroupCfg = nullptr, *m_CurGroupCfg = nullptr;
  std::size_t m_NextSkillIndex = 0;  // in a rotation; the nested groups share it
  PoolVector<int> m_Candidates;
};
