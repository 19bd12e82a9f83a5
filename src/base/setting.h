#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/module.h"
#include "base/rule/ruleBook.h"
#include "core/nameMap.h"

// The configuration tables. One is loaded when somebody first asks for it and then shared by all
// readers until it is forgotten. A path such as "setting/buff" names the file
// script/setting/buff.cfg or a folder of such files that make up one table.
class Setting : public Module {
 public:
  Setting();

  // A missing table gives nothing, and so does one with mistakes, which are logged. The next call
  // tries again.
  Value Get(Name path);
  Value GetByKey(Name key);  // also logs who asked for a table that is not there

  // The next reader loads the table anew. Whoever holds the old one keeps it.
  void Update(Name key);
  void UpdateAllSetting();

  const Value& GetConst() const { return m_Const; }

  // What rules know in all tables whose path begins so, to be filled before these load. Every book
  // also has the entry CONST.
  RuleBook& Book(std::string_view prefix);
  // What else a table has to keep to. The check tells each mistake with the key of its row.
  using Complain = std::function<void(Name row, const std::string& text)>;
  using Check = std::function<void(const Table&, const Complain&)>;
  void AddCheck(Name path, Check check) { m_Checks[path] = std::move(check); }
  // Reads every table of the package and gives all mistakes, each with file and line.
  std::vector<std::string> CheckTables();

  void OnReload() override;

 private:
  Value Load(Name path, std::vector<std::string>& mistakes);
  const RuleBook& BookOf(std::string_view path);

  NameMap<Name> m_Paths;  // of the registry keys
  NameMap<Value> m_ByKey;
  NameMap<Value> m_ByPath;
  NameMap<Check> m_Checks;
  Value m_Const;
  std::vector<std::pair<std::string, std::unique_ptr<RuleBook>>> m_Books;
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
// What the formulas of attribute files know: the getters of their object, the object itself as
// "self" and the formulas of the constants table.
const RuleBook& FormulaBook();
