#pragma once

#include <array>
#include <cstdint>

#include "core/name.h"

// Chooses the list of rules by which an AI thinks.
enum class AiStatus : std::uint8_t { Notice, Patrol, Fight, Prey, Control, Enraged, Alert, Flee };
constexpr auto WordsOf(AiStatus) {
  return std::array{"察觉", "巡逻", "战斗", "捕食", "控制", "活化", "警戒", "逃走"};
}

Name NameOf(AiStatus status);
