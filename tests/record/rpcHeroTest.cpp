#include <limits>

#include "record/otherData.h"
#include "record/rpcFixture.h"
#include "record/services.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/view/services.h"

namespace {

using RpcHeroTest = RpcTest;
using RpcChannelHeroTest = ChannelTest;

Table Groove(int id, int skill) {
  return {{"grooveid", id}, {"groovelevel", 2}, {"skillid", skill}, {"tmplevel", 5}};
}

TEST_F(RpcHeroTest, ANewCreationUpdatesTheRecordItsFighterAndTheLooks) {
  const clsNotingObj& fighter = Play(kCity);
  const Ref<clsUserData> hero = UserMgr().Hero();
  Say("c_hero_create",
      {Table{{"Uid", kHero}, {"Gold", 80}}, 1002, List({Pair("weapon", 5001)}), 6, 4});
  ASSERT_EQ(hero, UserMgr().Hero());
  EXPECT_EQ(hero->GetGold(), 80);
  EXPECT_EQ(hero->GetDataVer(), 4);
  EXPECT_EQ(hero->GetShapeVer(), 6);
  EXPECT_EQ(fighter.GetShapeVer(), 6);
  EXPECT_THAT(Noted(), ElementsAre("UpdateDynShape 6 1002 weapon 5001"));
}

TEST_F(RpcHeroTest, AFullRecordReachesTheRecordAndTheFighter) {
  const clsNotingObj& fighter = Play(kCity);
  int level = 3;
  for (const Name message : {"c_hero", "c_hero_attribute_all"}) {
    Say(message, {Table{{"Uid", kHero}, {"Level", ++level}}});
    EXPECT_EQ(UserMgr().Hero()->GetLevel(), level);
    EXPECT_EQ(fighter.GetLevel(), level);
  }
}

TEST_F(RpcHeroTest, AnAttributeByNumberChangesOnlyTheRecordAndSomeAreRemembered) {
  const clsNotingObj& fighter = Play(kCity);
  const clsUserData& hero = *UserMgr().Hero();
  for (const auto& [id, value] : {std::pair(5, 9), {30, 40}, {30, 60}, {23, 2}, {23, 5}, {3, 1}}) {
    Say("c_hero_change_int", {id, value});
  }
  EXPECT_EQ(hero.GetLevel(), 9);
  EXPECT_EQ(fighter.GetLevel(), 0);
  EXPECT_EQ(hero.GetStrength(), 60);
  const clsOtherData& kept = OtherData();
  EXPECT_EQ(std::pair(kept.Strength.before, kept.Strength.now), std::pair(40.0, 60.0));
  EXPECT_EQ(std::pair(kept.SkillPoint.before, kept.SkillPoint.now), std::pair(2.0, 5.0));
}

TEST_F(RpcHeroTest, AChangeOfCombatPowerShowsTheDifference) {
  struct OpenScreen : HeroPowerService {
    bool IsOpen() const override { return true; }
  };
  Provide<HeroPowerService, OpenScreen>();
  Play(kCity);
  SceneUnitMgr().ChangeFightSwitch(true);
  UserMgr().Hero()->SetFighting(1000);
  Say("c_hero_change_int", {35, 1234});
  EXPECT_THAT(Texts(), Contains(testing::AllOf(HasSubstr("234"), Not(HasSubstr("1234")))));
}

TEST_F(RpcHeroTest, AttributesAsTextsCountWhereTheyAreNumbers) {
  Connect();
  Hear(UserMgr(), {"GuildPosition"});
  Say("c_hero_change_string", {List({Pair("GuildPosition", "2"), Pair("Level", "8")})});
  EXPECT_THAT(Heard(), ElementsAre("GuildPosition 2")) << "even without a hero";

  Say("c_hero_create", {Table{{"Uid", kHero}}, 1001, Table(), 2, 1});
  const clsNotingObj& fighter = Play(kCity);
  Say("c_hero_change_string", {List({Pair("Fighting", " 12.5 "), Pair("Nonsense", "1")})});
  for (const char* text : {"abc", "", "7x", "nan", "inf", "1e999"}) {
    Say("c_hero_change_string", {List({Pair("Fighting", text)})});
  }
  Say("c_hero_change_string", {List({Pair("Uid", "8")})});
  EXPECT_EQ(UserMgr().Hero()->GetFighting(), 12.5);
  EXPECT_EQ(fighter.GetFighting(), 12.5);
  EXPECT_EQ(UserMgr().Hero()->GetUid(), kHero);
  EXPECT_EQ(fighter.GetUid(), kHero);
}

TEST_F(RpcHeroTest, ALevelUpWonInBattleShowsBackInTheCity) {
  constexpr int kLevel = 5, kPower = 35;
  Play(kStage);
  UserMgr().Hero()->SetFighting(1000);
  for (const int level : {4, 5}) {
    Say("c_hero_change_int", {kLevel, level});
    Say("c_level_up", {level - 1, level, 700});
    Say("c_hero_change_int", {kPower, 280 * level});
  }
  Seconds(1);
  EXPECT_FALSE(Shows("战队升级"));
  Enter(kCity);
  EXPECT_TRUE(Shows("战队升级"));
  Tap("点击任意处继续");
  Frames(8);
  EXPECT_TRUE(Shows("战斗力") && Shows("+400"));
}

TEST_F(RpcHeroTest, TheRenameFrameWaitsForTheCityAndHoldsNothingUp) {
  Play(kStage);
  Say("c_hero_no_change_name");
  EXPECT_THAT(Noted(), IsEmpty());
  Enter(kCity);
  Frames(3);
  EXPECT_THAT(Noted(), ElementsAre("ShowNameFrame"));
  EXPECT_FALSE(popupMgr().ExsitPopup());

  sceneMgr().ShowCampScene({kCity, 500, 500});
  FinishLoading();
  Say("c_hero_no_change_name");
  Frames(3);
  EXPECT_THAT(Noted(), IsEmpty());
  EXPECT_FALSE(popupMgr().ExsitPopup());
}

TEST_F(RpcHeroTest, FinishedCutScenesReplaceTheKnownOnes) {
  const clsUserData& hero = LogIn();
  Say("c_dramastage_list", {List({Table{{"ChapterId", 2}, {"DramaId", List({10201})}}})});
  Say("c_dramastage_list",
      {List({Table{{"ChapterId", 1}, {"DramaId", List({10101, 10102, 10103})}}})});
  EXPECT_EQ(hero.GetDramaData()[1][10102], 10102);
  EXPECT_TRUE(UserMgr().GetIsPassDramaId(1));
  EXPECT_FALSE(UserMgr().GetIsPassDramaId(2));
}

TEST_F(RpcHeroTest, ShortRecordsOfPlayersAreToldOn) {
  Connect();
  Hear(UserMgr(), {"PlayerSimpleInfo"});
  Say("c_get_player_simple_info", {List({Table{{"Uid", 8}, {"Name", "bert"}}})});
  EXPECT_THAT(Heard(), ElementsAre(HasSubstr("bert")));
}

// ---- Counters

TEST_F(RpcHeroTest, CounterGroupsAreReplacedAndRemoved) {
  const clsUserData& hero = LogIn();
  const clsUserData& other = UserMgr().AddUserData(Table{{"Uid", 8}});
  Say("c_counters", {kHero, List({Group("ring", "AddMaxHp", 10), Group("belt", "AddMaxHp", 5),
                                  Group("ring", "AddMaxHp", 30)})});
  Say("c_counters", {8, List({Group("ring", "AddMaxHp", 2)})});
  Say("c_counters", {9, List({Group("ring", "AddMaxHp", 4)})});
  EXPECT_EQ(hero.GetByName("MaxHpDelta"), 35);
  Say("c_counters_group_del", {"ring"});
  EXPECT_EQ(hero.GetByName("MaxHpDelta"), 5);
  EXPECT_EQ(other.GetByName("MaxHpDelta"), 2);
}

TEST_F(RpcHeroTest, AnUnknownCounterSpoilsOnlyItsGroupAndAFloodIsCutShort) {
  const clsUserData& hero = LogIn();
  Table groups = List({Group("new", "AddLuck", 1)});
  for (int i = 0; i < 20'000; ++i) groups.Push(Group(std::to_string(i).c_str(), "AddMaxHp", 1));
  Say("c_counters", {kHero, groups});
  EXPECT_THAT(std::exchange(errors, {}), ElementsAre(HasSubstr("AddLuck")));
  EXPECT_EQ(hero.GetByName("MaxHpDelta"), 999);
}

// ---- Skills

TEST_F(RpcHeroTest, SlotsAddUpInATableThatRecordAndFighterShare) {
  const clsNotingObj& fighter = Play(kCity);
  Say("c_groove_sync", {List({Groove(1, 100), Groove(2, 200)})});
  Say("c_groove_sync", {List({Groove(2, 201)})});
  const Table slots = UserMgr().Hero()->GetSkillGrooveVar();
  EXPECT_EQ(Value(slots), Value(fighter.GetSkillGrooveVar()));
  EXPECT_EQ(slots[1]["SkillId"], 100);
  const Value& slot = slots[2];
  EXPECT_EQ(Line("slot", {slot["Id"], slot["Level"], slot["SkillId"], slot["TmpLevel"]}),
            "slot 2 2 201 5");
}

TEST_F(RpcHeroTest, AChangedSlotTellsWhetherItsSkillIsNewButOnlyInAScene) {
  const clsUserData& hero = LogIn();
  Hear(UserMgr(), {"SkillFit", "GrooveLevelUp"});
  Say("c_groove_sync", {List({Groove(1, 100)})});
  Say("c_skill_groove_update", {1, 3, 100});
  EXPECT_EQ(hero.GetSkillGrooveVar()[1]["Level"], 3);
  EXPECT_FALSE(hero.GetSkillGrooveVar()[1]["TmpLevel"]);

  const clsNotingObj& fighter = Play(kCity);
  Say("c_skill_groove_update", {1, 4, 100});
  Say("c_skill_groove_update", {1, 4, 101});
  Say("c_skill_groove_update", {2, 1, 200});
  EXPECT_THAT(Heard(), ElementsAre("GrooveLevelUp", "SkillFit 101", "SkillFit 200"));
  EXPECT_EQ(fighter.GetSkillGrooveVar()[2]["SkillId"], 200);
}

TEST_F(RpcHeroTest, LearnedSkillsAddUp) {
  const clsUserData& hero = LogIn();
  Hear(UserMgr(), {"SkillOperate"});
  Say("c_skill_info", {List({100, 200})});
  Say("c_skill_info", {List({300})});
  for (const int id : {100, 200, 300}) EXPECT_EQ(hero.GetSkillList()[id], true);
  EXPECT_EQ(Heard().size(), 2u);
}

// ---- Features, tutorial and views

TEST_F(RpcHeroTest, FeaturesAreListedQuietlyAndAnnouncedOneByOne) {
  struct Gate : FuncOpenService {
    void Update(const Value& id) override { Note("Update", {id}); }
    Ref<clsComp2D> CheckOpen() override {
      Note("CheckOpen");
      return {};
    }
  };
  const Gate& gate = Provide<FuncOpenService, Gate>();
  Play(kCity);
  Hear(UserMgr(), {"UPDATE_FUNCOPEN"});
  Say("c_funcopen_list",
      {List({Table{{"id", 4}, {"status", 1}}, Table{{"id", 5}, {"status", 0}}})});
  Say("c_funcopen_list", {Table()});
  EXPECT_TRUE(gate.IsFuncOpen(4));
  EXPECT_FALSE(gate.IsFuncOpen(5));
  Say("c_funcopen_info", {5, 1});
  Frames();
  EXPECT_TRUE(gate.IsFuncOpen(5));
  EXPECT_THAT(Noted(), ElementsAre("Update 4", "Update 5", "CheckOpen"));
  EXPECT_EQ(Heard().size(), 3u);
}

TEST_F(RpcHeroTest, TheTutorialHearsOfItsFinishedSteps) {
  struct Guide : GuideService {
    void UpdateGuideData(const Value& ids, const Value& counts) override {
      Note("UpdateGuideData", {ids[1], counts[1]});
    }
  };
  Provide<GuideService, Guide>();
  Connect();
  Say("c_guide_finish", {List({11}), List({2})});
  EXPECT_THAT(Noted(), ElementsAre("UpdateGuideData 11 2"));
}

TEST_F(RpcHeroTest, OrdersForABattleCountOnlyThere) {
  const auto order = [&] {
    Say("c_guide_id_done", {11, 2});
    for (const char* view : {"OnHookView", "ShopView"}) {
      Say("c_open_ui", {view});
      Say("c_close_ui", {view});
    }
    for (const int IsOpen : {0, 1}) Say("c_start_auto_fight", {IsOpen});
    return Noted();
  };
  Play(kCity);
  EXPECT_THAT(order(), IsEmpty());
  clsNotingObj& hero = Play(kStage);
  EXPECT_THAT(order(),
              ElementsAre("OnGuideIdDone 11 2", "ShowHangFrame", "HideHangFrame", "AutoFightBtn"));
  hero.isAuto = true;
  EXPECT_THAT(order(), Not(Contains("AutoFightBtn")));
  Cur3DScene()->DelSceneObjByUid(kHero);
  EXPECT_THAT(order(), ElementsAre("ShowHangFrame", "HideHangFrame"));
}

TEST_F(RpcHeroTest, TheStageViewOpensOnlyWithAMapToShow) {
  struct Stages : StageService {
    bool HasLatestMap() const override { return true; }
  };
  Play(kCity);
  uiMgr().Offer<clsComp2D>("StageView");
  Say("c_open_ui", {"StageView"});
  EXPECT_TRUE(Shows("当前不符合进关卡界面"));
  EXPECT_FALSE(uiMgr().IsUiShow("StageView"));
  Provide<StageService, Stages>();
  Say("c_open_ui", {"StageView"});
  EXPECT_TRUE(uiMgr().IsUiShow("StageView"));
}

TEST_F(RpcHeroTest, AStageLevelBelowOneEndsTheOverride) {
  Connect();
  Say("c_stage_set_lv", {30});
  EXPECT_EQ(global().GMMissionLv, 30);
  Say("c_stage_set_lv", {-1});
  EXPECT_EQ(global().GMMissionLv, 0);
}

// ---- What the channel is told

TEST_F(RpcChannelHeroTest, EachLevelGainedIsReported) {
  const clsUserData& hero = LogIn();
  Say("c_level_up", {7, 9, 700});
  EXPECT_THAT(Asked("submitExtendData"),
              ElementsAre(HasSubstr(" anna 8 0 700 "), HasSubstr(" anna 9 0 700 ")));
  EXPECT_EQ(hero.GetLevel(), 3);

  for (const int level : {5, 5, 2}) {
    Say("c_hero", {Table{{"Uid", kHero}, {"Name", "new"}, {"Level", level}, {"LevelUpTime", 800}}});
  }
  EXPECT_THAT(Asked("submitExtendData"), ElementsAre(HasSubstr(" anna 4 0 700 "),
                                                     testing::ContainsRegex(" anna 5 .*一区 3 ")));
}

TEST_F(RpcChannelHeroTest, OfAWildJumpOnlyTheLastLevelsAreReported) {
  using Limits = std::numeric_limits<int>;
  LogIn();
  Say("c_level_up", {Limits::max(), Limits::min(), 0});
  Say("c_level_up", {Limits::min(), Limits::max(), 0});
  const Lines reports = Asked("submitExtendData");
  ASSERT_EQ(reports.size(), 200u);
  EXPECT_THAT(reports.back(), HasSubstr("1000000000"));
}

TEST_F(RpcChannelHeroTest, ARenameIsReportedWithTheOldName) {
  LogIn();
  Hear(UserMgr(), {"ChangeRoleName"});
  Say("c_change_role_name", {"bella"});
  EXPECT_EQ(UserMgr().GetHeroName(), "bella");
  EXPECT_THAT(Heard(), ElementsAre("ChangeRoleName bella"));
  EXPECT_THAT(Asked("submitExtendData"),
              ElementsAre(testing::MatchesRegex(".* 7 bella .* 4 anna")));
}

TEST_F(RpcChannelHeroTest, TheFullRecordJoinsTheVoiceChatWhereThereIsOne) {
  LogIn();
  for (const bool hasVoice : {false, true}) {
    global().EnableVoiceMsg = hasVoice;
    Say("c_hero", {Table{{"Uid", kHero}, {"Name", "anna"}}});
  }
  EXPECT_THAT(Asked("voiceLogin"), ElementsAre("voiceLogin server1 7 anna"));
  EXPECT_EQ(Asked("userEnterGameScene").size(), 2u);
}

}  // namespace
