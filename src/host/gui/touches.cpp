#include "host/gui/touches.h"

#include <algorithm>
#include <cmath>
#include <tuple>
#include <utility>

#include "host/gui/buttons.h"
#include "host/gui/gui.h"
#include "host/gui/label.h"
#include "host/gui/list.h"

namespace {

// So far a finger may move on a list before it scrolls.
constexpr double kScrollStart = 10;

struct ButtonEvents {
  UiEvent down;
  UiEvent up;
};

ButtonEvents EventsOf(int id) {
  if (id == input::kRightButton) return {UiEvent::OnRButtonDown, UiEvent::OnRButtonUp};
  return {UiEvent::OnLButtonDown, UiEvent::OnLButtonUp};
}

bool Has(const std::vector<Ref<Node>>& nodes, const Node* node) {
  return std::find(nodes.begin(), nodes.end(), node) != nodes.end();
}

struct Search {
  std::initializer_list<UiEvent> events;
  const std::vector<Ref<Node>>& route;
  std::vector<Ref<Node>>& met;

  // `at` in the parent's space; out of reach = hidden or outside a window.
  void In(Node& node, Vec2 at, bool inReach) {
    inReach = inReach && node.IsVisible();
    if (!inReach && route.empty()) return;
    if (inReach) at = node.FromParent(at);

    const auto& children = node.ChildNodes();
    const bool open = inReach && node.IsOpenAt(at);
    for (auto child = children.rbegin(); child != children.rend(); ++child) In(**child, at, open);

    const auto takesPart = [&](UiEvent event) { return node.IsEnabledFor(event); };
    const bool isHit =
        inReach && node.Box().Contains(at) && std::any_of(events.begin(), events.end(), takesPart);
    if (isHit || Has(route, &node)) met.emplace_back(&node);
  }
};

// Without figures, which may count on.
std::string WordsOn(const Node& node) {
  std::string words;
  for (Node* const child : node.ChildNodes()) {
    if (const Ref<Label> label = child->As<Label>()) words += label->GetText();
  }
  std::erase_if(words, [](char c) { return c >= '0' && c <= '9'; });
  return words;
}

bool Deliver(const Ref<Node>& node, UiEvent event, const Touch& touch) {
  return node->IsEnabledFor(event) && node->Receive(event, touch);
}

}  // namespace

void Touches::Update(int ms) {
  if (m_LastTap) m_LastTap->age += ms;
}

bool Touches::IsMistaken(const Node& node, Vec2 at) const {
  constexpr int kDoubleTap = 250;  // ms
  constexpr double kSamePlace = 12;
  const bool isButton = node.Kind() == NodeKind::Button || node.Kind() == NodeKind::CheckButton;
  if (!isButton || !m_LastTap || m_LastTap->age > kDoubleTap) return false;
  const Vec2 way = at - m_LastTap->at;
  if (std::hypot(way.x, way.y) > kSamePlace) return false;
  return m_LastTap->owner != &node || m_LastTap->words != WordsOn(node);
}

Touches::Press* Touches::Find(int id) {
  for (Press& press : m_Presses) {
    if (press.id == id) return &press;
  }
  return nullptr;
}

void Touches::Meet(Vec2 at, std::initializer_list<UiEvent> events, const Nodes& route,
                   Nodes& met) const {
  met.clear();
  if (const Ref<Node> root = m_Gui.GetRoot()) Search{events, route, met}.In(*root, at, true);
}

void Touches::Down(int id, Vec2 at) {
  if (Find(id)) Up(id, at);  // its up was lost
  const auto [down, up] = EventsOf(id);
  Press press{id, at, at, {}, nullptr, nullptr};
  const Touch touch{id, at.x, at.y, at.x, at.y};

  // A node that only wants the up or the moves counts as asked: the owner behind it must not keep
  // them from it.
  Meet(at, {down, up, UiEvent::OnMouseMove}, {}, m_Met);
  for (const Ref<Node>& node : m_Met) {
    if (!node->IsShown()) continue;
    press.route.push_back(node);
    press.isMistaken = IsMistaken(*node, at);
    if (!press.isMistaken && !Deliver(node, down, touch)) continue;
    press.owner = node;
    break;
  }
  if (press.owner != m_Gui.GetKeyFocus()) m_Gui.SetKeyFocus(nullptr);
  m_Presses.push_back(std::move(press));
}

const Touches::Nodes& Touches::Asked(const Press& press) {
  if (press.owner->IsInTree()) return press.route;
  const auto [down, up] = EventsOf(press.id);
  Meet(press.at, {up, UiEvent::OnMouseMove}, press.route, m_Met);
  return m_Met;
}

