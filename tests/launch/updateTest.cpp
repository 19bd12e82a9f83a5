/*
 * Updates folders on disk from a local asset server, over good and bad connections, and checks
 * that the game then reads what the server has. The fixture installs the release old and keeps
 * next as the newer one to publish. Runs on the same folder build on what earlier ones left in
 * data. Troubles and settings given to the server stay in force when another release is published,
 * so they can be set before Update is called. Where an update fails, l_res.ver has to keep the old
 * number, because a later start goes by it.
 */
#include <gmock/gmock.h>
#include <sys/resource.h>

#include <csignal>

#include "base/envConst.h"
#include "base/global.h"
#include "launch/fileChanges.h"
#include "launch/launch.h"
#include "launch/launchRun.h"
#include "support/makeZip.h"
#include "support/testFolder.h"

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsSupersetOf;
using testing::Not;

namespace {

using Reply = HttpServer::Reply;

// No file can grow beyond so many bytes, while it lives.
class FullDisk {
 public:
  // SIGXFSZ has to be ignored first, or a write past the limit would end the process instead of
  // failing with an error. Only the soft limit is lowered, so the destructor can raise it again.
  // The limit holds for the whole process, the server's threads included, and the signal stays
  // ignored after the object is gone.
  explicit FullDisk(rlim_t most) {
    std::signal(SIGXFSZ, SIG_IGN);
    getrlimit(RLIMIT_FSIZE, &m_Before);
    const rlimit limit{most, m_Before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &limit);
  }
  ~FullDisk() { setrlimit(RLIMIT_FSIZE, &m_Before); }

 private:
  rlimit m_Before;
};

// So many bytes that no archive makes shorter.
std::string Noise(std::size_t size) {
  std::string bytes;
  // The unsigned product wraps around, and the top byte is taken because the low bits repeat after
  // a few steps. The result starts with 0, 0, 28 and is the same in each run.
  for (unsigned i = 1; bytes.size() < size; i = i * 69069 + 1) bytes += static_cast<char>(i >> 24);
  return bytes;
}

class UpdateTest : public testing::Test {
 protected:
  UpdateTest() { InstallPackage(folder.Path(), old, server); }

  std::string Path() const { return folder.Path(); }
  // A start that ends in the game, with everything as the server has it.
  void Update(const Release& release) {
    server.Publish(release);
    LaunchRun run(Path());
    run.UntilEntered();
    ExpectInstalled(run, release);
  }

