#include "base/rule/tableReader.h"

#include <algorithm>
#include <memory>

#include "base/client.h"
#include "base/rule/ruleParser.h"

namespace {

using TextSum = std::pair<std::string, std::size_t>;  // of the file with this path

TextSum SumOf(const std::string& path, const std::string& text) {
  return {path, std::hash<std::string>()(text)};
}

struct KnownTable {
  std::vector<TextSum> files, used;
  Table table;
};

// By first file.
std::map<std::string, KnownTable>& KnownTables() {
  static auto& all = *new std::map<std::string, KnownTable>();  // it is never freed
  return all;
}

std::vector<TextSum> SumsOf(const std::vector<TableFile>& files) {
  std::vector<TextSum> sums;
  for (const TableFile& file : files) sums.push_back(SumOf(file.path, file.text));
  return sums;
}

void Remember(const std::vector<TableFile>& files, const TableReader& reader, const Table& table) {
  if (!reader.mistakes.empty()) return;
  KnownTable known{SumsOf(files), {}, table};
  for (const auto& [path, text] : reader.UsedTexts()) known.used.push_back(SumOf(path, text));
  KnownTables()[files.front().path] = std::move(known);
}

bool IsAsBefore(const TextSum& used) {
  const std::optional<std::string> text = host().files.Read(used.first);
  return text && SumOf(used.first, *text) == used;
}

}  // namespace

Table ReadTable(const std::vector<TableFile>& files, std::vector<std::string>& mistakes,
                KeyPlaces* places, std::vector<std::string>* unread) {
  TableReader reader;
  reader.places = places;
  const Table table = reader.ReadAll(files, unread);
  mistakes.insert(mistakes.end(), reader.mistakes.begin(), reader.mistakes.end());
  return table;
}

Table ReadTableOnce(const std::vector<TableFile>& files, std::vector<std::string>& mistakes) {
  const auto before = KnownTables().find(files.front().path);
  if (before != KnownTables().end() && before->second.files == SumsOf(files) &&
      std::ranges::all_of(before->second.used, IsAsBefore)) {
    return before->second.table;
  }
  TableReader reader;
  const Table table = reader.ReadAll(files);
  mistakes.insert(mistakes.end(), reader.mistakes.begin(), reader.mistakes.end());
  Remember(files, reader, table);
  return table;
}

bool ReadTableAhead(const std::vector<TableFile>& files, const Closure<bool()>& isOver) {
  struct Begun {
    std::vector<TableFile> files;
    std::size_t next = 0;
    Table table = {};
    TableReader reader = {};
  };
  static auto& begun = *new std::unique_ptr<Begun>();  // or the end would free its table too late
  if (!begun || begun->files != files) begun.reset(new Begun{files});
  for (; begun->next < files.size(); ++begun->next) {
    if (isOver()) return false;
    begun->reader.ReadNext(begun->files[begun->next], begun->table);
  }
  begun->reader.RemoveDropped(begun->table);
  Remember(files, begun->reader, begun->table);
  begun.reset();
  return true;
}

Value ParseExpression(const std::string& text) {
  TableReader reader;
  reader.Open(text, "formula");
  const Value rule = RuleParser(reader).When();
  reader.CloseFile(nullptr);
  return rule;
}

Table TableReader::ReadAll(const std::vector<TableFile>& files, std::vector<std::string>* unread) {
  Table table;
  for (const TableFile& file : files) ReadNext(file, table, unread);
  RemoveDropped(table);
  return table;
}

void TableReader::ReadNext(const TableFile& file, Table& table, std::vector<std::string>* unread) {
  try {
    Read(file, table);
  } catch (const AssertError& error) {
    mistakes.push_back(error.what());
    if (unread) unread->push_back(error.what());
  }
}

void TableReader::Read(const TableFile& file, Table& table) {
  m_Scope = {m_Templates.size()};
  m_Use = {};
  m_Joined.clear();
  m_Returned = {};
  Open(file.text, file.path);
  if (table.Empty()) {
    table = ReadFile();
  } else {
    const char* const brace = OpenFile();
    JoinEntries(table);
    CloseFile(brace);
  }
  if (m_Returned) table = Merge(table, m_Returned.AsTable());
}

