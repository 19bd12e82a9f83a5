// Makes the sounds of the package from their descriptions, and judges them; for tools/sounds.
//   sounds BOOKS OUT SOUND-FONT [WORD]   makes only those with the word in their name

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "base/row/rowReader.h"
#include "base/rule/readTable.h"
#include "core/error.h"
#include "judge.h"
#include "oggFile.h"

namespace {

constexpr std::string_view kMark = "tools/sounds ";  // a file without it is of another hand

std::vector<TableFile> ReadBooks(const std::string& folder) {
  std::vector<TableFile> files;
  for (const auto& entry : std::filesystem::directory_iterator(folder)) {
    if (entry.path().extension() != ".cfg") continue;
    std::ifstream in(entry.path());
    files.push_back({entry.path(), {std::istreambuf_iterator<char>(in), {}}});
  }
  std::ranges::sort(files, {}, &TableFile::path);
  return files;
}

// FNV-1a. The same samples need no new file, and an encoder never writes the same twice.
std::string NoteOf(const Sound& sound) {
  std::uint32_t sum = 2166136261u;
  for (const Samples& side : sound) {
    for (const float value : side) {
      sum = (sum ^ static_cast<std::uint16_t>(std::lround(value * 8000))) * 16777619u;
    }
  }
  char note[40];
  std::snprintf(note, sizeof note, "%s%08x", kMark.data(), sum);
  return note;
}

void Make(const std::string& name, const Recipe& recipe, const std::string& path,
          const std::string& soundFont) {
  const std::string old = ReadOgg(path).note;
  if (std::filesystem::exists(path) && !old.starts_with(kMark)) return;
  int seed = 0;
  for (const char letter : name) seed = seed * 31 + letter;
  const Sound sound = recipe.Make(seed, soundFont);
  const std::string note = NoteOf(sound);
  if (note == old) return;
  WriteOgg(path, {sound, note}, recipe.IsLoop() ? 0.1 : 0.3);
  std::printf("%s: %.1f s, %.0f KB\n", name.c_str(), static_cast<double>(sound[0].size()) / kRate,
              static_cast<double>(std::filesystem::file_size(path)) / 1024);
}

}  // namespace

int main(int count, const char* const* words) {
  if (count < 4) return 2;
  const std::string out = words[2], soundFont = words[3], wanted = count > 4 ? words[4] : "";
  std::vector<std::string> faults;
  std::vector<Heard> files;
  try {
    for (const auto& [key, row] : ReadTable(ReadBooks(words[1]), faults)) {
      const std::string name = key.ToText(), path = out + "/" + name + ".ogg";
      const auto recipe = ReadAs<Recipe>(row, name);
      if (name.find(wanted) != name.npos) Make(name, recipe, path, soundFont);
      if (std::filesystem::exists(path)) files.push_back({name, recipe, ReadOgg(path).sound});
    }
  } catch (const AssertError& error) {
    faults.emplace_back(error.what());
  }
  std::ranges::copy(FaultsOf(files), std::back_inserter(faults));
  for (const std::string& fault : faults) std::fprintf(stderr, "%s\n", fault.c_str());
  return faults.empty() ? 0 : 1;
}
