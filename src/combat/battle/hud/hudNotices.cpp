#include "combat/battle/hud/hudNotices.h"

#include "base/setting.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/battle/input/presses.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/battle/stageFrames.h"
#include "combat/skill/skillInfo.h"
#include "core/math.h"
#include "link/pingMgr.h"
#include "record/messageMgr.h"
#include "record/sheetRows.h"

namespace {

Action WaitFrames(int count) { return action::Delay(count * Const::FPS_TIME); }

Action ShowAction(const Ref<Node>& node, bool on) {
  return action::Call([=] { node->SetVisible(on); });
}

// It shows for so long and fades.
void ShowForSeconds(const Ref<Node>& node, double seconds) {
  node->StopActions();
  node->SetVisible(true);
  node->SetAlpha(255);
  node->RunAction(
      action::Sequence({action::Delay(seconds), action::FadeTo(0.4, 0), ShowAction(node, false)}));
}

}  // namespace

void HudNotices::InitUi() {
  PingMgr().AddEvent("clsCombatScene"_n, {"CurrentPing"_n},
                     [this](const Raised& ping) { ShowPing(ping[0].Number()); });
  m_Hud.Scene().AddEvent("clsCombatScene_Fetter"_n, {"FETTER_DAMAGE_ST"_n},
                         [this](const Raised& start) {
                           ShowComboView(start[0]["MId1"_n].Int(), start[0]["MId2"_n].Int());
                         });
}

void HudNotices::OnHide() {
  PingMgr().RemoveEvent("clsCombatScene"_n);
  m_Hud.Scene().RemoveEvent("clsCombatScene_Fetter"_n);
  m_Hud.Scene().RemoveTimer("PlayStageLineEffect"_n);
  CloseSkillTipsFrame();
  Destroy(m_FetterNode);
}

// ---- The stage begins

void HudNotices::OnStageStart(const StageRow& stage) {
  if (stage.TypeFlashId) {
    m_Hud.Scene().RemoveTimer("PlayStageLineEffect"_n);
    m_Hud.Scene().CreateTimer("PlayStageLineEffect"_n, 0.5, false, [this, id = stage.TypeFlashId] {
      AddPassingFlash(m_Hud.Layer(), id, BattleHud::kCentre);
    });
  }
  ShowGoal();
  if (stage.IsPlayTypeFlash) PlayTypeFlash(stage);
}

void HudNotices::ShowGoal() {
  const StageRow* const stage = stage::InstMgr().GetCurStageCfg();
  if (!stage || stage->WinEventStr.empty() || stage::InstMgr().run.end.Verdict()) return;
  m_Hud.Fill("WinInfoLab"_n, {stage->WinEventStr});
  ShowForSeconds(m_Hud.Find("WinInfoFrame"_n), 3);
}

void HudNotices::PlayTypeFlash(const StageRow& stage) {
  constexpr int kFlash = 1785;
  const Ref<Node> banner = m_Hud.Find("PlayTypeNode"_n), holder = m_Hud.Find("TypeFlashNode"_n);
  const Ref<Node> plate = m_Hud.Find("PlayTypePlate"_n);
  const Ref<Label> name = m_Hud.Find<Label>("PlayTypeName"_n);
  const Ref<Label> text = m_Hud.Find<Label>("PlayTypeStr"_n);
  banner->SetVisible(true);
  name->SetText(stage.PlayTypeName);
  text->SetText(stage.PlayTypeStr);
  plate->SetVisible(false);
  name->SetVisible(false);
  text->SetVisible(false);
  const Ref<Flash> flash = AddPassingFlash(holder, kFlash);
  if (!stage.PlayTypeIcon.Empty()) {
    flash->SwapTexture("images/fire/gkaui_a.png", PicturePath(stage.PlayTypeIcon));
  }
  banner->RunAction(action::Sequence(
      {WaitFrames(30), ShowAction(plate, true), ShowAction(name, true), ShowAction(text, true),
       action::Delay(CONST()["COMBAT_CONST"_n]["COMBO_INTERVAL"_n].Number(2)),
       action::Call([holder] { holder->RemoveAllChild(); }), ShowAction(banner, false)}));
}

