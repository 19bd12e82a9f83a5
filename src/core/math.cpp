/*
 * Works out distances, rotations and directions from the values passed in; no state is kept, so
 * calls may come in any order. Mod folds an angle into one turn: easyRad is built on it, clampRad
 * recentres easyRad's result around 0, and Point2Rotation ends in easyRad. RelativeAngle starts
 * from Point2Rotation, while RelativeRad and rotatePolation find the shorter way round themselves.
 */
#include "core/math.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace math {

namespace {

constexpr double kPi = std::numbers::pi;
constexpr double kTurn = 2 * kPi;

// The remainder with the sign of the divisor.
double Mod(double x, double m) { return x - std::floor(x / m) * m; }

}  // namespace

double distance2(const Vec2& a, const Vec2& b) { return std::sqrt(distance2Square(a, b)); }

double distance3(const Vec3& a, const Vec3& b) { return std::sqrt(distance3Square(a, b)); }

double Dist2D(const Vec3& a, const Vec3& b) {
  const Vec3 d = a - b;
  return d.x * d.x + d.z * d.z;
}

Vec3 normalize(const Vec3& v) {
  const double length = std::sqrt(dot(v, v));
  return {v.x / length, v.y / length, v.z / length};
}

Vec3 cross(const Vec3& a, const Vec3& b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

Vec3 Vec3Add(const Vec3& a, const Vec3& b) { return a + b; }
Vec3 Vec3Sub(const Vec3& a, const Vec3& b) { return a - b; }
Vec3 Vec3Scale(const Vec3& v, double scale) { return v * scale; }

Vec3 Lerp(const Vec3& a, const Vec3& b, double t) {
  // With t held to 0 to 1, the ends come out as a and b themselves, and nothing overshoots.
  t = std::clamp(t, 0.0, 1.0);
  return a * (1 - t) + b * t;
}

Vec2 Rotation(const Vec2& point, const Vec2& centre, double angle) {
  const Vec2 d = point - centre;
  const double sine = std::sin(angle);
  const double cosine = std::cos(angle);
  return Vec2{d.x * cosine - d.y * sine, d.x * sine + d.y * cosine} + centre;
}

Vec3 pointRotate(const Vec3& point, double angle) {
  const double distance = std::sqrt(point.x * point.x + point.y * point.y);
  return {std::sin(angle) * distance, point.y, std::cos(angle) * distance};
}

Vec2 GetFoot(const Vec2& a, const Vec2& b, const Vec2& c) {
  // The line is p x + q y + r = 0.
  const double p = b.y - a.y;
  // (p, q) is normal to the line. For a = (0, 0), b = (2, 0), c = (1, 3): p = 0, q = -2, r = 0,
  // square = 4, and the foot is (1, 0).
  const double q = a.x - b.x;
  const double r = a.y * b.x - a.x * b.y;
  const double square = p * p + q * q;
  return {(q * q * c.x - p * q * c.y - p * r) / square,
          (p * p * c.y - p * q * c.x - q * r) / square};
}

bool IsPointOnSegment(const Vec2& point, const Vec2& a, const Vec2& b) {
  const Vec2 toA = a - point;
  const Vec2 toB = b - point;
  // The cross product is distance from the line times segment length, so a longer segment
  // tolerates less distance. The box test below then drops points beyond the ends.
  if (std::fabs(toA.x * toB.y - toB.x * toA.y) >= 0.00001) return false;
  return std::min(a.x, b.x) <= point.x && point.x <= std::max(a.x, b.x) &&
         std::min(a.y, b.y) <= point.y && point.y <= std::max(a.y, b.y);
}

// 200000000 pi is a whole number of turns, so the direction stays; at that size doubles lie about
// 1.2e-7 apart, so compare results with a tolerance.
double easyRad(double angle) { return Mod(angle + 200000000 * kPi, kTurn); }

double clampRad(double angle) {
  const double turned = easyRad(angle);
  return turned > kPi ? turned - kTurn : turned;
}

double atanEx(double x, double y, double eps) {
  // Points near an axis are answered first, which keeps y / x clear of a zero divisor.
  if (std::fabs(x) < eps) return y > 0 ? kPi / 2 : 3 * kPi / 2;
  if (std::fabs(y) < eps) return x > 0 ? 0 : kPi;
  const double slope = std::atan(std::fabs(y / x));
  // The slope ignores signs, so it is mirrored into the quadrant: (-1, 1) gives pi - pi/4, (-1,
  // -1) gives pi + pi/4.
  if (y > 0) return x > 0 ? slope : kPi - slope;
  return x > 0 ? kTurn - slope : kPi + slope;
}

double Point2Rotation(const Vec3& from, const Vec3& to) {
  const Vec3 d = to - from;
  if (d.x == 0 && d.z == 0) return 0;
  // Negating both parts turns the direction by half a turn and adding pi turns it back, which
  // moves the range from 0 up: for d = (1, 0, 0), -pi/2 + pi = pi/2.
  return easyRad(std::atan2(-d.x, -d.z) + kPi);
}

double RelativeAngle(const Vec3& self, double facing, const Vec3& other) {
  if (self.x == other.x && self.z == other.z) return 0;
  if (facing < 0) facing += kTurn;
  if (facing > kTurn) facing = Mod(facing, kTurn);
  const double angle = (Point2Rotation(other, self) - facing) * 180 / kPi;
  // Folding keeps the size but not the side: 270 and -270 both give 90.
  if (angle > 180) return 360 - angle;
  return angle < -180 ? 360 + angle : angle;
}

double RelativeRad(double from, double to) {
  const double turn = Mod(to - from, kTurn);
  return turn <= kPi ? turn : -(kTurn - turn);
}

double rotatePolation(double from, double to, double frames, double step) {
  double turn = to - from;
  // From 3 to -3 the plain turn is -6, so a whole turn is added and 0.283 remains. The full step
  // reaches 3.283, which the last lines bring back to -3.
  if (std::fabs(turn) > kPi) turn = turn > 0 ? to - (from + kTurn) : to + kTurn - from;
  const double angle = from + turn / frames * step;
  if (angle > kPi) return angle - kTurn;
  return angle < -kPi ? angle + kTurn : angle;
}

double ClientToServerRad(double angle) { return angle - kPi; }
double ServerToClientRad(double angle) { return angle + kPi; }

double Round(double value, int digits) {
  const double unit = std::pow(10, digits);
  return std::floor(value * unit + 0.5) / unit;
}

int Digits(double value) {
  int count = 0;
  for (; value >= 1; value /= 10) ++count;
  return count;
}

double CMID(double value, double low, double high) {
  if (value <= low) return low;
  return value >= high ? high : value;
}

// Three items of width 10 with gap 2 start at -(2 * 12) / 2 = -12, so their centres are -12, 0 and
// 12.
double GetCenterStartX(int n, double width, double gap) { return -(n - 1) * (width + gap) / 2; }

}  // namespace math
