#include <set>

#include "base/userHub.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/stage/leave.h"
#include "combat/battle/stage/stage.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"
#include "combat/simulation.h"
#include "feature/faction.h"
#include "feature/friend/friend.h"
#include "feature/team/team.h"
#include "screen/view/views.h"
#include "sim/lastingFixture.h"

namespace {

// Several windows of one player.
class WindowsSideBySideTest : public TwoRunsTest {
 protected:
  template <class Holds>
  bool Until(const std::vector<Player*>& players, const Holds& holds) {
    for (int frame = 0; frame < 30 * 30 && !holds(); ++frame) {
      for (Player* const player : players) player->Frames();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));  // for the socket
    }
    return holds();
  }
  bool Enter(const std::vector<Player*>& players, const std::string& account) {
    players.back()->TapEnter(account);
    const Client::Scope scope(players.back()->client);
    return Until(players, [] { return sceneMgr().IsMainScene() && !loading().IsLoading(); });
  }
};

TEST_F(WindowsSideBySideTest, TheyJoinTheServerOfTheFirstUnderAccountsOfTheirOwn) {
  auto first = Start();
  first->SkipPrologue();
  const auto second = Start();
  auto third = Start();
  EXPECT_FALSE(first->Shows("另一窗口"));
  EXPECT_TRUE(second->Shows("另一窗口"));
  const auto proposed = [](Player& player) { return player.client.Get<LoginData>().Account; };
  EXPECT_TRUE(Enter({first.get()}, "guest"));
  const std::string account = proposed(*second);
  EXPECT_THAT((std::set{std::string("guest"), account, proposed(*third)}), testing::SizeIs(3));
  EXPECT_TRUE(Enter({first.get(), second.get()}, account));
  first.reset();
  first = Start();
  EXPECT_EQ(proposed(*first), "guest");
  const std::string free = proposed(*third);
  third.reset();
  EXPECT_TRUE(Enter({second.get(), first.get()}, free));  // it has been typed there
  EXPECT_NE(proposed(*Start()), free);
}

TEST_F(WindowsSideBySideTest, WhoLogsInAtTheSameTimeIsNoNeighbour) {
  const auto first = Start(), second = Start();
  first->TapEnter("veteran");
  ASSERT_TRUE(Enter({first.get(), second.get()}, "guest"));
  const Client::Scope scope(first->client);
  ASSERT_TRUE(Until({first.get(), second.get()}, [] { return sceneMgr().IsMainScene(); }));
  for (const Player* const player : {first.get(), second.get()}) {
    EXPECT_THAT(player->log,
                Not(Contains(testing::ContainsRegex("c_friend_(apply|info.\t3).*Name = 旅人"))));
  }
}

