#include "app/desktop/doll.h"

#include <cmath>

#include "app/desktop/color.h"

namespace desktop {

namespace {

constexpr double kRight = -1, kLeft = 1;  // along x

Transform Joint(const Vec3& at, double forwards, double twist = 0) {
  return Transform::Of(at, {-math::Radians(forwards), -math::Radians(twist), 0}, 1);
}

// Where a limb points.
Vec3 Pointing(double raised, double out, double side) {
  const double up = math::Radians(raised), turn = math::Radians(out);
  return {side * std::sin(up) * std::sin(turn), -std::cos(up), -std::sin(up) * std::cos(turn)};
}

void DrawHead(Figures& figures, const Transform& head, const ModelLook& look) {
  using Head = ModelLook::Head;
  const double unit = head.Scale();
  const auto at = [&](double x, double y, double z) { return head.ToWorld({x, y, z}); };
  const bool isBeast = look.head == Head::Horns || look.head == Head::Crown;
  const SDL_Color eye = Paint(isBeast ? 0xFFE14A : 0x2A2430, look.skin.a / 255.0);
  figures.Ball(at(0, 0, -3), 25 * unit, look.skin);
  for (const double side : {kRight, kLeft}) {
    figures.Ball(at(9 * side, 0, -24), 4.2 * unit, eye);
    if (isBeast) figures.Spike(at(14 * side, 12, 0), at(34 * side, 50, -6), 17 * unit, look.trim);
  }
  if (look.head == Head::Crown) figures.Spike(at(0, 16, -6), at(0, 66, -10), 20 * unit, look.trim);
  if (look.head == Head::Hat) figures.Spike(at(0, 12, 0), at(0, 66, 14), 62 * unit, look.trim);
  if (!isBeast) figures.Ball(at(0, 10, 4), 27 * unit, look.trim);
}

}  // namespace

void DrawWeapon(Figures& figures, const ModelLook& look, const Vec3& grip, const Vec3& along) {
  const double unit = math::distance3({}, along), alpha = look.color.a / 255.0;
  const SDL_Color steel = Paint(0xE4ECF4, alpha), wood = Paint(0x7A5634, alpha);
  const auto at = [&](double length) { return grip + along * length; };
  const auto blade = [&](double length, double width) {
    figures.Line(at(-14), at(14), 7 * unit, wood);
    figures.Line(at(10), at(17), 2.2 * width * unit, Paint(0xD8B04C, alpha));
    figures.Line(at(17), at(length), width * unit, steel);
    figures.Spike(at(length), at(length + 1.6 * width), width * unit, steel);
  };
  constexpr double kTips[] = {0, 100, 143, 92, 158, 112, 66};  // of each weapon
  if (const double tip = kTips[static_cast<int>(look.weapon)]; tip > 0 && look.shine.a != 0) {
    figures.Line(at(20), at(tip), 36 * unit, Fade(look.shine, 0.3 * alpha));
    figures.Line(at(20), at(tip + 8), 24 * unit, Fade(look.shine, 0.6 * alpha));
  }
  switch (look.weapon) {
    case ModelLook::Weapon::None: return;
    case ModelLook::Weapon::Sword: return blade(85, 10);
    case ModelLook::Weapon::Greatsword: return blade(115, 19);
    case ModelLook::Weapon::Club:
      figures.Line(at(-12), at(60), 9 * unit, wood);
      return figures.Limb(at(55), at(90), 17 * unit, wood);
    case ModelLook::Weapon::Spear:
      figures.Line(at(-55), at(115), 6 * unit, wood);
      return figures.Spike(at(115), at(160), 20 * unit, steel);
    case ModelLook::Weapon::Staff:
      figures.Line(at(-50), at(90), 6 * unit, wood);
      return figures.Ball(at(100), 14 * unit, Fade(look.sweep, alpha));
    case ModelLook::Weapon::Gun:
      figures.Limb(at(-8), at(28), 9 * unit, Paint(0x3C414C, alpha));
      return figures.Line(at(28), at(66), 8 * unit, steel);
  }
}

void DrawWings(Figures& figures, const Transform& place, const ModelLook& look, double seconds) {
  constexpr int kFeathers = 5;
  const double unit = place.Scale(), beat = 14 * std::sin(3 * seconds);
  for (const double side : {kRight, kLeft}) {
    const Vec3 root = place.ToWorld({6 * side, 0, 8});
    for (int i = 0; i < kFeathers; ++i) {
      const double raised = math::Radians(58 - 30 * i + beat), length = 118 - 14 * i;
      const Vec3 tip{side * std::cos(raised) * length, std::sin(raised) * length, 26 + 4.0 * i};
      figures.Spike(root, place.ToWorld(tip * look.width), 30 * unit,
                    i == 0 ? look.trim : look.color);
    }
  }
}

void DrawDoll(Figures& figures, const Transform& place, const ModelLook& look, const Pose& pose) {
  const double unit = place.Scale(), wide = look.width, thick = unit * std::sqrt(wide);
  const Transform hips = place * Joint({0, pose.hip, 0}, pose.tilt);
  const Transform chest = hips * Joint({}, pose.lean + look.stoop, pose.twist);

  const auto leg = [&](double side, double raised) {
    const Vec3 top{13 * wide * side, -4, 0};
    figures.Limb(hips.ToWorld(top), hips.ToWorld(top + Pointing(raised, 0, side) * 64), 11 * thick,
                 Shade(look.color, 0.6));
  };
  const auto arm = [&](double side, double raised, double out) {
    const Vec3 top{30 * wide * side, 50, 0};
    const Vec3 hand = chest.ToWorld(top + Pointing(raised, out, side) * 52);
    figures.Limb(chest.ToWorld(top), hand, 9 * thick, look.color);
    figures.Ball(hand, 10.5 * thick, look.skin);
    return hand;
  };
  leg(kRight, pose.rightLeg);
  leg(kLeft, pose.leftLeg);
  figures.Limb(chest.ToWorld({0, 12, 0}), chest.ToWorld({0, 40, 0}), 24 * wide * unit, look.color);
  DrawHead(figures, chest * Joint({0, 78 + 8 * wide, 0}, -look.stoop), look);
  arm(kLeft, pose.leftArm, pose.leftOut);
  const Vec3 hand = arm(kRight, pose.rightArm, pose.rightOut);
  DrawWeapon(figures, look, hand,
             chest.Direction(Pointing(pose.rightArm + pose.wrist, pose.rightOut, kRight)));
}

void DrawBeast(Figures& figures, const Transform& place, const ModelLook& look, const Pose& pose) {
  const double unit = place.Scale(), thick = unit * look.width;
  const auto at = [&](double x, double y, double z) { return place.ToWorld({x, y, z}); };
  const auto leg = [&](double side, double along, double raised) {
    const Vec3 top{9 * side, 32, along};
    figures.Limb(place.ToWorld(top), place.ToWorld(top + Pointing(raised, 0, side) * 28), 9 * thick,
                 Shade(look.color, 0.7));
  };
  for (const double side : {kRight, kLeft}) {
    const bool leads = side == kRight;
    leg(side, -20, leads ? pose.rightLeg : pose.leftLeg);
    leg(side, 20, leads ? pose.leftLeg : pose.rightLeg);
  }
  figures.Limb(at(0, 40, -18), at(0, 40, 20), 28 * thick, look.color);
  figures.Line(at(0, 46, 28), at(0, 74, 44), 9 * thick, look.trim);
  figures.Ball(at(0, 54, -36), 26 * thick, look.color);
  for (const double side : {kRight, kLeft}) {
    figures.Spike(at(7 * side, 60, -34), at(9 * side, 78, -34), 14 * thick, look.trim);
    figures.Ball(at(4.5 * side, 57, -47), 2.5 * unit, Paint(0x2A2430, look.color.a / 255.0));
  }
}

}  // namespace desktop
