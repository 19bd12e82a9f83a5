#pragma once

#include <numbers>

#include "core/vec.h"

// Vector and angle maths. Angles are radians unless a name says otherwise.
namespace math {

constexpr double dot(const Vec3& a, const Vec3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }

double distance2(const Vec2& a, const Vec2& b);
inline double distance2Square(const Vec2& a, const Vec2& b) {
  return (a.x - b.x) * (a.x - b.x) + (a.y - b.y) * (a.y - b.y);
}
double distance3(const Vec3& a, const Vec3& b);
inline double distance3Square(const Vec3& a, const Vec3& b) { return dot(a - b, a - b); }
// SQUARED distance on the ground: compare it with squared thresholds.
double Dist2D(const Vec3& a, const Vec3& b);

Vec3 normalize(const Vec3& v);  // v is not zero
Vec3 cross(const Vec3& a, const Vec3& b);
Vec3 Vec3Add(const Vec3& a, const Vec3& b);
Vec3 Vec3Sub(const Vec3& a, const Vec3& b);
Vec3 Vec3Scale(const Vec3& v, double scale = 1);
Vec3 Lerp(const Vec3& a, const Vec3& b, double t);  // t is kept within 0 to 1

Vec2 Rotation(const Vec2& point = {}, const Vec2& centre = {}, double angle = 0);
// The distance is that of x and y; y itself stays.
Vec3 pointRotate(const Vec3& point, double angle);
// Foot of the perpendicular from c to the line through a and b, which differ.
Vec2 GetFoot(const Vec2& a, const Vec2& b, const Vec2& c);
bool IsPointOnSegment(const Vec2& point, const Vec2& a, const Vec2& b);

constexpr double Radians(double degrees) { return degrees * std::numbers::pi / 180; }
double easyRad(double angle);   // in [0, 2 pi), right to about 2e-7 for what it has to turn
double clampRad(double angle);  // in (-pi, pi]
// Direction of (x, y), counted from +x towards +y, in [0, 2 pi).
double atanEx(double x, double y, double eps = 0.00001);
// Direction from `from` to `to` on the ground, in [0, 2 pi): 0 is +z, a quarter turn +x. A model's
// front is its own -z: to face a point it takes Point2Rotation(point, its own position).
double Point2Rotation(const Vec3& from, const Vec3& to);
// Degrees between a model's yaw and the one that faces `other`. Only the magnitude is to be relied
// on.
double RelativeAngle(const Vec3& self, double facing, const Vec3& other);
// The shorter turn between two facings, in (-pi, pi].
double RelativeRad(double from, double to);
// step/frames of the way between two facings, along the shorter turn.
double rotatePolation(double from, double to, double frames, double step);
double ClientToServerRad(double angle);
double ServerToClientRad(double angle);

double Round(double value, int digits = 0);  // a half goes up: -2.5 gives -2
int Digits(double value);                    // digits before the point, 0 below 1
double CMID(double value, double low, double high);
// Centre x of the first of n items that are laid out centred on 0.
double GetCenterStartX(int n, double width, double gap);

}  // namespace math
