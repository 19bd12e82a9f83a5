#pragma once

#include <initializer_list>
#include <iterator>

#include "core/value.h"

struct TableEntry {
  Value key;
  Value value;
};

// What all handles of one table share.
struct TableData : Pooled {
  std::uint32_t refs = 1;
  std::uint32_t listCount = 0;
  std::uint32_t listSpace = 0;
  std::uint32_t used = 0;  // named entries, removed ones included
  std::uint32_t live = 0;  // named entries that hold a value
  std::uint32_t namedSpace = 0;
  std::uint32_t indexMask = 0;  // size of the index - 1; no index for few entries
  bool looseKeys = false;       // some text key is not interned
  bool numberKeys = false;      // some named key is a number
  Value* list = nullptr;
  TableEntry* named = nullptr;
  std::uint32_t* index = nullptr;  // place in `named` + 1, 0 = free

  ~TableData();

  Value* Find(const Value& key) const;  // any named key
  Value* FindName(const TextData* name) const;
  Value* FindText(std::string_view text) const;
  Value* FindNumber(double key) const;

  void ReserveList(std::uint32_t count);
  void ReserveNamed(std::uint32_t count);
  void Push(Value value);
  void Add(Value key, Value value);   // a key that is not there yet
  void Remove(Value* value);          // as found
  void CutList(std::uint32_t count);  // later elements become named entries
  void JoinList();                    // named entries that continue the list move into it

 private:
  template <class Same>
  Value* Search(std::uint32_t hash, Same same) const;
  void Index(std::uint32_t place);
  void Rebuild(std::uint32_t space);
};

// One type for lists and records. Handles share the table: a copy of the handle sees every change.
// Values at the keys 1 to n form the list, all others are named; a walk gives the list first, then
// the named entries as they were added, so that runs repeat. A key whose value is nothing is
// absent.
class Table {
 public:
  Table() : m_Data(new TableData) {}
  Table(std::initializer_list<TableEntry> entries);
  static Table List(std::initializer_list<Value> values);
  // Takes the values out of both spans in one go. Of a key given twice the later value counts, and
  // `twice` (if given) tells its place in `named`, else it gets the size of `named`. Keys given
  // twice stay in `named`.
  static Table Build(std::span<Value> list, std::span<TableEntry> named,
                     std::size_t* twice = nullptr);

  Table(const Table& other) noexcept : m_Data(other.m_Data) { ++m_Data->refs; }
  Table& operator=(const Table& other) noexcept {
    ++other.m_Data->refs;
    Drop();
    m_Data = other.m_Data;
    return *this;
  }
  ~Table() { Drop(); }

  std::size_t Count() const { return m_Data->listCount; }                // length of the list
  std::size_t Size() const { return m_Data->listCount + m_Data->live; }  // all entries
  bool Empty() const { return Size() == 0; }

  const Value& operator[](Name key) const { return OrNone(m_Data->FindName(key.Data())); }
  const Value& operator[](std::string_view key) const { return OrNone(m_Data->FindText(key)); }
  const Value& operator[](const char* key) const { return (*this)[std::string_view(key)]; }
  const Value& operator[](const Value& key) const;
  template <std::integral T>
  const Value& operator[](T key) const {
    return At(static_cast<double>(key));
  }
  bool Has(const Value& key) const { return !(*this)[key].IsNothing(); }

  void Set(const Value& key, Value value);
  void Push(Value value);
  void Insert(std::size_t position, Value value);  // later elements move up
  void RemoveAt(std::size_t position);             // later elements move down
  void Clear();
  void Reserve(std::size_t listCount, std::size_t namedCount);

  TableWalk begin() const;
  std::default_sentinel_t end() const { return {}; }

  // Two handles are equal when they share one table.
  friend bool operator==(const Table& a, const Table& b) { return a.m_Data == b.m_Data; }
  const void* Identity() const { return m_Data; }

 private:
  friend class Value;
  friend class TableWalk;

  explicit Table(TableData* shared) noexcept : m_Data(shared) { ++m_Data->refs; }

  void Drop() noexcept {
    if (--m_Data->refs == 0) delete m_Data;
  }
  static const Value& OrNone(const Value* value) { return value ? *value : Value::None(); }
  const Value& At(double key) const {
    const double place = key - 1;
    if (place >= 0 && place < m_Data->listCount) {
      const auto i = static_cast<std::uint32_t>(place);
      if (i == place) return m_Data->list[i];
    }
    return OrNone(m_Data->FindNumber(key));
  }
  TableData* m_Data;
};

// A step of a walk. The entry's value is the table's own: copy it before changing the table.
// Changing or removing entries on the way is safe, added ones may or may not be met.
class TableWalk {
 public:
  struct Step {
    Value key;
    const Value& value;
  };

  TableWalk() = default;
  explicit TableWalk(const TableData* data) : m_Data(data), m_InList(true) { Settle(); }

  Step operator*() const {
    if (m_InList) return {Value(m_Listed + 1), m_Data->list[m_Listed]};
    const TableEntry& entry = m_Data->named[m_Named];
    return {entry.key, entry.value};
  }
  TableWalk& operator++() {
    ++(m_InList ? m_Listed : m_Named);
    Settle();
    return *this;
  }
  friend bool operator==(const TableWalk& walk, std::default_sentinel_t) { return walk.Done(); }

 private:
  bool Done() const { return !m_InList && (!m_Data || m_Named >= m_Data->used); }
  void Settle() {
    if (m_InList && m_Listed < m_Data->listCount) return;
    m_InList = false;
    while (m_Named < m_Data->used && IsPast(m_Data->named[m_Named])) ++m_Named;
  }
  // Removed, or met in the list before a removal cut that short.
  bool IsPast(const TableEntry& entry) const {
    const double place = entry.key.Number();
    return entry.value.IsNothing() ||
           (place >= 1 && place <= m_Listed && place == static_cast<std::uint32_t>(place));
  }

  const TableData* m_Data = nullptr;
  std::uint32_t m_Listed = 0;  // steps made in the list
  std::uint32_t m_Named = 0;   // place among the named entries
  bool m_InList = false;
};

inline TableWalk Table::begin() const { return TableWalk(m_Data); }

inline Value::Value(const Table& table) noexcept : m_Table(table.m_Data), m_Kind(Kind::Table) {
  ++m_Table->refs;
}
inline Table Value::AsTable() const { return IsTable() ? ::Table(m_Table) : ::Table(); }
inline const Value& Value::operator[](Name key) const {
  return IsTable() ? ::Table::OrNone(m_Table->FindName(key.Data())) : None();
}
inline const Value& Value::operator[](std::string_view key) const {
  return IsTable() ? ::Table::OrNone(m_Table->FindText(key)) : None();
}
inline TableWalk Value::begin() const { return IsTable() ? TableWalk(m_Table) : TableWalk(); }
