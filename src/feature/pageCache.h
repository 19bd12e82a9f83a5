#pragma once

#include <map>

#include "base/since.h"
#include "core/table.h"

// Pages of lists that the server has told. Those of a kind grow old together.
class PageCache {
 public:
  explicit PageCache(int seconds) : m_Seconds(seconds) {}

  // One that may be shown without asking again.
  const Value& Find(const Value& kind, int page) const {
    return IsOld(kind) ? Value::None() : Last(kind, page);
  }
  // However old it is, for a window that stays open.
  const Value& Last(const Value& kind, int page) const {
    const auto held = m_Kinds.find(kind.ToText());
    return held == m_Kinds.end() ? Value::None() : held->second.pages[page];
  }
  void Keep(const Value& kind, int page, const Value& content) {
    if (IsOld(kind)) m_Kinds[kind.ToText()] = {host().time.Wall(), {}};
    m_Kinds[kind.ToText()].pages.Set(page, content);
  }
  void Clear() { m_Kinds.clear(); }

 private:
  struct Kind {
    std::int64_t since = 0;  // when the first of them came
    Table pages;
  };

  bool IsOld(const Value& kind) const {
    const auto held = m_Kinds.find(kind.ToText());
    return held == m_Kinds.end() || WallSince(held->second.since) >= m_Seconds;
  }

  const int m_Seconds;
  std::map<std::string, Kind> m_Kinds;
};
