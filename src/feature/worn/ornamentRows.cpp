#include "feature/worn/ornamentRows.h"

#include <algorithm>

#include "base/const.h"
#include "base/row/rowReader.h"
#include "record/sheetRows.h"

const OneRow<OrnamentRules> OrnamentRules::kTable("setting/item/ornament_cfg");

void OrnamentRules::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Lines, Makes, QUALITY_RANGE, Melted, Refine, Wash, Devolve, Engrave, Gild);
  in.CheckAs<CounterGains>({"Lines"});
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
  return place ? Lines[place - 1].second * Makes[std::clamp(make, 1, last) - 1].second : 0;
}

GrowthStep OrnamentRules::After(int level) const {
  if (level >= kMostPlus) return {.barrier = "已精炼到最高等级"};
  return {.price = {{Refine.item.Int(), Refine.Amount * (level + 1)}}};
}

bool IsOrnament(const ItemRow& item) { return item.Category == "饰品"_n; }

bool IsRefined(const ItemRow& item) {
  constexpr int kSword = 1;
  return IsOrnament(item) || (item.Category == "武器"_n && item.Series == kSword);
}

int CountLines(const ItemRow& item) { return std::clamp(item.Quality - 1, 1, 4); }

const ItemRow* GildedOf(const ItemRow& item) {
  constexpr int kPurple = 4;
  return IsOrnament(item) && item.Quality == kPurple ? ItemRow::Find(item.id + 1) : nullptr;
}

AttributeGains GainsOfLines(const Table& AttributeInfos, int level) {
  constexpr double kRise = 0.03;
  AttributeGains gains;
  for (const auto& [place, line] : AttributeInfos) {
    gains.emplace_back(line["key"_n].AsKnownName(), line["value"_n].Number() * (1 + kRise * level));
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
