#pragma once

#include <optional>
#include <string_view>

// How long a sound file plays, in ms, as its headers tell it: Ogg Vorbis or WAV. None for anything
// else and for broken files.
std::optional<double> SoundLength(std::string_view file);
