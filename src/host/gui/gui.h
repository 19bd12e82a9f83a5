#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include <nlohmann/json_fwd.hpp>

#include "core/name.h"
#include "host/gui/fonts.h"
#include "host/gui/node.h"
#include "host/gui/pictures.h"
#include "host/input.h"

class ActionRuns;
class Button;
class CheckButton;
class ClipNode;
class ComboBox;
class DrawNode;
class Edit;
class Flash;
class Label;
class List;
class ProgressBar;
class Sprite;
class Touches;
struct DrawList;

// The widget tree. Its root's parent space is the device: whoever sets a root fits it to the
// screen by position and scale.
class Gui {
 public:
  Gui(App& app, const Files& files, Sweep& sweep);
  ~Gui();

  Hold<Node> CreatePanel();
  // Pictures have their natural size.
  Hold<Sprite> CreateSprite(Name picture, bool nineSlice = false);
  Hold<ProgressBar> CreateProgressBar(Name picture, bool nineSlice = false);
  Hold<Button> CreateButton(Name normal, Name pressed, bool nineSlice = false);
  Hold<CheckButton> CreateCheckButton(Name normal, Name checked, bool nineSlice = false);
  Hold<ComboBox> CreateComboBox(Name normal, Name pressed, const std::string& listPicture);
  Hold<Label> CreateLabel(int font = 0, double fontSize = 14);
  Hold<Edit> CreateEdit(int font = 0, double fontSize = 14);
  Hold<List> CreateList();
  Hold<ClipNode> CreateClipNode();
  Hold<DrawNode> CreateDrawNode();
  Hold<Flash> CreateFlash(Name file);

  void SetRoot(const Ref<Node>& root);  // or none
  Ref<Node> GetRoot() const { return m_Root; }
  bool IsShaded(const Ref<Node>& node, Vec2 at) const;  // see Touches
  // A finger that came down here does so anew, and moves on, unless another node holds it.
  void TakeUp(const Ref<Node>& node);
  // Drawn once more above everything; touches do not change.
  void SetFocusNode(const Ref<Node>& node) { m_FocusNode = node; }

  Fonts fonts;
  Pictures pictures;

  // What is to be drawn now. Nodes in it are valid until the next frame.
  void Draw(DrawList& list) const;

  // For the frame.
  void Dispatch(const Event& event);
  void Update(int ms);

  // For the nodes.
  App& GetApp() { return m_App; }
  Sweep& GetSweep() { return m_Sweep; }
  ActionRuns& Actions() { return *m_Actions; }
  double FlashLength(Name file, Name clip);  // ms
  void Watch(const Ref<Flash>& playing);
  void Watch(const Ref<List>& withRowsToShow);
  void SetKeyFocus(const Ref<Edit>& edit);  // or none
  Ref<Edit> GetKeyFocus() const { return m_KeyFocus; }

 private:
  template <class T, class... Kind>
  Hold<T> Create(Kind... kind);
  template <class T, class... Kind>
  Hold<T> CreatePicture(Name path, bool nineSlice, Kind... kind);
  template <class T>
  Hold<T> CreateText(int font, double fontSize);

  App& m_App;
  const Files& m_Files;
  Sweep& m_Sweep;
  std::unique_ptr<ActionRuns> m_Actions;
  std::unique_ptr<Touches> m_Touches;
  std::shared_ptr<const nlohmann::json> m_FlashTable;
  std::vector<Ref<Flash>> m_Flashes;
  std::vector<Ref<List>> m_Lists;
  Ref<Node> m_Root;
  Ref<Node> m_FocusNode;
  Ref<Edit> m_KeyFocus;
};
