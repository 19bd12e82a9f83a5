#include "feature/worn/gearRows.h"

#include "base/row/neededRows.h"
#include "base/row/rowReader.h"
#include "base/rule/ruleBook.h"
#include "combat/buff/buffRow.h"
#include "feature/item/compoundRow.h"
#include "feature/worn/bulletRows.h"
#include "feature/worn/soulStoneRows.h"
#include "record/sheetRows.h"
#include "screen/render/effectRow.h"

int FirstLevelOf(int ItemId) {
  return GeneRow::kTable.Find(ItemId) || SoulStoneRow::kTable.Find(ItemId) || FindMagazine(ItemId);
}

const RowTable<GeneCurveRow> GeneCurveRow::kTable("setting/item/equip_cfg", "GeneAttrCfg");
const RowTable<GeneRow> GeneRow::kTable("setting/item/equip_cfg", "ConstInfo.配置表");
const RowTable<GalaxyRow> GalaxyRow::kTable("setting/item/equip_cfg", "GeneAdapter");
const RowTable<GeneSuitesRow> GeneSuitesRow::kTable("setting/item/equip_cfg", "GeneAdapterSuite");
const RowTable<LegendRow> LegendRow::kTable("setting/item/equip_cfg", "Legends");
const RowTable<BodyRow> BodyRow::kTable("setting/item/shenti_cfg", "ConstInfo.配置表");
const RowTable<BodySuiteRow> BodySuiteRow::kTable("setting/item/shenti_cfg", "SuiteCfg");
const NeededRows kNeededGear{&GeneRow::kTable, &BodyRow::kTable};

namespace {

enum class Quality : std::uint8_t {};
constexpr auto WordsOf(Quality) { return std::array{"", "白", "绿", "蓝", "紫", "橙", "红"}; }

bool HasLevel(const GeneContext& context, int level) { return context.heroLevel >= level; }
bool HasVipLevel(const GeneContext& context, int level) { return context.vipLevel >= level; }

bool WearsFourFrom(const GeneContext& context, Quality least) {
  return std::ranges::all_of(context.worn, [least](const GeneContext::Piece& piece) {
    return piece.Quality >= static_cast<int>(least);
  });
}
bool WearsFour(const GeneContext& context) { return WearsFourFrom(context, Quality{1}); }

bool IsEnhancedTo(const GeneContext& context, int plus) {
  return WearsFour(context) &&
         std::ranges::min(context.worn, {}, &GeneContext::Piece::Level).Level > plus;
}

bool HeroHasLevel(const BodyContext& context, int level) { return context.heroLevel >= level; }
bool WearsOfSuite(const BodyContext& context, Id<BodySuiteRow> /*suite*/, int count) {
  return context.worn >= count;
}

}  // namespace

void GeneContext::Wear(const GeneRow& piece, int level, int stars) {
  worn[piece.Index[0] - 1] = {piece.Quality, level, stars, &piece};
}

void GeneContext::Describe(RuleBook<GeneContext>& book) {
  book.Add<HasLevel>(1);
  book.Add<WearsFour>(2);
  book.Add<WearsFourFrom>(3);
  book.Add<IsEnhancedTo>(4);
  book.Add<HasVipLevel>(5);
}

void BodyContext::Describe(RuleBook<BodyContext>& book) {
  book.Add<HeroHasLevel>(1);
  book.Add<WearsOfSuite>(2);
}

void GeneCurveRow::Read(RowReader& in) {
  int Id = 0;
  std::map<int, double> levels;
  FIELDS(in, Id);
  in.Rest(levels);
  for (const auto& [level, value] : levels) values.push_back(value);
  if (values.empty()) in.Complain("a curve needs values");
}

// ---- The next level of a piece and of a galaxy

