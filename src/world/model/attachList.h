#pragma once

#include <vector>

class Table;
class Value;

// One thing that a body wears.
struct AttachEntry {
  int key = 0;    // the attach slot; 0 = the shape's usual one
  int value = 0;  // the shape

  friend bool operator==(const AttachEntry&, const AttachEntry&) = default;
};
using AttachList = std::vector<AttachEntry>;

// Tables and messages write an entry as { slot, shape } or as { key = slot, value = shape }.
AttachList ToAttachList(const Value& list);
Table ToTable(const AttachList& list);
