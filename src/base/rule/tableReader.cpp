#include "base/rule/tableReader.h"

#include <algorithm>

#include "base/rule/ruleCompiler.h"

Table ReadTable(const std::vector<TableFile>& files, const RuleBook& book,
                std::vector<std::string>& mistakes, KeyPlaces* places) {
  TableReader reader(book);
  reader.places = places;
  Table table;
  for (const TableFile& file : files) {
    try {
      reader.Read(file, table);
    } catch (const AssertError& error) {
      reader.mistakes.push_back(error.what());
    }
  }
  mistakes.insert(mistakes.end(), reader.mistakes.begin(), reader.mistakes.end());
  return table;
}

Value ParseExpression(const std::string& text, const RuleBook& book) {
  TableReader reader(book);
  reader.Open(text, "formula");
  const Value rule = RuleCompiler(reader).When();
  reader.CloseFile(nullptr);
  if (!reader.mistakes.empty()) Fail(reader.mistakes.front());
  return rule;
}

void TableReader::Note(const char* at, const std::string& text) {
  std::string mistake = MistakeAt(at, text);
  // A template repeats its mistakes with each use.
  if (std::find(mistakes.begin(), mistakes.end(), mistake) == mistakes.end()) {
    mistakes.push_back(std::move(mistake));
  }
}

void TableReader::CheckCount(const char* at, std::string_view name, int count, int least,
                             int most) {
  if (least <= count && count <= most) return;
  const std::string wanted =
      least == most ? std::to_string(least) : std::to_string(least) + " to " + std::to_string(most);
  Note(at, "wrong number of arguments for " + std::string(name) + ": " + std::to_string(count) +
               " instead of " + wanted);
}

const Value* TableReader::FindParameter(std::string_view word) const {
  for (const auto& [name, value] : m_Parameters) {
    if (name == word) return &value;
  }
  return nullptr;
}

void TableReader::OnKeyTwice(const char* at, const Value& key) {
  Note(at, "key " + key.ToText() + " is given twice");
}

void TableReader::Read(const TableFile& file, Table& table) {
  m_Parameters.clear();
  Open(file.text, file.path);
  if (table.Empty()) {
    table = ReadFile();
    return;
  }
  const char* const brace = OpenFile();
  JoinEntries(table);
  CloseFile(brace);
}

void TableReader::JoinEntries(Table table) {
  const Level level(*this);
  int place = 0;
  Value key;
  for (bool first = true; NextEntry(first, key); first = false) {
    if (key.IsNothing()) key = ++place;
    const Entry entry(*this, key);
    const Value there = table[key];
    const char* const at = Here().at;
    if (there.IsTable() && Take('{')) {
      JoinEntries(there.AsTable());
      CloseTable(at);
      continue;
    }
    Value value = ReadValue();
    if (!there.IsNothing()) OnKeyTwice(at, key);
    table.Set(key, std::move(value));
  }
}

Value TableReader::ReadWord(std::string_view word) {
  if (word == "when") return RuleCompiler(*this).When();
  if (word == "do") return RuleCompiler(*this).Do();
  if (const Value* value = FindParameter(word)) return *value;
  for (const Template& made : m_Templates) {
    if (made.name == word) return UseTemplate(word.data(), made);
  }
  return LiteralReader::ReadWord(word);
}

// make name(parameter, ...) = { ... }
bool TableReader::ReadDefinition(std::string_view word) {
  if (word != "make") return false;
  Template made{TakeWord(), {}, {}};
  if (made.name.empty()) return false;
  Expect('(');
  while (!Take(')')) {
    made.parameters.emplace_back(TakeWord(), Value());
    if (made.parameters.back().first.empty()) Fail("expected a parameter");
    if (Peek() != ')') Expect(',');
  }
  Expect('=');
  made.body = Here();
  ReadTemplate(made.parameters);  // finds the end, and the mistakes even if nobody uses it
  m_Templates.push_back(std::move(made));
  return true;
}

// name(value, ...) + { ... }
Value TableReader::UseTemplate(const char* at, Template used) {
  const int wanted = static_cast<int>(used.parameters.size());
  int count = 0;
  Expect('(');
  while (!Take(')')) {
    Value value = ReadValue();
    if (count < wanted) used.parameters[count].second = std::move(value);
    ++count;
    if (Peek() != ')') Expect(',');
  }
  CheckCount(at, used.name, count, wanted, wanted);
  const Place after = Here();
  MoveTo(used.body);
  Table table = ReadTemplate(std::move(used.parameters));
  MoveTo(after);
  while (Take('+')) {
    for (const auto& [key, value] : ReadTable()) table.Set(key, value);
  }
  return table;
}

Table TableReader::ReadTemplate(Parameters parameters) {
  m_Parameters.swap(parameters);
  const Table table = ReadTable();
  m_Parameters.swap(parameters);
  return table;
}

Table TableReader::ReadTable() {
  const char* const at = Here().at;
  const Value table = ReadValue();
  if (!table.IsTable()) FailAt(at, "expected a table");
  return table.AsTable();
}
