#pragma once

#include <map>
#include <string>
#include <vector>

#include "app/desktop/looks.h"
#include "host/scene/world.h"
#include "host/scene/worldAreas.h"

struct Host;

namespace desktop {

// What shows of a world otherwise than its cells tell: things that stand in its areas, and what a
// scene or a stage hides: groups of areas, and chunks of the terrain, of which there are four by
// four.
class WorldParts {
 public:
  struct Thing {
    WalkGrid::Cell from, to;
    const Plant* plant;
    bool isAcross;      // along z
    double wide, high;  // as high as its area, and one of a row as wide as itself
  };

  WorldParts(Host& host, Looks& looks);

  bool IsOf(const World& world) const;  // whether nothing has changed since
  std::span<const Thing> Things() const { return m_Things; }
  bool HasGround(WalkGrid::Cell cell) const;
  // The cells as they are without all that; none where they hold.
  const WalkGrid* Below(WalkGrid::Cell cell) const {
    return m_IsChanged[m_Below.Place(cell)] ? &m_Below : nullptr;
  }

 private:
  void Change(const WorldArea& area);
  void Stand(const WorldArea& area, Looks& looks);

  Name m_MapFile;
  unsigned m_Groups, m_Chunks;
  WalkGrid m_Below;
  std::vector<bool> m_IsChanged;  // by cell
  std::vector<Thing> m_Things;
  std::map<std::string, Plant> m_Plants;
};

}  // namespace desktop
