#include "sim/localSim.h"

#include "link/gameFixture.h"
#include "link/vm.h"
#include "record/npcMgr.h"

namespace {

class LocalSimTest : public GameTest {
 protected:
  // Without any connection.
  void PlayPrologue() {
    UserMgr().AddTempUser(kStage);
    FinishLoading();
    Tap(Vec2{1200, 50});  // skips its cut-scene
  }
  SimScene& Scene() { return client.Get<LocalSim>().Scene(); }
};

TEST_F(LocalSimTest, AStageStartsWithItsHeroAndItsPeople) {
  PlayPrologue();
  EXPECT_TRUE(sceneMgr().IsCombatScene());
  EXPECT_TRUE(global().IsLocalMode);
  ASSERT_TRUE(global().Hero);
  EXPECT_EQ(global().Hero->GetEntity()->GetPosition(), (Vec3{1792, 5, 448}));
  EXPECT_EQ(Scene().AllSceneObjs()[UserMgr().HEROUID]["Name"], "测试");
  EXPECT_EQ(Cur3DScene()->GetFighterMap().Count(), 2u);
  EXPECT_THAT(Present(), Contains("城门守卫"));
}

TEST_F(LocalSimTest, EveryKindOfObjectIsThereBeforeItsAnnounceReturns) {
  PlayPrologue();
  const std::pair<const char*, int> kinds[] = {
      {"Npc", 1012}, {"Monster", 20001}, {"Mercenary", 35011}, {"ArenaPlayer", 35012}};
  for (const auto& [kind, id] : kinds) {
    const Value uid = sceneVM().AllocSceneObjUid();
    const Table object{{"Kind", kind}, {"Uid", uid}, {"Id", id}};
    sceneVM().AddSceneObj(900, 700, object);
    EXPECT_FALSE(FindSceneObj(uid)) << kind;
    Scene().Announce(object);
    ASSERT_TRUE(FindSceneObj(uid)) << kind;
    EXPECT_EQ(FindSceneObj(uid)->GetEntity()->GetPosition(), (Vec3{900, 0, 700})) << kind;
  }
}

TEST_F(LocalSimTest, ItsRecordsGoWithItsScene) {
  PlayPrologue();
  Hear(NpcMgr(), {"DelNpc"});
  sceneMgr().DestroyAll();
  EXPECT_EQ(Heard().size(), 1u);
  EXPECT_TRUE(UserMgr().Hero());
}

TEST_F(LocalSimTest, ALocalAnswerEndsABlockingRequest) {
  PlayPrologue();
  bool isDone = false;
  networkMgr().SendPto("s_get_sync_attr", {"c_peak_attr"}, {[&] { isDone = true; }},
                       {UserMgr().HEROUID});
  EXPECT_TRUE(isDone);
}

TEST_F(LocalSimTest, ACutScenePlacesTheHero) {
  Write("stage/stage_drama_cfg",
        "BaseDramaCfg = { [1] = { SrcId = 166, X = 1792, Y = 2200 }, [2] = { SrcId = 100, X = 1, Y "
        "= 1 } }");
  PlayPrologue();
  vm::RPC("s_init_born_pos", {1});
  vm::RPC("s_init_born_pos", {2});  // of another scene
  EXPECT_EQ(global().Hero->GetEntity()->GetPosition(), (Vec3{1792, 5, 2200}));
}

TEST_F(LocalSimTest, OnlineRequestsReachTheServerUnchanged) {
  LogIn();
  Enter(kCity);
  vm::RPC("s_get_npc_info", {12});
  EXPECT_THAT(Sent(), ElementsAre("s_get_npc_info 12"));
  EXPECT_TRUE(Scene().AllSceneObjs().Empty());
}

}  // namespace
