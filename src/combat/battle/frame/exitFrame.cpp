/*
 * Runs the pause with its two tabs, and the frame that introduces the hero's skills.
 * clsCombatExitFrame builds a tab's panel when it is first opened and hands it a callback; closing
 * by the panel or by the frame's own button goes through the same fade, after which the frame's
 * caller is told. The settings panel works on a copy of the values, which its buttons change and
 * UpdateUI draws, and writes them back on saving. The frames read the stage, the roster and the
 * HUD of the current battle, so they need one to be there.
 */
#include "combat/battle/frame/exitFrame.h"

#include <algorithm>
#include <utility>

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
  // Tabs count from 1, the array from 0. A panel is kept and only hidden when the other tab opens,
  // so choices not yet saved are still there on return.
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
  // The shade keeps a second press from starting another fade. Running actions are stopped next,
  // so that none works against the fade, and IfAlive drops the callback if the frame goes before
  // the fade ends.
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
    // Leaving is confirmed first while a boss lives, in a duel or in a team. A boss already dead
    // does not count, and an ordinary stage played alone is left at once.
    const bool costs = roster().FindIf(isBoss) || stage::Traits().isArenaLike ||
                       stage::IsSyncPVPStage() || stage::IsInTeam();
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
    // A stage with stars gives each row its own goal. Without them only row 1 is filled, by the
    // fixed text for a trial or by the row's WinEventStr, and the empty rows are hidden.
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

// A row of the panel: where the choice is kept, and the word of its widgets.
struct Choice {
  Name kept;  // a variable of clsSettingData
  std::string word;
  std::vector<Value> steps = {};  // none: it is a switch
  int usual = 0;                  // the step that shows when the choice is none of them
};

std::vector<Value> Volumes() {
  return {SettingDataMgr::VOLUME.begin(), SettingDataMgr::VOLUME.end()};
}

// The order of the steps is the order of the buttons: LOW belongs to BtnFrame1, MID to BtnFrame2.
// The usual step counts from 1 as the buttons do, so 4 is the fourth volume.
const std::vector<Choice> kChoices{
    {"FrameQuality"_n,
     "Frame",
     {+SettingDataMgr::LOW, +SettingDataMgr::MID, +SettingDataMgr::HIGH, +SettingDataMgr::PERFECT},
     SettingDataMgr::HIGH},
    {"BgMusicVolume"_n, "BgMusic", Volumes(), 4},
    {"SoundVolume"_n, "Sound", Volumes(), 4},
    {"VideoVolume"_n, "Voice", Volumes(), 4},
    {"PowerSaving"_n, "PowerSaving"},
};

}  // namespace

void clsCombatSystemSettingPanel::OnCreate(FrameCallback CallBack) {
  clsCompBaseUI::OnCreate("combat/combatExitSettingUI");
  // m_Pending runs parallel to kChoices, and an index into one serves for the other. It must be
  // full before UpdateUI reads it.
  for (const Choice& choice : kChoices) {
    m_Pending.push_back(settingDataMgr().SettingData.GetByName(choice.kept));
  }
  for (std::size_t i = 0; i < kChoices.size(); ++i) {
    const auto offer = [this, i](Name button, const Value& value) {
      // Index and value are captured by copy, for the click comes long after the loop has ended.
      // It changes the pending value alone, and the setting itself stays as it was.
      OnClick(button, [this, i, value] {
        m_Pending[i] = value;
        UpdateUI();
      });
    };
    const auto& [kept, word, steps, usual] = kChoices[i];
    for (std::size_t step = 0; step < steps.size(); ++step) {
      offer(Numbered("Btn" + word, static_cast<int>(step) + 1), steps[step]);
    }
    if (!steps.empty()) continue;
    offer("BtnOpen" + word, true);
    offer("BtnClose" + word, false);
  }
  OnClick("BtnSave"_n, [this, close = std::move(CallBack)] {
    Apply();
    close();
  });
  const int best = settingDataMgr().SettingData.GetServerRecommendQuality();
  // The recommended quality is used as a button number. If there is no such button, the label
  // stays hidden.
  const Ref<Node> recommended = GetCompsByName(Numbered("BtnFrame", best));
  Show("BestLab"_n, recommended.Alive());
  if (recommended) Comp("BestLab"_n).SetPosition(recommended->GetPosition().x + 40, -22);
  UpdateUI();
}

void clsCombatSystemSettingPanel::UpdateUI() {
  for (std::size_t i = 0; i < kChoices.size(); ++i) {
    const auto& [kept, word, steps, usual] = kChoices[i];
    if (steps.empty()) {
      const bool isOn{m_Pending[i]};
      Show("ImageOpen" + word, isOn);
      Show("ImageClose" + word, !isOn);
      continue;
    }
    const auto found = std::ranges::find(steps, m_Pending[i]);
    // Buttons count from 1: a value found at index 2 checks the third. A stored value that matches
    // no step checks the usual one, but m_Pending keeps it, so saving without a choice writes it
    // back unchanged.
    const int chosen = found == steps.end() ? usual : static_cast<int>(found - steps.begin()) + 1;
    for (int step = 1; std::cmp_less_equal(step, steps.size()); ++step) {
      Comp<CheckButton>(Numbered("Btn" + word, step)).SetCheck(step == chosen);
      Show(Numbered("Lab" + word, step), step != chosen);
    }
  }
}

void clsCombatSystemSettingPanel::Apply() const {
  for (std::size_t i = 0; i < kChoices.size(); ++i) {
    // All the values are set before the one save and the one ApplyAll, so neither works with a
    // half-changed set.
    const bool isKept = settingDataMgr().SettingData.SetByName(kChoices[i].kept, m_Pending[i]);
    Assert(isKept, "no setting " + kChoices[i].kept.Str());
  }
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
    // The place moves on even when a slot has no skill, so each slot keeps its row: without a
    // FirstSkill, row 2 is hidden and SecondSkill still stands in row 3.
    Show(Numbered("Row", ++place), skill);
    if (!skill) continue;
    AddIcon(&Comp(Numbered("Icon", place)), skill->SkillBtnIcon);
    SetText(Numbered("NameLab", place), skill->name);
    SetText(Numbered("DescLab", place), skill->Desc);
  }
}
