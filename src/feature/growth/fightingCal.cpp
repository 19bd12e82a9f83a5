#include "feature/growth/fightingCal.h"

#include <array>
#include <cmath>
#include <map>
#include <optional>

#include "base/row/rowReader.h"
#include "base/rule/formulaRule.h"
#include "base/rule/ruleBook.h"
#include "base/setting.h"
#include "combat/skill/skillCfg.h"
#include "combat/skill/skillInfo.h"
#include "feature/growth/skills.h"
#include "feature/worn/weaponRows.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "record/mercenaryData.h"

namespace {

constexpr int kKinds = 3;  // of companions, by AttrPrint: physical, magical, both

struct FightingCal {
  static const OneRow<FightingCal> kTable;
  void Read(RowReader& in);

  using Formulas = NameMap<FormulaRule>;
  NameMap<double> weights;            // for all kinds
  NameMap<double> weightsWithoutObj;  // of what belongs to no fighter
  Formulas formulas;
  std::array<Formulas, kKinds> formulasByKind;

  struct Worth {
    void Read(RowReader& in) { REQUIRED_FIELDS(in, Value); }
    double Value = 0;
  };
  std::map<SkillSlot, std::vector<Worth>> SKILL_CAL;  // by level
  std::map<int, std::map<int, Worth>> GIFT_CAL;  // by kind of talent, and whether it is initial

 private:
  struct Weight {
    void Read(RowReader& in) { FIELDS(in, Value, TmpValue, Formula); }
    std::optional<double> Value, TmpValue;
    FormulaRule Formula;
  };
  using Sheet = NameMap<Weight>;
  void Take(const Sheet& sheet, Formulas& into);
};

const OneRow<FightingCal> FightingCal::kTable("setting/fighting_cal_cfg");

void FightingCal::Take(const Sheet& sheet, Formulas& into) {
  for (const auto& [name, weight] : sheet) {
    if (weight.Formula) into[name] = weight.Formula;
    if (weight.Value) weights[name] = *weight.Value;
    if (weight.TmpValue) weightsWithoutObj[name] = *weight.TmpValue;
  }
}

void FightingCal::Read(RowReader& in) {
  Sheet KEY_TO_VALUE, COUNTER_KEY_TO_VALUE;
  std::map<int, Sheet> SPECIAL_KEY_TO_VALUE, COUNTER_SPECIAL_KEY_TO_VALUE;
  FIELDS(in, KEY_TO_VALUE, SPECIAL_KEY_TO_VALUE, COUNTER_KEY_TO_VALUE, COUNTER_SPECIAL_KEY_TO_VALUE,
         SKILL_CAL, GIFT_CAL);
  // A later weight replaces an earlier one of its name.
  Take(KEY_TO_VALUE, formulas);
  for (int kind = 1; kind <= kKinds; ++kind) {
    Take(SPECIAL_KEY_TO_VALUE[kind], formulasByKind[kind - 1]);
  }
  Take(COUNTER_KEY_TO_VALUE, formulas);
  for (int kind = 1; kind <= kKinds; ++kind) {
    Take(COUNTER_SPECIAL_KEY_TO_VALUE[kind], formulasByKind[kind - 1]);
  }
}

const FightingCal::Formulas* FormulasFor(const clsCoreObj& Obj) {
  const int kind = Obj.GetByName("AttrPrint"_n).Int();
  return kind >= 1 && kind <= kKinds ? &FightingCal::kTable->formulasByKind[kind - 1] : nullptr;
}

double WeightOf(Name name, clsCoreObj* Obj, bool IsInObj) {
  const FightingCal& table = *FightingCal::kTable;
  if (const double* weight = table.weights.Find(name)) return *weight;
  if (!IsInObj) {
    if (const double* weight = table.weightsWithoutObj.Find(name)) return *weight;
  }
  if (!Obj) return 0;
  const FightingCal::Formulas* const formulas = IsInObj ? FormulasFor(*Obj) : &table.formulas;
  const FormulaRule* const formula = formulas ? formulas->Find(name) : nullptr;
  if (!formula) return 0;
  FormulaContext context{Obj};
  return (*formula)(context).Number();
}

}  // namespace

double CalFightingByAtts(clsCoreObj* Obj, const AttributeGains& Atts, bool IsInObj) {
  if (IsInObj && !Obj) return 0;
  double fighting = 0;
  for (const auto& [name, amount] : Atts) fighting += WeightOf(name, Obj, IsInObj) * amount;
  return fighting;
}

// A percentage is of what a companion has, and an effect strikes as he does: both grow with him, as
// his attack does, and have their whole weight at level 60.
double PowerOfGains(const AttributeGains& gains, int level) {
  constexpr double kWorthOfReduction = 500;  // whose weight asks for a fighter and his defence
  const double grown = (9 + level) / (9 + 60.0);
  double points = 0, shares = 0;
  for (const auto& gain : gains) {
    const bool isShare = gain.first == kWorthOfEffect || IsPercentage(gain.first);
    (isShare ? shares : points) += gain.first == "AddAllDamageReduce"_n
                                       ? kWorthOfReduction * gain.second
                                       : CalFightingByAtts(nullptr, {gain}, false);
  }
  return points + shares * grown;
}

