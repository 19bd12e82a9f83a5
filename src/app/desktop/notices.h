#pragma once

#include <cstdint>
#include <map>
#include <string>

namespace desktop {

// What the game has planned to tell while nobody looks at it. The desktop shows each in its time.
class Notices {
 public:
  struct Notice {
    std::int64_t due;  // ms
    std::string title, content;
    bool isDaily;
  };

  void Plan(int id, Notice notice) { m_Planned[id] = std::move(notice); }
  void Cancel(int id) { m_Planned.erase(id); }
  void Follow(std::int64_t nowMs);

 private:
  std::map<int, Notice> m_Planned;
};

}  // namespace desktop
