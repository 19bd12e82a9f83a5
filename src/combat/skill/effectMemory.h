#pragma once

#include <map>
#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "core/handle.h"
#include "core/value.h"
#include "screen/scene/sceneObj.h"

class HealChain;
class Model;

// What effect functions keep on their caster for as long as it lives.
struct EffectMemory {
  std::optional<std::int64_t> m_JiBanCooldown;            // ms: when it last called for a partner
  std::optional<std::vector<ObjUid>> m_CurLockTargetUid;  // none until it is first cleared
  std::weak_ptr<HealChain> m_ChainHealParam;              // its timer owns it

  // By skill.
  std::map<int, int> m_CallMonsterCounts;  // calls
  std::map<int, int> m_CallMonsterNum;     // monsters that have counted against a cap
  std::optional<int> m_AbsorbKnifeNum;

  struct TempModel {
    Ref<Model> model;
    int id;  // its shape
  };
  std::unordered_map<Value, std::vector<TempModel>> m_TempAttachModel;  // by the name of the set
};
