/*
 * Has two players enter the lobby of the factions' battle, challenge each other and return with
 * points. EnterBoth brings them in and keeps both ids, Challenge taps the mark over the opponent's
 * head, and Begins waits for the server and then for both clients. Fall and GoBack end the duel
 * and lead back to the lobby. Further tests deal with challenges at the same moment, lost links,
 * early departure, full sides and the answers to a challenge that is refused.
 */
#include "combat/battle/stage/leave.h"
#include "combat/battle/stageFrames.h"
#include "feature/faction.h"
#include "screen/view/views.h"
#include "sim/duelStage.h"
#include "sim/sharedStageFixture.h"

namespace {

using Factions = clsFactionDataMgr;

// Two clients whose players are on opposite sides of the factions' battle.
class FactionDuelTest : public SharedStageTest {
 protected:
  // The scene alone isn't enough: requests and taps need a hero, and nothing may still be loading
  // over them.
  static bool IsInLobby() {
    return sceneMgr().IsCurScene("CampScene") && global().Hero && !loading().IsLoading();
  }
  static void Ask(Name request, const std::vector<Value>& fields = {}) {
    for_caller().Send(request, Args(fields));
  }
  // Into the lobby, until the battle begins.
  void EnterBoth(int theirSide = Factions::DemonFactionID) {
    LogInBoth("level30", "veteran");
    // The requests build on each other: a side first, then the sign-up for the battle, then the
    // way in.
    const auto enter = [](int faction) {
      Ask("s_zhenying_join", {faction});
      Ask("s_zhenying_fight_sign_up");
      Ask("s_zhenying_enter_stage");
    };
    enter(Factions::AngelFactionID);
    On(mate, [&] { enter(theirSide); });
    ASSERT_TRUE(AreBoth(IsInLobby));
    ASSERT_TRUE(AreBoth(
        [] { return FactionDataMgr().GetBattleStatusData().status == Factions::kRunning; }));
    Both(30);
    mine = UserMgr().HEROUID;
    theirs = On(mate, [] { return UserMgr().HEROUID; });
  }
  // By the mark over his head.
  void Challenge() {
    // Only the opponent's object as this client sees it has the mark, so he must already stand in
    // this lobby.
    const auto* const plate = FindObj(ToObjUid(theirs))->GetCompObj<clsTitleNpcComp>();
    ASSERT_TRUE(plate);
    Tap(plate->GetBasePanel()->Children().front()->ConvertToWorldSpace(0, 0));
  }
  bool Begins() {
    const auto runs = [this] {
      const auto* const duel =
          dynamic_cast<DuelStage*>(practiceServer().Find(UserMgr().HEROUID)->Shared());
      return duel && duel->IsFighting();
    };
    // The server's duel is awaited first, for up to thirty seconds; then neither client may still
    // be paused, or blows would come to nothing.
    return BothUntil(runs, 30 * 30) && AreBoth([] { return IsIn() && !CurBattle()->IsPause(); });
  }
  void Fall(Player& loser) {
    // One fall decides this kind of duel, unlike the arena with its several bouts.
    On(loser, [] { Lose(UserMgr().HEROUID, HeroFighter()->GetMaxHp()); });
    ASSERT_TRUE(BothUntil([&] { return Shows("积分") && mate.Shows("积分"); }));
    Both(90);
  }
  void GoBack() {
    for (Player* const player : {static_cast<Player*>(this), &mate}) player->Tap(Vec2{640, 690});
    ASSERT_TRUE(AreBoth(IsInLobby));
    Both(30);
  }
  // What a challenge is answered.
  void ExpectRefusal(Player& from, const Value& uid, std::string_view answer) {
    On(from, [&] { Ask("s_challenge_player", {uid}); });
    Both(15);
    EXPECT_TRUE(from.Shows(answer)) << answer;
    // Five seconds let this notice pass, so that it cannot be taken for the answer to the next
    // challenge.
    Both(150);
  }

