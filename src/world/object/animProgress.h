#pragma once

#include <optional>
#include <utility>

#include "core/closure.h"
#include "core/vec.h"

class clsSceneObj;

// How far the running animation has come, and who waits for it.
class AnimProgress {
 public:
  using EndCallback = Closure<void(bool finished)>;  // false after an error

  explicit AnimProgress(clsSceneObj& owner) : m_Owner(owner) {}

  void Restart();                                   // another animation begins
  void NextRound() { m_IsActionComplete = false; }  // of a loop

  void EnterBackwave();  // the recovery, which a command may cut
  bool InBackwave() const { return m_InBackwave; }
  void EnterMoveBackwave() { m_InMoveBackwave = true; }  // walking may cut it too
  bool InMoveBackwave() const { return m_InMoveBackwave; }
  void CmdInput() { m_CmdEnd = false; }
  void CmdEnd() { m_CmdEnd = true; }  // buttons are refused
  bool IsCmdEnd() const { return m_CmdEnd; }
  bool IsActionComplete() const { return m_IsActionComplete; }

  // Each is called once and then forgotten.
  void SetAnimEndCallback(EndCallback callback) { m_AnimEndCallback = std::move(callback); }
  void AddAnimEndCallback(EndCallback callback);  // after the one that is set
  void SetBackwaveCallback(Closure<void()> callback) { m_OnBackwave = std::move(callback); }

  // The animation moves the object: by `step` in the space of the model.
  void OnTransform(const Vec3& step, double scale, double yPercent);
  void End(bool finished);  // for the owner's ActionComplete and ActionError
  void ResetRootMotion();
  // What the frame has left of itself as the animation ends, or can be cut: ms of the next one.
  void NoteRest();
  double TakeRest() { return std::exchange(m_Rest, 0); }

  bool m_AttackEnemy = false;        // this animation has hit somebody
  std::optional<double> m_OrgScale;  // of the model, while the animation scales it

 private:
  clsSceneObj& m_Owner;
  bool m_InBackwave = false, m_InMoveBackwave = false;
  bool m_CmdEnd = false;
  bool m_IsActionComplete = false;
  bool m_AniStartInAir = false;
  double m_Rest = 0;
  EndCallback m_AnimEndCallback;
  Closure<void()> m_OnBackwave;
};
