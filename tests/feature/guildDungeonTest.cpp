#include "combat/battle/stage/leave.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/fighter/player.h"
#include "feature/guild/dungeonRow.h"
#include "feature/quest/taskMgr.h"
#include "feature/team/team.h"
#include "screen/view/views.h"
#include "sim/practice/stages.h"
#include "sim/sharedStageFixture.h"

namespace {

// Two members of a guild, at the first difficulty of its dungeon.
class GuildDungeonTest : public SharedStageTest {
 protected:
  GuildDungeonTest() {
    LogInBoth();
    On(mate, [] { for_caller().Send("s_join_guild", {1}); });
    Both(15);
    for_caller().Send("s_guild_applicant_oper", {On(mate, [] { return UserMgr().HEROUID; }), 1});
    Both(15);
  }
  static double Tokens() { return UserMgr().Hero()->GetByName("Exploit").Number(); }
  static double PrizeOf(int difficulty) {
    return GuildDungeonRow::kTable.At(1).Levels[difficulty - 1].Prize.front().Amount;
  }
  static Account& Me() { return *practiceServer().Find(UserMgr().HEROUID); }
  void Win(int difficulty) {
    const StageRow& stage = *GuildDungeonRow::kTable.At(1).Levels[difficulty - 1].Stage;
    practiceServer().Raise(Me(), StageWon{stage, 3});
    Both(15);
  }
  void OpenRoom(int difficulty) {
    const int stage = GuildDungeonRow::kTable.At(1).Levels[difficulty - 1].Stage.Int();
    for_caller().Send("s_create_room", {stage, "", 0, 0, 1});
    Both(15);
  }
};

TEST_F(GuildDungeonTest, ATeamThatWinsADifficultyIsPaidAndOpensTheNext) {
  OpenRoom(2);
  EXPECT_FALSE(uiMgr().IsUiShow("TeamView"));
  for (Player* const player : {static_cast<Player*>(this), &mate}) {
    On(*player, [] { ShowGuildAdventureView({1}); });
    Both(15);
    player->Tap("组队");
    Both(15);
    player->Tap(player == &mate ? "加入" : "创建队伍");
    Both(15);
  }
  EXPECT_FALSE(Shows("招募"));
  mate.Tap("准备");
  Both(15);
  Tap("出击");
  Both(15);
  mate.Tap("同意");
  ASSERT_TRUE(AreBoth(IsIn));
  const double before = Tokens(), theirs = On(mate, Tokens);
  OnBoth([] { AsPlayer(HeroFighter())->EnableAutoFight(true); });
  ASSERT_TRUE(AreBoth(IsDecided, 300 * 30));
  EXPECT_EQ(Tokens(), before + PrizeOf(1));
  EXPECT_EQ(On(mate, Tokens), theirs + PrizeOf(1));
  ReturnToRoom();
  Both(15);
  EXPECT_EQ(TeamMgr().GetStageId(), GuildDungeonRow::StageAt({1, 2}));
  uiMgr().CloseAllUi();
  ShowGuildAdventureView({1});
  Both(15);
  EXPECT_TRUE(Shows("难度2") && Shows("已通关难度 1/10"));
}

TEST_F(GuildDungeonTest, WhoLacksTheDifficultyBeforeIsNotInvitedAndReadsWhy) {
  const auto join = [this] {
    On(mate, [] {
      constexpr int kLast = 2;
      networkMgr().SendPto("s_join_room", {"c_join_room"}, {}, {kLast});
    });
    Both(15);
  };
  OpenRoom(1);
  EXPECT_THAT(Texts(), Contains("邀请"));
  TeamMgr().LeaveTeam();
  Win(1);
  OpenRoom(2);
  EXPECT_TRUE(uiMgr().IsUiShow("TeamView"));
  EXPECT_THAT(Texts(), Not(Contains("邀请")));
  join();
  EXPECT_TRUE(mate.Shows("尚未通关前一难度"));

  const auto aim = [this](int difficulty) {
    TeamMgr().ShowTeamView(GuildDungeonRow::kTable.At(1).Levels[difficulty - 1].Stage.Int());
    Both(15);
  };
  aim(1);
  join();
  EXPECT_EQ(TeamMgr().GetMemberUids().size(), 2u);
  aim(2);
  EXPECT_TRUE(Shows("老兵尚未通关前一难度"));
  EXPECT_EQ(TeamMgr().GetStageId(), GuildDungeonRow::kTable.At(1).Levels[0].Stage.Int());
}

TEST_F(GuildDungeonTest, WhoLeavesTheGuildLeavesItsTeam) {
  OpenRoom(1);
  On(mate, [] { networkMgr().SendPto("s_join_room", {"c_join_room"}, {}, {1}); });
  Both(15);
  EXPECT_EQ(TeamMgr().GetMemberUids().size(), 2u);
  On(mate, [] { for_caller().Send("s_quit_guild"); });
  Both(45);
  EXPECT_TRUE(mate.Shows("尚未加入公会"));
  EXPECT_EQ(TeamMgr().GetMemberUids().size(), 1u);
}

TEST_F(GuildDungeonTest, NobodyOfAnotherGuildComesAlong) {
  const auto join = [this] {
    On(mate, [] { networkMgr().SendPto("s_join_room", {"c_join_room"}, {}, {1}); });
    Both(15);
  };
  On(mate, [] { for_caller().Send("s_quit_guild"); });
  Both(15);
  client.host.time.SetWall(client.host.time.Wall() + 86400);
  On(mate, [] { for_caller().Send("s_create_guild", {"夜行", ""}); });
  Both(15);
  OpenRoom(1);
  EXPECT_THAT(Texts(), Not(Contains("邀请")));
  join();
  EXPECT_TRUE(mate.Shows("与队长不在同一公会"));
  EXPECT_EQ(TeamMgr().GetMemberUids().size(), 1u);
}

TEST_F(GuildDungeonTest, SoManyWinsADayPayAndMoreCanBeBought) {
  const double before = Tokens();
  for (int i = 0; i < 3; ++i) Win(1);
  EXPECT_TRUE(TaskMgr().CheckAllTaskStatus(30015, TASK_STATUS_SUB));
  EXPECT_EQ(Tokens(), before + GuildDungeonRow::kTimes * PrizeOf(1));
  const double diamonds = UserMgr().Hero()->GetGold();
  for (int i = 0; i < 3; ++i) for_caller().Send("s_guild_buy_subline_count");
  Both(15);
  EXPECT_TRUE(Shows("今天不能再增加了"));
  EXPECT_EQ(UserMgr().Hero()->GetGold(),
            diamonds - GuildDungeonRow::kMostBought * GuildDungeonRow::kPrice);
  Win(2);
  EXPECT_EQ(Tokens(), before + GuildDungeonRow::kTimes * PrizeOf(1) + PrizeOf(2));
  Me().Set("Gold", 0);
  client.host.time.SetWall(client.host.time.Wall() + 86400);
  Both(15);
  for_caller().Send("s_guild_buy_subline_count");
  Both(15);
  for (int i = 0; i < GuildDungeonRow::kTimes + 2; ++i) Win(2);  // one was left of those bought
  EXPECT_EQ(Tokens(),
            before + GuildDungeonRow::kTimes * (PrizeOf(1) + PrizeOf(2)) + 2 * PrizeOf(2));
}

}  // namespace
