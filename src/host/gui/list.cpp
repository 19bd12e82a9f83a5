/*
 * Stacks rows in lanes, scrolls them, and sends a row OnShown when it first comes into view.
 * RowStack places its children and takes on the size they fill; List scrolls by moving that stack
 * to negative positions. New rows wait in m_Unseen, and Gui::Update calls ShowRows as long as some
 * are left.
 */
#include "host/gui/list.h"

#include <algorithm>

#include "host/gui/gui.h"

namespace {

constexpr double kWheelStep = 60;
constexpr double kSlideSeconds = 0.3;

}  // namespace

void RowStack::SetDirection(int direction) {
  m_Direction = direction;
  OnChildrenChanged();
}

void RowStack::SetLanes(int lanes) {
  m_Lanes = std::max(lanes, 1);
  OnChildrenChanged();
}

void RowStack::OnChildrenChanged() {
  // From a place or a size to how far it goes along and across, and back.
  const auto turned = [this](double a, double b) {
    return m_Direction == 1 ? Vec2{a, b} : Vec2{b, a};
  };
  double begin = 0, end = 0, across = 0, breadth = 0;
  int lane = 0;
  for (Node* row : ChildNodes()) {
    // The line is full, so the next begins where its longest row ends. Downwards in two lanes,
    // rows 100 wide and 40 high land at (0, 0), (100, 0) and (0, 40), and the stack becomes 200 by
    // 80.
    if (lane == m_Lanes) {
      begin = end;
      across = lane = 0;
    }
    const auto [length, width] = turned(row->GetSize().w, row->GetSize().h);
    const Vec2 at = turned(begin, across);
    row->SetPosition(at.x, at.y);
    end = std::max(end, begin + length);
    breadth = std::max(breadth, across += width);
    ++lane;
  }
  const Vec2 size = turned(end, breadth);
  SetSize(size.x, size.y);
}

List::List(Gui* gui) : Node(gui, NodeKind::List) {
  if (!gui) return;
  // Sits at the corner of the list's box, so the stack can count from 0 whatever the list's anchor
  // is.
  const Hold<Node> corner(new Node(gui));
  const Hold<RowStack> rows(new RowStack(gui));
  rows->SetAnchorPoint(0, 0);
  corner->AddChild(rows);
  AddChild(corner);
  m_Corner = corner;
  m_Container = rows;
  Enable(
      {UiEvent::OnLButtonDown, UiEvent::OnLButtonUp, UiEvent::OnMouseMove, UiEvent::OnMouseWheel});
}

void List::OnResized() {
  const Rect box = Box();
  m_Corner->SetPosition(box.x, box.y);
}

void List::AddItem(const Ref<Node>& row) {
  if (!m_Container || !row) return;
  row->SetAnchorPoint(0, 0);
  m_Container->AddChild(row);
  m_Unseen.push_back(row);
  m_Gui->Watch(this);
}

void List::RemoveAllItems() {
  // A slide still running would carry the emptied stack away from 0 again.
  m_Container->StopActions();
  m_Container->RemoveAllChild();
  m_Container->SetPosition(0, 0);
  m_Unseen.clear();
}

double List::MaxScroll() const { return std::max(0.0, Length(*m_Container) - Length(*this)); }

void List::Scroll(double way) {
  const Vec2 at = m_Container->GetPosition();
  // With 500 of rows in a list of 300 the stack moves between -200 and 0: from -180, a way of -60
  // stops at -200.
  const double to = std::clamp(Along(at) + way, -MaxScroll(), 0.0);
  GetDirection() == 1 ? m_Container->SetPosition(to, at.y) : m_Container->SetPosition(at.x, to);
}

void List::SlideOut() {
  const Size size = m_Container->GetSize();
  const bool isLevel = GetDirection() == 1;
  // Goes by the whole size of the stack, further than Scroll allows, so the last row leaves too.
  m_Container->RunAction(
      action::MoveTo(kSlideSeconds, isLevel ? -size.w : 0, isLevel ? 0 : -size.h));
}

bool List::ShowRows() {
  const double begin = -Along(m_Container->GetPosition());
  const double end = begin + Length(*this);
  // Rows added by a handler wait for the next frame.
  std::size_t left = m_Unseen.size();
  for (std::size_t i = 0; left > 0 && i < m_Unseen.size(); --left) {
    const Ref<Node> row = m_Unseen[i];
    const bool isRow = row && row->GetParent() == m_Container;
    const double at = Along(row->GetPosition());
    if (isRow && at >= end) break;  // and so do the rest
    // Rows already scrolled past stay unseen. The least length of 1 lets an empty row right at
    // `begin` count as in view.
    if (isRow && at + std::max(1.0, Length(*row)) <= begin) {
      ++i;
      continue;
    }
    // Taken out before its handler runs, which may add or remove rows itself. The next row moves
    // into place i, so i stays.
    m_Unseen.erase(m_Unseen.begin() + static_cast<std::ptrdiff_t>(i));
    if (isRow) row->Receive(UiEvent::OnShown, {});
  }
  // False takes the list off the Gui's watch until AddItem puts it back.
  return !m_Unseen.empty();
}

bool List::Receive(UiEvent event, const Touch& touch) {
  if (RunHandler(event, touch)) return true;
  if (event != UiEvent::OnMouseWheel || MaxScroll() == 0) return false;
  Scroll(touch.notches * kWheelStep);
  return true;
}
