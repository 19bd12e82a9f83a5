#include "feature/worn/runeLabRow.h"

#include <cmath>

#include "base/row/rowReader.h"
#include "core/text.h"
#include "feature/worn/weaponRows.h"
#include "record/item/itemRow.h"

const RowTable<RuneLabRow> RuneLabRow::kTable("setting/item/rune_cfg", "LAB");

void RuneLabRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, Counters, Least, Most);
  FIELDS(in, High);
  if (Least >= Most) in.Complain("Most", "has to be above Least");
}

AttributeGains RuneLabRow::GainsOf(double value) const {
  AttributeGains gains;
  for (const ::Name counter : Counters) gains.emplace_back(counter, value);
  return gains;
}

bool IsForLab(int ItemId) {
  constexpr int kFine = 4;
  return IsRune(ItemId) && ItemRow::kTable.At(ItemId).Quality >= kFine;
}

namespace {

constexpr std::string_view kBase = "Base", kHigh = "High";  // before the number of the row

}  // namespace

std::vector<LabAttribute> LabAttributesOf(const Table& ExtraInfo) {
  std::vector<LabAttribute> attributes;
  for (const auto& [place, entry] : ExtraInfo) {
    const std::string_view key = entry["Key"_n].Text();
    if (!key.starts_with(kBase) && !key.starts_with(kHigh)) continue;
    const RuneLabRow* const row = RuneLabRow::kTable.Find(text::ToNumber(key.substr(kBase.size())));
    if (row) attributes.push_back({row, entry["Value"_n].Number()});
  }
  return attributes;
}

Table ExtraInfoOf(const std::vector<LabAttribute>& attributes) {
  Table info;
  for (const auto& [row, value] : attributes) {
    const std::string key = std::string(row->High ? kHigh : kBase) + std::to_string(row->id);
    info.Push(Table{{"Key", key}, {"Value", value}});
  }
  return info;
}

LabAttribute* FindBase(std::vector<LabAttribute>& attributes, int pos) {
  for (LabAttribute& each : attributes) {
    if (!each.row->High && --pos == 0) return &each;
  }
  return nullptr;
}

LabAttribute TurnedTo(const RuneLabRow& kind, const LabAttribute& old) {
  const double share = (old.value - old.row->Least) / (old.row->Most - old.row->Least);
  return {&kind, std::round(kind.Least + share * (kind.Most - kind.Least))};
}

AttributeGains GainsOfLab(const std::vector<LabAttribute>& attributes) {
  AttributeGains gains;
  for (const auto& [row, value] : attributes) {
    const AttributeGains more = row->GainsOf(value);
    gains.insert(gains.end(), more.begin(), more.end());
  }
  return gains;
}
