#pragma once

#include <cstdint>
#include <vector>

#include "core/name.h"

class clsSceneObj;

// What keeps hits from hurting an object (NoHurt) or from moving it (NoHitAct, super armour). Holds
// are counted by their source, so that animations, casts, buffs and the server may overlap. The
// outcome stands in the owner's variables of those names.
class Immunity {
 public:
  explicit Immunity(clsSceneObj& owner) : m_Owner(owner) {}

  void OnNoHurt(bool shows = true);
  void OnResetHurt();

  void OnNoHitAct(bool shows = false);  // needs a scene
  void OnResetHitAct();
  void AddBuffNoHitAct(bool on);
  // By the server's word, for a buff. A hold whose buff is gone is dropped at a later change.
  void ClientAddNoHitActEff(bool on, int BuffId = 0);
  void UpdateNoHitAct();
  void ResetNoHurtCount();  // a revival: all holds are forgotten

  // ---- For the time of the running animation

  void HoldNoHurt(bool shows);
  void ReleaseNoHurt();
  void HoldNoHitAct(bool shows);
  void ReleaseNoHitAct();
  void SetMinNoHitAct(bool on);  // only what breaks a guard moves it
  bool GetMinNoHitAct() const { return m_MinNoHitAct; }
  void OnNoBlock();  // others walk through it
  void OnResetBlock();
  bool IsBlockChanged() const { return m_ChangeBlockFlag; }
  void EndAnimation();  // releases them all

  bool m_RushNoHurt = false;  // hits are evaded

  // ---- Until its skill ends

  void AddImmuneFromBuff(Name category);
  bool IsImmuneFromBuff(Name category) const;
  void ClearImmuneFromBuff() { m_ImmuneFromBuff.clear(); }

 private:
  void DropGoneBuffs();

  clsSceneObj& m_Owner;
  int m_NoHurtCount = 0;
  int m_NoHitActCount = 0, m_BuffNoHitActCount = 0, m_ClientNoHitActCount = 0;
  int m_AnimNoHurtCount = 0,
      m_AnimNoHitActCount = 0;  // those of the counts that an animation holds
  std::vector<int> m_ClientNoHitActBuffId;
  std::int64_t m_LastNoHitActUpdateTime = 0;  // ms
  bool m_IsDrawNoHitActCount = false;
  bool m_MinNoHitAct = false;
  bool m_ChangeBlockFlag = false;
  std::vector<Name> m_ImmuneFromBuff;
};
