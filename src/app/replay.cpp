#include "app/replay.h"

#include <algorithm>
#include <fstream>
#include <iomanip>
#include <sstream>
#include <utility>

#include "base/messages.h"
#include "core/error.h"
#include "core/literal.h"
#include "host/host.h"
#include "screen/view/uiMgr.h"

namespace {

// Windows virtual-key codes by name; letters and digits are their own characters.
int KeyCode(const std::string& name) {
  static const struct {
    const char* name;
    int code;
  } kNames[] = {{"Backspace", 8}, {"Enter", 13}, {"Shift", 16}, {"Control", 17},
                {"Escape", 27},   {"Space", 32}, {"Left", 37},  {"Up", 38},
                {"Right", 39},    {"Down", 40},  {"Delete", 46}};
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

// A number, true, false or a table without blanks; any other word and what stands in quotes is a
// text.
Value ReadField(std::istream& words) {
  const bool isQuoted = words.peek() == '"';
  std::string word;
  words >> std::quoted(word);
  const bool isLiteral =
      word == "true" || word == "false" || word.find_first_of("{-0123456789") == 0;
  return isLiteral && !isQuoted ? ReadLiteral(word)[1] : Value(word);
}

bool HasMore(std::istream& words) { return words.good() && !(words >> std::ws).eof(); }

Vec2 OnDevice(Vec2 point, Size device) {
  constexpr Size kDesign{1280, 720};
  const double scale = std::min(device.w / kDesign.w, device.h / kDesign.h);
  return Vec2{device.w - kDesign.w * scale, device.h - kDesign.h * scale} * 0.5 + point * scale;
}

}  // namespace

bool Replay::ReadArguments(std::istream& words, Step& step) {
  switch (step.kind) {
    case Kind::Until:
      words >> step.text;
      if (step.text.find('=') == std::string::npos) return false;
      [[fallthrough]];
    case Kind::Wait: words >> step.seconds; break;
    case Kind::Press:
    case Kind::Move: words >> step.at.x >> step.at.y; [[fallthrough]];
    case Kind::Lift:
      if (HasMore(words)) words >> step.code;
      if (step.code < 0) return false;
      break;
    case Kind::Down:
    case Kind::Up:
      words >> step.text;
      step.code = KeyCode(step.text);
      if (step.code == 0) return false;
      break;
    case Kind::Type:
    case Kind::Shot: std::getline(words >> std::ws, step.text, '\r'); break;
    case Kind::Send:
    case Kind::Open:
      words >> step.text;
      while (HasMore(words)) step.values.push_back(ReadField(words));
      break;
  }
  return words && !HasMore(words);
}

bool Replay::ReadLine(const std::string& line) {
  static constexpr struct Verb {
    std::string_view word;
    Kind kind;
    std::optional<Kind> then = {};  // in the next frame
  } kVerbs[] = {
      {"wait", Kind::Wait},          {"until", Kind::Until}, {"tap", Kind::Press, Kind::Lift},
      {"press", Kind::Press},        {"move", Kind::Move},   {"lift", Kind::Lift},
      {"key", Kind::Down, Kind::Up}, {"down", Kind::Down},   {"up", Kind::Up},
      {"type", Kind::Type},          {"send", Kind::Send},   {"open", Kind::Open},
      {"shot", Kind::Shot}};
  std::istringstream words(line);
  std::string word;
  words >> word;
  const Verb* const verb = std::ranges::find(kVerbs, word, &Verb::word);
  if (verb == std::end(kVerbs)) return false;
  Step step{verb->kind};
  try {
    if (!ReadArguments(words, step)) return false;
  } catch (const AssertError&) {
    return false;  // a broken literal
  }
  m_Steps.push_back(step);
  if (verb->then) m_Steps.emplace_back(step).kind = *verb->then;
  return true;
}

Replay Replay::Read(const std::string& file) {
  std::ifstream input(file);
  if (!input) Fail(file + ": cannot be read");
  Replay replay;
  std::string line;
  for (int number = 1; std::getline(input, line); ++number) {
    if (line.find_first_not_of(" \t\r") == std::string::npos || line[0] == '#') continue;
    if (!replay.ReadLine(line)) {
      Fail(file + ":" + std::to_string(number) + ": not understood: " + line);
    }
  }
  return replay;
}

std::optional<std::string> Replay::Play(Host& host, const Closure<std::string()>& state) {
  const std::int64_t now = host.time.NowMs();
  m_WaitMs -= static_cast<double>(std::max<std::int64_t>(0, now - std::exchange(m_Now, now)));
  if (IsWaiting(state) || m_Steps.empty()) return std::nullopt;

  const Step step = std::move(m_Steps.front());
  m_Steps.pop_front();
  if (step.kind == Kind::Shot) return step.text;
  Begin(step, host);
  return std::nullopt;
}

bool Replay::IsWaiting(const Closure<std::string()>& state) {
  if (m_Awaited.empty()) return m_WaitMs > 0;
  if ((' ' + state() + ' ').find(' ' + m_Awaited + ' ') == std::string::npos) {
    if (m_WaitMs > 0) return true;
    m_Missed = m_Awaited;
    m_Steps.clear();
  }
  m_Awaited.clear();
  m_WaitMs = 0;
  return false;
}

void Replay::Begin(const Step& step, Host& host) {
  const Vec2 at = OnDevice(step.at, host.app.DeviceSize());
  switch (step.kind) {
    case Kind::Until: m_Awaited = step.text; [[fallthrough]];
    case Kind::Wait: m_WaitMs = step.seconds * 1000; break;
    case Kind::Press:
      m_Fingers[step.code] = at;
      host.Inject(input::TouchDown{step.code, at.x, at.y});
      break;
    case Kind::Move:
      m_Fingers[step.code] = at;
      host.Inject(input::TouchMove{step.code, at.x, at.y});
      break;
    case Kind::Lift:
      host.Inject(input::TouchUp{step.code, m_Fingers[step.code].x, m_Fingers[step.code].y});
      break;
    case Kind::Down: host.Inject(input::KeyInput{step.code, true}); break;
    case Kind::Up: host.Inject(input::KeyInput{step.code, false}); break;
    case Kind::Type: host.Inject(input::TextInput{step.text}); break;
    case Kind::Send:
      host.app.Guard([&] { for_caller().Send(step.text, Args(step.values)); });
      break;
    case Kind::Open: host.app.Guard([&] { uiMgr().Show(step.text, Args(step.values)); }); break;
    case Kind::Shot: break;
  }
}
