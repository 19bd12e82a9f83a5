#include "host/film.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include <wels/codec_api.h>

namespace {

using Broken = std::out_of_range;  // as a string_view throws where a file ends too early

std::string_view Cut(std::string_view bytes, std::size_t from, std::size_t size) {
  const std::string_view part = bytes.substr(from, size);
  if (part.size() < size) throw Broken("film");
  return part;
}

std::size_t Number(std::string_view bytes, std::size_t from, std::size_t size = 4) {
  std::size_t number = 0;
  for (const char byte : Cut(bytes, from, size)) {
    number = number << 8 | static_cast<std::uint8_t>(byte);
  }
  return number;
}

// An MP4 file is a tree of boxes: each has its size, its kind and its content.
template <class Do>  // act(kind, content)
void ForEachBox(std::string_view bytes, Do act) {
  while (!bytes.empty()) {
    std::size_t size = Number(bytes, 0), head = 8;
    if (size == 1) size = Number(bytes, std::exchange(head, 16), 8);
    if (size == 0) size = bytes.size();  // the last one
    if (size < head) throw Broken("film");
    act(bytes.substr(4, 4), Cut(bytes, head, size - head));
    bytes.remove_prefix(size);
  }
}

std::string_view Box(std::string_view bytes, std::string_view wanted) {
  std::string_view found;
  ForEachBox(bytes, [&](std::string_view kind, std::string_view content) {
    if (kind == wanted && found.empty()) found = content;
  });
  return found;
}

// The first track of that kind, empty if there is none.
std::string_view FindMedia(std::string_view file, std::string_view wanted) {
  std::string_view found;
  ForEachBox(Box(file, "moov"), [&](std::string_view kind, std::string_view content) {
    if (kind != "trak" || !found.empty()) return;
    const std::string_view media = Box(content, "mdia");
    if (Cut(Box(media, "hdlr"), 8, 4) == wanted) found = media;
  });
  return found;
}

constexpr std::string_view kStart("\0\0\0\1", 4);  // of a part, for the decoder

}  // namespace

// The samples lie in chunks, anywhere in the file. One table has the sizes of the samples, one the
// places of the chunks, and two tell of how many samples in a row a chunk or a length holds.
Film::Track Film::ReadTrack(std::string_view file, std::string_view kind) {
  constexpr std::size_t kMost = 1 << 18;  // two hours of sound
  const std::string_view media = FindMedia(file, kind);
  if (media.empty()) return {};
  const std::string_view head = Box(media, "mdhd"), tables = Box(Box(media, "minf"), "stbl");
  const std::string_view sizes = Box(tables, "stsz"), places = Box(tables, "stco"),
                         chunks = Box(tables, "stsc"), lengths = Box(tables, "stts");
  const double unitsInMs =
      static_cast<double>(Number(head, Number(head, 0, 1) == 0 ? 12 : 20)) / 1000;
  const std::size_t count = Number(sizes, 8), equalSize = Number(sizes, 4);
  if (unitsInMs == 0 || count > kMost) throw Broken("film");

  Track track{.format = Box(tables, "stsd").substr(8)};
  std::size_t chunk = 0, chunkRow = 0, leftInChunk = 0, at = 0, lengthRow = 0, leftOfLength = 0,
              length = 0, total = 0;
  for (std::size_t i = 0; i < count; ++i) {
    while (leftInChunk == 0) {
      at = Number(places, 8 + 4 * chunk++);
      const bool isLastRow = chunkRow + 1 >= Number(chunks, 4);
      if (!isLastRow && Number(chunks, 8 + 12 * (chunkRow + 1)) == chunk) ++chunkRow;
      leftInChunk = Number(chunks, 12 + 12 * chunkRow);
    }
    while (leftOfLength == 0) {
      leftOfLength = Number(lengths, 8 + 8 * lengthRow);
      length = Number(lengths, 12 + 8 * lengthRow++);
    }
    const std::size_t size = equalSize > 0 ? equalSize : Number(sizes, 12 + 4 * i);
    total += size;
    if (total > file.size()) throw Broken("film");  // they would lie upon each other
    track.samples.push_back({Cut(file, at, size), track.lengthMs});
    track.lengthMs += static_cast<double>(length) / unitsInMs;
    at += size;
    --leftInChunk;
    --leftOfLength;
  }
  return track;
}

