#pragma once

#include <cstdint>
#include <list>
#include <utility>

#include "core/pool.h"

// The container to walk while callbacks run. A walk meets the entries that were there when it
// began, less those removed meanwhile. Adding, removing, clearing, walking again and destroying the
// list are all fine on the way; the entry in hand stays valid until its step ends.
template <class T>
class SafeList {
 public:
  SafeList() = default;
  SafeList(SafeList&& other) noexcept : m_Items(std::exchange(other.m_Items, nullptr)) {}
  SafeList& operator=(SafeList&& other) noexcept {
    std::swap(m_Items, other.m_Items);
    return *this;
  }
  ~SafeList() { Clear(); }

  T& Add(T item) {
    if (!m_Items) m_Items = new Items;
    ++m_Items->live;
    return m_Items->entries.emplace_back(std::move(item)).item;
  }

  // Removes every entry that fits and tells how many there were.
  template <class Fits>
  std::size_t RemoveIf(Fits fits) {
    if (!m_Items) return 0;
    const Use use(m_Items);
    std::size_t count = 0;
    for (Entry& entry : use.items->entries) {
      if (entry.removed || !fits(std::as_const(entry.item))) continue;
      entry.removed = true;
      ++count;
    }
    use.items->live -= count;
    return count;
  }

  // A walk under way goes on over what was there.
  void Clear() {
    if (m_Items) std::exchange(m_Items, nullptr)->Release();
  }

  bool Empty() const { return Count() == 0; }
  std::size_t Count() const { return m_Items ? m_Items->live : 0; }

  // step(item) for each entry, in the order of adding.
  template <class Step>
  void Walk(Step step) {
    Find([&](T& item) {
      step(item);
      return false;
    });
  }

  // Until a step gives true; tells whether one did.
  template <class Step>
  bool Find(Step step) {
    if (Empty()) return false;
    const Use use(m_Items);
    const Entry* last = &use.items->entries.back();
    for (Entry& entry : use.items->entries) {
      if (!entry.removed && step(entry.item)) return true;
      if (&entry == last) break;
    }
    return false;
  }

 private:
  struct Entry {
    explicit Entry(T taken) : item(std::move(taken)) {}
    T item;
    bool removed = false;
  };

  using Entries = std::list<Entry, pool::Allocator<Entry>>;

  // Outlives the list while it is in use. Removed entries go when the last use ends.
  struct Items : Pooled {
    Entries entries;
    std::size_t live = 0;
    std::uint32_t uses = 0;
    bool dropped = false;

    void Release() {
      dropped = true;
      if (uses == 0) delete this;
    }
  };

  struct Use {
    explicit Use(Items* used) : items(used) { ++items->uses; }
    ~Use() {
      if (--items->uses > 0) return;
      if (items->dropped) {
        delete items;
      } else if (items->live < items->entries.size()) {
        // What goes may itself use the list, so it goes after the list is whole again.
        Entries removed;
        for (auto i = items->entries.begin(); i != items->entries.end();) {
          const auto entry = i++;
          if (entry->removed) removed.splice(removed.end(), items->entries, entry);
        }
      }
    }
    Use(const Use&) = delete;
    Use& operator=(const Use&) = delete;

    Items* items;
  };

  Items* m_Items = nullptr;
};
