#pragma once

#include <optional>
#include <span>
#include <vector>

#include "world/action/actState.h"
#include "world/component/baseComp.h"

// What a templet of the action table says of a state.
struct ActionRow {
  std::vector<Name> Actions;  // played in order
  bool IsLoop = false;        // the first of them
  bool IsAtk = false;
  bool IsExtra = false;  // a command leads here only if the skill slots have animations for it
};

// The state machine of a scene object. It plays the animations of the state, calls the state's
// handler each frame, and goes on to what is queued when the handler is done. Callbacks and hooks
// may enter states themselves.
class clsActionComp : public Comp<CompType::ActionComp> {
 public:
  explicit clsActionComp(clsSceneObj& owner);
  ~clsActionComp() override;

  void OnEnterWorld() override;
  void OnUpdate() override;
  void OnDestroy() override;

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
  void ThirdCallState(ActState State);  // plays nothing and tells nobody
  void Reset();                         // the state counts its frames anew

  int GetCurFrame() const { return m_CurFrame; }  // 1 in the first update of a state
  bool IsAttackAction() const;
  bool IsFightState() const {
    return m_FightFrame > 0 || IsHit();
  }  // has struck or been hit lately
  bool IsHit() const { return m_HitFrame > 0; }

  // ---- Commands: "mv", "next", "rush", "turnleft", "turnright", "A", "B", "jump", "Parry"

  bool CallCmd(Name Cmd);  // whether it has changed the state
  // The state that it would lead to, if it is available.
  std::optional<ActState> IsAvailableCmd(Name Cmd, bool OnlyCheck = false);
  Name GetCurCmd() const { return m_CurCmd; }

  // ---- Animations

  void PlayAnimation(Name Action, bool IsLoop = false);  // within the state; "none" plays nothing
  Name GetCurAction() const { return m_CurAction; }
  int GetMaxFrame() const { return m_MaxFrame; }  // of that animation

  // ---- The state Skill

  int GetActionIndex() const;      // of the animation that plays, from 1
  int GetLoopUpdateFrame() const;  // the round of a looping one, from 1
  void AddLoopTimes(int ActionIndex, int times);
  bool IsCanMove() const;  // the animation lets the owner walk
  void EndSkillActions();  // forgets loops and the leave to walk

 private:
  Name m_ActionTemplet = "通用"_n;
  StateCallback m_CallBack;
  Name m_CurAction;
  Name m_CurCmd;
  int m_CurFrame = 0;
  int m_MaxFrame = 1;
  int m_FightFrame = 0, m_HitFrame = 0;
};
