#include "app/options.h"

#include <gmock/gmock.h>

#include <vector>

namespace {

std::optional<Options> Parse(std::vector<const char*> words) {
  words.insert(words.begin(), "client");
  return Options::Parse(static_cast<int>(words.size()), words.data());
}

TEST(OptionsTest, TakesWhatTheLineAsksFor) {
  const auto none = Parse({});
  ASSERT_TRUE(none);
  EXPECT_FALSE(none->headless);
  EXPECT_EQ(none->frames, 0);
  EXPECT_EQ(none->package, "package");

  const auto all = Parse({"--headless", "--frames", "60", "--shot", "a.png", "--replay", "r.txt",
                          "--package", "p.zip", "--data", "d", "--keep"});
  ASSERT_TRUE(all);
  EXPECT_TRUE(all->headless);
  EXPECT_EQ(all->frames, 60);
  EXPECT_EQ(all->shot + all->replay + all->package + all->data, "a.pngr.txtp.zipd");

  EXPECT_TRUE(none->KeepsAccounts());
  EXPECT_TRUE(all->KeepsAccounts());
  EXPECT_FALSE(Parse({"--replay", "r.txt"})->KeepsAccounts());

  EXPECT_TRUE(Parse({"--check"})->check);
  EXPECT_EQ(Parse({"--seed", "0"})->seed, 0u);
  EXPECT_EQ(Parse({"--size", "2400x1080"})->size, (Size{2400, 1080}));
  EXPECT_EQ(Parse({"--server", "s1.example.org:7000"})->serverPort, 7000);
  EXPECT_EQ(Parse({"--server", "[::1]:7000"})->serverAddress, "::1");
}

TEST(OptionsTest, RefusesWhatItDoesNotUnderstand) {
  for (const std::vector<const char*>& words : {std::vector{"--frames"},
                                                {"--frames", "0"},
                                                {"--frames", "-5"},
                                                {"--frames", "6x"},
                                                {"--frames", "99999999999"},
                                                {"--seed", "-1"},
                                                {"--shot"},
                                                {"--server", "host"},
                                                {"--server", ":7000"},
                                                {"--server", "host:70000"},
                                                {"--size", "2400"},
                                                {"--size", "1e9x1080"},
                                                {"--window"},
                                                {"a.png"}}) {
    EXPECT_FALSE(Parse(words)) << words[0];
  }
}

}  // namespace
