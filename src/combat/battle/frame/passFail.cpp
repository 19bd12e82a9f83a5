#include "combat/battle/frame/passFail.h"

#include <tuple>

#include "base/global.h"
#include "combat/battle/hud/hudWidgets.h"
#include "combat/battle/stage/leave.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/stage/stageRow.h"
#include "core/math.h"
#include "core/text.h"
#include "record/userMgr.h"
#include "screen/render/audio.h"
#include "screen/view/services.h"

namespace {

void LeaveLost(bool* shortcut = nullptr) {
  if (stage::InstMgr().run.end.IsAsking()) return;
  global().Mercenaries = global().Weapon = global().Skill = false;  // of a refused try
  if (shortcut) *shortcut = true;
  stage::Leave(shortcut ? stage::LeaveFrom::Growth : stage::LeaveFrom::Failure);
}

// Those of open features with a view, side by side, as long as there is something to gain.
void OfferShortcuts(const clsStageFrame& frame) {
  constexpr double kPitch = 156;
  const std::tuple<Name, int, std::string_view, bool*> shortcuts[] = {
      {"Btn1"_n, 5, "", &global().Mercenaries},
      {"Btn2"_n, 8, "武器", &global().Weapon},
      {"Btn3"_n, 7, "技能", &global().Skill}};
  int shown = 0;
  for (const auto& [button, feature, way, flag] : shortcuts) {
    const bool isOpen = frame.CanLead(button) &&
                        Client::Current().Get<FuncOpenService>().IsFuncOpen(feature) &&
                        !Client::Current().Get<MercenaryService>().IsAtTop(way);
    frame.Show(button, isOpen);
    frame.OnClick(button, [flag = flag] { LeaveLost(flag); });
    frame.Comp(button).SetPosition(kPitch * shown, 0);
    shown += isOpen;
  }
  frame.Comp("Ways"_n).SetPosition(math::GetCenterStartX(shown, kPitch, 0), 6);
}

// Whoever still stands was not too weak, but too slow.
bool IsOutOfTime() {
  const StageRow* const row = stage::InstMgr().GetCurStageCfg();
  return row && row->TimeLimit > 0 && !row->RunAwayNum && !stage::IsPVPStage() && global().Hero &&
         global().Hero->GetHp() > 0;
}

// What the player can do better; empty = what the layout says.
std::string AdviceFor() {
  constexpr int kFar = 3;
  if (IsOutOfTime()) return "时间到了，下次直奔目标吧";
  const StageRow* const row = stage::InstMgr().GetCurStageCfg();
  const clsUserData* const hero = UserMgr().Hero();
  const int above = row && hero ? row->Level - hero->GetLevel() : 0;
  return above < kFar ? "" : text::Format("敌人比你高%d级，提升实力后再来挑战吧", {above});
}

}  // namespace

StageFrame NewPassFail() {
  constexpr int kFlash = 40113, kSound = 2116;
  StageFrame made = std::make_unique<clsStageFrame>();
  clsStageFrame& frame = *made;
  frame.Build("passFailUI", [&frame] {
    if (!frame.HasTimer("Opening"_n)) LeaveLost();
  });
  frame.Show("Node1"_n, false);
  frame.Show("TypeLab"_n, stage::Traits().isSecret);
  frame.Show("Advice"_n, !stage::IsPrologue());  // which goes on all the same
  if (const std::string advice = AdviceFor(); !advice.empty()) frame.SetText("Advice"_n, advice);
  OfferShortcuts(frame);
  AddPassingFlash(&frame.Comp("Node2"_n), kFlash);
  frame.CreateTimer("Opening"_n, 1.5, false, [&frame] {
    frame.Show("Node1"_n, true);
    frame.Pulse("Lab1"_n, 2.0 / 3);
    audio().PlayUISound(kSound);
  });
  return made;
}
