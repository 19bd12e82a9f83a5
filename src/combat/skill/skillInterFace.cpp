/*
 * Answers what a player's skill levels and gifts are worth, by joining two sources: the levels
 * held by the player and the table in SkillCfg that says what each level gives. ReachedLevel and
 * ReachedArgs do this join for skills and for gifts, and the public functions pick or add up what
 * they return. A gap on either side ends in an empty result and not in an error.
 */
#include "combat/skill/skillInterFace.h"

#include "combat/fighter/player.h"

namespace SkillInterFace {
namespace {

const SkillCfg::SkillLevel& ReachedLevel(const clsPlayer& player, int SkillId) {
  // Static, because the function returns a reference that must outlive the call.
  static const SkillCfg::SkillLevel kNone;
  const std::optional<int> level = GetSkillLevel(player, SkillId);
  const auto* const reached = level ? SkillCfg::kTable->SkillAt(SkillId, *level) : nullptr;
  return reached ? *reached : kNone;
}

const Value& ReachedArgs(const clsPlayer& player, int GiftId) {
  const int level = GetGiftLevel(player, GiftId);
  // Level 0 is what GetGiftLevel gives for a gift that the player lacks, so it ends here. GiftAt
  // is asked only about gifts that the table contains.
  if (level <= 0 || !SkillCfg::kTable->GiftInfo.contains(GiftId)) return Value::None();
  const auto* const reached = SkillCfg::kTable->GiftAt(GiftId, level);
  return reached ? reached->Args : Value::None();
}

bool IsGiftOfType(int GiftId, GiftType type) {
  const auto* const gift = FindIn(SkillCfg::kTable->GiftInfo, GiftId);
  return gift && gift->Type == type;
}

}  // namespace

std::optional<int> GetSkillLevel(const clsPlayer& player, int SkillId) {
  const int* const level = FindIn(player.CombatSkillInfo, SkillId);
  return level ? std::optional(*level) : std::nullopt;
}

double GetSkillHurt(const clsPlayer& player, int SkillId) {
  return ReachedLevel(player, SkillId).FixedHurt;
}

double GetSkillDefense(const clsPlayer& player, int SkillId) {
  return ReachedLevel(player, SkillId).FixedDefense;
}

double GetSkillSubCD(const clsPlayer& player, int SkillId) {
  return ReachedLevel(player, SkillId).SubCD;
}

int GetGiftLevel(const clsPlayer& player, int GiftId) {
  const int* const level = FindIn(player.CombatGiftInfo, GiftId);
  return level ? *level : 0;
}

std::span<const int> GetGift(int SkillId) {
  const auto* const gifts = FindIn(SkillCfg::kTable->Skill2Gift, SkillId);
  // The span points into the table's own list and copies nothing, so it must not outlive the
  // table.
  return gifts ? *gifts : std::span<const int>();
}

GiftArgs GetArgsByGiftId(const clsPlayer& player, int GiftId) {
  const Value& args = ReachedArgs(player, GiftId);
  // Whether there are Args is told apart from their number, so a reached gift worth 0 still has
  // `has` set.
  return {!args.IsNothing(), args.Number()};
}

GiftArgs GetArgs(const clsPlayer& player, int SkillId, GiftType type) {
  GiftArgs sum;
  for (const int GiftId : GetGift(SkillId)) {
    if (!IsGiftOfType(GiftId, type)) continue;
    const GiftArgs one = GetArgsByGiftId(player, GiftId);
    // Two reached gifts of the type worth 5 and 10 give {true, 15}; one that is not reached
    // changes neither part.
    sum = {sum.has || one.has, sum.value + one.value};
  }
  return sum;
}

Value GetBuff(const clsPlayer& player, int SkillId) {
  for (const int GiftId : GetGift(SkillId)) {
    // The first gift of the type decides, even when the player has not reached it; later ones are
    // not asked.
    if (IsGiftOfType(GiftId, GiftType::AddBuff)) return ReachedArgs(player, GiftId);
  }
  return {};
}

}  // namespace SkillInterFace
