#include <cstdio>
#include <ctime>

#include "app/desktop/heap.h"
#include "app/desktop/snapshot.h"
#include "app/game.h"
#include "app/replay.h"
#include "app/stateLine.h"
#include "figures.h"
#include "running.h"

double MeasureDrawing() {
  constexpr int kCity = 0, kYards = 101, kRain = 105, kGiant = 107;
  double slowest = 0;
  for (const int place : {kCity, kYards, kRain, kGiant}) {
    Running running;
    running.LogIn();
    if (place != kCity) running.EnterStage(place);
    running.client.Advance(3000);
    desktop::Snapshot picture(host().app.DeviceSize());
    slowest = std::max(slowest, 1e3 * MedianSeconds(100, [&] { picture.Take(host()); }));
  }
  return slowest;
}

int CountLateFrames() {
  constexpr double kFrame = 1.0 / 60, kLastPiece = 0.007;  // see Runner::ReadAhead
  Running running;
  running.client.host.time.FixSeed(1);
  Replay replay = Replay::Read(PACKAGE "/../tests/replays/firstHour.txt");
  desktop::Snapshot picture(host().app.DeviceSize());
  int late = 0;
  desktop::TouchAhead([] { return false; });  // before the first picture there is time, too
  while (!replay.Done()) {
    const std::clock_t began = std::clock();  // the time of this program alone
    replay.Play(host(), StateLine);
    running.client.Step(Host::kFrameMs);
    picture.Take(host());
    const auto seconds = [began] {
      return static_cast<double>(std::clock() - began) / CLOCKS_PER_SEC;
    };
    const auto isOver = [&] { return seconds() > kFrame - kLastPiece; };
    if (desktop::TouchAhead(isOver) && game().ReadAhead(isOver)) picture.ReadAhead(host(), isOver);
    if (seconds() <= kFrame) continue;
    ++late;
    std::printf("%.1f ms: %s\n", seconds() * 1e3, StateLine().c_str());
  }
  Assert(replay.Missed().empty(), replay.Missed() + " has not come");
  return late;
}
