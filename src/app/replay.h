#pragma once

#include <cstdint>
#include <deque>
#include <optional>
#include <string>

struct Host;

// Recorded input, played frame by frame in the 1280 x 720 design space.
class Replay {
 public:
  // Throws AssertError with file and line for a line that is not understood.
  static Replay Read(const std::string& file);

  // Feeds in what is due before the next frame. The name of a picture file asks for a shot of the
  // last frame.
  std::optional<std::string> Play(Host& host);
  bool Done() const { return m_Steps.empty() && !m_Lift && m_WaitMs <= 0; }

 private:
  struct Step {
    enum class Kind { Wait, Tap, Key, Shot } kind;
    double x = 0, y = 0;  // a wait has its seconds in x, a key its code
    std::string file;
  };
  struct Lift {
    bool key;
    double x, y;
  };

  static std::optional<Step> ReadStep(const std::string& line);

  std::deque<Step> m_Steps;
  std::optional<Lift> m_Lift;  // what the last step pressed
  double m_WaitMs = 0;         // still to wait
  std::int64_t m_Now = 0;      // of the last call; a restarted client counts anew
};
