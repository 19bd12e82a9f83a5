#include "feature/method.h"

#include <algorithm>
#include <string>

#include "base/row/rowReader.h"
#include "feature/badge.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/resMgr.h"

namespace {

struct BadgeRow : RawRow {
  static const RowTable<BadgeRow> kTable;
};

struct MethodRow {
  static const RowTable<MethodRow> kTable;
  void Read(RowReader& in) {
    REQUIRED_FIELDS(in, Name, Text, Icon, Opens);
    FIELDS(in, Badges);
  }

  std::string Name, Text;
  ::Name Icon;
  ViewCall Opens;
  std::vector<Id<BadgeRow>> Badges;  // the checks that mark it
};

const RowTable<BadgeRow> BadgeRow::kTable("setting/reddot_cfg", "CheckCfg");
const RowTable<MethodRow> MethodRow::kTable("setting/method_cfg");

void ListMethods(clsCompBaseUI& view) {
  std::vector<const MethodRow*> open;
  Table records;
  for (const MethodRow& row : MethodRow::kTable) {
    if (!uiMgr().IsOffered(row.Opens.key)) continue;
    open.push_back(&row);
    records.Push(Table{{"Name", row.Name}, {"Text", row.Text}});
  }
  view.FillList("List"_n, "method/row", records);
  for (std::size_t i = 0; i < open.size(); ++i) {
    clsCompBaseUI& item = *view.Rows("List"_n)[i];
    item.Comp("Icon"_n).AddChild(resMgr().CreateButton(open[i]->Icon));
    item.Show("Mark"_n, std::ranges::any_of(open[i]->Badges, [](const Id<BadgeRow>& id) {
                return RedDotMgr().ResultOf(id.Int()) > 0;
              }));
    item.OnClick("Btn"_n, [row = open[i]] {
      uiMgr().ReleaseMethodView();
      uiMgr().Show(row->Opens);
    });
  }
}

}  // namespace

void OfferMethodView() {
  uiMgr().Offer("MethodView"_n, "method/view", [](clsCompBaseUI& view, const Args&) {
    view.Follow({"UPDATE_FUNCOPEN"_n}, [&view] { ListMethods(view); });
  });
}
