/*
 * Counts the messages of a stage in both directions while a window is open, then sends the figures
 * to the server as text. StartPtoRecord opens the window, UpdateFrameCount closes the tally of
 * each frame, and the two receive calls bracket a handler to time it. EndPtoRecord reports and
 * closes. Without a window these later calls do nothing.
 */
#include "link/ptoRecord.h"

#include <algorithm>

#include "base/client.h"
#include "base/const.h"
#include "base/messages.h"
#include "core/text.h"

namespace {

double Percent(int part, int whole) { return whole ? 100.0 * part / whole : 0; }

std::string Header(std::size_t before, const char* title, std::size_t after) {
  return std::string(before, '-') + title + std::string(after, '-');
}

void Report(const std::string& text) { for_caller().Send("s_lua_error"_n, {text}); }

}  // namespace

PtoRecord::Message& PtoRecord::Traffic::Count(Name message) {
  ++total;
  ++inFrame;
  Message& counted = messages[message];
  ++counted.count;
  return counted;
}

void PtoRecord::Traffic::EndFrame() {
  most = std::max(most, inFrame);
  // A negative least means that no frame has ended yet, so the first one sets it.
  least = least < 0 ? inFrame : std::min(least, inFrame);
  // Slots are ten messages wide and the last takes all the rest: 7 goes to slot 0, 37 to slot 3,
  // 250 to slot 10.
  ++frames[std::min(inFrame / 10, 10)];
  inFrame = 0;
}

std::string PtoRecord::Traffic::Summary(const std::string& header, const char* word,
                                        int frameCount) const {
  std::string lines = text::Format(
      "\n%s\n%sPtoTotalNum: %d, Min%sPtoEveryFrame: %d, Max%sPtoEveryFrame: %d\n"
      "%sPtoEveryFramePercent:\n",
      {header, word, total, word, std::max(least, 0), word, most, word});
  for (int i = 0; i <= 10; ++i) {
    const std::string range = i == 0    ? "< 10"
                              : i == 10 ? "> 100"
                                        : text::Format("%d0 ~ %d9", {i, i});
    lines += text::Format("%7s: %6.2f%%\n", {range, Percent(frames[i], frameCount)});
  }
  return lines;
}

void PtoRecord::StartPtoRecord(int StageId) {
  // A second start while a window is open is ignored; the first stage and its start time stay.
  if (!m_Window) m_Window = Window{StageId, host().time.NowMs()};
}

void PtoRecord::UpdateFrameCount() {
  if (!m_Window) return;
  ++m_Window->frames;
  m_Window->sent.EndFrame();
  m_Window->received.EndFrame();
}

void PtoRecord::StartReceiveTime() {
  if (m_Window) m_Window->handlerBegan = Time::ProfileMs();
}

void PtoRecord::EndReceiveTime(Name message) {
  // Such a handler has no start time, so its message is left out of the counts too.
  if (!m_Window || !m_Window->handlerBegan) return;  // the handler that has opened the window
  Message& counted = m_Window->received.Count(message);
  counted.MaxUse = std::max(counted.MaxUse, Time::ProfileMs() - *m_Window->handlerBegan);
}

void PtoRecord::EndPtoRecord() {
  if (!m_Window) return;
  const Window& window = *m_Window;  // still open: the reports count among what is sent
  const std::int64_t time = host().time.NowMs() - window.began;
  // DeltaTime is how far the real time exceeds the frames' nominal time. Were FPS_UTIME 20, 100
  // frames in 2300 ms would give 300.
  Report(
      text::Format("\nStageId: %d, TotalTime: %d, UpdateTotalFrame: %d, DeltaTime: %d\n",
                   {window.StageId, time, window.frames, time - window.frames * Const::FPS_UTIME}));

  Report(window.received.Summary(Header(49, "Receive Pto Info", 49), "Receive", window.frames));
  std::string lines = "\n";
  int count = 0;
  for (const auto& [name, message] : window.received.messages) {
    lines += text::Format(
        "[%25s] ReceiveCount: %5d, ReceivePercent: %6.2f%%, MaxUse: %5d\n",
        {name, message.count, Percent(message.count, window.received.total), message.MaxUse});
    // Rows go out in tens and the exchange starts the next batch: 23 messages make reports of 10,
    // 10 and 3 rows.
    if (++count % 10 == 0) Report(std::exchange(lines, "\n"));
  }
  Report(lines);

  lines = window.sent.Summary(Header(50, "Send Pto Info", 51), "Send", window.frames);
  // Nothing is reported inside this loop, since a report is itself a sent message and would change
  // the counts being walked.
  for (const auto& [name, message] : window.sent.messages) {
    lines += text::Format("[%25s] SendCount: %5d, SendPercent: %6.2f%%\n",
                          {name, message.count, Percent(message.count, window.sent.total)});
  }
  // The text is complete by now, as `window` refers into what is reset here. Closing first keeps
  // the last report out of the record.
  m_Window.reset();
  Report(lines);
}
