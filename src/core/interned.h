#pragma once

#include <cstddef>

// How many names the process has made. None is ever freed, so play must not keep making new ones.
std::size_t CountInternedNames();
