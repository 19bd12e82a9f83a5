#include "combat/battle/statistics/damageMeter.h"

#include <algorithm>
#include <cmath>

#include "base/battleClock.h"
#include "base/messages.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/frame/frames.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/battle/statistics/combatDataComp.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"
#include "core/math.h"
#include "core/text.h"
#include "record/sheetRows.h"
#include "record/userMgr.h"
#include "screen/widget/fontStyle.h"

double GetCurAllHurtSum() {
  const auto& stat = stage::InstMgr().run.CombatStat;
  const auto hero = stat.find(ToObjUid(UserMgr().HEROUID));
  if (hero == stat.end()) return 0;
  double sum = hero->second.HurtSum;
  for (const auto& [id, companion] : hero->second.MercenaryData) sum += companion.HurtSum;
  return sum;
}

std::string GetDpsPercent(double MeanNum) {
  if (MeanNum == 0) return "[m5]0%";
  const auto range = stage::GetCurMeanHurtNumData();
  if (!range || range->MaxDPS <= 0 || range->MaxDPS == range->MinDPS) return "[m5]99%";
  const double percent = (MeanNum - range->MinDPS) / (range->MaxDPS - range->MinDPS) * 100;
  return text::Format("[m5]%.1f%%", {percent >= 100 ? 99 : std::max(percent, 10.0)});
}

std::string TransformDpsNum(double Num) {
  if (Num >= 1e9) return text::Format("%.1f亿", {Num / 1e8});
  if (Num >= 1e5) return text::Format("%.1f万", {Num / 1e4});
  return Value(Num).ToText();
}

// ---- The meter

// The countdown is told again whenever it has drifted, and the meter goes on through that.
void DamageMeter::Start() {
  if (m_Hud.Scene().HasTimer("UpdateDps"_n)) return;
  m_Hud.Scene().CreateTimer("UpdateDps"_n, 1, true, [this] { UpdateDps(); });
}

// In a later part of a stage some has been dealt before. So it has by whoever comes back, though he
// may strike before he is told how much.
void DamageMeter::OnDamageDealt() {
  if (m_DpsFristHurTime) return;
  const StageRun& run = stage::InstMgr().run;
  const bool hasDealt = run.isBack || GetCurAllHurtSum() > 0;
  m_DpsFristHurTime = hasDealt ? run.CurrentTime : battleClock().GetTime();
}

void DamageMeter::OnHide() {
  m_Hud.Scene().RemoveTimer("UpdateDps"_n);
  m_MeanHurtNum = m_DpsFristHurTime = std::nullopt;
  Destroy(m_CombatDPSFrame);
}

void DamageMeter::UpdateDps() {
  m_Hud.ShowNode("DpsFrame"_n, true);
  if (!m_Hud.counters.IsCounting()) return;
  const double now = battleClock().GetTime();
  const double elapsed = m_DpsFristHurTime ? now - *m_DpsFristHurTime
                                           : std::floor(now - stage::InstMgr().run.CurrentTime);
  m_MeanHurtNum = math::Round(GetCurAllHurtSum() / std::max(elapsed, 1.0));
  m_Hud.Fill("DpsLab1"_n, {"[m5]" + TransformDpsNum(*m_MeanHurtNum)});
  m_Hud.Fill("DpsLab2"_n, {GetDpsPercent(*m_MeanHurtNum)});
  m_Hud.ShowNode("DpsRank"_n, stage::GetCurMeanHurtNumData().has_value());
}

void DamageMeter::SendCombatMeanData() const {
  if (!m_MeanHurtNum) return;
  for_caller().Send("s_stage_statistics_update"_n,
                    {stage::InstMgr().GetCurrentId(), *m_MeanHurtNum});
}

// ---- The frame of the sums

void DamageMeter::UpdateDpsFrame() {
  if (m_CombatDPSFrame) {
    m_CombatDPSFrame->SetVisible(!m_CombatDPSFrame->IsVisible());
  } else {
    m_CombatDPSFrame = NewHudPanel("dpsFrame", m_Hud.Find("DpsNode"_n));
  }
  UpdateData();
  m_Hud.secret.IsClickBtn(false);
  m_Hud.RefreshSwitches();
}

void DamageMeter::HideDpsFrame() {
  if (m_CombatDPSFrame) m_CombatDPSFrame->SetVisible(false);
  m_Hud.RefreshSwitches();
}

void DamageMeter::UpdateData() {
  constexpr int kRows = 4;
  constexpr double kWide = 350, kTop = -70, kTitle = 40, kRow = 25;  // as the layout has them
  if (!IsDpsFrameShown()) return;
  clsCompBaseUI& frame = *m_CombatDPSFrame;
  int rows = 0;
  const auto list = [&](std::string_view name, const CombatSums& sums) {
    if (rows == kRows) return;
    ++rows;
    frame.SetText(Numbered("Name", rows), PlainText(name));
    frame.SetText(Numbered("Hurt", rows), TransformDpsNum(sums.HurtSum));
    frame.SetText(Numbered("Hit", rows), TransformDpsNum(sums.HitNum));
    frame.SetText(Numbered("Cure", rows), TransformDpsNum(sums.CureNum));
  };
  const auto& stat = stage::InstMgr().run.CombatStat;
  for (const auto& [uid, entry] : stat) {
    if (const clsBaseFighter* const player = FindFighter(uid)) list(player->GetName(), entry);
  }
  for (const auto& [uid, entry] : stat) {
    for (const auto& [id, sums] : entry.MercenaryData) {
      list(MercenarySheetRow::kTable.At(id).fields["Name"_n].Text(), sums);
    }
  }
  for (int row = 1; row <= kRows; ++row) frame.Show(Numbered("Row", row), row <= rows);
  const double height = kTitle + kRow * rows;
  frame.Comp("Plate"_n).SetSize(kWide, height);
  frame.Comp("Plate"_n).SetPosition(0, kTop + height / 2);
}

// ---- Between the fighters and the stage

void DamageMeter::SaveCombatStat() {
  roster().ForEach([](clsBaseFighter& fighter) {
    if (const clsCombatDataComp* const sums = CombatDataOf(&fighter)) sums->SaveSums();
  });
}

void DamageMeter::UpdateCombatStat() {
  for (const auto& [uid, entry] : stage::InstMgr().run.CombatStat) {
    clsCombatDataComp* const sums = CombatDataOf(FindFighter(uid));
    if (!sums) continue;
    sums->SetHurtSum(entry.HurtSum);
    sums->SetHitNumSum(entry.HitNum);
    sums->SetCureSum(entry.CureNum);
  }
  UpdateData();
}
