#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

class ISVCDecoder;

// A film as any phone plays it: an MP4 file with H.264 pictures, in the order in which they are
// shown, and MP3 sound. Files come from outside: what cannot be read has no pictures.
class Film {
 public:
  struct Plane {
    const std::uint8_t* pixels = nullptr;
    int width = 0, height = 0, pitch = 0;
  };

  explicit Film(std::string file);
  ~Film();
  Film(const Film&) = delete;

  double LengthMs() const { return m_LengthMs; }
  double TimeOf(int picture) const;
  bool HasSound() const { return m_HasSound; }
  // Decodes up to the picture that shows then. False if that cannot be done.
  bool MoveTo(double ms);
  const std::array<Plane, 3>& Planes() const { return m_Planes; }  // Y, U and V

  // What a mixer can read: of a film its sound, of any other file the whole.
  static std::string SoundOf(std::string file);

 private:
  struct Sample {
    std::string_view bytes;
    double ms;  // when it begins
  };
  struct Track {
    std::string_view format;  // the entry that describes the samples
    std::vector<Sample> samples;
    double lengthMs = 0;
  };

  static Track ReadTrack(std::string_view file, std::string_view kind);
  void ReadPictures();
  bool Decode(std::string_view sample);

  std::string m_File;
  std::vector<Sample> m_Pictures;
  std::string m_Head;             // what the decoder has to know before the first one
  std::size_t m_LengthBytes = 4;  // before each part of a picture
  double m_LengthMs = 0;
  bool m_HasSound = false;
  std::size_t m_Next = 0;
  std::string m_Bytes;  // as the decoder wants them
  std::array<Plane, 3> m_Planes;
  ISVCDecoder* m_Decoder = nullptr;
};
