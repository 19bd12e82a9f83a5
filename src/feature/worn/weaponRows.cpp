#include "feature/worn/weaponRows.h"

#include <algorithm>

#include "base/row/rowReader.h"
#include "base/setting.h"
#include "combat/buff/buffRow.h"
#include "core/text.h"
#include "feature/worn/runeLabRow.h"
#include "record/otherData.h"
#include "record/sheetRows.h"

namespace {

// The way to a tier of weapons.
struct WeaponTierRow {
  static const RowTable<WeaponTierRow> kTable;
  void Read(RowReader& in) { REQUIRED_FIELDS(in, Level, Step); }

  Rewards Level, Step;  // what each level takes, and the last one
};
const RowTable<WeaponTierRow> WeaponTierRow::kTable("setting/item/weapon_cfg", "TIER");

struct RuneRow {
  static const RowTable<RuneRow> kTable;  // by item
  void Read(RowReader& in) {
    in.Key(id);
    REQUIRED_FIELDS(in, Attributes);
    in.CheckAs<CounterGains>({"Attributes"});
  }

  int id = 0;
  AttributeGains Attributes;
};
const RowTable<RuneRow> RuneRow::kTable("setting/item/rune_cfg", "RUNE");

}  // namespace

// ---- A weapon

std::string LevelOfWeapon(int level) {
  const std::string tier = std::to_string(TierOfWeapon(level)) + "阶";
  if (WeaponStepAfter(level, level).isDone) return tier;
  return tier + text::Format(" Lv.%d", {level % kLevelsOfTier});
}

GrowthStep WeaponStepAfter(int level, int companionLevel) {
  const WeaponTierRow* const way = WeaponTierRow::kTable.Find(TierOfWeapon(level) + 1);
  if (!way) return GrowthStep::Done("已达到最高等级");
  GrowthStep step{.price = IsTierNext(level) ? way->Step : way->Level};
  if (level >= companionLevel) step.barrier = text::Format("伙伴需达到%d级", {level + 1});
  return step;
}

AttributeGains GainsOfWeapon(int level) {
  const auto [melee, range] = clsOtherData::WeaponBonusAt(level);
  return {{"AddMeleeAtk", melee}, {"AddRangeAtk", range}};
}

// ---- A rune

bool IsRune(int ItemId) { return RuneRow::kTable.Find(ItemId); }

std::vector<int> AllRunes() {
  std::vector<int> runes;
  for (const RuneRow& rune : RuneRow::kTable) runes.push_back(rune.id);
  return runes;
}

bool IsEssence(int ItemId) {
  constexpr int kSort = 4004;  // a SortId
  const ItemRow* const item = ItemRow::Find(ItemId);
  return item && item->SortId == kSort;
}

AttributeGains GainsOfRune(int ItemId, int level, const Table& ExtraInfo, bool isMutated) {
  constexpr double kRise = 0.1, kMutated = 1.2;
  const RuneRow* const row = RuneRow::kTable.Find(ItemId);
  if (!row) return {};
  AttributeGains gains = row->Attributes;
  for (auto& [name, amount] : gains) amount *= (1 + kRise * level) * (isMutated ? kMutated : 1);
  std::ranges::copy(GainsOfLab(LabAttributesOf(ExtraInfo)), std::back_inserter(gains));
  return gains;
}

double RuneExpOf(int level) { return 20 * (level + 1); }

double FoodIn(int ItemId, int level, double exp) {
  const ItemRow* const item = ItemRow::Find(ItemId);
  if (!item || item->RuneExp <= 0) return 0;
  for (int i = 0; i < level; ++i) exp += RuneExpOf(i);
  return item->RuneExp + exp;
}

// ---- Runes that belong together

const RowTable<RuneSuitRow> RuneSuitRow::kTable("setting/item/rune_cfg", "SUIT");

void RuneSuitRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, name, Runes);
  FIELDS(in, Effect);
  parts.resize(CONST()["WEAPONVIEW_SUIT_LIMIT"_n].Int());
  for (std::size_t i = 0; i < parts.size(); ++i) {
    const Name part = "Part" + std::to_string(i + 1);
    in.Field(part, parts[i]);
    in.CheckAs<CounterGains>({part});
  }
}

int RuneSuitRow::CountIn(const std::vector<int>& items) const {
  return static_cast<int>(std::ranges::count_if(
      Runes, [&](const Id<ItemRow>& rune) { return std::ranges::count(items, rune.Int()) > 0; }));
}

AttributeGains GainsOfSuits(const std::vector<int>& items) {
  AttributeGains gains;
  for (const RuneSuitRow& suit : RuneSuitRow::kTable) {
    const int worn = suit.CountIn(items);
    for (std::size_t i = 0; i < suit.parts.size() && std::cmp_less(i, worn); ++i) {
      gains.insert(gains.end(), suit.parts[i].begin(), suit.parts[i].end());
    }
  }
  return gains;
}

std::vector<int> EffectsOfSuits(const std::vector<int>& items) {
  std::vector<int> effects;
  for (const RuneSuitRow& suit : RuneSuitRow::kTable) {
    if (std::cmp_equal(suit.CountIn(items), suit.Runes.size()))
      effects.push_back(suit.Effect.Int());
  }
  return effects;
}
