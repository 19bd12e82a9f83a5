#include "combat/hit/damageRow.h"

#include "base/row/rowReader.h"

const RowTable<DamageRow> DamageRow::kTable("setting/damage_cfg", "Content");
const RowTable<PvpBalanceRow> PvpBalanceRow::kTable("setting/pvp_balance_cfg", "Content");
const OneRow<HitConst> HitConst::kTable("setting/const_cfg", "Const");

const DamageRow& DamageRow::Of(int DamageId) {
  static constexpr DamageRow kPlain;
  const DamageRow* const row = kTable.Find(DamageId);
  return row ? *row : kPlain;
}

void DamageRow::Read(RowReader& in) { FIELDS(in, DamageType, BoxFactor, Hatred); }

void PvpBalanceRow::Read(RowReader& in) { FIELDS(in, ZhenYingPVPPec, ArenaPVPPec); }

void HitConst::Read(RowReader& in) {
  in.Field("暴伤初值"_n, critBase);
  in.Field("弱点伤害加成初值"_n, weakPointBase);
  in.Field("克制属性伤害加成"_n, fearedElement);
  in.Field("死亡地面位移速度"_n, deathLandUp);
  in.Field("死亡地面浮空速度"_n, deathLandAway);
  in.Field("死亡空中位移速度"_n, deathAirUp);
  in.Field("死亡空中浮空速度"_n, deathAirAway);

  std::vector<int> differences;
  std::vector<double> percents;
  in.Field("等级压制生效副本类型"_n, DAMAGE_DJYZ_STAGE_TYPE);
  in.Field("等级差距数列"_n, differences);
  in.Field("等级压制系数"_n, percents);
  DAMAGE_DJYZ_BY_LEVEL = LevelSuppression(differences, percents);
  in.IgnoreRest();
}
