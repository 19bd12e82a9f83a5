/*
 * Drives the player records from announcement to logout, mostly by calling the managers directly,
 * and checks the requests, events and fighter tables that result. An announcement leaves a record
 * and may ask for the full one; once that is held, AddUser tells the scene to show the player.
 * Later parts cover arena opponents, the local hero of the prologue, the progress of the story and
 * the table rows shown in views. Factory and Simulation stand in for services of the scene and
 * note the calls they get.
 */
#include "record/userMgr.h"

#include "link/gameFixture.h"
#include "record/arenaUserMgr.h"
#include "record/monsterMgr.h"
#include "record/objdata.h"
#include "screen/scene/services.h"
#include "screen/view/settingDataMgr.h"

namespace {

// Knows the looks that it is told, and notes whom it is to take away.
struct Factory : SceneObjFactory {
  Factory() { Client::Current().Provide<SceneObjFactory>(*this); }
  // An unknown version gives nil through both lookups, which sends the caller to its own default.
  Value GetDynShapeId(const Value& ShapeVer) override { return looks[ShapeVer]["ShapeId"]; }
  void UpdateDynShape(const Value& ShapeVer, const Value& ShapeId, const Value& Attach) override {
    looks.Set(ShapeVer, Table{{"ShapeId", ShapeId}, {"Attach", Attach}});
  }
  void DelObj(const Value& Uid) override { deleted.push_back(Uid.Int()); }

  Table looks;
  std::vector<int> deleted;
};

class UserMgrTest : public GameTest {
 protected:
  UserMgrTest() { Hear(UserMgr(), {"AddUser", "DelUser"}); }

