#pragma once

#include <array>
#include <cstdint>

#include "core/pool.h"
#include "host/scene/model.h"

class clsSceneObj;

enum class MaterialLook : std::uint8_t { NoHitAct, OnHurt, NoHurt };

// How super armour, a hit and immunity show on an object and its weapons.
class MaterialLooks {
 public:
  explicit MaterialLooks(clsSceneObj& owner) : m_Owner(owner) {}

  // A forced look is switched off only by a forced call, a plain one only by a plain call.
  void ChModelMetrialEff(bool Enable, MaterialLook Key, bool Force = false);
  bool IsOn(MaterialLook Key) const { return m_Ways[static_cast<int>(Key)] != Way::Off; }

  void SetGhost(bool on);  // shines through walls
  void Reapply();          // to a new body
  void Clear();            // before its models go back to the pool

 private:
  enum class Way : std::uint8_t { Off, Plain, Forced };
  struct OrgBlend {
    Ref<Tracked> holder;  // of the look: a model or an element
    Look* look;
    Name blend;
  };

  void Show(MaterialLook Key, bool on);
  void BlendAdditively();
  void RestoreBlends();

  clsSceneObj& m_Owner;
  std::array<Way, 3> m_Ways{};
  PoolVector<OrgBlend> m_OrgBlends;  // from before NoHurt
};
