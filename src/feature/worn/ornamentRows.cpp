#include "feature/worn/ornamentRows.h"

#include <algorithm>
#include <cmath>

#include "base/const.h"
#include "base/row/neededRows.h"
#include "base/row/rowReader.h"
#include "combat/buff/buffRow.h"
#include "record/sheetRows.h"

const OneRow<OrnamentRules> OrnamentRules::kTable("setting/item/ornament_cfg");
const NeededRows kNeededOrnaments{&OrnamentRules::kTable};

namespace {

constexpr const char* kNoLines = "先洗练出属性";

}  // namespace

void OrnamentRules::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Lines, Makes, QUALITY_RANGE, Melted, Refine, Wash, Devolve, Engrave, Gild,
                  Advance, Develop, Polish, Forge, Skill, SkillValues, SkillBuff, Gems);
  in.CheckAs<CounterGains>({"Lines"});
  in.CheckAs<std::map<int, CounterGains>>({"Gems"});
}

int OrnamentRules::PlaceOf(Name counter) const {
  const auto line = std::ranges::find(Lines, counter, &AttributeGains::value_type::first);
  return line == Lines.end() ? 0 : static_cast<int>(line - Lines.begin()) + 1;
}

int OrnamentRules::MakeAt(int heroLevel) const {
  const auto isReached = [=](const auto& make) { return make.first <= heroLevel; };
  return std::max<int>(1, std::ranges::count_if(Makes, isReached));
}

double OrnamentRules::MostOf(Name counter, int make) const {
  const int place = PlaceOf(counter);
  const int last = static_cast<int>(Makes.size());
  if (!place || !last) return 0;
  return Lines[place - 1].second * Makes[std::clamp(make, 1, last) - 1].second;
}

GrowthStep OrnamentRules::After(int level, const Table& lines) const {
  if (lines.Empty()) return {.barrier = kNoLines};
  if (level >= kMostPlus) return GrowthStep::Done("已精炼到最高等级");
  return {.price = {{Refine.item.Int(), Refine.Amount * (level + 1)}}};
}

GrowthStep OrnamentRules::SkillAfter(int level) const {
  if (level < 0 || std::cmp_greater_equal(level, SkillValues.size())) {
    return GrowthStep::Done("已达到最高等级");
  }
  return {.price = {{Skill.item.Int(), Skill.Amount * (level + 1)}}};
}

GrowthStep OrnamentRules::ToPolish(const Table& lines, int heroLevel) const {
  if (lines.Empty()) return {.barrier = kNoLines};
  for (const auto& [place, line] : lines) {
    const double best = MostOf(line["key"_n].AsKnownName(), MakeAt(heroLevel));
    if (line["value"_n].Number() < RoundedLine(best)) return {.price = {Polish}};
  }
  return {.barrier = "每条属性都已是最好"};
}

bool IsOrnament(const ItemRow& item) { return item.Category == "饰品"_n; }

bool IsSword(const ItemRow& item) {
  constexpr int kSword = 1;
  return item.Category == "武器"_n && item.Series == kSword;
}

int CountLines(const ItemRow& item) { return std::clamp(item.Quality - 1, 1, 4); }

const ItemRow* GildedOf(const ItemRow& item) {
  constexpr int kPurple = 4;
  return IsOrnament(item) && item.Quality == kPurple ? ItemRow::Find(item.id + 1) : nullptr;
}

const ItemRow* NextSwordOf(const ItemRow& item) {
  const ItemRow* next = nullptr;
  for (const ItemRow& row : ItemRow::kTable) {
    const bool isFiner =
        row.Category == item.Category && row.Series == item.Series && row.Quality > item.Quality;
    const bool keepsElement = item.Element.Empty() || row.Element == item.Element;
    if (isFiner && keepsElement && (!next || row.Quality < next->Quality)) next = &row;
  }
  return next;
}

const ItemRow* OtherSwordOf(const ItemRow& item) {
  if (!IsSword(item) || item.Element.Empty()) return nullptr;
  for (const ItemRow& row : ItemRow::kTable) {
    const bool isSame = IsSword(row) && row.Quality == item.Quality;
    if (isSame && !row.Element.Empty() && row.Element != item.Element) return &row;
  }
  return nullptr;
}

bool HasHole(const ItemRow& item) {
  constexpr int kPurple = 4;
  return IsOrnament(item) && item.Quality >= kPurple;
}

int GemAmong(const Table& ExtraInfo) {
  for (const auto& [place, entry] : ExtraInfo) {
    const int gem = entry["Key"_n] == kGem.Str() ? entry["Value"_n].Int() : 0;
    if (OrnamentRules::kTable->Gems.contains(gem)) return gem;
  }
  return 0;
}

const ItemRow* FinerGemOf(int ItemId) {
  const auto& gems = OrnamentRules::kTable->Gems;
  return gems.contains(ItemId) && gems.contains(ItemId + 1) ? ItemRow::Find(ItemId + 1) : nullptr;
}

double RoundedLine(double value) {
  constexpr int kPlaces = 100;
  return std::round(value * kPlaces) / kPlaces;
}

AttributeGains GainsOfLines(const Table& AttributeInfos, int level, const Table& ExtraInfo) {
  constexpr double kRise = 0.03;
  AttributeGains gains;
  for (const auto& [place, line] : AttributeInfos) {
    gains.emplace_back(line["key"_n].AsKnownName(), line["value"_n].Number() * (1 + kRise * level));
  }
  if (const int gem = GemAmong(ExtraInfo)) {
    std::ranges::copy(OrnamentRules::kTable->Gems.at(gem), std::back_inserter(gains));
  }
  return gains;
}

std::string GetAccessoryAttrName(Name counter, double value) {
  const OrnamentRules& rules = *OrnamentRules::kTable;
  const double share = value / std::max(rules.MostOf(counter, rules.Makes.size()), value);
  const auto reached =
      std::ranges::count_if(rules.QUALITY_RANGE, [=](double from) { return from <= share; });
  return Const().StrColorList[static_cast<int>(reached) + 1].ToText() +
         DescribeGains({{counter, value}}) + "#n";
}
