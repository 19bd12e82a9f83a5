/*
 * Runs whole clients through the launcher against a local asset server and checks what the player
 * sees, what is requested and what the client has recorded by the end. The fixture installs one
 * release as the package and serves the same one, so a run finds nothing to update unless a test
 * publishes another. A test arranges package, settings and server troubles, then lets frames pass
 * in a LaunchRun until a condition holds. That loop gives up after 50,000 frames, so a launcher
 * that hangs fails the test and does not block it.
 */
#include <gmock/gmock.h>

#include "base/envConst.h"
#include "base/global.h"
#include "launch/launch.h"
#include "launch/launchRun.h"
#include "support/testFolder.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

using Reply = HttpServer::Reply;
using State = clsLaunch::State;

class LaunchTest : public testing::Test {
 protected:
  LaunchTest() { InstallPackage(folder.Path(), release, server); }

  std::string Path() const { return folder.Path(); }
  void WritePackage(const std::string& file, const std::string& text) {
    Files("", folder / "package").Write(file, text);
  }
  static int CountAsked(const LaunchRun& run, Name request) {
    return static_cast<int>(
        std::ranges::count(run.client.host.phone.requests, request, &Phone::Request::name));
  }

  TestFolder folder;
  const Release release{.files = {{"res/a.png", "a1"}}};
  AssetServer server{release};
};

// Without res.ver the launcher does not turn to the server at all: the logo stands for 1500 ms,
// the game is entered 200 ms after it has gone, and VER is -1 with no l_res.ver written.
TEST_F(LaunchTest, APackageWithoutVersionEntersTheGameAlone) {
  std::filesystem::remove(folder / "package/res.ver");
  LaunchRun run(Path());
  Host& host = run.client.host;
  const auto root = host.gui.GetRoot()->As<Sprite>();
  EXPECT_EQ(root->GetTexture(), "launch/res/logo.png");
  EXPECT_FALSE(host.files.HasPathCache());
  run.Until([&] { return host.gui.GetRoot() != root; });
  const std::int64_t shown = host.time.NowMs();
  EXPECT_NEAR(shown, 1500, Host::kFrameMs);
  run.UntilEntered();
  EXPECT_NEAR(host.time.NowMs() - shown, 200, Host::kFrameMs);
  EXPECT_TRUE(host.files.HasPathCache());
  EXPECT_THAT(server.Paths(), IsEmpty());
  EXPECT_EQ(run.client.Get<Global>().VER, -1);
  EXPECT_FALSE(std::filesystem::exists(folder / "data/l_res.ver"));
}

// What the launcher cannot do without is asked for several times, then the player decides.
TEST_F(LaunchTest, FailedRequestsAskThePlayer) {
  struct Case {
    const char* path;
    Reply reply;
    int attempts;      // before the prompt
    int moreAttempts;  // before the next one
    const char* problem;
  };
  const Reply lost{.end = Reply::End::Silent};
  const char* const network = "#r#r#r#l5#cFFEE00网络连接问题，请检查网络！";
  const char* const version = "#r#r#r#l5#cFFEE00获取资源号失败，请检查网络！";
  const char* const list = "#r#r#r#l5#cFFEE00获取更新列表失败，请检查网络！";
  // The counts are requests for the path at the time of the prompt. The row with status 500
  // expects 5 at the first prompt and 5 + 6 = 11 at the second. A complete but unusable reply for
  // the settings or a version number brings the prompt after one request, while a broken list
  // archive is asked for five times.
  const Case cases[] = {
      {"/env", lost, 6, 6, network},
      {"/env",
       {.body = "ASSET_URL = \"http://127.0.0.1:1/\"", .end = Reply::End::Cut},
       6,
       6,
       network},
      {"/env", {.status = 404}, 1, 1, network},
      {"/env", {.body = "<html>"}, 1, 1, network},
      {"/env", {.body = "PF = \"without address\""}, 1, 1, network},
      {"/engine.ver", {.status = 500}, 5, 6, version},
      {"/engine.ver", {.body = "soon"}, 1, 1, version},
      {"/res.ver", lost, 5, 6, version},
      {"/res.ver", {.body = "1234", .end = Reply::End::Cut}, 5, 6, version},
      {"/res.ver", {.body = "1,5"}, 1, 1, version},
      {"/1.1.2/assets/md5.txt.zip", lost, 5, 5, list},
      {"/1.1.2/assets/md5.txt.zip", {.body = "no archive"}, 5, 5, list},
  };
  // The list rows need a higher res, since a client that is up to date enters without asking for
  // the list.
  Release next = release;
  next.res = 2;
  server.Publish(next);
  for (const Case& c : cases) {
    SCOPED_TRACE(std::string(c.path) + " " + std::to_string(c.reply.status) + c.reply.body);
    // The case before ended with the update installed; if it stayed, there would be nothing to
    // fetch and no request for the list.
    std::filesystem::remove_all(folder / "data");
    int asked = 0;  // written by the server's threads, read while nothing is under way
    server.SetTrouble([&](const std::string& path, int time) -> std::optional<Reply> {
      if (path != c.path) return {};
      asked = time;
      return c.reply;
    });
    LaunchRun run(Path());
    run.UntilShown(c.problem);
    EXPECT_EQ(asked, c.attempts);
    run.Press("确 定");
    // Until looks before it runs a frame, so this relies on the press having taken the first
    // prompt off the screen.
    run.UntilShown(c.problem);
    EXPECT_EQ(asked, c.attempts + c.moreAttempts);
    // Takes the callback away while asked and c, which it refers to, are still alive, and lets the
    // last attempt succeed.
    server.SetTrouble({});
    run.Press("确 定").UntilEntered();
  }
}

