#include "combat/battle/input/presses.h"

#include <algorithm>
#include <utility>

#include "base/client.h"

namespace {

const Name kButtonNodes[] = {"BaseSkillBtn",   "FirstSkillBtn", "SecondSkillBtn",   "ThirdSkillBtn",
                             "FinalSkillBtn",  "BlinkBtn",      "CloseBtn",         "AutoFightBtn",
                             "FetterSkillBtn", "ShotBtn",       "RoleIntroduceBtn", "DpsBtn",
                             "GhostBtn",       "GunBtn",        "HookBtn",          "TeamSkillBtn",
                             "Btn6",           "FirstTipsBtn",  "SecondTipsBtn",    "ThirdTipsBtn",
                             "FinalTipsBtn",   "Ex1TipsBtn",    "Ex2TipsBtn",       "Ex3TipsBtn",
                             "Ex4TipsBtn"};
static_assert(std::size(kButtonNodes) == static_cast<std::size_t>(HudButton::kCount));

}  // namespace

Name NodeNameOf(HudButton button) { return kButtonNodes[static_cast<std::size_t>(button)]; }

std::optional<HudButton> FindHudButton(Name nodeName) {
  const Name* const found = std::ranges::find(kButtonNodes, nodeName);
  if (found == std::end(kButtonNodes)) return {};
  return static_cast<HudButton>(found - kButtonNodes);
}

bool Presses::Begin(HudButton button, int by) {
  Press& press = At(button);
  if (std::exchange(press.by, by)) return false;
  press.start = host().time.NowMs();
  press.end.reset();
  return true;
}

void Presses::End(HudButton button) {
  Press& press = At(button);
  if (!std::exchange(press.by, {})) return;
  press.end = host().time.NowMs();
  press.onRelease = nullptr;
}

std::int64_t Presses::GetClickDownTime(HudButton button) const {
  return IsHeld(button) ? host().time.NowMs() - At(button).start : 0;
}

std::int64_t Presses::GetClickTime(HudButton button) const {
  constexpr int kRememberedMs = 200;
  const Press& press = At(button);
  const bool isRecent = press.end && host().time.NowMs() - *press.end < kRememberedMs;
  return isRecent ? *press.end - press.start : -1;
}

void Presses::SetOnRelease(HudButton button, OnRelease action) {
  if (IsHeld(button)) At(button).onRelease = std::move(action);
}

void Presses::RunOnRelease(HudButton button) {
  if (const OnRelease action = std::exchange(At(button).onRelease, nullptr)) {
    action(static_cast<double>(GetClickDownTime(button)));
  }
}
