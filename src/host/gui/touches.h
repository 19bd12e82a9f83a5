#pragma once

#include <vector>

#include "host/gui/node.h"

class List;

// Brings touches, the right button and the wheel to the nodes, front to back.
class Touches {
 public:
  explicit Touches(Gui& gui) : m_Gui(gui) {}

  void Down(int id, Point at);
  void Move(int id, Point at);
  void Up(int id, Point at);
  void Wheel(Point at, double notches);

 private:
  using Nodes = std::vector<Ref<Node>>;

  // A finger, or the right button, that is down.
  struct Press {
    int id;
    Point start;
    Point at;
    Nodes route;  // what it has met coming down, front to back; each gets one up
    Ref<Node> owner;
    Ref<List> scrolled;  // the list that has taken it over
  };

  Press* Find(int id);
  bool IsInTree(const Ref<Node>& node) const;
  // The nodes on the route and those under the point that take part in any of the events.
  void Meet(Point at, std::initializer_list<UiEvent> events, const Nodes& route, Nodes& met) const;
  // Who is asked about a move or an up.
  const Nodes& Asked(const Press& press);
  Ref<List> ListToScroll(const Press& press, const Ref<Node>& node) const;
  void TakeOver(Press& press, const Ref<List>& list);

  Gui& m_Gui;
  std::vector<Press> m_Presses;
  Nodes m_Met;
};
