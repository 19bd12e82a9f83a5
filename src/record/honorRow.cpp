#include "record/honorRow.h"

#include <algorithm>

#include "base/row/neededRows.h"
#include "base/row/rowReader.h"
#include "core/text.h"
#include "record/sheetRows.h"
#include "screen/render/effectRow.h"
#include "screen/widget/resRows.h"

const RowTable<HonorQualityRow> HonorQualityRow::kTable("setting/honor_cfg", "QualityIndex");
const RowTable<HonorRow> HonorRow::kTable("setting/honor_cfg", "HonorCfg");
const Measures HonorRow::kMeasures("setting/honor_cfg", "API");
const RowTable<HonorFrameRow> HonorFrameRow::kTable("setting/honor_cfg", "FrameHonorList");
const RowTable<HonorLabelRow> HonorLabelRow::kTable("setting/honor_cfg", "LabelList");
const RowTable<HonorRankRow> HonorRankRow::kTable("setting/honor_cfg", "RankRewardHonorList");
const NeededRows kNeededPlaces{&HonorRankRow::kTable};

namespace {

bool HasTitle(const HonorFrameRow& frame, int id) {
  return std::ranges::count(frame.HonorList, Id<HonorRow>(id)) > 0;
}

// What else a title needs of other tables.
std::string FaultOf(int id, int ShowType, Name Icon) {
  int frames = 0;
  for (const HonorFrameRow& frame : HonorFrameRow::kTable) frames += HasTitle(frame, id);
  if (frames != 1) {
    return "a title belongs to one row of FrameHonorList, not to " + std::to_string(frames);
  }
  const Value icon = text::ToNumber(Icon.Str());
  if (ShowType == HonorRow::kAnimation && !EffectRow::kTable.Find(icon))
    return "its Icon is no effect";
  if (ShowType == HonorRow::kPicture && !PictureRow::kTable.Find(Icon))
    return "its Icon is no picture";
  return {};
}

}  // namespace

void HonorQualityRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, SrcName, FontColor);
  in.CheckAs<Id<PictureRow>>({"SrcName"});
}

void HonorRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, name, Quality, Cond, Desc);
  FIELDS(in, ShowType, Icon, Offset, ExtraAttr, Type, CurValue, ToValue, IsLimited, Delay,
         IsSumTime, Companion, Activity, ActivityID);
  in.CheckAs<Id<MercenarySheetRow>>({"Companion"});
  in.CheckAs<CounterGains>({"ExtraAttr"});
  Offset.resize(2);
  const bool isEarned = static_cast<bool>(CurValue);
  if (isEarned != (ToValue > 0) || isEarned == Type.empty()) {
    in.Complain("CurValue, ToValue and Type belong together");
  }
  in.CheckLater(
      [id = id, ShowType = ShowType, Icon = Icon] { return FaultOf(id, ShowType, Icon); });
}

const HonorFrameRow& HonorRow::Frame() const {
  for (const HonorFrameRow& frame : HonorFrameRow::kTable) {
    if (HasTitle(frame, id)) return frame;
  }
  return *HonorFrameRow::kTable.begin();
}

void HonorFrameRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, name, HonorList);
  FIELDS(in, ExtraAttr, ExtraAttrType);
  in.CheckAs<CounterGains>({"ExtraAttr"});
  constexpr int kEvents = 120;
  IconName = "称号-" + name + "1";
  Icon = "称号-" + name + (id == kEvents ? "" : "2");
}

void HonorLabelRow::Read(RowReader& in) { REQUIRED_FIELDS(in, name, FrameList); }

void HonorRankRow::Read(RowReader& in) { in.Convert(in.Here(), places); }

Value HonorRankRow::Companion() const { return places.front()->Companion; }
