/*
 * Tests the pure parts of an update: reading digest lists, keeping paths inside the update's
 * folders, planning what to fetch and remove, and following redirects. No file or server is
 * needed, as lists and headers are plain strings and the digests on disk come from a function that
 * the test passes in.
 */
#include "launch/digestList.h"

#include <gmock/gmock.h>

#include "launch/httpDown.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Optional;

namespace {

// The default size of 1 matches the "1" in lists where the size does not matter.
DigestEntry File(const std::string& path, const std::string& digest, double size = 1) {
  return {path, digest, size};
}

std::vector<std::string> Paths(const DigestMap& files) {
  std::vector<std::string> paths;
  for (const auto& [path, entry] : files) paths.push_back(path);
  return paths;
}

TEST(DigestList, TakesTheMiddleOfAnMd5) {
  EXPECT_EQ(CutDigest("d41d8cd98f00b204e9800998ecf8427e"), "8f00b204e9800998");
}

TEST(DigestList, ReadsAnyFormThatListsComeIn) {
  const auto clean = ReadDigestList("aa,12,res/a.png\nbb,3,script/b c.cfg\n");
  EXPECT_THAT(clean, ElementsAre(File("res/a.png", "aa", 12), File("script/b c.cfg", "bb", 3)));
  // The same two files each time: with an empty first line and no last line break, with capitals,
  // backslashes and Windows line ends, and with extra or missing fields. A line of two fields is
  // dropped, and a fourth field is ignored.
  for (const char* text : {
           "\naa,12,res/a.png\nbb,3,script/b c.cfg",
           "AA,12,res\\a.png\r\n\r\nbb,3,script\\b c.cfg\r\n",
           "aa,12,res/a.png,more\ncc,1\nbb,3,script/b c.cfg\ndd,5,res/ha",
       }) {
    auto entries = ReadDigestList(text);
    // A path cut short at the end of a list looks like a whole one, so it is left open whether the
    // entry is kept.
    std::erase_if(entries, [](const DigestEntry& entry) { return entry.Name == "res/ha"; });
    EXPECT_EQ(entries, clean) << text;
  }
  // A size that is no number, negative or empty becomes 0, and the file stays in the list.
  EXPECT_THAT(ReadDigestList("aa,many,res/a\naa,-1,res/a\naa,,res/a"),
              ElementsAre(File("res/a", "aa", 0), File("res/a", "aa", 0), File("res/a", "aa", 0)));
  EXPECT_EQ(ReadDigestList(FormatDigestLine(clean[1])).front(), clean[1]);
}

TEST(DigestList, RefusesPathsThatAreNotAnUpdatesOwn) {
  // Only files below an update's folders pass. The folder's name must match whole and in case, so
  // "resource/a" and "RES/a" fail, and ".." is refused even behind a good folder. The launcher's
  // own records, such as l_md5.txt, thus can't be overwritten by a list.
  for (const char* path :
       {"", "/etc/passwd", "/res/a", "C:/res/a", "C:res/a", "../res/a", "res/../l_md5.txt",
        "res/..", "res", "res/", "l_md5.txt", "l_res.ver", "env.txt", "./env.txt", "RES/a",
        "resource/a", "depend/../../a", "./res/../../a", "//res/a"}) {
    EXPECT_EQ(UpdatePath(path), std::nullopt) << path;
  }
  EXPECT_THAT(UpdatePath("./res//a/./b.png"), Optional(std::string("res/a/b.png")));

  std::vector<std::string> refused;
  EXPECT_THAT(ReadDigestList("aa,1,..\\..\\x\nbb,1,res/a\ncc,1,env.txt", &refused),
              ElementsAre(File("res/a", "bb")));
  // Refused paths are reported with their slashes already turned.
  EXPECT_THAT(refused, ElementsAre("../../x", "env.txt"));
}

// Which files an update fetches and removes, as lists of the package, the installed updates and the
// server and the files' own digests decide it.
TEST(UpdatePlan, FollowsTheLists) {
  // "disk" differs from the digests "1" to "4", so a plan shows whether it went by the file or by
  // a list.
  const DigestOf disk = [](const std::string& path) {
    return path == "res/lost" ? std::nullopt : std::optional<std::string>("disk");
  };
  const auto plan = [&](DigestLists lists, bool CheckMd5 = false) {
    return PlanUpdate(lists, CheckMd5, disk);
  };
  // New, changed and unchanged files.
  UpdatePlan made = plan({.package = {File("res/a", "1"), File("res/b", "2")},
                          .remote = {File("res/a", "1"), File("res/b", "3"), File("res/c", "4")}});
  // res/a is left out because the lists agree. Had its file been asked, "disk" would differ from
  // "1" and it would be fetched.
  EXPECT_THAT(Paths(made.res), ElementsAre("res/b", "res/c"));
  EXPECT_THAT(made.remove, IsEmpty());
  EXPECT_FALSE(made.hasProgram);

  // The launcher's own files are parted from the rest.
  made = plan({.remote = {File("launch/res/logo.png", "1", 5), File("depend/libgame.so", "2", 7),
                          File("res/panel/login/loginnew/launch-majia1.jpg", "3", 11)}});
  // 5 + 11: the picture in the login panel counts as the launcher's although it lies under res.
  EXPECT_EQ(TotalSize(made.launch), 16);
  EXPECT_EQ(TotalSize(made.res), 7);
  EXPECT_TRUE(made.hasProgram);

  // Where package and updates disagree, the file decides; a file that is gone leaves it to the
  // list.
  const DigestLists both{.package = {File("res/a", "1"), File("res/lost", "1")},
                         .installed = {File("res/a", "2"), File("res/lost", "2")},
                         .remote = {File("res/a", "disk"), File("res/lost", "2")}};
  // For res/a only the file's own digest equals the server's. res/lost has no file, so the
  // installed list's "2" counts and not the package's "1".
  EXPECT_THAT(Paths(plan(both).res), IsEmpty());

  // Files of updates alone are only looked at when that is asked for.
  const DigestLists added{.installed = {File("res/a", "1")}, .remote = {File("res/a", "1")}};
  EXPECT_THAT(Paths(plan(added).res), IsEmpty());
  EXPECT_THAT(Paths(plan(added, true).res), ElementsAre("res/a"));

  // Installed files that the server dropped go, however long its list is.
  DigestLists dropped{.package = {File("res/a", "1")},
                      .installed = {File("res/b", "1")},
                      .remote = {File("res/a", "1")}};
  EXPECT_THAT(plan(dropped).remove, ElementsAre("res/b"));
  // The server's list now has as many files as package and updates together, which must not hide
  // the dropped one.
  dropped.remote.push_back(File("res/c", "1"));
  EXPECT_THAT(plan(dropped).remove, ElementsAre("res/b"));
}

TEST(RedirectTarget, IsAnAddressOfTheWeb) {
  const std::string from = "http://a.test:81/x/y.zip?v=1";
  // A target without a host keeps scheme, host and port of the first address, and one that starts
  // with "//" keeps only the scheme. The query of the first address is not carried over.
  const std::pair<const char*, std::optional<std::string>> cases[] = {
      {"date: now\nlocation: http://b.test/z?v=2 \r\nserver: http://c.test\n",
       "http://b.test/z?v=2"},
      {"location: https://b.test/z\n", "https://b.test/z"},
      {"location: /z\n", "http://a.test:81/z"},
      {"location: //b.test/z\n", "http://b.test/z"},
      {"location: ftp://b.test/z\n", {}},
      {"location: file:///etc/passwd\n", {}},
      {"server: location: http://b.test\n", {}},
      {"", {}},
  };
  for (const auto& [headers, target] : cases) EXPECT_EQ(RedirectTarget(from, headers), target);
}

}  // namespace