void HudNotices::OnMonsterFights(int MonsterId) const {
  const StageRow* const stage = stage::InstMgr().GetCurStageCfg();
  if (!stage || stage->PlayTypeMonster != MonsterId) return;
  MessageMgr().ShowMessage(stage->PlayTypeName + "：" + stage->PlayTypeStr,
                           clsMessageMgr::kCombatInfo);
}

// ---- Skills

void HudNotices::ShowSkillTipsFrame(HudButton tips) {
  if (m_SkillTipsFrame || m_Hud.Scene().frames().IsEvaluating()) return;
  const int SkillNum = static_cast<int>(tips) - static_cast<int>(HudButton::FirstTips) + 1;
  if (SkillNum < 1) return;
  const SkillInfo* const skill = SkillNum <= 4
                                     ? m_Hud.FindToldSkill(static_cast<SkillSlot>(SkillNum))
                                     : m_Hud.exSkills.FindSkill(SkillNum - 4);
  if (!skill) return;
  m_SkillTipsFrame = NewHudPanel("skillTips", m_Hud.Layer());
  const Vec2 topButton = m_Hud.Find("FinalSkillBtn"_n)->GetPosition();
  m_SkillTipsFrame->SetPosition(topButton.x, topButton.y);
  m_SkillTipsFrame->Comp<Label>("NameLab"_n).SetText(skill->name);
  m_SkillTipsFrame->Comp<Label>("DescLab"_n).SetText(skill->Desc);
  AddIcon(&m_SkillTipsFrame->Comp("Icon"_n), skill->SkillBtnIcon);
}

void HudNotices::PlayFetterShowBySkillId(int SkillId, Closure<void()> CallBack) {
  constexpr int kBackFlash = 40173, kFrontFlash = 40172;
  if (!SkillId || !m_Hud.Layer()) return CallBack();
  if (!m_FetterNode) m_FetterNode = NewHudPanel("fetterBanner", m_Hud.Layer());
  const Ref<Node> window = &m_FetterNode->Comp("Window"_n);
  Node& icons = m_FetterNode->Comp("IconPanel"_n);
  window->SetVisible(false);
  icons.RemoveAllChild();
  const SkillInfo* const skill = SkillInfo::kTable.Find(SkillId);
  if (skill && !skill->FetterSkillHead.Empty()) {
    AddSprite(&icons, skill->FetterSkillHead)
        ->SetPosition(skill->FetterIconPos.x, skill->FetterIconPos.y);
  }
  icons.SetPosition(-10, 0);
  icons.StopActions();
  icons.RunAction(action::Sequence(
      {WaitFrames(16), ShowAction(window, true), action::MoveTo(36 * Const::FPS_TIME, 10, 0),
       ShowAction(window, false), WaitFrames(8), action::Call(std::move(CallBack))}));
  AddPassingFlash(&m_FetterNode->Comp("BackFlash"_n), kBackFlash);
  AddPassingFlash(&m_FetterNode->Comp("FrontFlash"_n), kFrontFlash);
}

void HudNotices::ShowComboView(int MId1, int MId2) {
  const auto nameOf = [](int id) {
    const MercenarySheetRow* const row = MercenarySheetRow::kTable.Find(id);
    return row ? row->fields["Name"_n] : Value("");
  };
  m_Hud.Fill("ComboLab"_n, {nameOf(MId1), nameOf(MId2)});
  ShowForSeconds(m_Hud.Find("ComboView"_n), 1.5);
}

// ---- The network

void HudNotices::ShowPing(double ms) {
  m_Hud.Fill("LabPing"_n, {math::Round(ms)});
  m_Hud.ShowNode("LabPing"_n, true);
  HandleWifiStatus(ms);
}

void HudNotices::HandleWifiStatus(std::optional<double> PingTime) {
  const Ref<Node> holder = m_Hud.Find("WifiIcon"_n);
  holder->RemoveAllChild();
  const Name icons[] = {"主界面新_wift图标1"_n, "主界面新_wift图标2"_n, "主界面新_wift图标3"_n};
  AddIcon(holder, icons[WifiBars(PingTime.value_or(200)) - 1]);
}
