/*
 * Reads digest lists and works out from them which files to fetch, remove or hide. ReadDigestList
 * keeps only lines whose path UpdatePath accepts; PlanUpdate merges the package's and the
 * installed list into one picture of the local files and compares it with the remote list by
 * digest, not by size.
 */
#include "launch/digestList.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cstdint>
#include <filesystem>

#include "core/text.h"
#include "host/files.h"

namespace {

// The whole text has to be a number: "2048" gives 2048, while an empty text, "12a", "-5" or a
// number beyond 64 bits gives 0.
double ReadSize(const std::string& text) {
  std::uint64_t size = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), size);
  return error == std::errc() && end == text.data() + text.size() ? static_cast<double>(size) : 0;
}

}  // namespace

std::string CutDigest(std::string_view md5) {
  // Keeps characters 8 to 23, so "0123456789abcdef0123456789abcdef" becomes "89abcdef01234567".
  // The start is held within the text because substr throws beyond its end; a text of up to 8
  // characters gives an empty one.
  return std::string(md5.substr(std::min<std::size_t>(8, md5.size()), 16));
}

std::optional<std::string> UpdatePath(std::string_view path) {
  if (!Files::IsSafe(path)) return {};
  // The folder is tested on the plain form, so "res/../x.txt" counts as "x.txt" and is refused. A
  // path that ends in a slash, such as "res/", names no file and is refused as well.
  const std::filesystem::path plain = std::filesystem::path(path).lexically_normal();
  const std::string name = plain.string();
  const bool isOverlay = std::ranges::any_of(
      kOverlayFolders, [&](const char* folder) { return name.starts_with(folder); });
  return isOverlay && plain.has_filename() ? std::optional(name) : std::nullopt;
}

std::vector<DigestEntry> ReadDigestList(std::string_view text, std::vector<std::string>* refused) {
  std::string plain(text);
  std::erase(plain, '\r');
  std::ranges::replace(plain, '\\', '/');

  std::vector<DigestEntry> entries;
  for (const std::string& line : text::split(plain, "\n")) {
    std::vector<std::string> fields = text::split(line, ",");
    if (fields.size() < 3) continue;
    if (auto path = UpdatePath(fields[2])) {
      // The mask keeps the argument within 0 to 127, as tolower is undefined for negative values.
      for (char& digit : fields[0]) digit = static_cast<char>(std::tolower(digit & 0x7F));
      entries.push_back({std::move(*path), std::move(fields[0]), ReadSize(fields[1])});
    } else if (refused) {
      refused->push_back(std::move(fields[2]));
    }
  }
  return entries;
}

std::string FormatDigestLine(const DigestEntry& entry) {
  return text::Format("%s,%d,%s", {entry.Md5, entry.Size, entry.Name});
}

void MergeMd5Info(DigestMap& entries, const std::vector<DigestEntry>& list, bool CheckMd5,
                  const DigestOf& digestOf) {
  for (const DigestEntry& entry : list) {
    const auto known = entries.find(entry.Name);
    // Has to be settled before the assignment below, which overwrites the digest that `known`
    // refers to. If the map says A, the list B and the file hashes to C, the result is C; without
    // the file, B stays. Where map and list agree, the file is not read, even with CheckMd5.
    const bool doubtful = known == entries.end() ? CheckMd5 : known->second.Md5 != entry.Md5;
    DigestEntry& merged = entries[entry.Name] = entry;
    if (!doubtful) continue;
    if (const auto digest = digestOf(entry.Name)) merged.Md5 = *digest;
  }
}

UpdatePlan PlanUpdate(const DigestLists& lists, bool CheckMd5, const DigestOf& digestOf) {
  DigestMap local;
  MergeMd5Info(local, lists.package, false, digestOf);
  MergeMd5Info(local, lists.installed, CheckMd5, digestOf);
  DigestMap remote;
  for (const DigestEntry& entry : lists.remote) remote[entry.Name] = entry;

  UpdatePlan plan;
  for (const auto& [path, entry] : remote) {
    const auto known = local.find(path);
    if (known != local.end() && known->second.Md5 == entry.Md5) continue;
    // Both this test and the one for ".so" look for the text anywhere in the path, so
    // "res/launch/a.png" belongs to the launcher's files too.
    const bool isLaunchFile = path.find("launch") != path.npos;
    (isLaunchFile ? plan.launch : plan.res).emplace(path, entry);
    plan.hasProgram |= path.find(".so") != path.npos;
  }
  for (const DigestEntry& entry : lists.installed) {
    if (!remote.contains(entry.Name)) plan.remove.push_back(entry.Name);
  }
  for (const DigestEntry& entry : lists.package) {
    if (!remote.contains(entry.Name)) plan.hide.push_back(entry.Name);
  }
  return plan;
}

double TotalSize(const DigestMap& files) {
  double size = 0;
  for (const auto& [path, entry] : files) size += entry.Size;
  return size;
}
