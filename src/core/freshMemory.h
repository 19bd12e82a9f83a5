#pragma once

#include <cstddef>

// A block of some megabytes, in the largest pages that the system has. Of small ones each costs
// time when it is first touched: those of a picture more than it takes to draw it. Ends with
// std::free.
void* TakeFresh(std::size_t bytes);
