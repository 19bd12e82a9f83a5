#pragma once

#include <cstdint>
#include <cstring>
#include <string_view>

// The one representation of texts: counted, never changed, with its hash at hand. Names are
// interned ones, of which there is only one with the same characters.
//
// Counts are plain numbers: values and names belong to the logic thread.
struct TextData {
  std::uint32_t refs;
  std::uint32_t size;
  std::uint32_t hash;
  bool interned;
  char chars[1];  // size + 1, ended by a zero

  std::string_view View() const { return {chars, size}; }

  static TextData empty;  // interned

  static TextData* Make(std::string_view text, std::uint32_t hash);
  void Free() const noexcept;
  static const TextData* Intern(std::string_view text);
  static const TextData* FindInterned(std::string_view text);  // or none
};

inline std::uint32_t HashText(std::string_view text) {
  constexpr std::uint64_t kMix = 0x9E3779B97F4A7C15ull;
  std::uint64_t hash = text.size() * kMix;
  const char* at = text.data();
  std::size_t left = text.size();
  for (; left >= 8; at += 8, left -= 8) {
    std::uint64_t word;
    std::memcpy(&word, at, 8);
    hash = (hash ^ word) * kMix;
    hash ^= hash >> 32;
  }
  if (left > 0) {
    std::uint64_t word = 0;
    std::memcpy(&word, at, left);
    hash = (hash ^ word) * kMix;
    hash ^= hash >> 32;
  }
  return static_cast<std::uint32_t>(hash);
}

inline bool SameText(const TextData* a, const TextData* b) {
  if (a == b) return true;
  if (a->interned && b->interned) return false;
  return a->hash == b->hash && a->View() == b->View();
}
