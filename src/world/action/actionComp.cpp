#include "world/action/actionComp.h"

#include <algorithm>

#include "base/combatConst.h"
#include "base/const.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/baseTouchMgr.h"
#include "world/action/fixers.h"
#include "world/action/handlers.h"
#include "world/action/jointSkill.h"
#include "world/object/battleHooks.h"
#include "world/object/clsSceneObj.h"

clsActionComp::clsActionComp(clsSceneObj& owner)
    : Comp(owner),
      m_ActionTemplet(ACTION_TEMPLET::COMMON),
      m_CommonStates(ActionTable::kTable->ACTION_CFG.Find(ACTION_TEMPLET::COMMON)) {}

void clsActionComp::OnEnterWorld() {
  if (m_CtrlObj.body.Get()) CallState(m_CtrlObj.GetState(), true);
}

void clsActionComp::ChangeActionTemplet(Name ActionType) {
  const Name ofJob = JOB_TO_MELEE_ACTTEMPLET(m_CtrlObj.GetJobId());
  m_ActionTemplet = ActionType == ACTION_TEMPLET::MELEE && !ofJob.Empty() ? ofJob : ActionType;
  m_States = ActionTable::kTable->ACTION_CFG.Find(m_ActionTemplet);
  m_CurStateCfg = GetCurActionCfg(m_CtrlObj.GetState());
}

const ActionRow* clsActionComp::GetCurActionCfg(ActState State) const {
  const ActionRow* const own = m_States ? m_States->Find(State) : nullptr;
  return own || !m_CommonStates ? own : m_CommonStates->Find(State);
}

bool clsActionComp::IsAttackAction() const {
  return m_CtrlObj.GetState() == ActState::Skill || (m_CurStateCfg && m_CurStateCfg->IsAtk);
}

// ---- Entering a state

void clsActionComp::CallState(ActState State, bool ForceReflesh, StateCallback CallBack) {
  if (ForceReflesh || MayEnter(State)) Enter(State, {}, std::move(CallBack));
}

void clsActionComp::CallStateWithAnim(ActState State, Name AnimName, bool AnimIsLoop,
                                      bool ForceReflesh, StateCallback CallBack) {
  if (ForceReflesh || MayEnter(State))
    Enter(State, Animation{AnimName, AnimIsLoop}, std::move(CallBack));
}

bool clsActionComp::MayEnter(ActState State) const {
  if (State == m_CtrlObj.GetState()) return false;
  const bool isLaunchedDead =
      State == ActState::FlyUp && m_CtrlObj.reactions.m_DeadType == DeadType::Launched;
  if (m_CtrlObj.IsDead() && State != ActState::Dead && !isLaunchedDead) return false;
  return m_CtrlObj.IsCanAddState(State);
}

void clsActionComp::Enter(ActState State, std::optional<Animation> fallback,
                          StateCallback CallBack) {
  if (m_CtrlObj.IsDestroyed()) return;
  const ActState before = m_CtrlObj.GetState();
  Leave(State);
  const ActState left = m_CtrlObj.GetState();
  const bool hasDied = left == ActState::Dead && left != before;  // of what ended with its state
  if (m_CtrlObj.IsDestroyed() || hasDied) return;

  const Animation plain = fallback.value_or(Animation{"idle"_n, true});
  std::span<const Name> actions(&plain.name, 1);
  bool IsLoop = plain.IsLoop;
  std::optional<SkillActions> cast;
  const ActionRow* const row = GetCurActionCfg(State);
  const std::vector<Name>* const listed = StateLimitTable::kTable->StateAnim.Find(State);
  if (row || (!fallback && listed && !listed->empty())) {
    actions = row ? row->Actions : *listed;
    IsLoop = row && row->IsLoop;
  } else if (!fallback) {
    cast = m_CtrlObj.GetStateSkillActions();
  }

  SetState(State);
  m_CallBack = std::move(CallBack);
  Closure<void(bool)> takePlaces;
  if (cast && !cast->Actions.empty()) {
    skill.Assign(*cast);
    actions = cast->Actions;
    IsLoop = skill.IsCurActionLoop();
    if (cast->Fetter) takePlaces = StartJointSkill(m_CtrlObj, *cast->Fetter);
  }
  const bool placesLater = actions.size() >= 2;
  if (takePlaces && !placesLater) takePlaces(true);

  queue.Assign(actions.subspan(1));
  const Name first = FirstAction(actions);
  if (m_CurStateCfg && m_CurStateCfg->IsAtk) m_CtrlObj.BeforeAttack();
  Reset();
  PlayAnimation(first, IsLoop);
  if (takePlaces && placesLater) m_CtrlObj.progress.AddAnimEndCallback(std::move(takePlaces));
}

