#pragma once

#include <optional>
#include <string>

#include <nlohmann/json_fwd.hpp>

#include "core/closure.h"
#include "host/scene/walkGrid.h"

// One of those that make up a world in worlds.json, a later one over an earlier one.
struct WorldArea {
  WalkGrid::Cell from, to;
  std::optional<int> block;
  std::optional<double> height;
  int group = 0;       // from 1 on a place may hide it
  std::string stands;  // what the renderer shows there in place of a wall
  int each = 0;        // once in so many cells of its longer side, else once
};

// The cells of a world, of which the table may know nothing. Of its areas all that are wanted.
WalkGrid GridFrom(const nlohmann::json& worlds, const std::string& mapFile,
                  const Closure<bool(const WorldArea&)>& isWanted = {});
