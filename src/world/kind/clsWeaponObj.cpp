/*
 * Holds the model of a weapon: taken from the shape pool or created on its own, dressed with the
 * materials of its shape row, and given back on destruction.
 */
#include "world/kind/clsWeaponObj.h"

#include "base/client.h"
#include "world/model/boxMgr.h"
#include "world/model/shapeModel.h"
#include "world/model/shapeRow.h"

void clsWeaponObj::OnCreate(const Value& Oci) {
  clsCoreObj::OnCreate(Oci);
  // Both flags must be read before RefreshModelShow, which chooses by them how to get the model.
  m_NoPool = static_cast<bool>(Oci["NoPool"_n]);
  m_bNotAsync = static_cast<bool>(Oci["bNotAsync"_n]);
  if (GetShapeId() != 0) RefreshModelShow(GetShapeId(), static_cast<bool>(Oci["IsMacro"_n]));
}

void clsWeaponObj::OnDestroy() {
  GiveBackModel(std::exchange(m_Model, nullptr));
  clsCoreObj::OnDestroy();
}

void clsWeaponObj::RefreshModelShow(int ShapeId, bool IsMacro) {
  const ShapeRow& shape = ShapeRow::kTable.At(ShapeId);
  // The model is made on the first call only; later ones just set materials and the macro.
  if (!m_Model) {
    SetShapeId(ShapeId);
    m_Model =
        m_NoPool ? host().models.CreateModel(shape.ModelPath) : TakeShapeModel(shape, m_bNotAsync);
    if (!shape.ConfigPathName.Empty()) {
      // The boxes need a loaded model, so their file waits for it.
      WhenLoaded(m_Model, [model = GetEntity(), file = shape.ConfigPathName] {
        BoxMgrInst().LoadBox(model, file, BoxMode::Full);
      });
    }
  }
  for (const auto& [element, material] : shape.PieceInfo) {
    m_Model->Element(element)->material = material;
  }
  if (!IsMacro) m_Model->SetMacro("M_FEATURE1"_n, true);
}
