#pragma once

#include <optional>
#include <span>
#include <vector>

#include "app/desktop/canvas.h"
#include "host/scene/solid.h"

namespace desktop {

// How a camera sees the world, and where its picture goes.
struct View {
  Vec3 eye;
  Vec3 right, up, forward;  // of length 1
  double halfHeight = 1;    // of the picture, at a distance of 1
  double aspect = 1;
  Affine toDevice;  // from the picture, which reaches from -1 to 1 both ways, y down
};

// Simple shapes in the world. What stands farther away along the ground is drawn first, so that
// walls and figures hide each other as columns do, and at one place what is farther along the view.
class Figures {
 public:
  explicit Figures(Canvas& canvas) : m_Canvas(canvas) {}

  void SetView(const View& view) { m_View = view; }
  void SetGrey(bool on) { m_Grey = on; }
  // What follows stands together on this point; with none again each for itself.
  void Stand(std::optional<Vec3> foot) {
    m_Standing = foot ? std::optional(Away(*foot)) : std::nullopt;
  }

  double Down(const Vec3& point) const;  // the picture, from 0 to 1
  struct Circle {
    Vec2 centre;
    double radius;
  };
  // None of what is behind the viewer.
  std::optional<Circle> OnDevice(const Vec3& centre, double radius) const;

  void Face(std::span<const Vec3> corners, SDL_Color color);
  void Box(const Solid& box, SDL_Color color);
  void Ball(const Vec3& centre, double radius, SDL_Color color);
  void Ring(const Vec3& centre, double radius, SDL_Color color);  // turned to the viewer
  void Spot(const Vec3& centre, double radius, SDL_Color color);  // flat on the ground
  void Hoop(const Vec3& centre, double radius, SDL_Color color);  // a ring on the ground
  void Line(const Vec3& from, const Vec3& to, double width, SDL_Color color);
  void Spike(const Vec3& foot, const Vec3& tip, double width, SDL_Color color);
  void Limb(const Vec3& from, const Vec3& to, double radius, SDL_Color color);  // with round ends

  void Draw();  // all since the last call

 private:
  struct Item {
    double away;   // along the ground, squared
    double depth;  // along the view
    SDL_Texture* texture;
    std::uint32_t first;
    std::uint32_t count;
  };

  double Away(const Vec3& point) const;
  Vec3 ToView(const Vec3& point) const;  // z = distance along the view
  Vec2 Project(const Vec3& inView) const;
  Vec3 Across(const Vec3& from, const Vec3& to) const;  // to the line and the view; length 1 or 0
  const Atlas::Cell& BallCell();
  void AddCorner(const Vec3& inView, SDL_Color color, SDL_FPoint part = {});
  void Quad(const Atlas::Cell& cell, const Vec3& centre, const Vec3& across, const Vec3& down,
            SDL_Color color);
  // The corners from `first` on are one item.
  void Close(std::size_t first, double away, double depth, SDL_Texture* texture);

  Canvas& m_Canvas;
  View m_View;
  bool m_Grey = false;
  std::optional<double> m_Standing;  // how far away
  std::vector<SDL_Vertex> m_Corners;
  std::vector<Item> m_Items;
};

}  // namespace desktop
