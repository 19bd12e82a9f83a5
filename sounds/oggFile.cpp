#include "oggFile.h"

#include <algorithm>
#include <filesystem>
#include <memory>

#include <sndfile.h>

#include "core/error.h"

namespace {

using Handle = std::unique_ptr<SNDFILE, int (*)(SNDFILE*)>;

}  // namespace

OggFile ReadOgg(const std::string& path) {
  SF_INFO info{};
  const Handle file(sf_open(path.c_str(), SFM_READ, &info), &sf_close);
  if (!file) return {};
  Samples mixed(info.frames * info.channels);
  sf_readf_float(file.get(), mixed.data(), info.frames);
  const char* const note = sf_get_string(file.get(), SF_STR_COMMENT);
  OggFile read{Sound(info.channels, Samples(info.frames)), note ? note : ""};
  for (std::size_t i = 0; i < mixed.size(); ++i) {
    read.sound[i % info.channels][i / info.channels] = mixed[i];
  }
  return read;
}

void WriteOgg(const std::string& path, const OggFile& file, double quality) {
  std::filesystem::create_directories(std::filesystem::path(path).parent_path());
  const std::size_t channels = file.sound.size(), length = file.sound[0].size();
  SF_INFO info{.samplerate = kRate,
               .channels = static_cast<int>(channels),
               .format = SF_FORMAT_OGG | SF_FORMAT_VORBIS};
  const Handle out(sf_open(path.c_str(), SFM_WRITE, &info), &sf_close);
  Assert(out != nullptr, path + " cannot be written");
  sf_command(out.get(), SFC_SET_VBR_ENCODING_QUALITY, &quality, sizeof quality);
  sf_set_string(out.get(), SF_STR_COMMENT, file.note.c_str());
  constexpr std::size_t kBlock = 4096;  // the encoder keeps each on its stack
  for (std::size_t from = 0; from < length; from += kBlock) {
    const std::size_t count = std::min(kBlock, length - from);
    Samples mixed;
    for (std::size_t i = 0; i < count * channels; ++i) {
      mixed.push_back(file.sound[i % channels][from + i / channels]);
    }
    sf_writef_float(out.get(), mixed.data(), static_cast<sf_count_t>(count));
  }
}