TEST_F(WindowsSideBySideTest, WhoStaysCarriesTheServerOn) {
  auto first = Start();
  const auto second = Start(), third = Start();
  ASSERT_TRUE(Enter({first.get()}, "guest"));
  ASSERT_TRUE(Enter({first.get(), second.get()}, "veteran"));
  ASSERT_TRUE(Enter({first.get(), second.get(), third.get()}, "level20"));
  const auto fight = [&](Player& player, int StageId) {
    const Client::Scope scope(player.client);
    for_caller().Send("s_start_chapterstage", {StageId, 0});
    return Until({first.get(), second.get(), third.get()},
                 [] { return CurBattle() && !loading().IsLoading(); });
  };
  constexpr int kShared = 110;
  ASSERT_TRUE(fight(*third, kShared));
  const auto others = [&] {
    const Client::Scope scope(third->client);
    std::set<ObjUid> uids;
    roster().ForEach([&](const clsBaseFighter& each) {
      if (!each.IsPlayer()) uids.insert(each.GetObjUid());
    });
    return uids;
  };
  ASSERT_TRUE(Until({first.get(), second.get(), third.get()}, [&] { return !others().empty(); }));
  const std::set<ObjUid> known = others();
  const Client::Scope scope(second->client);
  const double money = UserMgr().Hero()->GetMoney();
  const int port = loginData().Servers.at(0).Port;
  ASSERT_TRUE(fight(*second, 101));
  first.reset();
  ASSERT_TRUE(Until({second.get(), third.get()}, [] { return practiceServer().IsListening(); }));
  EXPECT_EQ(loginData().Servers.at(0).Port, port);  // all that a client with --server knows
  simulation().FinishStage();
  EXPECT_TRUE(
      Until({second.get(), third.get()}, [&] { return UserMgr().Hero()->GetMoney() > money; }));
  const Client::Scope there(third->client);
  EXPECT_TRUE(Until({second.get(), third.get()}, [] {
    return sceneMgr().IsMainScene() && networkMgr().IsConnected() && global().Hero;
  }));
  EXPECT_TRUE(Until({second.get(), third.get()}, [&] { return third->Shows("战斗结束"); }));
  EXPECT_FALSE(third->Shows("重新登录"));
  EXPECT_EQ(stage::InstMgr().GetCurrentId(), 0);  // or the next one would seem to be the same
  for_caller().Send("s_start_chapterstage", {kShared, 0});
  ASSERT_TRUE(Until({second.get(), third.get()}, [&] { return !others().empty(); }));
  for (const ObjUid uid : others())
    EXPECT_FALSE(known.contains(uid));  // it would look like that one
}

TEST_F(WindowsSideBySideTest, ATeamOutlastsTheWindowThatHasTheServer) {
  constexpr int kRing = 110;
  auto first = Start();
  const auto second = Start(), third = Start();
  std::vector<Player*> open = {first.get()};
  for (const auto& [player, account] :
       {std::pair(first.get(), "guest"), {second.get(), "veteran"}, {third.get(), "level20"}}) {
    if (player != first.get()) open.push_back(player);
    ASSERT_TRUE(Enter(open, account));
  }
  const auto isTeam = [&] {
    const auto hasBoth = [](Player& player) {
      const Client::Scope scope(player.client);
      return networkMgr().IsConnected() && TeamMgr().GetMemberUids().size() == 2;
    };
    return hasBoth(*second) && hasBoth(*third);
  };
  for (Player* const player : {second.get(), third.get()}) {
    const Client::Scope scope(player->client);
    for_caller().Send("s_quick_join_room", {kRing});
  }
  ASSERT_TRUE(Until(open, isTeam));
  open.erase(open.begin());
  first.reset();
  const auto hasServer = [&] {
    return !second->Shows("另一窗口") || !third->Shows("另一窗口");  // the city names it
  };
  ASSERT_TRUE(Until(open, hasServer));
  EXPECT_TRUE(Until(open, isTeam));
  EXPECT_FALSE(second->Shows("你已不在队伍中") || third->Shows("你已不在队伍中"));
}

TEST_F(WindowsSideBySideTest, ACallForMatesNeverLeadsIntoAnotherRoom) {
  constexpr int kRing = 110;
  const auto openRoom = [&](Player& player, const std::vector<Player*>& open) {
    const Client::Scope scope(player.client);
    double room = 0;
    UserHub().AddEvent("test", {"c_create_room"},
                       [&](const Raised& event) { room = event[1].Number(); });
    for_caller().Send("s_create_room", {kRing, "", 0, 0, 1});
    EXPECT_TRUE(Until(open, [&] { return room > 0; }));
    return room;
  };
  auto first = Start();
  const auto second = Start();
  ASSERT_TRUE(Enter({first.get()}, "guest"));
  ASSERT_TRUE(Enter({first.get(), second.get()}, "veteran"));
  const double called = openRoom(*first, {first.get(), second.get()});
  first.reset();
  const Client::Scope scope(second->client);
  ASSERT_TRUE(Until({second.get()},
                    [] { return practiceServer().IsListening() && networkMgr().IsConnected(); }));
  EXPECT_NE(openRoom(*second, {second.get()}), called);
}

