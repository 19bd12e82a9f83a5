/*
 * Checks KeptFile, which keeps a text at a path that one holder at a time owns. Writing can go on
 * after Write returns, and its result tells of earlier writing. The tests open the same path again
 * to see what a later holder finds, even after the writer was killed.
 */
#include "host/keptFile.h"

#include <gmock/gmock.h>
#include <signal.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <thread>

#include "support/testFolder.h"

namespace {

TEST(KeptFileTest, OneProgramHasItAndNobodyElseMayReadIt) {
  const TestFolder folder;
  const std::string path = folder / "kept";
  {
    KeptFile first(path);
    // A second holder of the path is not refused. It can read the note, but the file is not its
    // own.
    const KeptFile second(path);
    EXPECT_TRUE(first.IsOurs());
    EXPECT_FALSE(second.IsOurs());
    first.SetNote("7000");
    EXPECT_EQ(second.GetNote(), "7000");
    EXPECT_FALSE(first.Read());
    first.Write("one");
    EXPECT_TRUE(first.Write("two"));
  }
  const KeptFile later(path);
  EXPECT_TRUE(later.IsOurs());
  EXPECT_EQ(later.Read(), "two");
  EXPECT_EQ(std::filesystem::status(path).permissions(), std::filesystem::perms(0600));
}

TEST(KeptFileTest, OneThatCannotBeOpenedDoesNotCountAsMissing) {
  const TestFolder folder;
  // A link to itself cannot be opened, which is a different error from a missing file and must not
  // read as an empty result.
  std::filesystem::create_symlink("kept", folder / "kept");
  EXPECT_ANY_THROW(KeptFile(folder / "kept").Read());
  std::filesystem::create_symlink("other.lock", folder / "other.lock");
  EXPECT_ANY_THROW(KeptFile(folder / "other").Read());
}

TEST(KeptFileTest, WhatRootWritesBelongsToTheOwnerOfTheFolder) {
  if (geteuid() != 0) GTEST_SKIP();
  constexpr uid_t kOwner = 1234;
  const TestFolder folder;
  ASSERT_EQ(chown(folder.Path().c_str(), kOwner, kOwner), 0);
  KeptFile(folder / "kept").Write("text");
  for (const char* const name : {"kept", "kept.lock"}) {
    struct stat file;
    ASSERT_EQ(stat((folder / name).c_str(), &file), 0);
    EXPECT_EQ(file.st_uid, kOwner) << name;
  }
}

TEST(KeptFileTest, WhatCannotBeWrittenIsToldAndTriedAgain) {
  const TestFolder folder;
  const std::string path = folder / "kept";
  KeptFile file(path);
  std::filesystem::create_directory(path + ".new");  // in its way
  file.Write("text");
  EXPECT_FALSE(file.Write("text"));
  while (file.IsWriting()) std::this_thread::yield();
  std::filesystem::remove(path + ".new");
  // Still false although the way is free, because the result tells of an earlier write. Success
  // shows one call later.
  EXPECT_FALSE(file.Write("text"));
  EXPECT_TRUE(file.Write("text"));
  EXPECT_EQ(file.Read(), "text");
}

TEST(KeptFileTest, AKillAtAnyMomentLeavesAWholeFile) {
  constexpr std::size_t kLength = 300'000;
  const TestFolder folder;
  const std::string path = folder / "kept";
  KeptFile(path).Write(std::string(kLength, 'a'));
  for (int i = 0; i < 100; ++i) {
    const pid_t writer = fork();
    if (writer == 0) {
      KeptFile file(path);
      // Runs until killed, so the child does not return into the test program.
      for (char letter = 'a';; letter = letter == 'z' ? 'a' : letter + 1) {
        file.Write(std::string(kLength, letter));
      }
    }
    // From 2000 to 2000 + 70 * 99 = 8930 microseconds, so the kills fall at different moments of
    // the writing.
    std::this_thread::sleep_for(std::chrono::microseconds(2000 + 70 * i));
    kill(writer, SIGKILL);
    waitpid(writer, nullptr, 0);
    const KeptFile file(path);
    ASSERT_TRUE(file.IsOurs());
    const auto text = file.Read();
    ASSERT_TRUE(text);
    // A short file or a mix of two writes would differ from one letter at full length.
    ASSERT_EQ(*text, std::string(kLength, text->front()));
  }
}

}  // namespace
