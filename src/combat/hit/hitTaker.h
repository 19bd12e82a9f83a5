#pragma once

#include "combat/hitInfo.h"

// A fighter's side of the hits that it takes: how they move it, look and sound.
class HitTaker {
 public:
  explicit HitTaker(clsBaseFighter& owner) : m_Owner(owner) {}

  void OnUpdate();

  void MarkHit() { m_HitTime = 30; }
  bool IsHitState() const { return m_HitTime > 0; }

  // In ms, rounded up to frames. Each replaces the one that runs; 0 changes nothing.
  void SetHitStop(double ms);
  void SetStiff(double ms);

  void OnHitProcPhysical(HitInfo& hit);
  void OnHitEffect(const HitInfo& hit);
  void OnHitAudio(HitInfo& hit);

 private:
  clsBaseFighter& m_Owner;
  int m_HitTime = 0;  // frames
};
