#pragma once

#include <cstddef>
#include <string>
#include <vector>

struct Host;

namespace desktop {

// What is wrong in setting/host/looks.json, bodies.json and worlds.json, with file and line.
std::vector<std::string> LooksMistakes(Host& host);

// The text of such a table, to tell where in it a mistake stands.
class LooksText {
 public:
  LooksText(Host& host, const std::string& table);

  // Where the value of that key begins, from there on.
  std::size_t PlaceOf(const std::string& key, std::size_t from = 0) const;
  std::size_t RowAfter(std::size_t place) const { return m_Text.find('{', place + 1); }
  std::string Told(std::size_t place, const std::string& mistake) const;

 private:
  std::string m_File, m_Text;
};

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