void clsActionComp::Leave(ActState next) {
  if (IsAttackAction()) m_CtrlObj.AfterAttack();
  EndCallBack(false, next);
  if (!m_CtrlObj.IsActionComplete()) m_CtrlObj.ActionComplete();
  EndCallBack(false, next);  // of a state that one of these has entered meanwhile
}

void clsActionComp::EndCallBack(bool finished, ActState state) {
  if (const StateCallback callback = std::exchange(m_CallBack, nullptr)) callback(finished, state);
}

void clsActionComp::SetState(ActState State) {
  m_CtrlObj.limit.OnStateEnd();
  m_CtrlObj.m_CurState = State;
  m_CurStateCfg = GetCurActionCfg(State);
  skill.Clear();
}

Name clsActionComp::FirstAction(std::span<const Name> actions) {
  const ActState state = m_CtrlObj.GetState();
  if (const std::optional<Name> substitute = m_CtrlObj.limit.FixStatusAction(state)) {
    return *substitute;
  }
  if (!m_CtrlObj.IsRanged()) {
    if (const std::span<const Name> ofSlots = m_CtrlObj.CheckSkillAction(state); !ofSlots.empty()) {
      actions = ofSlots;
      queue.Assign(actions.subspan(1));
    }
  }
  return FixFirstAction(m_CtrlObj, actions);
}

void clsActionComp::ServerCallState(ActState State, Name Action, bool IsLoop,
                                    StateCallback CallBack) {
  if (m_CtrlObj.IsDead() || m_CtrlObj.IsDestroyed()) return;
  EndCallBack(false, State);
  m_CtrlObj.limit.OnStateEnd();
  m_CtrlObj.m_CurState = State;  // the row of the interrupted state stays in force
  skill.Clear();
  m_CallBack = std::move(CallBack);
  Reset();
  PlayAnimation(Action, IsLoop);
}

void clsActionComp::CallStateWithAction(ActState State, bool ForceReflesh,
                                        std::span<const Name> Actions,
                                        std::span<const int> ActionsLoopTimes) {
  if ((State == m_CtrlObj.GetState() && !ForceReflesh) || m_CtrlObj.IsDestroyed()) return;
  const ActionRow* const row = GetCurActionCfg(State);
  const bool isAttack = row && row->IsAtk;
  if (IsAttackAction() && !isAttack) m_CtrlObj.AfterAttack();
  if (!m_CtrlObj.IsActionComplete()) m_CtrlObj.ActionComplete();
  SetState(State);
  queue.Assign(Actions, ActionsLoopTimes);
  if (Actions.empty()) return;

  const Name first = Actions.front();
  if (State == ActState::Skill) skill.Assign({{Actions.begin(), Actions.end()}});
  UpdateActionQue();
  if (IsAttackAction()) m_CtrlObj.BeforeAttack();
  Reset();
  PlayAnimation(first);
}

void clsActionComp::ThirdCallState(ActState State) {
  SetState(State);
  m_CurFrame = 0;
}

void clsActionComp::Reset() {
  m_CurFrame = 0;
  scratch = {};
  const ActState state = m_CtrlObj.GetState();
  if (state != ActState::Idle) m_CtrlObj.cameraBlend.SetTargetCamRadFlag(false);
  clsBase3DScene* const scene = m_CtrlObj.GetCurScene();
  if (!scene) return;
  if (m_CtrlObj.IsHero()) scene->CancelResetHeroCamera();
  if (m_CtrlObj.GetObjKind() != ObjKind::Player) return;
  if (state == ActState::Move && m_CtrlObj.IsAutoFightting()) {
    m_CtrlObj.SetBodyBlock(false);
  } else if (!m_CtrlObj.immunity.IsBlockChanged()) {
    m_CtrlObj.SetBodyBlock(scene->GetIsBodyBlock());
  }
}

// ---- Animations

