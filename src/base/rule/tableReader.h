#pragma once

#include <map>
#include <optional>
#include <string_view>
#include <unordered_map>

#include "base/rule/readTable.h"
#include "base/rule/ruleSyntax.h"
#include "core/literal.h"

// Reads the files of one table, and knows the templates and mistakes met so far.
class TableReader : public LiteralReader {
 public:
  std::vector<std::string> mistakes;

  // The mistakes that leave the rest of a file out go into `unread`, too.
  Table ReadAll(const std::vector<TableFile>& files, std::vector<std::string>* unread = nullptr);
  // The same in steps: each file in turn, then the end.
  void ReadNext(const TableFile& file, Table& table, std::vector<std::string>* unread = nullptr);
  void RemoveDropped(Table table) const;
  // The texts of other files that these use, by path.
  const std::map<std::string, std::string>& UsedTexts() const { return m_Used; }

  // What a parameter or a constant stands for, or the use of a template that the word begins.
  std::optional<Value> ReadMade(std::string_view word);
  bool TakeKeyword(std::string_view wanted);

 protected:
  Value ReadWord(std::string_view word) override;
  Value ReadOperand() override;
  Value ReadOn(Value left) override { return ReadOperators(std::move(left), 0); }
  Value ReadKey() override;
  bool ReadDefinition(std::string_view word) override;
  void OnKeyTwice(const char* at, const Value& key) override;
  void OnNumberedList(const Table& list) override { m_Numbered.emplace(list.Identity(), list); }

 private:
  struct Parameter {
    std::string_view name;
    std::optional<Place> otherwise = {};  // where its default stands
    std::optional<Value> value = {};
  };
  struct Template {
    std::string_view name;
    std::optional<Value> constant = {};  // in place of the others
    std::vector<Parameter> parameters = {};
    Place body = {};
    bool isShared = false;  // made by a file that others use
  };
  // What the words mean where the reader stands.
  struct Scope {
    std::size_t templates = 0;  // how many of them had been made
    std::vector<Parameter> parameters = {};
    bool inTemplate = false;
    bool isTrial = false;  // a template is read without arguments
  };

  // Adds a file to the table. Tables that both hold are joined.
  void Read(const TableFile& file, Table& table);
  // Notes a mistake after which reading goes on.
  void Note(const char* at, const std::string& text);
  void JoinEntries(Table table);
  void ReadUse();
  void ShareTemplates(std::size_t first);
  Value ReadLike();

  // In tableTemplates.cpp.
  bool ReadMake();
  Value UseTemplate(const char* at, std::size_t number);
  void ReadArguments(const char* at, Template& used);

  // In tableExpressions.cpp.
  Value ReadExpression() { return ReadOn(ReadValue()); }
  Value ReadOperators(Value left, int level);
  Value Apply(const char* at, RuleSyntax::Kind kind, const Value& left, const Value& right);
  Table Merge(const Table& base, const Table& changes);
  bool Replaces(const Table& change) const;

  std::vector<Template> m_Templates;
  Scope m_Scope;
  std::map<std::string, std::string> m_Used;
  std::vector<Table> m_Joined;  // what earlier files made of the open tables
  Value m_Returned;
  Value m_Drop;  // what "drop" stands for, once it has been met
  std::unordered_map<const void*, Table> m_Numbered;  // lists that were written with keys
};
