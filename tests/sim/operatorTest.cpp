// What the operator has to say and to ask.

#include "link/loginEnterView.h"
#include "screen/view/settingDataMgr.h"
#include "screen/view/views.h"
#include "sim/practiceFixture.h"
#include "support/tuned.h"

namespace {

// Plays where accounts are kept.
class Resident : public Player {
 public:
  explicit Resident(const std::string& data) : Player({}, {1280, 720}, data) {}
  Client::Scope scope{client};
  const Tuned quick{PracticeServer::Cfg(), "PasswordRounds"_n, 1};
};

TEST(OperatorTest, TheBulletinShowsOnceAStartBesideTheWayIn) {
  TestFolder folder;
  Resident player(folder / "data");
  player.Seconds(1);
  EXPECT_TRUE(player.Shows("欢迎来到练习服"));
  const auto close = [&] { player.Tap(Vec2{1226, 156}); };
  close();
  EXPECT_FALSE(player.Shows("欢迎来到练习服"));
  ReturnToLogin();
  player.Seconds(1);
  EXPECT_FALSE(player.Shows("欢迎来到练习服"));
  player.Tap("公告");
  EXPECT_TRUE(player.Shows("欢迎来到练习服"));
  close();
  EXPECT_THAT(player.errors, IsEmpty());
}

TEST(OperatorTest, ANewPlayerIsAskedOnceHowHeHasHeardOfTheGame) {
  TestFolder folder;
  Resident player(folder / "data");
  const auto enter = [&] {
    player.TapEnter("newcomer");
    player.Seconds(1);
  };
  enter();
  EXPECT_TRUE(player.Shows("你是怎么知道我们的？"));
  player.Tap("朋友推荐");
  EXPECT_FALSE(player.Shows("你是怎么知道我们的？"));
  player.Seconds(1);
  player.Tap(Vec2{640, 200});  // ends the film
  player.Seconds(5);
  EXPECT_TRUE(sceneMgr().IsCombatScene());  // the prologue
  ReturnToLogin();
  enter();
  EXPECT_FALSE(player.Shows("你是怎么知道我们的？"));
  EXPECT_THAT(player.errors, IsEmpty());
}

TEST(OperatorTest, WhoBeganBeforeAVersionIsToldOfItOnce) {
  TestFolder folder;
  Resident player(folder / "data");
  const auto enter = [&] {
    player.TapEnter("veteran");
    player.Seconds(8);
    return player.Shows("欢迎来到练习服");
  };
  const Tuned news(PracticeServer::Cfg()["Bulletin"_n], "Version"_n, 20991231);
  EXPECT_FALSE(enter());  // he has only begun
  practiceServer().Find(UserMgr().HEROUID)->Set("CreateTime"_n, 0);
  ReturnToLogin();
  EXPECT_TRUE(enter());
  ReturnToLogin();
  EXPECT_FALSE(enter());
}

TEST(OperatorTest, ASlowPictureBringsAdvice) {
  Player player;
  const Client::Scope scope(player.client);
  player.TapEnter();
  player.Seconds(5);
  const auto advice = [&](double fps) {
    for_caller().Send("s_client_stat", {1, Table::List({3, fps, 18}), Table()});
    player.Seconds(0.5);
    return settingDataMgr().SettingData.GetServerRecommendQuality();
  };
  EXPECT_EQ(advice(40), 0);
  EXPECT_EQ(advice(15), 2);
  ShowXSettingMainView();
  EXPECT_TRUE(player.Shows("推荐"));
}

}  // namespace
