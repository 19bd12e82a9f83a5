#include "base/setting.h"

#include <algorithm>
#include <set>

#include "base/classInfo.h"
#include "base/client.h"
#include "base/formulas.h"
#include "base/json.h"
#include "base/row/neededRows.h"
#include "base/row/rowStore.h"
#include "base/rule/formulaRule.h"
#include "base/rule/readTable.h"
#include "base/settingPaths.h"
#include "core/tableTools.h"

namespace {

constexpr std::string_view kRoot = "script/";
constexpr std::string_view kExtension = ".cfg";

std::string FileOf(std::string_view path) {
  return std::string(kRoot).append(path).append(kExtension);
}

bool IsInFolder(std::string_view file, std::string_view folder) {
  return file.starts_with(folder) && file.substr(folder.size()).starts_with('/');
}

// The table that a file belongs to. Folders that make up one table have a registry key or rows.
Name TableOf(std::string_view file) {
  for (const SettingPath& known : kSettingPaths) {
    if (IsInFolder(file, known.path)) return known.path;
  }
  for (const RowSource* source : RowSource::Declared()) {
    if (source->layout == RowSource::Layout::FilePerRow) continue;
    if (IsInFolder(file, source->path)) return source->path;
  }
  return file;
}

// A table that nothing asks for has a misspelt name.
bool IsAskedFor(std::string_view path) {
  const auto isIn = [path](std::string_view known) {
    return path == known || IsInFolder(path, known);
  };
  return std::ranges::any_of(kSettingPaths, isIn, &SettingPath::path) ||
         std::ranges::any_of(kPathsWithoutKey, isIn) ||
         std::ranges::any_of(RowSource::Declared(), isIn, &RowSource::path);
}

// A part that nothing reads has a misspelt name, if the table consists of typed parts.
bool IsPart(std::string_view table, const Value& name) {
  if (std::ranges::count(kTablesOfAnyParts, table) ||
      std::ranges::count(kPartsWithoutRows, name.Text())) {
    return true;
  }
  bool hasParts = false;
  for (const RowSource* source : RowSource::Declared()) {
    if (source->path != table) continue;
    const std::string_view part = source->section.substr(0, source->section.find('.'));
    if (part.empty() || name == part) return true;
    hasParts = true;
  }
  return !hasParts;
}

std::vector<TableFile> FilesOf(Name path) {
  const Files& package = host().files;
  const std::string place = std::string(kRoot).append(path.Text());
  std::vector<TableFile> files;
  const auto add = [&](const std::string& name) {
    if (auto text = package.Read(name)) files.push_back({name, std::move(*text)});
  };
  add(FileOf(path.Text()));
  if (!files.empty()) return files;
  for (const std::string& name : package.List(place)) {
    if (name.ends_with(kExtension)) add(name);
  }
  return files;
}

// The mistakes that make a file of the game's tables unreadable.
std::vector<std::string> UnreadIn(const std::set<std::string_view>& paths) {
  std::vector<std::string> unread, all;
  for (const Name path : paths) {
    if (IsAskedFor(path.Text())) ReadTable(FilesOf(path), all, nullptr, &unread);
  }
  return unread;
}

// The head of a mistake.
std::string PartOf(const RowSource& table) {
  const std::string part = table.section.empty() ? "" : std::string(table.section) + ": ";
  return FileOf(table.path) + ":1: " + part;
}

// Without a row that can be read, though its file is there.
bool IsEmptied(const RowSource& table) {
  return table.layout != RowSource::Layout::FilePerRow &&
         std::ranges::count(kPartsThatMayBeEmpty, table.section) == 0 &&
         setting().GetReadable(table.path) && !setting().Rows().HasAny(table);
}

// Whether a class merges its other attribute files into this table.
bool IsMergedInto(Name path) {
  return std::ranges::any_of(ClassInfo::All(), [path](const ClassInfo* info) {
    const std::vector<AttributeFile>& files = info->AttributeFiles();
    return files.size() > 1 && files.front().path == path;
  });
}

// Logs a text and the calls that led there.
void LogTrace(const std::string& text) {
  host().app.Log(text);
  for (const std::string& call : CallStack().Names()) host().app.Log("  " + call);
}

}  // namespace

