/*
 * Ties the row types of gear to their sheets, reads their fields, and registers the conditions
 * that rules on gene pieces and god bodies can use. A condition is a plain function of a context
 * and the rule's parameters: whoever checks a rule fills the context first, and the function looks
 * at nothing else. Rows complain while they are read if their lists could not be used later.
 */
#include "feature/gearRows.h"

#include "base/row/rowReader.h"
#include "base/rule/ruleBook.h"
#include "combat/buff/buffRow.h"

const RowTable<GeneCurveRow> GeneCurveRow::kTable("setting/item/equip_cfg", "GeneAttrCfg");
const RowTable<GeneRow> GeneRow::kTable("setting/item/equip_cfg", "ConstInfo.配置表");
const RowTable<GalaxyRow> GalaxyRow::kTable("setting/item/equip_cfg", "GeneAdapter");
const RowTable<GeneSuitesRow> GeneSuitesRow::kTable("setting/item/equip_cfg", "GeneAdapterSuite");
const RowTable<BodyRow> BodyRow::kTable("setting/item/shenti_cfg", "ConstInfo.配置表");
const RowTable<BodySuiteRow> BodySuiteRow::kTable("setting/item/shenti_cfg", "SuiteCfg");

namespace {

enum class Quality : std::uint8_t {};
// The place in the array is the quality: 1 is "白", 6 is "红". Place 0 has no word, as quality 0
// means an empty place.
constexpr auto WordsOf(Quality) { return std::array{"", "白", "绿", "蓝", "紫", "橙", "红"}; }

bool HasLevel(const GeneContext& context, int level) { return context.heroLevel >= level; }
bool HasVipLevel(const GeneContext& context, int level) { return context.vipLevel >= level; }

// Goes over all four places, and an empty one has quality 0. With qualities 4, 4, 5 and 3, a least
// of 4 fails because of the last piece.
bool WearsAll(const GeneContext& context, Quality least) {
  return std::ranges::all_of(context.worn, [least](const GeneContext::Piece& piece) {
    return piece.Quality >= static_cast<int>(least);
  });
}
// True when all four places are filled, of whatever quality; a single piece is not enough.
bool WearsAny(const GeneContext& context) { return WearsAll(context, Quality{1}); }

// The weakest piece decides. Level 1 is +0, so a plus of 3 needs level 4 on all pieces: 4 > 3
// holds, 3 > 3 does not.
bool IsEnhanced(const GeneContext& context, int plus) {
  return WearsAny(context) &&
         std::ranges::min(context.worn, {}, &GeneContext::Piece::Level).Level > plus;
}

bool BodyHasLevel(const BodyContext& context, int level) { return context.heroLevel >= level; }
// The suite is not compared here, so the context has to hold the count for that very suite.
bool WearsOfSuite(const BodyContext& context, Id<BodySuiteRow> /*suite*/, int count) {
  return context.worn >= count;
}

}  // namespace

void GeneContext::Describe(RuleBook<GeneContext>& book) {
  book.Add<HasLevel>(1);
  book.Add<WearsAny>(2);
  book.Add<WearsAll>(3);
  book.Add<IsEnhanced>(4);
  book.Add<HasVipLevel>(5);
}

// These numbers are separate from those of the gene rules: 2 is WearsOfSuite here and WearsAny
// there.
void BodyContext::Describe(RuleBook<BodyContext>& book) {
  book.Add<BodyHasLevel>(1);
  book.Add<WearsOfSuite>(2);
}

void GeneCurveRow::Read(RowReader& in) {
  int Id = 0;
  std::map<int, double> levels;
  FIELDS(in, Id);
  in.Rest(levels);
  // The map yields the levels in ascending order, and only their values are kept. At() finds a
  // value by its position, so the levels have to run from 1 without gaps.
  for (const auto& [level, value] : levels) values.push_back(value);
  // At() clamps the level to 1..size, which is no valid range for an empty curve.
  if (values.empty()) in.Complain("a curve needs values");
}

// What only views show is not read.

void GeneRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Galaxy, Quality, Index, BaseAttributeList);
  in.IgnoreRest();
}

void GalaxyRow::Step::Read(RowReader& in) { REQUIRED_FIELDS(in, EnhanceLv, func); }
void GalaxyRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Condition, EnhanceCondition, MercenaryIds);
  in.IgnoreRest();
}

void GeneSuite::Read(RowReader& in) {
  REQUIRED_FIELDS(in, ID, Condition, RaiseLv);
  FIELDS(in, AttrList, Effect, RaiseLvFighting);
  // StepAt() counts the entries of RaiseLv that are reached: with 1, 5, 10, level 6 is step 2. A
  // suite with a buff needs a worth for each such step.
  if (!Effect.empty() && RaiseLv.size() != RaiseLvFighting.size()) {
    in.Complain("RaiseLvFighting has to be as long as RaiseLv");
  }
  in.IgnoreRest();
}
void GeneSuitesRow::Read(RowReader& in) { in.Convert(in.Here(), suites); }

void BodyRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, SuiteId, Index);
  FIELDS(in, BaseAttributeList, Condition1);
  in.IgnoreRest();
}

void BodySuiteRow::Tier::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Condition);
  FIELDS(in, AttrList, BuffId, Fighting);
  in.IgnoreRest();
}
void BodySuiteRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Attr);
  in.IgnoreRest();
}
