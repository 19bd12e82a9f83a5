#include "combat/indicator/faintBar.h"

#include "screen/widget/resMgr.h"
#include "world/overhead/widgets.h"

void clsFaintBar::OnCreate(double MaxFaintVal) {
  constexpr int kArmourFlash = 10031;
  clsComp2D::OnCreate();
  const Ref<Node> wide = overhead::AddPanel(GetUiParent());
  wide->SetScaleX(1.1);
  overhead::AddSprite(wide, "BOSS护甲值底图"_n);
  m_BarEnable = overhead::AddBar(wide, "BOSS护甲值2"_n, MaxFaintVal);
  m_BarDisable = overhead::AddBar(wide, "BOSS护甲值2"_n, MaxFaintVal);
  m_BarDisable->SetValue(0);

  const auto [flash, clip] = resMgr().CreateGuiFlash(kArmourFlash);
  AddChild(flash);
  m_BarFlash = flash;
  m_BarFlashName = clip;
}

void clsFaintBar::Active(bool IsActive) {
  if (m_CountDown || std::exchange(m_IsActive, IsActive) == IsActive) return;
  m_BarEnable->SetVisible(IsActive);
  m_BarDisable->SetVisible(!IsActive);
  m_BarFlash->SetVisible(!IsActive);
  if (IsActive) return m_BarFlash->Stop();
  m_BarDisable->SetValue(0);
  m_BarFlash->Play(m_BarFlashName, false);
}

void clsFaintBar::OnFaintCountDown(double seconds) {
  Active(false);
  m_CountDown = true;
  m_BarFlash->Play(m_BarFlashName, true);

  const double full = m_BarEnable->GetMaxValue();
  const auto recover = [this, full] {
    OnFaintValChange(full);
    m_CountDown = false;
    Active(true);
  };
  m_BarDisable->StopActions();
  m_BarDisable->RunAction(
      action::Sequence({action::ProgressTo(seconds, full), action::Call(IfAlive(this, recover))}));
}
