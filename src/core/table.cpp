/*
 * Stores a table in two parts: a packed list for the keys 1 to listCount, and named entries in the
 * order of adding, which get a hash index once their room exceeds kScanned. Table decides which
 * part a key belongs to, and TableData does the storing. Numbers cross over: JoinList takes the
 * next ones from the named part into the list, and CutList sends the values behind a gap back. A
 * removed entry stays as a key with a nothing value until Rebuild drops it, so the used count may
 * exceed the live one.
 */
#include "core/table.h"

#include <bit>
#include <cstring>
#include <memory>

namespace {

constexpr std::uint32_t kScanned = 8;  // up to so many named entries a scan beats an index

// Values and entries may be moved as plain bytes: nothing points into them.
template <class T>
T* Enlarge(T* old, std::uint32_t used, std::uint32_t space) {
  T* fresh = pool::Allocator<T>().allocate(space);
  // The copies take over what the old items held, so the caller frees the old block without
  // destroying its items.
  if (used > 0) std::memcpy(static_cast<void*>(fresh), static_cast<void*>(old), used * sizeof(T));
  return fresh;
}

template <class T>
void Free(T* items, std::uint32_t space) {
  // The space must be the count that was allocated, since the pool picks the free list by size.
  if (items) pool::Allocator<T>().deallocate(items, space);
}

std::uint32_t HashNumber(double number) {
  // 0 and -0 are equal but differ in their bits, so both must hash as 0. The upper half of the
  // product is taken because small whole numbers have only zeros in their low bits.
  const auto bits = std::bit_cast<std::uint64_t>(number == 0 ? 0.0 : number);
  return static_cast<std::uint32_t>((bits * 0x9E3779B97F4A7C15ull) >> 32);
}

}  // namespace

// Must agree with the hashes that FindName, FindText and FindNumber pass to Search, or entries
// indexed by this one would be missed.
std::uint32_t Value::Hash() const {
  switch (m_Kind) {
    case Kind::Nothing: return 0;
    case Kind::Bool: return m_Bits ? 1 : 2;
    case Kind::Number: return HashNumber(m_Number);
    case Kind::Text: return m_Text->hash;
    default: return static_cast<std::uint32_t>((m_Bits >> 4) * 0x9E3779B1u);
  }
}

TableData::~TableData() {
  std::destroy_n(list, listCount);
  std::destroy_n(named, used);
  Free(list, listSpace);
  Free(named, namedSpace);
  Free(index, indexMask + 1);
}

// Scans without an index, otherwise probes from the hash to the first free slot. A scan ignores
// the hash, so `same` must decide alone. A removed entry is still found, and the caller has to
// check for a nothing value.
template <class Same>
Value* TableData::Search(std::uint32_t hash, Same same) const {
  if (!index) {
    for (std::uint32_t i = 0; i < used; ++i) {
      if (same(named[i].key)) return &named[i].value;
    }
    return nullptr;
  }
  for (std::uint32_t i = hash & indexMask; index[i] != 0; i = (i + 1) & indexMask) {
    TableEntry& entry = named[index[i] - 1];
    if (same(entry.key)) return &entry.value;
  }
  return nullptr;
}

Value* TableData::FindName(const TextData* name) const {
  // Interned texts can be compared by address. Once a key that is not interned has been added,
  // equal characters may sit at another address and have to be compared.
  if (looseKeys) {
    return Search(name->hash,
                  [name](const Value& key) { return key.IsText() && SameText(key.m_Text, name); });
  }
  return Search(name->hash,
                [name](const Value& key) { return key.m_Text == name && key.IsText(); });
}

Value* TableData::FindText(std::string_view text) const {
  const std::uint32_t hash = HashText(text);
  return Search(hash, [&](const Value& key) {
    return key.IsText() && key.m_Text->hash == hash && key.m_Text->View() == text;
  });
}

Value* TableData::FindNumber(double number) const {
  if (!numberKeys) return nullptr;
  return Search(HashNumber(number),
                [number](const Value& key) { return key.IsNumber() && key.m_Number == number; });
}

Value* TableData::Find(const Value& key) const {
  return Search(key.Hash(), [&](const Value& other) { return other == key; });
}

void TableData::ReserveList(std::uint32_t count) {
  if (count <= listSpace) return;
  Value* fresh = Enlarge(list, listCount, count);
  Free(list, listSpace);
  list = fresh;
  listSpace = count;
}

void TableData::ReserveNamed(std::uint32_t count) {
  if (count > namedSpace) Rebuild(count);
}

