#pragma once

#include <string>
#include <string_view>

#include "core/table.h"

// Copying, merging and searching tables. Where a function takes a Value, anything but a table
// counts as an empty one. Random draws take what offers Random(low, high) with both ends included:
// the client's clock.
namespace table {

// A deep copy of `src` for what `dst` lacks or has as false. Without `dst`, a deep copy of `src`.
Table add(const Value& dst, const Value& src);
void insert_ex(Table dst, const Table& src);  // appends the list part
// Merges table into table. What `dst` lacks or has as false it takes from `src` by reference, and
// so it does with every value of `src` that is no table.
void merge_ex(const Value& dst, const Value& src);

Table clone(const Value& table);  // one level
// Nested tables are copied too, up to 20 levels; any other value is given back as it is.
Value deep_clone(const Value& value);
Table deep_clone(const Table& table);

std::size_t size(const Value& table);
bool has_key(const Value& table, const Value& key);
bool has_value(const Value& table, const Value& value);
// The first entry with this value; its key is nothing when there is none.
TableEntry find_v(const Value& table, const Value& value);
Value index(const Value& table, const Value& value);  // its key

void remove_ex(Table table, const Value& value);  // the first entry with this value
// Removes the elements from start to end and gives the list. An end beyond the list removes nothing
// and gives a new empty table. A start at the last element or beyond, or behind the end, gives
// false.
Value RemoveA2B(Table list, int start, int end);

std::string join(const Value& list, std::string_view separator);
Table CreateEnumTable(const Table& list, int start = 0);  // element -> start + its position

template <class Random>
void shuffle(Table list, Random& random) {
  for (int i = static_cast<int>(list.Count()); i >= 1; --i) {
    const int j = random.Random(1, i);
    const Value moved = list[i];
    list.Set(i, list[j]);
    list.Set(j, moved);
  }
}

template <class Random>
Value random_array_value(const Table& list, Random& random) {
  if (list.Count() == 0) return {};
  return list[random.Random(1, static_cast<int>(list.Count()))];
}

}  // namespace table
