/*
 * Collects coloured spheres, cylinders and lines on a scene node, in the order they were added, to
 * be read back through Figures.
 */
#pragma once

#include <cstdint>
#include <vector>

#include "host/scene/sceneNode.h"

// Plain figures, for aim arcs and markers.
class Shape : public SceneNode {
 public:
  // The kind decides how many points there are, so check it before indexing them: one, two, or as
  // many as the line was given.
  struct Figure {
    enum class Kind { Sphere, Cylinder, Line } kind;
    std::vector<Vec3> points;  // centre; bottom and top; the line's corners
    double radius;
    std::uint32_t color;  // 0xRRGGBB
  };

  using SceneNode::SceneNode;
  static Shape& Null() { return FreshNull<Shape>(); }

  void AddSphere(const Vec3& centre, double radius, std::uint32_t color) {
    m_Figures.push_back({Figure::Kind::Sphere, {centre}, radius, color});
  }
  void AddCylinder(const Vec3& bottom, const Vec3& top, double radius, std::uint32_t color) {
    m_Figures.push_back({Figure::Kind::Cylinder, {bottom, top}, radius, color});
  }
  void AddLine(std::vector<Vec3> corners, std::uint32_t color) {
    // A line has no radius and gets 0.
    m_Figures.push_back({Figure::Kind::Line, std::move(corners), 0, color});
  }
  void Clear() { m_Figures.clear(); }

  // This is the live list: adding a figure or clearing may invalidate references into it.
  const std::vector<Figure>& Figures() const { return m_Figures; }

 private:
  std::vector<Figure> m_Figures;
};
