#pragma once

#include "base/guarded.h"
#include "core/closure.h"
#include "core/nameMap.h"

// What commands have put into the scene, by the names that the cut-scene gives, each with the way
// to take it out again.
class Leftovers {
 public:
  void Put(Name name, Closure<void()> remove) {  // in place of what had the name
    Remove(name);
    m_All[name] = std::move(remove);
  }
  void Remove(Name name) {
    const Closure<void()>* const found = m_All.Find(name);
    if (!found) return;
    const Closure<void()> remove = *found;
    m_All.Erase(name);
    remove();
  }
  void Clear() {
    for (const auto& [name, remove] : std::exchange(m_All, {})) Guarded(remove);
  }
  bool Has(Name name) const { return m_All.Has(name); }

 private:
  NameMap<Closure<void()>> m_All;
};
