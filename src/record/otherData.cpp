#include "record/otherData.h"

#include "base/setting.h"
#include "record/userMgr.h"
#include "screen/view/settingDataMgr.h"

clsOtherData& OtherData() { return Client::Current().Get<clsOtherData>(); }

clsOtherData::WeaponBonus clsOtherData::WeaponBonusAt(int EnhanceLv) {
  constexpr int kLevelsAnAdvance = 20;
  const Value weapons = ALLSETTING("WEAPON_CFG"_n);
  const Value& advance = weapons["ADVANCE"_n][EnhanceLv / kLevelsAnAdvance];
  const Value& enhance = weapons["ENHANCE"_n][EnhanceLv];
  return {advance["AddMeleeAtk"_n].Number() + enhance["MeleeStrongAdd"_n].Number(),
          advance["AddRangeAtk"_n].Number() + enhance["RangeStrongAdd"_n].Number()};
}

std::optional<clsOtherData::WeaponBonus> clsOtherData::GetEchanceAddData(
    const Value& Counters) const {
  const clsUserData* const hero = UserMgr().Hero();
  if (!hero) return {};
  const WeaponBonus bonus = WeaponBonusAt(hero->GetWeaponEnhanceLv());
  if (bonus.melee > 0) Counters.AsTable().Push(Table::List({"AddMeleeAtk", bonus.melee}));
  if (bonus.range > 0) Counters.AsTable().Push(Table::List({"AddRangeAtk", bonus.range}));
  return bonus;
}

int clsOtherData::InitHitEffectMaxCount() const {
  switch (settingDataMgr().SettingData.GetFrameQuality()) {
    case SettingDataMgr::PERFECT: return 6;
    case SettingDataMgr::HIGH: return 4;
    default: return 2;
  }
}

bool clsOtherData::TakeHitEffect(int frame) {
  if (std::exchange(m_HitEffectFrame, frame) != frame) m_HitEffectCount = 0;
  return m_HitEffectCount++ < InitHitEffectMaxCount();
}

void clsOtherData::InitHitEffectData() {
  for (int frame = m_MinFrameKey; frame <= m_MaxFrameKey; ++frame) m_HitEffectData.Set(frame, {});
  m_HitEffectCount = 0;
}
