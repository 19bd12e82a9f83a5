#include "host/time.h"

#include <algorithm>
#include <chrono>
#include <functional>
#include <utility>

#include "core/error.h"
#include "host/app.h"

int Time::Call(double seconds, bool loop, Closure<void()> call) {
  constexpr double kLongest = 1e9;
  constexpr double kRounding = 1e-6;  // 0.57 s is 569.99... ms in binary
  const double length = std::min(std::max(0.0, seconds), kLongest);
  const auto period = static_cast<std::int64_t>(length * 1000 + kRounding);
  const int id = ++m_LastId;
  m_Timers.emplace(id, Timer{period, loop, std::move(call)});
  Enqueue({m_Now + period, id});
  return id;
}

void Time::Remove(int id) {
  const auto removed = m_Timers.extract(id);
  if (!removed) return;
  // The queue forgets removed timers when their time comes, or all at once when they are many.
  if (m_Queue.size() < 2 * m_Timers.size() + 100) return;
  std::erase_if(m_Queue, [this](const Due& due) { return !m_Timers.contains(due.id); });
  std::make_heap(m_Queue.begin(), m_Queue.end(), std::greater<>());
}

void Time::Enqueue(Due due) {
  m_Queue.push_back(due);
  std::push_heap(m_Queue.begin(), m_Queue.end(), std::greater<>());
}

void Time::RunDue() {
  constexpr int kLookAhead = 10;
  std::vector<Due> pass = std::exchange(m_Pass, {});
  while (!m_Queue.empty() && m_Queue.front().at <= m_Now + kLookAhead) {
    std::pop_heap(m_Queue.begin(), m_Queue.end(), std::greater<>());
    pass.push_back(m_Queue.back());
    m_Queue.pop_back();
  }
  for (const Due& due : pass) {
    const auto found = m_Timers.find(due.id);
    if (found == m_Timers.end()) continue;
    const Timer timer = found->second;  // it may remove itself
    if (timer.loop) {
      const std::int64_t next = due.at + timer.period;
      Enqueue({next < m_Now ? m_Now + timer.period : next, due.id});
    } else {
      m_Timers.erase(found);
    }
    m_App.Guard(timer.call);
  }
  pass.clear();
  m_Pass = std::move(pass);
}

double Time::ProfileMs() {
  const auto now = std::chrono::steady_clock::now().time_since_epoch();
  return std::chrono::duration<double, std::milli>(now).count();
}

std::int64_t Time::Wall() const {
  return m_WallOffset ? (m_Now + *m_WallOffset) / 1000 : std::time(nullptr);
}

std::tm Time::Local(std::int64_t seconds) const {
  std::tm local{};
  const std::time_t time = seconds + m_Zone.value_or(0) * 60;
  m_Zone ? gmtime_r(&time, &local) : localtime_r(&time, &local);
  return local;
}

std::int64_t Time::FromLocal(std::tm local) const {
  if (m_Zone) return timegm(&local) - *m_Zone * 60;
  local.tm_isdst = -1;  // the zone knows whether daylight saving was in force
  return std::mktime(&local);
}

// SplitMix64 by Steele, Lea and Flood: any seed is a good one.
std::uint64_t Time::NextRandom() {
  std::uint64_t mixed = m_Random += 0x9e3779b97f4a7c15;
  mixed = (mixed ^ (mixed >> 30)) * 0xbf58476d1ce4e5b9;
  mixed = (mixed ^ (mixed >> 27)) * 0x94d049bb133111eb;
  return mixed ^ (mixed >> 31);
}

int Time::Random(int low, int high) {
  Assert(low <= high, "random number from an empty range");
  const std::uint64_t count = std::int64_t{high} - low + 1;
  return static_cast<int>(low + static_cast<std::int64_t>(NextRandom() % count));
}

double Time::Random() { return static_cast<double>(NextRandom() >> 11) * 0x1p-53; }
