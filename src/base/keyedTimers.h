#pragma once

#include "core/closure.h"
#include "core/value.h"

// Timers that an owner knows by key and that end with it. Scenes, widgets and scene objects have
// one of these.
class KeyedTimers {
 public:
  KeyedTimers() = default;
  KeyedTimers(const KeyedTimers&) = delete;
  KeyedTimers& operator=(const KeyedTimers&) = delete;
  ~KeyedTimers() { ClearAll(); }

  // Fails on a key in use. A one-shot frees its key before it runs.
  void Create(const Value& key, double seconds, bool loop, Closure<void()> func);
  void Remove(const Value& key);
  bool Has(const Value& key) const { return m_Timers.contains(key); }
  void ClearAll();

 private:
  PoolHashMap<Value, int> m_Timers;
};
