#include "feature/guide/guideRow.h"

#include "base/row/rowReader.h"
#include "base/row/written.h"
#include "base/rule/ruleBook.h"
#include "feature/funcOpenRow.h"
#include "screen/render/audioRow.h"
#include "screen/widget/layoutCheck.h"
#include "world/model/shapeRow.h"

const RowTable<GuideWidgetRow> GuideWidgetRow::kTable("setting/guide_cfg", "WidgetCfg");
const RowTable<GuideMsgRow> GuideMsgRow::kTable("setting/guide_cfg", "MsgCfg");
const RowTable<GuideStepRow> GuideStepRow::kTable("setting/guide_cfg", "GuideSteps");
const RowTable<GuideRow> GuideRow::kTable("setting/guide_cfg", "Guides");

void GuideWidgetRow::Read(RowReader& in) {
  FIELDS(in, UiFile, UiComp, AbsPos, List, Row, Named, HighlightUiComp, HitArea, Offset, NeedBlock,
         IsUiView);
  if (UiFile.Empty() == !AbsPos) in.Complain("needs a layout or a place");
  if (UiFile.Empty()) return;
  // What stands in a row of a list is not in this layout.
  in.CheckLater([layout = UiFile, first = List.Empty() ? UiComp : List,
                 second = List.Empty() ? HighlightUiComp : Name()] {
    const std::string missing = MissingWidget(layout, first);
    return missing.empty() ? MissingWidget(layout, second) : missing;
  });
}

void GuideMsgRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Msg);
  CheckHeroName(in);
  FIELDS(in, UiFile, UiType, ShapeId, AudioId);
  in.Field("Name", speaker);
  in.CheckLater("UiFile", [layout = UiFile] { return MissingWidget(layout, {}); });
}

void GuideStepRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, DoCondiFunc);
  FIELDS(in, SkipCondiFunc, PreDoFunc, CheckFinishFunc, NoClean, MsgIds, WidgetName, TipsId,
         TipsOffset, EffectId, EffScale, KeyStep);
  constexpr Vec2 kBubble{480, 300};  // its middle without an offset
  constexpr Rect kRoom{155, 46, 970, 628};
  if (in.IsTableCheck() && TipsId && !kRoom.Contains(kBubble + TipsOffset)) {
    in.Complain("TipsOffset", "the bubble leaves the screen");
  }
}

void GuideRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, GuideSet, Order);
  FIELDS(in, Count, NeedBlock, OnlySkip, CheckCondiFunc, SkipCondiFunc, Feature, Steps, ItemReward);
  if (Steps.empty() && !SkipCondiFunc) in.Complain("it has no steps and is never passed over");
}

bool GuideRow::IsLast(const GuideStepRow& step) const {
  return !Steps.empty() && Steps.back().Int() == step.id;
}
