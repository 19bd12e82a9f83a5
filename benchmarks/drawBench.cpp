#include "app/desktop/snapshot.h"
#include "figures.h"
#include "running.h"

double MeasureDrawing() {
  constexpr int kCity = 0, kYards = 101, kGiant = 107;
  double slowest = 0;
  for (const int place : {kCity, kYards, kGiant}) {
    Running running;
    running.LogIn();
    if (place != kCity) running.EnterStage(place);
    running.client.Advance(3000);
    desktop::Snapshot picture(host().app.DeviceSize());
    slowest = std::max(slowest, 1e3 * MedianSeconds(100, [&] { picture.Take(host()); }));
  }
  return slowest;
}
