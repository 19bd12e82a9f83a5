/*
 * Plays duels between two clients on one practice server, from the search for an opponent to the
 * report. The fixture itself is the first player and mate the second; On runs code as the other
 * player, while Both and BothUntil move the two clients on together. After a plain duel of several
 * bouts come tests that disturb it with cut links, departures, long waits and a false message.
 * They check that both screens agree and that the right player wins.
 */
#include "combat/battle/stageFrames.h"
#include "combat/fighter/player.h"
#include "link/loginEnterView.h"
#include "screen/view/views.h"
#include "sim/duelFixture.h"
#include "sim/practice/battlefield.h"

namespace {

// A duel is lost with the third lost bout. Here mate loses the first, third and fourth and this
// player the second, so both see a companion replaced before the end.
TEST_F(DuelTest, TwoPlayersFightBoutAfterBoutToTheReport) {
  Meet();
  const auto formOf = [](ObjUid uid) { return FindFighter(uid)->GetId(); };
  const ObjUid mine = HeroFighter()->GetObjUid(),
               theirs = ToObjUid(On(mate, [] { return UserMgr().HEROUID; }));
  EXPECT_EQ(HeroFighter()->GetMaxHp(), HpOf(35010));
  EXPECT_EQ(formOf(mine), 35010);
  EXPECT_EQ(formOf(theirs), 35012);

  // Whatever shape 1023 brings, 0 must restore the one from before.
  const int shape = HeroFighter()->GetShapeId();
  HeroFighter()->ResetModelShow(1023);  // a second form, and its end
  HeroFighter()->ResetModelShow(0);
  EXPECT_EQ(HeroFighter()->GetShapeId(), shape);

  // A blow of each counts on both screens.
  const auto isHurt = [](ObjUid uid) {
    const clsBaseFighter* const fighter = FindFighter(uid);
    return fighter->GetHp() < fighter->GetMaxHp();
  };
  // The comma runs Fight() on each turn and passes on only isHurt as the condition to wait for.
  ASSERT_TRUE(BothUntil([&] { return Fight(), isHurt(theirs); }));
  ASSERT_TRUE(BothUntil([&] { return On(mate, Fight), isHurt(mine); }));
  ExpectAgreement();

  // But no series of blows holds anybody for long.
  ASSERT_TRUE(BothUntil([&] { return On(mate, Fight), HeroFighter()->GetNoHitAct(); }));

  // Who stays keeps his health, and sees the next companion of the other come.
  const double left = HeroFighter()->GetHp();
  LoseBout(mate);
  // The limit counts frames, thirty to a second, so mate has a third of a second to show the same
  // winner.
  EXPECT_TRUE(BothUntil([&] { return mate.Shows("旅人　凌霄　获胜"); }, 10));
  // The bout is already decided when this heal comes. Health must still equal left in the next
  // bout, while the sum of healing has to match on both clients.
  HitInfo heal;
  heal.AttackerId = mine;
  heal.Heal = 100;
  HeroFighter()->health.AddHp(heal);  // too late, but both tables have it
  ASSERT_TRUE(BoutBegins());
  EXPECT_EQ(HeroFighter()->GetHp(), left);
  EXPECT_EQ(CurBattle()->GetCameraHeight(), CurBattle()->m_CameraDefaultHeight);
  const auto healed = [&] { return CombatDataOf(FindFighter(mine))->GetCureSum(); };
  EXPECT_EQ(healed(), On(mate, healed));
  EXPECT_NE(formOf(theirs), 35012);
  EXPECT_EQ(FindFighter(theirs)->GetHp(), HpOf(formOf(theirs)));
  EXPECT_EQ(Standing(), On(mate, Standing));

  LoseBout(*this);
  ASSERT_TRUE(BoutBegins());
  LoseBout(mate);
  ASSERT_TRUE(BoutBegins());
  // The question about leaving stays open while the last bout ends; the result must take its
  // place, hence the check that 继续战斗 is gone.
  CurBattle()->frames().ShowExitFrame();
  EXPECT_TRUE(Shows("继续战斗"));
  LoseBout(mate);
  ASSERT_TRUE(BothUntil([&] { return Shows("离开") && mate.Shows("离开"); }));
  EXPECT_TRUE(Shows("战斗胜利") && !Shows("继续战斗"));
  EXPECT_TRUE(mate.Shows("战斗失败"));

  GoHome();
  EXPECT_TRUE(Shows("积分630") && Shows("决斗1场　胜利1场"));
  EXPECT_TRUE(mate.Shows("积分600") && mate.Shows("决斗1场　胜利0场"));
}

// Who is there first may walk already, and word of it is still under way when both are placed.
TEST_F(DuelTest, BothSeeAFighterWhereHeStands) {
  LogInBoth();
  Seek();
  ASSERT_TRUE(BothUntil([] { return Ring(); }));
  // Only this client runs here, for at most 900 frames or thirty seconds, so its fighter can walk
  // while the other is still loading.
  for (int frame = 0; frame < 900 && !IsIn(); ++frame) Frames();
  AsPlayer(HeroFighter())->EnableAutoFight(true);
  Frames(7);
  ASSERT_TRUE(BoutBegins());
  Both(6);
  AsPlayer(HeroFighter())->EnableAutoFight(false);
  Both(60);
  // The uid is taken now, on this client. Inside On(mate, place) HeroFighter() would be the other
  // fighter, and the distance would compare two different people.
  const auto place = [uid = HeroFighter()->GetObjUid()] { return FindFighter(uid)->GetPosition(); };
  EXPECT_LT(GroundDistance(place(), On(mate, place)), 1);
}

// Nine messages for each of two players make eighteen duels in a row on the same login, so every
// round must also leave both fit for the next.
TEST_F(DuelTest, ALinkThatIsCutAtAnyMessageOfADuelIsFoundAgain) {
  LogInBoth();
  const Name messages[] = {
      "c_battlefield_matched", "c_enter_place",         "c_send_sync_arena_player_load_data",
      "c_start_next_fighting", "c_pvp_start_fighting",  "c_pvp_end",
      "c_hero_reborn",         "c_pvp_change_peak_atr", "c_send_pvp_report"};
  for (Player* const unlucky : {static_cast<Player*>(this), &mate}) {
    for (const Name message : messages) {
      SCOPED_TRACE(message.Str() + (unlucky == &mate ? " to the second" : " to the first"));
      bool isCut = false;
      // True cuts the link. The exchange is reached only when the name matches and yields false
      // just once, so the same message gets through when it is sent again.
      unlucky->faults.tamper = [&](Name arrived, std::string&) {
        return arrived == message && !std::exchange(isCut, true);
      };
      Meet();
      for (int bout = 1; bout <= 3; ++bout) {
        Fall();
        ASSERT_TRUE(BothUntil([] { return !Ring()->IsFighting(); }));
        // The third lost bout ends the duel, and no other follows it.
        if (bout < 3) ASSERT_TRUE(BoutBegins());
      }
      ASSERT_TRUE(BothUntil([&] { return Shows("战斗失败") && mate.Shows("战斗胜利"); }));
      // Had the message never come, the round would have proved nothing.
      EXPECT_TRUE(isCut);
      // The lambda refers to isCut and message, which end with this round, so it must be gone
      // before then.
      unlucky->faults.tamper = {};
      GoHome();
    }
  }
}

// Whoever goes has lost, at once or when he has been away for too long.
TEST_F(DuelTest, NobodyIsLeftAloneInTheRing) {
  const auto won = [this] { return BothUntil([&] { return Shows("战斗胜利"); }, 30 * 30); };
  LogInBoth();
  const auto quit = [] { for_caller().Send("s_pvp_quit", {UserMgr().HEROUID}); };
  Seek();
  ASSERT_TRUE(BothUntil([] { return Ring(); }));
  On(mate, quit);  // while both load
  EXPECT_TRUE(won());
  GoHome();

  Meet();
  On(mate, quit);
  EXPECT_TRUE(won());
  // Two duels without a win: the one he quit while loading counts as well.
  EXPECT_TRUE(BothUntil([&] { return mate.Shows("决斗2场　胜利0场"); }));  // where he is already
  GoHome();

  Meet();
  // Every message that arrives cuts the link again, so he cannot come back within the fifteen
  // seconds.
  mate.faults.tamper = [](Name, std::string&) { return true; };
  EXPECT_TRUE(BothUntil([&] { return Shows("对方掉线，15秒内未返回即获胜"); }, 15 * 30));
  EXPECT_TRUE(won());
  mate.faults = {.delay = 3};
}

TEST_F(DuelTest, WhoHasLeftReadsWhatHasBecomeOfTheDuel) {
  const auto won = [this] { return Shows("战斗胜利"); };
  LogInBoth();
  // True lets the duel be decided before he logs in again; false brings him back after half a
  // second. It is lost either way, and he has to be told.
  for (const bool isLate : {true, false}) {
    SCOPED_TRACE(isLate);
    Meet();
    On(mate, [] {
      networkMgr().Close();
      ReturnToLogin();
    });
    if (isLate) ASSERT_TRUE(BothUntil(won, 30 * 30));
    Both(15);
    mate.TapEnter("veteran");
    Both(150);
    EXPECT_TRUE(mate.Shows("决斗场的对决以失败告终"));
    ASSERT_TRUE(BothUntil(won));
    GoHome();
  }
}

TEST_F(DuelTest, IfBothAreGoneWhatIsLeftOfTheirHealthDecides) {
  Meet();
  const Value mine = UserMgr().HEROUID;
  // This loss is the only difference between the two, and it makes this player the winner once
  // both are away.
  On(mate, [] { Lose(UserMgr().HEROUID, 100); });
  Both(15);
  OnBoth([] {
    networkMgr().Close();
    ReturnToLogin();
  });
  Both(15);
  TapEnter();  // who is back first
  Both(150);
  EXPECT_EQ(DuelsWon(*practiceServer().Find(mine)), 1);
}

TEST_F(DuelTest, ABoutThatLastsTooLongGoesToWhoHasTheGreaterRest) {
  Meet();
  On(mate, [] { Lose(UserMgr().HEROUID, 100); });
  ASSERT_TRUE(BothUntil([&] { return Shows("获胜"); }, 130 * 30));
  EXPECT_TRUE(Shows("旅人　凌霄　获胜"));
  // The winner has lost nothing and the next companion comes unhurt, so neither has the greater
  // rest and this bout goes to nobody.
  ASSERT_TRUE(BoutBegins());
  // Nobody strikes.
  ASSERT_TRUE(BothUntil([&] { return Shows("双方均未获胜"); }, 130 * 30));
}

TEST_F(DuelTest, ASearchCanBeStoppedAndEndsWithItsWindowTheLinkOrByItself) {
  LogInBoth();
  for_caller().Send("s_create_room", {kRing, "", 0, 0, 1});
  Both(15);
  ShowBattlefieldView();
  Both(15);
  Tap("开始匹配");
  Both(40);
  // Forty frames are a second and a third, shown as 1秒. The words about leaving the team are why a
  // room was created first.
  EXPECT_TRUE(Shows("正在寻找对手　1秒　找到后会暂离队伍"));
  Tap("停止匹配");
  Both(15);
  EXPECT_FALSE(Shows("正在寻找对手"));
  EXPECT_TRUE(Shows("开始匹配"));

  Tap("开始匹配");
  Both(15);
  // Closing the window must end the search too, so the reopened one offers to start again.
  ReleaseBattlefieldView();
  Both(15);
  ShowBattlefieldView();
  Both(15);
  EXPECT_TRUE(Shows("开始匹配"));

  Tap("开始匹配");
  Both(15);
  client.host.dev.CloseSocket();
  ASSERT_TRUE(BothUntil([&] { return Shows("开始匹配"); }));
  Both(60);

  Tap("开始匹配");
  Both(15);
  // With the wall clock put back a day, a search timed by it would outlast the limit of forty
  // seconds below.
  client.host.time.SetWall(client.host.time.Wall() - 24 * 60 * 60);  // it takes no day longer
  ASSERT_TRUE(BothUntil([&] { return Shows("现在没有人在等对手"); }, 40 * 30));
  EXPECT_TRUE(Shows("开始匹配"));
}

// Nobody has won because his client says so.
TEST_F(DuelTest, WhatAClientTellsOfTheOthersHealthIsIgnored) {
  Meet();
  const Value theirs = On(mate, [] { return UserMgr().HEROUID; });
  // A loss of 1e6 would fell the rival at once if the server took this client's word for it.
  const Table loss{{"SubUid", theirs}, {"AttackerUid", UserMgr().HEROUID}, {"SubValue", 1e6}};
  for_caller().Send("s_sub_hp", {Table::List({loss})});
  Both(30);
  const clsBaseFighter& rival = *FindFighter(ToObjUid(theirs));
  EXPECT_EQ(rival.GetHp(), rival.GetMaxHp());
}

}  // namespace
