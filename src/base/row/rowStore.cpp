#include "base/row/rowStore.h"

#include "base/setting.h"
#include "core/text.h"

namespace {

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
  return place == kFaulty ? nullptr : ShelfOf(source).rows[static_cast<std::size_t>(place)];
}

std::span<const void* const> RowStore::All(const RowSource& source) {
  return ReadShelf(source).rows;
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
  for (const RowSource* source : RowSource::Declared()) ReadShelf(*source);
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

RowStore::Shelf& RowStore::ReadShelf(const RowSource& source) {
  Shelf& shelf = ShelfOf(source);
  if (shelf.state == Shelf::State::Read) [[likely]]
    return shelf;
  if (shelf.state == Shelf::State::Reading) {
    Fail(std::string(source.path) + " is asked for while it is read");
  }
  shelf.state = Shelf::State::Reading;
  source.layout == RowSource::Layout::FilePerRow ? ReadFolder(source, shelf)
                                                 : ReadTable(source, shelf);
  shelf.state = Shelf::State::Read;
  return shelf;
}

const Value& RowStore::PlaceOf(const RowSource& source, const Value& id) {
  if (source.layout != RowSource::Layout::FilePerRow) return ReadShelf(source).places[id];
  Shelf& shelf = ShelfOf(source);
  if (!shelf.places.Has(id) && shelf.state != Shelf::State::Read) ReadFile(source, shelf, id);
  return shelf.places[id];
}

void RowStore::ReadTable(const RowSource& source, Shelf& shelf) {
  const Name path = source.path;
  Value table = m_Tables.GetReadable(path);
  KeyPath outer;
  for (const std::string& key : text::split(source.section, ".")) {
    if (key.empty()) continue;
    outer.push_back(key);
    table = table[std::string_view(key)];
  }
  if (source.layout == RowSource::Layout::OneRow) {
    return ReadRow(source, shelf, path, outer, path, table ? table : Value(Table()));
  }
  for (const auto& [id, fields] : table) ReadRow(source, shelf, path, outer, id, fields);
}

void RowStore::ReadFolder(const RowSource& source, Shelf& shelf) {
  for (const std::string& name : m_Tables.TablesIn(source.path)) {
    const Value number = text::ToNumber(name);
    const Value id = number ? number : Value(Name(name));
    if (!shelf.places.Has(id)) ReadFile(source, shelf, id);
  }
}

void RowStore::ReadFile(const RowSource& source, Shelf& shelf, const Value& id) {
  const std::string name = id.ToText();
  // An id may come from outside: it names a file of this folder and no other.
  const bool isName = id.IsText() && !name.empty() && name.find_first_of("/\\") == name.npos;
  if (!isName && !(id.IsNumber() && id == id)) return;
  shelf.places.Set(id, false);
  const Name path = std::string(source.path) + '/' + name;
  if (const Value fields = m_Tables.Get(path)) ReadRow(source, shelf, path, {}, id, fields);
}

void RowStore::ReadRow(const RowSource& source, Shelf& shelf, Name path, const KeyPath& outer,
                       const Value& id, const Value& fields) {
  void* const row = m_Rows.emplace_back(source.maker.make(), source.maker.free).get();
  RowReader in(m_Tables.IsChecking());
  in.Enter(id, fields, {row, source.maker.read}, source.layout == RowSource::Layout::Rows);

  const auto fromTop = [&](RowReader::Mistake& mistake) -> RowReader::Mistake& {
    mistake.keys.insert(mistake.keys.begin(), outer.begin(), outer.end());
    return mistake;
  };
  for (RowReader::Mistake& mistake : in.mistakes) Report(path, fromTop(mistake));
  for (RowReader::Mistake& check : in.lateChecks) m_Late.push_back({path, fromTop(check)});

  if (!in.mistakes.empty() && source.layout != RowSource::Layout::OneRow) {
    return shelf.places.Set(id, kFaulty);
  }
  shelf.places.Set(id, shelf.rows.size());
  shelf.rows.push_back(row);
}

void RowStore::Report(Name path, const RowReader::Mistake& mistake) {
  const std::string entry = m_Tables.PlaceOf(path, mistake.keys);
  const std::string& own = mistake.place;
  if (own.empty() || IsFollowedBy(entry, own)) {
    return m_Tables.Tell((own.empty() ? entry : own) + ": " + mistake.Describe());
  }
  m_Tables.Tell(entry + ": " + mistake.Describe() + ", at " + own);  // in a template
}
