#pragma once

#include <optional>
#include <vector>

#include "core/closure.h"
#include "host/scene/model.h"
#include "world/model/attachList.h"

struct ShapeRow;

// The ghost of a shape with what it wears. It is no model of the pool: it has only the animations
// that it was asked for, and leaves the world and is freed with this object.
class ShadowModel {
 public:
  struct Outfit {
    const ShapeRow* shape = nullptr;
    AttachList Attach;
    Name WeaponType;  // weapons of other types stay off; empty = all are worn

    friend bool operator==(const Outfit&, const Outfit&) = default;
  };

  explicit ShadowModel(Outfit outfit, bool IsFullMode = false);
  ShadowModel(const ShadowModel&) = delete;
  ~ShadowModel();

  const Outfit& GetOutfit() const { return m_Outfit; }
  Model* operator->() const { return m_Node.Get(); }
  bool IsLoaded() const { return m_IsLoaded; }

  // Puts it into the world, at once or when it has loaded, and then calls `ready`.
  void Show(Name action, bool IsLoop, double ms, Closure<void()> ready = {});
  void Hide() { m_Node->Detach(); }

  void SetBlend(Name blend);
  void ChangeShadowAlpha(const Vec3& colour, double Alpha);
  void ChangeShadowFeature(const std::optional<Vec3>& XColor);  // none = off

 private:
  void ShowPieces(const ShapeRow& piece);
  void Dress();
  void ReloadAttachObj(const ShapeRow& weapon);
  void OnLoaded();

  const Outfit m_Outfit;
  const bool m_IsFullMode;
  const Hold<Model> m_Node;
  std::vector<Ref<Model>> m_Parts;  // the body, then what hangs on it
  std::vector<Name> m_Actions;      // that it has been given
  Closure<void()> m_Waiting;
  bool m_IsLoaded = false;
};
