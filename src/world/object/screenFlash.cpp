/*
 * Builds a frame animation from a cue's numbered fields, places it against the screen and removes
 * it after its last run.
 */
#include "world/object/screenFlash.h"

#include "base/const.h"
#include "screen/scene/sceneMgr.h"
#include "screen/widget/resMgr.h"
#include "world/object/animEvent.h"

void PlayScreenFlash(const AnimEvent& cue) {
  const std::optional<int> EffectId = cue.Int(1);
  if (!EffectId) return;
  const auto [flash, clip] = resMgr().CreateGuiFlash(*EffectId);
  // With 3 runs the count goes 2, 1, 0 and the third end removes it; a missing count means one
  // run.
  flash->On(UiEvent::OnEnd, [shown = Ref<Flash>(flash), left = cue.Int(2).value_or(1)]() mutable {
    if (--left > 0) return;
    shown->Stop();
    shown->RemoveFromParent();
  });

  const auto anchor = [letters = cue.Text(4)](char low, char high) {
    if (letters.find(low) != letters.npos) return 0.0;
    return letters.find(high) != letters.npos ? 1 : 0.5;
  };
  PoolVector<double> offset = cue.Numbers(3);
  // Fills a missing number with 0 and drops extra ones, so a lone 30 means 30 across and 0 down.
  offset.resize(2);
  flash->SetPosition(anchor('L', 'R') * Const::SCREEN_W + offset[0],
                     anchor('T', 'B') * Const::SCREEN_H + offset[1]);
  sceneMgr().AddView(flash, "UI"_n);
  flash->Play(clip, true);
}
