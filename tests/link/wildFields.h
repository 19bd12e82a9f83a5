#pragma once

#include <string>
#include <vector>

#include "base/messageFields.h"
#include "base/setting.h"

// Fields for a row of the protocol description. `number` fills all but the uids: with the hero's,
// the handlers find somebody to work on.
struct WildFields {
  std::vector<Value> Of(const Value& row, Table record = {}) {
    std::vector<Value> fields;
    for (const auto& [place, field] : ParseFields(row)) {
      const std::string name(field[1].Text()), type(field[2].Text());
      Table list;
      if (field[3]) {
        for (int left = ++lists % 4; left > 0; --left) list.Push(One(name, type));
      }
      fields.push_back(field[3] ? Value(list) : One(name, type));
      record.Set(name, fields.back());
    }
    return fields;
  }

  Value One(const std::string& name, const std::string& type) {
    if (name == "key") return "AddMaxHp";
    if (type == "string") return "%s%n[t99]#\xff" + Value(number).ToText();
    if (name == "Uid" || name == "ObjUid") return uid;
    if (type == "number" || type == "byte") return (++numbers % 3 ? 1 : -1) * number;
    const Table record;
    Of(ALLSETTING("ALLPTO")["TblList"][Name(type)], record);
    return record;
  }

  double uid;
  double number;
  int lists = 0, numbers = 0;
};
