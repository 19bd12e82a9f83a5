#include "app/desktop/desk.h"
#include "app/desktop/notices.h"

#include <gmock/gmock.h>

#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <SDL.h>
#include <SDL_image.h>

#include "host/host.h"
#include "support/testFolder.h"

using testing::ElementsAre;

namespace {

TEST(DeskTest, DoesWhatADesktopCan) {
  setenv("SDL_VIDEODRIVER", "dummy", 1);
  SDL_Init(SDL_INIT_VIDEO);
  TestFolder folder;
  Host host{{.writable = folder / "data", .quiet = true}};
  std::vector<std::string> answers;
  for (const Name answer :
       {"SharedResultCallback"_n, "OnVoiceSent"_n, "ImageScreenshotCallback"_n}) {
    host.phone.On(answer, [&](const Args& values) {
      answers.push_back(values[0].ToText() + " " + values[1].ToText());
    });
  }
  const auto ask = [&](Name request, const Args& values) {
    host.phone.Ask(request, values);
    host.Step(33);
  };
  ask("share"_n, {"wx", 1, "竞技场", "来切磋吧", "", ""});
  EXPECT_THAT(answers, testing::IsEmpty()) << "nobody is there";

  {
    desktop::Desk desk(host);
    ask("share"_n, {"wx", 1, "竞技场", "来切磋吧", "", "https://game.example/"});
    char* const copied = SDL_GetClipboardText();
    EXPECT_STREQ(copied, "竞技场\n来切磋吧\nhttps://game.example/");
    SDL_free(copied);

    ask("voiceStart"_n, {});
    for (int i = 0; i < 70; ++i) host.Step(33);
    ask("voiceSend"_n, {});

    ask("screenshot"_n, {420, 280});
    desk.Follow();
    host.Step(33);
    SDL_Surface* const picture = IMG_Load((folder / "data/screenshot.jpg").c_str());
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->w, 420);
    EXPECT_EQ(picture->h, 280);
    SDL_FreeSurface(picture);
    EXPECT_THAT(answers, ElementsAre("wx 已复制", "3 ", "1 screenshot.jpg"));
  }
  ask("share"_n, {"wx", 1, "竞技场", "来切磋吧", "", ""});
  EXPECT_EQ(answers.size(), 3u);
}

TEST(NoticesTest, EachShowsInItsTimeAndADailyOneOnceADay) {
  constexpr std::int64_t kHour = 60 * 60 * 1000, kDay = 24 * kHour;
  std::vector<std::string> shown;
  desktop::Notices notices([&](const auto& notice) { shown.push_back(notice.title); });
  notices.Plan(1, {kHour, "体力已满", ""});
  notices.Plan(2, {2 * kHour, "午间补给", "", true});
  notices.Plan(3, {kHour, "家园", ""});
  notices.Cancel(3);
  notices.Follow(kHour - 1);
  EXPECT_THAT(shown, testing::IsEmpty());
  notices.Follow(2 * kHour);
  notices.Follow(3 * kHour);
  EXPECT_THAT(shown, ElementsAre("体力已满", "午间补给"));
  notices.Follow(4 * kDay);  // the machine has slept
  notices.Follow(4 * kDay + kHour);
  EXPECT_EQ(shown.size(), 3u);
}

// Or the library would hold a lock until the bus answers, and with it the end of the program.
TEST(NoticesTest, OneGoesOutToABusThatAnswersNoCall) {
  const TestFolder folder;
  const std::string path = folder / "bus";
  sockaddr_un place{.sun_family = AF_UNIX, .sun_path = {}};
  path.copy(place.sun_path, sizeof(place.sun_path) - 1);
  const int bus = socket(AF_UNIX, SOCK_STREAM, 0);
  ASSERT_EQ(bind(bus, reinterpret_cast<const sockaddr*>(&place), sizeof(place)), 0);
  ASSERT_EQ(listen(bus, 1), 0);
  const timeval patience{.tv_sec = 5, .tv_usec = 0};
  setsockopt(bus, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof(patience));
  setenv("DBUS_SESSION_BUS_ADDRESS", ("unix:path=" + path).c_str(), 1);
  desktop::Notices::OnDesktop({0, "体力已满", ""});

  const int caller = accept(bus, nullptr, nullptr);
  setsockopt(caller, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof(patience));
  std::string heard;
  char part[4096];
  for (ssize_t size; (size = recv(caller, part, sizeof(part), 0)) > 0;) {
    heard.append(part, size);
    if (heard.find("BEGIN") != heard.npos) continue;  // from here on it calls
    const bool isKnown = heard.find("NEGOTIATE") != heard.npos;
    const std::string answer = isKnown ? "ERROR\r\n" : "OK 0123456789abcdef0123456789abcdef\r\n";
    ASSERT_GT(send(caller, answer.data(), answer.size(), 0), 0);
  }
  EXPECT_THAT(heard, testing::HasSubstr("体力已满"));
  close(caller);
  close(bus);
  unsetenv("DBUS_SESSION_BUS_ADDRESS");
}

}  // namespace