TEST_F(WindowsSideBySideTest, FriendsReadWhenTheWindowWithTheServerHasClosed) {
  auto first = Start();
  const auto second = Start();
  const std::vector<Player*> both = {first.get(), second.get()};
  ASSERT_TRUE(Enter({first.get()}, "guest"));
  ASSERT_TRUE(Enter(both, "veteran"));
  const auto ask = [&](Player& player, Name request, Player& other) {
    const Value uid = [&] {
      const Client::Scope scope(other.client);
      return UserMgr().HEROUID;
    }();
    const Client::Scope scope(player.client);
    for_caller().Send(request, {uid});
    return uid;
  };
  const Value uid = ask(*second, "s_friend_apply", *first);
  const Client::Scope scope(second->client);
  EXPECT_TRUE(Until(both, [&] {
    ask(*first, "s_friend_accept", *second);
    return FriendMgr().IsFriend(uid);
  }));
  first.reset();
  ASSERT_TRUE(Until({second.get()},
                    [] { return practiceServer().IsListening() && networkMgr().IsConnected(); }));
  ShowFriendMainView();
  EXPECT_TRUE(Until({second.get()}, [&] { return second->Shows("离线1分钟"); }));
}

TEST_F(WindowsSideBySideTest, WhoClosesTheWindowInADuelHasLostIt) {
  auto first = Start();
  const auto second = Start();
  ASSERT_TRUE(Enter({first.get()}, "guest"));
  ASSERT_TRUE(Enter({first.get(), second.get()}, "veteran"));
  for (Player* const player : {first.get(), second.get()}) {
    const Client::Scope scope(player->client);
    for_caller().Send("s_battlefield_stmatch", {Table::List({35010, 35005, 35001})});
  }
  const Client::Scope scope(second->client);
  ASSERT_TRUE(Until({first.get(), second.get()},
                    [] { return sceneMgr().IsCombatScene() && !loading().IsLoading(); }));
  first.reset();
  ASSERT_TRUE(Until({second.get()}, [] { return practiceServer().IsListening(); }));
  EXPECT_EQ(DuelsWon(*practiceServer().Find(UserMgr().HEROUID)), 1);
  EXPECT_TRUE(Until({second.get()}, [&] { return second->Shows("决斗场的对决以胜利告终"); }));
}

// He has only closed the one that he was sent out of.
TEST_F(WindowsSideBySideTest, WhoPlaysInAnotherWindowByNowLosesNoDuel) {
  auto first = Start();
  const auto second = Start(), third = Start();
  ASSERT_TRUE(Enter({first.get()}, "guest"));
  ASSERT_TRUE(Enter({first.get(), second.get()}, "guest"));
  ASSERT_TRUE(Enter({first.get(), second.get(), third.get()}, "veteran"));
  for (Player* const player : {second.get(), third.get()}) {
    const Client::Scope scope(player->client);
    for_caller().Send("s_battlefield_stmatch", {Table::List({35010, 35005, 35001})});
  }
  const Client::Scope scope(third->client);
  ASSERT_TRUE(Until({first.get(), second.get(), third.get()},
                    [] { return sceneMgr().IsCombatScene() && !loading().IsLoading(); }));
  first.reset();
  ASSERT_TRUE(Until({third.get()}, [] { return practiceServer().IsListening(); }));
  for (auto& [name, account] : practiceServer().Accounts()) EXPECT_EQ(DuelsWon(account), 0);
}

