#pragma once

#include <vector>

#include "core/name.h"

class RowReader;
class Table;
class Value;

enum class ShapeType { Root, NodeModel, NodeFx, Piece };

// One thing that a body wears.
struct AttachEntry {
  Name key;       // the attach slot; empty = the shape's usual one
  int value = 0;  // the shape

  void Read(RowReader& in);
  friend bool operator==(const AttachEntry&, const AttachEntry&) = default;
};
using AttachList = std::vector<AttachEntry>;

// Tables and messages write an entry as { slot, shape } or as { key = slot, value = shape }.
AttachList ToAttachList(const Value& list);
Table ToTable(const AttachList& list);