// Drops what was removed and gives the named part its new size.
void TableData::Rebuild(std::uint32_t space) {
  TableEntry* fresh = pool::Allocator<TableEntry>().allocate(space);
  std::uint32_t kept = 0;
  for (std::uint32_t i = 0; i < used; ++i) {
    // Removed entries are destroyed here; the kept ones move as bytes and must not be. Pointers
    // into the old block are void afterwards.
    if (named[i].value.IsNothing()) {
      std::destroy_at(&named[i]);
    } else {
      std::memcpy(static_cast<void*>(&fresh[kept++]), static_cast<void*>(&named[i]),
                  sizeof(TableEntry));
    }
  }
  Free(named, namedSpace);
  named = fresh;
  namedSpace = space;
  used = live = kept;

  // This needs the old mask, so it comes before the new one is set. The null left behind makes
  // Search scan when the new room is small.
  Free(std::exchange(index, nullptr), indexMask + 1);
  if (space <= kScanned) return;
  // Twice the room, rounded up to a power of two, leaves free slots to end every probe: room for
  // 12 gives 32 slots and mask 31.
  indexMask = std::bit_ceil(space * 2) - 1;
  index = pool::Allocator<std::uint32_t>().allocate(indexMask + 1);
  std::uninitialized_fill_n(index, indexMask + 1, 0);
  for (std::uint32_t i = 0; i < used; ++i) Index(i);
}

void TableData::Index(std::uint32_t place) {
  std::uint32_t i = named[place].key.Hash() & indexMask;
  while (index[i] != 0) i = (i + 1) & indexMask;
  index[i] = place + 1;
}

void TableData::Push(Value value) {
  if (listCount == listSpace) ReserveList(listSpace == 0 ? 4 : listSpace * 2);
  std::construct_at(&list[listCount++], std::move(value));
}

// The key must not be present yet: Search would stop at the older entry and hide this one.
void TableData::Add(Value key, Value value) {
  // Many removed entries are worth a clean-up at the same size.
  if (used == namedSpace) Rebuild(live < used / 2 ? namedSpace : (used == 0 ? 4 : used * 2));
  if (key.IsNumber()) numberKeys = true;
  if (key.IsText() && !key.m_Text->interned) looseKeys = true;
  std::construct_at(&named[used], std::move(key), std::move(value));
  if (index) Index(used);
  ++used;
  ++live;
}

// The entry keeps its key and place, so the index stays right and Set can fill it again.
void TableData::Remove(Value* value) {
  if (value->IsNothing()) return;
  --live;
  *value = Value();  // last: what it held may look at this table while it goes
}

// Setting key 2 of a list of four to nothing calls this with 1: the emptied value is skipped, and
// the last two become named entries 3 and 4.
void TableData::CutList(std::uint32_t count) {
  for (std::uint32_t i = count; i < listCount; ++i) {
    Value moved = std::move(list[i]);
    std::destroy_at(&list[i]);
    if (moved.IsNothing()) continue;
    const Value key(i + 1);
    // A removed entry may still hold this number, and is filled again rather than doubled.
    if (Value* removed = Find(key)) {
      *removed = std::move(moved);
      ++live;
    } else {
      Add(key, std::move(moved));
    }
  }
  listCount = count;
}

void TableData::JoinList() {
  // With a list of three and named entries 4, 5 and 7, this takes in 4 and 5 and stops at the gap.
  while (Value* next = FindNumber(listCount + 1.0)) {
    if (next->IsNothing()) return;
    --live;
    Push(std::move(*next));
  }
}

Table::Table(std::initializer_list<TableEntry> entries) : Table() {
  m_Data->ReserveNamed(static_cast<std::uint32_t>(entries.size()));
  // Going through Set lets a later entry with the same key win.
  for (const TableEntry& entry : entries) Set(entry.key, entry.value);
}

Table Table::List(std::initializer_list<Value> values) {
  Table table;
  table.m_Data->ReserveList(static_cast<std::uint32_t>(values.size()));
  // Push skips nothing values, so those behind them move up: a, nothing, b becomes a, b.
  for (const Value& value : values) table.Push(value);
  return table;
}

