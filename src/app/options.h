#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "host/app.h"

// What the command line asks for.
struct Options {
  // Replays and runs that are to repeat find the practice server as new, unless they ask.
  bool KeepsAccounts() const { return keep || (!headless && !seed && replay.empty()); }

  bool check = false;
  bool headless = false;
  bool keep = false;
  bool bare = false;
  int frames = 0;  // 0 = until the client quits
  std::optional<std::uint64_t> seed;
  std::string shot;
  std::string replay;
  Size size{1280, 720};       // of the device
  std::string serverAddress;  // empty = the package's servers, else the practice server
  int serverPort = 0;
  std::string package = "package";
  std::string data = "data";

  static const char* Usage();
  // None, with a line on standard error, for a line that is not understood.
  static std::optional<Options> Parse(int count, const char* const* words);
};
