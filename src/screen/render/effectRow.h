#pragma once

#include "base/row/rowTable.h"

// A frame animation for widgets, or an effect in the world.
struct EffectRow {
  static const RowTable<EffectRow> kTable;
  void Read(RowReader& in);

  enum class Type {
    Plain,  // ends by itself, as do all numbers without a name
    GuiFlash,
    Link,   // stretches from one object to another
    Timed,  // has a fixed life
    Fx,     // particles: a file without clips
  };

  int id = 0;
  Type EffectType = Type::Plain;
  Name Path;
  Name name;               // of the clip
  double LinkSpeed = 100;  // units a frame; of a timed one, its life in hundredths of a second
};
