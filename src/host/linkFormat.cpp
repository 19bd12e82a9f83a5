#include "host/linkFormat.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <limits>

#include "core/error.h"
#include "core/text.h"

namespace {

static_assert(std::endian::native == std::endian::little);

constexpr int kMaxDepth = 16;
constexpr std::size_t kLeastValue = 4;  // bytes that any value takes

template <class T>
void PutPlain(T value, std::string& to) {
  char bytes[sizeof value];
  std::memcpy(bytes, &value, sizeof value);
  to.append(bytes, sizeof value);
}

// All that the wire can carry, where Value::Int leaves room for more.
std::int32_t WholeOf(const Value& value) {
  using Limits = std::numeric_limits<std::int32_t>;
  const double number = value.Number();
  if (std::isnan(number)) return 0;
  return static_cast<std::int32_t>(std::clamp<double>(number, Limits::min(), Limits::max()));
}

void PutCount(std::size_t count, std::string& to) {
  PutPlain(static_cast<std::uint32_t>(count), to);
}

template <class T>
T TakePlain(std::string_view& from) {
  T value;
  Assert(from.size() >= sizeof value, "cut short");
  std::memcpy(&value, from.data(), sizeof value);
  from.remove_prefix(sizeof value);
  return value;
}

}  // namespace

LinkFormat& LinkFormat::Record(Records& records, Name name) {
  std::unique_ptr<LinkFormat>& record = records[name];
  if (!record) record = std::make_unique<LinkFormat>();
  return *record;
}

void LinkFormat::SetFields(const Table& fields, Records& records) {
  std::vector<Field> compiled;
  for (const auto& [place, field] : fields) {
    const Name type = field[2].AsName();
    const Kind kind = type == "byte"_n     ? Kind::Byte
                      : type == "number"_n ? Kind::Number
                      : type == "string"_n ? Kind::Text
                                           : Kind::Record;
    const Value& count = field[3];
    Assert(field[1].IsText() && field[2].IsText() && (count.IsNothing() || count.Number(-1) >= 0),
           "a field is its name, its type and perhaps a count");
    compiled.push_back({field[1].AsName(), type, kind, !count.IsNothing(),
                        static_cast<std::size_t>(count.Int()),
                        static_cast<std::size_t>(std::max(field["Length"_n].Int(), 0)),
                        kind == Kind::Record ? &Record(records, type) : nullptr});
  }
  m_Fields = std::move(compiled);
}

void LinkFormat::Describe(Name name, std::string& to) const {
  to.append(name.Text()) += '\n';
  for (const Field& field : m_Fields) {
    to.append(field.name.Text()) += ' ';
    to.append(field.type.Text()).append(field.isList ? "[]\n" : "\n");
  }
}

void LinkFormat::Write(const Args& args, std::string& to) const {
  for (std::size_t i = 0; i < m_Fields.size(); ++i) Put(m_Fields[i], args[i], 0, to);
}

void LinkFormat::Put(const Field& field, const Value& value, int depth, std::string& to) {
  if (!field.isList) return PutOne(field, value, depth, to);
  if (value.IsNothing()) return PutCount(0, to);
  if (!value.IsTable()) Fail("field " + field.name.Str() + " is a list");
  const Table list = value.AsTable();
  PutCount(list.Count(), to);
  for (std::size_t i = 1; i <= list.Count(); ++i) PutOne(field, list[i], depth, to);
}

void LinkFormat::PutOne(const Field& field, const Value& value, int depth, std::string& to) {
  const Value::Kind wanted = field.kind == Kind::Text     ? Value::Kind::Text
                             : field.kind == Kind::Record ? Value::Kind::Table
                                                          : Value::Kind::Number;
  if (!value.IsNothing() && value.GetKind() != wanted) {
    Fail("field " + field.name.Str() + " is a " + field.type.Str());
  }
  switch (field.kind) {
    case Kind::Byte: return PutPlain(WholeOf(value), to);
    case Kind::Number: return PutPlain(value.Number(), to);
    case Kind::Text:
      PutCount(value.Text().size(), to);
      to += value.Text();
      return;
    case Kind::Record:
      Assert(depth < kMaxDepth, "records too deep");
      Assert(!field.record->m_Fields.empty(), "unknown record");
      for (const Field& inner : field.record->m_Fields) {
        Put(inner, value[inner.name], depth + 1, to);
      }
  }
}

void LinkFormat::Read(std::string_view from, std::vector<Value>& args) const {
  args.clear();
  for (const Field& field : m_Fields) args.push_back(Take(field, 0, from));
  Assert(from.empty(), "longer than its fields");
}

Value LinkFormat::Take(const Field& field, int depth, std::string_view& from) {
  if (!field.isList) return TakeOne(field, depth, from);
  const auto count = TakePlain<std::uint32_t>(from);
  Assert(count <= from.size() / kLeastValue, "list cut short");
  Table list;
  list.Reserve(field.most ? std::min<std::size_t>(count, field.most) : count, 0);
  for (std::uint32_t i = 0; i < count; ++i) {
    const Value item = TakeOne(field, depth, from);
    if (!field.most || i < field.most) list.Push(item);
  }
  return list;
}

Value LinkFormat::TakeOne(const Field& field, int depth, std::string_view& from) {
  switch (field.kind) {
    case Kind::Byte: return TakePlain<std::int32_t>(from);
    case Kind::Number: {
      const double number = TakePlain<double>(from);
      Assert(std::isfinite(number), "no number");
      return number;
    }
    case Kind::Text: {
      const auto count = TakePlain<std::uint32_t>(from);
      Assert(count <= from.size(), "text cut short");
      const std::string_view text = from.substr(0, count);
      from.remove_prefix(count);
      if (!field.length || text.size() <= field.length) return text;
      return text::utf8sub(text, 1, static_cast<int>(field.length));
    }
    case Kind::Record: break;
  }
  Assert(depth < kMaxDepth, "records too deep");
  Assert(!field.record->m_Fields.empty(), "unknown record");
  Table record;
  record.Reserve(0, field.record->m_Fields.size());
  for (const Field& inner : field.record->m_Fields) {
    record.Set(inner.name, Take(inner, depth + 1, from));
  }
  return record;
}
