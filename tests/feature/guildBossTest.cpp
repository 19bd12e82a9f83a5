#include "combat/battle/stage/leave.h"
#include "combat/battle/stage/stage.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"
#include "combat/services.h"
#include "combat/simulation.h"
#include "core/text.h"
#include "feature/guild/bossRow.h"
#include "feature/guild/guild.h"
#include "feature/quest/taskMgr.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/view/views.h"
#include "sim/practiceFixture.h"

namespace {

// The guest's guild, which a veteran has joined.
class GuildBossTest : public PracticeTest {
 protected:
  GuildBossTest() {
    UseCable();
    LogIn();
    Join("veteran");
    Ask(*other, "s_join_guild", "c_join_guild", {1});
    const Value uid = other->client.Get<clsUserMgr>().HEROUID;
    Ask(*this, "s_guild_applicant_oper", "c_guild_applicant_oper", {uid, 1});
  }
  ~GuildBossTest() override { EXPECT_THAT(other->errors, IsEmpty()); }

  void Ask(Player& player, Name request, Name reply, const std::vector<Value>& fields = {}) {
    {
      const Client::Scope there(player.client);
      networkMgr().SendPto(request, {reply}, {}, fields);
    }
    Both(1);
  }
  static clsBaseFighter* Boss() {
    return roster().FindIf([](const clsBaseFighter& fighter) {
      return fighter.IsMonster() && fighter.GetId() == guildBoss().GetBossId();
    });
  }
  void IsRefused(Player& player, const char* because) {
    Ask(player, "s_guild_boss_fight", "c_enter_place");
    EXPECT_TRUE(player.Shows(because));
  }
  // Gives the health that he finds.
  double Begin(Player& player) {
    Ask(player, "s_guild_boss_fight", "c_enter_place");
    Both(4);
    const Client::Scope there(player.client);
    return stage::InstMgr().run.BossHpMet.value_or(0);
  }
  static void Hurt(Player& player, double hurt) {
    const Client::Scope there(player.client);
    Boss()->SetHp(*stage::InstMgr().run.BossHpMet - hurt);
  }
  void GiveUp(Player& player) {
    {
      const Client::Scope there(player.client);
      stage::Leave(stage::LeaveFrom::Exit);
    }
    Both(3);
  }
  // Takes so much off it, gives up, and goes back to the city.
  void End(Player& player, double hurt) {
    Hurt(player, hurt);
    GiveUp(player);
    EXPECT_TRUE(player.Shows(text::Format("造成伤害 %d", {hurt})));
    player.Tap({640, 600});
    Both(4);
  }
  // In tokens.
  static double ShareOf(double hurt) {
    return GuildBossRow::kTable.At(1).FindKind(1, 1)->ShareOf(hurt).Amount;
  }
  static double Tokens() { return UserMgr().Hero()->GetByName("Exploit").Number(); }
  void BeginDay() {
    constexpr int kDay = 86400;
    for (Player* const player : {static_cast<Player*>(this), &*other}) {
      player->client.host.time.SetWall(player->client.host.time.Wall() + kDay);
    }
    Both(1);
  }
};

TEST_F(GuildBossTest, WhatTwoMembersTakeOffItAtOnceOrInTurnAddsUp) {
  const double before = Tokens(), most = Begin(*this);
  End(*this, 50'000);
  EXPECT_TRUE(SceneUnitMgr().GetNoticeUnitByKey("NOTICEKEY_GUILD_BOSS").Alive());
  EXPECT_EQ(Tokens() - before, ShareOf(50'000));
  EXPECT_TRUE(TaskMgr().CheckAllTaskStatus(30014, TASK_STATUS_SUB));

  EXPECT_EQ(Begin(*this), most - 50'000);
  EXPECT_LE(Begin(*other), most - 50'000);  // it is being fought
  End(*other, 60'000);
  End(*this, 25'000);
  ShowGuildAdventureView({2});
  Both(1);
  const Lines texts = Texts();
  const auto placeOf = [&](const char* text) { return std::ranges::find(texts, text); };
  EXPECT_LT(placeOf("75000"), placeOf("60000"));
  EXPECT_NE(placeOf("60000"), texts.end());
  EXPECT_EQ(guildBoss().GetBossHp(), most - 135'000);
  EXPECT_EQ(Begin(*other), most - 135'000);
}

TEST_F(GuildBossTest, NobodyGoesOnWithOneThatTwoHaveFelledTogether) {
  {
    const Client::Scope there(other->client);
    ShowGuildAdventureView({2});
  }
  Both(1);
  EXPECT_TRUE(other->Shows("每一次伤害都会留下"));
  std::vector<std::pair<Player*, double>> tokens;
  for (Player* const player : {static_cast<Player*>(this), &*other}) {
    const Client::Scope there(player->client);
    tokens.emplace_back(player, Tokens());
  }
  const double most = Begin(*this);
  Boss()->SetHp(most * 0.9);
  Both(2);
  EXPECT_TRUE(other->Shows("公会成员正在与它战斗"));

  Boss()->SetHp(most * 0.6);
  Both(2);
  EXPECT_TRUE(other->Shows("剩余生命 60%"));  // as it stands now

  Begin(*other);
  for (Player* const player : {static_cast<Player*>(this), &*other}) {
    EXPECT_FALSE(Shows("造成伤害"));
    const Client::Scope there(player->client);
    Boss()->SetHp(most * 0.25);
    Both(2);
  }
  Both(3);
  for (Player* const player : {static_cast<Player*>(this), &*other}) {
    EXPECT_TRUE(player->Shows("战斗胜利"));
    EXPECT_TRUE(player->Shows("公会成员合力击败了它"));
  }
  // Together they have taken off more than the boss had.
  double gained = 0;
  for (const auto& [player, before] : tokens) {
    const Client::Scope there(player->client);
    gained += Tokens() - before;
    EXPECT_TRUE(player->Shows(text::Format("公会代币 +%d", {Tokens() - before})));
  }
  EXPECT_NEAR(gained, ShareOf(most), 1);
  EXPECT_LE(gained, ShareOf(most));
}

TEST_F(GuildBossTest, WhoComesAsItFallsIsPromisedNothing) {
  const double most = Begin(*this);
  Ask(*other, "s_guild_boss_fight", "c_enter_place");
  Hurt(*this, most);
  Both(6);
  EXPECT_TRUE(other->Shows("公会成员合力击败了它"));
  EXPECT_TRUE(other->Shows("公会代币 +0"));
}

TEST_F(GuildBossTest, WhoHasFallenThereStaysBehindForTheDay) {
  constexpr int kFriend = 35011;
  const auto friendInFight = [] {
    return roster().FindIf([](const clsBaseFighter& fighter) { return fighter.IsMercenary(); });
  };
  Begin(*this);
  ASSERT_TRUE(friendInFight());
  simulation().OnObjDie(friendInFight()->GetObjUid());
  End(*this, 1000);
  Tap("挑战");
  Both(1);
  EXPECT_TRUE(Shows("已倒下"));
  Tap("出战");
  Both(5);
  ASSERT_TRUE(Boss());
  EXPECT_FALSE(friendInFight());
  End(*this, 1000);

  Ask(*this, "s_change_shape_id", "c_change_shape_id", {kFriend});
  IsRefused(*this, "队长已在这里倒下");
  BeginDay();
  EXPECT_GT(Begin(*this), 0);
}

TEST_F(GuildBossTest, WhoHasFoughtTheLastOneComesAlongAgain) {
  constexpr int kFriend = 35011;
  const Value captain = UserMgr().Hero()->GetUseMid();
  Begin(*this);
  End(*this, 1000);
  Ask(*this, "s_change_shape_id", "c_change_shape_id", {kFriend});
  ShowGuildAdventureView({2});
  Both(1);
  Tap("用上次阵容");
  Both(1);
  EXPECT_TRUE(uiMgr().IsUiShow("ArmingView"));
  EXPECT_EQ(UserMgr().Hero()->GetUseMid(), captain);
}

TEST_F(GuildBossTest, EachMayHurtItThreeTimesADay) {
  Ask(*this, "s_guild_boss_fight", "c_enter_place");
  ASSERT_TRUE(Until(Boss));
  stage::Leave(stage::LeaveFrom::Exit);  // it has left no mark, and costs nothing
  Both(4);
  for (int i = 0; i < GuildBossRow::kTimes; ++i) {
    EXPECT_GT(Begin(*this), 0);
    End(*this, 10'000);
  }
  IsRefused(*this, "今天的挑战次数已经用完");
}

TEST_F(GuildBossTest, WhatItHealsTakesNothingBack) {
  constexpr double kHurt = 50'000;
  const double most = Begin(*this);
  End(*this, 100'000);
  const double met = Begin(*this);
  for (const double hp : {met - kHurt / 2, met + 90'000, met + 90'000 - kHurt / 2}) {
    Boss()->SetHp(hp);
    Both(2);
  }
  GiveUp(*this);
  const double hurt = most - 100'000 - guildBoss().GetBossHp();
  EXPECT_GE(hurt, kHurt);
  EXPECT_LT(hurt, 1.5 * kHurt);
}

TEST_F(GuildBossTest, AFightThatIsToldTwiceCountsOnce) {
  const double most = Begin(*this);
  for (int i = 0; i < 2; ++i) {
    for_caller().Send("s_guild_boss_fight_end", {most - 1000, Table()});
  }
  for_caller().Send("s_guild_boss_fight_end", {most + 1, Table()});
  Both(3);
  EXPECT_EQ(guildBoss().GetBossHp(), most - 1000);
}

TEST_F(GuildBossTest, WhoIsSentAwayMeanwhileHasHisShare) {
  constexpr double kHurt = 100'000;
  Account& fighter = *practiceServer().Find(other->client.Get<clsUserMgr>().HEROUID);
  const double before = fighter.Get("Exploit"), most = Begin(*other);
  Hurt(*other, kHurt);
  Ask(*this, "s_guild_member_oper", "c_guild_member_oper",
      {fighter.Uid(), +clsGuildDataMgr::kDismiss, 0});
  GiveUp(*other);
  EXPECT_TRUE(other->Shows("造成伤害"));
  const double hurt = most - Begin(*this);
  EXPECT_GE(hurt, kHurt);
  EXPECT_LT(hurt, 2 * kHurt);
  EXPECT_EQ(fighter.Get("Exploit") - before, ShareOf(hurt));
}

TEST_F(GuildBossTest, ALinkThatIsLostAtItsEndCostsNothing) {
  for (const bool hasHeard : {true, false}) {
    const double most = Begin(*this);
    Boss()->SetHp(most - 1000);
    CutAt(hasHeard ? "c_guild_boss_fight_end" : "c_guild_boss_user_info", false,
          [] { stage::Leave(stage::LeaveFrom::Exit); });
    EXPECT_TRUE(Shows("造成伤害 1000"));
    Tap({640, 600});
    Both(4);
    EXPECT_EQ(guildBoss().GetBossHp(), most - 1000);
  }
}

TEST_F(GuildBossTest, WhoClosesTheWindowInTheFightHasDoneWhatHeHasDone) {
  constexpr double kHurt = 100'000;
  Account& fighter = *practiceServer().Find(other->client.Get<clsUserMgr>().HEROUID);
  const double before = fighter.Get("Exploit"), most = Begin(*other);
  Hurt(*other, kHurt);
  Both(2);
  Join("veteran");
  const double hurt = most - guildBoss().GetBossHp();
  EXPECT_GE(hurt, kHurt);
  EXPECT_EQ(fighter.Get("Exploit") - before, ShareOf(hurt));
  for (int i = 1; i < GuildBossRow::kTimes; ++i) {
    Begin(*other);
    End(*other, 10'000);
  }
  IsRefused(*other, "今天的挑战次数已经用完");
}

TEST_F(GuildBossTest, OnceItIsFelledItsQuestIsDoneForAllMembers) {
  constexpr int kQuest = 30014;
  const auto status = [] { return TaskMgr().GetTaskDataByTaskId(kQuest)->Status; };
  EXPECT_EQ(status(), TASK_STATUS_HAS);
  End(*other, Begin(*other));
  EXPECT_EQ(status(), TASK_STATUS_SUB);
}

TEST_F(GuildBossTest, OnceItIsFelledAnotherComesWithTheNextDay) {
  const double most = Begin(*this);
  End(*this, most);
  IsRefused(*other, "明天会有新的对手");
  const int felled = guildBoss().GetBossId();
  ShowGuildAdventureView({2});
  Both(1);
  EXPECT_FALSE(Shows("还没有人伤到它"));
  BeginDay();
  EXPECT_NE(guildBoss().GetBossId(), felled);
  EXPECT_TRUE(Shows("还没有人伤到它"));
  EXPECT_GT(Begin(*other), 0);
}

}  // namespace
