#include "screen/render/effectRow.h"

#include "base/row/rowReader.h"

const RowTable<EffectRow> EffectRow::kTable("setting/effect_info");

void EffectRow::Read(RowReader& in) {
  in.Key(id);
  FIELDS(in, EffectType, Path, name, LinkSpeed);
}
