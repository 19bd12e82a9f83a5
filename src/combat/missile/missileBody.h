#pragma once

#include <optional>
#include <vector>

#include "combat/missile/missileRow.h"
#include "host/scene/effect.h"

// What is seen and heard of a missile. The effect of its body also carries its volume.
class MissileBody {
 public:
  MissileBody(const MissileRow& row, const clsBaseFighter& shooter);

  void PlayMuzzle(const Vec3& at);
  void MoveMuzzle(const Vec3& to) { m_MuzzleEffect->SetPosition(to); }
  bool HasMuzzle() const { return m_MuzzleEffect.Alive(); }
  void PlayStartSound(const Vec3& at) const;

  void Load(Name AttackAttr);
  void OnFrameUpdate();
  void SetPosition(const Vec3& position);
  void SetRotation(const Vec3& rotation);
  void PlayBurst(const Vec3& at, bool isOnTerrain) const;
  void OnDestroy();  // the flash at the muzzle ends by itself

  const Hold<Effect>& GetEffect() const { return m_Effect; }  // may be none
  double ReachFrom(const Vec3& point) const;                  // no volume lies farther from it
  bool IsCentred() const { return m_Radius.has_value(); }     // its volume, on its place

  // ---- For behaviours, before it loads

  double Scale = 1;                                        // of its own volume
  std::optional<std::vector<Id<EffectRow>>> EffectIdList;  // in place of the row's
  bool IsHideEffect = false;

 private:
  Ref<Effect> MakeEffect(const Id<EffectRow>& id) const;  // in the world, or none
  Ref<Effect> PlayEffect(const Id<EffectRow>& id, const Vec3& at) const;
  void LoadBox(Name clip);

  const MissileRow& m_Row;
  const bool m_IsHeros;
  const bool m_IsMinor;  // its effects run at low quality
  Hold<Effect> m_Effect;
  std::optional<double> m_Radius;  // around a centred volume
  Ref<Effect> m_MuzzleEffect;
  std::optional<int> m_MoveAudio;
};
