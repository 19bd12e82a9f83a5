#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <utility>

// What texts are drawn with. No size of a text depends on a font.
class Fonts {
 public:
  // A picture inside a text, perhaps a sheet of frames.
  struct Icon {
    std::string file;
    int columns = 1;
    int rows = 1;
    int count = 1;
    double rate = 100;
    double width = 60;
    double height = 60;
  };

  void SetFont(int slot, std::string file) { m_Files[slot] = std::move(file); }
  const std::string& GetFont(int slot) const {
    static const std::string kNone;
    const auto file = m_Files.find(slot);
    return file == m_Files.end() ? kNone : file->second;
  }

  void RegisterIcon(int id, Icon icon) { m_Icons[id] = std::move(icon); }
  const Icon* FindIcon(int id) const {
    const auto icon = m_Icons.find(id);
    return icon == m_Icons.end() ? nullptr : &icon->second;
  }
  bool AnimatesIcons() const { return true; }

  // Recorded.
  std::map<int, std::array<std::uint32_t, 4>> colorTransforms;
  std::map<std::string, double> heightClips;  // by font file

 private:
  std::map<int, std::string> m_Files;
  std::map<int, Icon> m_Icons;
};
