#pragma once

#include <cstdint>

#include "combat/battle/combatReports.h"
#include "combat/hitInfo.h"
#include "world/action/actState.h"

// A fighter's side of the hits that it takes: how they move it, look and sound.
class HitTaker {
 public:
  using Launch = CombatReports::Launch;
  using Stagger = CombatReports::Stagger;
  struct Grab {
    Vec3 end;
    int MoveFrame = 0, StopFrame = 0;  // on its way, and held there
    bool IsPlayEffect = false;
  };

  explicit HitTaker(clsBaseFighter& owner) : m_Owner(owner) {}

  void OnUpdate();
  void OnDestroy();

  void MarkHit() { m_HitTime = 30; }
  bool IsHitState() const { return m_HitTime > 0; }

  // In ms, rounded up to frames. Each replaces the one that runs; 0 changes nothing.
  void SetHitStop(double ms);
  void SetStiff(double ms);

  // ---- Hits without a skill

  void OnHitProcPhysical(HitInfo& hit);
  bool Parries(const HitInfo& hit) const;
  void Rebound(const HitInfo& hit);  // from a parry

  // Whether its guard keeps it from being knocked. What ignores guards breaks that one.
  bool Withstands(HitInfo& hit);

  // ---- What the effect functions of this client have decided

  void StartLaunch(const clsBaseFighter& Attacker, const Launch& launch);
  void StartStagger(const clsBaseFighter& Attacker, const Stagger& stagger, bool hasStiff);
  void StartGrab(const Grab& grab);
  void PutOnGround();
  double GetStaggerTime(int AnimIndex) const;  // ms of that animation
  bool IsLaunchedNow() const;                  // in this very frame

  // ---- What other clients have decided

  void Hitted(const clsBaseFighter& Attacker, const HitInfo& hit);  // asks the server to decide it
  bool IsKnockedByServer() const;  // such a launch, stagger or grab still runs
  void SyncOnHit(HitInfo& hit);
  void ThirdOnHitProcPhysical(Name StateName, double HitStop);
  void OnHitFly(const clsBaseFighter& Attacker, const Launch& launch);
  void OnHitBack(const clsBaseFighter& Attacker, Stagger stagger);
  void OnCatchBack(double FinalX, double FinalZ, double MoveHeight, int MoveFrame, int StopFrame,
                   bool IsPlayEffect = false);

  // ---- Looks and sounds

  void OnHitEffect(const HitInfo& hit);
  void OnHitAudio(HitInfo& hit);
  // Of a guard or an armour, by a hit whose number floats already. Gives whether it concerns the
  // hero: then all is slow for a moment.
  bool ShowBreak(HitInfo& hit);
  void PlayHitSound(int AudioId, const Vec3& at);  // it ends with the fighter
  void StartHurtTint();                            // for a few frames; not on the largest bodies
  void EndHurtTint();

 private:
  enum class DecidedBy { ThisClient, Server };

  void EnterKnock(ActState state, Name animation, DecidedBy by, StateCallback onEnd);
  void Fly(const clsBaseFighter& Attacker, const Launch& launch, DecidedBy by);
  void Slide(const clsBaseFighter& Attacker, const Stagger& stagger, bool hasStiff, DecidedBy by);
  void Hang(const Grab& grab, DecidedBy by);
  void LetGo();
  void TurnTo(const clsBaseFighter& Attacker);
  double GetClipTime(Name animation) const;

  void FitStagger(HitInfo& hit);
  void React(HitInfo& hit);
  void BreakGuard(HitInfo& hit);
  int ElementEffectOf(const HitInfo& hit) const;
  void PlayHitEffect(int EffectId, const HitInfo& hit);

  clsBaseFighter& m_Owner;
  int m_HitTime = 0;                    // frames
  std::optional<int> m_OnHurtEffFrame;  // when the tint came
  std::int64_t m_LaunchTime = -1;       // ms
  PoolVector<int> m_PlayEffectList;     // each shows once at a time
  std::optional<int> m_HitAudioUid;
  std::optional<ActState> m_ServerKnock;  // the last knock, if the server has told it
};
