#pragma once

#include <string>
#include <vector>

struct Host;

namespace desktop {

// The words in setting/host/looks.json that mean nothing, with file and line.
std::vector<std::string> UnknownLooks(Host& host);

}  // namespace desktop
