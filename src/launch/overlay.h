#pragma once

#include <optional>
#include <string>
#include <vector>

#include "launch/digestList.h"

// What updates have installed: files in the writable directory that lie over those of the package,
// and the list that names them. Every operation may end half-way with the client; the next start
// finds files and list in a state that it can go on from.
namespace overlay {

// Wipes the files and all that tells of them, so that the package counts again.
void ClearData();

std::optional<std::string> DigestOfFile(const std::string& path);
std::vector<DigestEntry> ReadList(const std::string& file);
// Without files that are gone.
std::vector<DigestEntry> ReadInstalledList();

// Where the archive of a file is to arrive.
std::string ArchivePath(const std::string& path);
// Installs a file from its archive, which goes. False, and nothing changes, if it is not the one
// expected.
bool Install(const DigestEntry& file);

// Ends an update: takes away the files that are gone, and leaves one line for each of the others.
// False if that could not be written.
bool UpdateLocalMd5File(const UpdatePlan& plan);

// From the first file that an update changes until the game stands on them. Whoever finds it so at
// a start lists the installed files anew, by what they hold.
bool IsUnfinished();
bool MarkUnfinished();
void MarkFinished();
bool ListAnew();

}  // namespace overlay
