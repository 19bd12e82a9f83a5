#include "app/desktop/doll.h"

#include <cmath>

#include "app/desktop/color.h"
#include "app/desktop/materials.h"
#include "host/scene/model.h"

namespace desktop {

namespace {

enum Side { kRight, kLeft };
constexpr double kAlongX[] = {-1, 1};

Transform Joint(const Vec3& at, double forwards, double twist = 0) {
  return Transform::Of(at, {-math::Radians(forwards), -math::Radians(twist), 0}, 1);
}

// Where a limb points.
Vec3 Pointing(double raised, double out, double side) {
  const double up = math::Radians(raised), turn = math::Radians(out);
  return {side * std::sin(up) * std::sin(turn), -std::cos(up), -std::sin(up) * std::cos(turn)};
}

// A bone that hangs from its place and points that way.
Transform Hanging(const Transform& parent, const Vec3& at, const Vec3& way, double thick) {
  const Vec3 aside = std::abs(way.x) > 0.9 ? Vec3{0, 1, 0} : Vec3{1, 0, 0};
  const Vec3 x = math::normalize(aside - way * math::dot(aside, way)), z = math::cross(x, way * -1);
  return parent * Transform{x * thick, way * -1, z * thick, at};
}

Transform Wider(Transform bone, double wide, double deep) {
  bone.x = bone.x * wide;
  bone.z = bone.z * deep;
  return bone;
}

// All that pieces can hang on, for each side.
struct Skeleton {
  Transform bones[2][static_cast<int>(Bone::Grip)];

  Transform& At(Bone bone, int side) { return bones[side][static_cast<int>(bone)]; }
  void Set(Bone bone, const Transform& place) { At(bone, kRight) = At(bone, kLeft) = place; }

