#include "combat/battle/frame/exitFrame.h"

#include "combat/battle/combatScene.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/battle/stage/leave.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/battle/stageFrames.h"
#include "combat/battle/statistics/combatDataComp.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"
#include "combat/skill/skillInfo.h"
#include "host/gui/buttons.h"
#include "record/sheetRows.h"
#include "screen/view/settingDataMgr.h"
#include "screen/widget/comp2DActionDataMgr.h"
#include "screen/widget/fontStyle.h"

// ---- The frame

void clsCombatExitFrame::OnCreate(FrameCallback CallBack) {
  m_CallBack = std::move(CallBack);
  Build("combatExitFrameUI");
  for (const int tab : {1, 2}) OnClick(Numbered("CheckBtn", tab), [this, tab] { OnTouch(tab); });
  OnClick("m_CloseBtn"_n, [this] { FadeAndClose(); });
  OnTouch(1);
}

void clsCombatExitFrame::OnDestroy() {
  for (auto& panel : m_Panels) Destroy(panel);
  clsStageFrame::OnDestroy();
}

void clsCombatExitFrame::OnTouch(int Num) {
  if (!m_Panels[Num - 1]) {
    m_Panels[Num - 1] = NewPanel(Num);
    m_Panels[Num - 1]->JoinIn(&Comp("SonPanel"_n));
  }
  for (const int tab : {1, 2}) {
    SetFontStyle(&Comp<Label>(Numbered("CheckLab", tab)), tab == Num ? "t1"_n : "t7"_n);
    Comp<CheckButton>(Numbered("CheckBtn", tab)).SetCheck(tab == Num);
    if (m_Panels[tab - 1]) m_Panels[tab - 1]->SetVisible(tab == Num);
  }
}

std::unique_ptr<clsCompBaseUI> clsCombatExitFrame::NewPanel(int Num) {
  const FrameCallback close = [this] { FadeAndClose(); };
  if (Num == 1) return NewFrame<clsCombatWarNewsPanel>(close);
  return NewFrame<clsCombatSystemSettingPanel>(close);
}

void clsCombatExitFrame::FadeAndClose() {
  CreateShade();  // over its own buttons
  GetUiParent()->StopActions();
  Comp2DActionDataMgr::GeneralGradientDisappear(GetUiParent(), IfAlive(this, m_CallBack));
}

// ---- War news

void clsCombatWarNewsPanel::OnCreate(FrameCallback CallBack) {
  clsCompBaseUI::OnCreate("combat/combatWarNewsPanelUI");
  OnClick("Btn1"_n, [] {
    const FrameCallback leave = [] { stage::Leave(stage::LeaveFrom::Exit); };
    const auto isBoss = [](const clsBaseFighter& other) {
      return other.IsBoss() && other.IsAlive();
    };
    const bool costs = roster().FindIf(isBoss) || stage::IsSyncPVPStage() || stage::IsInTeam();
    costs ? CurBattle()->frames().ShowExitConfirm(leave) : leave();
  });
  OnClick("Btn2"_n, std::move(CallBack));
  InitInfo();
}

void clsCombatWarNewsPanel::InitInfo() {
  const clsCombatDataComp* const sums = HeroCombatData();
  Fill("MoneyLab"_n, {sums ? sums->GetMoneyNum() : 0});
  for (const Name part : {"MoneyIcon"_n, "MoneyLab"_n}) Show(part, stage::Traits().BringsCoins());
  const StageRow* const row = stage::InstMgr().GetCurStageCfg();
  if (!row) return;
  SetText("StageName"_n, row->name);
  const bool isTrial = row->type == STAGE_TRIAL_TYPE;
  const bool hasStars = !isTrial && !row->StarText(1).empty();
  for (int star = 1; star <= StageRow::kStars; ++star) {
    const std::string goal = hasStars   ? row->StarText(star)
                             : star > 1 ? ""
                             : isTrial  ? "杀死怪物"
                                        : row->WinEventStr;
    SetText(Numbered("StarLab", star), goal);
    Show(Numbered("Row", star), !goal.empty());
    Show(Numbered("Image", 9 + star), hasStars);
  }
}

// ---- Settings

namespace {

constexpr int kSettingSteps = 4;

}  // namespace

