#include "record/mercenaryMgr.h"
#include "record/rpcFixture.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/view/services.h"

namespace {

class RpcMercenaryTest : public RpcTest {
 protected:
  static constexpr int kInUse = 35010, kSpare = 35011, kNew = 35012;

  RpcMercenaryTest() {
    LogIn();
    Say("c_mercenary_info", {kHero, List({Info(kInUse), Info(kSpare)})});
    Noted();
  }

  static Table Info(int Id) { return {{"Id", Id}, {"MLevel", 4}, {"Fighting", 1000}}; }
  static Ref<clsMercenaryData> Companion(int Id) { return UserMgr().Hero()->FindMercenary(Id); }
};

TEST_F(RpcMercenaryTest, ANewRosterReplacesTheOldOne) {
  Say("c_mercenary_info", {kHero, List({Info(kSpare), Info(kNew)})});
  EXPECT_FALSE(Companion(kInUse));
  EXPECT_EQ(Companion(kNew)->GetMLevel(), 4);
  EXPECT_EQ(UserMgr().Hero()->GetMercenary().AsTable().Size(), 2u);
}

TEST_F(RpcMercenaryTest, ANewCompanionIsPresentedUnlessADrawDoesThat) {
  struct Views : MercenaryService {
    bool LeaveToLottery(const Value& Id) override { return Id != kNew; }
    Ref<clsComp2D> ShowMercenaryBirthView(const Value& Id) override {
      Note("ShowBirth", {Id});
      return {};
    }
  };
  Provide<MercenaryService, Views>();
  Play(kCity);
  Hear(MercenaryMgr(), {"MERCENARY_EVENT_BIRTH"});
  Say("c_add_mercenary_ver", {kHero, Info(kNew)});
  Say("c_add_mercenary_ver", {kHero, Info(35016)});
  EXPECT_TRUE(Sounds("ui/new_mercenary"));
  EXPECT_EQ(UserMgr().Hero()->Roster().Count(), 4u);
  EXPECT_THAT(Heard(), ElementsAre("MERCENARY_EVENT_BIRTH 35012", "MERCENARY_EVENT_BIRTH 35016"));
  EXPECT_THAT(Noted(), ElementsAre("ShowBirth 35012"));
  EXPECT_FALSE(popupMgr().ExsitPopup());
}

TEST_F(RpcMercenaryTest, AttributesChangeAndTheFighterFollowsTheLevelOfTheOneInUse) {
  const clsNotingObj& fighter = Play(kCity);
  SceneUnitMgr().ChangeFightSwitch(true);
  Hear(MercenaryMgr(), {"c_mercenary_attr_change"});
  Say("c_mercenary_attr_change",
      {kHero, kInUse, List({"MLevel", "Nonsense", "Fighting"}), List({5, 1, 1234, 99})});
  Say("c_mercenary_attr_change", {kHero, kSpare, List({"MLevel", "Fighting"}), List({9})});
  EXPECT_EQ(Companion(kInUse)->GetMLevel(), 5);
  EXPECT_EQ(Companion(kSpare)->GetMLevel(), 9);
  EXPECT_EQ(Companion(kSpare)->GetFighting(), 1000) << "it came without a value";
  EXPECT_EQ(fighter.GetMLevel(), 5);
  EXPECT_EQ(fighter.GetFighting(), 0);
  EXPECT_THAT(Texts(), Contains(testing::AllOf(HasSubstr("234"), Not(HasSubstr("1234")))));
  EXPECT_THAT(Heard(),
              ElementsAre("c_mercenary_attr_change 35010", "c_mercenary_attr_change 35011"));
}

TEST_F(RpcMercenaryTest, CounterGroupsTakeEffectAndAreKeptForViews) {
  const Ref<clsMercenaryData> companion = Companion(kInUse);
  Say("c_mercenary_counters", {kHero, kInUse, List({Group("ring", "AddMaxHp", 10)})});
  Say("c_mercenary_counters", {kHero, kInUse, List({Group("belt", "AddMaxHp", 5)})});
  EXPECT_EQ(companion->GetByName("MaxHpDelta"), 15);
  EXPECT_EQ(companion->GetCounts()["ring"][1][1], "AddMaxHp");
  EXPECT_EQ(companion->GetCounts()["ring"][1][2], 10);

  Hear(*companion, {"Counts"});
  for (const char* group : {"ring", "ring"}) {
    Say("c_mercenary_counters_group_del", {kHero, kInUse, group});
  }
  EXPECT_EQ(companion->GetByName("MaxHpDelta"), 5);
  EXPECT_FALSE(companion->GetCounts()["ring"]);
  EXPECT_EQ(Heard().size(), 1u);
}

TEST_F(RpcMercenaryTest, BuffsComeAsFarAsTheShortestListGoesAndLeaveQuietly) {
  const Ref<clsMercenaryData> companion = Companion(kInUse);
  Hear(*companion, {"BuffData"});
  Say("c_mercenary_buff_del", {kHero, kInUse, 71, 0});
  Say("c_mercenary_buff_add", {kHero, kInUse, List({501, 502, 503}), List({71, 72, 73}),
                               List({10, 20}), List({1, 2, 3}), List({"", "8,x", ""})});
  EXPECT_EQ(companion->GetBuffData().Size(), 2u);
  Say("c_mercenary_buff_del", {kHero, kInUse, 71, 502});
  EXPECT_EQ(Heard().size(), 1u);
  ASSERT_EQ(companion->GetBuffData().Size(), 1u);
  const Value buff = companion->GetBuffData()[72];
  EXPECT_EQ(Line("buff", {buff["Id"], buff["Owner"], buff["Pid"], buff["Life"], buff["Level"]}),
            "buff 502 35010 72 20 2");
  EXPECT_EQ(buff["Param1"], "8");
  EXPECT_EQ(buff["Param2"], "x");
}

TEST_F(RpcMercenaryTest, AttachmentsAndTheExpeditionsStateAreKept) {
  Say("c_mercenary_attach", {kHero, kSpare, List({Pair("weapon", 5001)})});
  EXPECT_EQ(Companion(kSpare)->GetAttach()[1]["value"], 5001);
  Say("c_expedition_mercenary_info", {List({Table{{"MercenaryId", kSpare}, {"IsDie", 1}}})});
  EXPECT_EQ(MercenaryMgr().GetDieMercenaryDatas()[1], kSpare);
}

TEST_F(RpcMercenaryTest, WhatIsSaidOfOthersChangesNothing) {
  clsUserData& other = UserMgr().AddUserData(Table{{"Uid", 8}});
  other.AddToRoster(Info(kInUse));
  Hear(MercenaryMgr(), {"MERCENARY_EVENT_BIRTH", "c_mercenary_attr_change"});
  for (const auto& companion : {Companion(kInUse), other.FindMercenary(kInUse)}) {
    Hear(*companion, {"MLevel", "Counts", "BuffData", "Attach"});
  }
  Say("c_mercenary_info", {8, Table()});
  Say("c_add_mercenary_ver", {8, Info(kNew)});
  const Table one = List({1});
  for (const auto& [Uid, Mid] : {std::pair(8, kInUse), {kHero, kNew}}) {
    Say("c_mercenary_attr_change", {Uid, Mid, List({"MLevel"}), one});
    Say("c_mercenary_counters", {Uid, Mid, List({Group("ring", "AddMaxHp", 10)})});
    Say("c_mercenary_counters_group_del", {Uid, Mid, "ring"});
    Say("c_mercenary_buff_add", {Uid, Mid, one, one, one, one, List({""})});
    Say("c_mercenary_buff_del", {Uid, Mid, 1, 1});
    Say("c_mercenary_attach", {Uid, Mid, Table()});
  }
  EXPECT_THAT(Heard(), IsEmpty());
  EXPECT_EQ(UserMgr().Hero()->Roster().Count(), 2u);
  EXPECT_EQ(other.Roster().Count(), 1u);
}

using OutsideTextTest = GameTest;

TEST_F(OutsideTextTest, NamesOfAMessageAreNotKeptAndItsListsAreBounded) {
  const clsUserData& hero = LogIn();
  Say("c_mercenary_info", {kHero, Table::List({Table{{"Id", 35010}}})});
  Say("c_mercenary_attr_change",
      {kHero, 35010, Table::List({"NoSuchAttribute"}), Table::List({1})});
  EXPECT_TRUE(Value("NoSuchAttribute").AsKnownName().Empty());

  const Table one = Table::List({1});
  Say("c_mercenary_buff_add",
      {kHero, 35010, one, one, one, one, Table::List({std::string(500'000, ',')})});
  EXPECT_EQ(hero.FindMercenary(35010)->GetBuffData()[1].AsTable().Size(), 5 + 6);

  Table groups;
  for (int i = 0; i < 5000; ++i) groups.Push(Table{{"group", "flood" + std::to_string(i)}});
  Say("c_mercenary_counters", {kHero, 35010, groups});
  EXPECT_FALSE(Value("flood0").AsKnownName().Empty());
  EXPECT_TRUE(Value("flood4999").AsKnownName().Empty());
  EXPECT_TRUE(Value(std::string(100'000, 'x')).AsName().Empty());
}

}  // namespace
