#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "base/row/rowReader.h"

class Setting;

// One client's typed rows. Each is made when it is first asked for, since few ever are.
class RowStore {
 public:
  explicit RowStore(Setting& tables) : m_Tables(tables) {}

  const void* Find(const RowSource& source, const Value& id);
  std::span<const void* const> All(const RowSource& source);
  // Reads as many of them as there is time for. False if that is over.
  bool ReadAhead(const RowSource& source, const Closure<bool()>& isOver);
  bool HasAny(const RowSource& source);                      // that can be read
  bool IsWritten(const RowSource& source, const Value& id);  // be it with mistakes

  // The next reader gets new rows. The old ones stay for those who point at them.
  void Forget(std::string_view path);
  void ForgetAll() { m_Shelves.clear(); }

  // Reads every declared table, then runs the checks that were left for later.
  void CheckAll();

 private:
  struct Shelf {
    Value written;  // the rows by id, once the table has been read
    // id -> place in `made`, kFaulty, or false for a file that was looked for in vain.
    Table places;
    std::vector<const void*> made;  // in the order in which they were asked for
    std::vector<const void*> all;   // in that of the table, once somebody walks over it
    bool isWhole = false;           // `all` is filled
    bool isReading = false;
  };
  struct Late {
    Name path;
    RowReader::Mistake check;
  };
  static constexpr int kFaulty = -1;

  Shelf& ShelfOf(const RowSource& source);
  const Value& PlaceOf(const RowSource& source, const Value& id);
  const Value& Written(const RowSource& source, Shelf& shelf);
  std::vector<Value> IdsOf(const RowSource& source, Shelf& shelf);
  void MakeRow(const RowSource& source, Shelf& shelf, const Value& id);
  void ReadRow(const RowSource& source, Shelf& shelf, Name path, const Value& id,
               const Value& fields);
  void Report(Name path, const RowReader::Mistake& mistake);

  Setting& m_Tables;
  std::vector<std::unique_ptr<Shelf>> m_Shelves;  // by the number of their source
  std::vector<std::unique_ptr<void, void (*)(void*)>> m_Rows;
  std::vector<Late> m_Late;
};
