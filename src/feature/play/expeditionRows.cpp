#include "feature/play/expeditionRows.h"

#include "base/row/rowReader.h"
#include "combat/battle/stage/stageRow.h"

const RowTable<ExpeditionRow> ExpeditionRow::kTable("setting/stage/expedition_cfg", "BASE");
const RowTable<StarPrizeRow> StarPrizeRow::kTable("setting/stage/expedition_cfg", "STARS");
const RowTable<WarGoodsRow> WarGoodsRow::kTable("setting/shop_wmzz_cfg");
const RowTable<SupplyRow> SupplyRow::kTable("setting/stage/expedition_cfg", "SUPPLIES");

void ExpeditionRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, name, Prize, Chest, Piece, PieceName, First);
  CheckPrice(in, Chest, {ItemRow::kDiamonds, kChestPrice});
  for (int layer = 1; layer <= kLayers; ++layer) {
    in.CheckLater([stage = StageOf(layer)] {
      return StageRow::kTable.Find(stage) ? "" : "lacks the stage of a layer";
    });
  }
}

GrowthStep ExpeditionRow::RunAfter(int begun) {
  constexpr double kPrice = 50;
  if (begun < kFreeRuns) return {};
  if (begun == kFreeRuns) return {.price = {Reward(ItemRow::kDiamonds, kPrice)}};
  return {.barrier = "今日的出征次数已用完"};
}

void StarPrizeRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, Prize);
}

void WarGoodsRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, Price);
  CheckPrice(in, {Reward(id, 1)}, {ItemRow::kExpeditionMoney, Price});
}

void SupplyRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, name, Text, Price);
  FIELDS(in, Heals, Attack);
}
