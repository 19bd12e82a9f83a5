#include "feature/battlefieldRow.h"
#include "feature/home/missionRows.h"
#include "feature/home/missions.h"
#include "screen/view/views.h"
#include "sim/practice/home/rent.h"
#include "sim/practiceFixture.h"

namespace {

// Somebody who fights with all his companions, and a friend with a large reserve. An hour of a
// mission is two seconds and a half.
class RentTest : public PracticeTest {
 protected:
  static constexpr Vec2 kFirstRow{920, 202};
  const std::vector<int> kReserve{35002, 35003, 35006, 35007, 35008, 35009, 35016, 35019};

  RentTest() {
    client.host.time.FixSeed(1);  // other missions may ask for two
    std::string table = *client.host.files.Read("script/setting/Hometown_cfg/bounty.cfg");
    Write("Hometown_cfg/bounty",
          table.replace(table.find("MissionPace = 1"), 15, "MissionPace = 1440"));
    table = *client.host.files.Read("script/setting/shared/roles.cfg");
    const std::string spares = "spares(30, 4) + ";
    Write("shared/roles", table.erase(table.find(spares), spares.size()));
    UseCable();
    LogIn("level30");
    veteran = &Join("veteran");
    const Value mine = UserMgr().HEROUID;
    veteranUid = On(*veteran, [&] {
      for_caller().Send("s_friend_apply", {mine});
      return UserMgr().HEROUID;
    });
    Both(1);
    for_caller().Send("s_friend_accept", {veteranUid});
    Both(1);
  }

  template <class Step>
  static std::invoke_result_t<Step> On(Player& player, Step step) {
    const Client::Scope there(player.client);
    return step();
  }
  void Press(Player& player, std::string_view text) {
    SCOPED_TRACE(player.client.Get<LoginData>().Account);
    player.Tap(text);
    Both(1);
  }
  void OpenMissions(Player& player) {
    On(player, [] { ShowHomeTownView(); });
    Both(1);
    Press(player, "任务");
  }
  void Offer(const std::vector<int>& companions) {
    for (const int id : companions) {
      On(*veteran, [id] { for_caller().Send("s_mercenary_rent_out", {id}); });
    }
    Both(1);
  }
  // Until a mission is on offer that shows this.
  void Refresh(std::string_view part) {
    for (int left = 6; left > 0 && !Shows(part); --left) Press(*this, Refreshes(left));
    ASSERT_TRUE(Shows(part));
  }
  static std::string Refreshes(int left) { return "刷新（剩余" + std::to_string(left) + "次）"; }
  static int Hired() {
    for (const auto& [pid, mission] : missions().GetMissionInfos()) {
      for (const auto& [place, sent] : mission["Mid"]) {
        if (sent["Type"] != 1) return sent["Mid"].Int();
      }
    }
    return 0;
  }
  static double Money(Player& player) {
    return On(player, [] { return UserMgr().GetHeroMoney(); });
  }

  Player* veteran;
  Value veteranUid;
};

TEST_F(RentTest, WhoFightsWithAllFindsTheWayToTheLineUp) {
  OpenMissions(*this);
  Refresh("正在出战阵容中");
  Press(*this, "调整阵容");
  EXPECT_TRUE(Shows("出 阵") && !Shows("出战"));  // there is no stage to go to
}

TEST_F(RentTest, WhomNobodyHasIsNotSaidToBeBusy) {
  OpenMissions(*this);
  Refresh("还没有符合要求的伙伴");
}

TEST_F(RentTest, AFriendsCompanionGoesAlongAndHisPlayerIsPaid) {
  OpenMissions(*veteran);
  Press(*veteran, "出租");
  veteran->Tap(kFirstRow);
  Both(1);
  EXPECT_TRUE(veteran->Shows("等待雇佣") && veteran->Shows("后可召回"));
  Offer(kReserve);

  OpenMissions(*this);
  Refresh("（雇佣）");
  const double mine = Money(*this), theirs = Money(*veteran);
  Press(*this, "派遣");
  const int hired = Hired();
  ASSERT_TRUE(hired);
  EXPECT_EQ(Money(*this), mine - RentRow::PriceOf(hired, 50));
  EXPECT_EQ(Money(*veteran), theirs + RentRow::PayOf(hired, 50));
  EXPECT_TRUE(veteran->Shows("受雇执行任务"));
  const std::string earned = Value(RentRow::PayOf(hired, 50)).ToText();
  EXPECT_TRUE(veteran->Shows("已赚" + earned + "#e001"));

  // From then on he is not his player's, until he has been taken back, nor for anybody else.
  Account& me = *practiceServer().Find(UserMgr().HEROUID);
  EXPECT_TRUE(ForHire(me, veteranUid, hired == 35001 ? 35002 : 35001));
  EXPECT_FALSE(ForHire(me, veteranUid, hired));
  EXPECT_FALSE(ForHire(me, veteranUid, 35012));  // who isn't on offer
  const auto ask = [&](Name request, const std::vector<Value>& fields, std::string_view answer) {
    On(*veteran, [&] { for_caller().Send(request, Args(fields)); });
    Both(1);
    EXPECT_TRUE(veteran->Shows(answer)) << request.Str();
    Both(4);
  };
  ask("s_mercenary_rent_back", {hired}, "伙伴正在为好友执行任务");
  ask("s_mercenary_fighting", {hired, 3}, "伙伴正在出租中");
  ask("s_change_shape_id", {hired}, "伙伴正在出租中");
  if (std::ranges::count(DuelRules::kTable->DefaultMercenaryList, hired) == 0) {  // whom all may send
    ask("s_battlefield_stmatch", {Table::List({hired, 35012, 35005})}, "现在不能这样做");
  }
  ask("s_mercenary_rent_out", {hired}, "伙伴正在出租中");
  Both(60);
  ask("s_mercenary_rent_back", {hired}, "分钟后才能召回");
  Both(1800);
  for (int times = 0; times < 2; ++times) ask("s_mercenary_rent_back", {hired}, "每次受雇获得");
  ask("s_mercenary_fighting", {hired, 3}, "正在出战阵容中");
  EXPECT_EQ(Money(*veteran), theirs + RentRow::PayOf(hired, 50));
}

// The server has acted, whatever its client has heard of it.
TEST_F(RentTest, ACutAtTheAnswerHiresAndPaysOnce) {
  Offer(kReserve);
  OpenMissions(*this);
  Refresh("（雇佣）");
  const double mine = Money(*this), theirs = Money(*veteran);
  CutAt("c_mercenary_mission_accept", false, [this] { Tap("派遣"); });
  Both(2);
  const int hired = Hired();
  ASSERT_TRUE(hired);
  EXPECT_EQ(missions().GetMissionInfos().AsTable().Size(), 1u);
  EXPECT_EQ(Money(*this), mine - RentRow::PriceOf(hired, 50));
  EXPECT_EQ(Money(*veteran), theirs + RentRow::PayOf(hired, 50));
}

// He reads of it when he comes back, and has his money.
TEST_F(RentTest, WhoIsOfflineIsPaidToo) {
  Offer(kReserve);
  const double theirs = Money(*veteran);
  On(*veteran, [] { serverMessages().Handle("c_close_connection", {"已注销"}); });
  OpenMissions(*this);
  Refresh("（雇佣）");
  Press(*this, "派遣");
  ASSERT_TRUE(Hired());
  veteran->TapEnter("veteran");
  Both(6);
  EXPECT_EQ(Money(*veteran), theirs + RentRow::PayOf(Hired(), 50));
  EXPECT_TRUE(veteran->Shows("北岸听风雇佣了你的"));
}

}  // namespace
