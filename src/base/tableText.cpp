/*
 * Turns tables into text in three forms and reads one of them back. Literal text is built by a
 * Serializer that walks the table recursively; save puts it in a file behind a "return" and load
 * parses it again. The other two forms serve the log: a single line without escapes, and a listing
 * in which a Printer remembers each table it has met. Functions and objects have no literal form,
 * so the first form drops them, while the listing shows their kind and identity.
 */
#include "base/tableText.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>
#include <vector>

#include "base/client.h"
#include "core/literal.h"
#include "core/text.h"

namespace table {

std::string Quoted(std::string_view text) {
  std::string quoted = "\"";
  for (const char c : text) {
    switch (c) {
      case '"': quoted += "\\\""; break;
      case '\\': quoted += "\\\\"; break;
      // A line break stays a real one behind a backslash, so a text of two lines also takes two
      // lines in the output.
      case '\n': quoted += "\\\n"; break;
      case '\r': quoted += "\\r"; break;
      // Three digits, since with fewer a digit that follows in the text would be read as part of
      // the escape.
      case '\0': quoted += "\\000"; break;
      default: quoted += c;
    }
  }
  return quoted + '"';
}

namespace {

// What goes between the brackets of a key: 7 gives 7, 0.5 gives 0.500000 and the text a gives "a".
// Numbers above the constant skip the %d format and use the value's own text.
std::string KeyText(const Value& key) {
  constexpr double kLongestPlain = 268435455;
  if (key.IsText()) return Quoted(key.Text());
  const double number = key.Number();
  if (number > kLongestPlain) return key.ToText();
  return text::Format(number == std::floor(number) ? "%d" : "%.6f", {key});
}

class Serializer {
 public:
  Serializer(const Table& root, int depthLimit, bool sort)
      : m_Root(root), m_DepthLimit(depthLimit), m_Sort(sort) {}

  // Moves the text out, so a Serializer is good for one run.
  std::string Run() {
    Write(m_Root, 1);
    return std::move(m_Text);
  }

 private:
  struct Entry {
    std::string order;
    Value key;
    Value value;
  };

  std::vector<Entry> EntriesOf(const Value& table) const {
    std::vector<Entry> entries;
    for (const auto& [key, value] : table) {
      if (!key.IsNumber() && !key.IsText()) continue;
      entries.push_back({m_Sort ? key.ToText() : std::string(), key, value});
    }
    // Order is by text, so 10 comes before 2. Without sorting each order is the empty string, and
    // the stable sort then leaves the entries as the table gave them. It does the same for the
    // number 1 and the text "1".
    std::ranges::stable_sort(entries, {}, &Entry::order);
    return entries;
  }

  // The opening brace continues the line of the key, so no indent goes before it. Entries of the
  // outermost table, level 1, stand at the margin, those of level 2 four spaces in.
  void Write(const Value& table, int level) {
    const std::string indent((level - 1) * 4, ' ');
    m_Text += "{\n";
    for (const Entry& entry : EntriesOf(table)) {
      if (!IsWritten(entry.value, level)) continue;
      m_Text += indent + "[" + KeyText(entry.key) + "] = ";
      if (entry.value.IsTable()) {
        Write(entry.value, level + 1);
      } else {
        m_Text += entry.value.IsText() ? Quoted(entry.value.Text()) : entry.value.ToText();
      }
      m_Text += ",\n";
    }
    m_Text += indent + "}";
  }

  // Asked before the key is written, so a refused entry leaves no trace. With a limit of 20 a
  // table at level 19 may still hold tables, one at level 20 may not. This also ends the recursion
  // for a table that holds itself.
  bool IsWritten(const Value& value, int level) const {
    if (!value.IsTable()) return value.IsNumber() || value.IsText() || value.IsBool();
    if (level < m_DepthLimit) return true;
    host().app.Log(
        text::Format("待存储table超过可允许的table深度\t%s\t%d", {m_Root, m_DepthLimit}));
    return false;
  }

