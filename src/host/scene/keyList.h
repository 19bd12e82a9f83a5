#pragma once

#include <algorithm>
#include <utility>

#include "core/pool.h"

// Values at times.
template <class T>
class KeyList {
 public:
  using Key = std::pair<double, T>;

  // A value at an existing time is replaced.
  void Set(double ms, T value) {
    const auto at = std::ranges::lower_bound(m_Keys, ms, {}, &Key::first);
    if (at != m_Keys.end() && at->first == ms) {
      at->second = std::move(value);
    } else {
      m_Keys.insert(at, {ms, std::move(value)});
    }
  }

  bool Empty() const { return m_Keys.empty(); }
  double LastTime() const { return Empty() ? 0 : m_Keys.back().first; }
  const Key* UpTo(double ms) const {  // the last one at or before
    const auto after = After(ms);
    return after == m_Keys.begin() ? nullptr : &*std::prev(after);
  }
  const Key* NextAfter(double ms) const {
    const auto after = After(ms);
    return after == m_Keys.end() ? nullptr : &*after;
  }
  // Changes evenly from `start` at time 0 over all keys; the last one holds.
  T Blend(double ms, const T& start) const {
    const Key* const from = UpTo(ms);
    const Key* const to = NextAfter(ms);
    const T& begin = from ? from->second : start;
    if (!to) return begin;
    const double since = from ? from->first : 0;
    return begin + (to->second - begin) * ((ms - since) / (to->first - since));
  }

 private:
  auto After(double ms) const { return std::ranges::upper_bound(m_Keys, ms, {}, &Key::first); }

  PoolVector<Key> m_Keys;
};
