/*
 * Checks how environment settings are read from lines of the form NAME = value. Values are quoted
 * texts, numbers or switches, and they reach the settings through a file or directly as text. A
 * file is taken whole or not at all.
 */
#include "base/envConst.h"

#include <gmock/gmock.h>

#include "support/testClient.h"

namespace {

class EnvConstTest : public testing::Test {
 protected:
  TestFolder folder;
  Client client{QuietOptions(folder)};
  Client::Scope scope{client};
  EnvSettings& env = client.Add<EnvSettings>();
};

TEST_F(EnvConstTest, ReadsTextsNumbersAndSwitches) {
  EXPECT_EQ(env.PACKAGE_TYPE.Text(), "INNER");
  // Mixes CRLF and LF endings, a blank line, indentation, escapes, an unknown name and a last line
  // without a line end; all are accepted. CDN_VER appears twice and the later 3 wins.
  ASSERT_TRUE(client.host.files.Write("env.txt",
                                      "ASSET_URL=\"http://a/?b=1\"\r\n"
                                      "\n"
                                      "  PF = \"a \\\"b\\\" \\\\\" \n"
                                      "CDN_VER = 2.5\n"
                                      "NEED_SDK = 0\n"
                                      "SHOW_SHARE = false\n"
                                      "NOT_KNOWN_1 = -1\n"
                                      "CDN_VER = 3"));
  EXPECT_TRUE(env.ApplyFile("env.txt"));
  EXPECT_EQ(env.ASSET_URL.Text(), "http://a/?b=1");
  EXPECT_EQ(env.PF.Text(), "a \"b\" \\");
  EXPECT_EQ(env.CDN_VER.Number(), 3);
  EXPECT_TRUE(env.NEED_SDK);  // set and not false
  EXPECT_FALSE(env.SHOW_SHARE);
  EXPECT_FALSE(env.ApplyFile("no such file"));
}

TEST_F(EnvConstTest, ALineOfAnotherFormDropsTheWholeFile) {
  std::vector<std::string> log;
  client.host.app.hooks.Log = [&](std::string_view line) { log.emplace_back(line); };
  for (const char* line :
       {"PF", "PF = b", "PF = \"b", "PF = \"b\" c", "PF = {}", "PF = 1 2", "PF =", "P-F = 1", "= 1",
        "-- b", "PF = nil", "PF = \"b\\", "PF = 0x10"}) {
    SCOPED_TRACE(line);
    log.clear();
    client.host.files.Write("env.txt", "PLATFORM_ID = 5\n\n" + std::string(line));
    EXPECT_FALSE(env.ApplyFile("env.txt"));
    EXPECT_THAT(log, testing::ElementsAre(testing::StartsWith("env.txt:3: ")));
  }
  // The hook refers to the local log, while the client lives on in the fixture, so it is removed
  // before the test ends.
  client.host.app.hooks.Log = {};
  EXPECT_TRUE(env.PLATFORM_ID.IsNothing());
  EXPECT_EQ(env.PF.Text(), "");
}

TEST_F(EnvConstTest, DefaultsLeaveTheOtherSettingsAlone) {
  env.Apply("CDN_VER = 5\nASSET_URL = \"a/\"\nIS_WHITE = true");
  env.SetDefaults();
  EXPECT_EQ(env.CDN_VER.Number(), 1);
  EXPECT_FALSE(env.IS_WHITE);
  EXPECT_EQ(env.ASSET_URL.Text(), "a/");
}

}  // namespace
