#include "feature/activity/achieveRow.h"

#include <limits>

#include "base/row/rowReader.h"
#include "feature/item/itemFrames.h"
#include "screen/widget/resRows.h"

const RowTable<AchieveRow> AchieveRow::kTable("setting/achieve_cfg", "AchieveCfg");
const Measures AchieveRow::kMeasures("setting/achieve_cfg", "API");
const RowTable<AchieveTabRow> AchieveTabRow::kTable("setting/achieve_cfg", "ListOrder");

void AchieveRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, name, Desc, AchievementIcon, ShowType, Reward, CurValue, ToValue, Type);
  FIELDS(in, Tab, Way, SpecialDisplay, LoginCheck, PreCheck, ItemId, PartnerStar, LeaveForId, Sort,
         StageId);
  in.CheckLater("Way", [Way = Way] { return CheckSource(Way); });
  in.CheckLater([Tab = Tab]() -> std::string {
    return !Tab || AchieveTabRow::kTable.Find(Tab) ? "" : "there is no tab " + std::to_string(Tab);
  });
}

AchieveCheck::AchieveCheck()
    : rule(AchieveRow::kMeasures), most(std::numeric_limits<double>::infinity()) {}

void AchieveCheck::Read(RowReader& in) {
  int entry = 0;
  in.Items(2, entry, least, most);
  in.Convert(Table::List({entry}), rule);
}

const AchieveRow* AchieveRow::After() const {
  const AchieveRow* const next = Tab ? kTable.Find(id + 1) : nullptr;
  return next && next->Tab == Tab ? next : nullptr;
}

void AchieveTabRow::Read(RowReader& in) { in.Convert(in.Here(), name); }
