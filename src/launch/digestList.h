#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/closure.h"

// What a digest list says of one file.
struct DigestEntry {
  std::string Name;  // its path
  std::string Md5;   // the middle half of the digits
  double Size = 0;   // bytes to download

  friend bool operator==(const DigestEntry&, const DigestEntry&) = default;
};

using DigestMap = std::map<std::string, DigestEntry>;  // by path
// The digest of a file as it is now, none without the file.
using DigestOf = Closure<std::optional<std::string>(const std::string& path)>;

// Of the 32 digits of an MD5, those that lists hold.
std::string CutDigest(std::string_view md5);

// Where updated files may lie.
inline constexpr std::array kOverlayFolders = {"depend/", "fonts/", "launch/", "res/", "script/"};

// The path of an updated file in its plain form. None for one that an update must not touch: lists
// come from outside, and only these folders are theirs.
std::optional<std::string> UpdatePath(std::string_view path);

// A list has a line "digest,size,path" for each file; lines of another form are passed over.
// `refused`, if given, gets the paths that an update must not touch.
std::vector<DigestEntry> ReadDigestList(std::string_view text,
                                        std::vector<std::string>* refused = nullptr);
std::string FormatDigestLine(const DigestEntry& entry);  // without a line end

// Adds a later list to a map. Where the two disagree on a file, the file itself decides; with
// CheckMd5 it also decides where the map does not know the file yet.
void MergeMd5Info(DigestMap& entries, const std::vector<DigestEntry>& list, bool CheckMd5,
                  const DigestOf& digestOf);

// What leads from the installed files to those of the asset server.
struct UpdatePlan {
  DigestMap launch;                 // changed files of the launcher itself, to be loaded first
  DigestMap res;                    // all other changed files
  std::vector<std::string> remove;  // installed by an update, gone from the server
  std::vector<std::string> hide;    // in the package, gone from the server
  bool hasProgram = false;          // a native library changed
};

struct DigestLists {
  std::vector<DigestEntry> package;
  std::vector<DigestEntry> installed;  // by updates
  std::vector<DigestEntry> remote;
};

UpdatePlan PlanUpdate(const DigestLists& lists, bool CheckMd5, const DigestOf& digestOf);

inline constexpr double kMiB = 1 << 20;  // bytes
double TotalSize(const DigestMap& files);
