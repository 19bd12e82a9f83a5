#pragma once

#include <array>

#include "host/scene/animNode.h"

// Material settings, only recorded. The window tints with the value "color" and fades with its
// alpha.
class Look {
 public:
  using Numbers = std::array<double, 4>;

  void SetMacro(Name macro, bool on) { m_Macros[macro] = on; }
  bool HasMacro(Name macro) const {
    const bool* const on = m_Macros.Find(macro);
    return on && *on;
  }
  void SetValue(Name name, const Numbers& value) { m_Values[name] = value; }
  Numbers GetValue(Name name) const {
    const Numbers* const value = m_Values.Find(name);
    return value ? *value : Numbers();
  }
  void SetBlend(Name mode) { m_Blend = mode; }
  Name GetBlend() const { return m_Blend; }

 private:
  NameMap<bool> m_Macros;
  NameMap<Numbers> m_Values;
  Name m_Blend;
};

// A named piece of a model's mesh.
class MeshElement : public Tracked, public Look {
 public:
  explicit MeshElement(bool shown) : visible(shown) {}
  explicit MeshElement(std::nullptr_t) : visible(false) {}
  static MeshElement& Null() { return FreshNull<MeshElement>(); }

  bool visible;
  Name material;
};

struct BodyBox {
  Vec3 centre;
  Vec3 half{1, 1, 1};  // (1, 1, 1) = the model file has none
};

// A character, a weapon, a prop. While it loads in the background, position, handlers and looks
// work at once, sockets and clips only after it, and the last Play waits for it.
class Model : public AnimNode, public Look {
 public:
  using AnimNode::AnimNode;
  static Model& Null() { return FreshNull<Model>(); }

  bool IsLoading() const { return m_Loading; }
  // Called once when a load in the background ends.
  void SetLoadFinish(Closure<void()> call);
  Closure<void()> GetLoadFinish() const { return m_LoadFinish; }

  // From 0 at speed scale 1. Ends the running clip without an end event and fires nothing itself.
  void Play(Name clip, bool loop = false) { Start(clip, loop); }

  // An element exists as soon as it is named.
  Ref<MeshElement> Element(Name name);
  const MeshElement* FindElement(Name name) const;  // or none
  // step(name, element) for each one named so far. It may not name new ones.
  template <class Step>
  void ForEachElement(Step step) {
    for (const auto& [name, element] : m_Elements) step(name, *element);
  }
  void HideAllElements() { ShowElements(false); }
  void ShowAllElements() { ShowElements(true); }

  BodyBox GetBox() const { return m_Box; }
  void SetBox(const BodyBox& box) { m_Box = box; }
  BodyBox GetPickBox() const { return m_PickBox; }  // size 0 = cannot be picked
  void SetPickBox(const BodyBox& box) { m_PickBox = box; }

  // Skips effects without a special tag. All other events still come.
  void SpecialEventsOnly(bool on) { m_SpecialOnly = on; }

  // Forgets its user: clip, handlers, looks, and all that hangs on it. Its place, its sockets and
  // what the description of its clips says stay.
  void Reset();

 private:
  friend class Models;

  void LoadInBackground() { m_Loading = true; }
  void FinishLoad();
  void ShowElements(bool on);
  bool PlaysEffect(const EffectStart& start) const override {
    return start.specialTag || !m_SpecialOnly;
  }
  void LetGo() override;

  Closure<void()> m_LoadFinish;
  NameMap<std::unique_ptr<MeshElement>> m_Elements;
  bool m_ElementsShown = true;  // those not named yet
  BodyBox m_Box;
  BodyBox m_PickBox;
  bool m_SpecialOnly = false;
};
