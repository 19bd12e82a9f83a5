// The player's controls, the HUD and the AI.

#include "combat/battle/combatScene.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/battle/input/touchMgr.h"
#include "combat/battle/lockOn.h"
#include "combat/fighter/fighter.h"
#include "drama/command/dramaStep.h"
#include "drama/dramaPlayer.h"

namespace {

void StopAi(DramaStep& step) {
  step.player.HoldAi(true);
  step.done();
}

void ResumeAi(DramaStep& step) {
  step.player.HoldAi(false);
  step.done();
}

// Without a word it turns over.
void SetAutoLock(DramaStep& step, std::optional<bool> on) {
  if (clsCombatScene* const battle = CurBattle()) {
    battle->lockOn().SetAutoLock(on);
  }
  step.done();
}

void ShowUI(DramaStep& step) {
  if (clsTouchMgr* const touch = SceneTouchMgr()) touch->SetVisible(true);
  step.player.PlaceSkipBtn(CurBattle() != nullptr);
  step.done();
}

void HideUI(DramaStep& step) {
  if (clsTouchMgr* const touch = SceneTouchMgr()) {
    touch->SetVisible(false);
    touch->CancelCurTouch();
  }
  step.player.PlaceSkipBtn(false);
  step.done();
}

void EnableTouch(DramaStep& step, bool on) {
  if (clsTouchMgr* const touch = SceneTouchMgr()) {
    if (!on) touch->CancelCurTouch();
    touch->EnableTouch(on);
  }
  step.done();
}

// The radar, for as long as it shows.
clsCombatMap* RadarInSight(const DramaStep& step) {
  clsCombatScene* const battle = step.isSkipped ? nullptr : CurBattle();
  clsCombatMap* const radar = battle ? battle->hud().maps.GetRadar() : nullptr;
  return radar && radar->GetSheet()->IsShown() ? radar : nullptr;
}

void MimiMapMove(DramaStep& step, Name alias) {
  clsCombatMap* const radar = RadarInSight(step);
  radar ? radar->MoveToFighter(alias, step.done) : step.done();
}

void MimiMapMove2(DramaStep& step, Vec2 Pos) {
  clsCombatMap* const radar = RadarInSight(step);
  radar ? radar->MoveToPos(Pos, step.done) : step.done();
}

}  // namespace

void AddControlCommands(RuleBook<DramaStep>& book) {
  book.Add<StopAi>("暂停AI");
  book.Add<ResumeAi>("恢复AI");
  book.Add<SetAutoLock>("开启自动锁怪");
  book.Add<ShowUI>("显示UI界面");
  book.Add<HideUI>("隐藏UI界面");
  book.Add<EnableTouch>("允许/禁止点击");
  book.Add<MimiMapMove>("小地图移动", {""});
  book.Add<MimiMapMove2>("小地图移动2", {Table::List({0, 0})});
}
