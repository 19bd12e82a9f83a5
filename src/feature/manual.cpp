#include "feature/manual.h"

#include <algorithm>

#include "base/client.h"
#include "base/messages.h"
#include "base/row/rowReader.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/funcOpenRow.h"
#include "host/gui/list.h"
#include "link/networkMgr.h"
#include "record/messageMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/resMgr.h"
#include "screen/widget/resRows.h"

const RowTable<ManualRow> ManualRow::kTable("setting/function_manual_cfg", "BaseCfg");

void ManualRow::Read(RowReader& in) {
  in.Key(ID);
  REQUIRED_FIELDS(in, name, Condition, Icon, FuncId, Wins, ReWardID);
  FIELDS(in, SortedId, TinyIcon, EntranceEffect);
  in.CheckAs<Id<PictureRow>>({"Icon", "TinyIcon"});
  for (const auto& [rule, count] : ReWardID) CheckIsCertain(in, rule);
  in.CheckLater("FuncId", [id = FuncId, level = SortedId] {
    const FuncOpenRow* const feature = FuncOpenRow::kTable.Find(id);
    if (!feature) return "no feature " + std::to_string(id);
    if (feature->TeamLvRe == level) return std::string();
    return "that feature opens at level " + std::to_string(feature->TeamLvRe);
  });
}

Rewards ManualRow::GetRewards() const {
  Table rules;
  for (const auto& [rule, count] : ReWardID) {
    rules.Push(Table{{"Id", rule.Key()}, {"Count", count}});
  }
  return GetRewardListByBonusObjs(rules);
}

namespace {

std::vector<const ManualRow*> SortedEntries() {
  std::vector<const ManualRow*> rows;
  for (const ManualRow& row : ManualRow::kTable) rows.push_back(&row);
  std::ranges::stable_sort(rows, {}, &ManualRow::SortedId);
  return rows;
}

}  // namespace

clsManualMgr& ManualMgr() { return Client::Current().Get<clsManualMgr>(); }

void AddManual(Client& client) { client.Add<clsManualMgr>(); }

clsManualMgr::clsManualMgr() {
  clsForMaker& on = for_maker();
  on.Install("c_funcmanual_open", [this](const std::vector<Entry>& ManualList) {
    told = {};
    for (const Entry& entry : ManualList) {
      told.entries.emplace(static_cast<int>(told.entries.size()) + 1, entry);
    }
  });
  on.Install("c_funcmanual_chgstatus", [this](int ManualId, const Entry& ManualInfo) {
    told.entries[ManualId] = ManualInfo;
  });
  on.Install("c_funcmanual_getreward", [this](int ManualId, int Flag) {
    constexpr int kNotGiven = 228;
    const ManualRow* const row = ManualRow::kTable.Find(ManualId);
    if (!row) return;
    if (Flag == 1) return AddRewardPopup(UpdateNumByVip(row->GetRewards()));
    told.entries[ManualId].Status = CANFINISH;  // to be asked for again
    MessageMgr().AddMessageById(kNotGiven);
  });
  RedDotMgr().Answer(80, [this] {
    return std::ranges::any_of(told.entries,
                               [](const auto& entry) { return entry.second.Status == CANFINISH; });
  });
  uiMgr().Offer("ManualView"_n, "manual/view", [this](clsCompBaseUI& view, const Args&) {
    view.Follow({"c_funcmanual_open"_n, "c_funcmanual_chgstatus"_n, "c_funcmanual_getreward"_n},
                [this, &view] { ShowEntries(view); });
    const auto rows = SortedEntries();
    const auto first = std::ranges::find(rows, DecideNum(), &ManualRow::ID);
    if (first == rows.end()) return;
    const auto& row = view.Rows("List"_n)[first - rows.begin()];
    view.Comp<List>("List"_n).Scroll(-row->GetUiParent()->GetPosition().y);
  });
}

std::string clsManualMgr::HintOf(const ManualRow& row) const {
  const int status = StatusOf(row);
  return status == BNOTOPEN ? row.Condition : status == CANFINISH ? "奖励可领取" : "已开放";
}

int clsManualMgr::StatusOf(const ManualRow& row) const {
  const auto entry = told.entries.find(row.ID);
  return entry == told.entries.end() ? BNOTOPEN : entry->second.Status;
}

bool clsManualMgr::IsDone() const {
  return std::ranges::all_of(SortedEntries(),
                             [this](const ManualRow* row) { return StatusOf(*row) == FINISH; });
}

int clsManualMgr::FirstWith(std::initializer_list<Status> statuses) const {
  if (told.entries.empty()) return 0;
  const auto rows = SortedEntries();
  for (const Status status : statuses) {
    for (const ManualRow* const row : rows) {
      if (StatusOf(*row) == status) return row->ID;
    }
  }
  return static_cast<int>(rows.size());
}

void clsManualMgr::ShowEntries(clsCompBaseUI& view) {
  static constexpr const char* kWords[] = {"尚未开放", "进行中", "", "已完成"};
  Table records;
  for (const ManualRow* const row : SortedEntries()) {
    const Entry& entry = told.entries[row->ID];
    const bool isKnown = entry.Status >= BNOTOPEN && entry.Status <= FINISH;
    records.Push(Table{{"ID", row->ID},
                       {"Name", row->name},
                       {"Condition", row->Condition},
                       {"Wins", std::min(entry.Wins, row->Wins)},
                       {"AllWins", row->Wins},
                       {"Rewards", NamesOf(row->GetRewards())},
                       {"State", isKnown ? kWords[entry.Status] : ""}});
  }
  view.FillList("List"_n, "manual/row", records, [this](clsCompBaseUI& item, const Value& record) {
    const int id = record["ID"_n].Int();
    item.Comp("Icon"_n).AddChild(resMgr().CreateSprite(ManualRow::kTable.At(id).Icon));
    item.Show("TakeBtn"_n, told.entries[id].Status == CANFINISH);
    item.OnClick("TakeBtn"_n, [id] {
      networkMgr().SendPto("s_funcmanual_getreward"_n, {"c_funcmanual_getreward"_n}, {}, {id});
    });
  });
}
