#include "host/film.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include <wels/codec_api.h>

namespace {

// These throw std::out_of_range where a broken file ends too early.
std::string_view Cut(std::string_view bytes, std::size_t from, std::size_t size) {
  const std::string_view part = bytes.substr(from, size);
  if (part.size() < size) throw std::out_of_range("film");
  return part;
}

std::size_t Number(std::string_view bytes, std::size_t from, int size = 4) {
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
    if (size < head) throw std::out_of_range("film");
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

constexpr std::string_view kStart("\0\0\0\1", 4);  // of a part, for the decoder

}  // namespace

Film::Track Film::ReadTrack(std::string_view file, std::string_view kind) {
  constexpr std::size_t kMost = 1 << 20;
  Track track;
  ForEachBox(Box(file, "moov"), [&](std::string_view name, std::string_view trak) {
    const std::string_view media = name == "trak" ? Box(trak, "mdia") : std::string_view();
    if (media.empty() || !track.samples.empty() || Cut(Box(media, "hdlr"), 8, 4) != kind) return;
    const std::string_view head = Box(media, "mdhd"), tables = Box(Box(media, "minf"), "stbl");
    const std::string_view times = Box(tables, "stts"), runs = Box(tables, "stsc"),
                           sizes = Box(tables, "stsz"), places = Box(tables, "stco");
    const double unitsInMs = static_cast<double>(Number(head, head[0] == 0 ? 12 : 20)) / 1000;
    track.format = Box(tables, "stsd").substr(8);

    const std::size_t count = Number(sizes, 8), equalSize = Number(sizes, 4);
    if (count > kMost || unitsInMs == 0) throw std::out_of_range("film");
    std::size_t run = 0, time = 0, left = 0;
    for (std::size_t chunk = 0; track.samples.size() < count; ++chunk) {
      std::size_t at = Number(places, 8 + 4 * chunk);
      if (run + 1 < Number(runs, 4) && Number(runs, 8 + 12 * (run + 1)) == chunk + 1) ++run;
      for (std::size_t i = Number(runs, 12 + 12 * run); i > 0 && track.samples.size() < count;
           --i) {
        const std::size_t size =
            equalSize > 0 ? equalSize : Number(sizes, 12 + 4 * track.samples.size());
        track.samples.push_back({Cut(file, at, size), track.lengthMs});
        at += size;
        if (left == 0) left = Number(times, 8 + 8 * time++);
        if (left > 0) --left;
        track.lengthMs += static_cast<double>(Number(times, 4 + 8 * time)) / unitsInMs;
      }
    }
  });
  return track;
}

Film::Film(std::string file) : m_File(std::move(file)) {
  try {
    ReadPictures();
  } catch (const std::out_of_range&) {
    m_Pictures.clear();
  }
  if (m_Pictures.empty()) return;
  SDecodingParam how{};
  how.sVideoProperty.eVideoBsType = VIDEO_BITSTREAM_AVC;
  int quiet = WELS_LOG_QUIET;
  if (WelsCreateDecoder(&m_Decoder) != 0) return;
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
  Track track = ReadTrack(m_File, "vide");
  if (track.samples.empty() || Cut(track.format, 4, 4) != "avc1") return;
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
  while (m_Next < m_Pictures.size() &&
         (m_Next == 0 || !m_Planes[0].pixels || m_Pictures[m_Next].ms <= ms)) {
    if (!Decode(m_Pictures[m_Next++].bytes)) return false;
  }
  return m_Planes[0].pixels;
}

bool Film::Decode(std::string_view sample) {
  m_Bytes = m_Next == 1 ? m_Head : "";
  try {
    while (!sample.empty()) {
      const std::size_t size = Number(sample, 0, static_cast<int>(m_LengthBytes));
      m_Bytes.append(kStart).append(Cut(sample, m_LengthBytes, size));
      sample.remove_prefix(m_LengthBytes + size);
    }
  } catch (const std::out_of_range&) {
    return false;
  }
  std::uint8_t* planes[3] = {};
  SBufferInfo info{};
  const auto* const bytes = reinterpret_cast<const std::uint8_t*>(m_Bytes.data());
  const auto state =
      m_Decoder->DecodeFrameNoDelay(bytes, static_cast<int>(m_Bytes.size()), planes, &info);
  m_Planes = {};
  if (state != dsErrorFree) return false;
  if (info.iBufferStatus != 1)
    return true;  // it keeps the first ones back, unless the film is plain
  const auto& [width, height, format, pitch] = info.UsrData.sSystemBuffer;
  m_Planes[0] = {planes[0], width, height, pitch[0]};
  for (const int i : {1, 2}) m_Planes[i] = {planes[i], width / 2, height / 2, pitch[1]};
  return true;
}

std::string Film::SoundOf(std::string file) {
  if (file.size() < 8 || file.compare(4, 4, "ftyp") != 0) return file;
  std::string sound;
  try {
    for (const Sample& sample : ReadTrack(file, "soun").samples) sound += sample.bytes;
  } catch (const std::out_of_range&) {
    sound.clear();
  }
  return sound;
}
