#pragma once

#include <cstdint>
#include <deque>
#include <iosfwd>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "core/closure.h"
#include "core/vec.h"

struct Host;

// Recorded input, played one step a frame in the 1280 x 720 design space. Options::Usage lists the
// steps.
class Replay {
 public:
  // Throws AssertError with file and line for a line that is not understood.
  static Replay Read(const std::string& file);

  // Feeds in what is due before the next frame. The name of a picture file asks for a shot of the
  // last frame. `state` gives the words FIELD=VALUE that an "until" looks at.
  std::optional<std::string> Play(Host& host, const Closure<std::string()>& state);
  bool Done() const { return m_Steps.empty() && m_WaitMs <= 0 && m_Awaited.empty(); }
  // What an "until" has waited for in vain, or empty. Nothing is played after that.
  const std::string& Missed() const { return m_Missed; }

 private:
  enum class Kind { Wait, Until, Press, Move, Lift, Down, Up, Type, Send, Open, Shot };
  struct Step {
    Kind kind;
    double seconds = 0;
    Vec2 at;
    int code = 0;  // of a finger or a key
    std::string text;
    std::vector<Value> values;
  };

  static bool ReadArguments(std::istream& words, Step& step);
  bool ReadLine(const std::string& line);
  bool IsWaiting(const Closure<std::string()>& state);
  void Begin(const Step& step, Host& host);

  std::deque<Step> m_Steps;
  std::map<int, Vec2> m_Fingers;  // where each was last, in device pixels
  std::string m_Awaited, m_Missed;
  double m_WaitMs = 0;     // still to wait
  std::int64_t m_Now = 0;  // of the last call; a restarted client counts anew
};
