#include "app/options.h"

#include <algorithm>
#include <charconv>
#include <cstdint>
#include <cstdio>
#include <cstring>

namespace {

template <class Number>
bool ReadNumber(const char* text, Number& number) {
  const char* end = text + std::strlen(text);
  const auto [stop, error] = std::from_chars(text, end, number);
  return error == std::errc() && stop == end;
}

bool ReadCount(const char* text, int& count) { return ReadNumber(text, count) && count > 0; }

// HOST:PORT; an IPv6 address stands in brackets.
bool ReadServer(std::string_view text, Options& options) {
  const std::size_t colon = text.rfind(':');
  if (colon == text.npos || !ReadCount(text.data() + colon + 1, options.serverPort)) return false;
  std::string_view address = text.substr(0, colon);
  if (address.starts_with('[') && address.ends_with(']')) address = address.substr(1, colon - 2);
  options.serverAddress = address;
  return !address.empty() && options.serverPort <= UINT16_MAX;
}

bool ReadSize(const char* text, Size& size) {
  int w = 0, h = 0;
  char rest;
  if (std::sscanf(text, "%4dx%4d%c", &w, &h, &rest) != 2 || w <= 0 || h <= 0) return false;
  size = {static_cast<double>(w), static_cast<double>(h)};
  return true;
}

}  // namespace

const char* Options::Usage() {
  return "client [--check] [--headless] [--frames N] [--shot FILE.png] [--replay FILE] [--seed N]\n"
         "       [--size WxH] [--server HOST:PORT] [--package DIR] [--data DIR] [--keep]\n"
         "       [--bare]\n"
         "\n"
         "  --check          tell the mistakes of all tables with file and line, and end\n"
         "  --headless       run without a window\n"
         "  --frames N       stop after N updates\n"
         "  --shot FILE.png  save the last picture\n"
         "  --replay FILE    play input from a file, one a line:\n"
         "                   wait SECONDS | until FIELD=VALUE SECONDS | shot FILE.png\n"
         "                   tap X Y | press X Y [FINGER] | move X Y [FINGER] | lift [FINGER]\n"
         "                   key NAME | down NAME | up NAME | type TEXT\n"
         "                   open VIEW VALUE... | send MESSAGE VALUE...\n"
         "  --seed N         the same random numbers and the same date in every run\n"
         "  --size WxH       the device in pixels (default: 1280x720)\n"
         "  --server HOST:PORT\n"
         "                   join this game server instead of starting a practice server\n"
         "  --package DIR    the installed package (default: package)\n"
         "  --data DIR       the writable directory (default: data)\n"
         "  --keep           the practice server keeps its accounts in the data folder, as it "
         "does\n"
         "                   in a window without --replay and --seed\n"
         "  --bare           saved pictures show the world alone, without what lies over it\n";
}

std::optional<Options> Options::Parse(int count, const char* const* words) {
  Options options;
  const struct {
    const char* word;
    std::string* text;
  } texts[] = {{"--shot", &options.shot},
               {"--replay", &options.replay},
               {"--package", &options.package},
               {"--data", &options.data}};
  const std::pair<const char*, bool*> flags[] = {{"--check", &options.check},
                                                 {"--headless", &options.headless},
                                                 {"--keep", &options.keep},
                                                 {"--bare", &options.bare}};

  for (int i = 1; i < count; ++i) {
    const std::string_view word = words[i];
    const char* next = i + 1 < count ? words[i + 1] : nullptr;
    const auto* const flag = std::ranges::find(flags, word, &std::pair<const char*, bool*>::first);
    if (flag != std::end(flags)) {
      *flag->second = true;
      continue;
    }
    bool known = next && ((word == "--frames" && ReadCount(next, options.frames)) ||
                          (word == "--seed" && ReadNumber(next, options.seed.emplace())) ||
                          (word == "--size" && ReadSize(next, options.size)) ||
                          (word == "--server" && ReadServer(next, options)));
    for (const auto& [name, text] : texts) {
      if (word != name || !next) continue;
      *text = next;
      known = true;
    }
    if (!known) {
      std::fprintf(stderr, "not understood: %s %s\n\n%s", words[i], next ? next : "", Usage());
      return std::nullopt;
    }
    ++i;
  }
  return options;
}
