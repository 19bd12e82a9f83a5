#include "app/options.h"

#include <charconv>
#include <cstdio>
#include <cstring>

namespace {

bool ReadCount(const char* text, int& count) {
  const char* end = text + std::strlen(text);
  const auto [stop, error] = std::from_chars(text, end, count);
  return error == std::errc() && stop == end && count > 0;
}

}  // namespace

const char* Options::Usage() {
  return "client [--headless] [--frames N] [--shot FILE.png] [--replay FILE]\n"
         "       [--package DIR] [--data DIR]\n"
         "\n"
         "  --headless       run without a window\n"
         "  --frames N       stop after N updates\n"
         "  --shot FILE.png  save the last picture\n"
         "  --replay FILE    play input from a file, one a line:\n"
         "                   wait SECONDS | tap X Y | key NAME | shot FILE.png\n"
         "  --package DIR    the installed package (default: package)\n"
         "  --data DIR       the writable directory (default: data)\n";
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

  for (int i = 1; i < count; ++i) {
    const std::string_view word = words[i];
    const char* next = i + 1 < count ? words[i + 1] : nullptr;
    if (word == "--headless") {
      options.headless = true;
      continue;
    }
    bool known = word == "--frames" && next && ReadCount(next, options.frames);
    for (const auto& [name, text] : texts) {
      if (word != name || !next) continue;
      *text = next;
      known = true;
    }
    if (!known) {
      std::fprintf(stderr, "not understood: %s\n\n%s", words[i], Usage());
      return std::nullopt;
    }
    ++i;
  }
  return options;
}
