#include "base/row/rowStore.h"

#include "base/setting.h"
#include "core/text.h"

namespace {

// The keys that lead to the rows.
KeyPath SectionOf(const RowSource& source) {
  KeyPath keys;
  for (const std::string& key : text::split(source.section, ".")) {
    if (!key.empty()) keys.push_back(key);
  }
  return keys;
}

// Of two places "file:line": whether the second stands in the same file, on that line or below.
bool IsFollowedBy(std::string_view place, std::string_view other) {
  const std::size_t line = place.rfind(':') + 1;
  const auto number = [line](std::string_view in) { return text::ToNumber(in.substr(line)); };
  return other.starts_with(place.substr(0, line)) &&
         number(other).Number() >= number(place).Number();
}

}  // namespace

const void* RowStore::Find(const RowSource& source, const Value& id) {
  const double place = PlaceOf(source, id).Number(kFaulty);
  return place == kFaulty ? nullptr : ShelfOf(source).made[static_cast<std::size_t>(place)];
}

std::span<const void* const> RowStore::All(const RowSource& source) {
  Shelf& shelf = ShelfOf(source);
  if (shelf.isWhole) [[likely]]
    return shelf.all;
  std::vector<const void*> all;
  for (const Value& id : IdsOf(source, shelf)) {
    if (const void* const row = Find(source, id)) all.push_back(row);
  }
  shelf.isWhole = true;
  return shelf.all = std::move(all);
}

bool RowStore::ReadAhead(const RowSource& source, const Closure<bool()>& isOver) {
  Shelf& shelf = ShelfOf(source);
  if (shelf.isWhole) return true;
  for (const Value& id : IdsOf(source, shelf)) {
    Find(source, id);
    if (isOver()) return false;
  }
  All(source);
  return true;
}

bool RowStore::HasAny(const RowSource& source) {
  Shelf& shelf = ShelfOf(source);
  if (source.layout == RowSource::Layout::OneRow) return !Written(source, shelf).AsTable().Empty();
  return std::ranges::any_of(IdsOf(source, shelf),
                             [&](const Value& id) { return Find(source, id) != nullptr; });
}

bool RowStore::IsWritten(const RowSource& source, const Value& id) {
  return PlaceOf(source, id).IsNumber();
}

void RowStore::Forget(std::string_view path) {
  for (const RowSource* source : RowSource::Declared()) {
    if (source->path == path && source->number < m_Shelves.size()) {
      m_Shelves[source->number].reset();
    }
  }
}

void RowStore::CheckAll() {
  for (const RowSource* source : RowSource::Declared()) All(*source);
  for (auto& [path, check] : std::exchange(m_Late, {})) {
    try {
      check.text = check.late();
    } catch (const AssertError& error) {
      check.text = error.what();
    }
    if (!check.text.empty()) Report(path, check);
  }
}

RowStore::Shelf& RowStore::ShelfOf(const RowSource& source) {
  if (source.number >= m_Shelves.size()) m_Shelves.resize(RowSource::Declared().size());
  std::unique_ptr<Shelf>& shelf = m_Shelves[source.number];
  if (!shelf) shelf = std::make_unique<Shelf>();
  return *shelf;
}

const Value& RowStore::PlaceOf(const RowSource& source, const Value& id) {
  Shelf& shelf = ShelfOf(source);
  if (const Value& place = shelf.places[id]; !place.IsNothing()) [[likely]]
    return place;
  MakeRow(source, shelf, id);
  return shelf.places[id];
}

const Value& RowStore::Written(const RowSource& source, Shelf& shelf) {
  if (!shelf.written.IsNothing()) return shelf.written;
  Value table = m_Tables.GetReadable(source.path);
  for (const Value& key : SectionOf(source)) table = table[key];
  return shelf.written = table ? table : Value(Table());
}

std::vector<Value> RowStore::IdsOf(const RowSource& source, Shelf& shelf) {
  std::vector<Value> ids;
  switch (source.layout) {
    case RowSource::Layout::Rows:
      for (const auto& [id, fields] : Written(source, shelf)) ids.push_back(id);
      break;
    case RowSource::Layout::FilePerRow:
      for (const std::string& name : m_Tables.TablesIn(source.path)) {
        const Value number = text::ToNumber(name);
        ids.push_back(number ? number : Value(Name(name)));
      }
      break;
    case RowSource::Layout::OneRow: ids.push_back(Name(source.path)); break;
  }
  return ids;
}

void RowStore::MakeRow(const RowSource& source, Shelf& shelf, const Value& id) {
  if (source.layout == RowSource::Layout::OneRow) {
    return ReadRow(source, shelf, source.path, id, Written(source, shelf));
  }
  if (source.layout == RowSource::Layout::Rows) {
    const Value& fields = Written(source, shelf)[id];
    if (!fields.IsNothing()) ReadRow(source, shelf, source.path, id, fields);
    return;
  }
  const std::string name = id.ToText();
  // An id may come from outside: it names a file of this folder and no other.
  const bool isName = id.IsText() && !name.empty() && name.find_first_of("/\\") == name.npos;
  if (!isName && !(id.IsNumber() && id == id)) return;
  shelf.places.Set(id, false);
  const Name path = std::string(source.path) + '/' + name;
  if (const Value fields = m_Tables.Get(path)) ReadRow(source, shelf, path, id, fields);
}

void RowStore::ReadRow(const RowSource& source, Shelf& shelf, Name path, const Value& id,
                       const Value& fields) {
  if (std::exchange(shelf.isReading, true)) {
    Fail(std::string(source.path) + " is asked for while it is read");
  }
  void* const row = m_Rows.emplace_back(source.maker.make(), source.maker.free).get();
  RowReader in(m_Tables.IsChecking());
  in.Enter(id, fields, {row, source.maker.read}, source.layout == RowSource::Layout::Rows);
  shelf.isReading = false;

  const auto fromTop = [&](RowReader::Mistake& mistake) -> RowReader::Mistake& {
    const KeyPath outer = SectionOf(source);
    mistake.keys.insert(mistake.keys.begin(), outer.begin(), outer.end());
    return mistake;
  };
  for (RowReader::Mistake& mistake : in.mistakes) Report(path, fromTop(mistake));
  for (RowReader::Mistake& check : in.lateChecks) m_Late.push_back({path, fromTop(check)});

  if (!in.mistakes.empty() && source.layout != RowSource::Layout::OneRow) {
    return shelf.places.Set(id, kFaulty);
  }
  shelf.places.Set(id, shelf.made.size());
  shelf.made.push_back(row);
}

void RowStore::Report(Name path, const RowReader::Mistake& mistake) {
  const std::string entry = m_Tables.PlaceOf(path, mistake.keys);
  const std::string& own = mistake.place;
  if (own.empty() || IsFollowedBy(entry, own)) {
    return m_Tables.Tell((own.empty() ? entry : own) + ": " + mistake.Describe());
  }
  m_Tables.Tell(entry + ": " + mistake.Describe() + ", at " + own);  // in a template
}
