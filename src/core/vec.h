#pragma once

#include "core/table.h"

// Points and directions as plain numbers. In the world y points up and the ground is the x/z plane.
// Tables carry them as lists {x, y} and {x, y, z}; what a list lacks reads as 0.
struct Vec2 {
  double x = 0;
  double y = 0;

  static Vec2 From(const Value& list) { return {list[1].Number(), list[2].Number()}; }
  Table ToList() const { return Table::List({x, y}); }

  friend bool operator==(const Vec2&, const Vec2&) = default;
  friend Vec2 operator+(const Vec2& a, const Vec2& b) { return {a.x + b.x, a.y + b.y}; }
  friend Vec2 operator-(const Vec2& a, const Vec2& b) { return {a.x - b.x, a.y - b.y}; }
  friend Vec2 operator*(const Vec2& a, double scale) { return {a.x * scale, a.y * scale}; }
};

struct Vec3 {
  double x = 0;
  double y = 0;
  double z = 0;

  static Vec3 From(const Value& list) {
    return {list[1].Number(), list[2].Number(), list[3].Number()};
  }
  Table ToList() const { return Table::List({x, y, z}); }

  friend bool operator==(const Vec3&, const Vec3&) = default;
  friend Vec3 operator+(const Vec3& a, const Vec3& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
  friend Vec3 operator-(const Vec3& a, const Vec3& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
  friend Vec3 operator*(const Vec3& a, double scale) {
    return {a.x * scale, a.y * scale, a.z * scale};
  }
};
