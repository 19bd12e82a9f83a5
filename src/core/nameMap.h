/*
 * Keeps entries packed in one vector and finds them through a second one, an open-addressed index
 * of places. A look-up starts at the slot given by the name's hash and steps on until it meets the
 * name or a free slot. Adding appends an entry and indexes it, while erasing closes the gap and
 * builds the index anew.
 */
#pragma once

#include <cstdint>
#include <utility>

#include "core/name.h"
#include "core/pool.h"

// A small flat map from names, for code that runs each frame: one probe, no allocation to read.
// Walks go in the order of adding. References stay valid until the next change.
template <class T>
class NameMap {
 public:
  T* Find(Name key) {
    const std::uint32_t place = PlaceOf(key);
    return place ? &m_Entries[place - 1].second : nullptr;
  }
  const T* Find(Name key) const { return const_cast<NameMap*>(this)->Find(key); }

  T& operator[](Name key) {
    if (T* found = Find(key)) return *found;
    m_Entries.emplace_back(key, T());
    // At least half the slots stay free, so a probe is sure to end. The fifth entry makes 10 > 8,
    // and the index grows to 16.
    if (m_Entries.size() * 2 > m_Index.size()) {
      Reindex();
    } else {
      Index(m_Entries.size());
    }
    return m_Entries.back().second;
  }

  bool Erase(Name key) {
    const std::uint32_t place = PlaceOf(key);
    if (!place) return false;
    m_Entries.erase(m_Entries.begin() + (place - 1));
    // Entries behind the erased one moved down by one, so their stored places no longer fit.
    Reindex();
    return true;
  }

  void Clear() {
    m_Entries.clear();
    m_Index.clear();
  }

  bool Has(Name key) const { return Find(key) != nullptr; }
  bool Empty() const { return m_Entries.empty(); }
  std::size_t Size() const { return m_Entries.size(); }
  auto begin() { return m_Entries.begin(); }
  auto end() { return m_Entries.end(); }
  auto begin() const { return m_Entries.begin(); }
  auto end() const { return m_Entries.end(); }

 private:
  std::uint32_t Mask() const { return static_cast<std::uint32_t>(m_Index.size()) - 1; }

  // Place in m_Entries + 1, 0 if absent.
  std::uint32_t PlaceOf(Name key) const {
    if (m_Index.empty()) return 0;
    // The mask works as a remainder only because Reindex keeps the size a power of two.
    std::uint32_t i = key.Hash() & Mask();
    while (m_Index[i] != 0 && m_Entries[m_Index[i] - 1].first != key) i = (i + 1) & Mask();
    return m_Index[i];
  }

  void Index(std::size_t place) {
    std::uint32_t i = m_Entries[place - 1].first.Hash() & Mask();
    while (m_Index[i] != 0) i = (i + 1) & Mask();
    m_Index[i] = static_cast<std::uint32_t>(place);
  }

  void Reindex() {
    std::size_t size = 8;
    while (size < m_Entries.size() * 2) size *= 2;
    m_Index.assign(size, 0);
    for (std::size_t place = 1; place <= m_Entries.size(); ++place) Index(place);
  }

  PoolVector<std::pair<Name, T>> m_Entries;
  PoolVector<std::uint32_t> m_Index;  // places, 0 = free
};