  TestFolder folder;
  const Release old{.files = {{"res/a.png", "a1"}, {"res/b.png", "b1"}, {"script/c d.cfg", "c1"}}};
  // Against old this keeps res/a.png, drops res/b.png, adds res/e.png and changes script/c d.cfg.
  // Engine 2 and res 5 show up in the server's folder name 1.2.5.
  const Release next{.engine = 2,
                     .res = 5,
                     .files = {{"res/a.png", "a1"}, {"res/e.png", "e5"}, {"script/c d.cfg", "c5"}}};
  AssetServer server{old};
};

TEST_F(UpdateTest, NothingToDo) {
  LaunchRun run(Path());
  run.UntilShown("当前版本: 1.1.1").UntilEntered();
  EXPECT_THAT(server.Paths(), ElementsAre("/env", "/engine.ver", "/res.ver"));
  ExpectInstalled(run, old);
  EXPECT_FALSE(run.client.host.gui.GetRoot().Alive());
  run.Frame();
  EXPECT_EQ(run.client.Get<Launch>().GetInst(), nullptr);
}

TEST_F(UpdateTest, FetchesWhatChangedAndNothingElse) {
  server.Publish(next);
  LaunchRun run(Path());
  run.UntilEntered();
  ExpectInstalled(run, next);
  EXPECT_EQ(run.client.Get<Global>().VER, 5);
  EXPECT_EQ(run.client.Get<Global>().ENGINE_VER, 2);
  EXPECT_GT(run.client.host.render.uiCacheClears, 0);  // pictures drawn before may have changed
  std::vector<std::string> paths = server.Paths();
  EXPECT_EQ(paths.at(3), "/1.2.5/assets/md5.txt.zip");
  // The first four requests are the settings, the two version numbers and the list. The files
  // after them may be asked for in any order; in their addresses a dot becomes %2e and a space
  // %20.
  paths.erase(paths.begin(), paths.begin() + 4);
  EXPECT_THAT(paths, testing::UnorderedElementsAre("/1.2.5/assets/res/e%2epng%2ezip",
                                                   "/1.2.5/assets/script/c%20d%2ecfg%2ezip"));
}

TEST_F(UpdateTest, RemovesWhatTheServerDropped) {
  Update(next);
  Release later = next;
  later.res = 6;
  later.files.erase("res/e.png");
  Update(later);
}

TEST_F(UpdateTest, APackagedFileThatTheServerDroppedIsHiddenUntilItReturns) {
  const auto listed = [&] { return LaunchRun(Path()).client.host.files.List("res"); };
  Update(next);
  EXPECT_THAT(listed(), ElementsAre("res/a.png", "res/e.png"));
  EXPECT_EQ(LaunchRun(Path()).Read("res/b.png"), "none");
  Release later = old;
  later.engine = 2, later.res = 6;
  Update(later);
  EXPECT_THAT(listed(), ElementsAre("res/a.png", "res/b.png"));
}

TEST_F(UpdateTest, AFileMayBecomeAFolderAndBack) {
  Update({.res = 2, .files = {{"res/x", "file"}}});
  Update({.res = 3, .files = {{"res/x/y", "inside"}}});
  Update({.res = 4, .files = {{"res/x", "file again"}}});
}

TEST_F(UpdateTest, ADeclinedUpdateThatIsWithdrawnLeavesTheWayFree) {
  Release large = next;
  large.files["res/e.png"] = Noise(2'000'000);
  server.Publish(large);
  // This run ends with the question still open. The 404 below then shows that the next run gets
  // into the game without the list.
  LaunchRun(Path()).UntilShown("#l5#t2取 消");
  server.Publish(old);
  server.SetTrouble([](const std::string& path, int) {
    return path.ends_with("md5.txt.zip") ? std::optional(Reply{.status = 404}) : std::nullopt;
  });
  LaunchRun(Path()).UntilEntered();
}

TEST_F(UpdateTest, AnEmptyListIsAFailedAttempt) {
  Update(next);
  // Taken at its word, a list without files would mean that the server dropped everything, and the
  // installed files would go.
  server.Publish({.engine = 2, .res = 6});
  LaunchRun run(Path());
  run.UntilShown("#r#r#r#l5#cFFEE00获取更新列表失败，请检查网络！");
  ExpectInstalled(run, next);
}

// The launcher's own files come in a pass of their own.
TEST_F(UpdateTest, UpdatesItselfFirst) {
  Release release = next;
  release.files["launch/res/logo.png"] = "logo";
  server.Publish(release);
  LaunchRun run(Path());
  // Stops at the first frame in which the new logo can be read. The launcher's pass is then done,
  // the rest is not, and l_res.ver still says 1. What follows asks for /env again but does not
  // fetch the logo twice.
  run.Until([&] { return run.Read("launch/res/logo.png") == "logo"; });
  EXPECT_EQ(run.Read("res/e.png"), "none");
  EXPECT_EQ(run.Read("l_res.ver"), "1");
  run.UntilEntered();
  ExpectInstalled(run, release);
  const auto paths = server.Paths();
  EXPECT_EQ(std::ranges::count(paths, "/env"), 2);
  EXPECT_EQ(std::ranges::count(paths, "/1.2.5/assets/launch/res/logo%2epng%2ezip"), 1);
}

// Whatever goes wrong with a file on its way, the old one stays until the right one is there.
TEST_F(UpdateTest, DamagedFilesAreFetchedAgain) {
  const std::string zip = MakeZip({{"script/c d.cfg", "c5"}});
  const Reply troubles[] = {
      {.body = MakeZip({{"script/c d.cfg", "wrong"}})},
      {.body = MakeZip({{"another", "c5"}})},
      {.body = zip.substr(0, zip.size() / 2)},
      {.body = "<html>"},
      {.status = 404},
      {.body = zip, .end = Reply::End::Cut},
      {.end = Reply::End::Silent},
  };
  server.Publish(next);
  server.SetTrouble([=](const std::string& path, int time) -> std::optional<Reply> {
    const bool isTheFile = path.ends_with("cfg%2ezip");
    // Requests 1 to 7 get the replies above in turn, and the eighth gets the right archive. While
    // the sixth attempt is announced, the game still reads c1.
    if (!isTheFile || time > static_cast<int>(std::size(troubles))) return {};
    return troubles[time - 1];
  });
  LaunchRun run(Path());
  run.UntilShown("下载更新文件 ... ...(第6次尝试)");
  EXPECT_EQ(run.Read("script/c d.cfg"), "c1");
  run.UntilEntered();
  ExpectInstalled(run, next);
}

TEST_F(UpdateTest, GivesUpAFileThatIsAlwaysDamaged) {
  server.Publish(next);
  server.SetTrouble([](const std::string& path, int time) -> std::optional<Reply> {
    if (!path.ends_with("cfg%2ezip")) return {};
    // Odd requests get a 404 and even ones 100,000 bytes that are no archive, so different
    // failures have to add up in one count. The end comes with attempt 51 on the screen and no
    // button to confirm.
    return time % 2 ? Reply{.status = 404} : Reply{.body = Noise(100'000)};  // another file
  });
  LaunchRun run(Path());
  run.UntilShown("下载文件错误，请稍后再试");
  EXPECT_THAT(run.Texts(), Contains("下载更新文件 ... ...(第51次尝试)"));
  EXPECT_THAT(run.Texts(), Not(Contains(HasSubstr("确"))));
  EXPECT_EQ(run.Read("l_res.ver"), "1");
  server.SetTrouble({});
  Update(next);
}

TEST_F(UpdateTest, AFullDiskStopsItAndIsTold) {
  Release large = next;
  large.files["res/e.png"] = Noise(900'000);
  server.Publish(large);
  LaunchRun run(Path());
  {
    const FullDisk full(500'000);
    run.UntilShown("存储空间不足，请至少清理1MB后重试");
    // Gives the launcher time to try again by itself, which it must not do: the archive stays
    // requested once until the player presses the button.
    for (int frame = 0; frame < 200; ++frame) run.Frame();
    EXPECT_EQ(std::ranges::count(server.Paths(), "/1.2.5/assets/res/e%2epng%2ezip"), 1);
    EXPECT_EQ(run.Read("l_res.ver"), "1");
  }
  run.Press("重 试").UntilEntered();
  ExpectInstalled(run, large);
}

TEST_F(UpdateTest, AStepThatFailsIsNotRecordedAsDone) {
  server.Publish(next);
  for (const char* file : {"r_res.ver", "l_md5.txt", "l_engine.ver", "l_res.ver"}) {
    SCOPED_TRACE(file);
    std::filesystem::remove_all(folder / "data");
    InstallPackage(Path(), old, server);
    std::optional<FileChangeBar> bar;
    LaunchRun run(Path());
    // The version is on the screen before the bar goes up, so the start gets through and the
    // failure falls into the update.
    run.UntilShown("当前版本");
    bar.emplace(file);
    run.UntilShown("存储空间不足");
    EXPECT_FALSE(run.entered);
    // Whichever of the four files cannot be changed, the version has to stay at 1, or the next
    // start would take the update for complete.
    EXPECT_EQ(run.Read("l_res.ver"), "1");
    bar.reset();
    run.Press("重 试").UntilEntered();
    ExpectInstalled(run, next);
  }
}

TEST_F(UpdateTest, FilesThatTheGameCannotStandOnAreLookedAtAgain) {
  Update(next);
  Files("", folder / "data").Write("res/e.png", "");
  LaunchRun run(Path());
  run.client.Get<Launch>().EnterGame = [] { Fail("no login view"); };
  run.UntilShown("重新启动后将自动修复").Press("重 启");
  EXPECT_EQ(run.client.host.app.GetEnding(), App::Ending::Restart);
  // The server offers nothing newer, so the emptied file comes back only because the failed start
  // has called for another look at the files.
  Update(next);
}

TEST_F(UpdateTest, WhatTheGameCannotReadIsFetchedAgain) {
  Update(next);
  for (const bool isEarly : {true, false}) {  // while the login view is built, or in play
    Files("", folder / "data").Write("script/c d.cfg", "damaged");
    LaunchRun run(Path());
    Launch& launcher = run.client.Get<Launch>();
    const auto meet = [&] {
      launcher.NoteDamaged("script/own.cfg");  // which no update has installed
      launcher.NoteDamaged("script/c d.cfg");
    };
    if (isEarly) launcher.EnterGame = meet;
    // Waiting for the instance to go works in both rounds, also where EnterGame has been replaced.
    run.Until([&] { return !launcher.GetInst(); });
    const Client::Scope scope(run.client);
    if (!isEarly) meet();
    Update(next);
  }
}

TEST_F(UpdateTest, WhatACrashLeftOnADiskThatIsReadOnlyByNowDoesNotMatter) {
  std::filesystem::remove(folder / "package/res.ver");
  Files("", folder / "data").Write(".drafts/999999999-1", "left");
  const FileChangeBar bar(".drafts/");
  LaunchRun(Path()).UntilEntered();
}

TEST_F(UpdateTest, FollowsRedirects) {
  // Sends /env to /mirror/env, then answers that by cutting off the seven characters of /mirror,
  // so a request takes one detour.
  const auto redirect = [&](const std::string& path, int) -> std::optional<Reply> {
    constexpr std::string_view kMirror = "/mirror";
    if (path.starts_with(kMirror)) return server.Answer(path.substr(kMirror.size()));
    return Reply{.status = 302, .headers = {{"Location", std::string(kMirror) + path}}};
  };
  server.SetTrouble(redirect);
  Update(next);

  // A loop ends, and so does the way if the settings forbid it.
  server.SetTrouble([](const std::string&, int) -> std::optional<Reply> {
    return Reply{.status = 301, .headers = {{"location", "/env"}}};
  });
  LaunchRun(Path()).UntilShown("网络连接问题");

  // Neither does it lead to another machine without encryption.
  std::string elsewhere = server.Url("/mirror/env");
  elsewhere.replace(elsewhere.find("127.0.0.1"), 9, "0.0.0.0");
  server.SetTrouble([=](const std::string& path, int time) -> std::optional<Reply> {
    if (path != "/env") return redirect(path, time);
    return Reply{.status = 302, .headers = {{"Location", elsewhere}}};
  });
  LaunchRun(Path()).UntilShown("网络连接问题");
  EXPECT_THAT(server.Paths(), Not(Contains("/mirror/env/x")));

  server.SetEnv("DISABLE_RELOCATION = true\n");
  // The settings come without a redirect, as the ban is known only once they are read. The version
  // numbers are the first to meet it.
  server.SetTrouble([=](const std::string& path, int time) {
    return path == "/env" ? std::nullopt : redirect(path, time);
  });
  LaunchRun(Path()).UntilShown("获取资源号失败");
}

TEST_F(UpdateTest, RepliesAreNoLongerThanTheyNeedToBe) {
  const std::pair<const char*, const char*> cases[] = {
      {"/env", "网络连接问题"},
      {"/res.ver", "获取资源号失败"},
      {"/1.2.5/assets/script/c%20d%2ecfg%2ezip", "第2次尝试"},
  };
  server.Publish(next);
  for (const auto& [endless, shown] : cases) {
    server.SetTrouble([=, this](const std::string& path, int) -> std::optional<Reply> {
      if (path != endless) return {};
      Reply reply = server.Answer(path);
      reply.body.resize(100'000, ' ');  // harmless but for its length
      return reply;
    });
    LaunchRun run(Path());
    run.UntilShown(shown);
    for (int frame = 0; frame < 100; ++frame) run.Frame();
    EXPECT_EQ(run.Read("script/c d.cfg"), "c1") << endless;
  }
}

TEST_F(UpdateTest, ListsReachOnlyTheUpdatesOwnFiles) {
  const std::string outside = folder / "outside";
  Release release = next;
  for (const std::string& path :
       std::vector<std::string>{"../outside", "/" + outside, "l_md5.txt", "env.txt", "r_env.txt",
                                "res/../l_res.ver", "C:/x"}) {
    release.files[path] = "evil";
  }
  server.Publish(release);
  // Neither does a list of installed files that somebody has changed.
  Files files("", folder / "data");
  files.Write("l_res.ver", "1");
  files.Write("phoneinfo.txt", "OS = 1");
  // Names phoneinfo.txt and the package's md5.txt as installed files. The server's list has
  // neither, so a launcher that accepted these paths would remove both as dropped. The l_res.ver
  // above is needed as well, since updates without that record count for nothing.
  files.Write("l_md5.txt", std::string(20, '\n') + "aa,1,phoneinfo.txt\naa,1,../package/md5.txt");

  LaunchRun run(Path());
  run.UntilEntered();
  ExpectInstalled(run, next);
  EXPECT_THAT(run.log, IsSupersetOf({"r_md5.txt names a wrong path: ../outside",
                                     "l_md5.txt names a wrong path: phoneinfo.txt"}));
  EXPECT_FALSE(std::filesystem::exists(outside));
  EXPECT_EQ(run.Read("phoneinfo.txt"), "OS = 1");
  EXPECT_NE(run.Read("md5.txt"), "none");
  EXPECT_THAT(run.Read("env.txt"), HasSubstr("ENV_URL"));
}

// Updates that the installed package has overtaken, or whose record is lost, are worth nothing.
TEST_F(UpdateTest, ThePackageCountsAgain) {
  Update(next);
  const Release newer{.engine = 2, .res = 9, .files = {{"res/a.png", "a9"}}};
  InstallPackage(Path(), newer, server);
  Update(newer);
  EXPECT_FALSE(std::filesystem::exists(folder / "data/res"));

  Release later = newer;
  later.res = 10;
  later.files["res/e.png"] = "e10";
  Update(later);
  std::filesystem::remove(folder / "data/l_res.ver");
  // With l_res.ver gone the package's res 9 counts again, so the update to 10 has to be made a
  // second time.
  Update(later);
}

TEST_F(UpdateTest, AnUnreadableListIsNoList) {
  server.Publish(next);
  server.SetEnv("SKIPCHECK_MD5 = true\n");
  const auto damaged = [](const std::string& path, int time) -> std::optional<Reply> {
    // Readable for the first pass only.
    if (!path.ends_with("md5.txt.zip") || time == 2) return {};
    return Reply{.body = "no archive"};
  };
  server.SetTrouble([=](const std::string& path, int) { return damaged(path, 1); });
  LaunchRun(Path()).UntilShown("获取更新列表失败");
  EXPECT_EQ(LaunchRun(Path()).Read("l_res.ver"), "1");

  // One that this run has read in an earlier pass will do.
  Release release = next;
  release.files["launch/a"] = "a";
  // Now the real count decides: request 1 fails, request 2 is read in the launcher's own pass,
  // which launch/a brings about, and from 3 on the list is damaged again. The main pass therefore
  // has to use the one already read.
  server.SetTrouble(damaged);
  Update(release);
}

TEST_F(UpdateTest, ChecksFilesAgainWhenTold) {
  Update(next);
  Files("", folder / "data").Write("res/e.png", "spoilt");
  Release later = next;
  // Both lists agree on res/e.png, so the new number alone would not bring it back. RECHECK_VER =
  // 6 makes the launcher look at the files themselves.
  later.res = 6;
  server.SetEnv("RECHECK_VER = 6\n");
  Update(later);
}

TEST_F(UpdateTest, ANewLibraryNeedsARestart) {
  Release release = next;
  // The second one comes in the launcher's own pass.
  for (const char* library : {"depend/libgame.so", "launch/libstart.so"}) {
    // The release carries over: the first round publishes res 6 with one library, the second res 7
    // with both, of which only the new one has to be fetched.
    ++release.res;
    release.files[library] = "code";
    server.Publish(release);
    LaunchRun run(Path());
    run.UntilShown("有引擎更新，需要重启游戏").Press("确 定");
    EXPECT_FALSE(run.entered);
    EXPECT_EQ(run.client.host.app.GetEnding(), App::Ending::Restart);
    Update(release);
  }
}

TEST_F(UpdateTest, AsksBeforeALargeUpdate) {
  // The size is what the list says.
  const auto publish = [&](const std::string& size) {
    server.Publish(next);
    server.SetTrouble([=, this](const std::string& path, int) -> std::optional<Reply> {
      if (!path.ends_with("md5.txt.zip")) return {};
      // A list line holds 16 digits from the middle of the MD5, the size and the path. The size is
      // made up, so a two-byte file can pass for one of 1,048,577 bytes, just one more than goes
      // through without a question.
      return Reply{.body = MakeZip(
                       {{"md5.txt", Files::Md5("e5").substr(8, 16) + "," + size + ",res/e.png"}})};
    });
  };
  publish("1048577");
  LaunchRun run(Path());
  run.UntilShown("资源大小: 1#w003.#w00300MB").Press("取 消");
  EXPECT_EQ(run.client.host.app.GetEnding(), App::Ending::Quit);
  EXPECT_EQ(run.Read("res/e.png"), "none");

  server.SetEnv("SLUP = true\n");
  LaunchRun(Path()).UntilEntered();

  // The run before has installed the file; only with data gone is there something to ask about
  // again.
  std::filesystem::remove_all(folder / "data");
  server.SetEnv("");
  LaunchRun asked(Path());
  asked.UntilShown("资源大小").Press("更 新").UntilEntered();
  EXPECT_EQ(asked.Read("res/e.png"), "e5");

  std::filesystem::remove_all(folder / "data");
  publish("1048576");
  LaunchRun(Path()).UntilEntered();
}

TEST_F(UpdateTest, TwoClientsAtOnce) {
  TestFolder other;
  InstallPackage(other.Path(), next, server);
  Release latest = next;
  latest.res = 7;
  latest.files["res/f.png"] = "f7";
  server.Publish(latest);
  LaunchRun first(Path());
  LaunchRun second(other.Path());
  // Each check gives the second client a frame before the first gets its next one, so two updates,
  // from res 1 and from res 5 to 7, run interleaved in one process and must not mix their state.
  first.Until([&] {
    second.Frame();
    return first.entered && second.entered;
  });
  ExpectInstalled(first, latest);
  ExpectInstalled(second, latest);
}

}  // namespace
