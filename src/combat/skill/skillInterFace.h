#pragma once

#include <optional>
#include <span>

#include "combat/skill/skillCfg.h"

class clsPlayer;

// What a player's levels of skills and talents (gifts) give in a fight. A companion has those of
// its player. What is missing anywhere counts as nothing.
namespace SkillInterFace {

std::optional<int> GetSkillLevel(const clsPlayer& player, int SkillId);
double GetSkillHurt(const clsPlayer& player, int SkillId);
double GetSkillDefense(const clsPlayer& player, int SkillId);
double GetSkillSubCD(const clsPlayer& player, int SkillId);

int GetGiftLevel(const clsPlayer& player, int GiftId);
std::span<const int> GetGift(int SkillId);

// Whether the player has any such talent, and what they are worth together.
struct GiftArgs {
  bool has = false;
  double value = 0;
};
GiftArgs GetArgsByGiftId(const clsPlayer& player, int GiftId);
GiftArgs GetArgs(const clsPlayer& player, int SkillId, GiftType type);
// The Args of the skill's first talent that adds a buff, or nothing.
Value GetBuff(const clsPlayer& player, int SkillId);

}  // namespace SkillInterFace
