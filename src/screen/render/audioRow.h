#pragma once

#include "base/row/rowTable.h"

// A sound or a piece of music.
struct AudioRow {
  static const RowTable<AudioRow> kTable;
  void Read(RowReader& in);

  enum class Type { Ordinary, FinalSkill, Monster };

  int id = 0;
  Name bank;  // bank and event are written as Path = { bank, event }
  Name event;
  Type MusicType = Type::Ordinary;
  double SoundPriority = 0;  // among interface sounds that are asked for together
};
