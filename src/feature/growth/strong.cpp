#include "feature/growth/strong.h"

#include <algorithm>
#include <map>

#include "base/client.h"
#include "base/messages.h"
#include "base/row/rowReader.h"
#include "core/text.h"
#include "feature/growth/companionRows.h"
#include "host/gui/sprites.h"
#include "record/mercenaryData.h"
#include "record/userMgr.h"
#include "screen/view/services.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/resMgr.h"
#include "screen/widget/resRows.h"

const RowTable<StrongRow> StrongRow::kTable("setting/strong_info_cfg");

void StrongRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, name, Text, Icon, Opens);
  in.CheckAs<Id<ButtonRow>>({"Icon"});
  FIELDS(in, Feature);
}

namespace {

bool IsOpen(const StrongRow& way) {
  const auto& gate = Client::Current().Get<FuncOpenService>();
  return uiMgr().IsOffered(way.Opens.key) && (way.Feature.empty() || gate.IsFuncOpen(way.Feature));
}

void ListWays(clsCompBaseUI& view, const std::map<int, double>& shares) {
  const clsUserData& hero = *UserMgr().Hero();
  const Ref<clsMercenaryData> captain = hero.FindMercenary(hero.GetUseMid());
  if (!captain) return;
  view.FillTexts(
      Table{{"Name", NameOfCompanion(captain->GetId())}, {"Fighting", captain->GetFighting()}});
  Table records;
  double most = 1;
  for (const StrongRow& way : StrongRow::kTable) {
    if (!IsOpen(way)) continue;
    const auto share = shares.find(way.id);
    const double power = share == shares.end() ? 0 : share->second;
    most = std::max(most, power);
    records.Push(Table{{"Id", way.id}, {"Name", way.name}, {"Text", way.Text}, {"Power", power}});
  }
  view.FillList("List"_n, "strong/row", records, [most](clsCompBaseUI& row, const Value& record) {
    const StrongRow& way = StrongRow::kTable.At(record["Id"_n]);
    row.Comp("Icon"_n).AddChild(resMgr().CreateButtonPicture(way.Icon));
    ProgressBar& bar = row.Comp<ProgressBar>("Bar"_n);
    bar.SetMaxValue(most);
    bar.SetValue(record["Power"_n].Number());
    row.OnClick("GoBtn"_n, [&way] { uiMgr().Show(way.Opens); });
  });
}

}  // namespace

void AddStrong(Client& client) { client.Add<Strong>(); }

Strong::Strong() {
  for_maker().Install("c_get_strengthen_info", [this](const Table& DataList) {
    for (const auto& [place, entry] : DataList) {
      told.shares[entry["Id"_n].Int()] = entry["Value"_n].Number();
    }
  });
  uiMgr().Offer("StrongMainView"_n, "strong/view", [this](clsCompBaseUI& view, const Args&) {
    view.Follow({"c_get_strengthen_info"_n}, [this, &view] { ListWays(view, told.shares); });
    // Also when the player comes back from where he has raised something.
    view.Follow({"c_mercenary_attr_change"_n, "c_reconnect_flag"_n},
                [] { for_caller().Send("s_get_strengthen_info"_n); });
  });
}
