#pragma once

#include <vector>

#include "core/closure.h"
#include "host/scene/model.h"

struct ShapeRow;

// The model of a shape from the pool, with its materials. With `clips` it has only those.
Hold<Model> TakeShapeModel(const ShapeRow& shape, bool bNotAsync, std::vector<Name> clips = {});
// Takes a model from where it hangs and gives it back to the pool. Harmless for none.
void GiveBackModel(const Ref<Model>& model);
// Now, or after whatever else waits for the model's load.
void WhenLoaded(const Ref<Model>& model, Closure<void()> call);