void TableReader::RemoveDropped(Table table) const {
  if (!m_Drop) return;
  for (const auto& [key, value] : table) {
    if (value == m_Drop) {
      table.Set(key, {});
    } else if (value.IsTable()) {
      RemoveDropped(value.AsTable());
    }
  }
}

bool TableReader::TakeKeyword(std::string_view wanted) {
  const Place start = Here();
  if (TakeWord() == wanted) return true;
  MoveTo(start);
  return false;
}

void TableReader::Note(const char* at, const std::string& text) {
  // The trial of a template has told what is wrong with all its uses.
  const auto isTold = [&](const std::string& mistake) {
    return std::ranges::find(mistakes, mistake) != mistakes.end();
  };
  std::string mistake = MistakeAt(at, text);
  if (isTold(mistake) || isTold(PlaceOf(at) + ": " + text)) return;
  mistakes.push_back(std::move(mistake));
}

void TableReader::OnKeyTwice(const char* at, const Value& key) {
  Note(at, "key " + key.ToText() + " is given twice");
}

void TableReader::JoinEntries(Table table) {
  const Level level(*this);
  m_Joined.push_back(table);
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
    Value value = ReadExpression();
    if (!there.IsNothing()) OnKeyTwice(at, key);
    if (key) table.Set(key, std::move(value));
  }
  m_Joined.pop_back();
}

Value TableReader::ReadWord(std::string_view word) {
  if (word == "when") return RuleParser(*this).When();
  if (word == "do") return RuleParser(*this).Do();
  if (std::optional<Value> made = ReadMade(word)) return *made;
  if (word == "like") return ReadLike();
  if (word != "drop") return LiteralReader::ReadWord(word);
  if (!m_Drop) m_Drop = Value(Function([](const Args&) { return Value(); }));
  return m_Drop;
}

bool TableReader::ReadDefinition(std::string_view word) {
  if (m_Scope.inTemplate) return false;
  if (word == "make") return ReadMake();
  if (word == "use") {
    ReadUse();
    return true;
  }
  if (word != "return") return false;
  const char* const at = Here().at;
  if (places) places->Leave();  // these are entries of the file, unlike what other definitions hold
  m_Returned = ReadExpression();
  if (places) places->Enter({}, {});
  if (!m_Returned.IsTable()) FailAt(at, "expected a table");
  return true;
}

// use "setting/path"
void TableReader::ReadUse() {
  const char* const at = Here().at;
  const std::string path = "script/" + ReadValue().ToText() + ".cfg";
  if (m_Used.contains(path)) return;
  std::optional<std::string> text = host().files.Read(path);
  if (!text) FailAt(at, "no file " + path);

  const Level level(*this);
  const Place after = Here();
  const Value returned = m_Returned;
  const std::size_t first = m_Templates.size();
  Open(m_Used[path] = std::move(*text), path);
  ReadFile();
  ShareTemplates(first);
  m_Returned = returned;
  MoveTo(after);
}

// Those that the file at hand has made. Of two with one name the later would hold for all who use
// both files.
void TableReader::ShareTemplates(std::size_t first) {
  for (std::size_t number = first; number < m_Templates.size(); ++number) {
    const Template& made = m_Templates[number];
    const auto isOther = [&](const Template& other) {
      return other.isShared && other.name == made.name;
    };
    if (made.isShared || std::ranges::none_of(m_Templates, isOther)) continue;
    Note(made.name.data(), "another file in use makes " + std::string(made.name) + ", too");
  }
  for (std::size_t number = first; number < m_Templates.size(); ++number) {
    m_Templates[number].isShared = true;
  }
}

// like(key)
Value TableReader::ReadLike() {
  const char* const at = Here().at;
  Expect('(');
  const Value key = ReadExpression();
  Expect(')');
  if (const Value* earlier = FindEarlier(key)) return *earlier;
  for (auto table = m_Joined.rbegin(); table != m_Joined.rend(); ++table) {
    if (table->Has(key)) return (*table)[key];
  }
  if (!m_Scope.isTrial) Note(at, "no row " + key.ToText() + " stands before this one");
  return {};
}
