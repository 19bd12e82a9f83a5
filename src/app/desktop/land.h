#pragma once

#include "app/desktop/figures.h"
#include "app/desktop/looks.h"
#include "app/desktop/relief.h"
#include "app/desktop/worldParts.h"

namespace desktop {

// The ground, what grows on it, and its walls and houses.
class Land {
 public:
  // It grows hazy far from the middle if `isHazy`.
  Land(Figures& figures, const WorldLook& look, Relief& relief, const WorldParts& parts,
       const Vec3& eye, double seconds, bool isHazy);

  void DrawFloor();
  void DrawWalls();  // apart from the floor, as they may hide figures

 private:
  struct Spot;  // a cell that is seen
  struct Ends;
  struct Front;

  template <class Draw>
  void ForEachSeen(Draw draw);
  SDL_Color Hazy(SDL_Color color, double away) const;  // from the middle, the edge being at 1
  SDL_Color Seen(SDL_Color color, const Spot& spot) const;
  double ShownAt(double away) const;
  SDL_Color Lit(SDL_Color color, const Vec3& normal) const;
  SDL_Color WallOf(const Spot& spot) const;
  bool IsWet() const { return m_Look.water.a > 0; }
  bool IsHigh(const Relief::Column& column) const;
  double TopAt(const Spot& spot, int corner) const;

  void DrawBase();
  void DrawBed(const Spot& spot);
  void DrawWave(const Spot& spot);
  void DrawStone(const Spot& spot);
  void DrawMeadow(const Spot& spot);
  void DrawRoof(const Spot& spot);
  void DrawFront(const Spot& spot, int side);
  void DrawPanel(const Spot& spot, const Front& front, Ends from, Ends to, SDL_Color color,
                 double inset = 0, bool shines = false);
  void DrawCliff(const Spot& spot, const Front& front);
  void DrawHouse(const Spot& spot, const Front& front);
  void Strew(const Spot& spot, std::span<const Plant> plants);
  void Grow(const Spot& spot, std::span<const Plant> plants, const Vec3& foot);
  void DrawThings();
  void DrawPlant(const Plant& plant, const Transform& place, double away, double shown);

  Figures& m_Figures;
  const WorldLook& m_Look;
  Relief& m_Relief;
  const WorldParts& m_Parts;
  Vec3 m_Eye, m_ToSun;
  double m_Seconds;
  bool m_IsTown;  // with houses instead of rocks
  bool m_IsHazy;
};

}  // namespace desktop
