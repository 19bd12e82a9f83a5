#include "base/profiler.h"

#include <algorithm>
#include <functional>
#include <utility>
#include <vector>

#include "core/error.h"
#include "core/text.h"
#include "host/time.h"

void Profiler::Start() {
  m_Sums.clear();
  m_IsOn = true;
}

Profiler::Part::Part(Profiler& profiler, const char* name)
    : m_Profiler(profiler),
      m_Name(name),
      m_Began(Time::ProfileMs()),
      m_Outside(std::exchange(profiler.m_Within, 0)) {}

Profiler::Part::~Part() {
  const double ms = Time::ProfileMs() - m_Began;
  Sum& sum = m_Profiler.m_Sums[m_Name];
  sum.ms += ms - m_Profiler.m_Within;
  ++sum.times;
  m_Profiler.m_Within = m_Outside + ms;
}

std::string Profiler::Report() const {
  std::vector<std::pair<const char*, Sum>> sums(m_Sums.begin(), m_Sums.end());
  std::ranges::sort(sums, std::greater(), [](const auto& entry) { return entry.second.ms; });
  std::string report = "       ms     times  what\n";
  for (const auto& [name, sum] : sums) {
    report += text::Format("%9.2f %9d  %s\n", {sum.ms, sum.times, ReadableName(name)});
  }
  return report;
}
