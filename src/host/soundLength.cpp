#include "host/soundLength.h"

#include <algorithm>
#include <cstdint>

namespace {

// A little-endian number; what lies past the end of the file reads as 0.
std::uint64_t Read(std::string_view file, std::size_t at, int bytes) {
  std::uint64_t number = 0;
  for (int i = 0; i < bytes && at + i < file.size(); ++i) {
    number |= std::uint64_t{static_cast<unsigned char>(file[at + i])} << (8 * i);
  }
  return number;
}

std::optional<double> WavLength(std::string_view file) {
  std::uint64_t bytesPerSecond = 0;
  for (std::uint64_t at = 12; at + 8 <= file.size();) {
    const std::string_view kind = file.substr(at, 4);
    const std::uint64_t size = Read(file, at + 4, 4);
    at += 8;
    if (kind == "fmt ") bytesPerSecond = Read(file, at + 8, 4);
    if (kind == "data" && bytesPerSecond > 0) {
      // Recorders that were cut off leave a size that is not there.
      return 1000.0 * std::min<std::uint64_t>(size, file.size() - at) / bytesPerSecond;
    }
    at += size + size % 2;
  }
  return {};
}

// A page: "OggS", version, flags, 8 bytes of samples played by its end, 4 bytes of stream, 4 of
// number, 4 of checksum, the count of segments and their sizes. The first one holds a packet with
// "\1vorbis", 4 bytes of version, the channels and 4 bytes of rate.
std::optional<double> OggLength(std::string_view file) {
  if (file.size() < 28) return {};
  const std::size_t packet = 27 + Read(file, 26, 1);
  if (packet > file.size() || !file.substr(packet).starts_with("\1vorbis")) return {};
  const std::uint64_t rate = Read(file, packet + 12, 4);
  if (rate == 0) return {};

  constexpr std::uint64_t kNoPacketEnds = ~0ull;
  for (std::size_t page = file.rfind("OggS"); page > 0; page = file.rfind("OggS", page - 1)) {
    const std::uint64_t samples = Read(file, page + 6, 8);
    const bool sameStream = Read(file, page + 14, 4) == Read(file, 14, 4);
    if (sameStream && samples != kNoPacketEnds) return 1000.0 * samples / rate;
  }
  return {};
}

}  // namespace

std::optional<double> SoundLength(std::string_view file) {
  if (file.starts_with("OggS")) return OggLength(file);
  if (file.starts_with("RIFF") && file.substr(0, 12).ends_with("WAVE")) return WavLength(file);
  return {};
}
