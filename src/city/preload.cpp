#include "city/preload.h"

#include <algorithm>

std::vector<PreLoadResEntry> PreLoadOfTown(const std::optional<std::vector<PreLoadResEntry>>& all) {
  using enum PreLoadResEntry::Type;
  constexpr int kArrival = 30003;
  std::vector<PreLoadResEntry> wanted;
  for (const PreLoadResEntry::Type type : {Monster, ShapeId, Effect, Npc}) {
    for (const PreLoadResEntry& entry : all.value_or(std::vector<PreLoadResEntry>())) {
      if (entry.type == type && !std::ranges::count(wanted, entry)) wanted.push_back(entry);
    }
  }
  wanted.push_back({Flash, kArrival});
  return wanted;
}
