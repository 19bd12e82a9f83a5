#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>

#include "core/nameMap.h"

// Counts the messages of each frame of a stage and times their handlers. It does nothing between
// two stages.
class PtoRecord {
 public:
  void StartPtoRecord(int StageId);
  void UpdateFrameCount();  // a frame is over
  void EndPtoRecord();      // sends the summary to the server

  void RecordSendPtoCount(Name message) {
    if (m_Window) m_Window->sent.Count(message);
  }
  // Around a handler.
  void StartReceiveTime();
  void EndReceiveTime(Name message);

 private:
  struct Message {
    int count = 0;
    double MaxUse = 0;  // ms in its handler
  };
  // One direction.
  struct Traffic {
    NameMap<Message> messages;
    int total = 0;
    int inFrame = 0;
    int least = -1, most = 0;         // in one frame
    std::array<int, 11> frames = {};  // by their count: below 10, below 20 ... 100 and more

    Message& Count(Name message);
    void EndFrame();
    std::string Summary(const std::string& header, const char* word, int frameCount) const;
  };
  struct Window {
    int StageId;
    std::int64_t began;
    int frames = 0;
    Traffic sent = {}, received = {};
    std::optional<double> handlerBegan = {};
  };

  std::optional<Window> m_Window;
};
