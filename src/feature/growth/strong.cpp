#include "feature/growth/strong.h"

#include <algorithm>
#include <map>

#include "base/client.h"
#include "base/messages.h"
#include "base/row/rowReader.h"
#include "core/text.h"
#include "feature/growth/companionBadges.h"
#include "feature/growth/companionRows.h"
#include "feature/growth/skills.h"
#include "feature/worn/weaponRows.h"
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

// Whether a companion has done the last step.
constexpr std::pair<std::string_view, bool (*)(const clsMercenaryData&)> kLastSteps[] = {
    {"进阶", [](const auto& one) { return !CompanionRankRow::After(one.GetRankLv()); }},
    {"升星",
     [](const auto& one) { return CompanionStarRow::After(one.GetId(), one.GetStar()).isDone; }},
    {"技能",
     [](const auto& one) {
       return std::ranges::all_of(SkillsOf(one.GetId()), [](int skill) {
         return SkillStepAfter(skill, learnt().GetSkillLevelById(skill), 0).isDone;
       });
     }},
    {"天赋",
     [](const auto& one) {
       return std::ranges::all_of(TalentsOf(one.GetId()), [](int talent) {
         return TalentStepAfter(talent, learnt().GetGiftLevelById(talent)).isDone;
       });
     }},
    {"武器", [](const auto& one) { return WeaponStepAfter(one.GetWeaponEnhanceLv(), 0).isDone; }},
};

void ListWays(clsCompBaseUI& view, const std::map<int, double>& shares) {
  const clsUserData& hero = *UserMgr().Hero();
  const Ref<clsMercenaryData> captain = hero.FindMercenary(hero.GetUseMid());
  if (!captain) return;
  view.FillTexts(
      Table{{"Name", NameOfCompanion(captain->GetId())}, {"Fighting", captain->GetFighting()}});
  Table records, done;  // which come last
  double most = 1;
  for (const StrongRow& way : StrongRow::kTable) {
    if (!IsOpen(way)) continue;
    const auto share = shares.find(way.id);
    const double power = share == shares.end() ? 0 : share->second;
    most = std::max(most, power);
    (IsWayAtTop(way.name) ? done : records)
        .Push(Table{{"Id", way.id}, {"Name", way.name}, {"Text", way.Text}, {"Power", power}});
  }
  for (const auto& [place, way] : done) records.Push(way);
  view.FillList("List"_n, "strong/row", records, [most](clsCompBaseUI& row, const Value& record) {
    const StrongRow& way = StrongRow::kTable.At(record["Id"_n]);
    row.Comp("Icon"_n).AddChild(resMgr().CreateButtonPicture(way.Icon));
    ProgressBar& bar = row.Comp<ProgressBar>("Bar"_n);
    bar.SetMaxValue(most);
    bar.SetValue(record["Power"_n].Number());
    row.OnClick("GoBtn"_n, [&way] { uiMgr().Show(way.Opens); });
    const bool isAtTop = IsWayAtTop(way.name);
    row.Show("GoBtn"_n, !isAtTop);
    row.Show("TopLab"_n, isAtTop);
  });
}

}  // namespace

bool IsWayAtTop(std::string_view name) {
  const auto* const way =
      std::ranges::find(kLastSteps, name, [](const auto& each) { return each.first; });
  const clsUserData* const hero = UserMgr().Hero();
  return hero && way != std::end(kLastSteps) &&
         std::ranges::all_of(hero->Roster(), [way](const auto& entry) {
           return !Fights(*entry.second) || way->second(*entry.second);
         });
}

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
