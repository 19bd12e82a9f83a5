#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "core/closure.h"
#include "core/name.h"

// What the player can press in a battle. The tips lie over the buttons of their skills.
// clang-format off
enum class HudButton {
  BaseSkill, FirstSkill, SecondSkill, ThirdSkill, FinalSkill, Blink,
  Close, AutoFight, FetterSkill, Shot, RoleIntroduce, Dps, Ghost, Gun, Hook, TeamSkill, Move,
  FirstTips, SecondTips, ThirdTips, FinalTips, Ex1Tips, Ex2Tips, Ex3Tips, Ex4Tips,
  kCount
};
// clang-format on

Name NodeNameOf(HudButton button);  // in the layout of the HUD: "BaseSkillBtn"
std::optional<HudButton> FindHudButton(Name nodeName);

// Which buttons are held, by what and since when. Each has a record of its own, so any number of
// fingers may be down at once. Times are ms of the host's clock.
class Presses {
 public:
  static constexpr int kByKey = -100;  // in place of a finger's id
  using OnRelease = Closure<void(double heldMs)>;

  // A further finger or key on a held button takes the press over, and gives false.
  bool Begin(HudButton button, int by);
  bool IsHeld(HudButton button) const { return At(button).by.has_value(); }
  bool IsHeldBy(HudButton button, int by) const { return At(button).by == by; }
  void End(HudButton button);

  std::int64_t GetClickDownTime(HudButton button) const;  // 0 while it is up
  // How long the last press took, for 0.2 s after it; else -1.
  std::int64_t GetClickTime(HudButton button) const;

  // Belongs to the press under way, and is dropped if there is none.
  void SetOnRelease(HudButton button, OnRelease action);
  void RunOnRelease(HudButton button);

 private:
  struct Press {
    std::optional<int> by;
    std::int64_t start = 0;
    std::optional<std::int64_t> end;
    OnRelease onRelease;
  };

  Press& At(HudButton button) { return m_Presses[static_cast<std::size_t>(button)]; }
  const Press& At(HudButton button) const { return m_Presses[static_cast<std::size_t>(button)]; }

  std::array<Press, static_cast<std::size_t>(HudButton::kCount)> m_Presses;
};