Setting& setting() { return Client::Current().Get<Setting>(); }
Value ALLSETTING(Name key) { return setting().GetByKey(key); }
Value AttrSheet(Name key, Name sheet) { return ALLSETTING(key)["ConstInfo"_n][sheet]; }

Value GetMapFile(const Value& SceneId) { return setting().Get("setting/maps/" + SceneId.ToText()); }

const Value& CONST() { return setting().GetConst(); }

Setting::Setting() : m_Rows(std::make_unique<RowStore>(*this)) {
  for (const SettingPath& known : kSettingPaths) m_Paths[known.key] = known.path;
  m_Const = GetByKey("CONST_CFG");
}

Setting::~Setting() = default;

void Setting::OnReload() {
  UpdateAllSetting();
  m_Const = GetByKey("CONST_CFG");
}

Value Setting::Get(Name path) {
  const Loaded& loaded = Load(path);
  return loaded.sound || IsChecking() ? loaded.table : Value();  // the check tells the rest, too
}

bool Setting::ReadAhead(Name path, const Closure<bool()>& isOver) {
  if (m_ByPath.Find(path)) return true;
  const std::vector<TableFile> files = FilesOf(path);
  if (files.size() > 1 && !ReadTableAhead(files, isOver)) return false;
  Load(path);
  return !isOver();
}

Value Setting::GetReadable(Name path) { return Load(path).table; }

Value Setting::GetByKey(Name key) {
  if (const Value* loaded = m_ByKey.Find(key)) return *loaded;
  const Name* path = m_Paths.Find(key);
  const Value table = path ? Get(*path) : Value();
  if (!table) LogTrace("no table " + key.Str());
  return m_ByKey[key] = table;
}

void Setting::Update(Name key) {
  m_ByKey.Erase(key);
  const Name* path = m_Paths.Find(key);
  if (!path) return;
  m_ByPath.Erase(*path);
  m_Rows->Forget(path->Text());
}

void Setting::UpdateFolder(std::string_view folder) {
  for (const std::string& name : TablesIn(folder)) m_ByPath.Erase(std::string(folder) + '/' + name);
  m_Rows->Forget(folder);
}

void Setting::UpdateAllSetting() {
  m_ByKey.Clear();
  m_ByPath.Clear();
  m_Rows->ForgetAll();
}

const Setting::Loaded& Setting::Load(Name path) {
  if (const Loaded* loaded = m_ByPath.Find(path)) return *loaded;
  const std::vector<TableFile> files = FilesOf(path);
  if (files.empty()) return m_ByPath[path];

  std::vector<std::string> mistakes;
  // The check notes in the tables what they have been used for.
  Table table = IsChecking() ? ReadTable(files, mistakes) : ReadTableOnce(files, mistakes);
  for (const std::string& mistake : mistakes) Tell(mistake);
  if (path == "setting/const_cfg"_n) {
    table = table::clone(table);  // the rest is shared with other clients
    table.Set("Formula", table::add(formula::All(), table["Formula"]));
  }
  if (IsMergedInto(path)) table = table::deep_clone(table);
  m_ByPath[path] = {table, mistakes.empty()};
  if (!mistakes.empty()) return m_ByPath[path];
  // The check of a folder holds for each table in it.
  const auto complain = [&](const KeyPath& keys, const std::string& text) {
    m_ByPath[path].sound = false;
    Tell(PlaceOf(path, keys) + ": " + text);
  };
  for (const auto& [checked, checks] : m_Checks) {
    if (path != checked && !IsInFolder(path.Text(), checked.Text())) continue;
    for (const Check& check : checks) {
      try {
        check(table, complain);
      } catch (const AssertError& error) {  // what it needs of another table is not there
        Tell(PlaceOf(path, {}) + ": " + error.what());
      }
    }
  }
  return m_ByPath[path];
}

