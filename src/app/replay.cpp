#include "app/replay.h"

#include <algorithm>
#include <fstream>
#include <sstream>
#include <utility>

#include "core/error.h"
#include "host/host.h"

namespace {

// Windows virtual-key codes by name; letters and digits are their own characters.
int KeyCode(const std::string& name) {
  static const struct {
    const char* name;
    int code;
  } kNames[] = {{"Enter", 13}, {"Shift", 16}, {"Control", 17}, {"Escape", 27}, {"Space", 32},
                {"Left", 37},  {"Up", 38},    {"Right", 39},   {"Down", 40},   {"Delete", 46}};
  if (name.size() == 1 && std::isalnum(static_cast<unsigned char>(name[0]))) {
    return std::toupper(static_cast<unsigned char>(name[0]));
  }
  for (const auto& key : kNames) {
    if (name == key.name) return key.code;
  }
  for (int f = 1; f <= 12; ++f) {
    if (name == "F" + std::to_string(f)) return 111 + f;
  }
  return 0;
}

}  // namespace

std::optional<Replay::Step> Replay::ReadStep(const std::string& line) {
  std::istringstream words(line);
  std::string verb, text, rest;
  Step step{};
  words >> verb;
  if (verb == "wait") {
    step.kind = Step::Kind::Wait;
    words >> step.x;
  } else if (verb == "tap") {
    step.kind = Step::Kind::Tap;
    words >> step.x >> step.y;
  } else if (verb == "key") {
    step.kind = Step::Kind::Key;
    words >> text;
    step.x = KeyCode(text);
    if (step.x == 0) return std::nullopt;
  } else if (verb == "shot") {
    step.kind = Step::Kind::Shot;
    words >> step.file;
  } else {
    return std::nullopt;
  }
  if (!words || words >> rest) return std::nullopt;
  return step;
}

Replay Replay::Read(const std::string& file) {
  std::ifstream input(file);
  if (!input) Fail(file + ": cannot be read");
  Replay replay;
  std::string line;
  for (int number = 1; std::getline(input, line); ++number) {
    if (line.find_first_not_of(" \t\r") == std::string::npos || line[0] == '#') continue;
    const std::optional<Step> step = ReadStep(line);
    if (!step) Fail(file + ":" + std::to_string(number) + ": not understood: " + line);
    replay.m_Steps.push_back(*step);
  }
  return replay;
}

std::optional<std::string> Replay::Play(Host& host) {
  const std::int64_t now = host.time.NowMs();
  m_WaitMs -= static_cast<double>(std::max<std::int64_t>(0, now - std::exchange(m_Now, now)));
  if (m_Lift) {  // pressed in the last frame
    if (m_Lift->key) {
      host.Inject(input::KeyInput{static_cast<int>(m_Lift->x), false});
    } else {
      host.Inject(input::TouchUp{0, m_Lift->x, m_Lift->y});
    }
    m_Lift.reset();
    return std::nullopt;
  }
  if (m_WaitMs > 0 || m_Steps.empty()) return std::nullopt;

  const Step step = m_Steps.front();
  m_Steps.pop_front();
  switch (step.kind) {
    case Step::Kind::Wait: m_WaitMs = step.x * 1000; break;
    case Step::Kind::Key:
      host.Inject(input::KeyInput{static_cast<int>(step.x), true});
      m_Lift = Lift{true, step.x, 0};
      break;
    case Step::Kind::Tap: {
      const Size device = host.app.DeviceSize();
      const double scale = std::min(device.w / 1280, device.h / 720);
      const double x = (device.w - 1280 * scale) / 2 + step.x * scale;
      const double y = (device.h - 720 * scale) / 2 + step.y * scale;
      host.Inject(input::TouchDown{0, x, y});
      m_Lift = Lift{false, x, y};
      break;
    }
    case Step::Kind::Shot: return step.file;
  }
  return std::nullopt;
}
