#pragma once

#include <string>
#include <vector>

struct Host;

namespace desktop {

// The words in setting/host/looks.json, bodies.json and worlds.json that mean nothing, with file
// and line.
std::vector<std::string> UnknownLooks(Host& host);

// "no elm; there are oak, pine"
template <class Words>
std::string NoSuch(const std::string& word, const Words& known) {
  std::string told = "no " + word + "; there are ";
  bool isFirst = true;
  for (const auto& one : known) {
    told.append(isFirst ? "" : ", ").append(one);
    isFirst = false;
  }
  return told;
}

}  // namespace desktop
