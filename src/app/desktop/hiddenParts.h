#pragma once

#include <vector>

#include "host/scene/world.h"

struct Host;

namespace desktop {

// What a scene or a stage hides of its world: groups of objects, and chunks of the terrain, of
// which a world has four by four.
class HiddenParts {
 public:
  explicit HiddenParts(Host& host);

  bool IsOf(const World& world) const;  // whether nothing has changed since
  bool HasObjects(WalkGrid::Cell cell) const;  // else the ground is bare there
  bool HasGround(WalkGrid::Cell cell) const;

 private:
  struct Area {
    WalkGrid::Cell from, to;
  };

  const WalkGrid& m_Grid;
  Name m_MapFile;
  unsigned m_Groups, m_Chunks;
  std::vector<Area> m_Areas;
};

}  // namespace desktop
