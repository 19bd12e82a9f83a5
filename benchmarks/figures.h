#pragma once

#include <algorithm>
#include <chrono>
#include <string>
#include <vector>

// What the speed budget measures. Each function runs its work several times and gives the median.

double MeasureGetter();        // ns
double MeasureSetter();        // ns, with one subscriber
double MeasureTableReading();  // MB/s
double MeasureTimerPass();     // us, empty, with 10,000 live timers

// In ns, with entries that only read a field.
double MeasureRuleCondition();  // three calls
double MeasureRuleHook();       // with a variable and branches

// All without drawing.
double MeasureLayout();      // ms to build and end the largest layout
double MeasureSceneFrame();  // ms a frame, with 60 idle models and 300 widgets
double MeasureCityFrame();   // ms a frame, with 100 people
// The slowest windows over the city.
struct Openings {
  struct Slowest {
    double ms = 0;
    std::string window;
  };
  Slowest opening;  // with the first frame
  Slowest picture;  // the first one, beyond the next, without a graphics card
};
Openings MeasureWindows();

// Of what a server says in a login, through the link but without socket and handlers.
struct Coding {
  struct Rate {
    double messages;   // a second
    double megabytes;  // a second
  };
  Rate encode, decode;
};
Coding MeasureCoding();

// A picture in software, without a graphics card.
double MeasureDrawing();  // ms, of the slowest of the city, yards and a boss
int CountLateFrames();    // for 60 a second, in the first hour of a new account

// Whole frames of the client in a local stage. Two camps of monsters fight with AI, buffs and bars,
// and keep the missiles in flight. The hero is among them on auto-battle.
struct Battle {
  double medianMs, p99Ms;  // a frame, without drawing; the median of the calmest stretch
  double allocations;      // a frame, mean
  double drawMs;           // its picture, in software
  int frames, hits, casts, buffs;
};
Battle MeasureBattle(int fighters, int missiles);
double MeasureStageLoad();  // ms of work from the request to the first frame of the first stage

struct ColdStart {
  double ms;
  double megabytes;
};
ColdStart MeasureColdStart();  // of the client program, up to its first view

template <class Work>
double Seconds(Work work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

inline double Median(std::vector<double> values) {
  const auto middle = values.begin() + static_cast<std::ptrdiff_t>(values.size() / 2);
  std::ranges::nth_element(values, middle);
  return *middle;
}

template <class Work>
double MedianSeconds(int runs, Work work) {
  std::vector<double> seconds;
  for (int i = 0; i < runs; ++i) seconds.push_back(Seconds([&] { work(); }));
  return Median(std::move(seconds));
}
