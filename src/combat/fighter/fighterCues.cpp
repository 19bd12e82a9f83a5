// The cues of a fighter's animations that shake the camera and call up ghosts.

#include <array>

#include "combat/fighter/fighter.h"
#include "combat/indicator/shake.h"
#include "combat/indicator/tailShadowComp.h"
#include "world/object/ground.h"

namespace {

// A parameter such as "atk01,1".
struct FlaggedText {
  explicit FlaggedText(std::string_view param) {
    const std::size_t comma = param.find(',');
    text = param.substr(0, comma);
    isFlagged = comma != param.npos && param.substr(comma + 1) == "1";
  }

  std::string_view text;
  bool isFlagged;
};

// The numbers of a parameter; those that it lacks stay as they are given.
template <std::size_t count>
std::array<double, count> CueNumbers(const AnimEvent& cue, int param,
                                     std::array<double, count> numbers) {
  const PoolVector<double> given = cue.Numbers(param);
  std::copy_n(given.begin(), std::min(given.size(), count), numbers.begin());
  return numbers;
}

}  // namespace

void clsBaseFighter::OnShakeCamera(const AnimEvent& cue) {
  const bool hasStruck = progress.m_AttackEnemy, isHero = IsHero();
  const bool conditions[] = {true, hasStruck, isHero, hasStruck && isHero, hasStruck || isHero};
  const auto chosen = static_cast<std::size_t>(cue.Int(4).value_or(0));
  if (chosen < std::size(conditions) && !conditions[chosen]) return;
  GetCompObj<clsCameraShakeComp>()->DoShakeCamera(
      cue.Number(1).value_or(0), cue.Number(2).value_or(0), cue.Int(3).value_or(0));
}

void clsBaseFighter::DoShakeBody() { GetCompObj<clsCameraShakeComp>()->DoShakeBody(); }

void clsBaseFighter::OnTailShadow(const AnimEvent& cue) {
  GetCompObj<clsTailShadowComp>()->SetNeedShadow(cue.Has(1), cue.Number(2), cue.Number(3));
}

void clsBaseFighter::OnCopyShadow(const AnimEvent& cue) {
  const FlaggedText action(cue.Text(1));
  if (action.isFlagged && !IsHero()) return;
  const auto [time, scale, alpha] = CueNumbers<3>(cue, 2, {1, 1, 1});
  const auto [in, hold, out, distance, turn] = CueNumbers<5>(cue, 3, {1, 1, 1, 0, 1});
  const auto [r, g, b, xr, xg, xb, shape, alphaType, weapon] =
      CueNumbers<9>(cue, 4, {1, 1, 1, 1, 1, 0, 0, 0, 0});
  const bool hasXColor = !cue.Has(4) || cue.Numbers(4).size() > 3;

  GetCompObj<clsTailShadowComp>()->CopyShadow(
      {.ActionName = Name(action.text),
       .IsCurTime = static_cast<int>(time),
       .Scale = scale,
       .fade = {in, hold, out, alpha},
       .Pos = GetPosition() + StepTowards(GetRotationY() + Const::PI * turn) * distance,
       .BaseColor = {r, g, b},
       .XColor = hasXColor ? std::optional(Vec3{xr, xg, xb}) : std::nullopt,
       .ShapeId = static_cast<int>(shape),
       .AlphaType = static_cast<int>(alphaType),
       .WeaponShapeId = static_cast<int>(weapon)});
}

void clsBaseFighter::OnFollowShadow(const AnimEvent& cue) {
  const FlaggedText mode(cue.Text(1));
  if (mode.isFlagged && !IsHero()) return;
  clsTailShadowComp& ghosts = *GetCompObj<clsTailShadowComp>();
  const FlaggedText action(cue.Text(2));

  if (mode.text == "1" && cue.Int(3) && !action.text.empty() && cue.Has(4)) {
    const auto [distance, scale] = CueNumbers<2>(cue, 4, {0, 1});
    ghosts.FollowShadow(*cue.Int(3), Name(action.text), action.isFlagged, scale, distance);
  } else if (mode.text == "2") {
    ghosts.FollowShadowPlayAnim(Name(action.text), cue.IsOn(3));
  } else if (mode.text == "3" && cue.Int(3)) {
    ghosts.CleanFollowShadow(cue.IsOn(2), *cue.Int(3));
  }
}
