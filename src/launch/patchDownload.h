#pragma once

#include <map>
#include <string>

#include "core/closure.h"
#include "core/handle.h"
#include "launch/digestList.h"

// Fetches changed files, each in an archive of its own, and installs them: several chains run side
// by side, and each takes one file after the other. Whatever stands at the path of a file is whole
// and recorded, wherever the client ends.
class PatchDownload : public Tracked {
 public:
  static constexpr int DOWNLOAD_NUM = 5;  // chains
  static constexpr int MAX_RETRY = 50;    // damaged arrivals of one file

  struct Events {
    Closure<void()> OnAllDone;
    Closure<void(double now)> OnProgress;  // bytes; never fewer than before
    Closure<void(int Count)> OnMismatch;   // the next attempt's number
    Closure<void()> OnGiveUp;              // a file was damaged too often
    Closure<void(double needed)> OnFull;   // no room for a file; the rest takes so many bytes
  };

  // `folder` is where the archives lie on the asset server, with a last "/".
  PatchDownload(const DigestMap& files, std::string folder, Events events);

  void Start();

 private:
  struct File {
    DigestEntry entry;
    int Count = 1;             // attempts
    bool Downloading = false;  // by one of the chains
    bool Retry = false;        // its bytes have been shown already
  };

  void RunDownload();  // the next step of one chain
  void OnArrived(File& file);
  void Release(File& file);
  bool StopsForRoom();
  void GoOnLater();

  std::map<std::string, File> m_Map;
  std::string m_Folder;
  Events m_Events;
  double m_FinishedSize = 0;
  double m_CurDownloadSize = 0;  // as shown
  bool m_IsStopped = false;      // for want of room
};