Table Table::Build(std::span<Value> list, std::span<TableEntry> named, std::size_t* twice) {
  Table table;
  TableData& data = *table.m_Data;
  // Ends as the position, from 0, of the first entry whose key was already there, or as
  // named.size() if there was none.
  if (twice) *twice = named.size();
  if (!list.empty()) {
    data.ReserveList(static_cast<std::uint32_t>(list.size()));
    for (Value& value : list) std::construct_at(&data.list[data.listCount++], std::move(value));
  }
  if (named.empty()) return table;
  data.ReserveNamed(static_cast<std::uint32_t>(named.size()));
  for (std::size_t i = 0; i < named.size(); ++i) {
    TableEntry& entry = named[i];
    const Value* there = &table[entry.key];
    if (there == &Value::None()) {
      // Even numbers that would continue the list wait among the named entries; the JoinList at
      // the end gathers them, whatever order they came in.
      if (!entry.value.IsNothing()) data.Add(std::move(entry.key), std::move(entry.value));
      continue;
    }
    if (twice && *twice == named.size()) *twice = i;
    data.JoinList();  // Set takes the key after the list for a new one
    table.Set(entry.key, std::move(entry.value));
  }
  if (data.numberKeys) data.JoinList();
  return table;
}

const Value& Table::operator[](const Value& key) const {
  if (key.IsNumber()) return At(key.m_Number);
  return OrNone(m_Data->Find(key));
}

void Table::Set(const Value& key, Value value) {
  Assert(!key.IsNothing() && key == key, "table key is nothing");
  const double place = key.Number();
  // In a list of three, key 2 is replaced here and key 4 is pushed below, while 2.5 and 9 go to
  // the named part.
  if (place >= 1 && place <= m_Data->listCount && place == static_cast<std::uint32_t>(place)) {
    const auto i = static_cast<std::uint32_t>(place) - 1;
    if (!value.IsNothing()) {
      m_Data->list[i] = std::move(value);
    } else {
      // The old value is held until the list has been cut, because destroying it may run code that
      // looks at this table.
      const Value removed = std::exchange(m_Data->list[i], Value());
      m_Data->CutList(i);
    }
    return;
  }
  // No live named entry can hold this key, since JoinList would have taken it in; a nothing value
  // therefore has nothing to remove.
  if (place == m_Data->listCount + 1.0) {
    if (value.IsNothing()) return;
    Push(std::move(value));
    return;
  }
  Value* found = m_Data->Find(key);
  if (value.IsNothing()) {
    if (found) m_Data->Remove(found);
  } else if (!found) {
    m_Data->Add(key, std::move(value));
  } else {
    if (found->IsNothing()) ++m_Data->live;
    *found = std::move(value);
  }
}

void Table::Push(Value value) {
  if (value.IsNothing()) return;
  m_Data->Push(std::move(value));
  if (m_Data->numberKeys) m_Data->JoinList();
}

void Table::Insert(std::size_t position, Value value) {
  Assert(position >= 1 && position <= Count() + 1, "list position out of range");
  if (value.IsNothing()) return;
  const std::size_t last = Count();
  Push(std::move(value));  // named entries may join the list behind it
  // Starts from the count before Push, so that joined entries keep their keys. Inserting x at 1
  // into a, b with a named 4 = d gives x, a, b, d.
  for (std::size_t i = last; i >= position; --i) {
    std::swap(m_Data->list[i], m_Data->list[i - 1]);
  }
}

void Table::RemoveAt(std::size_t position) {
  if (position < 1 || position > Count()) return;
  // Later values move down by one, unlike Set with nothing: removing 2 from a, b, c leaves a, c,
  // where Set would leave a and keep c under 3. The removed value is destroyed last, when the list
  // is whole again.
  const Value removed = std::move(m_Data->list[position - 1]);
  for (std::size_t i = position; i < Count(); ++i) m_Data->list[i - 1] = std::move(m_Data->list[i]);
  std::destroy_at(&m_Data->list[--m_Data->listCount]);
}

void Table::Clear() {
  // The old content goes after the table is empty, since it may look at the table.
  TableData old;
  std::swap(old.list, m_Data->list);
  std::swap(old.listCount, m_Data->listCount);
  std::swap(old.listSpace, m_Data->listSpace);
  std::swap(old.named, m_Data->named);
  std::swap(old.used, m_Data->used);
  std::swap(old.namedSpace, m_Data->namedSpace);
  std::swap(old.index, m_Data->index);
  std::swap(old.indexMask, m_Data->indexMask);
  // The live count is not swapped, because the destructor of `old` goes by `used`.
  m_Data->live = 0;
  m_Data->looseKeys = m_Data->numberKeys = false;
}

void Table::Reserve(std::size_t listCount, std::size_t namedCount) {
  // Counts within the present room change nothing; this does not shrink a table.
  m_Data->ReserveList(static_cast<std::uint32_t>(listCount));
  m_Data->ReserveNamed(static_cast<std::uint32_t>(namedCount));
}
