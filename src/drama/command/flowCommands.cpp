// Time, the battle's course, and waits for what happens in it.

#include <algorithm>
#include <cmath>

#include "base/client.h"
#include "base/const.h"
#include "base/debugPrint.h"
#include "base/extension/snapshot.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/stage/leave.h"
#include "core/text.h"
#include "drama/command/dramaStep.h"
#include "drama/dramaPlayer.h"
#include "screen/view/settingDataMgr.h"
#include "screen/widget/compBaseUI.h"
#include "world/object/clsSceneObj.h"

namespace {

clsSceneObj* FightingHero() { return CurBattle() ? BoundHero() : nullptr; }

void Wait(DramaStep& step, const Value& frames) {
  step.isSkipped ? step.done() : step.After(frames.Number(1) * Const::FPS_TIME, step.done);
}

void PauseGame(DramaStep& step) {
  if (!step.isSkipped) step.player.HoldBattle(true);
  step.done();
}

void ResumeGame(DramaStep& step) {
  step.player.HoldBattle(false);
  step.done();
}

void TimeScale(DramaStep& step, double Scale) {
  const double bounded = std::clamp(Scale, 0.05, 20.0);
  if (bounded != Scale) {
    XDEBUG("drama"_n, text::Format("时间缩放[%g]超出范围,改为[%g]", {Scale, bounded}));
  }
  if (!step.isSkipped) host().time.SetTimeScale(bounded);
  step.done();
}

void WaitDramaEvent(DramaStep& step, Name EventName) {
  if (step.isSkipped || !FightingHero()) return step.done();
  const Ref<clsCombatScene> battle = CurBattle();
  const std::string key = "DramaEvent_" + EventName.Str();
  battle->RemoveEvent(key);
  battle->AddEvent(key, {"DRAMA_EVENT"_n}, [EventName, done = step.done](const Raised& raised) {
    if (raised[0] == EventName) done();
  });
  step.UndoWhenLeft([battle, key] {
    if (battle) battle->RemoveEvent(key);
  });
}

void WaitBackwave(DramaStep& step) {
  const Ref<clsSceneObj> hero = FightingHero();
  if (step.isSkipped || !hero) return step.done();
  hero->progress.SetBackwaveCallback(step.done);
  step.UndoWhenLeft([hero] {
    if (hero) hero->progress.SetBackwaveCallback({});
  });
}

void WaitFighterStatus(DramaStep& step, Name State) {
  if (step.isSkipped || !FightingHero() || !FindState(State)) return step.done();
  step.Every(0, [State, done = step.done] {
    if (!FightingHero() || FightingHero()->GetCurState() == State) done();
  });
}

// It leads into the city, or on to the story. Only the prologue has such an end.
void DramaStageFinish(DramaStep& step, int /*StageId*/) {
  if (stage::IsPrologue()) stage::FinishPrologue();
  step.done();
}

void StageSnapshot(DramaStep& step) {
  snapshot().StageSnapshot();
  step.done();
}

void ShowVisionChangeFrame(DramaStep& step) {
  settingDataMgr().StopCountFps();
  const clsCompBaseUI& frame = step.ShowView("drama/qualityFrame");
  const double fps = settingDataMgr().GetAverageFps();
  frame.Fill("FpsLab"_n, {std::round(fps)});
  frame.Show("FpsLab"_n, fps > 0);
  for (int quality = SettingDataMgr::LOW; quality <= SettingDataMgr::PERFECT; ++quality) {
    frame.OnClick("Btn" + std::to_string(quality), [quality, done = step.done] {
      settingDataMgr().SettingData.SetFrameQuality(quality);
      settingDataMgr().ApplyFrame();
      settingDataMgr().SaveSetting();
      done();
    });
  }
}

}  // namespace

void AddFlowCommands(RuleBook<DramaStep>& book) {
  book.Add<Wait>("延迟", {1});
  book.Add<PauseGame>("暂停游戏");
  book.Add<ResumeGame>("恢复游戏");
  book.Add<TimeScale>("时间缩放", {1});
  book.Add<WaitDramaEvent>("等待剧情事件");
  book.Add<WaitBackwave>("等待后摇事件");
  book.Add<WaitFighterStatus>("G等待进入状态");
  book.Add<DramaStageFinish>("演示关通关剧情", {0});
  book.Add<StageSnapshot>("主线关卡截图");
  book.Add<ShowVisionChangeFrame>("显示画质选择窗口");
}