GrowthStep GeneRow::After(int level, int stars, int heroLevel) const {
  constexpr int kHeroLevels = 6;              // so many of the hero's for each,
  constexpr int kLate = 10, kLateLevels = 3;  // and fewer beyond +10
  const int next = std::max(level, 1);        // as players see it
  if (IsStarNext(level)) {
    constexpr int kPriceOfStar = 100;
    if (stars >= kMostStars) return GrowthStep::Done("已升到最高星级");
    return {.price = {Reward(kGeneTokens, kPriceOfStar * Quality * (stars + 1))}};
  }
  GrowthStep step{.price = {Reward(kGeneTokens, Cost * next)}};
  const int needed = std::min(next, kLate) * kHeroLevels + std::max(next - kLate, 0) * kLateLevels;
  if (heroLevel < needed) step.barrier = std::to_string(needed) + "级可以继续强化";
  return step;
}

double GeneRow::TokensIn(int level, int stars) const {
  double tokens = 0;
  const auto add = [&](const GrowthStep& step) { tokens += step.price.front().Amount; };
  for (int past = 1; past < std::min(level, kMostPlus + 1); ++past) add(After(past, 0, 0));
  for (int past = 0; past < stars; ++past) add(After(level, past, 0));
  return tokens;
}

GrowthStep GeneRow::ToPlain(int level, int stars) const {
  constexpr int kPrice = 30;
  GrowthStep step{.price = {Reward(ItemRow::kDiamonds, kPrice)}};
  if (TokensIn(level, stars) == 0) step.barrier = "这件圣物还没有强化过";
  return step;
}

CounterList<double> GeneRow::GainsAt(int level, int stars) const {
  constexpr double kRise = 0.04;
  CounterList<double> gains;
  for (const auto& [counter, curve] : BaseAttributeList) {
    gains.emplace_back(counter, curve->At(level) * (1 + kRise * stars));
  }
  return gains;
}

GrowthStep ToFinerGene(int piece) {
  const CompoundRow* const recipe = CompoundRow::kTable.Find(piece + 1);
  return recipe ? GrowthStep{recipe->Materials} : GrowthStep::Done("已是最高品质");
}

bool GalaxyRow::IsOpenAt(int heroLevel, int vipLevel) const {
  GeneContext context{heroLevel, vipLevel, {}};
  return Condition.Holds(context);
}

GrowthStep GalaxyRow::After(int level, GeneContext& context) const {
  constexpr int kMoney = 1001;
  constexpr double kPriceOfFirst = 1000;
  const std::size_t place = level - 1;
  if (place >= EnhanceCondition.size()) return GrowthStep::Done("已强化到最高等级");
  GrowthStep step{.price = {Reward(kMoney, kPriceOfFirst * level * level)}};
  if (!EnhanceCondition[place].func.Holds(context)) step.barrier = EnhanceDesc[place];
  return step;
}

std::vector<const LegendRow*> LegendRow::Of(int companion) {
  std::vector<const LegendRow*> own;
  for (const LegendRow& row : kTable) {
    const bool isHad = std::ranges::count(own, row.Effect, &LegendRow::Effect) > 0;
    if ((row.Companion == 0 || row.Companion == companion) && !isHad) own.push_back(&row);
  }
  return own;
}

CounterList<double> GainsOfGalaxy(int galaxy, int level, GeneContext& context, bool isCaptain) {
  CounterList<double> gains;
  for (const GeneContext::Piece& piece : context.worn) {
    if (!piece.row) continue;
    std::ranges::copy(piece.row->GainsAt(piece.Level, piece.Stars), std::back_inserter(gains));
  }
  for (const GeneSuite& suite : GeneSuitesRow::kTable.At(galaxy).suites) {
    if (!suite.Condition.Holds(context)) continue;
    for (const auto& [counter, curve] : suite.AttrList) {
      gains.emplace_back(counter, curve->At(level));
    }
    const int step = suite.StepAt(level);
    if (!suite.Effect.empty() && isCaptain && step > 0) {
      gains.emplace_back(kWorthOfEffect, suite.RaiseLvFighting[step - 1]);
    }
  }
  return gains;
}

