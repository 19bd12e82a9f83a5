#pragma once

#include <vector>

#include "host/gui/sprites.h"
#include "screen/widget/comp2D.h"

// The town from above, with everybody who stands there. Who wants something of the hero is red.
class TownMap {
 public:
  TownMap(const Ref<Node>& parent, double width);  // of the whole town

  void Follow();  // the people, as they walk
  // Puts the hero in the middle of what shows.
  void Centre() { m_Sheet->SetPosition(-m_Hero->GetPosition().x, -m_Hero->GetPosition().y); }

 private:
  double m_Scale;  // pixels a unit of the world
  Ref<Node> m_Sheet, m_People, m_Hero;
  std::vector<Ref<Sprite>> m_Dots;  // those that nobody needs are hidden
};

// The corner of the city's screen that shows who stands around the hero.
class clsRadarSmallView : public clsComp2D {
  GAME_CLASS(clsRadarSmallView, clsComp2D)

 public:
  void OnCreate();
};

void OfferRadarView();  // the whole town, and whom to go to
