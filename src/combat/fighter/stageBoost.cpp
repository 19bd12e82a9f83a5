#include "combat/fighter/stageBoost.h"

#include <algorithm>

#include "base/global.h"
#include "base/rule/ruleBook.h"
#include "combat/battle/stage/stage.h"
#include "combat/buff/buffMgr.h"
#include "combat/fighter/monster.h"
#include "combat/services.h"
#include "combat/skill/skillInfo.h"
#include "core/text.h"

const RowTable<AffixRow> AffixRow::kTable("setting/secret_area_cfg", "SecretArea.词缀配置表");
const RowTable<AffixCycleRow> AffixCycleRow::kTable("setting/secret_area_cfg",
                                                    "SecretArea.词缀周期配置表");
const RowTable<SecretKeyRow> SecretKeyRow::kTable("setting/secret_area_cfg",
                                                  "SecretArea.钥匙配置表");

void AffixRow::Read(RowReader& in) { FIELDS(in, name, MonsterBornEffect, MonsterDeadEffect); }

void AffixCycleRow::Read(RowReader& in) {
  FIELDS(in, FirstAffix, SecondAffix, ThirdAffix, FourAffix);
}

void SecretKeyRow::Read(RowReader& in) { FIELDS(in, MonsterEffect, AffixNum); }

namespace {

Value NumberOfRoom(Name key) {
  const Table extras = teamService().GetExtraInfo();
  for (const auto& [place, entry] : extras) {
    if (entry["Key"_n] == Value(key)) return text::ToNumber(entry["Value"_n].ToText());
  }
  return {};
}

}  // namespace

void StageBoost::Apply() {
  switch (stage::Type()) {
    case STAGE_MONSTERNEST_TYPE: return AddBuffs(stageBuffs().GetNestBuffs());
    case STAGE_EXPEDITION_TYPE: return AddBuffs(stageBuffs().GetExpeditionBuffs());
    case STAGE_SECRET_TYPE: return ApplySecretKey();
    case STAGE_GUILD_BOSS_TYPE: return ApplyGuildBoss();
    default: return;
  }
}

void StageBoost::OnDead() {
  constexpr int kSpawnOfAffix = 24902;  // or its death would bring the next one
  if (global().IsSyncControl && m_Owner.GetId() != kSpawnOfAffix) {
    RunAffixes(&AffixRow::MonsterDeadEffect);
  }
  m_AffixSets.clear();
}

void StageBoost::AddBuffs(const std::vector<int>& BuffIds) {
  for (const int id : BuffIds) {
    m_Owner.GetBuffMgr().AddBuff(id, {.CasterFid = m_Owner.GetObjUid(), .Param1 = "Monster"_n});
  }
}

void StageBoost::AddCounters(const Table& counters) {
  if (counters.Count() > 0) m_Owner.AddCounterGroup("副本加成"_n, counters);
}

// It is as strong as its level, and as worn as the guild has left it.
void StageBoost::ApplyGuildBoss() {
  if (m_Owner.GetId() != guildBoss().GetBossId()) return;
  AddCounters(guildBoss().GetBossExtra());
  m_Owner.SetHp(std::min(guildBoss().GetBossHp(), m_Owner.GetMaxHp()));
  stage::InstMgr().run.BossHpMet = m_Owner.GetHp();
}

// Every client makes it stronger; the affixes are for the one that runs it.
void StageBoost::ApplySecretKey() {
  const SecretKeyRow* const key = SecretKeyRow::kTable.Find(NumberOfRoom("Key"_n));
  const AffixCycleRow* const cycle = AffixCycleRow::kTable.Find(NumberOfRoom("Affix"_n));
  if (!key || !cycle) return;
  AddCounters(key->MonsterEffect.AsTable());
  if (!m_Owner.SyncCombatCheck()) return;

  int left = key->AffixNum;
  for (const Id<AffixRow>& id :
       {cycle->FirstAffix, cycle->SecondAffix, cycle->ThirdAffix, cycle->FourAffix}) {
    const AffixRow* const affix = left-- > 0 ? id.Find() : nullptr;
    if (affix && !std::ranges::count(m_AffixSets, affix)) m_AffixSets.push_back(affix);
  }
  RunAffixes(&AffixRow::MonsterBornEffect);
  m_Owner.SetHp(m_Owner.GetMaxHp());
}

void StageBoost::RunAffixes(SkillRule AffixRow::*effect) {
  for (const AffixRow* const affix : std::vector(m_AffixSets)) {
    HitInfo hit;
    SkillContext context{m_Owner, m_Owner, SkillInfo::None(), hit};
    (affix->*effect)(context);
  }
}