  // The fields are uid, x, y, the version of the record and the version of the look, which is 5
  // throughout.
  static void Announce(int uid, int version = 1) {
    UserMgr().AddUser({uid, 100, 200, version, 5}, "远程");
  }
  // DataVer is what a later announcement is compared with: if it equals the announced version,
  // nothing is fetched.
  static void FullRecord(int uid, int version = 1) {
    UserMgr().UpdateUserInfo(Table{{"Uid", uid}, {"DataVer", version}, {"Name", "bert"}});
  }
  // The uid must have a record, since the result is dereferenced unchecked.
  static clsUserData& User(int uid) { return *UserMgr().GetUserDataByUid(uid); }
};

TEST_F(UserMgrTest, APlayerIsFetchedUntilTheAnnouncedVersionIsHeld) {
  Connect();
  Announce(8);
  // Nothing has been answered yet, so the repeated announcement asks again.
  Announce(8);
  EXPECT_THAT(Sent(), ElementsAre("s_get_player_info 8", "s_get_player_info 8"));
  EXPECT_THAT(Heard(), IsEmpty());

  FullRecord(8);
  Announce(8);
  EXPECT_THAT(Sent(), IsEmpty());
  // One event comes from the full record and one from the announcement that finds it up to date.
  EXPECT_THAT(Heard(), ElementsAre("AddUser object", "AddUser object"));
  EXPECT_EQ(User(8).GetName(), "bert");
  EXPECT_EQ(User(8).GetCamp(), 1);

  // Version 2 is newer than the held 1: place and camp are taken at once, but DataVer stays 1 and
  // no AddUser is raised until the new record comes.
  UserMgr().AddUser({8, 300, 400, 2, 6}, "近战", 2);
  EXPECT_THAT(Sent(), ElementsAre("s_get_player_info 8"));
  EXPECT_THAT(Heard(), IsEmpty());
  EXPECT_EQ(User(8).GetDataVer(), 1);
  EXPECT_EQ(User(8).GetY(), 400);
  EXPECT_EQ(User(8).GetCamp(), 2);
}

TEST_F(UserMgrTest, WhatIsSaidOfAStrangerIsIgnored) {
  // A full record without an announcement before it creates nothing.
  FullRecord(8);
  UserMgr().DelUser(8);
  UserMgr().DelUser({});
  UserMgr().DelTempUser(8);
  UserMgr().AddTempPlayer({});
  EXPECT_THAT(Heard(), IsEmpty());
  EXPECT_EQ(UserMgr().GetUserData().Count(), 0u);
}

TEST_F(UserMgrTest, NoMoreThanTheWantedNumberOfPlayersIsFetched) {
  Connect();
  const Factory& factory = client.Add<Factory>();
  global().PlayerNum = 2;
  // All four get records, but with PlayerNum at 2 just the first two are fetched.
  for (const int uid : {11, 12, 13, 14}) Announce(uid);
  EXPECT_THAT(Sent(), ElementsAre("s_get_player_info 11", "s_get_player_info 12"));

  // Raising the number to 3 leaves room for one more, and 13 is the first still waiting.
  UserMgr().ReAddUser(3);
  EXPECT_THAT(Sent(), ElementsAre("s_get_player_info 13"));

  // Going down to 1 takes away 11 and 12 and leaves 13. Their objects go, but the four records
  // stay, so they can be fetched again later.
  UserMgr().ReAddUser(1);
  EXPECT_THAT(factory.deleted, ElementsAre(11, 12));
  EXPECT_EQ(UserMgr().GetPlayerCreateNum(), 1);
  EXPECT_EQ(UserMgr().GetUserData().Count(), 4u);

  UserMgr().DelUser(11);
  // There is room for everyone now: 12 and 14 are fetched, 13 already counts as fetched, and 11
  // has no record any more.
  UserMgr().ReAddUser(9);
  EXPECT_THAT(Sent(), ElementsAre("s_get_player_info 12", "s_get_player_info 14"));
}

TEST_F(UserMgrTest, ThePictureQualitySaysHowManyPlayersAreFetched) {
  for (const auto& [quality, most] :
       {std::pair(SettingDataMgr::LOW, 5), {SettingDataMgr::HIGH, 20}}) {
    settingDataMgr().SettingData.SetFrameQuality(quality);
    settingDataMgr().ApplyFrame();
    EXPECT_EQ(global().PlayerNum, most);
  }
}

TEST_F(UserMgrTest, OnlyTheMainCityLimitsItsCrowdAndNeverTheHero) {
  LogIn();
  const auto [ownLook, plainLook] = settingDataMgr().GetPrimaryShow();
  // Fills the neighbours with the given number of others, then sends a full record and a matching
  // announcement for player 8. Each raises AddUser if he may be shown, so the result is 2 or 0.
  const auto shownAmong = [&](int crowd) {
    global().Neighborr.Reset();
    for (int i = 0; i < crowd; ++i) global().Neighborr[Neighbours::paper].Set(100 + i, 1001);
    // Empties the list of events, so that the count covers the next two calls alone.
    Heard();
    FullRecord(8);
    Announce(8);
    return Heard().size();
  };
  // Without this record the full one inside shownAmong would be ignored as a stranger's.
  Announce(8);
  Enter(kCity);
  EXPECT_EQ(shownAmong(ownLook + plainLook - 1), 2u);
  // The limit is the sum of both settings: one neighbour fewer still lets player 8 in, exactly
  // that many keep him out.
  EXPECT_EQ(shownAmong(ownLook + plainLook), 0u);
  Announce(kHero);
  EXPECT_THAT(Heard(), ElementsAre("AddUser object"));
  Enter(kStage);
  EXPECT_EQ(shownAmong(ownLook + plainLook), 2u);
}

TEST_F(UserMgrTest, ARecordTellsItsChangesUntilItIsDeleted) {
  Announce(8);
  const Ref<clsUserData> user = &User(8);
  Hear(*user, {"Level", "GuildName", "MLevel"});
  // Known fields are told one by one in the order given; "Unknown" raises no event.
  user->UpdateInfo(Table{{"Level", 4}, {"Unknown", 1}, {"GuildName", "owls"}, {"MLevel", 2}});
  EXPECT_THAT(Heard(), ElementsAre("Level 4", "GuildName owls", "MLevel 2"));

  UserMgr().DelUser(user->GetUid());
  // The deleted record still exists until the next frame, so this call is valid, but its
  // subscribers hear nothing more. After Frames the Ref reads as empty.
  user->SetLevel(5);
  EXPECT_THAT(Heard(), ElementsAre("DelUser 8"));
  EXPECT_EQ(UserMgr().GetPlayerCreateNum(), 0);
  Frames();
  EXPECT_FALSE(user);
}

TEST_F(UserMgrTest, ASubscriberMayDeleteTheRecordThatIsBeingUpdated) {
  Announce(8);
  // The handler runs in the middle of UpdateUserInfo. The update has to notice that its record is
  // gone, or it would raise AddUser for a deleted player.
  User(8).AddEvent("test", {"DataVer"}, [](const Raised&) { UserMgr().DelUser(8); });
  FullRecord(8);
  EXPECT_THAT(Heard(), ElementsAre("DelUser 8"));
}

TEST_F(UserMgrTest, TheHubKnowsItsOwnEvents) {
  // None of these names is registered by the test, so the hub must bring them itself for the
  // subscription to succeed.
  for (const Name event : {"UpdateEquip", "Event_WelcomVideoStop", "ADD_TEMP_USER"}) {
    EXPECT_NO_THROW(UserMgr().AddEvent(event, {event}, [](const Raised&) {})) << event.Str();
  }
}

TEST_F(UserMgrTest, AFighterIsBuiltFromWhatTheRecordHoldsOrElseFromDefaults) {
  LogIn();
  Enter(kCity);
  Factory& factory = client.Add<Factory>();
  // UseMid becomes the Id of the fighter. The factory does not know look 5 yet, so ShapeId falls
  // back to 1001; TypeId, Camp, MLevel and WeaponType are defaults too.
  clsUserData& user = UserMgr().AddUserData(
      Table{{"Uid", 8}, {"UseMid", 35011}, {"ShapeVer", 5}, {"Gold", 30}, {"GuildName", "owls"}});
  const Table Oci = user.GetOci();
  const Table expected{{"Uid", 8},
                       {"Id", 35011},
                       {"TypeId", 9001},
                       {"Camp", 1},
                       {"ShapeId", 1001},
                       {"MLevel", 1},
                       {"HasWeapon", true},
                       {"Gold", 30},
                       {"WeaponType", "近战"},
                       {"Parent", host().world.Current()}};
  for (const auto& [key, value] : expected) EXPECT_EQ(Oci[key], value) << key.Text();
  // GuildName stays in the record and is not handed to the fighter, unlike Gold.
  EXPECT_FALSE(Oci["GuildName"]);

  // Once the look is cached, its shape replaces the default, without any change to the record.
  factory.UpdateDynShape(5, 1002, {});
  EXPECT_EQ(user.GetOci()["ShapeId"], 1002);

  // A ShapeId in the record itself goes before the cached one: 1003 wins over 1002.
  const Table own{{"ShapeId", 1003}, {"Camp", 2}, {"WeaponType", "远程"}, {"TypeId", 9002}};
  user.UpdateInfo(own);
  for (const auto& [key, value] : own) EXPECT_EQ(user.GetOci()[key], value) << key.Text();
}

TEST_F(UserMgrTest, OnlyACreatedRecordTakesTheFirstCompanionForItsId) {
  EXPECT_FALSE(UserMgr().AddUserData(Table{{"Uid", 8}}).GetId());
  clsUserData created;
  created.OnCreate();
  EXPECT_EQ(created.GetId(), 35010);
  // 35012 is read back as stored, while 9001 does not count as a companion's id and gives 35010
  // again.
  for (const auto& [stored, read] : {std::pair(35012, 35012), {9001, 35010}}) {
    created.SetByName("Id", stored);
    EXPECT_EQ(created.GetId(), read);
  }
}

TEST_F(UserMgrTest, LogoutForgetsThePlayersButNotTheWorld) {
  LogIn().SetMoney(50);
  Announce(8);
  UserMgr().PlayOverCurDramaId(1, 10101);
  UserMgr().UpdateSceneList(Table::List({Table{{"scene_id", kCity}, {"source_path", "snow"}}}));
  UserMgr().AddEvent("PlayWelcomeVideo", {"Event_WelcomVideoStop"}, [](const Raised&) {});
  ArenaUserMgr().AddUser({9, 0, 0, 1, 1}, "近战");
  MonsterMgr().AddMonster({10, 0, 0, 1, 1}, 0, 0, false);
  EXPECT_EQ(UserMgr().GetHeroName(), "anna");
  EXPECT_EQ(UserMgr().GetHeroMoney(), 50);

  ClearClientData();
  // The players vanish without a DelUser reaching the subscriber.
  EXPECT_THAT(Heard(), IsEmpty());
  EXPECT_FALSE(UserMgr().HEROUID);
  EXPECT_EQ(UserMgr().GetUserData().Count(), 0u);
  EXPECT_EQ(UserMgr().GetPlayerCreateNum(), 0);
  EXPECT_EQ(UserMgr().GetHeroName(), "");
  EXPECT_EQ(UserMgr().GetHeroMoney(), 0);
  EXPECT_FALSE(UserMgr().GetNextDramaId().ChapterId);
  // Subscriptions to the hub end with the logout as well, so whoever needs them has to subscribe
  // again.
  EXPECT_FALSE(UserMgr().HasEvent("PlayWelcomeVideo"));
  // Opponents, monsters and the scene list are not part of this logout; the list changes when the
  // next one replaces it.
  EXPECT_TRUE(ArenaUserMgr().GetUserDataByUid(9));
  EXPECT_TRUE(MonsterMgr().GetMonsterByUid(10));
  EXPECT_EQ(UserMgr().GetSceneNameBySceneId(kCity), "snow");

  UserMgr().UpdateSceneList(Table());
  EXPECT_EQ(UserMgr().GetSceneNameBySceneId(kCity), "");
}

// ---- The arena

TEST_F(UserMgrTest, AnOpponentJoinsTheOtherCampWhenItIsFetched) {
  Connect();
  Hear(ArenaUserMgr(), {"AddArenaUser", "DelArenaUser"});
  // A limit of 0 would stop every ordinary player, yet the opponent is still fetched.
  global().PlayerNum = 0;
  ArenaUserMgr().AddUser({8, 0, 0, 1, 5}, "远程");
  const Ref<clsArenaUserData> opponent = ArenaUserMgr().GetUserDataByUid(8);
  EXPECT_THAT(Sent(), ElementsAre("s_get_arena_player_info 8"));
  EXPECT_EQ(opponent->GetCamp(), 2);

  // The record's own camp replaces the 2 given at first, and the next announcement, whose version
  // is now held, does not set it back.
  ArenaUserMgr().UpdateUserInfo(Table{{"Uid", 8}, {"DataVer", 1}, {"Camp", 1}});
  ArenaUserMgr().AddUser({8, 0, 0, 1, 5}, "远程");
  EXPECT_EQ(opponent->GetCamp(), 1);
  ArenaUserMgr().DelUser(8);
  EXPECT_THAT(Heard(), ElementsAre("AddArenaUser object", "AddArenaUser object", "DelArenaUser 8"));
  EXPECT_THAT(Sent(), IsEmpty());
}

TEST_F(UserMgrTest, AnOpponentOfUnknownLookHasTheShapeOfItsOwnRow) {
  client.Add<Factory>().UpdateDynShape(5, 1003, {});
  // Look 5 is cached and gives 1003. Look 6 is not, so the row of 35011 supplies 1014 instead of
  // the 1001 that a player would get.
  for (const auto& [ShapeVer, ShapeId] : {std::pair(5, 1003), {6, 1014}}) {
    const Table Info{{"Uid", ShapeVer}, {"Id", 35011}, {"ShapeVer", ShapeVer}};
    const Table Oci = ArenaUserMgr().AddUserData(Info).GetOci();
    EXPECT_EQ(Oci["ShapeId"], ShapeId);
    EXPECT_FALSE(Oci["MLevel"]);
  }
}

// ---- The prologue

class PrologueTest : public UserMgrTest {
 protected:
  static constexpr int kLocalHero = 500;