TEST_F(WindowsSideBySideTest, ABattleOfTheFactionsGoesOnWithItsPoints) {
  using Factions = clsFactionDataMgr;
  auto first = Start();
  const auto second = Start();
  ASSERT_TRUE(Enter({first.get()}, "guest"));
  ASSERT_TRUE(Enter({first.get(), second.get()}, "veteran"));
  const Client::Scope scope(second->client);
  std::vector<Player*> open = {first.get(), second.get()};
  const auto until = [&](const auto& holds) {
    int frames = 30;  // for a second
    return Until(open, [&] { return holds() && !loading().IsLoading() && --frames < 0; });
  };
  const auto isInLobby = [] { return sceneMgr().IsCurScene("CampScene") && global().Hero; };
  const auto fight = [&] {
    ObjUid foe = 0;
    Cur3DScene()->GetFighterMap().Walk([&](clsBaseSceneObj& object) {
      if (object.GetByName("Id"_n) == 2) foe = ToObjUid(object.GetUid());
    });
    for_caller().Send("s_challenge_monster", {foe});
    return until([] { return sceneMgr().IsCombatScene() && global().Hero; });
  };
  const auto win = [&] {
    for_caller().Send("s_zhenying_fight_fight_monser_end", {1, 100});
    stage::Leave(stage::LeaveFrom::Exit);
    return until(isInLobby);
  };
  for_caller().Send("s_zhenying_join", {+Factions::AngelFactionID});
  for_caller().Send("s_zhenying_fight_sign_up");
  for_caller().Send("s_zhenying_enter_stage");
  ASSERT_TRUE(until([&] {
    return isInLobby() && FactionDataMgr().GetBattleStatusData().status == Factions::kRunning;
  }));
  const double end = FactionDataMgr().GetBattleStatusData().endtime;
  ASSERT_TRUE(fight() && win() && fight());
  open = {second.get()};
  first.reset();
  ASSERT_TRUE(until([] { return practiceServer().IsListening() && networkMgr().IsConnected(); }));
  ASSERT_TRUE(win());
  EXPECT_EQ(FactionDataMgr().GetIntegralData().angels, 100);
  EXPECT_EQ(FactionDataMgr().GetBattleStatusData().endtime, end);
}

// Who comes while it is fought hears of that before its figure stands, so the record keeps it.
TEST_F(WindowsSideBySideTest, AMonsterIsFreeOnceTheWindowOfItsFoeHasClosed) {
  using Factions = clsFactionDataMgr;
  auto first = Start();
  const auto second = Start();
  ASSERT_TRUE(Enter({first.get()}, "guest"));
  ASSERT_TRUE(Enter({first.get(), second.get()}, "veteran"));
  std::vector<Player*> open = {first.get(), second.get()};
  const auto isInLobby = [] {
    return sceneMgr().IsCurScene("CampScene") && global().Hero && !loading().IsLoading() &&
           FactionDataMgr().GetBattleStatusData().status == Factions::kRunning;
  };
  const auto enter = [&] {
    for_caller().Send("s_zhenying_join", {+Factions::AngelFactionID});
    for_caller().Send("s_zhenying_fight_sign_up");
    for_caller().Send("s_zhenying_enter_stage");
    return Until(open, isInLobby);
  };
  const auto monsters = [](int status) {
    std::vector<ObjUid> uids;
    Cur3DScene()->GetFighterMap().Walk([&](clsBaseSceneObj& object) {
      const clsSceneObj& each = *AsSceneObj(&object);
      const bool isMonster = each.GetObjKind() == ObjKind::Monster;
      if (isMonster && each.GetFightStatus().Int(1) == status) uids.push_back(each.GetObjUid());
    });
    return uids;
  };
  constexpr int kFree = 1, kFought = 2;
  {
    const Client::Scope there(first->client);
    ASSERT_TRUE(enter());
    for_caller().Send("s_challenge_monster", {monsters(kFree).at(0)});
    ASSERT_TRUE(Until(open, [] { return sceneMgr().IsCombatScene(); }));
  }
  const Client::Scope scope(second->client);
  ASSERT_TRUE(enter());
  ASSERT_TRUE(Until(open, [&] { return monsters(kFought).size() == 1; }));
  open = {second.get()};
  first.reset();
  ASSERT_TRUE(Until(open, [] { return practiceServer().IsListening(); }));
  EXPECT_TRUE(Until(open, [&] {
    return networkMgr().IsConnected() && isInLobby() && !monsters(kFree).empty() &&
           monsters(kFought).empty();
  }));
}

}  // namespace
