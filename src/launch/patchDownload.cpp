#include "launch/patchDownload.h"

#include <algorithm>
#include <cstdint>
#include <utility>

#include "base/client.h"
#include "base/extension/webApi.h"
#include "launch/addresses.h"
#include "launch/httpDown.h"
#include "launch/overlay.h"

namespace {

// What a list says of a file is what there is to load, but for the frame of its archive.
std::int64_t MostBytes(const DigestEntry& file) {
  constexpr std::int64_t kFrame = 64 << 10;
  return kFrame + (file.Size > 0 ? static_cast<std::int64_t>(file.Size) : Http::kMostBytes);
}

}  // namespace

PatchDownload::PatchDownload(const DigestMap& files, std::string folder, Events events)
    : m_Folder(std::move(folder)), m_Events(std::move(events)) {
  for (const auto& [path, entry] : files) m_Map[path].entry = entry;
}

void PatchDownload::Start() {
  if (m_Map.empty()) return m_Events.OnAllDone();
  for (int i = 0; i < DOWNLOAD_NUM; ++i) RunDownload();
}

void PatchDownload::RunDownload() {
  if (m_IsStopped) return;
  const auto free =
      std::ranges::find_if(m_Map, [](const auto& item) { return !item.second.Downloading; });
  if (free == m_Map.end()) return;

  File& file = free->second;  // stays: only this chain takes it out
  file.Downloading = true;
  const std::string url = AssetUrl(m_Folder + vorn_extools::UrlEncode(file.entry.Name + ".zip"));
  const double timeout = DOWN_TIMEOUT + 3 + file.entry.Size / 1024 / 64;
  const auto onOk = [this, &file](int) { OnArrived(file); };
  const auto onErr = [this, &file](const std::string& problem) {
    host().app.Log("download error:" + problem);
    if (problem == Http::kTooLong) return OnArrived(file);  // another file than the one listed
    Release(file);
    if (!StopsForRoom()) GoOnLater();
  };
  const auto onProgress = [this, &file](std::int64_t now, std::int64_t) {
    if (!file.Retry) {
      m_CurDownloadSize = std::max(m_CurDownloadSize, m_FinishedSize + static_cast<double>(now));
    }
    m_Events.OnProgress(m_CurDownloadSize);
  };
  HttpDown(url, overlay::ArchivePath(file.entry.Name), IfAlive(this, onOk), IfAlive(this, onErr),
           IfAlive(this, onProgress), timeout, MostBytes(file.entry));
}

// Only a reply of status 200 has left an archive; without one nothing is installed.
void PatchDownload::OnArrived(File& file) {
  if (overlay::Install(file.entry)) {
    m_FinishedSize += file.entry.Size;
    m_Map.erase(m_Map.find(file.entry.Name));
    return m_Map.empty() ? m_Events.OnAllDone() : RunDownload();
  }
  Release(file);
  if (StopsForRoom()) return;
  m_Events.OnMismatch(++file.Count);
  if (file.Count > MAX_RETRY) return m_Events.OnGiveUp();
  GoOnLater();
}

void PatchDownload::Release(File& file) {
  file.Downloading = false;
  file.Retry = true;
}

// The file is not at fault, and no attempt will mend it.
bool PatchDownload::StopsForRoom() {
  if (m_IsStopped || !host().files.TakeFull()) return m_IsStopped;
  m_IsStopped = true;
  double needed = 0, largest = 0;  // one at a time lies there twice, packed and unpacked
  for (const auto& [path, file] : m_Map) {
    needed += file.entry.Size;
    largest = std::max(largest, file.entry.Size);
  }
  m_Events.OnFull(needed + largest);
  return true;
}

void PatchDownload::GoOnLater() {
  constexpr double kPause = 1;  // seconds, to spare the server
  host().time.Call(kPause, false, IfAlive(this, [this] { RunDownload(); }));
}
