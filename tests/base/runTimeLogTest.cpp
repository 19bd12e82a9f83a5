/*
 * Starts clients on one test folder, lets them log through the host, then reads the files left
 * under its data folder: which run each file holds, and how much one long run may leave behind.
 */
#include "base/runTimeLog.h"

#include <gmock/gmock.h>

#include "support/testClient.h"

using testing::MatchesRegex;
using testing::Optional;

namespace {

TEST(RunTimeLog, KeepsTheLogsOfTheLastRuns) {
  const TestFolder folder;
  // The folder outlives the five clients, so run 5 is found in runtime.log, runs 4 to 2 in the
  // numbered files, and run 1 is gone.
  for (const char* line : {"1", "2", "3", "4", "5"}) {
    Client client(QuietOptions(folder));
    const Client::Scope scope(client);
    client.Add<clsRunTimeLog>();
    host().app.Log(line);
    host().app.Log("end");
  }
  const Files files({}, folder / "data");
  const struct {
    const char* file;
    const char* line;
  } logs[] = {
      {"runtime.log", "5"}, {"runtime_1.log", "4"}, {"runtime_2.log", "3"}, {"runtime_3.log", "2"}};
  const std::string stamp = "\\[....-..-.. ..:..:..\\]";
  for (const auto& [file, line] : logs) {
    EXPECT_THAT(files.Read(file),
                Optional(MatchesRegex(stamp + line + "\t\n" + stamp + "end\t\n")));
  }
  EXPECT_FALSE(files.Exists("runtime_4.log"));
}

TEST(RunTimeLog, AnEndlessOneCountsAsSeveral) {
  const TestFolder folder;
  Client client(QuietOptions(folder));
  const Client::Scope scope(client);
  client.Add<clsRunTimeLog>();
  const std::string line(1 << 20, 'x');
  // 80 lines of 1 MiB exceed what is kept: 50 to 70 MiB must remain, so part of even a single run
  // is dropped.
  for (int i = 0; i < 80; ++i) host().app.Log(line);
  std::uintmax_t size = 0;
  for (const auto& log : std::filesystem::directory_iterator(folder / "data")) {
    if (log.is_regular_file()) size += log.file_size();
  }
  EXPECT_GT(size, 50u << 20);
  EXPECT_LT(size, 70u << 20);
}

}  // namespace
