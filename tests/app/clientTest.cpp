#include <gmock/gmock.h>

#include <array>
#include <cstdio>
#include <filesystem>
#include <fstream>

#include "support/testFolder.h"

namespace {

// Of this build.
std::filesystem::path Programs() {
  return std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path();
}

// What the client prints, run with these arguments beside an empty package. They may name the
// checkout as $OLDPWD, whatever its path is. Its log goes to `log`.
std::string RunClient(const std::string& arguments, int& status,
                      const std::string& log = "/dev/null") {
  const TestFolder folder;
  std::filesystem::create_directory(folder / "package");
  const std::string client = std::filesystem::relative(Programs() / "client");
  const std::string command =
      "cd " + folder.Path() + " && \"$OLDPWD\"/" + client + " " + arguments + " 2>" + log;
  FILE* const output = popen(command.c_str(), "r");
  std::string text;
  std::array<char, 256> piece;
  while (std::fgets(piece.data(), piece.size(), output)) text += piece.data();
  status = pclose(output);
  return text;
}

TEST(ClientTest, ARunWithoutAWindowEndsWithItsState) {
  int status = 1;
  EXPECT_THAT(RunClient("--headless --frames 5 --shot a.png", status),
              testing::MatchesRegex("state: scene=[^ ]+ view=[^ ]+ .* frames=5 errors=[0-9]+\n"));
  EXPECT_EQ(status, 0);
  RunClient("--headless --frames 5 --shot package", status);
  EXPECT_NE(status, 0);
}

TEST(ClientTest, BeforeItsStateAReplayTellsEachErrorOnceMore) {
  const TestFolder folder;
  std::ofstream(folder / "in.txt") << "open FooView\nopen FooView\n";
  int status = 1;
  const std::string output = RunClient(
      R"(--headless --package "$OLDPWD"/package --replay )" + folder / "in.txt", status, "&1");
  EXPECT_THAT(output, testing::HasSubstr("\nerror: no such view: FooView\nstate: "));
  EXPECT_THAT(output, testing::EndsWith(" errors=2\n"));
}

struct RecordedGame {
  std::string replay;
  std::string end;  // of its state, up to the hero's health
};

void PrintTo(const RecordedGame& game, std::ostream* out) {
  *out << std::filesystem::path(game.replay).filename().string();
}

RecordedGame EndingInTheCity(const std::string& replay, const std::string& result,
                             const std::string& view = "none") {
  return {replay, "scene=MainScene view=" + view + " stage=none result=" + result};
}

std::vector<RecordedGame> RecordedGames() {
  std::vector games{
      EndingInTheCity("login", "none"),     EndingInTheCity("screens", "none"),
      EndingInTheCity("city", "none"),      EndingInTheCity("bag", "none"),
      EndingInTheCity("fight", "won"),      EndingInTheCity("defeat", "lost", "StageView"),
      EndingInTheCity("prologue", "won"),   EndingInTheCity("rewards", "none"),
      EndingInTheCity("editor", "none"),    EndingInTheCity("firstHour", "won"),
      EndingInTheCity("veteranDay", "won"), EndingInTheCity("elite", "won"),
      EndingInTheCity("trial", "won"),      EndingInTheCity("sanctuary", "won"),
      EndingInTheCity("war", "won"),        EndingInTheCity("explore", "won"),
      EndingInTheCity("lobby", "won"),      EndingInTheCity("secondDay", "none", "AthleticsView")};
  for (const int stage : {98, 99, 101, 102, 103, 104, 105, 106, 107, 108, 109}) {
    const std::string id = std::to_string(stage);
    games.push_back({"stages/" + id, "scene=CombatScene view=[^ ]+ stage=" + id + " result=won"});
  }
  return games;
}

class RecordedGameTest : public testing::TestWithParam<RecordedGame> {};

TEST_P(RecordedGameTest, EndsAsItShouldAndWithoutErrors) {
  const auto& [replay, end] = GetParam();
  int status = 1;
  const std::string state = RunClient(
      R"(--headless --seed 1 --package "$OLDPWD"/package --replay "$OLDPWD"/tests/replays/)" +
          replay + ".txt",
      status);
  EXPECT_THAT(state,
              testing::MatchesRegex("state: " + end + " hp=[0-9]+ frames=[0-9]+ errors=0\n"));
  EXPECT_EQ(status, 0);

  // ./test compares those of its builds.
  const std::filesystem::path kept = Programs() / "states" / replay;
  std::filesystem::create_directories(kept.parent_path());
  std::ofstream(kept) << state;
}

INSTANTIATE_TEST_SUITE_P(Replays, RecordedGameTest, testing::ValuesIn(RecordedGames()));

}  // namespace
