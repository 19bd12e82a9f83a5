#include "combat/battle/hud/stageCounters.h"

#include <cmath>

#include "base/battleClock.h"
#include "base/setting.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/stage/stageRow.h"
#include "core/math.h"
#include "core/text.h"
#include "screen/widget/digits.h"

std::string ChangeTimeToString(double Num) {
  const int seconds = static_cast<int>(math::Round(std::max(Num, 0.0)));
  return text::Format("%02d:%02d", {seconds / 60, seconds % 60});
}

void StageCounters::OnHide() {
  StopCountTime();
  m_Hud.Scene().RemoveTimer("CountTime"_n);
  m_MoneyNum = 0;
  Destroy(m_Digits);
  Destroy(m_Money);
}

// ---- Time

void StageCounters::ShowCountTime(double Time) {
  const StageRow* const row = stage::InstMgr().GetCurStageCfg();
  m_RoundsUp = m_Hud.arena.IsShown();
  Destroy(m_Digits);
  m_DigitsNode = {};
  if (m_RoundsUp) {
    m_DigitsNode = m_Hud.arena.GetCountNode();
  } else if (row && row->TimeType) {
    m_Hud.ShowNode("TimeLab1"_n, true);
    m_DigitsNode = m_Hud.Find("TimeNode"_n);
  } else {
    m_Clock = NumberLabel(m_Hud.Find<Label>("TimeLab"_n),
                          [](int seconds) { return ChangeTimeToString(seconds); });
    m_Clock->SetVisible(true);
  }
  if (!m_RoundsUp) m_Hud.meter.Start();
  m_CountTime = Time;
  UpdateCountTime();
  m_Hud.Scene().RemoveTimer("CountTime"_n);
  m_Hud.Scene().CreateTimer("CountTime"_n, Const::FPS_TIME, true, [this] { UpdateCountTime(); });
}

void StageCounters::UpdateCountTime() {
  if (!m_CountTime || m_Hud.Scene().IsPause()) return;  // a stage that rests tells it anew
  const double passed = battleClock().GetTime() - stage::InstMgr().run.CurrentTime;
  const double left = std::max(*m_CountTime - passed, 0.0);
  const int seconds = Value(m_RoundsUp ? std::ceil(left) : math::Round(left)).Int();
  ShowSeconds(seconds);
  m_Hud.secret.UpdateTimeLab(seconds);
}

void StageCounters::ShowSeconds(int seconds) {
  if (!m_DigitsNode) return m_Clock.Show(seconds);
  ShowDigits(m_Digits, *m_DigitsNode, m_RoundsUp ? "竞技场倒计时"_n : "生存模式"_n, seconds,
             clsMainNumberComp::Centre);
}

// ---- Waves

void StageCounters::SetAllWaveTime(const StageRow& stage) {
  m_AllWaveTime = stage.Traits().waves ? stage.Traits().waves : stage.WareTime;
}

void StageCounters::AddWareTime(int Count) {
  const StageRow* const row = stage::InstMgr().GetCurStageCfg();
  if (row && row->IsWare) m_Hud.ShowNode("WareIcon"_n, true);
  if (row && row->RunAwayNum) m_Hud.ShowNode("RunAwayIcon"_n, true);
  m_Hud.Fill("WareLab"_n, {text::Format("%02d", {Count}), text::Format("%02d", {m_AllWaveTime})});
}

// ---- Money

void StageCounters::ShowMoneyComp() {
  constexpr int kMoneyChapter = 401;
  const StageRow* const row = stage::InstMgr().GetCurStageCfg();
  m_Hud.ShowNode("MoneyComp"_n,
                 row && row->type == STAGE_TRIAL_TYPE && row->ChapterID == kMoneyChapter);
  m_MoneyNum = 0;
  SeekMoney(0);
}

void StageCounters::SeekMoney(double Num) {
  m_MoneyNum += Num;
  const Ref<Node> place = m_Hud.Find("MoneyNode"_n);
  if (!place || !m_Hud.Find("MoneyComp"_n)->IsVisible()) return;
  ShowDigits(m_Money, *place, "战斗金钱"_n, std::ceil(m_MoneyNum), clsMainNumberComp::Right);
}

void StageCounters::ShowBonus(const std::string& text) {
  m_Hud.Find<Label>("BuffLab"_n)->SetText(text);
}
