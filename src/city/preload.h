#pragma once

#include <optional>
#include <vector>

#include "screen/scene/coreScene.h"

// What a town loads of a scene's list: monsters, shapes, effects and residents, each once. The
// flashes of a fight are not needed there.
std::vector<PreLoadResEntry> PreLoadOfTown(const std::optional<std::vector<PreLoadResEntry>>& all);
