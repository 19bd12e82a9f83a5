#include "core/math.h"

#include <gmock/gmock.h>

#include <cmath>
#include <numbers>

namespace {

constexpr double kPi = std::numbers::pi;

double Rad(double degrees) { return degrees * kPi / 180; }

TEST(Math, GroundDistanceIsSquaredAndIgnoresHeight) {
  EXPECT_EQ(math::Dist2D({0, 5, 0}, {3, 0, 4}), 25);
  EXPECT_EQ(math::distance3({1, 2, 3}, {3, 5, 9}), 7);
  EXPECT_EQ(math::distance2({1, 1}, {4, 5}), 5);
}

TEST(Math, PointsComeFromListsAndGoIntoThem) {
  const Value list = Vec3{1, 2, 3}.ToList();
  EXPECT_EQ(Vec3::From(list), (Vec3{1, 2, 3}));
  EXPECT_EQ(Vec2::From(list), (Vec2{1, 2}));
  EXPECT_EQ(Vec3::From(Value()), Vec3());
}

TEST(Math, EasyRadTurnsIntoOneTurnWithItsRounding) {
  EXPECT_NEAR(math::easyRad(-kPi / 2), 3 * kPi / 2, 2e-7);
  EXPECT_NEAR(2 * kPi - math::easyRad(0), 6.4e-8, 1e-9);
  EXPECT_EQ(math::easyRad(2 * kPi), 0);
  EXPECT_EQ(math::easyRad(1), 1);
  EXPECT_NEAR(math::clampRad(3 * kPi / 2), -kPi / 2, 2e-7);
}

TEST(Math, DirectionsByQuadrant) {
  const struct {
    double x, y, degrees;
  } cases[] = {{0, 0, 270}, {0, 1, 90},   {0, -1, 270},  {1, 0, 0},   {-1, 0, 180},
               {1, 1, 45},  {-1, 1, 135}, {-1, -1, 225}, {1, -1, 315}};
  for (const auto& [x, y, degrees] : cases) {
    EXPECT_NEAR(math::atanEx(x, y), Rad(degrees), 1e-12) << x << ", " << y;
  }
}

TEST(Math, FacingOnTheGroundCountsFromForwardToTheRight) {
  EXPECT_EQ(math::Point2Rotation({1, 0, 1}, {1, 9, 1}), 0);
  EXPECT_NEAR(math::Point2Rotation({}, {5, 0, 0}), Rad(90), 1e-7);
  EXPECT_NEAR(math::Point2Rotation({}, {0, 0, -5}), Rad(180), 1e-7);
  EXPECT_NEAR(math::Point2Rotation({}, {-5, 0, 0}), Rad(270), 1e-7);
}

TEST(Math, RelativeAngleIsNoneWhenFacingTheOther) {
  const Vec3 self{10, 0, 10};
  const Vec3 other{60, 0, -30};
  const double facing = math::Point2Rotation(other, self);
  for (const double turns : {0.0, 2 * kPi}) {
    EXPECT_NEAR(math::RelativeAngle(self, facing + turns, other), 0, 1e-5);
    EXPECT_NEAR(std::fabs(math::RelativeAngle(self, facing + turns + Rad(30), other)), 30, 1e-5);
    EXPECT_NEAR(std::fabs(math::RelativeAngle(self, facing + turns - Rad(30), other)), 30, 1e-5);
  }
  EXPECT_EQ(math::RelativeAngle(self, 2, self), 0);
}

TEST(Math, TurnsTakeTheShorterWay) {
  EXPECT_NEAR(math::RelativeRad(Rad(350), Rad(10)), Rad(20), 1e-12);
  EXPECT_NEAR(math::RelativeRad(Rad(10), Rad(350)), Rad(-20), 1e-12);
  EXPECT_EQ(math::RelativeRad(0, kPi), kPi);
  EXPECT_EQ(math::RelativeRad(kPi, 0), kPi);
  EXPECT_NEAR(math::rotatePolation(Rad(350), Rad(10), 4, 1), Rad(-5), 1e-12);
  EXPECT_NEAR(math::rotatePolation(Rad(-170), Rad(170), 2, 1), Rad(-180), 1e-12);
  EXPECT_NEAR(math::rotatePolation(Rad(20), Rad(60), 4, 3), Rad(50), 1e-12);
}

TEST(Math, RoundsAHalfUp) {
  const struct {
    double value;
    int digits;
    double rounded;
  } cases[] = {{2.5, 0, 3}, {-2.5, 0, -2}, {1.005, 2, 1}, {1.25, 1, 1.3}, {1234, -2, 1200}};
  for (const auto& [value, digits, rounded] : cases) {
    EXPECT_EQ(math::Round(value, digits), rounded) << value;
  }
}

TEST(Math, CountsDigitsAndKeepsWithinLimits) {
  EXPECT_EQ(math::Digits(0.5), 0);
  EXPECT_EQ(math::Digits(9), 1);
  EXPECT_EQ(math::Digits(1000), 4);
  EXPECT_EQ(math::CMID(-1, 0, 5), 0);
  EXPECT_EQ(math::CMID(3, 0, 5), 3);
  EXPECT_EQ(math::CMID(7, 0, 5), 5);
  EXPECT_EQ(math::GetCenterStartX(3, 100, 20), -120);
}

TEST(Math, LinesInThePlane) {
  EXPECT_EQ(math::GetFoot({0, 0}, {10, 10}, {0, 10}), (Vec2{5, 5}));
  EXPECT_EQ(math::GetFoot({2, 0}, {2, 8}, {7, 3}), (Vec2{2, 3}));
  EXPECT_TRUE(math::IsPointOnSegment({10, 10}, {0, 0}, {10, 10}));
  EXPECT_FALSE(math::IsPointOnSegment({11, 11}, {0, 0}, {10, 10}));
  EXPECT_FALSE(math::IsPointOnSegment({5, 5.1}, {0, 0}, {10, 10}));
  const Vec2 turned = math::Rotation({2, 1}, {1, 1}, kPi / 2);
  EXPECT_NEAR(turned.x, 1, 1e-12);
  EXPECT_NEAR(turned.y, 2, 1e-12);
}

TEST(Math, Vectors) {
  EXPECT_EQ(math::cross({1, 0, 0}, {0, 1, 0}), (Vec3{0, 0, 1}));
  EXPECT_EQ(math::normalize({0, 3, 4}), (Vec3{0, 0.6, 0.8}));
  EXPECT_EQ(math::Lerp({0, 0, 0}, {4, 8, 12}, 0.25), (Vec3{1, 2, 3}));
  EXPECT_EQ(math::Lerp({0, 0, 0}, {4, 8, 12}, 7), (Vec3{4, 8, 12}));
}

}  // namespace
