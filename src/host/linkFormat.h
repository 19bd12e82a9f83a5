#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/nameMap.h"
#include "core/value.h"

// The layout of a record, or of a message's arguments, and its coding. Little-endian: "number" is
// an 8-byte double, "byte" a signed 4-byte number, texts and lists begin with a 4-byte count, a
// record is its fields.
class LinkFormat {
 public:
  using Records = NameMap<std::unique_ptr<LinkFormat>>;

  // The record of that name, which may get its fields later.
  static LinkFormat& Record(Records& records, Name name);

  // Each field is a list: its name, its type and, for a list of that type, the most items that
  // are taken, 0 for any number. A text of which only so many characters are taken has a `Length`.
  void SetFields(const Table& fields, Records& records);

  // Both fail on what does not fit. Missing values are written as 0, "" or an empty list.
  void Write(const Args& args, std::string& to) const;
  void Read(std::string_view from, std::vector<Value>& args) const;

  std::size_t FieldCount() const { return m_Fields.size(); }
  void Describe(Name name, std::string& to) const;

 private:
  enum class Kind : std::uint8_t { Byte, Number, Text, Record };
  struct Field {
    Name name;
    Name type;
    Kind kind;
    bool isList;
    std::size_t most;    // items that are taken; 0 = all
    std::size_t length;  // characters of a text; 0 = all
    const LinkFormat* record;
  };

  static void Put(const Field& field, const Value& value, int depth, std::string& to);
  static void PutOne(const Field& field, const Value& value, int depth, std::string& to);
  static Value Take(const Field& field, int depth, std::string_view& from);
  static Value TakeOne(const Field& field, int depth, std::string_view& from);

  std::vector<Field> m_Fields;
};