  const Table m_Root;
  const int m_DepthLimit;
  const bool m_Sort;
  std::string m_Text;
};

std::string OneLine(const Value& table, int level) {
  constexpr int kMostLevels = 20;  // a table may hold itself
  std::string line = "{";
  for (const auto& [key, value] : table) {
    if (!key.IsNumber() && !key.IsText()) continue;
    line += text::Format(key.IsText() ? "[\"%s\"] = " : "[%s] = ", {key});
    if (value.IsTable() && level < kMostLevels) {
      line += OneLine(value, level + 1);
    } else if (value.IsText()) {
      line += text::Format("\"%s\"", {value});
    } else {
      // Booleans, functions, objects and tables below the last level all come out as nil here.
      line += value.IsNumber() ? value.ToText() : "nil";
    }
    line += ",";
  }
  return line + "}";
}

class Printer {
 public:
  explicit Printer(bool oneLevel) : m_OneLevel(oneLevel) {}

  void Print(const Value& table, const std::string& path, int depth) {
    // Noted before the entries are walked, so a table that holds itself is found here and ends in
    // a reference such as "[ .root_table ]t" and not in endless recursion.
    m_Paths[table.Identity()] = path;
    const std::string indent(depth * 4, ' ');
    Log(indent + "  {");
    for (const auto& [key, value] : table) {
      const std::string start = indent + "    " + output_value(key) + " = ";
      if (m_OneLevel || !value.IsTable()) {
        Enter(start + output_value(value));
      } else if (const auto met = m_Paths.find(value.Identity()); met != m_Paths.end()) {
        Enter(start + "[ " + met->second + " ]t");
      } else {
        Enter(start);
        Print(value, path + "." + key.ToText(), depth + 1);
      }
    }
    Log(indent + "  }");
  }

  std::string entries;

 private:
  static void Log(const std::string& line) { host().app.Log(line); }
  // Braces go through Log alone, so the collected text holds just the entries, joined without line
  // breaks.
  void Enter(const std::string& entry) {
    Log(entry);
    entries += entry;
  }

  const bool m_OneLevel;
  std::unordered_map<const void*, std::string> m_Paths;  // where each table was written first
};

}  // namespace

std::string serialize(const Table& table, int depthLimit, bool sort) {
  return Serializer(table, depthLimit, sort).Run();
}

bool save(const Table& table, const std::string& path, int depthLimit, bool sort) {
  return host().files.Write(path, "return \n" + serialize(table, depthLimit, sort));
}

Value load(const std::string& path) {
  const std::optional<std::string> text = host().files.Read(path);
  return text ? Value(ReadLiteralFile(*text, path)) : Value();
}

std::string Table2String(const Table& table) { return OneLine(table, 1); }

std::string print(const Value& table, std::string_view name, bool oneLevel) {
  Printer printer(oneLevel);
  if (table.IsTable()) {
    printer.Print(table, "." + std::string(name), 1);
  } else {
    // The names on the call stack show who passed the wrong value; the result is then an empty
    // text.
    host().app.Log("deep_print error, parameter accept is not a table!");
    for (const std::string& call : CallStack().Names()) host().app.Log(call);
  }
  return printer.entries;
}

}  // namespace table

// The letter behind the bracket tells the kind: 3 gives [3]n, 0.5 gives [0.500000]n, the text a
// gives ["a"]s. False looks the same as nothing.
std::string output_value(const Value& value) {
  const auto shared = [&value](char kind) {
    const auto identity = reinterpret_cast<std::uintptr_t>(value.Identity());
    return text::Format("[0x%x]%c", {identity, kind});
  };
  switch (value.GetKind()) {
    case Value::Kind::Nothing: return "nil";
    case Value::Kind::Bool: return value ? "[\"true\"]boolean" : "nil";
    case Value::Kind::Text: return text::Format("[\"%s\"]s", {value});
    case Value::Kind::Table: return shared('t');
    case Value::Kind::Function: return shared('f');
    case Value::Kind::Object: return shared('u');
    case Value::Kind::Number: break;
  }
  const bool whole = value.Number() == std::floor(value.Number());
  return text::Format(whole ? "[%s]n" : "[%.6f]n", {value});
}
