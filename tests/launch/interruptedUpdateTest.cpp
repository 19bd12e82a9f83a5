#include <gmock/gmock.h>

#include <fstream>
#include <set>

#include "launch/fileChanges.h"
#include "launch/launchRun.h"
#include "support/testFolder.h"

namespace fs = std::filesystem;

namespace {

FileSet ReadFolder(const std::string& folder) {
  FileSet files;
  for (const auto& entry : fs::recursive_directory_iterator(folder)) {
    if (!entry.is_regular_file()) continue;
    std::ifstream file(entry.path());
    files[fs::relative(entry.path(), folder)] = std::string(std::istreambuf_iterator(file), {});
  }
  return files;
}

void WriteFolder(const std::string& folder, const FileSet& files) {
  for (const auto& [path, text] : files) {
    const fs::path target = fs::path(folder) / path;
    fs::create_directories(target.parent_path());
    std::ofstream(target) << text;
  }
}

class InterruptedUpdate : public testing::Test {
 protected:
  InterruptedUpdate() {
    InstallPackage(folder.Path(), package, server);
    LaunchRun(folder.Path()).UntilEntered();
  }

  // What each moment of a start leaves on the disk, if the program ends there or the power. Then
  // whatever has not been written out yet is empty.
  std::set<FileSet> Interrupt() {
    std::set<FileSet> moments;
    std::set<std::string> isSafe;
    const auto keep = [&] {
      for (const auto& [path, text] : ReadFolder(folder / "data")) isSafe.insert(text);
    };
    const auto note = [&](FileSet files) {
      moments.insert(files);
      for (auto& [path, text] : files) {
        if (!isSafe.contains(text)) text.clear();
      }
      moments.insert(files);
    };
    keep();
    const FileChangeWatch watch([&](const std::string& path) {
      if (path.empty()) return keep();
      FileSet files = ReadFolder(folder / "data");
      note(files);
      if (!path.ends_with(".new")) return;
      // A file takes its place. The line that announces it may have been written in part.
      std::string& list = files.at("l_md5.txt");
      list.resize(list.size() - 3);
      moments.insert(files);
    });
    LaunchRun(folder.Path()).UntilEntered();
    note(ReadFolder(folder / "data"));
    return moments;
  }

  void GoOn(const std::set<FileSet>& moments, const Release& release) {
    server.Publish(release);
    for (const FileSet& moment : moments) {
      SCOPED_TRACE(testing::PrintToString(moment) + " to " + std::to_string(release.res));
      fs::remove_all(folder / "data");
      WriteFolder(folder / "data", moment);
      LaunchRun run(folder.Path());
      run.UntilEntered();
      ExpectInstalled(run, release);
    }
  }

  // In memory if there is room: a disk would hold up the many small updates.
  TestFolder folder{fs::exists("/dev/shm") ? "/dev/shm" : fs::temp_directory_path()};
  const Release package{.files = {{"res/a.png", "a1"}, {"res/b.png", "b1"}}};
  const Release old{.engine = 2,
                    .res = 2,
                    .files = {{"res/a.png", "a2"}, {"res/b.png", "b1"}, {"res/gone.png", "g2"}}};
  const Release next{.engine = 3,
                     .res = 3,
                     .files = {{"res/a.png", "a3"},
                               {"res/b.png", "b3"},
                               {"res/new.png", "n3"},
                               {"launch/res/logo.png", "l3"}}};
  AssetServer server{old};
};

// To the new release, and also back to the old one, should the server have withdrawn the new one.
TEST_F(InterruptedUpdate, TheNextStartMakesItWhole) {
  server.Publish(next);
  const std::set<FileSet> moments = Interrupt();
  EXPECT_GT(moments.size(), 60u);
  GoOn(moments, next);
  GoOn(moments, old);
}

TEST_F(InterruptedUpdate, ANewerPackageComesIntoItsOwn) {
  const Release newer{.engine = 3, .res = 2, .files = {{"res/a.png", "a4"}, {"res/b.png", "b4"}}};
  InstallPackage(folder.Path(), newer, server);
  server.Publish(newer);
  GoOn(Interrupt(), newer);
}

}  // namespace