void clsActionComp::PlayAnimation(Name Action, bool IsLoop) {
  Assert(!Action.Empty(), "no animation to play");
  if (Action == "none"_n || m_CtrlObj.m_IsFinalCamera || m_CtrlObj.IsDestroyed()) return;
  m_IdlesAfterAction = false;
  m_CtrlObj.aniCamera.ResetAniCamera();
  m_CtrlObj.progress.Restart();
  m_CtrlObj.OnAnimationStart();
  if (!m_CtrlObj.body.Get()) return;

  const ActState state = m_CtrlObj.GetState();
  if (state == ActState::Hit || state == ActState::HitFly) m_CtrlObj.body.Get()->ClearEffects();
  m_CurAction = Action;
  m_CtrlObj.body.PlayAnimation(Action, IsLoop,
                               state == ActState::Skill && m_CtrlObj.IsInNormalSkill());
}

void clsActionComp::PlayThenIdle(Name Action) {
  PlayAnimation(Action);
  Reset();
  m_IdlesAfterAction = !m_CtrlObj.IsDead();
}

int clsActionComp::GetMaxFrame() const {
  const double ms = m_CtrlObj.GetEntity()->Info(m_CurAction)->GetOriTime();
  return std::max(static_cast<int>(ms / Const::FPS_UTIME), 1);
}

void clsActionComp::UpdateActionQue() {
  if (m_CtrlObj.GetState() == ActState::Attack) m_CtrlObj.OnAttackStep();
  queue.Pop();
}

bool clsActionComp::PlayNextAction(bool IsLoop) {
  const std::optional<Name> next = queue.GetNextAction();
  if (!next) return false;
  UpdateActionQue();
  PlayAnimation(*next, IsLoop);
  return true;
}

// ---- The frame

void clsActionComp::OnUpdate() {
  constexpr int kWindowFrames = 5 * Const::FPS;
  ++m_CurFrame;
  const bool strikes = m_CtrlObj.progress.m_AttackEnemy && IsAttackAction();
  m_FightFrame = strikes ? kWindowFrames : std::max(m_FightFrame - 1, 0);
  m_HitFrame = TraitsOf(m_CtrlObj.GetState()).isHit ? kWindowFrames : std::max(m_HitFrame - 1, 0);
  HoldOrStepModels();
  if (m_IdlesAfterAction && m_CtrlObj.IsActionComplete()) {
    CallState(ActState::Idle, true);
    m_CtrlObj.OnIdleAgain();
  }
  if (m_CtrlObj.IsDestroyed()) return;

  StateRun run{*this, m_CtrlObj, m_CtrlObj.GetState(), m_CurFrame};
  if (RunStateHandler(run) && !m_CtrlObj.IsDestroyed()) GoOn();
}

// A hit stop freezes the models. In a scene that goes step by step they move one frame with each.
void clsActionComp::HoldOrStepModels() {
  const auto forModels = [this](auto step) {
    step(m_CtrlObj.GetEntity());
    for (const Ref<Model>& weapon : m_CtrlObj.GetWeapons()) step(weapon);
  };
  const bool mayRun = m_CtrlObj.GetHitStop() == 0;
  const bool isStepped = m_CtrlObj.GetBattle() && m_CtrlObj.GetBattle()->IsPause();
  const bool runsByItself = mayRun && !isStepped;
  if (runsByItself && m_AutoPlay) return;

  m_AutoPlay = runsByItself;
  forModels([&](const Ref<Model>& model) { model->SetAutoUpdate(runsByItself); });
  if (mayRun && isStepped) {
    forModels([](const Ref<Model>& model) { model->Advance(Const::FPS_UTIME); });
  }
}

void clsActionComp::GoOn() {
  EndCallBack(true, m_CtrlObj.GetState());
  if (m_CtrlObj.AutoCastNextSkill()) return;
  if (const std::optional<ActState> next = std::exchange(m_CtrlObj.m_NextState, std::nullopt)) {
    return CallState(*next, true);
  }
  if (const std::optional<Name> command = m_CtrlObj.GetNextCmd()) {
    m_CtrlObj.SetNextCmd({});
    // Where "next" leads nowhere, the state would ask again for ever.
    if (CallCmd(*command) || command != "next"_n) return;
  }
  if (m_CtrlObj.GetState() == ActState::Idle) return;
  CallState(ActState::Idle, !m_CtrlObj.IsDead());  // the limits of a state end with it
  if (!m_CtrlObj.IsHero() || !m_CtrlObj.GetCurScene()) return;
  const Ref<clsBaseTouchMgr> touches = m_CtrlObj.GetCurScene()->GetTouchMgr();
  if (touches && touches->GetBaseSkillKeyDown()) m_CtrlObj.CastBaseSkill();
}
