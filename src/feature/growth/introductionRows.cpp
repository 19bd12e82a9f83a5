#include "feature/growth/introductionRows.h"

#include "base/row/rowReader.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/resRows.h"

const RowTable<IntroductionRow> IntroductionRow::kTable("setting/introduction_cfg");

void IntroductionRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, Mercenary, View, Icon, Text, Task, Need, Measure, Rewards);
  FIELDS(in, Flash, ReadyFlash);
  in.CheckAs<Id<PictureRow>>({"Icon"});
  in.CheckLater("View",
                [View = View] { return uiMgr().Has(View) ? "" : "no window " + View.Str(); });
}