std::vector<std::string> Setting::TablesIn(std::string_view folder) const {
  const std::string place = std::string(kRoot).append(folder);
  std::vector<std::string> names;
  for (std::string file : host().files.List(place)) {
    if (!file.ends_with(kExtension)) continue;
    file.resize(file.size() - kExtension.size());
    names.push_back(file.substr(place.size() + 1));
  }
  return names;
}

// Places cost a sound table nothing: they are taken in a second reading, at the first mistake.
std::string Setting::PlaceOf(Name path, const KeyPath& keys) {
  if (!m_ByPath[path].places) {
    auto places = std::make_unique<KeyPlaces>();
    std::vector<std::string> told;
    ReadTable(FilesOf(path), told, places.get());
    m_ByPath[path].places = std::move(places);
  }
  std::string place = m_ByPath[path].places->Find(keys);
  return !place.empty() ? place : FileOf(path.Text()) + ":1";
}

void Setting::Tell(const std::string& mistake) {
  if (m_Found) return m_Found->push_back(mistake);
  host().app.LogError(mistake);
  if (OnMistake) host().app.Guard([&] { OnMistake(mistake.substr(0, mistake.find(':'))); });
}

std::vector<std::string> Setting::CheckTables() {
  std::vector<std::string> mistakes;
  std::set<std::string_view> paths;
  for (const std::string& name : TablesIn("setting")) {
    const std::string file = "setting/" + name;
    const Name table = TableOf(file);
    paths.insert(table.Text());
    if (table.Text() != file && host().files.Read(FileOf(table.Text()))) {
      mistakes.push_back(FileOf(file) + ":1: not read, because of " + FileOf(table.Text()));
    }
  }
  for (const std::string& file : host().files.List(std::string(kRoot) + "setting/host")) {
    const auto line = file.ends_with(".json") ? BrokenLine(*host().files.Read(file)) : 0;
    if (line)
      mistakes.push_back(file + ':' + std::to_string(line) +
                         ": no JSON; often a comma is missing, or one too many");
  }
  m_Found = &mistakes;
  const struct End {
    Setting& setting;
    ~End() { setting.m_Found = nullptr; }
  } end{*this};
  OnReload();
  for (const Name path : paths) Load(path);
  m_Rows->CheckAll();
  const std::vector<const RowSource*> needed = NeededRows::Missing();
  for (const RowSource* const table : RowSource::Declared()) {
    if (std::ranges::count(needed, table) > 0) {
      Tell(PartOf(*table) + "has no rows, and nobody can play without them");
    } else if (IsEmptied(*table)) {
      Tell(PartOf(*table) + "has no rows");
    }
  }
  for (const auto& [table, id] : needed::SingleRow::Missing()) {
    Tell(PartOf(*table) + "lacks " + std::to_string(id) + ", which code asks for");
  }
  for (const Name path : paths) {
    const auto report = [&](const KeyPath& keys, const std::string& text) {
      Tell(PlaceOf(path, keys) + ": " + text);
    };
    CheckFormulas(Get(path), report);
    CheckPlainRules(GetReadable(path), report);
    for (const auto& [part, content] : GetReadable(path)) {
      if (!IsPart(path.Text(), part)) report({part}, "nothing reads a part of this name");
    }
    // One without entries holds templates.
    if (!IsAskedFor(path.Text()) && !Get(path).AsTable().Empty()) {
      Tell(FileOf(path.Text()) + ":1: no table of the game has this name");
    }
  }
  if (mistakes.empty()) return mistakes;
  // Whatever points to a row of a file that cannot be read would be told as well.
  std::vector<std::string> told = UnreadIn(paths);
  if (told.empty()) told = std::move(mistakes);
  std::set<std::string> known;
  std::erase_if(told, [&](const std::string& mistake) { return !known.insert(mistake).second; });
  return told;
}
