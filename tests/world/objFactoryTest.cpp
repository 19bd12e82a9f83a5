#include "base/messages.h"
#include "screen/view/settingDataMgr.h"
#include "world/objectFixture.h"

namespace {

class ObjFactoryTest : public ObjectTest {
 protected:
  void AnnouncePlayer(int uid, Table info = {}, int ShapeVer = 5) {
    info.Set("Uid"_n, uid);
    info.Set("DataVer"_n, 1);
    UserMgr().AddUserData(info);
    UserMgr().AddUser({uid, 900, 900, 1, ShapeVer}, "近战", 1);
  }
  clsSceneObj& AnnounceNpc(int uid, int id, Table info = {}) {
    info.Set("Uid"_n, uid);
    info.Set("Id"_n, id);
    for_maker().Call("c_create_npc_ver", {uid, 500, 500, 1, 0});
    for_maker().Call("c_get_npc_info", {info, 500, 500});
    return *FindObj(uid);
  }
  void WriteNpcs(const std::string& rows) {
    std::string text = *client.host.files.Read("script/setting/npc_cfg.cfg");
    const std::string sheet = "NPC_配置表 = {";
    Write("npc_cfg", text.insert(text.find(sheet) + sheet.size(), rows));
  }
};

TEST_F(ObjFactoryTest, TheCityFillsOneASecondWithThoseWhoAreStillThere) {
  WriteNpcs("[1] = { ShapeId = 1 },");
  EnterTown();
  for (const int uid : {20, 21, 22, 20}) AnnouncePlayer(uid);
  AnnounceNpc(30, 1);
  Say("c_nobj_del", {21, 1});
  Say("c_move_to_pos", {22, 1'500'000, 1'400'000, 0, 0});
  EXPECT_EQ(Scene().GetFighterMap().Count(), 2u);
  Seconds(1);
  EXPECT_TRUE(FindObj(20) && !FindObj(22));
  Seconds(3);
  ASSERT_TRUE(FindObj(22) && !FindObj(21));
  EXPECT_THAT(FindObj(22)->GetPosition(), IsAt(Vec3{1500, 0, 1400})) << "where he has gone";
  EXPECT_THAT(Sent(), Contains("s_hero_object_after_create 22"));

  AnnouncePlayer(23);
  EnterField();
  Seconds(2);
  EXPECT_FALSE(FindObj(23)) << "it was announced for the city";
}

TEST_F(ObjFactoryTest, ALookIsAskedForOnceAndWornByAllOfItsVersion) {
  EnterField();
  AnnouncePlayer(20);
  AnnouncePlayer(21);
  AnnouncePlayer(22, {}, 0);
  const auto asked = [&] { return std::ranges::count(Sent(), "s_shape_cachedata 5"); };
  EXPECT_EQ(asked(), 1);
  Say("c_shape_cachedata", {5, -1, Table()});
  EXPECT_EQ(asked(), 0) << "the server lacks it, and gets some time";
  Seconds(3.1);
  EXPECT_EQ(asked(), 1);

  Say("c_shape_cachedata", {5, kGiant, ToTable({{"back", kWing}})});
  Seconds(1);
  EXPECT_THAT(Worn(*FindObj(21)), ElementsAre(kWing));
  EXPECT_EQ(FindObj(20)->GetShapeId(), kGiant);
  EXPECT_EQ(FindObj(22)->GetShapeId(), Const::PLAIN_SHAPE_ID);
}

TEST_F(ObjFactoryTest, InAFullCityOnlyWhoMattersMoreTakesAnothersLook) {
  EnterTown();
  objFactory().UpdateDynShape(5, kGiant, Table());
  const int most = settingDataMgr().GetPrimaryShow().ownLook;
  const auto come = [&](int uid, const Table& info = {}) {
    AnnouncePlayer(uid, info);
    Seconds(1.1);
    return FindObj(uid)->GetShapeId();
  };
  EXPECT_EQ(come(20), kGiant);
  for (int i = 1; i < most; ++i) come(20 + i, {{"VipLevel", 3}});
  EXPECT_EQ(come(90), Const::PLAIN_SHAPE_ID);
  EXPECT_EQ(come(91, {{"VipLevel", 1}}), kGiant);
  EXPECT_EQ(FindObj(20)->GetShapeId(), Const::PLAIN_SHAPE_ID);
  EXPECT_EQ(come(92, {{"VipLevel", 1}}), Const::PLAIN_SHAPE_ID) << "no lower one is left";
  EXPECT_EQ(global().Neighborr.Mcount(), std::size_t(most));

  FindObj(90)->RefreshModelShow(0, {{"back", kWing}});
  EXPECT_THAT(Worn(*FindObj(90)), IsEmpty());
  Say("c_nobj_del", {91, 1});
  EXPECT_EQ(come(93), kGiant);
}

TEST_F(ObjFactoryTest, AnNpcIsWhatItsRowSays) {
  WriteNpcs(R"([1] = { ShapeId = 1, DefaultScale = 1.5, NoClick = true, RunSpeedBase = 300,
                       CityAnimation = "forge", AttachList = { { "back", 11 } } },)");
  EnterTown();
  clsSceneObj& smith = AnnounceNpc(30, 1, {{"Dir", 90}, {"StartAnim", "bow"}});
  ASSERT_TRUE(FramesUntil([&] { return smith.body.IsLoadFinish(); }));
  EXPECT_DOUBLE_EQ(smith.GetRotationY(), Const::PI_2);
  EXPECT_THAT(Worn(smith), ElementsAre(kWing));
  EXPECT_EQ(smith.GetEntity()->GetClip(), "bow"_n);
  Seconds(3);
  EXPECT_EQ(smith.GetEntity()->GetClip(), "forge"_n);

