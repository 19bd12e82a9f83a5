#include "combat/battle/statistics/damageRecord.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "base/battleClock.h"
#include "base/client.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"
#include "core/text.h"

void DamageRecord::EnableDamageRecord(bool IsResetRecord) {
  if (IsResetRecord) m_Records.clear();
  roster().ForEach([this](clsBaseFighter& fighter) {
    if (fighter.IsPlayer()) Mark(fighter.GetObjUid());
  });
}

void DamageRecord::UpdateDamageRecord(ObjUid AttackerUid, int SkillId, double SubValue) {
  const auto marked = m_Records.find(AttackerUid);
  if (marked == m_Records.end()) return;
  Record& record = marked->second;
  if (!record.RecordTime) record.RecordTime = battleClock().GetTime();
  record.total.Add(SubValue);
  record.skills[SkillId].Add(SubValue);
}

void DamageRecord::Tally::Add(double damage) {
  ++(damage > 0 ? Valid : Useless);
  if (damage <= 0) return;
  Sum += damage;
  Max = std::max(Max, damage);
  Min = Min == 0 ? damage : std::min(Min, damage);
}

void DamageRecord::ShowDamageRecord() const {
  host().app.Log("-----副本伤害统计-------");
  for (const auto& [uid, record] : m_Records) {
    const clsBaseFighter* const fighter = FindFighter(uid);
    if (!fighter) continue;
    host().app.Log(text::Format("玩家(%d):%s", {uid, fighter->GetName()}));
    if (record.RecordTime) record.Show();
  }
}

void DamageRecord::Record::Show() const {
  const double seconds = std::max(1.0, battleClock().GetTime() - *RecordTime);
  host().app.Log(
      text::Format("总计伤害:%d, 秒伤:%d", {total.Sum, std::floor(total.Sum / seconds)}));
  std::vector<std::pair<int, Tally>> ranked(skills.begin(), skills.end());
  std::ranges::stable_sort(ranked, std::greater(), [](const auto& it) { return it.second.Sum; });
  for (const auto& [id, skill] : ranked) {
    host().app.Log(
        text::Format(" - 技能(%d)伤害:%d (%.2f%%), %d 次, 平均 %d (%d ~ %d)",
                     {id, skill.Sum, 100 * skill.Sum / std::max(1.0, total.Sum), skill.Valid,
                      std::floor(skill.Sum / std::max(1, skill.Valid)), skill.Min, skill.Max}));
  }
}
