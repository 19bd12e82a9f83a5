#pragma once

#include "core/name.h"

class RowReader;

// A time by the local clock, which a table writes as "2026-12-20 05:00:00".
struct WrittenTime {
  void Read(RowReader& in);

  double seconds = 0;  // since 1970
};

// For the table check: the narrowest place where players see that text has room for so many Chinese
// letters, or twice as many others.
void CheckRoom(RowReader& in, Name field, int letters);
