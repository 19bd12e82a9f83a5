/*
 * Makes the widgets, holds the root of their tree and links it to input, time and drawing.
 * Dispatch hands pointer events to Touches, keys to the focused Edit or else the root, and typed
 * text to the Edit alone. Update moves touches and actions on, then the flashes and lists that
 * asked for it through Watch. Draw gathers the tree into a DrawList.
 */
#include "host/gui/gui.h"

#include <algorithm>

#include <nlohmann/json.hpp>

#include "host/app.h"
#include "host/gui/actionRuns.h"
#include "host/gui/buttons.h"
#include "host/gui/drawList.h"
#include "host/gui/label.h"
#include "host/gui/list.h"
#include "host/gui/sprites.h"
#include "host/gui/touches.h"
#include "host/standInTable.h"

Gui::Gui(App& app, const Files& files, Sweep& sweep)
    : pictures(app, files),
      m_App(app),
      m_Files(files),
      m_Sweep(sweep),
      m_Actions(std::make_unique<ActionRuns>(*this)),
      m_Touches(std::make_unique<Touches>(*this)) {
  m_Flashes.reserve(256);  // or a fight would grow it
}

// Defined here because the unique_ptr members can only delete ActionRuns and Touches where both
// types are complete.
Gui::~Gui() = default;

template <class T, class... Kind>
Hold<T> Gui::Create(Kind... kind) {
  return Hold<T>(new T(this, kind...));
}

// The texture is set before the size is asked for, since the natural size depends on the picture.
template <class T, class... Kind>
Hold<T> Gui::CreatePicture(Name path, bool nineSlice, Kind... kind) {
  Hold<T> sprite = Create<T>(kind...);
  sprite->SetTexture(path);
  sprite->SetNineSlice(nineSlice);
  const Size size = sprite->NaturalSize();
  sprite->SetSize(size.w, size.h);
  return sprite;
}

template <class T>
Hold<T> Gui::CreateText(int font, double fontSize) {
  Hold<T> label = Create<T>();
  label->SetFont(font);
  label->SetFontSize(fontSize);
  return label;
}

Hold<Node> Gui::CreatePanel() { return Create<Node>(); }
Hold<List> Gui::CreateList() { return Create<List>(); }
Hold<ClipNode> Gui::CreateClipNode() { return Create<ClipNode>(); }
Hold<DrawNode> Gui::CreateDrawNode() { return Create<DrawNode>(); }

Hold<Sprite> Gui::CreateSprite(Name picture, bool nineSlice) {
  return CreatePicture<Sprite>(picture, nineSlice,
                               nineSlice ? NodeKind::NineSlice : NodeKind::Sprite);
}

Hold<ProgressBar> Gui::CreateProgressBar(Name picture, bool nineSlice) {
  return CreatePicture<ProgressBar>(picture, nineSlice);
}

// The size comes from the normal picture alone; the pressed one is just remembered.
Hold<Button> Gui::CreateButton(Name normal, Name pressed, bool nineSlice) {
  auto button = CreatePicture<Button>(normal, nineSlice);
  button->SetPictures(normal, pressed);
  return button;
}

Hold<CheckButton> Gui::CreateCheckButton(Name normal, Name checked, bool nineSlice) {
  auto button = CreatePicture<CheckButton>(normal, nineSlice);
  button->SetPictures(normal, checked);
  return button;
}

Hold<ComboBox> Gui::CreateComboBox(Name normal, Name pressed, const std::string& listPicture) {
  auto box = CreatePicture<ComboBox>(normal, true);
  box->SetPictures(normal, pressed);
  box->SetListPicture(listPicture);
  return box;
}

Hold<Label> Gui::CreateLabel(int font, double fontSize) {
  return CreateText<Label>(font, fontSize);
}
Hold<Edit> Gui::CreateEdit(int font, double fontSize) { return CreateText<Edit>(font, fontSize); }

Hold<Flash> Gui::CreateFlash(Name file) {
  auto flash = Create<Flash>();
  flash->SetFile(file);
  return flash;
}

void Gui::SetRoot(const Ref<Node>& root) {
  if (m_Root) {
    // Cleared before SuspectLost, so that the node no longer counts as root when it is looked at.
    m_Root->m_IsRoot = false;
    m_Root->SuspectLost();
  }
  m_Root = root;
  if (!root) return;
  // A root hangs on no other node, because its parent space is the device.
  root->RemoveFromParent();
  root->m_IsRoot = true;
}

bool Gui::IsShaded(const Ref<Node>& node, Vec2 at) const { return m_Touches->IsShaded(node, at); }

void Gui::TakeUp(const Ref<Node>& node) { m_Touches->TakeUp(node); }

