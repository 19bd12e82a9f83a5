/*
 * Checks how an error raised inside a step becomes a report to the game server. Connect registers
 * the report message and opens a link over a wire pair; Raise then lets a function fail under the
 * host. The received texts land in met, where tests check their form, repetition and length.
 */
#include "base/extension/traceback.h"

#include <stdexcept>

#include "core/text.h"
#include "serviceTest.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::SizeIs;
using testing::StartsWith;

namespace {

class TracebackTest : public ServiceTest {
 protected:
  TracebackTest() : ServiceTest(Platform::Desktop) {
    EnvConst().Apply("GMS_INNER_TEST = false");
    client.Add<clsTraceback>();
  }

  // Everything that reaches the game server from now on.
  void Connect() {
    Link& link = client.host.link;
    link.RegisterMessage("s_lua_error", Table::List({Table::List({"Text", "string"})}),
                         [this](const Args& args) { met.emplace_back(args[0].Text()); });
    Open();
  }
  void Open() {
    Link& link = client.host.link;
    link.SetDial([this](const std::string&, int) {
      auto [near, far] = MakeWirePair();
      // Keeping the far end in the fixture holds it alive after the dial function returns.
      server = far;
      return near;
    });
    link.Connect("game", 7);
    link.Pump();
  }

  void Raise(std::function<void()> fail) {
    // The function runs from a timer inside Step, so its exception is met by the host and does not
    // reach the test.
    client.host.time.Call(0, false, std::move(fail));
    client.Step(33);
  }

  std::shared_ptr<Wire> server;
};

// Must stay directly above FailHere, with nothing in between, since the expected line number is
// counted from here.
constexpr int kFailLine = __LINE__ + 1;
void FailHere(const std::string& text) { Fail(text); }

TEST_F(TracebackTest, ReportTellsMessagePlaceAndCalls) {
  Connect();
  // The percent sign shows that the message is not used as a format.
  Raise([] { FailHere("100%s broken"); });
  ASSERT_THAT(met, SizeIs(1));
  const std::vector<std::string> lines = text::splitbystr(met[0], "\n");
  ASSERT_GE(lines.size(), 5u);
  const std::string place = "tests/base/extension/tracebackTest.cpp:" + std::to_string(kFailLine);
  EXPECT_EQ(lines[0], "--:traceback:");
  EXPECT_EQ(lines[1], place + ": 100%s broken");
  EXPECT_THAT(lines[2], StartsWith("\t< 1> " + place + " in void "));
  EXPECT_THAT(lines[2], HasSubstr("FailHere"));
  EXPECT_THAT(lines[3], StartsWith("\t< 2> [C] :"));
  EXPECT_THAT(met[0], HasSubstr("[C] : in Host::Step(int)"));

  Raise([] { text::split("a", ""); });
  EXPECT_THAT(met.back(), Not(HasSubstr("[C] : in text::split")));  // it has its line already

  global().LoginAccount = "anna";
  Raise([] { throw std::runtime_error("no place"); });
  // A plain standard exception carries no place, so the report is only the account and the
  // message.
  EXPECT_EQ(met.back(), "anna:traceback:\nno place");
}

TEST_F(TracebackTest, EachErrorIsReportedOnceUntilTheHandOver) {
  Connect();
  const auto first = [] { Fail("broken"); };
  const auto second = [] { Fail("broken"); };
  for (int i = 0; i < 2; ++i) {
    Raise(first);
    Raise(second);
  }
  // Both messages read the same, but they come from different lines and count as two errors. Their
  // repetitions are not sent.
  EXPECT_THAT(met, SizeIs(2));
  client.ForEachModule([](Module& module) { module.ClearData(); });
  Raise(first);
  // ClearData alone does not forget what was reported; OnReload does, and the same error is sent
  // again.
  EXPECT_THAT(met, SizeIs(2));
  client.ForEachModule([](Module& module) { module.OnReload(); });
  Raise(first);
  EXPECT_THAT(met, SizeIs(3));
  // Repeated errors are still counted: four, then one after each hand-over call.
  EXPECT_EQ(client.host.app.ErrorCount(), 6);
}

TEST_F(TracebackTest, OnlyTheBeginningOfALongTextIsSent) {
  Connect();
  const std::string text = std::string(4000, 'a') + std::string(1000, 'b');
  SendTrackback(text, true);
  // The log keeps all 5000 characters, while the server gets the first 4000.
  EXPECT_THAT(log, ElementsAre(text));
  EXPECT_THAT(met, ElementsAre(std::string(4000, 'a')));
}

TEST_F(TracebackTest, AReportThatFailsHarmsNobody) {
  Open();  // to a server that is not known to take reports
  bool wentOn = false;
  Raise([] { Fail("broken"); });
  Raise([&] { wentOn = true; });
  EXPECT_TRUE(wentOn);
  // The failed sending is itself logged, and the step after it runs as usual.
  EXPECT_THAT(log.back(), HasSubstr("s_lua_error"));
}

}  // namespace
