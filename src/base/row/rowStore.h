#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "base/row/rowReader.h"

class Setting;

// One client's typed rows.
class RowStore {
 public:
  explicit RowStore(Setting& tables) : m_Tables(tables) {}

  const void* Find(const RowSource& source, const Value& id);
  std::span<const void* const> All(const RowSource& source);
  bool IsWritten(const RowSource& source, const Value& id);  // be it with mistakes

  // The next reader gets new rows. The old ones stay for those who point at them.
  void Forget(std::string_view path);
  void ForgetAll() { m_Shelves.clear(); }

  // Reads every declared table, then runs the checks that were left for later.
  void CheckAll();

 private:
  struct Shelf {
    enum class State : std::uint8_t { Unread, Reading, Read };

    State state = State::Unread;
    // id -> place in `rows`, kFaulty, or false for a file that was looked for in vain.
    Table places;
    std::vector<const void*> rows;
  };
  struct Late {
    Name path;
    RowReader::Mistake check;
  };
  static constexpr int kFaulty = -1;

  Shelf& ShelfOf(const RowSource& source);
  Shelf& ReadShelf(const RowSource& source);
  const Value& PlaceOf(const RowSource& source, const Value& id);
  void ReadTable(const RowSource& source, Shelf& shelf);
  void ReadFolder(const RowSource& source, Shelf& shelf);
  void ReadFile(const RowSource& source, Shelf& shelf, const Value& id);
  // `outer` leads to the row, or to the table that holds it under `id`.
  void ReadRow(const RowSource& source, Shelf& shelf, Name path, const KeyPath& outer,
               const Value& id, const Value& fields);
  void Report(Name path, const RowReader::Mistake& mistake);

  Setting& m_Tables;
  std::vector<std::unique_ptr<Shelf>> m_Shelves;  // by the number of their source
  std::vector<std::unique_ptr<void, void (*)(void*)>> m_Rows;
  std::vector<Late> m_Late;
};
