#include "combat/fighter/stageBoost.h"

#include <algorithm>

#include "base/global.h"
#include "base/rule/ruleBook.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/buff/buffMgr.h"
#include "combat/buff/buffRow.h"
#include "combat/fighter/monster.h"
#include "combat/services.h"
#include "combat/skill/skillInfo.h"
#include "core/text.h"
#include "record/sheetRows.h"

const RowTable<AffixRow> AffixRow::kTable("setting/secret_area_cfg", "SecretArea.词缀配置表");
const RowTable<AffixCycleRow> AffixCycleRow::kTable("setting/secret_area_cfg",
                                                    "SecretArea.词缀周期配置表");
const RowTable<SecretKeyRow> SecretKeyRow::kTable("setting/secret_area_cfg",
                                                  "SecretArea.钥匙配置表");

void AffixRow::Read(RowReader& in) { FIELDS(in, name, Desc, MonsterBornEffect, MonsterDeadEffect); }

void AffixCycleRow::Read(RowReader& in) {
  in.Key(id);
  FIELDS(in, FirstAffix, SecondAffix, ThirdAffix, FourAffix);
}

const AffixCycleRow& AffixCycleRow::OfDay(int day) {
  const int week = (day + 2) / 7;  // from Monday on
  std::vector<const AffixCycleRow*> seasons;
  for (const AffixCycleRow& row : kTable) seasons.push_back(&row);
  return *seasons[week % seasons.size()];
}

std::vector<const AffixRow*> AffixCycleRow::First(int count) const {
  std::vector<const AffixRow*> affixes;
  for (const Id<AffixRow>& id : {FirstAffix, SecondAffix, ThirdAffix, FourAffix}) {
    const AffixRow* const affix = count-- > 0 ? id.Find() : nullptr;
    if (affix && !std::ranges::count(affixes, affix)) affixes.push_back(affix);
  }
  return affixes;
}

void SecretKeyRow::Read(RowReader& in) {
  in.Key(id);
  FIELDS(in, MonsterEffect, AffixNum, Reward);
  in.CheckAs<MonsterGains>({"MonsterEffect"});
}

int SecretKeyRow::After(int best) { return kTable.Find(best + 1) ? best + 1 : best; }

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
  if (const StageRow* const row = stage::InstMgr().GetCurStageCfg()) {
    for (const Id<BuffRow>& buff : row->MonsterBuffs) AddBuff(buff.Int());
    if (!row->MonsterBuffs.empty() && global().IsLocalMode) m_Owner.SetHp(m_Owner.GetMaxHp());
  }
  switch (stage::Type()) {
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

void StageBoost::AddBuff(int BuffId) {
  m_Owner.GetBuffMgr().AddBuff(BuffId, {.CasterFid = m_Owner.GetObjUid(), .Param1 = "Monster"_n});
}

void StageBoost::AddCounters(const Table& counters) {
  if (counters.Count() > 0) m_Owner.AddCounterGroup("副本加成"_n, counters);
}

// It is as strong as its level, and as worn as the guild has left it.
void StageBoost::ApplyGuildBoss() {
  if (m_Owner.GetId() != guildBoss().GetBossId()) return;
  AddCounters(guildBoss().GetBossExtra());
  m_Owner.SetHp(std::min(guildBoss().GetBossHp(), m_Owner.GetMaxHp()));
  StageRun& run = stage::InstMgr().run;
  run.BossHpMet = run.BossHpSeen = run.BossHpLeft = m_Owner.GetHp();
}

// Every client makes it stronger; the affixes are for the one that runs it. Who serves a player
// gets neither.
void StageBoost::ApplySecretKey() {
  const clsBaseFighter* const owner = m_Owner.GetOwnerFighter();
  if (owner && (owner->IsPlayer() || owner->IsMercenary())) return;
  const SecretKeyRow* const key = SecretKeyRow::kTable.Find(NumberOfRoom("Key"_n));
  const AffixCycleRow* const cycle = AffixCycleRow::kTable.Find(NumberOfRoom("Affix"_n));
  if (!key || !cycle) return;
  AddCounters(key->MonsterEffect.AsTable());
  if (!m_Owner.SyncCombatCheck()) return;
  m_AffixSets = cycle->First(key->AffixNum);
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