Film::Film(std::string file) : m_File(std::move(file)) {
  try {
    ReadPictures();
    m_HasSound = !ReadTrack(m_File, "soun").samples.empty();
  } catch (const Broken&) {
    m_Pictures.clear();
  }
  if (m_Pictures.empty() || WelsCreateDecoder(&m_Decoder) != 0) return;
  SDecodingParam how{};
  how.sVideoProperty.eVideoBsType = VIDEO_BITSTREAM_AVC;
  int quiet = WELS_LOG_QUIET;
  m_Decoder->SetOption(DECODER_OPTION_TRACE_LEVEL, &quiet);
  m_Decoder->Initialize(&how);
}

Film::~Film() {
  if (!m_Decoder) return;
  m_Decoder->Uninitialize();
  WelsDestroyDecoder(m_Decoder);
}

void Film::ReadPictures() {
  constexpr std::size_t kFormatHead = 86;
  constexpr double kLeastMs = 1;  // else a moment might ask for thousands of pictures
  Track track = ReadTrack(m_File, "vide");
  if (track.samples.empty() || Cut(track.format, 4, 4) != "avc1") return;
  const auto isTooShort = [](const Sample& a, const Sample& b) { return b.ms - a.ms < kLeastMs; };
  if (std::ranges::adjacent_find(track.samples, isTooShort) != track.samples.end()) return;

  const std::string_view setup =
      Box(Cut(track.format, 0, Number(track.format, 0)).substr(kFormatHead), "avcC");
  m_LengthBytes = (Number(setup, 4, 1) & 3) + 1;
  std::size_t at = 5;
  for (const int mask : {31, 255}) {  // the sets of the sequence, then those of the pictures
    for (std::size_t left = Number(setup, at++, 1) & mask; left > 0; --left) {
      const std::size_t size = Number(setup, at, 2);
      m_Head.append(kStart).append(Cut(setup, at + 2, size));
      at += 2 + size;
    }
  }
  m_Pictures = std::move(track.samples);
  m_LengthMs = track.lengthMs;
}

double Film::TimeOf(int picture) const {
  return picture > 0 && picture < std::ssize(m_Pictures) ? m_Pictures[picture].ms : 0;
}

bool Film::MoveTo(double ms) {
  if (!m_Decoder) return false;
  if (m_Next > 0 && ms < m_Pictures[m_Next - 1].ms) m_Next = 0;  // it begins anew
  constexpr int kMostKept = 16;  // pictures that a decoder keeps back, unless the film is plain
  for (int kept = 0; kept < kMostKept && m_Next < m_Pictures.size();) {
    if (m_Next > 0 && m_Planes[0].pixels && m_Pictures[m_Next].ms > ms) break;
    if (!Decode(m_Pictures[m_Next++].bytes)) return false;
    kept = m_Planes[0].pixels ? 0 : kept + 1;
  }
  return m_Planes[0].pixels;
}

bool Film::Decode(std::string_view sample) {
  m_Planes = {};
  m_Bytes = m_Next == 1 ? m_Head : "";
  try {
    while (!sample.empty()) {
      const std::size_t size = Number(sample, 0, m_LengthBytes);
      m_Bytes.append(kStart).append(Cut(sample, m_LengthBytes, size));
      sample.remove_prefix(m_LengthBytes + size);
    }
  } catch (const Broken&) {
    return false;
  }
  std::uint8_t* planes[3] = {};
  SBufferInfo info{};
  const auto* const bytes = reinterpret_cast<const std::uint8_t*>(m_Bytes.data());
  if (m_Decoder->DecodeFrameNoDelay(bytes, static_cast<int>(m_Bytes.size()), planes, &info) !=
      dsErrorFree) {
    return false;
  }
  if (info.iBufferStatus != 1) return true;
  const auto& [width, height, format, pitch] = info.UsrData.sSystemBuffer;
  if (width <= 0 || height <= 0) return false;
  m_Planes[0] = {planes[0], width, height, pitch[0]};
  for (const int i : {1, 2}) m_Planes[i] = {planes[i], (width + 1) / 2, (height + 1) / 2, pitch[1]};
  return true;
}

std::string Film::SoundOf(std::string file) {
  if (file.size() < 8 || file.compare(4, 4, "ftyp") != 0) return file;
  std::string sound;
  try {
    for (const Sample& sample : ReadTrack(file, "soun").samples) sound += sample.bytes;
  } catch (const Broken&) {
    sound.clear();
  }
  return sound;
}