void Gui::Draw(DrawList& list) const {
  list.Clear();
  if (!m_Root) return;
  list.Add(*m_Root, Affine());
  // The second drawing starts from the parent's transform but with Add's default alpha and clip.
  // The node therefore shows in full even if its parents are faded or cut it off; its own alpha
  // still counts.
  if (m_FocusNode->IsShown() && m_FocusNode != m_Root) {
    list.Add(*m_FocusNode, m_FocusNode->GetParent()->ToDevice());
  }
}

void Gui::Dispatch(const Event& event) {
  if (const auto* down = std::get_if<input::TouchDown>(&event)) {
    m_Touches->Down(down->id, {down->x, down->y});
  } else if (const auto* move = std::get_if<input::TouchMove>(&event)) {
    m_Touches->Move(move->id, {move->x, move->y});
  } else if (const auto* up = std::get_if<input::TouchUp>(&event)) {
    m_Touches->Up(up->id, {up->x, up->y});
  } else if (const auto* right = std::get_if<input::RightButton>(&event)) {
    const Vec2 at{right->x, right->y};
    // The right button takes the same way as a finger, under an id of its own.
    right->down ? m_Touches->Down(input::kRightButton, at) : m_Touches->Up(input::kRightButton, at);
  } else if (const auto* wheel = std::get_if<input::Wheel>(&event)) {
    m_Touches->Wheel({wheel->x, wheel->y}, wheel->notches);
  } else if (const auto* pressed = std::get_if<input::KeyInput>(&event)) {
    const UiEvent kind = pressed->down ? UiEvent::OnKeyDown : UiEvent::OnKeyUp;
    // An Edit that has the focus but is not shown gets no keys; they go to the root instead.
    const Ref<Node> target = m_KeyFocus->IsShown() ? Ref<Node>(m_KeyFocus) : m_Root;
    Touch touch;
    touch.key = pressed->code;
    if (target->IsEnabledFor(kind)) target->Receive(kind, touch);
  } else if (const auto* text = std::get_if<input::TextInput>(&event)) {
    if (m_KeyFocus->IsShown()) m_KeyFocus->Type(text->text);
  }
}

namespace {

// Advances what was there at the start and forgets what is through.
template <class T, class Advance>
void Walk(std::vector<Ref<T>>& nodes, Advance advance) {
  // `advance` may run handlers that add nodes. Those lie beyond `count` and wait for the next
  // frame. Finished entries are only emptied in the loop and erased after it, so the indices stay
  // right.
  const std::size_t count = nodes.size();
  for (std::size_t i = 0; i < count; ++i) {
    // A copy, since a node added meanwhile can make the vector move its storage.
    const Ref<T> node = nodes[i];
    if (node && !(node->IsKept() && advance(*node))) nodes[i] = nullptr;
  }
  std::erase_if(nodes, [](const Ref<T>& node) { return !node; });
}

// A node listed twice would be advanced twice in a frame.
template <class T>
void AddOnce(std::vector<Ref<T>>& nodes, const Ref<T>& node) {
  if (std::find(nodes.begin(), nodes.end(), node) == nodes.end()) nodes.push_back(node);
}

}  // namespace

// The order matters: lists come last, so ShowRows sees the positions that this frame's touches and
// actions have left behind.
void Gui::Update(int ms) {
  m_Touches->Update(ms);
  m_Actions->Update(ms);
  Walk(m_Flashes, [ms](Flash& flash) { return flash.Advance(ms); });
  Walk(m_Lists, [](List& list) { return list.ShowRows(); });
}

// The table is read at the first call and then kept. A file or clip that is not in it, or whose
// length is no number, counts as 1000 ms.
double Gui::FlashLength(Name file, Name clip) {
  if (!m_FlashTable) m_FlashTable = ReadStandInTable(m_App, m_Files, "flash.json");
  constexpr double kUnlisted = 1000;
  const auto clips = m_FlashTable->find(file.Text());
  if (clips == m_FlashTable->end() || !clips->is_object()) return kUnlisted;
  const auto length = clips->find(clip.Text());
  return length != clips->end() && length->is_number() ? length->get<double>() : kUnlisted;
}

void Gui::Watch(const Ref<Flash>& playing) { AddOnce(m_Flashes, playing); }
void Gui::Watch(const Ref<List>& withRowsToShow) { AddOnce(m_Lists, withRowsToShow); }

void Gui::SetKeyFocus(const Ref<Edit>& edit) {
  if (edit == m_KeyFocus) return;
  // The focus changes hands before the old Edit hears of it, so its OnFocusLost handler sees the
  // new state and may set the focus again.
  const Ref<Edit> before = std::exchange(m_KeyFocus, edit);
  if (before) before->Receive(UiEvent::OnFocusLost, {});
}
