#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "core/value.h"

// The keys that lead from the top of a table to one of its values.
using KeyPath = std::vector<Value>;

// Where the entries of a table are written, as its reader met them.
class KeyPlaces {
 public:
  // Around the value of each entry. Of an entry that is written twice the later place counts.
  void Enter(const Value& key, std::string place);
  void Leave() { m_Open.pop_back(); }

  // "file:line" of the last of the keys that was met; empty if none was.
  std::string Find(const KeyPath& keys) const;

 private:
  std::vector<std::string> m_Open{""};                    // joined keys, the innermost last
  std::unordered_map<std::string, std::string> m_Places;  // by joined keys
};