  // A simulation that never shows a scene by itself.
  struct Simulation : SceneVM {
    Simulation() { Client::Current().Provide<SceneVM>(*this); }
    // A fixed uid lets the tests name the local hero beforehand.
    Value AllocSceneObjUid() override { return kLocalHero; }
    void Answer(Name request, const Args& fields) override {
      calls.push_back(Line(request, fields));
    }
    void AddSceneObj(double X, double Y, const Table& object) override {
      calls.push_back(Line("AddSceneObj", {X, Y, object["SUid"]}));
    }
    Lines calls;
  };
  // Plays the part of the scene that has finished loading; the hub makes the hero on this event
  // and not before.
  static void ShowScene() { UserMgr().DispatchEvent("ADD_TEMP_USER", {Table()}); }

  Simulation& simulation = client.Add<Simulation>();
  Factory& factory = client.Add<Factory>();
};

TEST_F(PrologueTest, ALocalHeroIsMadeWhenTheSceneShows) {
  UserMgr().AddTempUser(kStage);
  // The second call starts the stage again but must not lead to a second hero: one AddSceneObj and
  // one AddUser follow.
  UserMgr().AddTempUser(kStage);
  EXPECT_FALSE(UserMgr().Hero());
  ShowScene();
  EXPECT_THAT(simulation.calls, ElementsAre("s_start_chapterstage 166", "s_start_chapterstage 166",
                                            "AddSceneObj 1792 448 500"));
  EXPECT_THAT(Heard(), ElementsAre("AddUser object"));
  ASSERT_EQ(UserMgr().HEROUID, kLocalHero);
  const Table expected{{"Id", 35012}, {"UseMid", 35012},  {"X", 1792},        {"Y", 448},
                       {"Job", 1},    {"DramaId", 10101}, {"Alias", "zhujue"}};
  for (const auto& [key, value] : expected) {
    EXPECT_EQ(UserMgr().Hero()->GetByName(key.AsName()), value) << key.Text();
  }
  // The hero's look is entered into the cache under version 1, together with his weapon, so that
  // it is found like one sent by the server.
  EXPECT_EQ(factory.looks[1]["ShapeId"], 1012);
  EXPECT_EQ(factory.looks[1]["Attach"][1]["key"], "weapon");
  EXPECT_EQ(factory.looks[1]["Attach"][1]["value"], 5001);
}

TEST_F(PrologueTest, OnlyTheLocalHeroIsDeletedSilentlyAndLogoutEndsItAll) {
  UserMgr().AddTempUser(kStage);
  ShowScene();
  Announce(8);
  Heard();
  // Player 8 is not the temporary hero, so the call leaves his record alone.
  UserMgr().DelTempUser(8);
  UserMgr().DelTempUser(kLocalHero);
  EXPECT_TRUE(UserMgr().GetUserDataByUid(8));
  EXPECT_FALSE(UserMgr().Hero());
  ClearClientData();
  // The wait for a scene ended with the logout, so this event must make no new hero.
  ShowScene();
  EXPECT_THAT(Heard(), IsEmpty());
}

TEST_F(PrologueTest, AGapInTheTablesLeavesNoHeroUntilItIsFilled) {
  struct Gap {
    const char *table, *text;
  };
  // Each entry gets one step further along the chain from player row to BornStageId, stage,
  // SrcIds, map and place of appearance. What is written stays for the next entries, so their
  // order matters.
  const Gap gaps[] = {
      {"player_info", "角色总表 = {}"},
      {"player_info", "角色总表 = { [9001] = { Job = 1 } }"},
      {"player_info", "角色总表 = { [9001] = { BornStageId = 1 } }"},
      {"stage/stage_cfg", "BaseStageCfg = { [1] = { SrcIds = {} } }"},
      {"stage/stage_cfg", "BaseStageCfg = { [1] = { SrcIds = { 77 } } }"},
      {"maps/77", "NpcInfo = {}"},
  };
  // Asked for once; the request outlives six failed attempts and succeeds when the chain is
  // complete.
  UserMgr().AddTempUser(kStage);
  for (const auto& [table, text] : gaps) {
    Write(table, text);
    ShowScene();
    EXPECT_FALSE(UserMgr().HEROUID) << text;
  }
  Write("maps/77", "PlayerAppearInfo = { { AreaX = 1, AreaY = 2 } }");
  Write("item/item_cfg", "[1] = {}");  // he does without his weapon
  ShowScene();
  EXPECT_THAT(Heard(), ElementsAre("AddUser object"));
  // Without a weapon no look is entered for him, but he is made all the same.
  EXPECT_TRUE(factory.looks.Empty());
}

// ---- The story

class StoryTest : public GameTest {
 protected:
  StoryTest() {
    // Chapter 10 lists 12 before 11, so a search by number instead of list order would give the
    // wrong cut scene.
    Write("stage/stage_drama_cfg", R"(
      DramaGroup = { { GId = 1, ChapterId = 10, Dramas = { 12, 11 } },
                     { GId = 2, ChapterId = 20, Dramas = { 21 } } },
      BaseDramaCfg = { [12] = { NextId = 11 }, [11] = { NextId = 21 }, [21] = {} })");
  }
  // Marks one cut scene as finished and sets the whole progress again. The hero must be logged in.
  static void Finish(int chapter, int drama) {
    Table progress = UserMgr().Hero()->GetDramaData();
    Table finished = progress[chapter].AsTable();
    finished.Set(drama, true);
    progress.Set(chapter, finished);
    UserMgr().Hero()->SetDramaData(progress);
  }
  static std::string Current() {
    const auto place = UserMgr().GetCurDramaId();
    return place ? Line("", {place->ChapterId, place->DramaId}) : "none";
  }
};

TEST_F(StoryTest, TheCurrentCutSceneIsTheFirstThatIsNotFinished) {
  EXPECT_EQ(Current(), "none");
  EXPECT_FALSE(UserMgr().GetIsPassDramaId(1));
  LogIn();
  EXPECT_EQ(Current(), " 10 12");
  // 11 is finished out of turn, but 12 stands before it in the list and stays the current one.
  Finish(10, 11);
  // 12 belongs to chapter 10, so an entry under chapter 20 counts for neither: the plan still says
  // 1 of 2.
  Finish(20, 12);  // of another chapter
  EXPECT_EQ(Current(), " 10 12");
  EXPECT_EQ(UserMgr().GetDramaPlanById(1)->finished, 1);
  EXPECT_EQ(UserMgr().GetDramaPlanById(1)->all, 2);
  EXPECT_FALSE(UserMgr().GetIsPassDramaId(1));
  Finish(10, 12);
  EXPECT_EQ(Current(), " 20 21");
  EXPECT_TRUE(UserMgr().GetIsPassDramaId(1));
  Finish(20, 21);
  EXPECT_EQ(Current(), "none");
  // Neither a missing id nor a group without a row is an error; both give an empty plan that does
  // not count as passed.
  for (const Value& noGroup : {Value(), Value(3)}) {
    EXPECT_FALSE(UserMgr().GetDramaPlanById(noGroup));
    EXPECT_FALSE(UserMgr().GetIsPassDramaId(noGroup));
  }
}

TEST_F(StoryTest, TheCursorFollowsTheCutSceneThatWasPlayedLast) {
  LogIn();
  Finish(10, 12);
  EXPECT_FALSE(UserMgr().GetLastDramaId());
  UserMgr().PlayOverCurDramaId(10, 12);
  // The unknown cut scene is refused before the cursor moves, so the next one is still 11, the
  // NextId of 12.
  EXPECT_THROW(UserMgr().PlayOverCurDramaId(20, 99), AssertError);
  EXPECT_EQ(UserMgr().GetNextDramaId().DramaId, 11);
  EXPECT_FALSE(UserMgr().GetLastDramaId());
  // The result is a chapter, not a cut scene: 10 appears once both 12 and 11 are finished.
  Finish(10, 11);
  EXPECT_EQ(UserMgr().GetLastDramaId(), 10);
}

// ---- Rows for views

TEST_F(UserMgrTest, OnlyABuiltPercentageIsScaledForDisplay) {
  // Base stands in two groups to show that BaseAtr is searched before BuildAtr, and Rate has two
  // names to show that Desc goes before CnName.
  Write("yongbing_cfg", R"(
    Attribute = {
      BaseAtr = { Base = { CnName = "base", IsPer = true } },
      BuildAtr = { Base = { CnName = "hidden" }, Rate = { CnName = "x", Desc = "rate", IsPer = true },
                   Plain = { CnName = "plain" } },
      TempAtr = { Temp = { CnName = "temp", IsPer = true } } },
    AttributeCounter = { Add = { Desc = "add" } })");
  // Values are rounded to two places: 0.1234 gives 0.12 and 0.125 gives 0.13. Only a percentage
  // from BuildAtr is first multiplied by 100, which makes 12.34 of 0.1234.
  const std::tuple<Name, double, std::string> cases[] = {{"Base", 0.1234, "base 0.12 true"},
                                                         {"Rate", 0.1234, "rate 12.34 true"},
                                                         {"Plain", 0.125, "plain 0.13 false"},
                                                         {"Temp", 2, "temp 2 true"},
                                                         {"Add", 2, "add 2 false"}};
  for (const auto& [key, value, expected] : cases) {
    const objdata::AttrInfo info = objdata::GetAttrInfo(key, value);
    EXPECT_EQ(Line(info.name, {info.value, info.IsPer}), expected);
  }
  EXPECT_FALSE(objdata::GetAttrInfo("Rate").value);
  EXPECT_THAT([] { objdata::GetAttrInfo("Luck"); },
              testing::ThrowsMessage<AssertError>(HasSubstr("无法获取属性配置:Luck")));
}

TEST_F(UserMgrTest, TheVipRowIsTheHerosUnlessAnotherIsAskedFor) {
  Write("vip_cfg", R"(VipInfo = { [0] = "none", [2] = "own", [5] = "other" })");
  // Before login there is no hero, and the row of level 0 is given whatever level is asked for.
  EXPECT_EQ(objdata::GetVipInfo(5), "none");
  LogIn().SetVipLevel(2);
  EXPECT_EQ(objdata::GetVipInfo(), "own");
  EXPECT_EQ(objdata::GetVipInfo(5), "other");
  // A level of 0 is a real request and must not be taken for a missing one, which would give
  // "own".
  EXPECT_EQ(objdata::GetVipInfo(0), "none");
}

}  // namespace
