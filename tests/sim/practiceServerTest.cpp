#include <cmath>
#include <filesystem>
#include <fstream>
#include <list>

#include "base/accountValues.h"
#include "base/setting.h"
#include "base/timeMgr.h"
#include "feature/quest/npcTalk.h"
#include "link/pingMgr.h"
#include "link/wire.h"
#include "record/mercenaryMgr.h"
#include "record/seeInfoMgr.h"
#include "sim/practiceFixture.h"
#include "support/tuned.h"
#include "world/object/clsSceneObj.h"
#include "world/object/ground.h"

namespace {

// With the residents, two visitors and so many players.
Value PresentInCity(int players) {
  return setting().Get("setting/maps/10001")["NpcInfo"_n].AsTable().Count() + 2 + players;
}

TEST_F(PracticeTest, NoVisitorStandsWhereOneStopsToTalk) {
  constexpr double kTalk = 200, kBody = 100;
  for (const auto& [place, visitor] : setting().Get("setting/practice")["Visitors"_n]) {
    for (const auto& [id, npc] : setting().Get("setting/maps/10001")["NpcInfo"_n]) {
      const Vec2 away{visitor["X"_n].Number() - npc["AreaX"_n].Number(),
                      visitor["Y"_n].Number() - npc["AreaY"_n].Number()};
      EXPECT_GT(std::hypot(away.x, away.y), kTalk + kBody)
          << visitor["Name"_n].Text() << " before " << npc["Id"_n].Int();
    }
  }
}

TEST_F(PracticeTest, ATapLeadsOverTheSocketIntoTheCity) {
  TapEnter();
  Seconds(6);
  EXPECT_TRUE(sceneMgr().IsMainScene());
  EXPECT_THAT(World(), testing::IsSupersetOf(
                           Lines{Line("hero", {"旅人", 18, 128400, 4, 3, PresentInCity(1)}), "旅人",
                                 "铁匠", "白露"}));
  EXPECT_EQ(MercenaryMgr().GetMercenaryFightNum(), 2);
  EXPECT_EQ(UserMgr().Hero()->FindMercenary(35010)->GetItems().Count(), 2u);
  EXPECT_NEAR(TimeMgr().GetTime(), client.host.time.Wall(), 2);
  EXPECT_NEAR(PingMgr().GetCurrentServerTime(), client.host.time.Wall(), 2);
}

TEST_F(PracticeTest, StaminaComesBackWithTime) {
  TapEnter();
  Seconds(11 * 60);
  EXPECT_EQ(UserMgr().Hero()->GetStrength(), 98);
}

TEST_F(PracticeTest, ALoginEndsAlsoWithoutARuleForStamina) {
  CONST().AsTable().Set("STRENGTH_CONST", {});
  TapEnter();
  Seconds(4);
  EXPECT_THAT(World(), Not(IsEmpty()));
}

TEST_F(PracticeTest, TwoClientsSeeEachOtherComeAndGo) {
  TapEnter();
  Seconds(3);
  EXPECT_THAT(Present(), Not(Contains("berta")));
  Player& berta = Join("berta");
  Both(3);  // the city fills one by one
  EXPECT_THAT(Present(), Contains("berta"));
  EXPECT_THAT(berta.Present(), Contains("旅人"));
  EXPECT_THAT(berta.World(), Contains(Line("hero", {"berta", 1, 2000, 1, 4, PresentInCity(2)})));
  for (const int line : {2, 1}) {
    for_caller().Send("s_change_scene_line"_n, {line});
    Both(5);
    EXPECT_EQ(std::ranges::count(Present(), "berta"), line == 1);
    EXPECT_EQ(std::ranges::count(berta.Present(), "旅人"), line == 1);
  }
  EXPECT_THAT(berta.errors, IsEmpty());
  other.reset();
  Seconds(1);
  EXPECT_THAT(Present(), Not(Contains("berta")));
  EXPECT_EQ(UserMgr().GetUserData().Count(), 3u);
}

TEST_F(PracticeTest, AnotherClientSeesTheHeroWalkSmoothlyRoundAHouse) {
  TapEnter();
  Seconds(3);
  Player& berta = Join("berta");
  Both(3);
  clsSceneObj& hero = *BoundHero();
  const auto seen = [&, uid = ToObjUid(hero.GetUid())] {
    const Client::Scope there(berta.client);
    return FindObj(uid)->GetPosition();
  };
  const Vec3 behindTheHouse{1100, 0, 950};
  hero.MoveToPos(behindTheHouse);
  double longestStep = 0;
  for (int frame = 0; frame < 300; ++frame) {
    const Vec3 before = seen();
    Frames();
    berta.Frames();
    longestStep = std::max(longestStep, GroundDistance(before, seen()));
  }
  EXPECT_LT(GroundDistance(hero.GetPosition(), behindTheHouse), 64);
  EXPECT_LT(GroundDistance(hero.GetPosition(), seen()), 100);  // it has grazed a corner
  EXPECT_LT(longestStep, 46);
  EXPECT_THAT(berta.errors, IsEmpty());

  Player& late = Join("late");
  Both(3);
  const ObjUid uid = ToObjUid(hero.GetUid());
  const Client::Scope there(late.client);
  EXPECT_LT(GroundDistance(FindObj(uid)->GetPosition(), behindTheHouse), 64);
}

TEST_F(PracticeTest, AnotherClientSeesWhoTalksStandBeforeTheOther) {
  LogIn();
  Player& berta = Join("berta");
  Both(3);
  clsSceneObj& hero = *BoundHero();
  for (const int NpcId : {1010, 1014, 1016}) {
    NpcTalkMgr().Talk2Npc(NpcId, false, 0);
    Both(12);
    const Client::Scope there(berta.client);
    const Vec3& seen = FindObj(ToObjUid(hero.GetUid()))->GetPosition();
    EXPECT_LT(GroundDistance(hero.GetPosition(), seen), 30) << NpcId;
    EXPECT_LT(GroundDistance(hero.GetPosition(), GetNpcById(NpcId)->GetPosition()), 230);
  }
}

TEST_F(PracticeTest, WhoLeftWhileTheLinkWasAwayIsGoneAfterIt) {
  UseCable();
  TapEnter();
  Seconds(3);
  Join("berta");
  faults.tamper = [this](Name message, std::string& frame) {
    if (message != "c_nobj_del"_n || attempts > 1) return false;
    frame.clear();
    return true;
  };
  other.reset();
  Seconds(3);
  EXPECT_EQ(attempts, 2);
  EXPECT_THAT(Present(), Not(Contains("berta")));
}

TEST_F(PracticeTest, WhoStoppedAtAWallStandsThereAfterABrokenLink) {
  LogIn();
  for (const int key : {'D', 'W', 'A', 'S'}) {
    SCOPED_TRACE(static_cast<char>(key));
    client.host.Inject(input::KeyInput{key, true});
    Seconds(8);
    client.host.Inject(input::KeyInput{key, false});
    Seconds(2);
    const Vec3 place = BoundHero()->GetPosition();
    client.host.dev.CloseSocket();
    Seconds(3);
    EXPECT_LT(GroundDistance(BoundHero()->GetPosition(), place), 5);
    uiMgr().CloseAllUi();  // it may have come to the portal
  }
}

TEST_F(PracticeTest, WhereItFoughtLastIsNoPlaceInTheCity) {
  LogIn();
  const Account& me = *practiceServer().Find(UserMgr().HEROUID);
  const Vec2 place{me.Get("X"), me.Get("Y")};
  constexpr int kArena = 100003;
  for_caller().Send("s_sync_pos",
                    {UserMgr().HEROUID, wire::Milli(1672), wire::Milli(576), 0, kArena});
  Seconds(1);
  EXPECT_EQ(Vec2(me.Get("X"), me.Get("Y")), place);
}

TEST_F(PracticeTest, ABrokenLinkAndAFightLeadBackIntoTheCityOfBefore) {
  constexpr int kFortress = 10002, kStage = 101;
  const auto isIn = [this](int scene) {
    return Until([=] {
      return Cur3DScene() && Cur3DScene()->GetId() == scene && !loading().IsLoading() &&
             networkMgr().IsConnected();
    });
  };
  LogIn();
  for (const int place : {kStage, kFortress}) for_caller().Send("s_enter_main_city", {place});
  ASSERT_TRUE(isIn(kFortress));
  client.host.dev.CloseSocket();
  Seconds(6);
  EXPECT_TRUE(isIn(kFortress));
  for_caller().Send("s_start_chapterstage", {kStage, 0});
  ASSERT_TRUE(isIn(kStage));
  for_caller().Send("s_enter_main_city", {10001});
  Seconds(1);
  EXPECT_TRUE(isIn(kStage));
  for_caller().Send("s_leave_chapterstage", {kStage, 0});
  EXPECT_TRUE(isIn(kFortress));
}

TEST_F(PracticeTest, AnAccountKeepsItsPasswordAndPlaysInOnePlace) {
  TapEnter("anna", "hush");
  Seconds(3);
  EXPECT_TRUE(Join("anna", "guess").Shows("账号或密码错误"));
  EXPECT_TRUE(Join("").Shows("请输入有效的账号"));
  EXPECT_TRUE(Join(std::string(49, 'a')).Shows("账号太长"));
  Join(" berta　");
  EXPECT_TRUE(practiceServer().Find("berta"));  // as friends type her name
  EXPECT_THAT(World(), Not(IsEmpty()));
  EXPECT_THAT(Join("anna　", "hush").World(), Not(IsEmpty()));  // a slip of the finger
  EXPECT_TRUE(Shows("别处登录"));
}

TEST_F(PracticeTest, WhoFindsNoPlaceWaitsInAQueueOrLeavesIt) {
  const Tuned two(PracticeServer::Cfg(), "Places"_n, 2);
  LogIn();
  std::list<Player> others;
  const auto all = [&](int seconds) {
    for (int frame = 0; frame < seconds * 30; ++frame) {
      Frames();
      for (Player& each : others) each.Frames();
    }
  };
  for (const char* const name : {"anna", "berta", "clara", "dora"}) {
    others.emplace_back(loginData().Servers).TapEnter(name);
    all(4);
  }
  const auto playerAt = [&](int place) -> Player& { return *std::next(others.begin(), place); };
  EXPECT_THAT(playerAt(0).World(), Not(IsEmpty()));
  for (const int place : {1, 2, 3}) {
    EXPECT_TRUE(playerAt(place).Shows("第" + std::to_string(place) + "位"));
  }
  playerAt(2).Tap("取消");
  all(1);
  EXPECT_TRUE(playerAt(2).Shows("进 入 游 戏"));
  EXPECT_TRUE(playerAt(3).Shows("第2位"));
  others.pop_front();
  all(6);
  EXPECT_THAT(playerAt(0).World(), Not(IsEmpty()));
  EXPECT_TRUE(playerAt(2).Shows("第1位"));
  for (const Player& each : others) EXPECT_THAT(each.errors, IsEmpty());
}

TEST_F(PracticeTest, ANewRoleHasANameThatFitsAndIsItsOwn) {
  for (const char* const account : {"春眠不觉晓处处", "春眠不觉晓处处闻啼鸟", "春眠不觉晓处处闻"}) {
    practiceServer().OpenAccount(account);
  }
  Lines names;
  for (const auto& [account, role] : practiceServer().Accounts()) {
    names.push_back(role.role["Name"].ToText());
  }
  EXPECT_THAT(names,
              testing::UnorderedElementsAre("春眠不觉晓处处", "春眠不觉晓处2", "春眠不觉晓处3"));
}

TEST_F(PracticeTest, WhatTheDeviceRemembersOfAnAccountIsItsOwnInEveryRun) {
  LogIn("anna");
  SystemUtils().SetAccountValue("hint", 1);
  for (const char* const account : {"anna", "bert"}) {
    Player later;
    const Client::Scope current(later.client);
    later.SkipPrologue();
    later.client.host.files.Write("account_values.cfg",
                                  *client.host.files.Read("account_values.cfg"));
    later.TapEnter(account);
    later.Seconds(4);
    EXPECT_EQ(UserHub().HEROUID, client.Get<clsUserMgr>().HEROUID);  // both are their run's first
    EXPECT_EQ(SystemUtils().GetAccountValue("hint") == 1, account == std::string("anna"));
  }
}

TEST_F(PracticeTest, AReconnectNeedsTheCheckString) {
  TapEnter();
  Seconds(3);
  loginData().CheckStr = "guessed";
  client.host.dev.CloseSocket();
  Seconds(2);
  EXPECT_TRUE(Shows("重连超时"));
}

TEST_F(PracticeTest, AnotherDescriptionIsRefused) {
  other.emplace(loginData().Servers).Write("allpto/a", R"(ProtoList = { s_more = "" })");
  other->TapEnter();
  Both(2);
  EXPECT_THAT(other->log, Contains("客户端版本与服务器不一致"));
  EXPECT_TRUE(other->Shows("请重启游戏"));
}

TEST_F(PracticeTest, NoCredentialReachesALogAReportOrAFile) {
  client.host.phone.Answer("OnLogin", {1, "t0ken-of-the-channel", "user"});
  TapEnter("anna", "pa55word");
  Seconds(3);
  const std::string checkStr = loginData().CheckStr;
  ASSERT_THAT(networkMgr().FormatConnectVerStr(), HasSubstr("t0ken"));
  ASSERT_NE(checkStr, "");

  // A reconnect, a check string that is held back, and an error inside a request.
  client.host.dev.CloseSocket();
  Seconds(2);
  ASSERT_THAT(log, Contains(HasSubstr("[s_login_reconnect]")));
  networkMgr().Hold();
  networkMgr().Deliver("c_login_checkstr", {checkStr});
  networkMgr().DeliverUnhandled("c_login_checkstr", {checkStr});
  networkMgr().Release();
  client.host.app.Guard([] {
    for_caller().Send("s_login_account_enter", {"anna", "pa55word", "?"});
  });
  Seconds(1);
  ASSERT_EQ(std::exchange(errors, {}).size(), 1u);

  Lines all = log;  // reports are the beginnings of its lines
  for (const auto& entry : std::filesystem::recursive_directory_iterator(folder / "data")) {
    std::ifstream file(entry.path());
    for (std::string line; std::getline(file, line);) all.push_back(line);
  }
  ASSERT_GT(all.size(), log.size());
  for (const std::string& secret : {std::string("pa55word"), std::string("t0ken"), checkStr}) {
    EXPECT_THAT(all, Not(Contains(HasSubstr(secret))));
  }
}

}  // namespace
