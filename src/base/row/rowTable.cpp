#include "base/row/rowTable.h"

#include "base/row/rowStore.h"
#include "base/setting.h"

namespace {

// Filled before main and never changed after.
std::vector<const RowSource*>& DeclaredRowSources() {
  static std::vector<const RowSource*> sources;
  return sources;
}

std::string NoSuchRow(const RowSource& table, const Value& id) {
  const std::string part = table.section.empty() ? "" : ' ' + std::string(table.section);
  return "no row " + id.ToText() + " in " + std::string(table.path) + part;
}

}  // namespace

RowSource::RowSource(std::string_view path, std::string_view section, Layout layout, Maker maker)
    : path(path), section(section), layout(layout), maker(maker), number(Declared().size()) {
  DeclaredRowSources().push_back(this);
}

std::span<const RowSource* const> RowSource::Declared() { return DeclaredRowSources(); }

const void* RowSource::FindRow(const Value& id) const { return setting().Rows().Find(*this, id); }

const void* RowSource::RowAt(const Value& id) const {
  const void* const row = FindRow(id);
  if (!row) Fail(NoSuchRow(*this, id));
  return row;
}

std::span<const void* const> RowSource::AllRows() const { return setting().Rows().All(*this); }

Value ReadId(RowReader& in, const RowSource& table) {
  const Value& id = in.Here();
  if (!in.Expect(id.IsNumber() || id.IsText(), "an id")) return {};
  if (id.IsNumber() ? id.Number() == 0 : id.Text().empty()) return {};
  if (in.IsTableCheck()) {
    in.CheckLater([&table, id] {
      return setting().Rows().IsWritten(table, id) ? std::string() : NoSuchRow(table, id);
    });
  }
  return id;
}

void RawRow::Read(RowReader& in) { fields = in.Here(); }
