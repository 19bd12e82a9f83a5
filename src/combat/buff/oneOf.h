#pragma once

#include "base/row/rowReader.h"

// A word of a rule, one of a few. Any other does nothing in play, and the table check tells of it.
template <const auto& kWords>
struct OneOf {
  void Read(RowReader& in) {
    in.Convert(in.Here(), word);
    if (in.IsTableCheck()) in.Word(kWords);
  }
  operator Name() const { return word; }

  Name word;
};
