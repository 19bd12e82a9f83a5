#include "combat/battle/hud/numberedButtons.h"

#include "base/setting.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/hud/battleHud.h"
#include "host/gui/buttons.h"
#include "screen/scene/services.h"

namespace {

Ref<Button> NumberedButton(const BattleHud& hud, std::size_t index) {
  return hud.FindOptional<Button>("Btn" + std::to_string(index + 1));
}

}  // namespace

void NumberedButtons::DisableAllBtn() {
  for (std::size_t i = 0; i < kButtons; ++i) {
    const Ref<Button> button = NumberedButton(m_Hud, i);
    m_PreBtnState[i] = button->IsEnabled();
    button->SetEnabled(false);
  }
}

void NumberedButtons::RestoreAllBtn() {
  for (std::size_t i = 0; i < kButtons; ++i) NumberedButton(m_Hud, i)->SetEnabled(m_PreBtnState[i]);
}

void NumberedButtons::InitZhaoShiBtn() {
  const Ref<Node> button = m_Hud.Find("Btn6"_n);
  if (!button) return;
  m_ZhaoShiProgress = std::make_unique<clsCircleProgress>();
  m_ZhaoShiProgress->OnCreate("通用_技能进度条图", button->GetSize().w / 2, CIRCLE_DIR::TOP_LEFT);
  m_ZhaoShiProgress->SetMaxValue(CONST()["ZHAOSHI_CD"_n].Number());
  m_ZhaoShiProgress->JoinIn(button);
  m_Hud.Find("ZhaoShiCountLab"_n)->Bind2Top();
  UpdateZhaoShiBtn(-1);
}

void NumberedButtons::UpdateZhaoShiBtn(std::optional<int> CountDown,
                                       const std::string& BtnResFile) {
  if (!m_ZhaoShiProgress) return;
  const Ref<Button> button = m_Hud.Find<Button>("Btn6"_n);
  if (!BtnResFile.empty()) {
    const Ref<Sprite> picture = m_Hud.Find<Sprite>("Image23"_n);
    picture->SetTexture(BtnResFile);
    picture->SetSize(button->GetSize().w, button->GetSize().h);
    picture->SetDrawFlag(DrawFlag::Blended);
  }
  if (!CountDown) return;
  button->SetAlpha(*CountDown < 0 ? 0 : 255);  // there is nothing to repeat yet
  button->SetEnabled(*CountDown == 0);
  m_ZhaoShiProgress->SetValue(std::max(*CountDown, 0));
  m_Hud.ShowNode("ZhaoShiCountLab"_n, *CountDown > 0);
  m_Hud.Fill("ZhaoShiCountLab"_n, {*CountDown});
}

// Not while the battle rests, or over a cut-scene, which keeps the buttons disabled.
void NumberedButtons::WaitForMove(int seconds) {
  clsCombatScene& scene = m_Hud.Scene();
  UpdateZhaoShiBtn(seconds);
  if (seconds <= 0) return;
  scene.CreateTimer("Move"_n, 1, false, [this, &scene, seconds] {
    const bool isHeld = scene.IsPause() || drama().IsPlaying();
    WaitForMove(isHeld ? seconds : seconds - 1);
  });
}

void NumberedButtons::CleanZhaoShiBtn() {
  m_Hud.Scene().RemoveTimer("Move"_n);
  Destroy(m_ZhaoShiProgress);
  m_PreBtnState.reset();
}
