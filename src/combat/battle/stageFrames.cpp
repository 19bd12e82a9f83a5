#include "combat/battle/stageFrames.h"

#include "base/global.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/frame/balanceFrame.h"
#include "combat/battle/frame/combatResult.h"
#include "combat/battle/frame/evaluate.h"
#include "combat/battle/frame/exitFrame.h"
#include "combat/battle/frame/passFail.h"
#include "combat/battle/frame/rebornFrame.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/battle/stage/leave.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/fighter/player.h"
#include "combat/fighter/roster.h"
#include "combat/simulation.h"
#include "screen/view/comp2DPromptMgr.h"
#include "screen/view/views.h"
#include "screen/widget/comp2DActionDataMgr.h"

// Above the HUD, and above the icons at the edge of the screen.
void StageFrames::Open(Slot slot, StageFrame frame) {
  Open(slot, std::move(frame), m_Scene.GetUiLayer("View"_n));
}

// What the player holds is let go, since the frame takes the release. What the fight has told last
// goes, too: it would lie over the frame.
void StageFrames::Open(Slot slot, StageFrame frame, const Ref<Node>& parent) {
  Close(slot);
  m_Scene.CancelCurTouch();
  const Ref<clsComp2DPromptMgr> prompt = global().ViewerShared_Prompt;
  if (prompt) prompt->DelCombatInfoBars();
  clsStageFrame& opened = *frame;
  m_Frames[slot] = std::move(frame);
  opened.JoinIn(parent);
  opened.ShowFrame();
}

void StageFrames::Close(Slot slot) { Destroy(m_Frames[slot]); }

void StageFrames::OnHide() {
  m_IsResting = false;
  for (StageFrame& frame : m_Frames) Destroy(frame);
  if (const Ref<Node> layer = m_Scene.GetUiLayer("UI"_n)) layer->SetVisible(true);
}

// ---- A stage is won

void StageFrames::OnVictory() {
  for (const Slot slot : {kReborn, kPassFail, kExitConfirm}) Close(slot);
  for (const Slot slot : {kExit, kRoleIntroduce}) ClosePausing(slot);
  m_Scene.hud().counters.StopCountTime();
}

void StageFrames::ShowEvaluate(const StageResult& result) {
  m_Scene.hud().HideForResult();
  if (clsBaseFighter* const hero = HeroFighter()) hero->StopLogic();
  m_Scene.GetUiLayer("UI"_n)->SetVisible(false);
  Open(kOptimum, NewFrame<clsEvaluateOptimumFrame>([=, this] { ShowStars(result); }));
}

void StageFrames::ShowStars(const StageResult& result) {
  stage::InstMgr().run.hasShownStars = true;
  m_Scene.GetUiLayer("UI"_n)->SetVisible(false);
  Close(kOptimum);
  Close(kEvaluate);
  const StageRow* const row = stage::InstMgr().GetCurStageCfg();
  if (row) Open(kEvaluate, NewFrame<clsEvaluate>(*row, result));
}

void StageFrames::ShowTrialEvaluate(const StageResult& result) {
  Table conditions;
  for (const int star : result.conditionList) conditions.Push(star);
  m_Scene.hud().HideForResult();
  ShowSettlementView1({result.StarNum, conditions});
}

void StageFrames::StopForResult() {
  OnVictory();
  m_Scene.ai.StopAllAi();
  m_Scene.hud().HideForResult();
}

void StageFrames::ShowNestReward(const Rewards& rewards) {
  ShowBalance(NewFrame<clsBalanceFrame>(true), false);
  if (rewards.empty()) return;
  rewardService().ShowCountFrame(
      -1, [] { stage::Leave(stage::LeaveFrom::Result); }, rewards);
}

void StageFrames::ShowCampEvaluateFrame(bool IsPvP, bool isWon, const Table& ResultData) {
  OnVictory();
  Open(kEvaluate, NewFrame<clsCampEvaluateFrame>(IsPvP, isWon, ResultData));
}

// ---- The hero has died

bool StageFrames::IsAnyPlayerUp() {
  const auto isUp = [](const clsBaseFighter& other) { return other.IsPlayer() && other.IsAlive(); };
  return roster().FindIf(isUp) != nullptr;
}

