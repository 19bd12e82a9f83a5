#pragma once

#include <string>
#include <string_view>

#include "core/table.h"

// Tables as text: to keep and to send, and to read in the log.
namespace table {

std::string Quoted(std::string_view text);  // as literals have it

// The literal text of a table, one line an entry, that reads back as the same table. Entries go by
// the texts of their keys, or as the table has them. Left out are entries with other keys than
// numbers and texts, entries with functions and objects, and tables nested deeper than the limit,
// which the log tells.
std::string serialize(const Table& table, int depthLimit = 20, bool sort = true);

// A table file in the writable directory. False if it cannot be written.
bool save(const Table& table, const std::string& path, int depthLimit = 20, bool sort = true);
Value load(const std::string& path);  // nothing without such a file

// On one line and without escapes: for the log only.
std::string Table2String(const Table& table);

// Writes a table into the log, one line an entry. A table that is met again shows where it was
// written first. Gives the entries as one text.
std::string print(const Value& table, std::string_view name = "root_table", bool oneLevel = false);

}  // namespace table

// A value as `print` shows it, with its kind.
std::string output_value(const Value& value);
