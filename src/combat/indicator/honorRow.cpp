#include "combat/indicator/honorRow.h"

#include "base/row/rowReader.h"

const RowTable<HonorQualityRow> HonorQualityRow::kTable("setting/honor_cfg", "QualityIndex");
const RowTable<HonorRow> HonorRow::kTable("setting/honor_cfg", "HonorCfg");

void HonorQualityRow::Read(RowReader& in) { REQUIRED_FIELDS(in, SrcName, FontColor); }

void HonorRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, name, Quality);
  FIELDS(in, ShowType, Icon, Offset);
  Offset.resize(2);
  if (ShowType != kText && Icon.Empty()) in.Complain("a title that is no text needs an Icon");
}