// The SDK's first three fields become app_id, cch_id and md_id. Escaping differs by field: the
// IMEI #1%2 goes out as %231%252 and spaces in the model as +, while the launch parameters keep
// their = and turn the line break into %0a.
TEST_F(LaunchTest, AsksForTheSettingsOfThisDevice) {
  WritePackage("phoneinfo.txt",
               "PHONE_MODEL = \"Model 7 & more\"\nPHONE_IMEI = \"#1%2\"\nOS = 3\n"
               "ENV_MAGIC_NUM = \"from settings\"");
  WritePackage("launchparams.txt", "a=1&b=\n2\xC3\xA9");
  const std::string rest =
      "&pf=&pf_id=&package_type=INNER&os=3&mjtag=&launchparams=a=1%26b=%0a2%c3%a9"
      "&123456&pkgver=1.1.1&123456";
  server.SetTrouble([](const std::string&, int time) -> std::optional<Reply> {
    if (time > 2) return {};
    return Reply{.end = Reply::End::Silent};
  });
  LaunchRun run(Path());
  run.client.host.phone.sdkInfo = "app;channel;sub;1.0";
  run.client.host.time.SetWall(12345600);
  run.UntilEntered();
  const std::string query =
      "app_id=app&cch_id=channel&md_id=sub&imei=%231%252&phoneinfo=Model+7+%26+more;UNKNOWN;"
      "UNKNOWN;UNKNOWN;UNKNOWN;UNKNOWN;UNKNOWN;%231%252;UNKNOWN;UNKNOWN&magickey=from+settings" +
      rest;
  EXPECT_THAT(server.Queries("/env"), ElementsAre(query, query, query));
  EXPECT_EQ(run.client.Get<Global>().CHANNEL_ID, "channel");
  EXPECT_EQ(run.client.Get<Global>().MAGIC_NUMBER, "from settings");
  for (const std::string& line : run.log) EXPECT_THAT(line, Not(HasSubstr("from settings")));
}

TEST_F(LaunchTest, AskedByTheSettingsForAnotherAddress) {
  server.SetEnv("IS_WHITE = true\nCDN_VER = 7\n");
  // Serves the marked addresses from the plain ones: /engine.ver_w loses two characters and is
  // answered as /engine.ver.
  server.SetTrouble([&](const std::string& path, int) -> std::optional<Reply> {
    if (!path.ends_with("_w")) return {};
    return server.Answer(path.substr(0, path.size() - 2));
  });
  LaunchRun(Path()).UntilEntered();
  EXPECT_THAT(server.Queries("/engine.ver_w"), ElementsAre("v=7"));
  EXPECT_THAT(server.Queries("/res.ver_w"), ElementsAre("v=7"));
}

