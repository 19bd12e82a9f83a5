#include "feature/growth/companionRows.h"

#include <algorithm>
#include <set>

#include "base/row/rowReader.h"
#include "core/text.h"
#include "record/sheetRows.h"

const RowTable<CompanionRankRow> CompanionRankRow::kTable("setting/yongbing_cfg",
                                                          "ConstInfo.佣兵进阶表");
const RowTable<CompanionStarRow> CompanionStarRow::kTable("setting/yongbing_cfg",
                                                          "ConstInfo.佣兵升星表");

namespace {

// Companion 35001 has the card 10101 and the fragment 53001.
constexpr int kFirstCompanion = 35000, kFirstCard = 10100, kFirstFragment = 53000;

}  // namespace

std::string NameOfCompanion(int companion) {
  const MercenarySheetRow* const row = MercenarySheetRow::kTable.Find(companion);
  return row ? row->fields["Name"_n].ToText() : "";
}
std::string NamesOfCompanions(const std::vector<int>& companions) {
  std::string names;
  for (const int id : companions) names += (names.empty() ? "" : "、") + NameOfCompanion(id);
  return names;
}
int CompanionOfCard(int ItemId) {
  const int companion = ItemId - kFirstCard + kFirstCompanion;
  return MercenarySheetRow::kTable.Find(companion) ? companion : 0;
}
int CardOf(int companion) { return companion - kFirstCompanion + kFirstCard; }
int FragmentOf(int companion) { return companion - kFirstCompanion + kFirstFragment; }

AttributeGains AttackOf(int companion, double percent) {
  enum Kind { kPhysical = 1, kMagical, kBoth };
  const int kind = MercenarySheetRow::kTable.At(companion).fields["AttrPrint"_n].Int();
  AttributeGains gains;
  if (kind != kMagical) gains.emplace_back("AddAtkPer", percent);
  if (kind != kPhysical) gains.emplace_back("AddMagAtkPer", percent);
  return gains;
}

AttributeGains StrengthOf(int companion, double percent) {
  AttributeGains gains = AttackOf(companion, percent);
  gains.emplace_back("AddMaxHppercent", percent);
  return gains;
}

void CompanionRankRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, NeedLevel, Items);
  std::set<int> different;
  for (const Id<ItemRow>& item : Items) different.insert(item.Int());
  if (different.size() < Items.size()) in.Complain("Items", "the pieces have to differ");
}

const CompanionRankRow* CompanionRankRow::After(int rank) { return kTable.Find(rank + 1); }

bool CompanionRankRow::Has(int ItemId) const {
  return std::ranges::any_of(Items, [=](const Id<ItemRow>& item) { return item.Int() == ItemId; });
}

std::string CompanionRankRow::Barrier(int level) const {
  return level < NeedLevel ? text::Format("伙伴需达到%d级", {NeedLevel}) : "";
}

bool IsWorn(const Value& pieces, int ItemId) {
  for (const auto& [place, piece] : pieces) {
    if (piece["Itemid"_n] == ItemId) return true;
  }
  return false;
}

void CompanionStarRow::Read(RowReader& in) { REQUIRED_FIELDS(in, Fragments); }

GrowthStep CompanionStarRow::After(int companion, int star) {
  const CompanionStarRow* const row = kTable.Find(star + 1);
  if (!row) return GrowthStep::Done("已达到最高星级");
  return {.price = {Reward(FragmentOf(companion), row->Fragments)}};
}
