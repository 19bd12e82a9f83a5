#pragma once

#include <string>

#include "base/row/rowTable.h"

// What the server, or the client itself, tells the player by id.
struct FeedbackRow {
  static const RowTable<FeedbackRow> kTable;
  void Read(RowReader& in);

  std::string Content;    // a format
  int Style = 0;          // one of those of clsMessageMgr
  bool ChatShow = false;  // into the system chat as well
};
