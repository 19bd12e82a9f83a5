#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "base/row/rowTable.h"
#include "core/vec.h"
#include "host/scene/keyList.h"

// How a kind of floating number looks and moves.
struct NumberStyle {
  static const RowTable<NumberStyle> kTable;  // by name
  void Read(RowReader& in);

  // Times are frames, distances go up the screen.
  struct Motion {
    void Read(RowReader& in);

    Vec2 Offset;
    std::optional<double> Scale, STime;  // grows to that scale in that time,
    double KeepTime = 0;                 // stays,
    std::optional<double> Time;          // and goes to the scale of the next entry
    std::optional<double> MovingDistance;
  };
  enum Entry { kStart, kPop, kRise, kUnused, kLinger, kFade, kEntries };

  // Pictures: the one for a miss, the one before the digits or none, and 0 to 9.
  Name word, label;
  std::array<Name, 10> digits;
  std::uint32_t Color = 0xFFFFFF;
  bool Gray = false;
  std::array<Motion, kEntries> Effects;

  // What the entries come to, by the frames since it has appeared.
  KeyList<double> rise, scale, alpha;
  double frames = 0;
};

// How numbers keep out of each other's way.
struct NumberSpacing {
  static const OneRow<NumberSpacing> kTable;
  void Read(RowReader& in);

  std::vector<Vec2> SHOW_POS;      // of the slots from 1 on
  int SAME_TIME_OFFSET = 0;        // ms: what follows sooner belongs to one burst
  double VIEW_TIME_OFFSET = 0;     // seconds between those of a burst
  bool SAME_START_POS = false;     // each of them prefers slot 0
  double SAME_POS_DIST = 0;        // squared: nearer ones overlap,
  std::pair<int, int> POS_OFFSET;  // and the new one steps so far aside
};
