#pragma once

#include "core/closure.h"

namespace desktop {

// Memory that is new costs time when it is first touched, and in small pages several times as much:
// that of a large picture more than it takes to decode it. So the heap grows in the largest pages
// there are, and keeps what it has. Before anything else: what is there already stays as it is.
void UseLargePages();

// For spare time: touches some of what comes next, so that no frame waits for it. True once that is
// enough for a frame that takes much.
bool TouchAhead(const Closure<bool()>& isOver);

}  // namespace desktop
