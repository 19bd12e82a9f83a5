#pragma once

#include "host/gui/node.h"

// Lays its children out one behind the other, or so many beside each other, and is as large as they
// are together.
class RowStack : public Node {
 public:
  using Node::Node;
  static RowStack& Null() { return FreshNull<RowStack>(); }

  void SetDirection(int direction);  // 0 = downward, 1 = to the right
  int GetDirection() const { return m_Direction; }
  void SetLanes(int lanes);

 protected:
  void OnChildrenChanged() override;

 private:
  int m_Direction = 0, m_Lanes = 1;
};

// Rows one after the other, seen through the list's rectangle. A finger that moves along the list
// scrolls it, wherever on a row it came down.
class List : public Node {
 public:
  explicit List(Gui* gui);
  static List& Null() { return FreshNull<List>(); }

  // The row's anchor becomes (0, 0): its children count from its top-left corner. It raises
  // OnShown in the first frame in which some of it lies in the window.
  void AddItem(const Ref<Node>& row);
  void RemoveItem(const Ref<Node>& row) { m_Container->RemoveChild(row); }
  void RemoveAllItems();  // and back to the start
  std::vector<Ref<Node>> Items() const { return m_Container->Children(); }

  // Holds the rows; its position is minus the scroll, (0, 0) at the start.
  Ref<Node> Container() const { return m_Container; }
  double MaxScroll() const;
  void SetDirection(int direction) { m_Container->SetDirection(direction); }
  int GetDirection() const { return m_Container->GetDirection(); }
  void SetLanes(int lanes) { m_Container->SetLanes(lanes); }  // of rows that are equally large

  void SlideOut();  // the rows leave towards the start
  bool IsAnimating() const { return m_Container->HasActions(); }

  // For the touches: how far a way in the own space goes along the list.
  double Along(Vec2 way) const { return GetDirection() == 1 ? way.x : way.y; }
  void Scroll(double way);  // moves the rows, as far as there are any
  // For the frame. False once every row has been shown.
  bool ShowRows();

  const Node* Window() const override { return this; }
  bool Receive(UiEvent event, const Touch& touch) override;

 protected:
  void OnResized() override;

 private:
  double Length(const Node& node) const { return Along({node.GetSize().w, node.GetSize().h}); }

  Ref<Node> m_Corner;  // top left, so that positions inside do not hang on the list's anchor
  Ref<RowStack> m_Container;
  std::vector<Ref<Node>> m_Unseen;  // rows, in order
};