  // Two parts of one length, bent by so much, which end about where a straight limb would.
  Vec3 SetLimb(Bone upper, int side, const Transform& parent, const Vec3& top, double raised,
               double out, double length, double bend, double thick) {
    const Bone lower = static_cast<Bone>(static_cast<int>(upper) + 1);
    const Vec3 first = Pointing(raised + bend, out, kAlongX[side]),
               second = Pointing(raised - bend, out, kAlongX[side]);
    At(upper, side) = Hanging(parent, top, first, thick);
    At(lower, side) = Hanging(parent, top + first * length, second, thick);
    return parent.ToWorld(top + (first + second) * length);
  }
};

SDL_Color DyeOf(const Piece& piece, const ModelLook& look) {
  if (piece.own) return Through(*piece.own, look.black, look.white);
  switch (piece.dye) {
    case Dye::Color: return look.color;
    case Dye::Skin: return look.skin;
    case Dye::Trim: return look.trim;
    case Dye::Hair: return look.hair;
    case Dye::Eyes: return look.eyes;
    case Dye::Sweep: return Fade(look.sweep, look.color.a / 255.0);
  }
  return {};
}

// How a piece is drawn.
struct Way {
  bool isMirrored = false;
  double drag = 0;
  double behind = 0;                  // beyond what the piece itself says
  const MeshElement* part = nullptr;  // that it belongs to, if any
};

void DrawPiece(Figures& figures, Transform bone, const Piece& piece, const ModelLook& look,
               const Way& way = {}) {
  if (way.part && !way.part->visible) return;
  if (way.isMirrored) bone.x = bone.x * -1;
  SDL_Color color = DyeOf(piece, look);
  if (piece.light < 1) color = Shade(color, piece.light);
  figures.Turn(bone, piece.shape, way.part ? Dyed(*way.part, color) : color,
               Vec3{0, 0.4, 1} * (piece.sway * way.drag), way.behind);
}

// And once more at the other side, if it is there, too.
void DrawPieces(Figures& figures, const Transform& place, const Body& pieces, const ModelLook& look,
                const Way& way = {}) {
  for (const Piece& piece : pieces) {
    DrawPiece(figures, place, piece, look, way);
    if (!piece.isTwice) continue;
    DrawPiece(figures, place, piece, look, {.isMirrored = true, .behind = way.behind});
  }
}

void DrawBody(Figures& figures, Skeleton& skeleton, const Model& model, const ModelLook& look,
              Mood mood, double drag) {
  if (!look.body) return;
  const auto partOf = [&model](Name part) {
    return part.Empty() ? nullptr : model.FindElement(part);
  };
  for (const Piece& piece : *look.body) {
    if (piece.bone == Bone::Grip || !(piece.moods >> static_cast<int>(mood) & 1)) continue;
    const bool isLimb = piece.bone > Bone::Head;
    DrawPiece(figures, skeleton.At(piece.bone, kRight), piece, look,
              {.isMirrored = isLimb, .drag = drag, .part = partOf(piece.part)});
    if (isLimb || piece.isTwice) {
      DrawPiece(figures, skeleton.At(piece.bone, kLeft), piece, look,
                {.isMirrored = !isLimb, .drag = drag, .part = partOf(piece.otherPart)});
    }
  }
}

Mood Blinking(Mood mood, double seconds) {
  constexpr double kEach = 3.4, kShut = 0.13;
  return mood == Mood::Calm && std::fmod(seconds, kEach) > kEach - kShut ? Mood::Shut : mood;
}

// How far all that hangs loose is left behind.
double DragOf(const Pose& pose, double seconds) {
  const double pace = std::abs(pose.rightLeg - pose.leftLeg) / 90;
  return 0.08 * std::sin(2 * seconds) + pace * (0.7 + 0.2 * std::sin(11 * seconds));
}

// Across the back, its broad end up: to the right, as the hand that draws it, or to the left.
void DrawPutAway(Figures& figures, const Transform& chest, const ModelLook& look, int side) {
  if (!look.weapon) return;
  constexpr double kSlant = 28, kBehind = 70;
  constexpr Vec3 kBack{0, 26, 24};
  double low = 0, high = 0, broadest = 0, broadAt = 0;
  for (const Piece& piece : *look.weapon) {
    for (const auto& [centre, radius] : piece.shape.rings) {
      low = std::min(low, centre.y);
      high = std::max(high, centre.y);
      if (std::abs(centre.x) + radius <= broadest) continue;
      broadest = std::abs(centre.x) + radius;
      broadAt = centre.y;
    }
  }
  const double middle = (low + high) / 2, slant = side == kRight ? kSlant : -kSlant;
  const double turn = broadAt > middle ? slant : 180 + slant;
  const Transform place = chest * Transform::Of(kBack, {0, 0, math::Radians(turn)}, 1) *
                          Transform::Of({0, -middle, 0}, {}, 1);
  DrawPieces(figures, place, *look.weapon, look, {.behind = kBehind});
}

}  // namespace

void DrawWeapon(Figures& figures, const ModelLook& look, const Vec3& grip, const Vec3& along) {
  if (!look.weapon) return;  // a hand that is empty for now
  const double unit = math::distance3({}, along), alpha = look.color.a / 255.0;
  const Transform place =
      Hanging({.x = {unit, 0, 0}, .y = {0, unit, 0}, .z = {0, 0, unit}, .origin = grip}, {},
              along * (-1 / unit), 1);
  if (look.shine.a != 0) {
    double tip = 0;
    for (const Piece& piece : *look.weapon) tip = std::max(tip, piece.shape.rings.back().centre.y);
    figures.Shard(grip + along * 14, grip + along * (tip + 16), 34 * unit,
                  Fade(look.shine, 0.25 * alpha));
    figures.Shard(grip + along * 18, grip + along * (tip + 8), 20 * unit,
                  Fade(look.shine, 0.4 * alpha));
  }
  DrawPieces(figures, place, *look.weapon, look);
}

void DrawThing(Figures& figures, const Transform& place, const ModelLook& look) {
  if (look.body) DrawPieces(figures, place, *look.body, look);
}

void DrawWings(Figures& figures, const Transform& place, const ModelLook& look, double seconds) {
  if (!look.body) return;
  const double beat = math::Radians(12 * std::sin(3 * seconds));
  const Transform wing = place * Transform::Of({}, {0, 0, beat}, look.width);
  const Transform other = place * Transform::Of({}, {0, 0, -beat}, look.width);
  for (const Piece& piece : *look.body) {
    DrawPiece(figures, wing, piece, look);
    DrawPiece(figures, other, piece, look, {.isMirrored = true});
  }
}

void DrawDoll(Figures& figures, const Transform& place, const Model& model, const ModelLook& look,
              const Pose& pose, double seconds) {
  const double wide = look.width, thick = std::sqrt(wide);
  const Transform hips = place * Joint({0, pose.hip, 0}, pose.tilt);
  const Transform chest = hips * Joint({}, pose.lean + look.stoop, pose.twist);
  Skeleton skeleton;
  skeleton.Set(Bone::Hips, Wider(hips, wide, thick));
  skeleton.Set(Bone::Chest, Wider(chest, wide, thick));
  skeleton.Set(Bone::Head, chest * Joint({0, 78 + 8 * wide, 0}, -look.stoop));
  const auto leg = [&](int side, double raised) {
    const double bend = 8 + 0.35 * std::abs(raised);
    skeleton.SetLimb(Bone::Thigh, side, hips, {13 * wide * kAlongX[side], -4, 0}, raised, 0, 36,
                     bend, thick);
  };
  const auto arm = [&](int side, double raised, double out) {
    return skeleton.SetLimb(Bone::Arm, side, chest, {27 * wide * kAlongX[side], 50, 0}, raised, out,
                            28, -18, thick);
  };
  leg(kRight, pose.rightLeg);
  leg(kLeft, pose.leftLeg);
  const Vec3 left = arm(kLeft, pose.leftArm, pose.leftOut);
  const Vec3 right = arm(kRight, pose.rightArm, pose.rightOut);
  DrawBody(figures, skeleton, model, look, Blinking(pose.mood, seconds), DragOf(pose, seconds));
  const auto weapon = [&](int side, const Vec3& hand, double raised, double out) {
    if (pose.isAtEase && look.putsAway) return DrawPutAway(figures, chest, look, side);
    const Vec3 along = Pointing(raised + pose.wrist + look.stoop, out, kAlongX[side]);
    DrawWeapon(figures, look, hand, chest.Direction(along));
  };
  if (look.isPaired) weapon(kLeft, left, pose.leftArm, pose.leftOut);
  weapon(kRight, right, pose.rightArm, pose.rightOut);
}

void DrawBeast(Figures& figures, const Transform& place, const Model& model, const ModelLook& look,
               const Pose& pose, double seconds) {
  const double wide = look.width;
  const Transform trunk = Wider(place * Joint({0, 42, 0}, 0), wide, 1);
  Skeleton skeleton;
  skeleton.Set(Bone::Hips, trunk);
  skeleton.Set(Bone::Chest, trunk);
  skeleton.Set(Bone::Head, place * Joint({0, 58, -36}, 0));
  for (const int side : {kRight, kLeft}) {
    const double x = 10 * wide * kAlongX[side];
    const double front = side == kRight ? pose.rightLeg : pose.leftLeg;
    const double rear = side == kRight ? pose.leftLeg : pose.rightLeg;
    skeleton.SetLimb(Bone::Arm, side, place, {x, 36, -20}, front, 0, 18, 8, wide);
    skeleton.SetLimb(Bone::Thigh, side, place, {x, 36, 22}, rear, 0, 18, -12, wide);
  }
  DrawBody(figures, skeleton, model, look, Blinking(pose.mood, seconds), DragOf(pose, seconds));
}

}  // namespace desktop
