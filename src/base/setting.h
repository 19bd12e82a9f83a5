#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/module.h"
#include "base/rule/ruleBooks.h"
#include "core/closure.h"
#include "core/keyPlaces.h"
#include "core/nameMap.h"
#include "core/table.h"

class RowStore;

// The configuration tables. One is loaded when somebody first asks for it and then shared by all
// readers until it is forgotten. A path such as "setting/buff" names the file
// script/setting/buff.cfg or a folder of such files that make up one table. Code reads tables
// through typed rows (base/row/rowTable.h).
class Setting : public Module {
 public:
  Setting();
  ~Setting() override;

  // A missing table gives nothing, and so does one with mistakes, which are logged. Both are
  // remembered like any other.
  Value Get(Name path);
  // Loads it as far as there is time, to go on the next time. False if that is over.
  bool ReadAhead(Name path, const Closure<bool()>& isOver);
  Value GetByKey(Name key);  // also logs who first asked for a table that is not there

  // The next reader loads the table anew. Whoever holds the old one keeps it.
  void Update(Name key);
  void UpdateFolder(std::string_view folder);  // of files that are each a table
  void UpdateAllSetting();

  const Value& GetConst() const { return m_Const; }

  // What else a table has to keep to. The check tells each mistake with the keys that lead to it.
  using Complain = Closure<void(const KeyPath& keys, const std::string& text)>;
  using Check = Closure<void(const Table&, const Complain&)>;
  void AddCheck(Name path, Check check) { m_Checks[path].push_back(std::move(check)); }
  // Reads every table of the package anew and gives all mistakes, each with file and line.
  std::vector<std::string> CheckTables();

  Closure<void(const std::string& file)> OnMistake;  // that somebody has met in play

  // For the typed rows.
  RowStore& Rows() { return *m_Rows; }
  Value GetReadable(Name path);  // in spite of mistakes: the files of a folder that have none
  std::vector<std::string> TablesIn(std::string_view folder) const;
  std::string PlaceOf(Name path, const KeyPath& keys);  // "file:line"
  void Tell(const std::string& mistake);                // to the table check, or else to the log
  bool IsChecking() const { return m_Found != nullptr; }

  void OnReload() override;

  RuleBooks books;

 private:
  struct Loaded {
    Value table;
    bool sound = true;
    std::unique_ptr<KeyPlaces> places;  // once a mistake had to be placed
  };

  const Loaded& Load(Name path);

  NameMap<Name> m_Paths;  // of the registry keys
  NameMap<Value> m_ByKey;
  NameMap<Loaded> m_ByPath;
  NameMap<std::vector<Check>> m_Checks;
  Value m_Const;
  std::unique_ptr<RowStore> m_Rows;
  std::vector<std::string>* m_Found = nullptr;  // mistakes, while the tables are checked
};

Setting& setting();

// A table by its registry key.
Value ALLSETTING(Name key);
// A sheet of the attribute file with this key: row key -> row.
Value AttrSheet(Name key, Name sheet);
// What stands where in a scene, or nothing.
Value GetMapFile(const Value& SceneId);
// The constants table as it was when the client started.
const Value& CONST();
