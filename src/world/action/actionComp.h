#pragma once

#include <optional>
#include <span>

#include "core/vec.h"
#include "world/action/actionQueue.h"
#include "world/action/actionRows.h"
#include "world/component/baseComp.h"

// What a state's handler keeps from frame to frame. It is as new whenever a state is entered.
struct StateScratch {
  std::optional<std::int64_t> m_StartTime;  // ms
  bool m_Cond2 = false, m_Cond3 = false, m_Cond4 = false;
  std::optional<Vec3> m_AtkStartPos;  // until the camera has followed the attack
};

// The state machine of a scene object. It plays the animations of the state, calls the state's
// handler each frame, and goes on to what is queued when the handler is done. Callbacks and hooks
// may enter states themselves.
class clsActionComp : public Comp<CompType::ActionComp> {
 public:
  explicit clsActionComp(clsSceneObj& owner);

  void OnEnterWorld() override;
  void OnUpdate() override;

  // "通用", "近战", "远程", "BOSS", "掉落", "镰刀", "普怪", "机关", "可破坏"
  void ChangeActionTemplet(Name ActionType);
  Name GetActionTemplet() const { return m_ActionTemplet; }
  const ActionRow* GetCurActionCfg(ActState State) const;  // or none

  // ---- States

  // Unless forced it is refused for the current state, for one that the state limits do not list,
  // and for the dead.
  void CallState(ActState State, bool ForceReflesh = false, StateCallback CallBack = {});
  // The same, with the animation for a state that has no row.
  void CallStateWithAnim(ActState State, Name AnimName, bool AnimIsLoop, bool ForceReflesh = false,
                         StateCallback CallBack = {});
  // A stagger, launch or grab, which begins with `Action`. Only the dead refuse it.
  void ServerCallState(ActState State, Name Action, bool IsLoop, StateCallback CallBack);
  // With animations of the caller's, each played as often as its count says, or once.
  void CallStateWithAction(ActState State, bool ForceReflesh, std::span<const Name> Actions,
                           std::span<const int> ActionsLoopTimes = {});
  void ReplaceCallBack(StateCallback CallBack) { m_CallBack = std::move(CallBack); }
  void ThirdCallState(ActState State);  // plays nothing and tells nobody
  void Reset();                         // the state counts its frames anew

  int GetCurFrame() const { return m_CurFrame; }  // 1 in the first update of a state
  bool IsAttackAction() const;
  bool IsFightState() const { return m_FightFrame > 0 || IsHit(); }  // it has fought lately
  bool IsHit() const { return m_HitFrame > 0; }

  // ---- Commands: "mv", "next", "rush", "turnleft", "turnright", "A", "B", "jump", "Parry"

  bool CallCmd(Name Cmd);  // whether it has changed the state
  // The state that it would lead to, if it is available.
  std::optional<ActState> IsAvailableCmd(Name Cmd, bool OnlyCheck = false);
  Name GetCurCmd() const { return m_CurCmd; }
  bool HasNextCmd() const;  // a queued one, or a move command
  void CheckPushNext();     // queues "next" if it has none
  bool IsCmdCancelBackwave() const;

  // ---- Animations

  void PlayAnimation(Name Action, bool IsLoop = false);  // within the state; "none" plays nothing
  void PlayThenIdle(Name Action);                        // whatever the state is
  Name GetCurAction() const { return m_CurAction; }
  int GetMaxFrame() const;                   // of that animation
  void UpdateActionQue();                    // takes one play off the queue
  bool PlayNextAction(bool IsLoop = false);  // and plays it; false if the queue is empty

  // ---- The state Skill

  int GetActionIndex() const { return skill.GetActionIndex(); }          // from 1
  int GetLoopUpdateFrame() const { return skill.GetLoopUpdateFrame(); }  // the round, from 1
  void AddLoopTimes(int ActionIndex, int times) { skill.AddLoopTimes(ActionIndex, times); }
  bool IsCanMove() const { return skill.IsCanMove(); }  // the animation lets the owner walk

  // ---- For the handlers

  ActionQueue queue;
  SkillQueue skill;
  StateScratch scratch;
  // What the state Hit has chosen, for HitReturn.
  std::optional<std::size_t> m_CurHitActIdx;
  double m_CurHitAniSpeed = 1;

 private:
  struct Animation {
    Name name;
    bool IsLoop;
  };

  bool MayEnter(ActState State) const;
  void Enter(ActState State, std::optional<Animation> fallback, StateCallback CallBack);
  void Leave(ActState next);
  void EndCallBack(bool finished, ActState state);
  void SetState(ActState State);
  Name FirstAction(std::span<const Name> actions);
  std::optional<ActState> TargetOf(Name Cmd) const;
  bool AllowsJump(ActState next, bool OnlyCheck);
  void HoldOrStepModels();
  void GoOn();

  Name m_ActionTemplet;
  const ByState<ActionRow>*m_States = nullptr, *m_CommonStates = nullptr;
  const ActionRow* m_CurStateCfg = nullptr;
  StateCallback m_CallBack;
  Name m_CurAction;
  Name m_CurCmd;
  int m_CurFrame = 0;
  int m_FightFrame = 0, m_HitFrame = 0;
  bool m_IdlesAfterAction = false;
  bool m_AutoPlay = true;  // the owner's models move on by themselves
};
