#include "feature/activity/christmas.h"

#include "combat/battle/stage/leave.h"
#include "record/item/bag.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"
#include "sim/sharedStageFixture.h"

namespace {

// Two players on Christmas Day. Their fight is short, and somebody far away never comes.
class ChristmasTest : public SharedStageTest {
 protected:
  ChristmasTest() {
    for (Player* const player : {static_cast<Player*>(this), &mate}) {
      On(*player, [&] {
        std::string table = *player->client.host.files.Read("script/setting/stage/stage_cfg.cfg");
        const std::string_view time = "TimeLimit = 150, TimeType = true, RebornTimes = 0";
        player->Write("stage/stage_cfg",
                      table.replace(table.find(time), time.size(),
                                    "TimeLimit = 15, TimeType = true, RebornTimes = 0"));
        player->Write("maps/17001", R"(use "setting/shared/beaconParts"
          PlayerAppearInfo = { entry(1700, 1640), entry(1884, 1640) },
          AreaInfo = { [1] = { Delay = 100 } }, MonsterInfo = { fromNorth(1, SCOUT, 1) })");
        player->client.host.time.SetWall(1'798'171'200);
      });
    }
    LogInBoth();
  }
  static double Emblems() { return bag().GetItemAmountByItemId(54100); }

  void Meet() {
    for (Player* const player : {static_cast<Player*>(this), &mate}) {
      On(*player, [] { ShowChristmasView(); });
      Both(15);
      player->Tap("组队");
      Both(15);
      player->Tap(player == &mate ? "加入" : "创建队伍");
      Both(15);
    }
  }
  void Begin() {
    mate.Tap("准备");
    Both(15);
    Tap("出击");
    Both(15);
    mate.Tap("同意");
    ASSERT_TRUE(AreBoth(IsIn));
  }
};

TEST_F(ChristmasTest, WhoStandsAloneAtTheEndHasTheDinnerAndThenRests) {
  EXPECT_THAT(Present(), Contains("雪人"));
  Meet();
  Begin();
  const double before = Emblems(), theirs = On(mate, Emblems);
  On(mate, [] { Lose(UserMgr().HEROUID, 1e9); });
  ASSERT_TRUE(AreBoth(IsDecided, 40 * 30));
  EXPECT_EQ(stage::InstMgr().run.end.IsWon(), true);
  EXPECT_EQ(Emblems(), before + 6);
  EXPECT_EQ(On(mate, Emblems), theirs);

  ReturnToRoom();
  const ObjUid full = ToObjUid(UserMgr().HEROUID);
  const auto isAsLargeAs = [full](double size) {
    return [=] { return FindObj(full) && FindObj(full)->GetEntity()->GetScale() == size; };
  };
  EXPECT_TRUE(AreBoth(isAsLargeAs(1.3), 10 * 30));
  Both(15);
  mate.Tap("准备");
  Both(15);
  Tap("出击");
  Both(15);
  EXPECT_TRUE(Shows("还要休息"));
  EXPECT_TRUE(AreBoth(isAsLargeAs(1), 130 * 30));
}

TEST_F(ChristmasTest, ItIsLostAsSoonAsNobodyStandsSinceNobodyMayRevive) {
  Meet();
  Begin();
  On(mate, [] { Lose(UserMgr().HEROUID, 1e9); });
  Both(90);
  EXPECT_TRUE(mate.Shows("等待队友获胜") && !On(mate, IsDecided));
  Lose(UserMgr().HEROUID, 1e9);
  ASSERT_TRUE(AreBoth(IsDecided, 3 * 30));
  EXPECT_EQ(stage::InstMgr().run.end.IsWon(), false);
}

TEST_F(ChristmasTest, ALinkThatBreaksInTheFightAndAtItsEndCostsNothing) {
  Meet();
  Begin();
  const double before = Emblems(), theirs = On(mate, Emblems);
  On(mate, [] { host().dev.CloseSocket(); });
  Both(150);
  EXPECT_TRUE(On(mate, IsIn));
  mate.faults.tamper = [isDue = true](Name message, std::string& frame) mutable {
    if (message != "c_result_stage"_n || !std::exchange(isDue, false)) return false;
    frame.resize(frame.size() / 2);
    return true;
  };
  ASSERT_TRUE(AreBoth(IsDecided, 40 * 30));
  EXPECT_EQ(Emblems(), before + 4);
  EXPECT_EQ(On(mate, Emblems), theirs + 4);
  ASSERT_TRUE(BothUntil([&] { return Shows("点击打开") && mate.Shows("点击打开"); }));
  mate.Tap("点击打开");
  Both(30);
  EXPECT_TRUE(mate.Shows("已打开") && Shows("老兵　"));
}

TEST_F(ChristmasTest, ItsSnowmanItsSnowAndItsTeamsGoWhenItEnds) {
  const auto worldOfTown = [] {
    return UserMgr().GetSceneNameBySceneId(sceneMgr().GetCurScene()->GetByName("Id"));
  };
  EXPECT_EQ(worldOfTown(), "maps/townSnow");
  EXPECT_EQ(client.host.world.MapFile(), "maps/townSnow"_n);
  Meet();
  EXPECT_TRUE(uiMgr().IsUiShow("TeamView"));
  client.host.time.SetWall(client.host.time.Wall() + 15 * 86400);
  Both(90);
  EXPECT_THAT(Present(), Not(Contains("雪人")));
  EXPECT_EQ(worldOfTown(), "");
  EXPECT_TRUE(Shows("活动未开启") && !uiMgr().IsUiShow("TeamView"));
}

}  // namespace
