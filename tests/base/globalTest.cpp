#include "base/global.h"

#include <gmock/gmock.h>

#include "base/const.h"
#include "base/envConst.h"
#include "support/testClient.h"

namespace {

class GlobalTest : public testing::Test {
 protected:
  TestFolder folder;
  Client client{QuietOptions(folder)};
  Client::Scope scope{client};
  EnvSettings& env = client.Add<EnvSettings>();
  Global& state = client.Add<Global>();
};

TEST(ConstTest, TheDesignSpaceIsFittedAndCentred) {
  const struct {
    Size device;
    double scale, x, y;
  } cases[] = {{{1920, 1080}, 1.5, 0, 0}, {{2340, 1080}, 1.5, 210, 0}, {{1024, 768}, 0.8, 0, 96}};
  for (const auto& [device, scale, x, y] : cases) {
    const TestFolder folder;
    HostOptions options = QuietOptions(folder);
    options.device = device;
    Client client(options);
    const Client::Scope scope(client);
    client.Add<class Const>();
    EXPECT_DOUBLE_EQ(Const().SCREEN_SCALE, scale);
    EXPECT_EQ(Const().SCREEN_OFFSET_X, x);
    EXPECT_EQ(Const().SCREEN_OFFSET_Y, y);
  }
}

TEST_F(GlobalTest, DeviceFactsForTheServer) {
  EXPECT_EQ(state.GetPhoneInfo(),
            "UNKNOWN;UNKNOWN;UNKNOWN;UNKNOWN;UNKNOWN;UNKNOWN;11111111111111;"
            "UNKNOWN;UNKNOWN;UNKNOWN");
  EXPECT_EQ(state.GetDevStr(), "N:N");
  EXPECT_TRUE(state.GetDevUid().IsNothing());

  env.Apply(
      "PHONE_SYS_VER = \"\"\nPHONE_BRAND = \"B\"\nPHONE_WIDTH = 1280\nPHONE_IMEI = \"12\"\n"
      "cpu = \"a b c\"");
  EXPECT_EQ(state.GetPhoneInfo(), ";1280;UNKNOWN;UNKNOWN;UNKNOWN;B;12;a+b+c;UNKNOWN;UNKNOWN");
  EXPECT_EQ(state.GetDevStr(), "B:N");
}

TEST_F(GlobalTest, SwitchesFollowTheEnvironmentOfTheHandOver) {
  EXPECT_FALSE(state.EnableVoiceMsg);
  EXPECT_TRUE(state.EnableShare);
  env.Apply("CHAT_DOWNLOAD_SERVER_URL = \"a\"\nCHAT_UPLOAD_SERVER_URL = \"b\"\nMAJIA = 2");
  state.OnReload();
  EXPECT_TRUE(state.EnableVoiceMsg);
  EXPECT_FALSE(state.EnableShare);
  env.Apply("GLOBAL_SWITCH_YY = false");
  state.OnReload();
  EXPECT_FALSE(state.EnableVoiceMsg);
}

TEST_F(GlobalTest, CountsNeighbours) {
  Neighbours& players = state.Neighborr;
  players[Neighbours::modle].Set(7, 1001);
  players[Neighbours::friends].Set(8, 1001);
  players[Neighbours::paper].Set(9, 1001);
  players[Neighbours::Npc].Set(10, 1001);
  EXPECT_EQ(players.Acount(), 3u);
  EXPECT_EQ(players.Mcount(), 2u);
  players.Reset();
  EXPECT_EQ(players.Acount(), 0u);
}

TEST_F(GlobalTest, LogoutForgetsWhatWasHeldBack) {
  state.IsLoadingFrist = false;
  state.ProtocolCallBackWaittingList.push_back({"c_hero", {1}});
  state.ClearData();
  EXPECT_TRUE(state.IsLoadingFrist);
  EXPECT_TRUE(state.ProtocolCallBackWaittingList.empty());
}

}  // namespace