// The platform decides what a newer engine means: iOS opens the store address as it is and stays
// outside the game, Android adds the device's query to the address and quits, and a desktop enters
// all the same.
TEST_F(LaunchTest, ANewEngineNeedsANewPackage) {
  Release next = release;
  next.engine = 2;
  server.Publish(next);
  server.SetEnv("IOS_APK_URL = \"https://store.test\"\nANDROID_APK_URL = \"https://apk.test/a\"\n");

  LaunchRun ios(Path(), Platform::Ios);
  ios.UntilShown("有新版本啦，请更新最新版本").Press("去更新");
  EXPECT_EQ(ios.client.host.phone.requests.back().values[0], "https://store.test");
  EXPECT_EQ(ios.client.host.app.GetEnding(), App::Ending::None);
  ios.Until([&] { return ios.client.host.time.NowMs() > 9000; });
  EXPECT_FALSE(ios.entered);

  LaunchRun android(Path(), Platform::Android);
  android.UntilShown("请点击下载按钮更新最新安装包").Press("下 载");
  const std::string link(android.client.host.phone.requests.back().values[0].Text());
  EXPECT_THAT(link, testing::StartsWith("https://apk.test/a?app_id=&cch_id="));
  EXPECT_EQ(android.client.host.app.GetEnding(), App::Ending::Quit);

  LaunchRun(Path()).UntilEntered();  // no address for this platform
}

TEST_F(LaunchTest, WaitsForTheChannelSdk) {
  WritePackage("env.txt", "NEED_SDK = true");
  // A package without res.ver enters without the server, so from here on only the SDK can hold a
  // run back.
  std::filesystem::remove(folder / "package/res.ver");
  LaunchRun(Path()).UntilEntered();  // never on a desktop

  LaunchRun run(Path(), Platform::Android);
  Host& host = run.client.host;
  run.Frame();
  EXPECT_EQ(CountAsked(run, "gameInit"), 1);
  host.phone.Answer("OnInit", {-1, ""});
  run.Until([&] { return CountAsked(run, "gameInit") == 2; });  // again, after an answer
  EXPECT_FALSE(host.gui.GetRoot().Alive());
  host.phone.Answer("OnInit", {1, "app;channel;sub;1.0"});
  run.UntilEntered();
}

TEST_F(LaunchTest, GivesUpAnSdkThatDoesNotStart) {
  WritePackage("env.txt", "NEED_SDK = true");
  LaunchRun run(Path(), Platform::Android);
  run.Until([&] { return CountAsked(run, "closeApp") > 0; });
  EXPECT_NEAR(run.client.host.time.NowMs(), 18000, 20 * Host::kFrameMs);
  EXPECT_EQ(run.client.Get<Launch>().GetInst()->GetState(), State::SdkFailure);

  // One channel has a login of its own.
  LaunchRun other(Path(), Platform::Android);
  // Answered before the first frame, so the 18 seconds do not run out. Channel 111 with "error" in
  // the last field leads to the login button and not to closeApp.
  other.client.host.phone.Answer("OnInit", {1, "app;111;sub;error"});
  other.UntilShown("登 录").Press("登 录");
  EXPECT_EQ(CountAsked(other, "gameLogin"), 1);
  EXPECT_EQ(CountAsked(other, "closeApp"), 0);
}

TEST_F(LaunchTest, ShowsProgress) {
  LaunchRun run(Path());
  const Client::Scope scope(run.client);
  LaunchScreen screen;
  const Ref<Flash> point = run.Find<Flash>();
  const Ref<Node> bar = point->GetParent();
  const struct {
    double percent;
    bool bar, point;
  } cases[] = {{-1, false, false}, {0, true, false}, {0.25, true, true}, {1, true, false}};
  for (const auto& c : cases) {
    screen.UpdateProgress(c.percent);
    EXPECT_EQ(bar->IsVisible(), c.bar) << c.percent;
    // Under a hidden bar the point's own flag means nothing to the player, so the two are taken
    // together. At 0 and at 1 the bar stands there without the point.
    EXPECT_EQ(bar->IsVisible() && point->IsVisible(), c.point) << c.percent;
  }
  screen.UpdateProgress(0.25);
  EXPECT_EQ(point->GetPosition().x, -233.5);
  EnvConst().SLUP = true;
  screen.UpdateProgress(0.5);
  EXPECT_FALSE(bar->IsVisible());
}

}  // namespace
