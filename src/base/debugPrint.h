#pragma once

#include <string_view>

#include "base/module.h"
#include "core/nameMap.h"
#include "core/value.h"

// Log lines by subject, each subject with a switch of its own.
class DebugPrint : public Module {
 public:
  DebugPrint();

  NameMap<bool> tags;
};

NameMap<bool>& XDEBUG_TAGS();
bool IsDebugOn(Name tag);
void WriteDebugLine(Name tag, const Args& values);

// Logs "[tag]" and the values. While the tag is off they do not even become values.
template <class... Values>
void XDEBUG(Name tag, const Values&... values) {
  if (IsDebugOn(tag)) WriteDebugLine(tag, {Value(values)...});
}

// The same for a whole table, as table::print writes it.
void X_TABLE_DEBUG(Name tag, const Value& table, std::string_view name = "root_table",
                   bool oneLevel = false);
