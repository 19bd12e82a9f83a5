#include "feature/growth/skillRows.h"

#include <algorithm>

#include "combat/skill/skillInfo.h"
#include "core/text.h"
#include "record/sheetRows.h"

std::vector<int> SkillsOf(int companion) {
  std::vector<int> skills;
  for (const SkillSlot slot : {SkillSlot::BaseSkill, SkillSlot::FirstSkill, SkillSlot::SecondSkill,
                               SkillSlot::ThirdSkill, SkillSlot::FinalSkill}) {
    const int skill = SkillSlotRow::Of(companion)[slot].Int();
    if (skill) skills.push_back(skill);
  }
  return skills;
}

int CompanionOfSkill(int skill) {
  for (const MercenarySheetRow& row : MercenarySheetRow::kTable) {
    if (SkillSlotRow::Of(row.id).SlotOf(skill)) return row.id;
  }
  return 0;
}

GrowthStep SkillStepAfter(int skill, int level, int companionLevel) {
  const SkillCfg::SkillLevel* const next = SkillCfg::kTable->SkillAt(skill, level + 1);
  if (!next) return GrowthStep::Done("已达到最高等级");
  if (companionLevel >= next->NeedLevel) return {.price = next->Price};
  return {next->Price, text::Format("伙伴需达到%d级", {next->NeedLevel})};
}

std::vector<int> TalentsOf(int companion) {
  const SkillCfg::Talents* const row = FindIn(SkillCfg::kTable->MercenaryToId, companion);
  return row ? row->Gift : std::vector<int>();
}

int CompanionOfTalent(int talent) {
  for (const auto& [companion, row] : SkillCfg::kTable->MercenaryToId) {
    if (std::ranges::count(row.Gift, talent) > 0) return companion;
  }
  return 0;
}

GrowthStep TalentStepAfter(int talent, int level) {
  const SkillCfg::GiftLevel* const next = SkillCfg::kTable->GiftAt(talent, level + 1);
  if (!next) return GrowthStep::Done("已达到最高等级");
  return {.price = next->Price};
}

GrowthStep SkillPointsAfter(int purchases) {
  constexpr int kDiamond = 1002, kPriceOfFirst = 20;
  if (purchases >= kMostPurchases) return {.barrier = "今天不能再购买技能点了"};
  return {.price = {Reward(kDiamond, kPriceOfFirst * (purchases + 1))}};
}
