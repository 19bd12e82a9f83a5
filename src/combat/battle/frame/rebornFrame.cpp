#include "combat/battle/frame/rebornFrame.h"

#include <algorithm>

#include "base/const.h"
#include "base/setting.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/stage/leave.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/battle/stageFrames.h"
#include "combat/services.h"
#include "core/text.h"
#include "host/gui/buttons.h"
#include "link/networkMgr.h"
#include "record/item/reward.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"
#include "screen/widget/comp2DActionDataMgr.h"

namespace {

// Tells the player of a shortfall.
bool CheckGold(double cost) {
  constexpr int kLacksGold = 1175;
  if (UserMgr().Hero() && UserMgr().Hero()->GetGold() >= cost) return true;
  MessageMgr().AddMessageById(kLacksGold);
  return false;
}

}  // namespace

void clsRebornFrame::OnCreate(FrameCallback CallBack) {
  constexpr int kSeconds = 15;
  m_CallBack = std::move(CallBack);
  m_FramesLeft = kSeconds * Const::FPS;
  Build("rebornFrame");
  OnClick("Btn1"_n, [this] { EnterReborn(); });
  OnClick("Btn2"_n, [this] { ShowMakeSureFrame(); });
  m_TimeLab = NumberLabel(&Comp<Label>("TimeLab"_n));
  m_TimeLab.Show(kSeconds);
  InitRebornInfo();
}

void clsRebornFrame::InitRebornInfo() {
  const StageRow* const row = stage::InstMgr().GetCurStageCfg();
  const int used = stage::InstMgr().run.RebornTimes;
  const int allowed = row ? row->RebornTimes.value_or(1) : 1;
  m_CostNum = RebornCost(stage::Type(), used);
  SetText("GoldLab"_n, Value(m_CostNum).ToText());
  const bool mayRevive = used < allowed;
  for (const Name price : {"GoldLab"_n, "Image4"_n}) Show(price, mayRevive && m_CostNum > 0);
  Fill("BtnLab1"_n, {allowed - used, allowed});
  Comp<Button>("Btn1"_n).SetEnabled(mayRevive);
}

void clsRebornFrame::ShowFrame() {
  using namespace action;
  for (const Name later : {"Node1"_n, "Image2"_n, "TimeLab"_n, "Lab7"_n}) Show(later, false);
  Comp("Image1"_n).SetAlpha(0);
  Comp2DActionDataMgr::GeneralGradientDisplay(&Comp("Image1"_n), {}, 128);
  Comp("Image3"_n).SetPosition(755, 188);
  const auto arrive = IfAlive(this, [this] {
    Show("Node1"_n, true);
    Comp2DActionDataMgr::GeneralMoveToFrame(&Comp("Image3"_n), {755, 188}, {490, 188}, {508, 188},
                                            1, IfAlive(this, [this] { OnArrived(); }));
  });
  Comp("Image3"_n).RunAction(Sequence({Delay(0.5), Call(arrive)}));
}

void clsRebornFrame::OnArrived() {
  m_IsEnd = true;
  Show("Image2"_n, true);
  Show(m_CallBack ? "TimeLab"_n : "Lab7"_n, true);
  if (!m_CallBack) ShowFight();
  CreateTimer("UpdateTime"_n, Const::FPS_TIME, true,
              [this] { m_CallBack ? OnUpdate() : ShowHint(); });
}

// Others may fight on: the board leaves the middle of the screen to them, and grows smaller.
void clsRebornFrame::ShowFight() {
  constexpr double kSeconds = 0.5, kScale = 0.8;
  constexpr Vec2 kPlace{234, 430};
  Pulse("Lab7"_n, kSeconds);
  Comp2DActionDataMgr::GeneralGradientDisappear(&Comp("Image1"_n), {});
  Comp("Node1"_n).RunAction(action::MoveTo(kSeconds, kPlace.x, kPlace.y));
  Comp("Node1"_n).RunAction(action::ScaleTo(kSeconds, kScale, kScale));
}

// A fallen member shares a win of the others. When nobody stands any more, the server ends the
// stage before long.
void clsRebornFrame::ShowHint() {
  const bool mayRevive = Comp<Button>("Btn1"_n).IsEnabled();
  SetText("Lab7"_n, !StageFrames::IsAnyPlayerUp() ? "全员倒下，无人尽快复活就会失败"
                    : mayRevive                   ? "等待队友获胜，或立即复活"
                                                  : "等待队友获胜");
}

// The countdown waits for the answer to a revival, which may be paid already.
void clsRebornFrame::OnUpdate() {
  if (m_IsAsking || CurBattle()->IsPause()) return;
  if (--m_FramesLeft <= 0) return m_CallBack();
  m_TimeLab.Show((m_FramesLeft + Const::FPS - 1) / Const::FPS);
}

void clsRebornFrame::EnterReborn() {
  if (!m_IsEnd || m_IsAsking || !CheckGold(m_CostNum)) return;
  m_IsAsking = true;
  const FrameCallback onAnswer = IfAlive(this, [this] { m_IsAsking = false; });
  networkMgr().SendPto("s_hero_reborn"_n, {"c_hero_reborn"_n, "c_feedback_message"_n},
                       {onAnswer, onAnswer, true}, {stage::InstMgr().GetCurrentId(), 1});
}

void clsRebornFrame::ShowMakeSureFrame() {
  if (!m_IsEnd || m_IsAsking) return;
  const FrameCallback leave = [] { stage::Leave(stage::LeaveFrom::Revive); };
  CurBattle()->frames().ShowExitConfirm(m_CallBack ? m_CallBack : leave, !m_CallBack);
}

void clsExitConfirmFrame::OnCreate(FrameCallback onClose, FrameCallback onConfirm,
                                   bool leavesTeam) {
  Build("exitConfirm");
  if (leavesTeam && stage::IsInTeam()) {
    SetText("Question"_n, "确定要放弃这场战斗，并离开队伍吗？");
  } else if (stage::Traits().leave.exit == LeaveWay::ExploreFightEnd && exploration().AtStake()) {
    SetText("Question"_n, text::Format("落败会损失%s。#r确定要放弃这场战斗吗？",
                                       {AmountOf({ItemRow::kMoney, exploration().AtStake()})}));
  }
  OnClick("CancelBtn"_n, std::move(onClose));
  OnClick("ConfirmBtn"_n, std::move(onConfirm));
}
