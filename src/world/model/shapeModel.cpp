/*
 * Takes models for shapes from the pool and gives them back stripped of what was hung on them and
 * bound to them, and runs calls once a model is loaded.
 */
#include "world/model/shapeModel.h"

#include "screen/render/poolMgr.h"
#include "world/model/shapeRow.h"

Hold<Model> TakeShapeModel(const ShapeRow& shape, bool bNotAsync, std::vector<Name> clips) {
  const Hold<Model> model = poolMgr().GetExtCharacter(
      shape.ModelPath, shape.ShapeId,
      {.clips = std::move(clips), .bNotAsync = bNotAsync, .DefaultScale = shape.DefaultScale});
  for (const auto& [element, material] : shape.PieceInfo) {
    model->Element(element)->material = material;
  }
  return model;
}

void GiveBackModel(const Ref<Model>& model) {
  if (!model) return;
  model->Detach();
  model->DetachAll();
  model->ClearEvents();  // the pool does the same, but only to its own
  model->SetLoadFinish(nullptr);
  poolMgr().BackExtCharacter(model);
}

void WhenLoaded(const Ref<Model>& model, Closure<void()> call) {
  // For a loaded model the call runs right here, before WhenLoaded returns.
  if (!model->IsLoading()) return call();
  poolMgr().AddModelLoadFinishCallback(model, std::move(call));
}