  smith.RefreshModelShow(kGiant, {});
  EXPECT_EQ(smith.GetEntity()->GetScale(), 1.5);
  EXPECT_EQ(smith.GetEntity()->GetPickBox().half, Vec3());
  smith.SetByName("RunSpeedPerCentDelta", -0.95);
  EXPECT_EQ(smith.GetMoveSpeed(true), 30);
}

TEST_F(ObjFactoryTest, ARecordThatCannotBeBuiltLeavesNoHalfObject) {
  WriteNpcs("[1] = { ShapeId = 4711 },");
  EnterTown();
  Say("c_create_npc_ver", {30, 500, 500, 1, 0});
  Say("c_get_npc_info", {Table{{"Uid", 30}, {"Id", 1}, {"Version", 1}}, 500, 500});
  EXPECT_FALSE(FindObj(30));
  EXPECT_THAT(std::exchange(errors, {}), ElementsAre(HasSubstr("4711")));
}

TEST_F(ObjFactoryTest, TheHeroWalksWithTheStickAndAlongWalls) {
  const clsSceneObj& hero = EnterTown();
  // The stick's right is the camera's right, which is +x, as the camera looks along +z.
  Scene().m_IsCameraFree = false;
  client.host.Inject(input::TouchDown{0, 160, 570});
  client.host.Inject(input::TouchMove{0, 240, 570});
  Seconds(0.5);
  EXPECT_GT(hero.GetPosition().x, 2300);
  EXPECT_NEAR(hero.GetPosition().z, 1280, 1e-3);
  EXPECT_EQ(hero.GetEntity()->GetClip(), "run_city"_n);
  // The lower edge of the map is a wall.
  client.host.Inject(input::TouchMove{0, 220, 630});
  Seconds(2.5);
  EXPECT_NEAR(hero.GetPosition().z, 64, 40);
  EXPECT_GT(hero.GetPosition().x, 3500);
  client.host.Inject(input::TouchUp{0, 220, 630});
  Seconds(0.3);
  const Vec3 stopped = hero.GetPosition();
  Seconds(0.5);
  EXPECT_EQ(hero.GetPosition(), stopped);
}

}  // namespace
