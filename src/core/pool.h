#pragma once

#include <cstddef>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

// Memory for what comes and goes during play: missiles, effects, buffs, timers and their parts. A
// block that is given back serves the next one of its size, so a fight asks the heap for more only
// while it grows beyond all before it. Like values and names, the pool belongs to the logic thread
// and keeps its memory until the process ends.
//
//   class clsMissile : public Pooled { ... };    PoolVector<Contact> contacts;
namespace pool {

void* Take(std::size_t bytes);  // large blocks come from the heap
void Give(void* block, std::size_t bytes) noexcept;

std::size_t SpareBytes();  // that the pool has from the heap and nobody uses

template <class T>
struct Allocator {
  using value_type = T;

  Allocator() = default;
  template <class U>
  Allocator(const Allocator<U>&) {}

  T* allocate(std::size_t count) { return static_cast<T*>(Take(count * sizeof(T))); }
  void deallocate(T* items, std::size_t count) { Give(items, count * sizeof(T)); }
  friend bool operator==(Allocator, Allocator) = default;
};

}  // namespace pool

// Base of a class whose objects `new` takes from the pool.
struct Pooled {
  static void* operator new(std::size_t bytes) { return pool::Take(bytes); }
  static void operator delete(void* block, std::size_t bytes) { pool::Give(block, bytes); }
};

using PoolString = std::basic_string<char, std::char_traits<char>, pool::Allocator<char>>;
template <class T>
using PoolVector = std::vector<T, pool::Allocator<T>>;
template <class Key, class T>
using PoolMap = std::map<Key, T, std::less<Key>, pool::Allocator<std::pair<const Key, T>>>;
template <class Key, class T>
using PoolHashMap = std::unordered_map<Key, T, std::hash<Key>, std::equal_to<Key>,
                                       pool::Allocator<std::pair<const Key, T>>>;

template <class T>
PoolVector<T> Copied(const std::vector<T>& list) {
  return {list.begin(), list.end()};
}

template <class T, class... Arguments>
std::shared_ptr<T> MakePooled(Arguments&&... arguments) {
  return std::allocate_shared<T>(pool::Allocator<T>(), std::forward<Arguments>(arguments)...);
}
