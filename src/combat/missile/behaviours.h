#pragma once

#include <string_view>

class clsMissile;
struct SpecialFuncRow;
struct SpecialIdQue;

// What a special function of the missile table does, and when.
struct MissileBehaviour {
  enum Kind {
    // Once, at the missile's creation.
    AtInit,
    Aims,    // true: the row's InitDir is not added
    Places,  // true: the row's InitDir is its heading

    EachFrame,  // true: it steers the missile, and those after it do not run in this frame

    // At each burst. The last three send the missile on, or end it by giving false.
    AtBoom,
    Chains,
    Bounces,
    Ricochets,
  };

  std::string_view name;
  Kind kind;
  bool (*run)(clsMissile& missile, const SpecialFuncRow& row);
};

const MissileBehaviour* FindMissileBehaviour(std::string_view name);  // or none
void Enqueue(SpecialIdQue& que, const SpecialFuncRow& row);           // last in its phase
