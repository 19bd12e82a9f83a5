/*
 * Checks timers, the wall clock, local time and random numbers of Time, mostly without a whole
 * host. A frame has two steps that belong in this order: MoveOn advances the clock and RunDue
 * calls the timers that have come due. Time reports errors of callbacks to the App, which is
 * therefore built first. Tests record what fired in `met` or in local lists and compare it after
 * the frames.
 */
#include "host/time.h"

#include <gmock/gmock.h>

#include <climits>
#include <cstdlib>
#include <stdexcept>

#include "host/app.h"

using testing::ElementsAre;

namespace {

class TimeTest : public testing::Test {
 protected:
  TimeTest() { app.SetQuiet(true); }

  void Frame(int ms = 33) {
    time.MoveOn(ms);
    time.RunDue();
  }
  std::function<void()> Note(std::string text) {
    return [this, text] { met.push_back(text); };
  }

  App app{{1280, 720}, Platform::Desktop};
  Time time{app};
  std::vector<std::string> met;
};

TEST_F(TimeTest, TimersFireInTheFrameOfTheirTimeOrJustBefore) {
  const struct {
    double seconds;
    bool loop;
    // A timer may fire up to 10 ms early: 0.57 s is met at frame 17, 561 ms, while 44 ms are 11
    // too many for frame 1. A loop of 8/30 s is due at 266.7 and 533.3 ms and fires at 264 and
    // 528.
    std::vector<int> frames;  // of the first 17, 33 ms each
  } cases[] = {
      {0, false, {1}},
      {0.04, false, {1}},  // 7 ms early is near enough
      {0.044, false, {2}},
      {8 / 30.0, true, {8, 16}},
      {0.57, false, {17}},
      {-1, false, {1}},
      {5 / 30.0, true, {5, 10, 15}},
  };
  for (const auto& row : cases) {
    Time clock(app);
    int frame = 0;
    std::vector<int> fired;
    clock.Call(row.seconds, row.loop, [&] { fired.push_back(frame); });
    for (frame = 1; frame <= 17; ++frame) {
      clock.MoveOn(33);
      clock.RunDue();
    }
    EXPECT_EQ(fired, row.frames) << row.seconds;
  }
}

TEST_F(TimeTest, LoopsFireOnceAPassAndSkipWhatIsPast) {
  int every = 0;
  int slow = 0;
  time.Call(1 / 30.0, true, [&] { ++every; });
  time.Call(0.1, true, [&] { ++slow; });
  for (int i = 0; i < 300; ++i) Frame();
  // 300 frames come to 9900 ms, 100 ms short of 300 thirtieths of a second, yet the loop must not
  // leave out a frame.
  EXPECT_EQ(every, 300);
  EXPECT_EQ(slow, 99);  // 9900 ms without drift

  // Fifty periods of the slow loop pass in one frame, but it fires once and counts anew from
  // there: after 80 ms it is still 20 early, after 90 ms 10 early, which is near enough.
  Frame(5000);
  EXPECT_EQ(every, 301);
  EXPECT_EQ(slow, 100);
  Frame(80);  // counted from the late frame now
  EXPECT_EQ(slow, 100);
  Frame(10);
  EXPECT_EQ(slow, 101);
}

TEST_F(TimeTest, OrderIsDueTimeThenAge) {
  // All three are due within one frame. Due time puts "c" last although it is the oldest; "a" and
  // "b" share theirs, so age decides.
  time.Call(0.03, false, Note("c"));
  time.Call(0.02, true, Note("a"));
  time.Call(0.02, false, Note("b"));
  Frame();
  EXPECT_THAT(met, ElementsAre("a", "b", "c"));
}

TEST_F(TimeTest, CallbacksChangeTimersWithinAPass) {
  int second = 0;
  int self = 0;
  time.Call(0, false, [&] {
    time.Remove(second);  // due in this pass
    // A timer made during a pass waits for the next one even with no delay; otherwise a callback
    // that sets itself again could keep the pass from ending.
    time.Call(0, false, Note("next pass"));
  });
  second = time.Call(0, false, Note("removed"));
  // The loop removes itself and then still uses its captured text, so the callback must live until
  // its call returns. `self` is captured by reference because the id is known only after Call.
  self = time.Call(0, true, [&, text = std::string("a text too long to be stored in place")] {
    time.Remove(self);
    met.push_back(text);
  });
  Frame();
  EXPECT_THAT(met, ElementsAre("a text too long to be stored in place"));
  Frame();
  EXPECT_EQ(met.back(), "next pass");
  EXPECT_EQ(time.TimerCount(), 0u);
  // Ids of timers that are gone, or that were never given out, are ignored.
  time.Remove(second);
  time.Remove(-1);
}

TEST_F(TimeTest, AnErrorEndsOnlyItsOwnCall) {
  const auto fail = [] { throw std::runtime_error("x"); };
  time.Call(0, false, fail);
  time.Call(0, true, fail);
  time.Call(0, true, Note("on"));
  Frame();
  Frame();
  // The single timer fails once and the loop in both frames, which makes 3: an error does not end
  // a loop, nor does it hold up the timers behind it.
  EXPECT_EQ(app.ErrorCount(), 3);
  EXPECT_THAT(met, ElementsAre("on", "on"));
}

TEST_F(TimeTest, ManyRemovalsLeaveTheOthersInOrder) {
  std::vector<int> ids;
  std::vector<int> fired;
  for (int i = 0; i < 1000; ++i) {
    // Later timers are due earlier: i = 750 after 2.5 s, i = 0 after 10 s. The four that survive
    // therefore fire from the highest index down.
    ids.push_back(time.Call((1000 - i) / 100.0, false, [&fired, i] { fired.push_back(i); }));
  }
  for (int i = 0; i < 1000; ++i) {
    if (i % 250 != 0) time.Remove(ids[static_cast<std::size_t>(i)]);
  }
  Frame(20000);
  EXPECT_THAT(fired, ElementsAre(750, 500, 250, 0));
}

TEST_F(TimeTest, TheWallClockFollowsTheFramesOnceSet) {
  EXPECT_NEAR(static_cast<double>(time.Wall()), static_cast<double>(std::time(nullptr)), 2);
  time.SetWall(1'700'000'000);
  // 2.5 s pass, and the wall clock counts whole seconds, so it shows 2 more.
  Frame(2500);
  EXPECT_EQ(time.Wall(), 1'700'000'002);
}

TEST_F(TimeTest, LocalTimeKnowsZoneAndDaylightSaving) {
  const auto check = [&](std::int64_t seconds, int month, int day, int hour) {
    std::tm local = time.Local(seconds);
    EXPECT_THAT((std::vector{local.tm_mon + 1, local.tm_mday, local.tm_hour}),
                ElementsAre(month, day, hour));
    // The July time is given back with the flag at 0, so FromLocal has to find out for itself that
    // daylight saving applies, or it would be an hour off.
    local.tm_isdst = 0;  // as callers leave it who fill in the fields themselves
    EXPECT_EQ(time.FromLocal(local), seconds);
  };
  const char* const old = std::getenv("TZ");
  // Copied before setenv, which may make the pointer from getenv invalid. The zone belongs to the
  // whole process and must be put back for the tests that follow.
  const std::string kept = old ? old : "";
  setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
  tzset();
  check(1'705'320'000, 1, 15, 13);  // 12:00 in Greenwich
  check(1'721'044'800, 7, 15, 14);
  old ? setenv("TZ", kept.c_str(), 1) : unsetenv("TZ");
  tzset();

  // A zone set in minutes takes the place of the device's: 16:00 in Greenwich plus 8 hours is
  // midnight of the next day.
  time.SetZone(8 * 60);
  check(1'705'334'400, 1, 16, 0);
}

TEST_F(TimeTest, RandomNumbersRepeatAndFillTheirRange) {
  time.Seed(7);
  std::vector<int> first;
  for (int i = 0; i < 5; ++i) first.push_back(time.Random(1, 100));
  EXPECT_THAT(first, ElementsAre(88, 5, 47, 4, 75));  // the same on every device

  std::vector<int> counts(6);
  double sum = 0;
  for (int i = 0; i < 6000; ++i) {
    // Both ends belong to the range, so -2 to 3 gives six indices from 0 to 5; at() throws on a
    // number outside. About 1000 hits are expected for each.
    ++counts.at(static_cast<std::size_t>(time.Random(-2, 3) + 2));
    const double real = time.Random();
    ASSERT_TRUE(real >= 0 && real < 1);
    sum += real;
  }
  EXPECT_THAT(counts, testing::Each(testing::AllOf(testing::Gt(850), testing::Lt(1150))));
  EXPECT_NEAR(sum / 6000, 0.5, 0.02);
  EXPECT_EQ(time.Random(5, 5), 5);
  // The size of this range does not fit in an int; the call must still get through. A range with
  // its ends swapped throws instead.
  time.Random(INT_MIN, INT_MAX);
  EXPECT_THROW(time.Random(2, 1), std::exception);
}

}  // namespace
