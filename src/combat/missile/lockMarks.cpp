#include "combat/missile/lockMarks.h"

#include <algorithm>
#include <cmath>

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

  std::vector<Mark> marks;
  std::size_t ticksApart = 1;
};

void TickLockMarks(clsBaseFighter& attacker, const std::shared_ptr<LockMarks>& shown,
                   std::size_t tick) {
  constexpr std::size_t kTicks = 15;
  constexpr double kSecondsApart = 0.1;
  if (tick == kTicks) return;
  const std::size_t turn = tick / shown->ticksApart;
  if (tick % shown->ticksApart == 0 && turn < shown->marks.size()) {
    shown->marks[turn].flash = AddLockFlash();
  }
  for (const auto& [target, flash] : shown->marks) {
    if (!flash) continue;
    flash->SetVisible(target.Alive());
    if (!target) continue;
    const Vec3 centre = target->sockets.GetCenterScenePos();
    flash->SetPosition(centre.x, centre.y);
  }
  attacker.Delay(kSecondsApart,
                 [&attacker, shown, tick] { TickLockMarks(attacker, shown, tick + 1); });
}

}  // namespace

void ShowLockMarks(clsBaseFighter& attacker, std::span<const Ref<clsBaseFighter>> targets,
                   int DelayFrame) {
  constexpr double kFramesATick = 3;
  if (DelayFrame <= 0 || targets.empty()) return;
  const auto shown = std::make_shared<LockMarks>();
  for (const Ref<clsBaseFighter>& target : targets) {
    const bool isNew = std::ranges::count(shown->marks, target, &LockMarks::Mark::target) == 0;
    if (isNew) shown->marks.push_back({target, {}});
  }
  shown->ticksApart = std::ceil(DelayFrame / kFramesATick / shown->marks.size());
  TickLockMarks(attacker, shown, 0);
}
