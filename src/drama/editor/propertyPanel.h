#pragma once

#include <string>
#include <vector>

#include "screen/widget/comp2D.h"

class List;

// A line of a property grid: its title, the value that it shows, and who hears of an edit.
struct Property {
  enum class Kind {
    Combo,   // one text of `items`
    Check,   // true or false
    Button,  // has no value
    Edit,    // a list of texts, one for each box
    List,    // toggle buttons for `items`, in the rest of the grid; a list that says which are down
  };
  using Edited = Closure<void(const Value&)>;

  Kind kind;
  std::string Title;
  Value value;
  // Gets the new value; of a list the position of what was clicked.
  Edited Callback;
  std::vector<std::string> items = {};
  std::string Note = {};  // of an edit with one box: what its value stands for
};

// A framed panel that shows and edits values, one a line. It can be dragged.
class clsCompPropertyPanel : public clsComp2D {
  GAME_CLASS(clsCompPropertyPanel, clsComp2D)

 public:
  void OnCreate(const std::string& TotalTitle, double w, double h);
  void OnDestroy() override;

  // These lines and no others. A line that is of the same kind as the one before it in its place
  // keeps its widgets, so that an edit may refresh the grid while the next click has begun.
  void ShowProperty(const std::vector<Property>& properties);

 private:
  struct Row {
    Property property;
    Ref<Node> panel;
    Ref<Label> title;
    Closure<void(const Property&)> show;
  };

  Row NewRow(std::size_t i, const Property& property);
  // Each puts the value's widgets into the line and gives what shows a value in them.
  using Show = Closure<void(const Property&)>;
  Show AddCombo(std::size_t i, Node& panel);
  Show AddCheck(std::size_t i, Node& panel);
  Show AddEdits(std::size_t i, Node& panel, std::size_t boxes);
  Show AddList(std::size_t i, Node& panel);
  void Tell(std::size_t i, const Value& value);

  double m_Width = 0;
  Ref<List> m_GuiList;
  std::vector<Row> m_Rows;
};
