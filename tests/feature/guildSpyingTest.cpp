#include "combat/battle/stage/leave.h"
#include "combat/battle/stage/stage.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"
#include "combat/services.h"
#include "combat/simulation.h"
#include "feature/guild/guild.h"
#include "screen/view/views.h"
#include "sim/practiceFixture.h"

namespace {

constexpr int kTargets[] = {-4, -5, -6};  // that it chooses

// The guest's guild on a Monday, with a veteran.
class GuildSpyingTest : public PracticeTest {
 protected:
  GuildSpyingTest() {
    constexpr int kMonday = 1'800'259'200 + 60;
    UseCable();
    client.host.time.SetWall(kMonday);
    LogIn();
    for_caller().Send("s_wizcmd", {"$level 33"});
    Seconds(2);
    Tap({640, 600});  // it tells what opens
    Seconds(1);
    Join("veteran");
    other->client.host.time.SetWall(kMonday);
    const Value uid = other->client.Get<clsUserMgr>().HEROUID;
    Ask(*other, "s_join_guild", "c_join_guild", {1});
    Ask(*this, "s_guild_applicant_oper", "c_guild_applicant_oper", {uid, 1});
  }
  ~GuildSpyingTest() override { EXPECT_THAT(other->errors, IsEmpty()); }

  void Ask(Player& player, Name request, Name reply, const std::vector<Value>& fields = {}) {
    {
      const Client::Scope there(player.client);
      networkMgr().SendPto(request, {reply}, {}, fields);
    }
    Both(1);
  }
  void Open(Player& player) {
    {
      const Client::Scope there(player.client);
      ShowGuildSpyMainView();
    }
    Both(1);
  }
  void ChooseTargets() {
    ShowGuildView();
    Both(1);
    Tap("刺探");
    Both(1);
    ASSERT_TRUE(Shows("选定本周的3个目标"));
    for (int i = 0; i < 3; ++i) {
      Tap("选定");
      Both(1);
    }
    EXPECT_TRUE(Shows("今日剩余2次"));
  }
  // Against the first of the targets that are shown.
  void Begin(Player& player) {
    player.Tap("刺探");
    Both(1);
    player.Tap("出战");
    Both(8);
    const Client::Scope there(player.client);
    ASSERT_EQ(stage::Type(), STAGE_GUILD_PVP_TYPE);
  }
  // Wins with so much of its health.
  static void Win(Player& player, double percent = 100) {
    const Client::Scope there(player.client);
    clsBaseFighter& hero = *HeroFighter();
    hero.SetHp(std::ceil(hero.GetMaxHp() * percent / 100));
    simulation().OnObjDie(
        roster().FindIf(std::mem_fn(&clsBaseFighter::IsArenaPlayer))->GetObjUid());
  }
  void GoHome(Player& player) {
    Both(5);
    player.Tap({640, 600});
    Both(5);
    const Client::Scope there(player.client);
    EXPECT_TRUE(uiMgr().IsUiShow("GuildSpyMainView"));
  }
  void Pass(int days) {
    for (Player* const player : {static_cast<Player*>(this), &*other}) {
      player->client.host.time.SetWall(player->client.host.time.Wall() + days * 86400);
    }
    Both(1);
  }
  static double Tokens(Player& player) {
    const Client::Scope there(player.client);
    return UserMgr().Hero()->GetByName("ArmorMoney"_n).Number();
  }
  static double LeftOfHero() {
    return wounds().LeftOf(STAGE_GUILD_PVP_TYPE, UserMgr().Hero()->GetUseMid().Int());
  }
};

TEST_F(GuildSpyingTest, TwoMembersFellAllGuardsAndShareThePot) {
  ChooseTargets();
  Begin(*this);
  Win(*this, 40);
  GoHome(*this);
  const double left = LeftOfHero();  // some heal as it ends
  EXPECT_GE(left, 40);
  EXPECT_LT(left, 70);
  Begin(*this);
  EXPECT_LT(HeroFighter()->GetHp(), HeroFighter()->GetMaxHp() * 0.8);
  Win(*this);
  GoHome(*this);
  EXPECT_TRUE(Shows("明天再来"));
  Ask(*this, "s_guild_pvp_fight", "c_enter_place", {kTargets[0]});
  EXPECT_TRUE(Shows("今天的挑战次数已经用完"));

  for (int fallen = 2; fallen < 9; ++fallen) {
    if (fallen % 2 == 0 && fallen > 2) Pass(1);
    Ask(*other, "s_guild_pvp_fight", "c_enter_place", {kTargets[(fallen - 2) / 3]});
    Both(6);
    Win(*other);
    GoHome(*other);
  }
  EXPECT_EQ(LeftOfHero(), 100);
  ShowGuildSpyMainView();
  Both(1);
  EXPECT_TRUE(Shows("已攻破"));
  for (Player* const player : {static_cast<Player*>(this), &*other}) {
    player->Tap("奖池");
    Both(1);
    EXPECT_TRUE(player->Shows("我击败守卫"));
    const double before = Tokens(*player);
    const auto take = [player] { player->Tap("领取"); };
    player == this ? CutAt("c_guild_pvp_open_recond_reward", true, take) : take();
    Both(1);
    EXPECT_EQ(Tokens(*player), before + 90);
    Ask(*player, "s_guild_pvp_get_bonus", "c_guild_pvp_open_recond_reward");
    EXPECT_EQ(Tokens(*player), before + 90);
  }
}

TEST_F(GuildSpyingTest, WhatNobodyHasFetchedComesOnMonday) {
  ChooseTargets();
  Begin(*this);
  Win(*this);
  GoHome(*this);
  Pass(7);
  for (Player* const player : {static_cast<Player*>(this), &*other}) {
    const double before = Tokens(*player);
    Ask(*player, "s_quickly_get_mail_reward", "c_quickly_get_mail_reward");
    EXPECT_EQ(Tokens(*player), before + 10);
  }
  Pass(-7);  // the clock was wrong
  EXPECT_TRUE(Shows("1/3"));
  Pass(7);
  const double before = Tokens(*this);
  Ask(*this, "s_quickly_get_mail_reward", "c_quickly_get_mail_reward");
  EXPECT_EQ(Tokens(*this), before);
}

TEST_F(GuildSpyingTest, ADuelOfLastWeekFellsNobodyInThis) {
  Pass(1);  // on Tuesdays a guild has its targets, mostly the same
  Open(*this);
  Begin(*this);
  Pass(7);
  Win(*this);
  Both(5);
  Tap({640, 600});
  Both(3);
  EXPECT_TRUE(Shows("新的一周已经开始，这场胜利不再计入"));
  EXPECT_TRUE(Shows("0/3"));
  EXPECT_FALSE(Shows("1/3"));
}

TEST_F(GuildSpyingTest, ALinkThatIsLostCostsNothing) {
  ChooseTargets();
  CutAt("c_guild_pvp_fight", true,
        [] { networkMgr().SendPto("s_guild_pvp_fight", {"c_enter_place"}, {}, {kTargets[0]}); });
  Both(1);
  ShowGuildSpyMainView();
  Both(1);
  EXPECT_TRUE(Shows("今日剩余2次"));
  Begin(*this);
  CutAt("c_guild_pvp_fight_end", true, [this] { Win(*this); });
  GoHome(*this);
  EXPECT_TRUE(Shows("今日剩余1次"));
  EXPECT_TRUE(Shows("1/3"));
  EXPECT_FALSE(Shows("2/3"));
}

}  // namespace
