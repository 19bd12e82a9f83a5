#pragma once

#include <string>
#include <vector>

#include "core/closure.h"
#include "core/keyPlaces.h"
#include "core/table.h"

// Configuration tables: literals (core/literal.h) with templates and rules. docs/tables.md shows
// the language. A rule is left in the table as a function, which a field of the type Rule<Context>
// binds to its book.

struct TableFile {
  std::string path;
  std::string text;

  bool operator==(const TableFile&) const = default;
};

// The one table that the files make up. What is wrong in them is added to `mistakes`, as
// "path:line: text", and to `unread` if the rest of its file is left out for it.
Table ReadTable(const std::vector<TableFile>& files, std::vector<std::string>& mistakes,
                KeyPlaces* places = nullptr, std::vector<std::string>* unread = nullptr);

// The same, but what any client of the process has read, and found without mistakes, is read again
// only once one of its files has changed. So nobody may change the table.
Table ReadTableOnce(const std::vector<TableFile>& files, std::vector<std::string>& mistakes);
// Reads file by file for that as long as there is time, and goes on the next time. False while some
// are left.
bool ReadTableAhead(const std::vector<TableFile>& files, const Closure<bool()>& isOver);

// A lone expression as an unbound rule. A mistake raises an AssertError.
Value ParseExpression(const std::string& text);
