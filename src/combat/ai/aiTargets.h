#pragma once

#include <deque>

#include "combat/ai/aiSkillRows.h"
#include "core/pool.h"
#include "screen/scene/sceneObj.h"

class clsBaseFighter;

// Whom the skills of an AI aim at. Each list is made once a tick, so a target may be gone.
class AiTargets {
 public:
  using List = PoolVector<Ref<clsBaseFighter>>;
  static constexpr ObjUid kKeepTarget = static_cast<ObjUid>(-1);

  explicit AiTargets(AiContext& context) : m_Context(context) {}

  // Without a skill it is the greatest threat.
  const List& GetTargetList(const AiSkillRow* skill);
  clsBaseFighter* GetFirst(const AiSkillRow* skill);  // or none
  void Forget() { m_Known = 0; }

  // While that fighter lives it is the only target; kKeepTarget stays with the first one found.
  ObjUid LockTargetUid = 0;

 private:
  struct Known {
    const AiSkillRow* skill = nullptr;
    List targets;
  };

  void Select(const AiSkillRow* skill, List& list);

  AiContext& m_Context;
  std::deque<Known> m_Lists;  // the first m_Known count; the others only keep their memory
  std::size_t m_Known = 0;
  Ref<clsBaseFighter> m_CurTarget;
};

struct TargetSearch {
  TargetSelect by;
  double radius;  // height counts
  TargetType type;
  int count;
};
// Fills an empty list with the first so many around a fighter.
void SearchTargets(const clsBaseFighter& self, const TargetSearch& search, AiTargets::List& list);
