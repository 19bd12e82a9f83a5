#include "core/tableTools.h"

#include "core/error.h"

namespace table {

namespace {

constexpr int kMostLevels = 20;

template <class CopyItem>
Table Copy(const Table& table, CopyItem copyItem) {
  Table copy;
  copy.Reserve(table.Count(), table.Size() - table.Count());
  for (const auto& [key, item] : table) copy.Set(key, copyItem(item));
  return copy;
}

Value DeepClone(const Value& value, int level) {
  if (!value.IsTable()) return value;
  Assert(level <= kMostLevels, "table clone failed, source table is too deep!");
  return Copy(value.AsTable(), [level](const Value& item) { return DeepClone(item, level + 1); });
}

void Merge(Table dst, const Value& src, int level) {
  Assert(level <= kMostLevels, "table merge failed, Dst table is too deep!");
  for (const auto& [key, value] : src) {
    const Value old = dst[key];
    if (old == value) continue;  // spares a table that both share
    if (old.IsTable() && value.IsTable()) {
      Merge(old.AsTable(), value, level + 1);
    } else {
      dst.Set(key, value);
    }
  }
}

}  // namespace

Table add(const Value& dst, const Value& src) {
  if (dst.IsNothing()) return deep_clone(src.AsTable());
  Table sum = dst.AsTable();
  for (const auto& [key, value] : src) {
    if (!sum[key]) sum.Set(key, deep_clone(value));
  }
  return sum;
}

void insert_ex(Table dst, const Table& src) {
  const std::size_t count = src.Count();  // dst may be src
  for (std::size_t i = 1; i <= count; ++i) dst.Push(src[i]);
}

void merge_ex(const Value& dst, const Value& src) {
  if (dst.IsTable() && src.IsTable()) Merge(dst.AsTable(), src, 1);
}

Table clone(const Value& table) {
  return Copy(table.AsTable(), [](const Value& item) { return item; });
}

Value deep_clone(const Value& value) { return DeepClone(value, 1); }
Table deep_clone(const Table& table) { return DeepClone(table, 1).AsTable(); }

std::size_t size(const Value& table) { return table.IsTable() ? table.AsTable().Size() : 0; }

bool has_key(const Value& table, const Value& key) { return !table[key].IsNothing(); }

bool has_value(const Value& table, const Value& value) { return !index(table, value).IsNothing(); }

TableEntry find_v(const Value& table, const Value& value) {
  for (const auto& [key, item] : table) {
    if (item == value) return {key, item};
  }
  return {};
}

Value index(const Value& table, const Value& value) { return find_v(table, value).key; }

void remove_ex(Table table, const Value& value) {
  for (std::size_t i = 1; i <= table.Count(); ++i) {
    if (table[i] == value) return table.RemoveAt(i);
  }
  const Value key = index(table, value);
  if (!key.IsNothing()) table.Set(key, {});
}

Value RemoveA2B(Table list, int start, int end) {
  const int count = static_cast<int>(list.Count());
  if (start >= count || start > end) return false;
  if (end > count) return Table();
  for (int i = end; i >= start; --i) list.RemoveAt(i);
  return list;
}

std::string join(const Value& list, std::string_view separator) {
  std::string text;
  const Table items = list.AsTable();
  for (std::size_t i = 1; i <= items.Count(); ++i) {
    if (i > 1) text += separator;
    text += items[i].ToText();
  }
  return text;
}

Table CreateEnumTable(const Table& list, int start) {
  Table numbers;
  for (std::size_t i = 1; i <= list.Count(); ++i) numbers.Set(list[i], start + i);
  return numbers;
}

}  // namespace table
