/*
 * Checks the requests the game makes of the phone and the answers that come back. Ask checks a
 * request and keeps it in `requests`; Answer queues an answer, which reaches the callback set with
 * On when the host advances a frame. The platform is fixed when the host is built, hence two
 * fixtures: the desktop stands in for some of the phone's services, while Android leaves them to
 * the phone. The log is caught in a list so that tests can tell what is written there and what is
 * not.
 */
#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "host/host.h"

namespace {

using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

class PhoneTest : public testing::Test {
 protected:
  explicit PhoneTest(Platform platform)
      : host({.package = {}, .writable = {}, .platform = platform, .quiet = true}) {
    host.app.hooks.Log = [this](std::string_view line) { log.emplace_back(line); };
  }

  // Declared before the host so that it outlives it: the host's log hook writes here, even while
  // the host is being taken down.
  std::vector<std::string> log;
  Host host;
  Phone& phone = host.phone;
};

struct OnDesktop : PhoneTest {
  OnDesktop() : PhoneTest(Platform::Desktop) {}
};
struct OnAndroid : PhoneTest {
  OnAndroid() : PhoneTest(Platform::Android) {}
};

TEST_F(OnAndroid, RequestsAreKeptWithTheirValues) {
  phone.Ask("gameLogin");
  phone.Ask("createNotification", {7, 900, "title", "content", true});
  ASSERT_EQ(phone.requests.size(), 2u);
  EXPECT_EQ(phone.requests[0].name, "gameLogin"_n);
  EXPECT_THAT(phone.requests[1].values, ElementsAre(7, 900, "title", "content", true));

  // Names are matched with their case and the values are checked too. A refused request throws
  // before anything is kept, so the count stays at 2.
  EXPECT_THROW(phone.Ask("gamelogin"), AssertError);
  EXPECT_THROW(phone.Ask("pay", {"role"}), AssertError);
  EXPECT_EQ(phone.requests.size(), 2u);
}

TEST_F(OnAndroid, AnswersComeInTheFrameAndLeaveNoTraceInTheLog) {
  std::vector<std::string> tokens;
  phone.On("OnLogin", [&](const Args& args) {
    tokens.emplace_back(args[1].Text());
    // The callback replaces itself while it runs, answers again and then fails. The new answer
    // must wait for the next frame, and the failure must undo neither the replacement nor that
    // answer.
    phone.On("OnLogin", [&](const Args&) { tokens.push_back("second callback"); });
    phone.Answer("OnLogin");
    Fail("broken");
  });
  phone.Answer("OnLogin", {1, "secret", "user"});
  // An answer for which no callback is set is dropped quietly.
  phone.Answer("OnBackPress");
  EXPECT_THAT(tokens, IsEmpty());
  host.Advance(33);
  EXPECT_THAT(tokens, ElementsAre("secret"));
  host.Advance(33);
  EXPECT_THAT(tokens, ElementsAre("secret", "second callback"));
  EXPECT_THAT(log, Each(Not(HasSubstr("secret"))));
}

TEST_F(OnDesktop, OnlyWebAddressesAreLinks) {
  // Refused without an error: no address at all, a scheme with nothing behind it, other schemes
  // and a leading blank.
  for (const char* link :
       {"", "https://", "file:///etc/passwd", "javascript:run()", " http://a.b"}) {
    phone.Ask("openLink", {link});
  }
  phone.Ask("openLink", {Value()});
  EXPECT_THAT(phone.requests, IsEmpty());

  phone.Ask("openLink", {"http://a.b/?c=$(d)"});
  // The scheme is compared without regard to case, and the address is logged as it was given.
  phone.Ask("openLink", {"HTTPS://a.b"});
  EXPECT_EQ(phone.requests.size(), 2u);
  EXPECT_EQ(log.back(), "open link: HTTPS://a.b");
}

TEST_F(OnDesktop, StandsInForVideosAndTheClosingDialog) {
  std::string event;
  phone.On("NativeVideoCallback", [&](const Args& args) { event = args[0].Text(); });
  phone.Ask("playVideo", {"cg01.mp4"});
  EXPECT_EQ(event, "");
  // The made-up answer takes the same way as a real one, so it arrives with the next frame and not
  // inside Ask.
  host.Advance(33);
  EXPECT_EQ(event, "completed");

  phone.Ask("closeApp", {"no connection"});
  // There is no dialog on the desktop: the message goes to the log and the app is set to quit at
  // once, without a frame.
  EXPECT_EQ(log.back(), "no connection");
  EXPECT_EQ(host.app.GetEnding(), App::Ending::Quit);
}

TEST_F(OnAndroid, VideosAndTheClosingDialogAreThePhonesOwn) {
  phone.On("NativeVideoCallback", [](const Args&) { FAIL() << "nobody has answered"; });
  phone.Ask("playVideo", {"cg01.mp4"});
  phone.Ask("closeApp", {"no connection"});
  host.Advance(33);
  EXPECT_EQ(host.app.GetEnding(), App::Ending::None);
}

}  // namespace
