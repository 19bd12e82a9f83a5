#include "combat/battle/frame/passFail.h"

#include "base/global.h"
#include "combat/battle/hud/hudWidgets.h"
#include "combat/battle/stage/leave.h"
#include "combat/battle/stage/stage.h"
#include "core/math.h"
#include "screen/render/audio.h"
#include "screen/view/services.h"
#include "screen/view/uiMgr.h"

void clsPassFail::OnCreate() {
  Build("passFailUI", [this] { LeaveStage(); });
  Show("Node1"_n, false);
  Show("TypeLab"_n, stage::Traits().isSecret);
  Show("Advice"_n, !stage::IsPrologue());  // which goes on all the same
  OfferShortcuts();
}

// Those of open features with a view, side by side.
void clsPassFail::OfferShortcuts() {
  constexpr double kPitch = 156;
  const struct {
    Name button;
    int feature;
    Name view;
    bool* flag;
  } shortcuts[] = {{"Btn1"_n, 5, "MercenarynewView"_n, &global().Mercenaries},
                   {"Btn2"_n, 8, "WeaponnewView"_n, &global().Weapon},
                   {"Btn3"_n, 7, "SkillMainView"_n, &global().Skill}};
  std::vector<Node*> shown;
  for (const auto& shortcut : shortcuts) {
    const bool isOpen = uiMgr().IsOffered(shortcut.view) &&
                        Client::Current().Get<FuncOpenService>().IsFuncOpen(shortcut.feature);
    Show(shortcut.button, isOpen);
    OnClick(shortcut.button, [this, flag = shortcut.flag] { LeaveStage(flag); });
    if (isOpen) shown.push_back(&Comp(shortcut.button));
  }
  double x = math::GetCenterStartX(static_cast<int>(shown.size()), kPitch, 0);
  for (Node* const button : shown) {
    button->SetPosition(x, button->GetPosition().y);
    x += kPitch;
  }
}

void clsPassFail::ShowFrame() {
  constexpr int kFlash = 40113, kSound = 2116;
  AddPassingFlash(&Comp("Node2"_n), kFlash);
  CreateTimer("ShowFrame"_n, 1.5, false, [this] {
    m_PlayEnd = true;
    Show("Node1"_n, true);
    Pulse("Lab1"_n, 2.0 / 3);
    audio().PlayUISound(kSound);
  });
}

void clsPassFail::LeaveStage(bool* shortcut) {
  if (!m_PlayEnd || stage::InstMgr().run.end.IsAsking()) return;
  global().Mercenaries = global().Weapon = global().Skill = false;  // of a refused try
  if (shortcut) *shortcut = true;
  stage::Leave(shortcut ? stage::LeaveFrom::Growth : stage::LeaveFrom::Failure);
}
