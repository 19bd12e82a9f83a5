/*
 * Checks file access that lays a writable folder over a package, which is a folder or a zip
 * archive. Reads look into the writable folder first, and changes touch only that one. Whole files
 * are written as drafts and then put in place, so readers see the old or the new content but no
 * mixture. Put and Get go around the tested class, to prepare or look at the disk itself. The
 * tests also cover paths and links that lead outside, damaged archives and a lack of file handles.
 */
#include "host/files.h"

#include <gmock/gmock.h>
#include <sys/resource.h>

#include "support/makeZip.h"
#include "support/testFolder.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Optional;

namespace fs = std::filesystem;

namespace {

void Put(const std::string& path, const std::string& text) {
  fs::create_directories(fs::path(path).parent_path());
  std::ofstream(path, std::ios::binary) << text;
}

// A file that cannot be opened gives an empty text, so this cannot tell a missing file from an
// empty one.
std::string Get(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

// The program can open nothing more, while it lives.
class NoHandles {
 public:
  NoHandles() {
    getrlimit(RLIMIT_NOFILE, &m_Before);
    // Only the soft limit drops to zero. The hard one stays, as otherwise the destructor could not
    // raise the limit again without special rights. Files that are already open keep working.
    const rlimit none{0, m_Before.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
  }
  ~NoHandles() { setrlimit(RLIMIT_NOFILE, &m_Before); }

 private:
  rlimit m_Before;
};

class FilesTest : public testing::Test {
 protected:
  TestFolder folder;
  const std::string package = folder / "package";
  // Two levels deep, so that "../secret" names a real file that still lies inside the test's
  // folder.
  const std::string writable = folder / "data/player";
};

TEST_F(FilesTest, ReadsSeeTheWritableCopyFirst) {
  const std::map<std::string, std::string> entries = {
      {"env.txt", "old"}, {"script/a.txt", "a"}, {"script/b/c.txt", std::string(100'000, 'c')}};
  for (const auto& [name, text] : entries) Put(package + "/" + name, text);
  Put(package + ".zip", MakeZip(entries));

  for (const std::string kind : {"", ".zip"}) {
    SCOPED_TRACE("package" + kind);
    // Each kind of package gets its own writable folder, so the second round does not see what the
    // first one wrote.
    Files files(package + kind, writable + kind);
    EXPECT_THAT(files.Read("env.txt"), Optional(std::string("old")));
    EXPECT_TRUE(files.Write("env.txt", "new"));
    EXPECT_TRUE(files.Write("script/b/0.txt", ""));
    EXPECT_THAT(files.Read("env.txt"), Optional(std::string("new")));
    EXPECT_THAT(files.Read("script/b/0.txt"), Optional(std::string()));
    // Doubled slashes and "." are dropped before the lookup, in a folder and an archive alike.
    EXPECT_THAT(files.Read("script//b/./c.txt"), Optional(entries.at("script/b/c.txt")));
    // Files of both places in one sorted list, with the one that was only written between those of
    // the package.
    EXPECT_THAT(files.List("script/"),
                ElementsAre("script/a.txt", "script/b/0.txt", "script/b/c.txt"));
    EXPECT_EQ(files.List("").size(), 4u);
    // The argument names a folder and is not a mere prefix of names.
    EXPECT_THAT(files.List("scr"), IsEmpty());

    EXPECT_TRUE(files.Exists("script/a.txt"));
    for (const char* missing : {"script", "script/", "", "script/d.txt"}) {
      EXPECT_FALSE(files.Exists(missing)) << missing;
      EXPECT_FALSE(files.Read(missing)) << missing;
    }
    EXPECT_THAT(files.FullPath("env.txt"), Optional(files.WritableDir() + "env.txt"));
    // An entry of an archive has no path on the disk, so only the package that is a folder can
    // give one.
    EXPECT_EQ(files.FullPath("script/a.txt").has_value(), kind.empty());

    EXPECT_TRUE(files.Remove("env.txt"));
    EXPECT_TRUE(files.RemoveTree("script"));
    // Removing deletes the writable copy alone, so the package's file shows through again. The
    // list shrinks from 4 to 3 because only "script/b/0.txt" had no counterpart there.
    EXPECT_THAT(files.Read("env.txt"), Optional(std::string("old")));
    EXPECT_EQ(files.List("").size(), 3u);
  }
  EXPECT_THROW(Files(package + ".missing", writable), std::exception);
}

TEST_F(FilesTest, WhatAnotherProgramReplacesOrRemovesIsReadWholeOrNotAtAll) {
  constexpr int kReads = 3000;
  Files other("", writable);
  const Files files("", writable);
  // Very different lengths, so a read that mixed both texts or stopped halfway would equal
  // neither.
  const std::string texts[] = {"short", std::string(100'000, 'l')};
  // Declared after all that it uses, so it is stopped and joined before they go, also when a
  // failed ASSERT leaves the test early.
  const std::jthread writer([&](const std::stop_token& isOver) {
    while (!isOver.stop_requested()) {
      for (const std::string& text : texts) other.Write("a", text);
      other.Remove("a");
    }
  });
  for (int found = 0; found < kReads;) {
    const std::optional<std::string> text = files.Read("a");
    // Finding nothing is allowed, as the writer also removes the file. Such a read does not count
    // towards the 3000.
    if (!text) continue;
    ++found;
    ASSERT_EQ(std::ranges::count(texts, *text), 1) << text->size() << " bytes";
  }
}

TEST_F(FilesTest, ChangesMakeFoldersAndReplaceTargets) {
  Files files("", writable);
  EXPECT_TRUE(files.Append("log/a/run.log", "1"));
  EXPECT_TRUE(files.Append("log/a/run.log", "2"));
  EXPECT_TRUE(files.Write("old.log", "old"));
  EXPECT_TRUE(files.Rename("log/a/run.log", "old.log"));
  EXPECT_THAT(files.Read("old.log"), Optional(std::string("12")));
  // The source is gone by now. A failed rename must leave the target as it is.
  EXPECT_FALSE(files.Rename("log/a/run.log", "old.log"));
  EXPECT_TRUE(files.Exists("old.log"));
  // What is already missing counts as removed, and the same holds for a whole tree.
  EXPECT_TRUE(files.Remove("log/a/run.log"));
  EXPECT_TRUE(files.RemoveTree("nothing/here/"));
  EXPECT_TRUE(files.MakeDir("log/a/"));
  EXPECT_FALSE(files.MakeDir("old.log/a"));
  EXPECT_FALSE(files.Write("log/a", "a folder stands there"));
  // Folders are not listed, though "log/a" still exists.
  EXPECT_THAT(files.List(""), ElementsAre("old.log"));
}

TEST_F(FilesTest, UnsafePathsFailEverywhere) {
  Put(folder / "data/secret", "secret");
  Files files("", writable);
  // The source of the renames below, so that they fail because of the target path and not for want
  // of a file.
  files.Write("a", "a");
  using namespace std::string_literals;
  // The suffix `s` keeps the zero byte in "..\0", at which a plain C string would end.
  for (const std::string& path : {"../secret"s, "b/../../secret"s, folder / "data/secret",
                                  "..\\secret"s, "C:secret"s, ".."s, "..\0"s, ""s, "."s, "./"s}) {
    SCOPED_TRACE(path);
    EXPECT_FALSE(files.Read(path));
    EXPECT_FALSE(files.FullPath(path));
    EXPECT_FALSE(files.Write(path, "x"));
    EXPECT_FALSE(files.Append(path, "x"));
    EXPECT_FALSE(files.Rename("a", path));
    EXPECT_FALSE(files.Rename(path, "b"));
    EXPECT_FALSE(files.Remove(path));
    EXPECT_FALSE(files.RemoveTree(path));
    EXPECT_FALSE(files.MakeDir(path));
  }
  EXPECT_THAT(files.List(".."), IsEmpty());
  EXPECT_TRUE(files.Write("..a/b..", "names may hold dots"));
  // None of the attempts may have touched the file outside.
  EXPECT_EQ(Get(folder / "data/secret"), "secret");
  EXPECT_TRUE(files.Exists("a"));
}

TEST_F(FilesTest, ChangesFollowNoLinkOutside) {
  const std::string outside = folder / "outside/file";
  Put(outside, "kept");
  Files files("", writable);
  // The links need the writable folder, which exists once the object above has been made.
  fs::create_symlink(folder / "outside", writable + "/folder");
  fs::create_symlink(outside, writable + "/file");
  EXPECT_FALSE(files.Write("folder/file", "x"));
  EXPECT_FALSE(files.Append("folder/file", "x"));
  // Appending would write through the link into the file outside, so it fails. Write below
  // succeeds, because it puts a new file in the link's place.
  EXPECT_FALSE(files.Append("file", "x"));
  EXPECT_FALSE(files.Remove("folder/file"));
  EXPECT_FALSE(files.RemoveTree("folder/file"));
  EXPECT_FALSE(files.MakeDir("folder/new"));
  EXPECT_TRUE(files.Write("file", "replaces the link"));
  EXPECT_TRUE(files.RemoveTree("folder"));  // the link alone
  EXPECT_EQ(Get(outside), "kept");
  EXPECT_FALSE(fs::exists(folder / "outside/new"));
}

TEST_F(FilesTest, DraftsReplaceTheirTargetAsAWhole) {
  {
    Files files("", writable);
    files.Write("a", "old");
    Files::Draft kept(files, "a");
    {
      // A second draft for the same target. It is never placed, so its end discards it without
      // disturbing the first one.
      Files::Draft dropped(files, "a");
      EXPECT_TRUE(dropped.Add("dropped"));
    }
    EXPECT_TRUE(kept.Add("n"));
    EXPECT_TRUE(kept.Add("ew"));
    // Nothing reaches the target before Place, and the folder of the drafts stays out of the list.
    EXPECT_EQ(Get(writable + "/a"), "old");
    EXPECT_THAT(files.List(""), ElementsAre("a"));
    EXPECT_TRUE(kept.Place());
    EXPECT_EQ(Get(writable + "/a"), "new");
    EXPECT_TRUE(fs::is_empty(writable + "/.drafts"));
  }
  Put(writable + "/.drafts/999999999-1", "left by a crash");  // no program has such an id
  // Making the object clears away drafts whose program no longer runs.
  const Files files("", writable);
  EXPECT_TRUE(fs::is_empty(writable + "/.drafts"));
}

TEST_F(FilesTest, AProgramThatStartsLeavesTheDraftsOfOthers) {
  Files files("", writable);
  Files::Draft draft(files, "a");
  EXPECT_TRUE(draft.Add("new"));
  // Must not sweep away the draft above, since the program that it belongs to is still running.
  const Files other("", writable);
  EXPECT_TRUE(draft.Place());
  EXPECT_EQ(Get(writable + "/a"), "new");
}

// Overwrites a little-endian number in the archive's directory entry, `offset` bytes into it.
std::string Forge(std::string zip, std::size_t offset, std::uint32_t value) {
  // The mark of an entry in the archive's central directory. The first one found is changed, which
  // is the entry that the forged cases ask for.
  const std::size_t entry = zip.find("PK\1\2");
  // For example, 70'000 is 0x11170 and becomes the bytes 70 11 01 00.
  for (std::size_t i = 0; i < 4; ++i) zip[entry + offset + i] = static_cast<char>(value >> (8 * i));
  return zip;
}

TEST_F(FilesTest, UnzipTakesOneSoundEntry) {
  // Places of the CRC-32 and of the unpacked size within a directory entry of the zip format.
  constexpr std::size_t kChecksum = 16;
  constexpr std::size_t kSize = 24;
  const std::string text(200'000, 'x');
  const std::string zip = MakeZip({{"res/中文.txt", text}, {"z", "other"}});
  Files files("", writable);
  files.Write("good.zip", zip);
  EXPECT_TRUE(files.Unzip("good.zip", "res/中文.txt", "res/中文.txt"));
  EXPECT_THAT(files.Read("res/中文.txt"), Optional(text));

  // Has to survive every failure below: unpacked data may replace the target only after the whole
  // entry has been checked.
  files.Write("target", "old");
  const struct {
    const char* what;
    std::string archive;
    const char* entry;
  } cases[] = {
      {"no such entry", zip, "y"},
      {"no archive", "PK", "z"},
      {"cut short", zip.substr(0, zip.size() / 2), "z"},
      {"wrong checksum", Forge(zip, kChecksum, 1), "res/中文.txt"},
      {"longer than it says", Forge(zip, kSize, 70'000), "res/中文.txt"},
      {"too large", Forge(zip, kSize, (1u << 30) + 1), "res/中文.txt"},
  };
  // Half an archive lacks the directory, which stands at the end. The entry of 200'000 bytes
  // yields more than the 70'000 it tells, and the last row is one byte above 1 GiB.
  for (const auto& row : cases) {
    files.Write("bad.zip", row.archive);
    EXPECT_FALSE(files.Unzip("bad.zip", row.entry, "target")) << row.what;
  }
  EXPECT_FALSE(files.Unzip("missing.zip", "z", "target"));
  EXPECT_FALSE(files.Unzip("good.zip", "z", "../target"));
  EXPECT_THAT(files.Read("target"), Optional(std::string("old")));
  // Failed attempts leave no half-written drafts behind.
  EXPECT_TRUE(fs::is_empty(writable + "/.drafts"));
}

TEST_F(FilesTest, WhatCannotBeReadIsNotMissing) {
  Files files("", writable);
  files.Write("folder/a", "a");
  {
    const NoHandles none;
    // The file exists but cannot be opened, which has to be an error. An empty result would make
    // the caller believe that there is no such file, as is true for "folder/b".
    EXPECT_THROW(files.Read("folder/a"), std::exception);
    EXPECT_THROW(files.List("folder"), std::exception);
    EXPECT_FALSE(files.Read("folder/b"));
  }
  // The block above has ended and with it the limit, so the same calls work again.
  EXPECT_THAT(files.Read("folder/a"), Optional(std::string("a")));
  EXPECT_THAT(files.List("folder"), ElementsAre("folder/a"));
}

TEST_F(FilesTest, Md5) {
  Files files("", writable);
  files.Write("a", "abc");
  EXPECT_THAT(files.Md5File("a"), Optional(std::string("900150983cd24fb0d6963f7d28e17f72")));
  // Takes the text itself, while Md5File takes a path and gives nothing for a missing file.
  EXPECT_EQ(Files::Md5(""), "d41d8cd98f00b204e9800998ecf8427e");
  EXPECT_FALSE(files.Md5File("b"));
}

}  // namespace
