/*
 * Learns a picture's size from the first bytes of its file, without decoding it, and fills the
 * gaps from a JSON table. Get answers from a cache by path, and Look does the reading for a path
 * that is new. Forget drops cache and table together, so the next question reads both sources
 * again.
 */
#include "host/gui/pictures.h"

#include <optional>
#include <string_view>

#include <nlohmann/json.hpp>

#include "host/files.h"
#include "host/standInTable.h"

namespace {

// Big-endian; 0 past the end.
unsigned ReadNumber(std::string_view data, std::size_t at, int bytes) {
  // The bytes 01 2C give 1 * 256 + 44 = 300.
  unsigned number = 0;
  for (int i = 0; i < bytes; ++i, ++at) {
    number = number << 8 | (at < data.size() ? static_cast<unsigned char>(data[at]) : 0);
  }
  return number;
}

std::optional<Size> PngSize(std::string_view data) {
  if (!data.starts_with("\x89PNG\r\n\x1a\n") || data.substr(12, 4) != "IHDR") return {};
  // The IHDR chunk comes first in a PNG, with width and height right after its name.
  return Size{double(ReadNumber(data, 16, 4)), double(ReadNumber(data, 20, 4))};
}

// The frame header stands behind other segments, each with its length.
std::optional<Size> JpegSize(std::string_view data) {
  if (!data.starts_with("\xff\xd8")) return {};
  // A frame header needs 9 bytes up to the end of its width, so no read below passes the end.
  for (std::size_t at = 2; at + 9 <= data.size();) {
    if (ReadNumber(data, at, 1) != 0xFF) return {};
    const unsigned marker = ReadNumber(data, at + 1, 1);
    const bool isFill = marker == 0xFF;
    // C4, C8 and CC lie in the range of the frame markers but do not start a frame.
    const bool isFrame =
        marker >= 0xC0 && marker <= 0xCF && marker != 0xC4 && marker != 0xC8 && marker != 0xCC;
    // The height stands before the width.
    if (isFrame)
      return Size{double(ReadNumber(data, at + 7, 2)), double(ReadNumber(data, at + 5, 2))};
    // The length counts its own two bytes but not the marker: a length of 16 means 18 bytes on. A
    // fill byte is passed over singly.
    at += isFill ? 1 : 2 + ReadNumber(data, at + 2, 2);
  }
  return {};
}

}  // namespace

const Pictures::Picture& Pictures::Get(Name path) {
  const Picture* const known = m_Known.Find(path);
  // The assignment belongs to the branch after the colon, so a known path is not looked up again.
  return known ? *known : m_Known[path] = Look(path.Str());
}

Pictures::Picture Pictures::Look(const std::string& path) {
  if (!m_Table) m_Table = ReadStandInTable(m_App, m_Files, "pictures.json");
  Picture picture{{64, 64}, false};
  if (const auto row = m_Table->find(path); row != m_Table->end() && row->is_array()) {
    // A row [120, 40, "clear"] gives 120 x 40 and clear; the mark counts even if the size is not
    // made of numbers.
    if (row->size() >= 2 && (*row)[0].is_number() && (*row)[1].is_number()) {
      picture.size = {(*row)[0], (*row)[1]};
    }
    picture.clear = row->size() > 2 && (*row)[2] == "clear";
  }
  // Read last so that the header overrides the table's size; a header with a zero side does not.
  if (const auto data = m_Files.Read(path)) {
    auto size = PngSize(*data);
    if (!size) size = JpegSize(*data);
    if (size && size->w > 0 && size->h > 0) picture.size = *size;
  }
  return picture;
}

void Pictures::Forget() {
  m_Known.Clear();
  m_Table = nullptr;
}
