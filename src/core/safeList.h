#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <utility>

// The container to walk while callbacks run. A walk meets the entries that were there when it
// began, less those removed meanwhile. Adding, removing, clearing, walking again and destroying the
// list are all fine on the way; the entry in hand stays valid until its step ends.
template <class T>
class SafeList {
 public:
  T& Add(T item) {
    if (!m_Items) m_Items = std::make_shared<Items>();
    ++m_Items->live;
    return m_Items->entries.emplace_back(std::move(item)).item;
  }

  // Removes every entry that fits and tells how many there were.
  template <class Fits>
  std::size_t RemoveIf(Fits fits) {
    if (!m_Items) return 0;
    const std::shared_ptr<Items> items = m_Items;
    std::size_t count = 0;
    for (Entry& entry : items->entries) {
      if (entry.removed || !fits(std::as_const(entry.item))) continue;
      entry.removed = true;
      ++count;
    }
    items->live -= count;
    if (items->walks == 0) items->Sweep();
    return count;
  }

  // A walk under way goes on over what was there.
  void Clear() { m_Items.reset(); }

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
    const std::shared_ptr<Items> items = m_Items;
    const WalkMark mark(*items);
    const std::size_t count = items->entries.size();
    for (std::size_t i = 0; i < count; ++i) {
      Entry& entry = items->entries[i];
      if (!entry.removed && step(entry.item)) return true;
    }
    return false;
  }

 private:
  struct Entry {
    explicit Entry(T taken) : item(std::move(taken)) {}
    T item;
    bool removed = false;
  };

  struct Items {
    std::deque<Entry> entries;  // growing it moves no entry
    std::size_t live = 0;
    std::uint32_t walks = 0;

    void Sweep() {
      if (live < entries.size()) std::erase_if(entries, [](const Entry& e) { return e.removed; });
    }
  };

  struct WalkMark {
    explicit WalkMark(Items& walked) : items(walked) { ++items.walks; }
    ~WalkMark() {
      if (--items.walks == 0) items.Sweep();
    }
    Items& items;
  };

  std::shared_ptr<Items> m_Items;
};
