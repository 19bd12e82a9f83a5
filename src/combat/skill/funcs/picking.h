#pragma once

#include <algorithm>
#include <optional>

#include "base/client.h"
#include "combat/fighter/roster.h"
#include "core/pool.h"

// How the effect functions choose.
namespace SkillFuncs {

// So many of a list, or all of it, in random order.
template <class T>
PoolVector<T> Drawn(PoolVector<T> list, std::optional<int> count = {}) {
  const int size = static_cast<int>(list.size());
  const int drawn = std::clamp(count.value_or(size), 0, size);
  for (int i = 0; i < drawn; ++i) std::swap(list[i], list[host().time.Random(i, size - 1)]);
  list.resize(drawn);
  return list;
}

// The fighters that fit, in the order of their arrival.
template <class Fits>
PoolVector<clsBaseFighter*> FightersThat(Fits fits) {
  PoolVector<clsBaseFighter*> found;
  roster().ForEach([&](clsBaseFighter& fighter) {
    if (fits(fighter)) found.push_back(&fighter);
  });
  return found;
}

// The fighter with the lowest rank, the last of equals; or none. `rankOf` gives an optional, which
// is empty for those that are out of the question.
template <class RankOf>
clsBaseFighter* LowestRanked(RankOf rankOf) {
  clsBaseFighter* best = nullptr;
  std::invoke_result_t<RankOf, clsBaseFighter&> lowest;
  roster().ForEach([&](clsBaseFighter& fighter) {
    const auto rank = rankOf(fighter);
    if (!rank || (lowest && *lowest < *rank)) return;
    lowest = rank;
    best = &fighter;
  });
  return best;
}

}  // namespace SkillFuncs
