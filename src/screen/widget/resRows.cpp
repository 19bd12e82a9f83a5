#include "screen/widget/resRows.h"

#include "base/row/rowReader.h"

const RowTable<PictureRow> PictureRow::kTable("setting/res_cfg", "ImageResConfig");
const RowTable<ButtonRow> ButtonRow::kTable("setting/res_cfg", "ButtonResConfig");
const RowTable<GaugeRow> GaugeRow::kTable("setting/res_cfg", "ProgressResConfig");
const RowTable<TextIconRow> TextIconRow::kTable("setting/res_cfg", "RichTextIconCfg");
