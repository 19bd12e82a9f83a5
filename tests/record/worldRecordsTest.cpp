/*
 * Checks how the monster, npc and trigger managers keep records by uid and tell listeners about
 * them. A test announces an object, feeds in the full record where the manager needs one, then
 * compares the requests in Sent() with the events in Heard(). Reading either list empties it, so
 * each expectation sees just what happened since the last read. The fixture subscribes to the add
 * and delete events before a test begins.
 */
#include "link/gameFixture.h"
#include "record/monsterMgr.h"
#include "record/npcMgr.h"
#include "record/triggerMgr.h"

namespace {

class WorldRecordsTest : public GameTest {
 protected:
  WorldRecordsTest() {
    Hear(MonsterMgr(), {"AddMonster", "DelMonster"});
    Hear(NpcMgr(), {"AddNpc", "DelNpc"});
    Hear(TriggerMgr(), {"AddTrigger", "DelTrigger"});
  }
  static void AnnounceMonster(int uid, int version) {
    MonsterMgr().AddMonster({uid, 10, 20, version, 1}, kHero, 0, false);
  }
};

TEST_F(WorldRecordsTest, AFullRecordIsFetchedOncePerVersion) {
  // One row per manager, so that monsters and npcs go through the same steps. The lambdas capture
  // nothing, which lets them convert to plain function pointers.
  struct Kind {
    std::string name, request;
    void (*announce)(int uid, int version);
    void (*update)(const Value& Info);
  };
  const Kind kinds[] = {
      {"Monster", "s_get_monster_info 8", AnnounceMonster,
       [](const Value& Info) { MonsterMgr().UpdateMonsterInfo(Info); }},
      {"Npc", "s_get_npc_info 8",
       [](int uid, int version) {
         NpcMgr().AddNpc({uid, 10, 20, version, 1});
       },
       [](const Value& Info) { NpcMgr().UpdateNpcInfo(Info); }},
  };
  Connect();
  for (const auto& [name, request, announce, update] : kinds) {
    SCOPED_TRACE(name);
    const Table full{{"Uid", 8}, {"DataVer", 0}};
    // An update for a uid that nobody has announced leaves nothing behind: the announce after it
    // still has to send the request, and no event is raised.
    update(full);
    announce(8, 0);
    EXPECT_THAT(Sent(), ElementsAre(request));
    EXPECT_THAT(Heard(), IsEmpty());

    // Now the record is awaited, so the update adds the object. The next announce has the stored
    // version 0 and adds it again without a request, which makes two events.
    update(full);
    announce(8, 0);
    EXPECT_THAT(Sent(), IsEmpty());
    EXPECT_THAT(Heard(), Lines(2, "Add" + name + " object"));

    // Version 1 differs from the stored 0, so the record is requested anew.
    announce(8, 1);
    EXPECT_THAT(Sent(), ElementsAre(request));

    Say("c_nobj_del", {8, 0});
    // Deleting a uid that is already gone raises no second event.
    Say("c_nobj_del", {8, 0});
    EXPECT_THAT(Heard(), ElementsAre("Del" + name + " 8"));
  }
}

TEST_F(WorldRecordsTest, ARecordWithoutAVersionIsFetchedEveryTime) {
  Connect();
  AnnounceMonster(8, 1);
  // Without DataVer there is nothing to compare the announced 1 with, so both announces send a
  // request.
  MonsterMgr().UpdateMonsterInfo(Table{{"Uid", 8}, {"Id", 20001}});
  AnnounceMonster(8, 1);
  EXPECT_THAT(Sent(), Lines(2, "s_get_monster_info 8"));
}

TEST_F(WorldRecordsTest, ARecordOutlastsItsScene) {
  LogIn();
  AnnounceMonster(8, 1);
  MonsterMgr().UpdateMonsterInfo(Table{{"Uid", 8}, {"Id", 20001}, {"DataVer", 1}});
  Enter(kCity);
  Enter(kStage);
  AnnounceMonster(8, 1);
  EXPECT_THAT(Sent(), Not(Contains("s_get_monster_info 8")));
  EXPECT_TRUE(FindSceneObj(8));
}

TEST_F(WorldRecordsTest, AMonsterThatDiesWithItsOwnerNeedsItInTheScene) {
  // Stands in for the owner and notes which monsters it is told about.
  struct Summoner : clsBaseSceneObj {
    void AddCallMonster(const Value& Uid) override { called.push_back(Uid.Int()); }
    std::vector<int> called;
  };
  constexpr int kOwner = 50;
  const auto summon = [&](int uid, bool IsOwnerDieDel) {
    MonsterMgr().AddMonster({uid, 10, 20, 1, 1}, kHero, kOwner, IsOwnerDieDel);
    return Sent();
  };
  LogIn();
  EXPECT_THAT(summon(11, true), ElementsAre("s_get_monster_info 11"));  // no scene to look in
  Enter(kStage);
  EXPECT_THAT(summon(12, false), ElementsAre("s_get_monster_info 12"));
  // In a scene that lacks owner 50, a monster bound to its owner's death is not requested, yet its
  // record is kept and knows the owner.
  EXPECT_THAT(summon(13, true), IsEmpty());
  EXPECT_EQ(MonsterMgr().GetMonsterByUid(13)->GetOwner(), kOwner);

  auto made = std::make_unique<Summoner>();
  // The reference is taken before the fighter map takes over the object, as made is empty after
  // the move.
  Summoner& owner = *made;
  owner.SetUid(kOwner);
  Cur3DScene()->GetFighterMap().Add(std::move(made));
  summon(14, false);
  EXPECT_THAT(summon(15, true), ElementsAre("s_get_monster_info 15"));
  // Monster 14 has the same owner but does not die with it, so the owner hears of 15 alone.
  EXPECT_THAT(owner.called, ElementsAre(15));
}

TEST_F(WorldRecordsTest, AMonsterIsBuiltWithoutItsControlAndOwner) {
  AnnounceMonster(8, 1);
  const Ref<clsMonsterData> monster = MonsterMgr().GetMonsterByUid(8);
  // Until the full record arrives, reading a field that it would bring throws.
  EXPECT_THROW(monster->GetByName("ShapeId"), AssertError);
  MonsterMgr().UpdateMonsterInfo(Table{{"Uid", 8}, {"Id", 20001}, {"GroupId", 4}});
  const Table Oci = monster->GetOci();
  // X and Y come from the announce, Id and GroupId from the update: both end up in one table.
  EXPECT_EQ(Line("monster", {Oci["Uid"], Oci["Id"], Oci["GroupId"], Oci["X"], Oci["Y"]}),
            "monster 8 20001 4 10 20");
  EXPECT_FALSE(Oci["ControlUid"] || Oci["Owner"]);
  EXPECT_EQ(monster->GetControlUid(), kHero);
  EXPECT_EQ(monster->GetByName("MissionLv"), 1);
}

TEST_F(WorldRecordsTest, AnNpcFacesItsDirectionInTheShapeOfItsRow) {
  NpcMgr().AddNpc({8, 10, 20, 1, 1});
  NpcMgr().UpdateNpcInfo(Table{{"Uid", 8}, {"Id", 1012}, {"Dir", 90}});
  const Table Oci = NpcMgr().GetNpcByUid(8)->GetOci();
  EXPECT_EQ(Oci["Face"], 90);
  // Neither call carries a ShapeId; it follows from Id 1012.
  EXPECT_EQ(Oci["ShapeId"], 2002);
}

TEST_F(WorldRecordsTest, EachAnnounceOfATriggerMakesANewRecord) {
  TriggerMgr().AddTriggerData({{"Uid", 8}, {"Id", 1}, {"Width", 30}});
  const Ref<clsTriggerData> first = TriggerMgr().GetTriggerData(8);
  TriggerMgr().AddTriggerData({{"Uid", 8}, {"Id", 2}});
  EXPECT_NE(TriggerMgr().GetTriggerData(8), first);
  const Table Oci = TriggerMgr().GetTriggerData(8)->GetOci();
  EXPECT_EQ(Oci["Id"], 2);
  // Width belonged to the first record and is not carried over: just Uid and Id are left.
  EXPECT_EQ(Oci.Size(), 2u);

  TriggerMgr().DelTriggerData(8);
  TriggerMgr().DelTriggerData(8);
  EXPECT_THAT(Heard(), ElementsAre("AddTrigger object", "AddTrigger object", "DelTrigger 8"));
}

}  // namespace
