#include "screen/widget/resRows.h"

#include "base/client.h"
#include "base/row/rowReader.h"

const RowTable<PictureRow> PictureRow::kTable("setting/res_cfg", "ImageResConfig");
const RowTable<ButtonRow> ButtonRow::kTable("setting/res_cfg", "ButtonResConfig");
const RowTable<GaugeRow> GaugeRow::kTable("setting/res_cfg", "ProgressResConfig");
const RowTable<TextIconRow> TextIconRow::kTable("setting/res_cfg", "RichTextIconCfg");

void PictureRow::Read(RowReader& in) {
  RawRow::Read(in);
  in.CheckLater("Image", [file = std::string(fields["Image"_n].Text())]() -> std::string {
    return host().files.Exists(file) || host().gui.pictures.IsClear(file) ? "" : "no file " + file;
  });
}