double CalWeaponFighting(clsMercenaryData* companion) {
  if (!companion) return 0;
  return std::floor(
      CalFightingByAtts(companion, GainsOfWeapon(companion->GetWeaponEnhanceLv()), true));
}

double CalRuneFighting(clsCoreObj* Obj, const clsItemData& rune, bool IsInObj) {
  if (!IsRune(rune.GetItemId())) return 0;
  AttributeGains gains = GainsOfRune(rune.GetItemId(), rune.GetLevel(), rune.GetExtraInfo(),
                                     rune.GetIsHasSpecialBuff() == 1);
  for (const auto& [place, random] : rune.GetAttributeInfos()) {
    gains.emplace_back(random["key"_n].AsKnownName(), random["value"_n].Number());
  }
  return std::floor(CalFightingByAtts(Obj, gains, IsInObj));
}

double CalItemFighting(clsCoreObj* Obj, const clsItemData* item, bool IsInObj) {
  return item && item->GetCategory() == "符文" ? CalRuneFighting(Obj, *item, IsInObj) : 0;
}

double CalAllRuneFightingByMercenary(clsMercenaryData* companion) {
  if (!companion) return 0;
  double fighting = 0;
  std::vector<int> runes;
  for (const auto& [place, slot] : companion->GetRuneRabbetList()) {
    const Ref<clsItemData> item = bag().GetItemDataByUid(slot["Uid"_n]);
    if (!item) continue;
    fighting += CalItemFighting(companion, item.Get(), true);
    runes.push_back(item->GetItemId());
  }
  return std::floor(fighting + CalFightingByAtts(companion, GainsOfSuits(runes), true));
}

double CalGiftAndStarFighting(clsMercenaryData* companion) {
  if (!companion) return 0;
  const LearntLevels& talents = learnt().Talents();
  return std::floor(
      CalGiftFighting(companion->GetId(), talents) +
      CalFightingByAtts(companion, GainsOfTalents(companion->GetId(), talents), true));
}

double CalSkillFighting(int companion, const LearntLevels& skills) {
  const SkillSlotRow* const slots = SkillSlotRow::kTable.Find(companion);
  if (!slots) return 0;
  double fighting = 0;
  for (const auto& [slot, worths] : FightingCal::kTable->SKILL_CAL) {
    const std::size_t level = LevelIn(skills, (*slots)[slot].Int());
    if (level >= 1 && level <= worths.size()) fighting += worths[level - 1].Value;
  }
  return std::floor(fighting);
}

double CalGiftFighting(int companion, const LearntLevels& talents) {
  const SkillCfg& table = *SkillCfg::kTable;
  const auto* const row = FindIn(table.MercenaryToId, companion);
  if (!row) return 0;
  double fighting = 0;
  int total = 0;
  for (const int id : row->Gift) {
    const int level = LevelIn(talents, id);
    total += level;
    const SkillCfg::Gift* const gift = FindIn(table.GiftInfo, id);
    const auto* const worths = gift ? FindIn(FightingCal::kTable->GIFT_CAL, gift->rating) : nullptr;
    const auto* const worth = worths ? FindIn(*worths, gift->IsInitial) : nullptr;
    if (worth) fighting += level * worth->Value;
  }
  const SkillCfg::Total* const sum = FindIn(table.GiftLevelUp, total);
  return fighting + (sum ? sum->BasePower : 0);
}

AttributeGains GainsOfTalents(int companion, const LearntLevels& talents) {
  const SkillCfg& table = *SkillCfg::kTable;
  AttributeGains gains;
  const auto* const row = FindIn(table.MercenaryToId, companion);
  if (!row) return gains;
  for (const int id : row->Gift) {
    const SkillCfg::Gift* const gift = FindIn(table.GiftInfo, id);
    const SkillCfg::GiftLevel* const at = table.GiftAt(id, LevelIn(talents, id));
    if (gift && gift->Type == GiftType{} && at) {
      gains.emplace_back(at->ExpendArgs, at->Args.Number());
    }
  }
  return gains;
}

namespace {

std::string_view PatternOf(Name counter) {  // "物理攻击+%d%%"
  return ALLSETTING("MERCENARY_CFG"_n)["AttributeCounter"_n][counter]["Desc"_n].Text();
}

}  // namespace

bool IsPercentage(Name counter) { return PatternOf(counter).ends_with("%%"); }

std::string DescribeGains(const AttributeGains& gains) {
  std::string text;
  for (const auto& [counter, amount] : gains) {
    const double places = amount < 1 ? 100 : 10;
    const std::string_view pattern = PatternOf(counter);
    text += (text.empty() ? "" : "  ") + std::string(pattern.substr(0, pattern.find("%d"))) +
            CalActivedTitleFighting({{counter, std::round(amount * places) / places}});
  }
  return text;
}

std::string CalActivedTitleFighting(const AttributeGains& Atts) {
  if (Atts.empty()) return "";
  const auto& [counter, amount] = Atts.front();
  return Value(amount).ToText() + (IsPercentage(counter) ? "%" : "");
}
