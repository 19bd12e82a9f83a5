#include "app/game.h"

#include <gmock/gmock.h>

#include <algorithm>

#include "app/startOrder.h"
#include "base/envConst.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/setting.h"
#include "record/userMgr.h"
#include "support/testClient.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class GameTest : public testing::Test {
 protected:
  GameTest() { CreateModules(client); }

  std::size_t CountRequests(Name name) {
    return std::ranges::count(client.host.phone.requests, name, &Phone::Request::name);
  }
  void Inject(const Event& event) {
    client.host.Inject(event);
    client.Advance(33);
  }

  TestFolder folder;
  Client client{{.package = SOURCE_DIR "/package", .writable = folder / "data", .quiet = true}};
  Client::Scope scope{client};
};

using Package = GameTest;

TEST_F(Package, TablesHaveNoMistakes) { EXPECT_THAT(setting().CheckTables(), IsEmpty()); }

TEST_F(GameTest, OnlyPlayersWhoAreLoggedInGetNotifications) {
  game().Enter();
  Inject(input::Background{});
  EXPECT_GT(CountRequests("removeNotification"), 0u);
  EXPECT_EQ(CountRequests("createNotification"), 0u);

  UserMgr().HEROUID = UserMgr().AddUserData(Table{{"Uid", 7}}).GetUid();
  Inject(input::Background{});
  EXPECT_GT(CountRequests("createNotification"), 0u);
}

TEST_F(GameTest, ALogoutInTheBackgroundWaitsForTheReturn) {
  game().Enter();
  std::vector<std::string> closed;
  for_maker().Replace("c_close_connection",
                      [&](const Args& args) { closed.push_back(args[0].ToText()); });
  Inject(input::Background{});
  client.host.phone.Answer("OnLogout", {0});
  client.Advance(33);
  EXPECT_THAT(closed, IsEmpty());
  Inject(input::Foreground{});
  EXPECT_THAT(closed, ElementsAre("已注销"));
  Inject(input::Foreground{});
  EXPECT_EQ(closed.size(), 1u);
}

TEST_F(GameTest, TheMarkerFileOpensTheDeveloperViewButNotForPlayers) {
  client.host.files.Write("sclient.env", "");
  for (const char* type : {"INNER", "RELEASE"}) {
    EnvConst().PACKAGE_TYPE = type;
    game().Enter();
    EXPECT_EQ(global().NeedGMView, type == std::string("INNER"));
  }
}

}  // namespace
