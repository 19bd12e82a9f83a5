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

// One of the files of a row.
Heard Make(const std::string& name, const Recipe& recipe, int turn, const std::string& out,
           const std::string& soundFont, bool isWanted) {
  const std::string file = turn == 0 ? name : name + '-' + std::to_string(turn + 1);
  const std::string path = out + '/' + file + ".ogg";
  OggFile old = ReadOgg(path);
  const bool isOurs = old.sound.empty() || old.note.starts_with(kMark);
  if (!isWanted || !isOurs) return {file, recipe, std::move(old.sound)};
  std::uint32_t seed = turn;
  for (const char letter : name) seed = seed * 31 + letter;
  const Sound sound = recipe.Make(turn, seed, soundFont);
  const std::string note = NoteOf(sound);
  if (note == old.note) return {file, recipe, std::move(old.sound)};
  WriteOgg(path, {sound, note}, recipe.IsLoop() ? 0.1 : 0.3);
  std::printf("%s: %.1f s, %.0f KB\n", file.c_str(), static_cast<double>(sound[0].size()) / kRate,
              static_cast<double>(std::filesystem::file_size(path)) / 1024);
  return {file, recipe, ReadOgg(path).sound};
}

}  // namespace

int main(int count, const char* const* words) {
  if (count < 4) return 2;
  const std::string out = words[2], soundFont = words[3], wanted = count > 4 ? words[4] : "";
  std::vector<std::string> faults;
  std::vector<Heard> files;
  try {
    for (const auto& [key, row] : ReadTable(ReadBooks(words[1]), faults)) {
      const std::string name = key.ToText();
      const auto recipe = ReadAs<Recipe>(row, name);
      const bool isWanted = name.find(wanted) != name.npos;
      for (int turn = 0; turn < recipe.Turns; ++turn) {
        Heard file = Make(name, recipe, turn, out, soundFont, isWanted);
        if (turn > 0) file.recipe.Unlike.clear();  // its turns are alike on purpose
        if (!file.sound.empty()) files.push_back(std::move(file));
      }
    }
  } catch (const AssertError& error) {
    faults.emplace_back(error.what());
  }
  std::ranges::copy(FaultsOf(files), std::back_inserter(faults));
  for (const std::string& fault : faults) std::fprintf(stderr, "%s\n", fault.c_str());
  return faults.empty() ? 0 : 1;
}