void clsCombatSystemSettingPanel::OnCreate(FrameCallback CallBack) {
  clsCompBaseUI::OnCreate("combat/combatExitSettingUI");
  const auto offer = [this](Name button, auto& pending, auto value) {
    OnClick(button, [this, &pending, value] {
      pending = value;
      UpdateUI();
    });
  };
  for (int step = 1; step <= kSettingSteps; ++step) {
    const double volume = SettingDataMgr::VOLUME[step - 1];
    offer(Numbered("BtnFrame", step), m_Frame, SettingDataMgr::LOW + step - 1);
    offer(Numbered("BtnBgMusic", step), m_BgMusic, volume);
    offer(Numbered("BtnSound", step), m_Sound, volume);
    offer(Numbered("BtnVoice", step), m_Voice, volume);
  }
  offer("BtnOpenPowerSaving"_n, m_PowerSaving, true);
  offer("BtnClosePowerSaving"_n, m_PowerSaving, false);
  OnClick("BtnSave"_n, [this, close = std::move(CallBack)] {
    Apply();
    close();
  });
  Init();
  UpdateUI();
}

void clsCombatSystemSettingPanel::Init() {
  const clsSettingData& stored = settingDataMgr().SettingData;
  m_Frame = stored.GetFrameQuality();
  m_BgMusic = stored.GetBgMusicVolume();
  m_Sound = stored.GetSoundVolume();
  m_Voice = stored.GetVideoVolume();
  m_PowerSaving = stored.GetPowerSaving();
}

void clsCombatSystemSettingPanel::UpdateUI() {
  const bool isKnown = m_Frame >= SettingDataMgr::LOW && m_Frame <= SettingDataMgr::PERFECT;
  ShowStep("Frame", isKnown ? m_Frame : SettingDataMgr::HIGH);
  const int best = settingDataMgr().SettingData.GetServerRecommendQuality();
  const Ref<Node> recommended = GetCompsByName(Numbered("BtnFrame", best));
  Show("BestLab"_n, recommended.Alive());
  if (recommended) Comp("BestLab"_n).SetPosition(recommended->GetPosition().x + 40, -22);
  ShowStep("BgMusic", SettingDataMgr::VOLUME2Index(m_BgMusic).value_or(kSettingSteps));
  ShowStep("Sound", SettingDataMgr::VOLUME2Index(m_Sound).value_or(kSettingSteps));
  ShowStep("Voice", SettingDataMgr::VOLUME2Index(m_Voice).value_or(kSettingSteps));
  Show("ImageOpenPowerSaving"_n, m_PowerSaving);
  Show("ImageClosePowerSaving"_n, !m_PowerSaving);
}

void clsCombatSystemSettingPanel::ShowStep(const std::string& row, int chosen) {
  for (int step = 1; step <= kSettingSteps; ++step) {
    Comp<CheckButton>(Numbered("Btn" + row, step)).SetCheck(step == chosen);
    Show(Numbered("Lab" + row, step), step != chosen);
  }
}

void clsCombatSystemSettingPanel::Apply() const {
  clsSettingData& stored = settingDataMgr().SettingData;
  stored.SetFrameQuality(m_Frame);
  stored.SetBgMusicVolume(m_BgMusic);
  stored.SetSoundVolume(m_Sound);
  stored.SetVideoVolume(m_Voice);
  stored.SetPowerSaving(m_PowerSaving);
  settingDataMgr().SaveSetting();
  settingDataMgr().ApplyAll();
}

// ---- The introduction

void clsRoleIntroduceFrame::OnCreate(int MercenaryId, FrameCallback onClose) {
  using enum SkillSlot;
  Build("roleIntroduce", std::move(onClose));
  if (const MercenarySheetRow* const row = MercenarySheetRow::kTable.Find(MercenaryId)) {
    SetText("NameLab"_n, row->fields["Name"_n].Text());
  }
  int place = 0;
  for (const SkillSlot slot : {BaseSkill, FirstSkill, SecondSkill, ThirdSkill, FinalSkill}) {
    const SkillInfo* const skill = CurBattle()->hud().FindToldSkill(slot);
    Show(Numbered("Row", ++place), skill);
    if (!skill) continue;
    AddIcon(&Comp(Numbered("Icon", place)), skill->SkillBtnIcon);
    SetText(Numbered("NameLab", place), skill->name);
    SetText(Numbered("DescLab", place), skill->Desc);
  }
}