// ---- God bodies

GrowthStep BodyRow::After(int level) const {
  constexpr int kMost = 5, kPriceOfLevel = 400;
  constexpr int kEssences[] = {1026, 1025, 1027};  // by type
  if (level >= kMost) return GrowthStep::Done("已进化到最高等级");
  return {.price = {Reward(kEssences[ShenTiType - 1], kPriceOfLevel * (level + 1))}};
}

GrowthStep BodyRow::ToSuffix(int opened, BodyContext& context) const {
  constexpr int kEssence = 48104, kPriceOfFirst = 4, kDearer = 2;
  if (opened >= kSuffixes) return GrowthStep::Done("后缀已全部激活");
  GrowthStep step{.price = {Reward(kEssence, kPriceOfFirst + kDearer * opened)}};
  if (!suffixes[opened].mayOpen.Holds(context)) step.barrier = "等级不足，还不能激活后缀";
  return step;
}

CounterList<double> BodyRow::GainsAt(int level, int opened) const {
  constexpr double kRise = 0.2;
  CounterList<double> gains = BaseAttributeList;
  for (auto& [counter, amount] : gains) amount *= 1 + kRise * level;
  for (int i = 0; i < opened; ++i) std::ranges::copy(suffixes[i].gains, std::back_inserter(gains));
  return gains;
}

// ---- What only views show is not read

void GeneRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, Galaxy, Quality, Index, BaseAttributeList, Cost, Coin);
  in.CheckAs<CounterGains>({"BaseAttributeList"});
  in.IgnoreRest();
}

void GalaxyRow::Step::Read(RowReader& in) { REQUIRED_FIELDS(in, EnhanceLv, func); }
void GalaxyRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, Condition, EnhanceCondition, EnhanceDesc, MercenaryIds, DefaultGene, Galaxy,
                  Describe, OpenDesc, MercenaryDesc);
  if (EnhanceDesc.size() != EnhanceCondition.size()) {
    in.Complain("EnhanceDesc has to be as long as EnhanceCondition");
  }
  in.IgnoreRest();
}

void GeneSuite::Read(RowReader& in) {
  REQUIRED_FIELDS(in, ID, name, ActivateDesc, Condition, RaiseLv);
  FIELDS(in, Desc, AttrList, Effect, RaiseLvFighting);
  in.CheckAs<CounterGains>({"AttrList"});
  if (!Effect.empty() && RaiseLv.size() != RaiseLvFighting.size()) {
    in.Complain("RaiseLvFighting has to be as long as RaiseLv");
  }
  in.IgnoreRest();
}
void GeneSuitesRow::Read(RowReader& in) { in.Convert(in.Here(), suites); }

void LegendRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Pieces, Mark, Effect, Desc);
  FIELDS(in, Companion);
}

void BodyRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, SuiteId, Index, ShenTiType, NeedLevel, BaseAttributeList, Decompose);
  in.CheckAs<CounterGains>({"BaseAttributeList"});
  for (std::size_t i = 0; i < suffixes.size(); ++i) {
    const std::string number = std::to_string(i + 1);
    in.Field("SuffixAttr" + number, suffixes[i].gains);
    in.Field("Condition" + number, suffixes[i].mayOpen);
    in.CheckAs<CounterGains>({"SuffixAttr" + number});
  }
  in.IgnoreRest();
}

void BodySuiteRow::Tier::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Condition, Count, Desc);
  FIELDS(in, AttrList, BuffId, Fighting);
  in.CheckAs<CounterGains>({"AttrList"});
  in.IgnoreRest();
}
void BodySuiteRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, name, ShenTiType, Attr, EffectsIds);
  if (EffectsIds.size() != Attr.size()) in.Complain("EffectsIds has to be as long as Attr");
  in.CheckLater("ShenTiType", [type = ShenTiType] {
    SoulStoneRow::Of(type);  // or it says what is wrong
    return std::string();
  });
  in.IgnoreRest();
}
