#pragma once

#include <memory>

#include "host/gui/label.h"
#include "host/gui/sprites.h"
#include "screen/widget/compBaseUI.h"
#include "world/overhead/widgets.h"

// What the parts of the HUD build their widgets with.

// A layout below setting/panel/combat/, in a parent.
std::unique_ptr<clsCompBaseUI> NewHudPanel(const std::string& layout, const Ref<Node>& parent);

using overhead::AddPanel, overhead::AddSprite;
Ref<Sprite> AddIcon(const Ref<Node>& holder, Name picture);  // as large as that; none for no name
std::string PicturePath(Name picture);                       // empty if the resource table lacks it

// A flash in its parent, which plays again and again or once.
Ref<Flash> AddLoopingFlash(const Ref<Node>& parent, int EffectId, Vec2 at = {});
Ref<Flash> AddPassingFlash(const Ref<Node>& parent, int EffectId, Vec2 at = {});
void RemoveFlash(Ref<Flash>& flash);

// A label that shows a whole number, and builds a text only when that changes.
class NumberLabel {
 public:
  using Format = std::string (*)(int number);

  NumberLabel() = default;
  explicit NumberLabel(const Ref<Label>& label, Format format = Plain)
      : m_Label(label), m_Format(format) {}

  void Show(int number);
  Label* operator->() const { return &*m_Label; }

 private:
  static std::string Plain(int number) { return std::to_string(number); }

  Ref<Label> m_Label;
  Format m_Format = Plain;
  std::optional<int> m_Shown;
};
