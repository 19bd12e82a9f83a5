#pragma once

#include <optional>
#include <string>
#include <vector>

#include "launch/digestList.h"

// What updates have installed: files in the writable directory that lie over those of the package,
// and the list that names them. Every operation may end half-way with the client; the next start
// finds files and list in a state that it can go on from.
namespace overlay {

// Wipes the files alone.
void ClearData();
// Wipes them with everything that tells of them, so that the package counts again.
void Forget();

std::optional<std::string> DigestOfFile(const std::string& path);
std::vector<DigestEntry> ReadList(const std::string& file);
// Without files that are gone.
std::vector<DigestEntry> ReadInstalledList();

// Installs the file that an archive holds under its name. False, and nothing changes, if it is not
// the one expected. The archive goes either way.
bool Install(const DigestEntry& file, const std::string& archive);

// Removes files and leaves one line for each of the others.
void UpdateLocalMd5File(const std::vector<std::string>& gone);

}  // namespace overlay
