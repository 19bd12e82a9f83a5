#pragma once

#include <optional>
#include <string>
#include <vector>

#include "host/gui/node.h"

class List;

// Brings touches, the right button and the wheel to the nodes, front to back.
class Touches {
 public:
  explicit Touches(Gui& gui) : m_Gui(gui) {}

  void Down(int id, Vec2 at);
  void Move(int id, Vec2 at);
  void Up(int id, Vec2 at);
  void Wheel(Vec2 at, double notches);
  void TakeUp(const Ref<Node>& node);
  // Whether a button as large as the shade of a window lies over the node there.
  bool IsShaded(const Ref<Node>& node, Vec2 at) const;
  void Update(int ms);

 private:
  using Nodes = std::vector<Ref<Node>>;

  // A finger, or the right button, that is down.
  struct Press {
    int id;
    Vec2 start;
    Vec2 at;
    Nodes route;  // what it has met coming down, front to back; each gets one up
    Ref<Node> owner;
    Ref<List> scrolled;  // the list that has taken it over
    bool isMistaken = false;
  };

  // The second half of a double tap is for whom the first has met. A button that has come to that
  // place since, or means something else by now, would be met by mistake.
  struct Tap {
    Vec2 at;
    Ref<Node> owner;
    std::string words;  // on it
    int age = 0;        // ms
  };
  bool IsMistaken(const Node& node, Vec2 at) const;

  Press* Find(int id);
  // The nodes on the route and those under the point that take part in any of the events.
  void Meet(Vec2 at, std::initializer_list<UiEvent> events, const Nodes& route, Nodes& met) const;
  // Who is asked about a move or an up.
  const Nodes& Asked(const Press& press);
  Ref<List> ListToScroll(const Press& press, const Ref<Node>& node) const;
  void TakeOver(Press& press, const Ref<List>& list);

  Gui& m_Gui;
  std::vector<Press> m_Presses;
  std::optional<Tap> m_LastTap;
  Nodes m_Met;
};
