#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>

namespace desktop {

// What the game has planned to tell while nobody looks at it. Each shows in its time.
class Notices {
 public:
  struct Notice {
    std::int64_t due = 0;  // ms
    std::string title, content;
    bool isDaily = false;
  };
  using Show = std::function<void(const Notice&)>;
  // Leaves it to the desktop. Without one nothing happens.
  static void OnDesktop(const Notice& notice);

  explicit Notices(Show show = OnDesktop) : m_Show(std::move(show)) {}

  void Plan(int id, Notice notice) { m_Planned[id] = std::move(notice); }
  void Cancel(int id) { m_Planned.erase(id); }
  void Follow(std::int64_t nowMs);

 private:
  Show m_Show;
  std::map<int, Notice> m_Planned;
};

}  // namespace desktop
