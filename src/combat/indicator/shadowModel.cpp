/*
 * Builds a ghost of a shape, dresses it with pieces and attached models, and plays actions on it.
 * Loading may be over within the constructor or end later: OnLoaded then loads the box, dresses
 * the node and runs the Show that was kept waiting, if there is one. The body and what hangs on it
 * are gathered in m_Parts, over which the blend, colour and feature calls run. Before loading is
 * over m_Parts holds just the body, so callers make those calls in the `ready` of Show.
 */
#include "combat/indicator/shadowModel.h"

#include <algorithm>

#include "base/client.h"
#include "world/model/boxMgr.h"
#include "world/model/shapeRow.h"

namespace {

Hold<Model> NewGhostModel(const ShapeRow& shape) {
  const Hold<Model> model = host().models.CreateModel(shape.ModelPath, {}, false);
  Assert(model.Get(), "a shape without a model");
  model->hints.ignoresCameraClipping = true;
  for (const auto& [element, material] : shape.PieceInfo) {
    model->Element(element)->material = material;
  }
  return model;
}

}  // namespace

ShadowModel::ShadowModel(Outfit outfit, bool IsFullMode)
    : m_Outfit(std::move(outfit)),
      m_IsFullMode(IsFullMode),
      m_Node(NewGhostModel(*m_Outfit.shape)),
      m_Parts{m_Node} {
  if (!m_Node->IsLoading()) {
    OnLoaded();
  } else {
    m_Node->SetLoadFinish([this] { OnLoaded(); });
  }
}

ShadowModel::~ShadowModel() {
  // The callback holds `this`, so it is taken away first: the load may still be running when the
  // ghost goes.
  m_Node->SetLoadFinish(nullptr);
  m_Node->Detach();
}

void ShadowModel::OnLoaded() {
  const Name file = m_Outfit.shape->ConfigPathName;
  if (!file.Empty()) {
    BoxMgrInst().LoadBox(m_Node, file, m_IsFullMode ? BoxMode::Full : BoxMode::SocketsOnly);
  }
  // Comes after LoadBox, since ReloadAttachObj skips a weapon whose socket is no child of the
  // node.
  Dress();
  m_IsLoaded = true;
  // m_IsLoaded is set before this, or the waiting Show would put itself off again.
  if (m_Waiting) std::exchange(m_Waiting, {})();
}

// A costume takes the place of the shape's own pieces, as it does on a fighter.
void ShadowModel::Dress() {
  for (const AttachList* const list : {&m_Outfit.shape->SelfNodeList, &m_Outfit.Attach}) {
    bool hasPiece = false;
    for (const AttachEntry& entry : *list) {
      const ShapeRow& worn = ShapeRow::kTable.At(entry.value);
      if (worn.shapeType == ShapeType::Piece) {
        // The first piece of a list hides the whole body and later ones add to it. So pieces in
        // Attach replace those of the shape's own list, while an Attach without pieces leaves them
        // on.
        if (!std::exchange(hasPiece, true)) m_Node->HideAllElements();
        ShowPieces(worn);
      } else if (worn.shapeType == ShapeType::NodeModel && list == &m_Outfit.Attach) {
        ReloadAttachObj(worn);
      }
    }
  }
}

void ShadowModel::ShowPieces(const ShapeRow& piece) {
  for (const auto& [name, material] : piece.PieceInfo) {
    m_Node->Element(name)->visible = true;
    m_Node->Element(name)->material = material;
  }
}

void ShadowModel::ReloadAttachObj(const ShapeRow& weapon) {
  const Name wanted = m_Outfit.WeaponType;
  if (!weapon.WeaponType.Empty() && !wanted.Empty() && weapon.WeaponType != wanted) return;
  const Name socket = weapon.DefaultAttach->Attach;
  if (!m_Node->Child(socket)) return;
  const Hold<Model> child = NewGhostModel(weapon);
  m_Node->Attach(child, socket);
  if (!weapon.Animation.empty()) child->Play(weapon.Animation.back(), true);
  m_Parts.push_back(child);
}

void ShadowModel::Show(Name action, bool IsLoop, double ms, Closure<void()> ready) {
  if (!m_IsLoaded) {
    // There is room for one waiting call: a later Show replaces an earlier one, whose `ready` is
    // then not called.
    m_Waiting = [=, this] { Show(action, IsLoop, ms, ready); };
    return;
  }
  const Name file = m_Outfit.shape->ConfigPathName;
  // Outside full mode an action's animation is loaded at its first use and noted, so that a repeat
  // does not load it again.
  if (!m_IsFullMode && !file.Empty() && !std::ranges::count(m_Actions, action)) {
    BoxMgrInst().LoadSingleAnimation(m_Node, file, action, false);
    m_Actions.push_back(action);
  }
  host().world.Add(m_Node);
  m_Node->Play(action, IsLoop);
  if (ms > 0) m_Node->Seek(ms);
  if (ready) ready();
}

void ShadowModel::SetBlend(Name blend) {
  for (const Ref<Model>& part : m_Parts) part->SetBlend(blend);
}

void ShadowModel::ChangeShadowAlpha(const Vec3& colour, double Alpha) {
  for (const Ref<Model>& part : m_Parts) {
    part->SetValue("color"_n, {colour.x, colour.y, colour.z, Alpha});
  }
}

void ShadowModel::ChangeShadowFeature(const std::optional<Vec3>& XColor) {
  const auto [r, g, b] = XColor.value_or(Vec3());
  for (const Ref<Model>& part : m_Parts) {
    // The fourth number tells the body (0) from the models that hang on it (1).
    part->SetValue("xcolor"_n, {r, g, b, part == m_Parts.front() ? 0.0 : 1.0});
    part->SetMacro("M_FEATURE4"_n, XColor.has_value());
  }
}
