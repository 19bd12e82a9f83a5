#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "core/value.h"

// Configuration as typed rows. A header holds the plain struct with its defaults:
//
//   struct MissileRow {
//     static const RowTable<MissileRow> kTable;
//     void Read(RowReader& in);
//
//     int id = 0;
//     double Speed = 0;
//     double Life = 3;
//     Id<EffectRow> Trail;
//     std::vector<Id<MissileRow>> Splits;
//   };
//
// Its source file includes rowReader.h, says where the rows are and names the fields once more:
//
//   const RowTable<MissileRow> MissileRow::kTable("setting/missile_cfg");
//
//   void MissileRow::Read(RowReader& in) {
//     in.Key(id);
//     REQUIRED_FIELDS(in, Speed);
//     FIELDS(in, Life, Trail, Splits);
//     if (Life <= 0) in.Complain("Life has to be above 0");
//   }
//
//   const MissileRow* row = MissileRow::kTable.Find(7);
//   if (row && row->Trail) Play(row->Trail->Path);
//
// A table is read, and a row made, when it is first asked for. A row with a mistake is logged with
// file and line and left out. Rows stay where they are for as long as the client lives.

class RowReader;

// Where a table's rows are and how one is made. It is the same for all clients: each has its own
// rows.
class RowSource {
 public:
  enum class Layout : std::uint8_t { Rows, FilePerRow, OneRow };
  struct Maker {
    void* (*make)();
    void (*read)(RowReader&, void* row);
    void (*free)(void* row);
  };

  RowSource(const RowSource&) = delete;
  RowSource& operator=(const RowSource&) = delete;

  static std::span<const RowSource* const> Declared();

  const std::string_view path;
  const std::string_view section;  // the keys that lead to the rows, parted by "."
  const Layout layout;
  const Maker maker;
  const std::size_t number;  // its place among the declared ones

 protected:
  RowSource(std::string_view path, std::string_view section, Layout layout, Maker maker);

  const void* FindRow(const Value& id) const;
  const void* RowAt(const Value& id) const;
  std::span<const void* const> AllRows() const;
};

template <class Row>
RowSource::Maker MakerOf();  // in rowReader.h

struct FilePerRow {};

// Rows by number or name.
//   kTable("setting/missile_cfg")                        a file, or a folder that makes one table
//   kTable("setting/monster_cfg", "ConstInfo.怪物表")    a part of one
//   kTable("setting/maps", FilePerRow())                 each file is read when its row is asked
template <class Row>
class RowTable : public RowSource {
 public:
  explicit RowTable(std::string_view file, std::string_view part = {})
      : RowSource(file, part, Layout::Rows, MakerOf<Row>()) {}
  RowTable(std::string_view folder, FilePerRow)
      : RowSource(folder, {}, Layout::FilePerRow, MakerOf<Row>()) {}

  // Null if there is no such row.
  const Row* Find(const Value& id) const { return static_cast<const Row*>(FindRow(id)); }
  // Fails if there is none.
  const Row& At(const Value& id) const { return *static_cast<const Row*>(RowAt(id)); }

  // A walk gives the rows with the keys 1, 2, 3 ... and then the others as they are written.
  struct Walk {
    const void* const* at;

    const Row& operator*() const { return *static_cast<const Row*>(*at); }
    void operator++() { ++at; }
    bool operator==(const Walk&) const = default;
  };
  Walk begin() const { return {AllRows().data()}; }
  Walk end() const { return {AllRows().data() + Size()}; }
  std::size_t Size() const { return AllRows().size(); }
};

// A table, or a part of one, that is a single struct: `ThornConst::kTable->range`. What is
// missing or wrong keeps its default.
template <class Row>
class OneRow : public RowSource {
 public:
  explicit OneRow(std::string_view file, std::string_view part = {})
      : RowSource(file, part, Layout::OneRow, MakerOf<Row>()) {}

  const Row& operator*() const { return *static_cast<const Row*>(AllRows().front()); }
  const Row* operator->() const { return &**this; }
};

// The id in the value that is being read; nothing for 0 and the empty text, which name no row.
Value ReadId(RowReader& in, const RowSource& table);

// Names a row of `Row::kTable`, or none. The table check makes sure that the row exists; in play
// its table is not read before the id is followed. A header need only declare `Row`.
template <class Row>
class Id {
 public:
  Id() = default;
  Id(int id) : m_Key(id == 0 ? Value() : Value(id)) {}
  explicit Id(Name id) : m_Key(id.Empty() ? Value() : Value(id)) {}

  explicit operator bool() const { return !m_Key.IsNothing(); }
  const Value& Key() const { return m_Key; }
  int Int() const { return m_Key.Int(); }  // 0 for none
  friend bool operator==(const Id& a, const Id& b) { return a.m_Key == b.m_Key; }

  // Null for none and for a row that is missing; `*` and `->` fail then.
  const Row* Find() const { return m_Row || !*this ? m_Row : m_Row = Row::kTable.Find(m_Key); }
  const Row& operator*() const { return Find() ? *m_Row : Row::kTable.At(m_Key); }
  const Row* operator->() const { return &**this; }

  void Read(RowReader& in) {
    m_Key = ReadId(in, Row::kTable);
    m_Row = nullptr;
  }

 private:
  Value m_Key;
  mutable const Row* m_Row = nullptr;
};

// A row whose fields nobody lists, so that ids can point into a sheet of an attribute file, a table
// that is read as values, or one whose row type belongs to a later room:
//
//   struct MonsterSheetRow : RawRow { static const RowTable<MonsterSheetRow> kTable; };
struct RawRow {
  Value fields;

  void Read(RowReader& in);
};

// A list that may be written as its only element: `5` or `{ 5, 6 }`.
template <class T>
struct OneOrList : std::vector<T> {
  using std::vector<T>::vector;
};
