/*
 * Keeps three things in step while an update changes files: the files themselves, the list
 * l_md5.txt and the marker unfinished.txt. Install handles one arrived archive and appends to the
 * list, and UpdateLocalMd5File later condenses that list. The marker is set before either of them
 * touches the list, and it stays until MarkFinished is called. ListAnew rebuilds the list from the
 * files alone.
 */
#include "launch/overlay.h"

#include "base/client.h"

namespace overlay {

namespace {

constexpr const char* kInstalledList = "l_md5.txt";
constexpr const char* kArrivals = "download/";  // what an update is fetching
constexpr const char* kUnfinished = "unfinished.txt";

}  // namespace

std::string ArchivePath(const std::string& path) { return kArrivals + path + ".zip"; }

bool IsUnfinished() { return host().files.Exists(kUnfinished); }
void MarkFinished() { host().files.Remove(kUnfinished); }

// On the disk before the first change is.
bool MarkUnfinished() {
  // An existing marker is enough, so the write and the Sync are paid for once per update and not
  // for each file.
  return IsUnfinished() || (host().files.Write(kUnfinished, "") && host().files.Sync());
}

bool ListAnew() {
  std::string list;
  for (const char* folder : kOverlayFolders) {
    for (const std::string& path : host().files.ListWritten(folder)) {
      const std::string text = host().files.Read(path).value_or("");
      list += FormatDigestLine({path, CutDigest(Files::Md5(text)), 1.0 * text.size()}) + "\n";
    }
  }
  return host().files.Write(kInstalledList, list);
}

void ClearData() {
  Files& files = host().files;
  files.Remove("l_res.ver");  // first, since it vouches for all the rest
  for (const char* folder : kOverlayFolders) files.RemoveTree(folder);
  files.RemoveTree(kArrivals);
  files.HidePackaged({});
  for (const char* file : {"md5.txt", "r_md5.txt", kUnfinished, kInstalledList, "l_engine.ver"}) {
    files.Remove(file);
  }
}

std::optional<std::string> DigestOfFile(const std::string& path) {
  const std::optional<std::string> md5 = host().files.Md5File(path);
  return md5 ? std::optional(CutDigest(*md5)) : std::nullopt;
}

std::vector<DigestEntry> ReadList(const std::string& file) {
  std::vector<std::string> refused;
  std::vector<DigestEntry> entries = ReadDigestList(host().files.Read(file).value_or(""), &refused);
  for (const std::string& path : refused) host().app.Log(file + " names a wrong path: " + path);
  return entries;
}

std::vector<DigestEntry> ReadInstalledList() {
  std::vector<DigestEntry> entries = ReadList(kInstalledList);
  std::erase_if(entries, [](const DigestEntry& entry) { return !host().files.Exists(entry.Name); });
  return entries;
}

bool Install(const DigestEntry& file) {
  Files& files = host().files;
  const std::string archive = ArchivePath(file.Name);
  // Unpacked under another name, so the real path is not touched until the digest has been
  // compared. The archive goes whether it was right or wrong, and a new attempt has to load it
  // again.
  const std::string unpacked = kArrivals + file.Name + ".new";
  const bool isUnpacked = files.Unzip(archive, file.Name, unpacked);
  const std::string digest = isUnpacked ? DigestOfFile(unpacked).value_or("none") : "none";
  const bool isRight = digest == file.Md5;
  files.Remove(archive);
  host().app.Log((isRight ? "md5 ok " : "md5 error ") + archive + " " + digest + " " + file.Md5);

  // The list comes first: a file that it names and that is older or missing is found out at the
  // next start, a newer one that it does not name would not be.
  const std::string line = "\n" + FormatDigestLine(file);
  // The order matters: a wrong file leaves marker and list alone, and the marker stands before the
  // list changes. The appended text starts with a line break, which keeps it apart from a last
  // line that was cut short.
  if (!isRight || !MarkUnfinished() || !files.Append(kInstalledList, line)) return false;
  files.ClearWayTo(file.Name);
  return files.Rename(unpacked, file.Name);
}

bool UpdateLocalMd5File(const UpdatePlan& plan) {
  if (!MarkUnfinished()) return false;
  DigestMap entries;
  // Install only appends, so a path may have several lines by now; the map brings them down to
  // one.
  MergeMd5Info(entries, ReadInstalledList(), false, DigestOfFile);
  for (const std::string& path : plan.remove) {
    // A file that could not be removed keeps its line, so the list still names what is there.
    if (host().files.Remove(path)) entries.erase(path);
  }
  std::string list;
  for (const auto& [path, entry] : entries) list += FormatDigestLine(entry) + "\n";
  host().files.RemoveTree(kArrivals);
  return host().files.HidePackaged(plan.hide) && host().files.Write(kInstalledList, list);
}

}  // namespace overlay
