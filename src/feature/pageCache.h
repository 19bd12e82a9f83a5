#pragma once

#include <map>

#include "base/since.h"
#include "core/table.h"

// Pages of lists that the server has told, for as long as they may be shown without asking again.
class PageCache {
 public:
  // The pages of a kind go together, so long after the first of them came, or after the last.
  enum class From { First, Last };
  PageCache(int seconds, From from) : m_Seconds(seconds), m_From(from) {}

  const Value& Find(const Value& kind, int page) {
    std::erase_if(m_Kinds,
                  [this](const auto& entry) { return WallSince(entry.second.since) >= m_Seconds; });
    const auto held = m_Kinds.find(kind.ToText());
    return held == m_Kinds.end() ? Value::None() : held->second.pages[page];
  }
  void Keep(const Value& kind, int page, const Value& content) {
    const auto [held, isNew] = m_Kinds.try_emplace(kind.ToText());
    if (isNew || m_From == From::Last) held->second.since = host().time.Wall();
    held->second.pages.Set(page, content);
  }
  void Clear() { m_Kinds.clear(); }

 private:
  struct Kind {
    std::int64_t since = 0;
    Table pages;
  };

  const int m_Seconds;
  const From m_From;
  std::map<std::string, Kind> m_Kinds;
};
