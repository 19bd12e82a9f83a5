#pragma once

#include <string>

#include "sound.h"

// A sound as an Ogg Vorbis file. `note` goes into its comment.
struct OggFile {
  Sound sound;
  std::string note;
};

OggFile ReadOgg(const std::string& path);  // an empty one if there is none
void WriteOgg(const std::string& path, const OggFile& file, double quality);
