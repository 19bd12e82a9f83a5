#pragma once

#include <string_view>
#include <utility>

#include "base/rule/readTable.h"
#include "core/literal.h"

// Reads the files of one table, and knows the templates and mistakes met so far.
class TableReader : public LiteralReader {
 public:
  explicit TableReader(const RuleBook& ruleBook) : book(ruleBook) {}

  const RuleBook& book;
  std::vector<std::string> mistakes;

  // Notes a mistake after which reading goes on.
  void Note(const char* at, const std::string& text);
  void CheckCount(const char* at, std::string_view name, int count, int least, int most);
  // What a parameter stands for while its template is read.
  const Value* FindParameter(std::string_view word) const;
  // Adds a file to the table. Tables that both hold are joined.
  void Read(const TableFile& file, Table& table);

 protected:
  Value ReadWord(std::string_view word) override;
  bool ReadDefinition(std::string_view word) override;
  void OnKeyTwice(const char* at, const Value& key) override;

 private:
  using Parameters = std::vector<std::pair<std::string_view, Value>>;
  struct Template {
    std::string_view name;
    Parameters parameters;
    Place body;
  };

  void JoinEntries(Table table);
  Value UseTemplate(const char* at, Template used);
  Table ReadTemplate(Parameters parameters);
  Table ReadTable();

  std::vector<Template> m_Templates;
  Parameters m_Parameters;
};
