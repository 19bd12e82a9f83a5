#include "link/protocol.h"

#include <sstream>
#include <string>

Table ParseFields(const Value& row) {
  Table fields;
  std::istringstream words{std::string(row.Text())};
  for (std::string word; words >> word;) {
    const bool isList = word.ends_with("[]");
    if (isList) word.resize(word.size() - 2);
    const std::size_t colon = word.find(':');
    Table field = Table::List(
        {word.substr(0, colon), colon == word.npos ? "number" : word.substr(colon + 1)});
    if (isList) field.Push(0);
    fields.Push(field);
  }
  return fields;
}

void RegisterProtocol(Link& link, const Value& allpto, const Closure<Link::Hook(Name)>& hookOf) {
  Assert(allpto.IsTable(), "can not open  ptoconf...... ");
  for (const auto& [name, row] : allpto["TblList"_n]) {
    link.RegisterRecord(name.AsName(), ParseFields(row));
  }
  for (const auto& [key, row] : allpto["ProtoList"_n]) {
    const Name name = key.AsName();
    link.RegisterMessage(name, ParseFields(row), hookOf(name), name == "c_data_merge"_n);
  }
}
