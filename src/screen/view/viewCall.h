#pragma once

#include <vector>

#include "core/value.h"

class RowReader;

// Where something leads: the key of a view and what it is given. Layouts, tables and features all
// write it alike, as "MailView" or { "WelfareView", "每日签到" }.
struct ViewCall {
  ViewCall() = default;
  explicit ViewCall(const Value& written);
  void Read(RowReader& in);  // as a field of a row

  Name key;  // empty = nowhere
  std::vector<Value> params = {};
};
