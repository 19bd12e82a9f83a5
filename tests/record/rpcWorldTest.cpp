/*
 * Feeds server messages to the client through Say and checks where their content ends up: in the
 * managers' records, the objects of the scene, the look cache or the requests sent back. The usual
 * path is an announcement, which stores a record and asks for the full one if that version is not
 * held yet, then the answer, which builds the object. Sent and Heard hand over what has gathered
 * since their last call, so the order of the checks matters.
 */
#include <numbers>

#include "record/arenaUserMgr.h"
#include "record/mercenaryMgr.h"
#include "record/monsterMgr.h"
#include "record/npcMgr.h"
#include "record/rpc/rpc.h"
#include "record/rpcFixture.h"
#include "record/triggerMgr.h"

namespace {

constexpr double kPi = std::numbers::pi;

using RpcWorldTest = RpcTest;

TEST_F(RpcWorldTest, EveryKindIsFetchedOnlyForANewVersionAndGoesWithItsUid) {
  const std::pair<std::string, int> kinds[] = {
      {"player", 0}, {"arena_player", 0}, {"npc", 1012}, {"monster", 20001}, {"mercenary", 35011}};
  Play(kStage);
  int uid = 20;
  for (const auto& [kind, id] : kinds) {
    SCOPED_TRACE(kind);
    // Both version fields carry the 3 that the announcement gives as its fourth field, so the
    // record counts as current.
    const Table info{{"Uid", ++uid}, {"Id", id}, {"Version", 3}, {"DataVer", 3}};
    const Name announce = "c_create_" + kind + "_ver", record = "c_get_" + kind + "_info";
    const std::string request = "s_get_" + kind + "_info " + std::to_string(uid);

    Say(record, {info, 600, 700});
    EXPECT_FALSE(FindSceneObj(uid)) << "it was never announced";
    Say(announce, {uid, 600, 700, 3, 1});
    EXPECT_THAT(Sent(), ElementsAre(request));
    EXPECT_FALSE(FindSceneObj(uid));
    Say(record, {info, 600, 700});
    ASSERT_TRUE(FindSceneObj(uid));
    // The message's second coordinate becomes z; y is the height and stays 0.
    EXPECT_EQ(FindSceneObj(uid)->GetEntity()->GetPosition(), (Vec3{600, 0, 700}));

    // Just the object goes here. The record stays with version 3, so the same announcement
    // rebuilds the object without a request. After c_nobj_del below, the record is gone as well
    // and has to be fetched again.
    Cur3DScene()->DelSceneObjByUid(uid);
    Say(announce, {uid, 600, 700, 3, 1});
    EXPECT_TRUE(FindSceneObj(uid));
    EXPECT_THAT(Sent(), Not(Contains(request)));

    Say("c_nobj_del", {uid, 0});
    EXPECT_FALSE(FindSceneObj(uid));
    Say(announce, {uid, 600, 700, 3, 1});
    EXPECT_THAT(Sent(), ElementsAre(request)) << "the record has gone too";
  }
}

TEST_F(RpcWorldTest, AnnouncesBringTheFieldsOfTheirKind) {
  Play(kStage);
  Hear(UserMgr(), {"c_create_player_ver"});
  Say("c_create_player_ver", {8, 1, 2, 3, 4, "远程", 2});
  const Ref<clsUserData> user = UserMgr().GetUserDataByUid(8);
  EXPECT_EQ(Line("", {user->GetShapeVer(), user->GetWeaponType(), user->GetCamp()}), " 4 远程 2");
  EXPECT_THAT(Heard(), ElementsAre("c_create_player_ver 8 1 2 3 4 远程 2"));

  Say("c_create_mercenary_ver", {21, 1, 2, 3, 4, 1});
  EXPECT_TRUE(MercenaryMgr().GetMercenaryByUid(21)->GetClientMode());

  // Drops the requests of the announcements above, so that the next check sees those of the
  // monsters alone.
  Sent();
  Say("c_create_monster_ver", {22, 1, 2, 3, 4, kHero, 99, 0});
  // The last field ties the monster to its owner, 99, who is absent: with 1 nothing is fetched,
  // with 0 the monster comes as usual.
  Say("c_create_monster_ver", {23, 1, 2, 3, 4, kHero, 99, 1});
  EXPECT_THAT(Sent(), ElementsAre("s_get_monster_info 22")) << "23 dies with one who is not there";
  EXPECT_EQ(MonsterMgr().GetMonsterByUid(22)->GetControlUid(), kHero);
  EXPECT_EQ(MonsterMgr().GetMonsterByUid(22)->GetOwner(), 99);

  Say("c_create_trigger", {24, 2, 10, 20, 90, 30, 40, List({"gate"})});
  const Table area = TriggerMgr().GetTriggerData(24)->GetOci();
  EXPECT_EQ(Line("", {area["Id"], area["X"], area["Y"], area["Face"], area["Width"], area["Height"],
                      area["Args"][1]}),
            " 2 10 20 90 30 40 gate");
  Say("c_nobj_del", {24, 0});
  EXPECT_FALSE(TriggerMgr().GetTriggerData(24));
}

TEST_F(RpcWorldTest, APlayersRecordBringsItsPlaceExceptInLocalPlay) {
  LogIn();
  Say("c_create_player_ver", {8, 100, 200, 1, 1});
  // Local play has to come first: the 200 from the announcement could no longer be seen once the
  // other pass has written 400.
  for (const bool isLocal : {true, false}) {
    global().IsLocalMode = isLocal;
    Say("c_get_player_info", {Table{{"Uid", 8}, {"Version", 1}}, 300, 400});
    EXPECT_EQ(UserMgr().GetUserDataByUid(8)->GetY(), isLocal ? 200 : 400);
  }
}

TEST_F(RpcWorldTest, AnOpponentComesWithSkillsAndWeapons) {
  Play(kStage);
  Say("c_create_arena_player_ver", {8, 100, 200, 1, 1, "近战"});
  const clsNotingObj& fighter = Put(8);
  // The lists become lookup tables: grooveid 2 is found as SkillGrooveVar[2], and skill 100 turns
  // into SkillList[100] = true. The object was put into the scene before, so it has to receive the
  // grooves too.
  Say("c_get_arena_player_info", {Table{{"Uid", 8}, {"Version", 1}}, 300, 400,
                                  List({Table{{"grooveid", 2}, {"skillid", 100}}}), List({100}),
                                  List({Pair("weapon", 5001)}), 61, 62});
  const Table Oci = ArenaUserMgr().GetUserDataByUid(8)->GetOci();
  EXPECT_EQ(Line("", {Oci["SkillGrooveVar"][2]["SkillId"], Oci["SkillList"][100],
                      Oci["Attach"][1]["value"], Oci["BulletAUid"], Oci["BulletBUid"]}),
            " 100 true 5001 61 62");
  EXPECT_EQ(fighter.GetSkillGrooveVar()[2]["SkillId"], 100);
}

// ---- Looks

TEST_F(RpcWorldTest, ANewLookReachesTheObjectTheCacheAndTheHerosRecord) {
  Play(kCity);
  const clsNotingObj& other = Put(8);
  Say("c_change_shape", {kHero, 5, 1002, List({Pair("gun", 5002)}), "远程"});
  Say("c_change_shape", {8, 6, 1001, List({Pair("weapon", 5001)}), "近战"});
  // This message names no player; 7 is the version of the look, which goes to the cache alone.
  Say("c_shape_cachedata", {7, 1002, List({Pair("wing", 5003)})});
  EXPECT_EQ(UserMgr().Hero()->GetShapeVer(), 5);
  EXPECT_EQ(UserMgr().Hero()->GetWeaponType(), "远程");
  EXPECT_EQ(other.GetShapeVer(), 6);
  EXPECT_EQ(other.GetWeaponType(), "近战"_n);
  EXPECT_THAT(Noted(),
              ElementsAre("UpdateDynShape 5 1002 gun 5002", "UpdateDynShape 6 1001 weapon 5001",
                          "UpdateDynShape 7 1002 wing 5003"));
}

TEST_F(RpcWorldTest, ALookIsCachedWithoutASceneButNotInOneWithoutFighters) {
  Connect();
  Say("c_change_shape", {8, 5, 1002});
  // Reading the notes also empties them, so the later check sees just what the second message
  // does.
  EXPECT_EQ(Noted().size(), 1u);
  sceneMgr().Offer<clsCoreScene>("ExplorePlayScene");
  sceneMgr().ShowExplorePlayScene({});
  FinishLoading();
  Say("c_change_shape", {8, 5, 1002});
  EXPECT_THAT(Noted(), IsEmpty());
  EXPECT_THAT(log, Contains("c_change_shape not m_FighterMap "));
}

TEST_F(RpcWorldTest, OnlyPlayersAreScaled) {
  const clsNotingObj &hero = Play(kCity), &monster = Put(20);
  // The scale comes in thousandths: 1500 gives 1.5.
  for (const int uid : {kHero, 20}) Say("c_change_hero_scale", {uid, 1500});
  EXPECT_EQ(hero.model->GetScale(), 1.5);
  EXPECT_EQ(monster.model->GetScale(), 1);
}

// ---- Places

TEST_F(RpcWorldTest, ATeleportMovesThePlayersRecordEvenWithoutAScene) {
  // Logging in without entering a scene leaves the record as the one place where the teleport can
  // show.
  const clsUserData& hero = LogIn();
  Say("c_nobj_teleport", {kHero, 600, 700, 0, 0});
  EXPECT_EQ(std::pair(hero.GetX(), hero.GetY()), std::pair(600.0, 700.0));
}

TEST_F(RpcWorldTest, EachUidHasOneMarkerAsLongAsTheHeroIsTheSame) {
  Play(kStage);
  const auto& markers = rpc().debugMarkers;
  // Positions and angles come in thousandths. The second message moves the hero's marker instead
  // of adding one: 600'000 becomes 600, drawn at height 10, and 90'000 is 90 degrees, which ends
  // as a yaw of 1.5 pi.
  Say("c_debug_draw_pos", {kHero, 500'000, 500'000, 0});
  Say("c_debug_draw_pos", {kHero, 600'000, 700'000, 90'000});
  Say("c_debug_draw_pos", {99, 600'000, 700'000, 0});
  ASSERT_EQ(markers.size(), 2u);
  const Ref<Shape> own = markers.at(kHero);
  EXPECT_EQ(own->GetPosition(), (Vec3{600, 10, 700}));
  EXPECT_NEAR(own->GetRotation().y, 1.5 * kPi, 1e-9);
  EXPECT_EQ(own->Figures().at(0).color, 0x00FF00u);
  // The marker of 99 is kept under 9'000'000'000 + 99 and is red, while the hero's is green and
  // has his plain uid as its key.
  EXPECT_EQ(markers.at(9'000'000'099)->Figures().at(0).color, 0xFF0000u);

  Put(8);
  // Another hero makes the old markers void: the next message clears both, takes the old shape off
  // its parent and leaves just the new marker.
  Cur3DScene()->BindSceneObj(8);
  Say("c_debug_draw_pos", {8, 0, 0, 0});
  EXPECT_EQ(markers.size(), 1u);
  EXPECT_FALSE(own->GetParent());
}

TEST_F(RpcWorldTest, BlocksAreSetOrTurnedOverWithinTheGrid) {
  Play(kStage);
  const World& world = client.host.world;
  Say("c_change_block", {600, 300, 700, 340, 2, 0});
  EXPECT_EQ(world.GetBlock(680, 310), 2);
  // The same numbers with the axes swapped lie outside the rectangle, so a mix-up of x and y would
  // show here.
  EXPECT_EQ(world.GetBlock(310, 680), 0);
  // With 1 as the last field each block is turned over: the 2 becomes free and the 0 blocked. The
  // bounds are far beyond the grid and beyond what an int can hold, so they must be cut to the
  // grid first.
  Say("c_change_block", {-1e300, -1e300, 1e300, 1e300, 0, 1});
  EXPECT_FALSE(world.Blocked(680, 310));
  EXPECT_TRUE(world.Blocked(310, 680));
}

// ---- Attributes

TEST_F(RpcWorldTest, NumbersGoToTheObjectElseToTheMonstersElseToThePlayersRecord) {
  const clsNotingObj& fighter = Play(kStage);
  Say("c_create_monster_ver", {20, 1, 2, 3, 4});
  const clsUserData& player = UserMgr().AddUserData(Table{{"Uid", 8}});
  Hear(UserMgr(), {"UPDATE_FIGHTSTATUS"});
  for (const int uid : {kHero, 20, 8, 99}) {
    // The list alternates keys and values. The ninth entry, 35, has no value and must leave the
    // 1200 of the earlier 35 alone.
    Say("c_sync_int", {uid, List({3, 7, 35, 1200, 93, 1, 98, 4, 35})});
  }
  EXPECT_EQ(fighter.GetFighting(), 1200);
  // The hero has an object, which takes the 1200, so his record keeps 0. Player 8 has no object,
  // and there the record takes it.
  EXPECT_EQ(UserMgr().Hero()->GetFighting(), 0);
  EXPECT_EQ(UserMgr().Hero()->GetUsedHonorId(), 4);
  EXPECT_EQ(MonsterMgr().GetMonsterByUid(20)->GetFightStatus(), 1);
  EXPECT_EQ(player.GetFighting(), 1200);
  EXPECT_THAT(Heard(),
              ElementsAre("UPDATE_FIGHTSTATUS 7", "UPDATE_FIGHTSTATUS 20", "UPDATE_FIGHTSTATUS 8"));
}

TEST_F(RpcWorldTest, TextsGoToTheRecordAndItsObjectAsFarAsBothListsGo) {
  const clsNotingObj& fighter = Play(kCity);
  const clsUserData& yetToShow = UserMgr().AddUserData(Table{{"Uid", 8}});
  Hear(UserMgr(), {"ChangeRoleName"});
  for (const int uid : {kHero, 8}) {
    // The fourth key has no text and is passed over; the third pair, 1 with "bella", sets the
    // name.
    Say("c_sync_str", {uid, List({83, 3, 1, 1}), List({"owls", "x", "bella"})});
  }
  EXPECT_THAT(Heard(), ElementsAre("ChangeRoleName bella"));
  EXPECT_EQ(fighter.GetName(), "bella");
  EXPECT_EQ(UserMgr().GetHeroName(), "bella");
  EXPECT_EQ(UserMgr().Hero()->GetGuildName(), "owls");
  EXPECT_EQ(yetToShow.GetName(), "bella");
}

TEST_F(RpcWorldTest, NumbersAsTextsChangeAnObjectAndTurnAllButTheHero) {
  const clsNotingObj &hero = Play(kCity), &other = Put(8);
  for (const int uid : {kHero, 8, 99}) {
    // "abc" is no number, so Hp stays at 50. The angle is in thousandths, so 1500 turns the other
    // player to 1.5.
    Say("c_change_string",
        {uid, List({Pair("Hp", "50"), Pair("Hp", "abc"), Pair("Angle", "1500")})});
  }
  EXPECT_EQ(hero.GetHp(), 50);
  EXPECT_EQ(hero.yaw, 0);
  EXPECT_EQ(other.yaw, 1.5);
}

TEST_F(RpcWorldTest, AnObjectKeepsTheUidByWhichItsSceneFindsIt) {
  Play(kCity);
  Put(8);
  // 7 is the hero's uid. If the object took it over, its scene could no longer match it with the
  // key 8 under which it is kept.
  Say("c_change_string", {8, List({Pair("Uid", "7")})});
  Cur3DScene()->DelSceneObjByUid(8);
  EXPECT_FALSE(FindSceneObj(8));
  EXPECT_TRUE(FindSceneObj(kHero));
}

}  // namespace
