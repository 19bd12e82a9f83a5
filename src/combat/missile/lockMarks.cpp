/*
 * Draws lock marks over fighters. The first two functions handle a single mark; ShowLockMarks
 * builds a LockMarks that its timer shares, and each Tick adds the mark whose turn it is and moves
 * those already shown. When the timer lets go, the destructor takes them off the screen.
 */
#include "combat/missile/lockMarks.h"

#include <algorithm>
#include <cmath>

#include "base/const.h"
#include "combat/fighter/fighter.h"
#include "screen/scene/sceneMgr.h"
#include "screen/widget/resMgr.h"

Ref<Flash> AddLockFlash() {
  constexpr int kLockFlash = 30114;
  const auto [flash, clip] = resMgr().CreateGuiFlash(kLockFlash);
  sceneMgr().AddView(flash, "UI"_n);
  flash->Play(clip, true);
  return flash;
}

void PlaceLockFlash(Flash& flash, const clsBaseFighter* target) {
  flash.SetVisible(target != nullptr);
  if (!target) return;
  const Vec3 centre = target->sockets.GetCenterScenePos();
  flash.SetPosition(centre.x, centre.y);
}

namespace {

// Lives for as long as a timer of the attacker holds it.
struct LockMarks {
  struct Mark {
    Ref<clsBaseFighter> target;
    Ref<Flash> flash;  // once its turn has come
  };

  ~LockMarks() {
    for (const Mark& mark : marks) {
      if (mark.flash) mark.flash->RemoveFromParent();
    }
  }

  // Whether they stay.
  bool Tick() {
    constexpr std::size_t kTicks = 15;
    const std::size_t turn = tick / ticksApart;
    // With ticksApart 2 and three marks, ticks 0, 2 and 4 each add one; at tick 6 the turn is past
    // the end.
    if (tick % ticksApart == 0 && turn < marks.size()) marks[turn].flash = AddLockFlash();
    for (const auto& [target, flash] : marks) {
      if (flash) PlaceLockFlash(*flash, target.Get());
    }
    return ++tick <= kTicks;
  }

  PoolVector<Mark> marks;
  std::size_t ticksApart = 1, tick = 0;
};

}  // namespace

void ShowLockMarks(clsBaseFighter& attacker, std::span<const Ref<clsBaseFighter>> targets,
                   int DelayFrame) {
  constexpr double kFramesATick = 3;
  if (DelayFrame <= 0 || targets.empty()) return;
  const auto shown = MakePooled<LockMarks>();
  for (const Ref<clsBaseFighter>& target : targets) {
    // A fighter aimed at several times gets one mark.
    const bool isNew = std::ranges::count(shown->marks, target, &LockMarks::Mark::target) == 0;
    if (isNew) shown->marks.push_back({target, {}});
  }
  // 20 frames and three marks give 20 / 3 / 3 = 2.2, rounded up to 3. The result is at least 1,
  // which Tick needs to divide by it.
  shown->ticksApart = std::ceil(DelayFrame / kFramesATick / shown->marks.size());
  // Shows the first mark at once, not a tick later.
  shown->Tick();
  attacker.Repeat(kFramesATick * Const::FPS_TIME, [shown] { return shown->Tick(); });
}
