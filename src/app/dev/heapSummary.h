#pragma once

#include <string>
#include <string_view>

// What takes the memory, from a dump with a line for each block: "PLACE : {7} ..., 64 bytes long."
// or
// "{7} ... at ADDRESS, 64 bytes long.". The places or addresses with the most bytes come first.
std::string SummariseHeap(std::string_view dump);
