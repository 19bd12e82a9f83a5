#include <algorithm>
#include <string>

#include "base/row/rowReader.h"
#include "feature/badge.h"
#include "feature/cityService.h"
#include "feature/funcOpenRow.h"
#include "host/gui/buttons.h"
#include "screen/view/services.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"
#include "screen/widget/resMgr.h"
#include "screen/widget/resRows.h"

namespace {

struct MethodRow {
  static const RowTable<MethodRow> kTable;
  void Read(RowReader& in) {
    REQUIRED_FIELDS(in, Name, Text, Icon, Opens);
    in.CheckAs<Id<ButtonRow>>({"Icon"});
    FIELDS(in, Badges, Feature);
  }

  std::string Name, Text;
  ::Name Icon;
  ViewCall Opens;
  std::vector<Id<BadgeRow>> Badges;  // the checks that mark it
  Id<FuncOpenRow> Feature;           // that opens it, if that is not its view's
};

const RowTable<MethodRow> MethodRow::kTable("setting/method_cfg");

// What opens first comes first, so that a newcomer finds at the top what he can play. One whose
// feature is closed keeps its place, under a lock.
void ListMethods(clsCompBaseUI& view) {
  struct Entry {
    const MethodRow* row;
    const FuncOpenRow* locked;
    int level;  // at which it opens
  };
  const auto& gate = Client::Current().Get<FuncOpenService>();
  std::vector<Entry> listed;
  for (const MethodRow& row : MethodRow::kTable) {
    const FuncOpenRow* const feature =
        row.Feature ? row.Feature.Find() : FuncOpenRow::OfView(row.Opens.key);
    const bool isLocked = feature && !gate.IsFuncOpen(feature->id);
    if (!isLocked && !uiMgr().IsOffered(row.Opens.key)) continue;
    listed.push_back({&row, isLocked ? feature : nullptr, feature ? feature->TeamLvRe : 0});
  }
  std::ranges::stable_sort(listed, {}, &Entry::level);
  Table records;
  for (const Entry& entry : listed) {
    records.Push(Table{{"Name", entry.row->Name}, {"Text", entry.row->Text}});
  }
  view.FillList("List"_n, "method/row", records);
  for (std::size_t i = 0; i < listed.size(); ++i) {
    const auto& [row, locked, level] = listed[i];
    clsCompBaseUI& item = *view.Rows("List"_n)[i];
    item.Comp("Icon"_n).AddChild(resMgr().CreateButtonPicture(row->Icon));
    item.Show("Mark"_n, !locked && std::ranges::any_of(row->Badges, [](const Id<BadgeRow>& id) {
                return RedDotMgr().ResultOf(id.Int()) > 0;
              }));
    item.Show("Lock"_n, locked);
    item.OnClick("Btn"_n, [&item, row = row, locked = locked] {
      item.Comp<CheckButton>("Btn"_n).SetCheck(false);
      if (locked) return cityService().ShowFuncSoonOpenView(locked->id);
      ReleaseMethodView();
      uiMgr().Show(row->Opens);
    });
  }
}

}  // namespace

// The list of all ways to play. Each is a row of setting/method_cfg, and shows once its view can be
// opened and its feature is unlocked.
void AddMethods(Client&) {
  uiMgr().Offer("MethodView"_n, "method/view", [](clsCompBaseUI& view, const Args&) {
    view.Follow({"UPDATE_FUNCOPEN"_n}, [&view] { ListMethods(view); });
  });
}
