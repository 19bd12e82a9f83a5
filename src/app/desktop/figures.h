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
  Affine toDevice;           // from the picture, which reaches from -1 to 1 both ways, y down
  double leastPixels = 1.4;  // the radius of what is worth drawing
};

constexpr int kMostSides = 12;

// A body that is round about a way: a ring at each of its turns, with faces between them. One ring
// alone is a disc that looks away from the origin.
struct Turned {
  struct Ring {
    Vec3 centre;
    double radius;
  };
  std::vector<Ring> rings;
  double flat = 1;      // its depth, as a share of its width
  int sides = 0;        // 4 make a box; 0 = the fewer, the smaller it shows
  bool isOpen = false;  // without faces at its ends
  double soft = 0;      // how little its faces differ in light, from 0 to 1
  // What it hides and what hides it, as if it were so much nearer, or so much farther back: for
  // what is worn over something, and for what hangs on a back.
  double over = 0, behind = 0;
};

std::vector<Turned::Ring> BallOf(const Vec3& centre, double radius, double halfHeight);

// Simple shapes in the world. What stands farther away along the ground is drawn first, so that
// walls and figures hide each other as columns do, and at one place what is farther along the view.
class Figures {
 public:
  explicit Figures(Canvas& canvas) : m_Canvas(canvas) {}

  void SetView(const View& view) {
    m_View = view;
    m_Lights.clear();
  }
  void SetGrey(bool on) { m_Grey = on; }
  // What follows stands together on this point; with none again each for itself.
  void Stand(std::optional<Vec3> foot) {
    m_Standing = foot ? std::optional(Away(*foot)) : std::nullopt;
  }

  double Down(const Vec3& point) const;  // the picture, from 0 to 1
  bool IsSeen(const Vec3& centre, double radius) const;
  // None of what is behind the viewer.
  std::optional<Circle> OnDevice(const Vec3& centre, double radius) const;
  // How large it may be there to take no more than that share of the picture's height.
  double Largest(const Vec3& centre, double share) const;
  Vec3 Across(const Vec3& from, const Vec3& to) const;  // to the line and the view; length 1 or 0

  void Face(std::span<const Vec3> corners, SDL_Color color);
  void Box(const Solid& box, SDL_Color color, double frame = 0);  // which is a share of each side
  void Ball(const Vec3& centre, double radius, SDL_Color color);
  void Ring(const Vec3& centre, double radius, SDL_Color color);   // turned to the viewer
  void Disc(const Vec3& centre, double radius, SDL_Color color);   // turned to the viewer
  void Light(const Vec3& centre, double radius, SDL_Color color);  // with a soft edge
  // Of so many points, turned to the viewer by so much.
  void Star(const Vec3& centre, double radius, int points, double turn, SDL_Color color);
  void Spot(const Vec3& centre, double radius, SDL_Color color);  // flat on the ground
  void Pool(const Vec3& centre, double radius, SDL_Color color);  // of light on the ground
  void Hoop(const Vec3& centre, double radius, SDL_Color color);  // a ring on the ground
  void Line(const Vec3& from, const Vec3& to, double width, SDL_Color color);
  void Spike(const Vec3& foot, const Vec3& tip, double width, SDL_Color color);
  // Of two faces, the widest at that share of its length.
  void Shard(const Vec3& foot, const Vec3& tip, double width, SDL_Color color, double waist = 0.35);

  // It bends until its last ring is moved by `shift`. What is too small to be seen is left out, and
  // what is small has fewer faces.
  void Turn(const Transform& place, const Turned& body, SDL_Color color, const Vec3& shift = {},
            double behind = 0);  // beyond what the body says

  void Draw();                                                 // all since the last call
  std::span<const Circle> Lights() const { return m_Lights; }  // in this view

 private:
  struct Item {
    double away;   // along the ground, squared
    double depth;  // along the view
    SDL_Texture* texture;
    std::uint32_t first;
    std::uint32_t count;
    std::uint32_t sides;  // of each figure in it
  };

  double Away(const Vec3& point) const;
  Vec3 ToView(const Vec3& point) const;  // z = distance along the view
  Vec2 Project(const Vec3& inView) const;
  const Atlas::Cell& BallCell();
  void AddCorner(const Vec3& inView, SDL_Color color, SDL_FPoint part = {});
  void Quad(const Atlas::Cell& cell, const Vec3& centre, const Vec3& across, const Vec3& down,
            SDL_Color color);
  // The corners from `first` on are one item: a figure, or several with so many sides each.
  void Close(std::size_t first, double away, double depth, SDL_Texture* texture,
             std::size_t sides = 0);

  Canvas& m_Canvas;
  View m_View;
  bool m_Grey = false;
  std::optional<double> m_Standing;  // how far away
  std::vector<SDL_Vertex> m_Corners;
  std::vector<Item> m_Items;
  std::vector<Circle> m_Lights;
};

}  // namespace desktop