void StageFrames::OnHeroDead() {
  using Death = StageTraits::Death;
  const Death rule = stage::Traits().death;
  if (IsEvaluating() || rule == Death::Nothing) return;
  if (!IsAnyPlayerUp()) m_Scene.ai.StopAllAi();
  if (!stage::IsCurStageLocal()) return rule == Death::Wait ? void() : ShowRebornFrame(true);

  const StageRow* const row = stage::InstMgr().GetCurStageCfg();
  const bool mayRevive = row && stage::InstMgr().run.RebornTimes < row->RebornTimes.value_or(0);
  if (mayRevive) return ShowRebornFrame();
  rule == Death::ReviveOrFinish ? simulation().FinishStage() : ShowPassFail();
}

void StageFrames::ShowRebornFrame(bool IsTeam) {
  Close(kReborn);
  if (IsEvaluating() || Get(kPassFail)) return;
  const FrameCallback onTimeOut = [this] { ShowPassFail(); };
  const bool waits = IsTeam || stage::Traits().isSecret;
  Open(kReborn, NewFrame<clsRebornFrame>(waits ? nullptr : onTimeOut),
       m_Scene.hud().Find("RebornNode"_n));
}

void StageFrames::ShowPassFail() {
  Close(kReborn);
  CloseExitConfirm();
  StageEnd& end = stage::InstMgr().run.end;
  if (IsEvaluating() || end.Verdict() == true) return;
  for (const Slot slot : {kExit, kRoleIntroduce}) ClosePausing(slot);
  end.Report(false);
  m_Scene.hud().counters.StopCountTime();
  Open(kPassFail, NewPassFail());
}

void StageFrames::ShowExitConfirm(FrameCallback onConfirm, bool leavesTeam) {
  Open(kExitConfirm, NewFrame<clsExitConfirmFrame>([this] { CloseExitConfirm(); },
                                                   std::move(onConfirm), leavesTeam));
}

// ---- A duel is over

void StageFrames::ShowArenaBalance(bool isWon, bool IsGuildPvp) {
  if (IsGuildPvp) return ShowBalance(NewFrame<clsBalanceFrame>(isWon), true);
  ShowBalance(NewFrame<clsArenaBalanceFrame>(isWon), false);
}

void StageFrames::ShowExploreFightBalance(bool isWon) {
  ShowBalance(NewFrame<clsBalanceFrame>(isWon), false);
}

// When the time has decided, the rival still stands, and would go on.
void StageFrames::ShowBalance(StageFrame frame, bool keepsShade) {
  roster().ForEach([](clsBaseFighter& fighter) {
    if (clsPlayer* const player = AsPlayer(&fighter)) player->EnableAutoFight(false);
  });
  m_Scene.ai.StopAllAi();
  OnVictory();
  m_Scene.hud().arena.ShowArenaShade(keepsShade);
  Open(kBalance, std::move(frame));
}

void StageFrames::ShowResult(bool isWon) { Open(kResult, NewFrame<clsCombatResult>(isWon)); }

// ---- Frames that let a local stage rest

void StageFrames::ShowExitFrame() {
  const FrameCallback close = [this] { HideExitFrame(); };
  if (!Get(kExit) && stage::Traits().isCamp) {
    Open(kExit, NewFrame<clsExitConfirmFrame>(close, [] { stage::Leave(stage::LeaveFrom::Exit); }));
  } else if (!Get(kExit)) {
    Open(kExit, NewFrame<clsCombatExitFrame>(close));
  }
  clsStageFrame& frame = *Get(kExit);
  frame.SetVisible(true);
  frame.Bind2Top();
  frame.SetAlpha(0);
  Comp2DActionDataMgr::GeneralGradientDisplay(frame.GetUiParent());
  PauseForFrame();
}

void StageFrames::ShowRoleIntroduceFrame() {
  if (!m_Scene.GetHero()) return;
  const int id = m_Scene.GetHero()->GetByName("Id"_n).Int();
  Open(kRoleIntroduce, NewFrame<clsRoleIntroduceFrame>(id, [this] { CloseRoleIntroduceFrame(); }));
  PauseForFrame();
}

// With the frame open already: a pause takes one last step, in which the stage may end and close
// it.
void StageFrames::PauseForFrame() {
  if (stage::IsCurStageLocal() && !std::exchange(m_IsResting, true)) m_Scene.loop.Pause(true);
}

// Play goes on when the last of them has closed.
void StageFrames::ClosePausing(Slot slot) {
  Close(slot);
  if (IsInterrupted()) return;
  if (std::exchange(m_IsResting, false)) m_Scene.loop.Pause(false);
}
