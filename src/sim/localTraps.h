#pragma once

#include <vector>

#include "core/vec.h"
#include "screen/scene/sceneObj.h"

class SimScene;
struct TriggerRow;

// The traps that skills have laid in local play. When an enemy of its owner steps into one, the hit
// phase of the skill that laid it runs on all enemies there, and the trap is spent. It also goes
// with its owner, and when its time is up.
class LocalTraps {
 public:
  struct Trap {
    ObjUid Uid;
    const TriggerRow* row;
    Vec2 place;
    ObjUid Owner;
    int SkillId;
    int frames = 0;  // that it has lain
  };

  void Add(const Trap& trap) { m_Traps.push_back(trap); }
  void Step(SimScene& scene);
  void Clear() { m_Traps.clear(); }

 private:
  std::vector<Trap> m_Traps;
};