  Value mine, theirs;
};

TEST_F(FactionDuelTest, TwoOfTheLobbyFightAndComeBackWithThePoints) {
  EnterBoth();
  Challenge();
  ASSERT_TRUE(AreBoth(IsIn));
  ASSERT_TRUE(BothUntil([&] { return Shows("阵营决斗") && mate.Shows("阵营决斗"); }));
  // The fight stands still while the title is shown.
  EXPECT_TRUE(CurBattle()->IsPause());
  ASSERT_TRUE(Begins());
  const auto isHurt = [](const Value& uid) {
    const clsBaseFighter* const fighter = FindFighter(ToObjUid(uid));
    return fighter->GetHp() < fighter->GetMaxHp();
  };
  ASSERT_TRUE(BothUntil([&] { return Fight(), isHurt(theirs); }));
  ASSERT_TRUE(BothUntil([&] { return On(mate, Fight), isHurt(mine); }));
  ExpectAgreement();

  // Read before the other falls, while the fight still runs. Both reports must show this number,
  // rounded down, once as one's own health and once as the opponent's.
  const std::string rest = Value(std::floor(HeroFighter()->GetHp())).ToText();
  CurBattle()->frames().ShowExitFrame();
  EXPECT_TRUE(Shows("放弃"));
  Fall(mate);
  EXPECT_TRUE(Shows("战斗胜利") && Shows("积分 50 (+50)") && !Shows("放弃"));
  EXPECT_TRUE(Shows("我方生命 " + rest + "    对方生命 0"));
  EXPECT_TRUE(mate.Shows("战斗失败") && mate.Shows("积分 0 (+0)"));
  EXPECT_TRUE(mate.Shows("我方生命 0    对方生命 " + rest));
  GoBack();
  for (Player* const player : {static_cast<Player*>(this), &mate}) {
    EXPECT_EQ(On(*player, [] { return FactionDataMgr().GetIntegralData().angels; }), 50);
    EXPECT_TRUE(player->Shows("北岸听风 击败了 老兵"));
  }
  EXPECT_TRUE(mate.Shows("出战的伙伴已经倒下"));  // he takes another
  // His companion stays down after the duel, so a challenge fails in both directions, each time
  // worded for the one who asks.
  ExpectRefusal(*this, theirs, "对方的伙伴已经倒下");
  ExpectRefusal(mate, mine, "出战的伙伴已经倒下");
}

TEST_F(FactionDuelTest, BothMayChallengeAtOnce) {
  EnterBoth();
  // No frames run between this request and the tap, so both challenges are under way together.
  // They must lead to one duel with two fighters.
  On(mate, [this] { Ask("s_challenge_player", {mine}); });
  Challenge();
  ASSERT_TRUE(Begins());
  EXPECT_EQ(Standing(), On(mate, Standing));
  EXPECT_THAT(Standing(), testing::SizeIs(2));
}

TEST_F(FactionDuelTest, ALostLinkCostsTheDuelOnlyIfItStaysAway) {
  EnterBoth();
  Challenge();
  ASSERT_TRUE(Begins());
  mate.client.host.dev.CloseSocket();
  Both(30);
  // Begins() holds again only if the server still fights the same duel and the client that was cut
  // off is back in it.
  ASSERT_TRUE(Begins());
  EXPECT_FALSE(Shows("积分"));

  // The other window is closed.
  On(mate, [] { serverMessages().Handle("c_close_connection", {"已注销"}); });
  ASSERT_TRUE(BothUntil([&] { return Shows("积分 50 (+50)"); }, 30 * 30));
  Both(90);
  Tap(Vec2{640, 690});
  // Only this player is awaited, as the other has been logged out.
  ASSERT_TRUE(BothUntil(IsInLobby));
}

TEST_F(FactionDuelTest, WhoLeavesHasLostAndIsPaidForNothing) {
  EnterBoth();
  Challenge();
  ASSERT_TRUE(Begins());
  On(mate, [] { stage::Leave(stage::LeaveFrom::Exit); });
  ASSERT_TRUE(BothUntil([&] { return Shows("积分 50 (+50)") && On(mate, IsInLobby); }));
  // He is in the lobby by now, so this repeated request must not be counted as a second defeat;
  // the points stay at 50 to 0.
  On(mate, [] { Ask("s_leave_stage", {90025}); });  // a second time
  Both(90);
  Tap(Vec2{640, 690});
  ASSERT_TRUE(AreBoth(IsInLobby));
  Both(30);
  EXPECT_EQ(FactionDataMgr().GetIntegralData().angels, 50);
  EXPECT_EQ(FactionDataMgr().GetIntegralData().demons, 0);
}

TEST_F(FactionDuelTest, WhoComesToAFullSideWaitsUntilSomebodyLeaves) {
  std::string rules = *client.host.files.Read("script/setting/zhenying_cfg.cfg");
  // Ten characters are the whole of "Seats = 12", so each side keeps one seat. Should the text
  // change in the file, find gives npos and replace throws, which ends the test at once.
  rules.replace(rules.find("Seats = 12"), 10, "Seats = 1");
  Write("zhenying_cfg", rules);
  LogInBoth("level30", "veteran");
  for (Player* const player : {static_cast<Player*>(this), &mate}) {
    On(*player, [] {
      Ask("s_zhenying_join", {+Factions::AngelFactionID});
      Ask("s_zhenying_fight_sign_up");
      Ask("s_zhenying_enter_stage");
    });
    // Two seconds pass before the next player asks, so the first has the only seat and mate has to
    // wait.
    Both(60);
  }
  ASSERT_TRUE(BothUntil(IsInLobby));
  EXPECT_TRUE(mate.Shows("战场已满，请等候空位"));
  On(mate, [] { ShowFactionSignUpView(); });
  Both(15);
  EXPECT_TRUE(mate.Shows("正在等候空位") && !mate.Shows("进入战场"));
  On(mate, [] { ReleaseFactionSignUpView(); });

  Ask("s_leave_zhenying_fight_stage");
  // A free seat only gives him leave to enter; he must send the request again himself.
  ASSERT_TRUE(BothUntil([&] { return mate.Shows("已报名，可以进入战场"); }));
  On(mate, [] { Ask("s_zhenying_enter_stage"); });
  EXPECT_TRUE(BothUntil([&] { return On(mate, IsInLobby); }));
}

TEST_F(FactionDuelTest, NotEverybodyCanBeChallenged) {
  EnterBoth(Factions::AngelFactionID);
  const auto place = [](const Value& uid) { return FindObj(ToObjUid(uid))->GetPosition(); };
  // On the same side they must not stand in one spot, or one mark would cover the other.
  EXPECT_GT(GroundDistance(place(mine), place(theirs)), 100);  // each mark can be tapped
  ExpectRefusal(*this, theirs, "不能挑战同阵营的玩家");
  ExpectRefusal(*this, 7, "找不到这名玩家");
  On(mate, [] { Ask("s_leave_zhenying_fight_stage"); });
  Both(90);
  // He can change sides only once he is out of the lobby; the challenge after it finds him gone.
  On(mate, [] { Ask("s_change_zhenying"); });
  Both(10);
  ExpectRefusal(*this, theirs, "对方已经离开战场");
  On(mate, [] {
    Ask("s_zhenying_fight_sign_up");
    Ask("s_zhenying_enter_stage");
  });
  ASSERT_TRUE(AreBoth(IsInLobby));
  Both(30);
  On(mate, [] {
    ObjUid monster = 0;
    // The uid is looked up in mate's own scene, by the Id 3 of its row, as the request wants the
    // object and not the row.
    Cur3DScene()->GetFighterMap().Walk([&](const clsBaseSceneObj& object) {
      if (object.GetByName("Id"_n) == 3) monster = ToObjUid(object.GetUid());
    });
    Ask("s_challenge_monster", {monster});
  });
  ASSERT_TRUE(BothUntil([&] { return On(mate, IsIn); }));
  ExpectRefusal(*this, theirs, "对方正在战斗");
  client.host.dev.CloseSocket();  // the people of both sides are told anew
  Both(200);
  EXPECT_TRUE(IsInLobby());
  // After the new link the count must include mate, who has gone over to the demons and is in a
  // fight.
  EXPECT_TRUE(Shows("1人  恶魔"));
}

}  // namespace
