#include "world/model/attachList.h"

#include "base/row/rowReader.h"

void AttachEntry::Read(RowReader& in) { in.Items(2, key, value); }

AttachList ToAttachList(const Value& list) {
  constexpr std::size_t kMostEntries = 64;  // the list may be the server's, and its keys stay
  AttachList attach;
  for (const auto& [place, entry] : list) {
    if (attach.size() == kMostEntries) break;
    const Value& key = entry["key"_n] ? entry["key"_n] : entry[1];
    attach.push_back({key.AsName(), entry["value"_n].Int(entry[2].Int())});
  }
  return attach;
}

Table ToTable(const AttachList& list) {
  Table table;
  for (const auto& [key, value] : list) table.Push(Table{{"key", key}, {"value", value}});
  return table;
}
