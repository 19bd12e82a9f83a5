#include "base/setting.h"

#include <set>

#include "base/client.h"
#include "base/formulas.h"
#include "base/rule/readTable.h"
#include "base/settingPaths.h"
#include "core/tableTools.h"
#include "core/text.h"

namespace {

constexpr std::string_view kRoot = "script/";
constexpr std::string_view kExtension = ".cfg";
constexpr std::string_view kFormulas = "formula";

// The table that a file belongs to. Folders that make up one table have a registry key.
Name TableOf(std::string_view file) {
  file.remove_prefix(kRoot.size());
  file.remove_suffix(kExtension.size());
  for (const SettingPath& known : kSettingPaths) {
    const std::string_view path = known.path;
    if (file.starts_with(path) && file.substr(path.size()).starts_with('/')) return path;
  }
  return file;
}

// File and line of the first row that begins with this key.
std::string PlaceOf(Name row, const std::vector<TableFile>& files) {
  for (const TableFile& file : files) {
    int number = 0;
    for (const std::string& line : text::split(file.text, "\n")) {
      ++number;
      if (text::trim(line.substr(0, line.find('='))) != row.Text()) continue;
      return file.path + ':' + std::to_string(number);
    }
  }
  return files.front().path + ":1";
}

// Logs a text and the calls that led there.
void LogTrace(const std::string& text) {
  host().app.Log(text);
  for (const std::string& call : CallStack().Names()) host().app.Log("  " + call);
}

}  // namespace

Setting& setting() { return Client::Current().Get<Setting>(); }
Value ALLSETTING(Name key) { return setting().GetByKey(key); }
const RuleBook& FormulaBook() { return setting().Book(kFormulas); }
Value AttrSheet(Name key, Name sheet) { return ALLSETTING(key)["ConstInfo"_n][sheet]; }

Value GetMapFile(const Value& SceneId) { return setting().Get("setting/maps/" + SceneId.ToText()); }

const Value& CONST() { return setting().GetConst(); }

Setting::Setting() {
  for (const SettingPath& known : kSettingPaths) m_Paths[known.key] = known.path;
  RuleBook& formulas = Book(kFormulas);
  formulas.context = {"self"};
  formulas.readsOwner = true;
  formulas.formula = [this](Name name, const Args& args) {
    const Value& formula = m_Const["Formula"_n][name];
    if (!formula.IsFunction()) Fail("no formula " + name.Str());
    return formula.Call(args);
  };
  m_Const = GetByKey("CONST_CFG");
}

void Setting::OnReload() {
  UpdateAllSetting();
  m_Const = GetByKey("CONST_CFG");
}

Value Setting::Get(Name path) {
  if (const Value* loaded = m_ByPath.Find(path)) return *loaded;
  std::vector<std::string> mistakes;
  const Value table = Load(path, mistakes);
  for (const std::string& mistake : mistakes) host().app.Log(mistake);
  if (!table) return table;
  if (path == "setting/const_cfg"_n) {
    table.AsTable().Set("Formula", table::add(formula::All(), table["Formula"]));
  }
  return m_ByPath[path] = table;
}

Value Setting::GetByKey(Name key) {
  if (const Value* loaded = m_ByKey.Find(key)) return *loaded;
  const Name* path = m_Paths.Find(key);
  const Value table = path ? Get(*path) : Value();
  if (table) {
    m_ByKey[key] = table;
  } else {
    LogTrace("no table " + key.Str());
  }
  return table;
}

void Setting::Update(Name key) {
  m_ByKey.Erase(key);
  if (const Name* path = m_Paths.Find(key)) m_ByPath.Erase(*path);
}

void Setting::UpdateAllSetting() {
  m_ByKey.Clear();
  m_ByPath.Clear();
}

Value Setting::Load(Name path, std::vector<std::string>& mistakes) {
  const Files& package = host().files;
  const std::string place = std::string(kRoot).append(path.Text());
  std::vector<TableFile> files;
  const auto add = [&](const std::string& name) {
    if (auto text = package.Read(name)) files.push_back({name, std::move(*text)});
  };
  add(place + std::string(kExtension));
  if (files.empty()) {
    for (const std::string& name : package.List(place)) {
      if (name.ends_with(kExtension)) add(name);
    }
  }
  if (files.empty()) return {};

  const std::size_t before = mistakes.size();
  const Table table = ReadTable(files, BookOf(path.Text()), mistakes);
  if (const Check* check = m_Checks.Find(path); check && mistakes.size() == before) {
    (*check)(table, [&](Name row, const std::string& text) {
      mistakes.push_back(PlaceOf(row, files) + ": " + text);
    });
  }
  return mistakes.size() == before ? Value(table) : Value();
}

std::vector<std::string> Setting::CheckTables() {
  std::set<std::string_view> paths;
  for (const std::string& file : host().files.List("script/setting")) {
    if (file.ends_with(kExtension)) paths.insert(TableOf(file).Text());
  }
  std::vector<std::string> mistakes;
  for (const std::string_view path : paths) Load(path, mistakes);
  return mistakes;
}

RuleBook& Setting::Book(std::string_view prefix) {
  for (const auto& [known, book] : m_Books) {
    if (known == prefix) return *book;
  }
  RuleBook& book = *m_Books.emplace_back(prefix, std::make_unique<RuleBook>(host().time)).second;
  book.Add("CONST", 0, 0, [this](const Args&, const Args&) { return m_Const; });
  return book;
}

// The book with the longest prefix that fits; the empty one fits always.
const RuleBook& Setting::BookOf(std::string_view path) {
  std::string_view longest;
  for (const auto& [prefix, book] : m_Books) {
    if (path.starts_with(prefix) && prefix.size() > longest.size()) longest = prefix;
  }
  return Book(longest);
}
