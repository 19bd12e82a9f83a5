#include "combat/battle/hud/secretInfo.h"

#include "combat/battle/hud/battleHud.h"
#include "combat/services.h"
#include "core/text.h"
#include "record/userMgr.h"

void SecretInfo::Show(StageTraits::Info kind) {
  if (kind == StageTraits::Info::None) return;
  UserMgr().RegisterEvent("RefreshTeamData"_n);
  UserMgr().RemoveEvent("SecretInfo"_n);
  UserMgr().AddEvent("SecretInfo"_n, {"RefreshTeamData"_n},
                     [this, kind](const Raised&) { Refresh(kind); });
  Refresh(kind);
}

void SecretInfo::Refresh(StageTraits::Info kind) {
  const TeamService& team = teamService();
  const bool isSecret = kind == StageTraits::Info::Secret;
  if (isSecret ? team.GetCurTeamKeyId() : team.GetStageId()) CreateSecretInfoFrame();
  if (isSecret) m_Hud.ShowNode("AutoFightBtn"_n, team.IsCanAutoFight(team.GetCurTeamKeyId()));
}

void SecretInfo::CreateSecretInfoFrame() {
  if (m_SercertInfoFrame) return;
  m_SercertInfoFrame = NewHudPanel("secretInfo", m_Hud.Layer());
  m_TimeLab = NumberLabel(&m_SercertInfoFrame->Comp<Label>("TimeLab"_n),
                          [](int seconds) { return ChangeTimeToString(seconds); });
  m_SercertInfoFrame->Comp("TitleBtn"_n).On(UiEvent::OnLButtonUp, [this] {
    IsClickBtn(true);
    m_Hud.meter.HideDpsFrame();
  });
  UpdateSecret();
}

void SecretInfo::CloseSecretInfoFrame() {
  UserMgr().RemoveEvent("SecretInfo"_n);
  Destroy(m_SercertInfoFrame);
}

void SecretInfo::UpdateSecret(std::optional<int> Progress) {
  if (!m_SercertInfoFrame) return;
  const int percent = Progress.value_or(0);
  m_SercertInfoFrame->Comp<ProgressBar>("PlanBar"_n).SetValue(percent / 100.0);
  m_SercertInfoFrame->Comp<Label>("PlanLab"_n).SetText(text::Format("%d%%", {percent}));
}

void SecretInfo::IsClickBtn(bool isOpen) {
  if (m_SercertInfoFrame) m_SercertInfoFrame->Comp("Board"_n).SetVisible(isOpen);
}
