#pragma once

#include <string>
#include <string_view>

// What takes the memory, by place or else by address, the largest first. The dump has a line for
// each block, in one of two forms:
//
//   PLACE : {7} normal block, 64 bytes long.
//   {7} normal block at ADDRESS, 64 bytes long.
std::string SummariseHeap(std::string_view dump);