void Touches::Move(int id, Vec2 at) {
  Press* press = Find(id);
  if (!press) return;
  const Touch touch{id, at.x, at.y, press->at.x, press->at.y};
  press->at = at;

  for (const Ref<Node>& node : Asked(*press)) {
    if (!node->IsShown()) continue;
    if (const Ref<List> list = ListToScroll(*press, node)) return TakeOver(*press, list);
    if (press->scrolled == node) {
      const Vec2 before = press->scrolled->FromDevice({touch.prevX, touch.prevY});
      return press->scrolled->Scroll(press->scrolled->Along(node->FromDevice(at) - before));
    }
    if (Deliver(node, UiEvent::OnMouseMove, touch)) return;
  }
}

Ref<List> Touches::ListToScroll(const Press& press, const Ref<Node>& node) const {
  if (press.scrolled || press.id == input::kRightButton || !Has(press.route, node.Get())) return {};
  for (Ref<Node> holder = node; holder; holder = holder->GetParent()) {
    if (holder->Kind() != NodeKind::List || !holder->IsEnabledFor(UiEvent::OnMouseMove)) continue;
    const Ref<List> list = holder->As<List>();
    const Vec2 way = list->FromDevice(press.at) - list->FromDevice(press.start);
    if (std::abs(list->Along(way)) > kScrollStart && list->MaxScroll() > 0) return list;
  }
  return {};
}

void Touches::TakeOver(Press& press, const Ref<List>& list) {
  const auto isRow = [&](const Ref<Node>& node) {
    return node && node != list && node->IsIn(*list);
  };
  Nodes rows;
  std::copy_if(press.route.begin(), press.route.end(), std::back_inserter(rows), isRow);
  if (!Has(press.route, list.Get())) {
    const auto behind = std::find(press.route.rbegin(), press.route.rend(), rows.back()).base();
    press.route.insert(behind, list);
  }
  std::erase_if(press.route, isRow);
  press.owner = list;
  press.scrolled = list;

  Touch touch{press.id, press.at.x, press.at.y, press.at.x, press.at.y};
  touch.cancelled = true;
  for (const Ref<Node>& row : rows) {
    if (row->IsInTree()) row->Receive(UiEvent::OnLButtonUp, touch);
  }
  list->Scroll(list->Along(list->FromDevice(press.at) - list->FromDevice(press.start)));
}

void Touches::Up(int id, Vec2 at) {
  Press* found = Find(id);
  if (!found) return;
  Press press = std::move(*found);
  m_Presses.erase(m_Presses.begin() + (found - m_Presses.data()));

  Touch touch{id, at.x, at.y, press.at.x, press.at.y};
  press.at = at;
  if (press.owner && !press.isMistaken) {
    touch.cancelled = IsMistaken(*press.owner, at);  // an answer has come while it was down
    if (!touch.cancelled) m_LastTap = Tap{at, press.owner, WordsOn(*press.owner)};
  }
  for (const Ref<Node>& node : Asked(press)) {
    const bool isOnRoute = Has(press.route, node.Get());
    if (!node->IsInTree() || (touch.cancelled && !isOnRoute)) continue;
    // Who met the press hears of its end, whether it is enabled for that or not.
    const UiEvent up = EventsOf(id).up;
    const bool swallowed = isOnRoute ? node->Receive(up, touch) : Deliver(node, up, touch);
    if (swallowed || press.scrolled == node) touch.cancelled = true;
  }
  for (const Ref<Node>& node : press.route) {
    if (!node->IsInTree()) node->ForgetTouch();
  }
}

bool Touches::IsShaded(const Ref<Node>& node, Vec2 at) const {
  constexpr Size kLeast{640, 360};
  Nodes met;
  Meet(at, {UiEvent::OnLButtonDown}, {node}, met);
  return std::any_of(met.begin(), std::ranges::find(met, node), [&](const Ref<Node>& over) {
    const Size size = over->GetSize();
    return over->As<Button>() && !over->IsIn(*node) && size.w >= kLeast.w && size.h >= kLeast.h;
  });
}

void Touches::TakeUp(const Ref<Node>& node) {
  for (Press& press : m_Presses) {
    const bool isFree = press.owner == node || !press.owner->IsInTree();
    const auto [id, start, at] = std::tuple(press.id, press.start, press.at);
    if (!isFree || !node->IsShown() || !node->Box().Contains(node->FromDevice(start))) continue;
    if (!Deliver(node, EventsOf(id).down, {id, start.x, start.y, start.x, start.y})) continue;
    press.route = {node};
    press.owner = node;
    Deliver(node, UiEvent::OnMouseMove, {id, at.x, at.y, start.x, start.y});
  }
}

void Touches::Wheel(Vec2 at, double notches) {
  Touch touch{0, at.x, at.y, at.x, at.y};
  touch.notches = notches;
  Meet(at, {UiEvent::OnMouseWheel}, {}, m_Met);
  for (const Ref<Node>& node : m_Met) {
    if (node->IsShown() && Deliver(node, UiEvent::OnMouseWheel, touch)) return;
  }
}
