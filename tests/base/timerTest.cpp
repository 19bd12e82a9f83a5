#include <gmock/gmock.h>

#include "base/callout.h"
#include "base/envConst.h"
#include "base/eventMgr.h"
#include "base/global.h"
#include "base/messages.h"
#include "support/testClient.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class Timers : public testing::Test {
 protected:
  Timers() {
    client.Add<Classes>();
    client.Add<clsForCaller>();
    client.Add<EnvSettings>();
    client.Add<Global>();
    client.Add<clsCallout>();
    client.Add<clsEventMgr>();
  }

  TestFolder folder;
  Client client{QuietOptions(folder)};
  Client::Scope scope{client};
};

TEST_F(Timers, OneShotRunsInTheNextPassAndLeavesTheRegistry) {
  int runs = 0;
  const int index = callout().Call(0, false, [&] {
    ++runs;
    EXPECT_EQ(callout().AllTimer().size(), 1u);
  });
  EXPECT_EQ(runs, 0);
  client.Advance(99);
  EXPECT_EQ(runs, 1);
  EXPECT_TRUE(callout().AllTimer().empty());
  callout().Remove(index);  // harmless
}

TEST_F(Timers, LoopEndsFromWithinAndAFailingOneShotIsForgotten) {
  int runs = 0;
  int index = 0;
  index = callout().Call(0.1, true, [&] {
    if (++runs == 2) callout().Remove(index);
  });
  callout().Call(0, false, [] { Fail("broken"); });
  client.Advance(1000);
  EXPECT_EQ(runs, 2);
  EXPECT_TRUE(callout().AllTimer().empty());
  EXPECT_EQ(client.host.app.ErrorCount(), 1);
}

TEST_F(Timers, ProfilingTellsWhoMadeATimerAndItsLongestRun) {
  const auto spin = [](double ms) {
    for (const double end = Time::ProfileMs() + ms; Time::ProfileMs() < end;) {
    }
  };
  const int plain = callout().Call(0, true, [] {});
  global().IsOpenTimer = true;
  int runs = 0;
  const int index = callout().Call(0, true, [&] { spin(runs++ == 1 ? 12 : 3); });
  client.Advance(99);
  EXPECT_GE(callout().AllTimer().at(index).longest, 12);
  EXPECT_THAT(callout().AllTimer().at(index).trace, HasSubstr("testing::Test::Run"));
  EXPECT_EQ(callout().AllTimer().at(plain).trace, "");
}

TEST_F(Timers, BusTakesAnyNameAndOneSubscriptionAKey) {
  std::vector<std::string> log;
  const auto note = [&](const Raised& e) { log.push_back(e.name.Str() + e[0].ToText()); };
  EventMgr().DispatchEvent("STAGE_PASS_FIRST", {1});
  EventMgr().AddEvent("clsMainScene", {"ITEM_NEW", "STAGE_PASS_FIRST"}, note, true);
  EXPECT_THROW(EventMgr().AddEvent("clsMainScene", {"MAIN_ROTATE"}, note), AssertError);
  EventMgr().DispatchEvent("ITEM_NEW", {7});
  EventMgr().RemoveEvent("clsMainScene");
  EventMgr().AddEvent("clsMainScene", {"MAIN_ROTATE"}, note);
  EventMgr().DispatchEvent("ITEM_NEW", {8});
  EXPECT_THAT(log, ElementsAre("ITEM_NEWnil", "STAGE_PASS_FIRSTnil", "ITEM_NEW7"));
}

}  // namespace
