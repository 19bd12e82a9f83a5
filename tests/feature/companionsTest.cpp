#include <set>

#include "combat/battle/frame/frames.h"
#include "combat/battle/stage/leave.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageRow.h"
#include "feature/badge.h"
#include "feature/growth/companionRows.h"
#include "feature/quest/taskMgr.h"
#include "feature/raisingFixture.h"
#include "record/sheetRows.h"
#include "screen/view/views.h"

namespace {

constexpr int kCaptain = 35010, kFriend = 35011, kReserve = 35012, kStranger = 35005;

class CompanionsTest : public RaisingTest {
 protected:
  static std::string LineUp() {
    std::string lineUp = UserMgr().Hero()->GetUseMid().ToText();
    for (int place = 2; place <= 4; ++place) {
      for (const auto& [id, companion] : UserMgr().Hero()->Roster()) {
        if (companion->GetFightPos() == place)
          lineUp += " " + std::to_string(place) + ":" + id.ToText();
      }
    }
    return lineUp;
  }
};

TEST_F(CompanionsTest, BooksTeachUntilTheLevelOfThePlayer) {
  constexpr int kBook = 53103;
  Get(kBook, 50);
  const double power = Of(kReserve).GetFighting();
  Ask("s_mercenary_add_exp", {kReserve, kBook, 50});
  EXPECT_EQ(Of(kReserve).GetMLevel(), UserMgr().Hero()->GetLevel());
  EXPECT_GT(Of(kReserve).GetFighting(), power);
  const double left = Held(kBook);
  EXPECT_GT(left, 0);
  AskTwice("s_mercenary_add_exp", {kReserve, kBook, 1});
  EXPECT_EQ(Held(kBook), left);
  EXPECT_TRUE(Shows("不能超过你的等级"));
}

TEST_F(CompanionsTest, WhatABookTeachesBeyondTheLevelIsKeptForTheNext) {
  constexpr int kBook = 53101;
  const double worth = ItemRow::kTable.At(kBook).MercenaryExp;
  const auto learnt = [] {
    double exp = Of(kReserve).GetExp();
    for (int level = 1; level < Of(kReserve).GetMLevel(); ++level) exp += CompanionExpOf(level);
    return exp;
  };
  const double before = learnt();
  Get(kBook, 9999);
  const double held = Held(kBook);
  Ask("s_mercenary_add_exp", {kReserve, kBook, 9999});
  const double read = held - Held(kBook);
  EXPECT_DOUBLE_EQ(learnt(), before + read * worth);
  const int level = UserMgr().Hero()->GetLevel();
  Ask("s_wizcmd", {"$level " + std::to_string(level + 1)});
  EXPECT_EQ(Of(kReserve).GetMLevel(), level + 1);
  EXPECT_DOUBLE_EQ(learnt(), before + read * worth);
}

TEST_F(CompanionsTest, NoBookIsLostOnWhoHasReachedTheLastLevel) {
  constexpr int kBook = 53103, kLast = 99, kMore = 999;
  Ask("s_wizcmd", {"$level " + std::to_string(kLast)});
  Get(kBook, kMore);
  Ask("s_mercenary_add_exp", {kReserve, kBook, kMore});
  EXPECT_EQ(Of(kReserve).GetMLevel(), kLast);
  EXPECT_LT(Of(kReserve).GetExp(), ItemRow::kTable.At(kBook).MercenaryExp);
  EXPECT_TRUE(UserMgr().Hero()->KnowsAll(Of(kReserve)));
  const double left = Held(kBook);
  EXPECT_GT(left, 0);
  Ask("s_mercenary_add_exp", {kReserve, kBook, 1});
  EXPECT_EQ(Held(kBook), left);
}

TEST_F(CompanionsTest, FourPiecesLeadToTheNextRankAndMakeItStrongerAtOnce) {
  constexpr int kLesson = 30005;  // the day's quest for training one
  const double attack = Of(kCaptain).GetByName("Atk").Number();
  AskTwice("s_mercenary_ranklv_up", {kCaptain});
  EXPECT_EQ(Of(kCaptain).GetRankLv(), 1);
  EXPECT_TRUE(Shows("还没有集齐装备"));
  Get(3003, 1);
  AskTwice("s_mercenary_wield_equip", {kCaptain, 3003});
  EXPECT_EQ(Held(3003), 1);
  EXPECT_TRUE(TaskMgr().CheckAllTaskStatus(kLesson, TASK_STATUS_SUB));
  Ask("s_mercenary_wield_equip", {kCaptain, 3009});  // of a later rank
  Ask("s_mercenary_wield_equip", {kCaptain, 40011});
  EXPECT_EQ(Of(kCaptain).GetItems().Count(), 4);
  AskTwice("s_mercenary_ranklv_up", {kCaptain});
  EXPECT_EQ(Of(kCaptain).GetRankLv(), 2);
  EXPECT_EQ(Of(kCaptain).GetItems().Count(), 0);
  EXPECT_GT(Of(kCaptain).GetByName("Atk").Number(), attack);
}

TEST_F(CompanionsTest, FragmentsMakeStarsAndNewCompanions) {
  constexpr int kCard = 10105, kItsFragment = 53005, kFragment = 53010;
  Get(kFragment, 20);
  AskTwice("s_mercenary_star_up", {kCaptain});
  EXPECT_EQ(Of(kCaptain).GetStar(), 4);
  EXPECT_EQ(Held(kFragment), 4);

  Get(kItsFragment, 60);
  AskTwice("s_item_compound", {kCard});
  ASSERT_TRUE(UserMgr().Hero()->FindMercenary(kStranger));
  EXPECT_EQ(Held(kItsFragment), 31);
  Get(kCard, 1);  // of somebody who is there already
  EXPECT_EQ(Held(kItsFragment), 60);
}

TEST_F(CompanionsTest, TheLineUpHasThreePlacesAndACaptain) {
  EXPECT_EQ(LineUp(), "35010 2:35011");
  const struct {
    Name request;
    std::vector<Value> fields;
    const char* lineUp;
  } kSteps[] = {
      {"s_mercenary_fighting", {kReserve, 4}, "35010 2:35011 4:35012"},
      {"s_mercenary_fighting", {kReserve, 1}, "35010 2:35011 4:35012"},
      {"s_mercenary_fighting", {kCaptain, 3}, "35010 2:35011 4:35012"},
      {"s_mercenary_fighting", {kStranger, 3}, "35010 2:35011 4:35012"},
      {"s_mercenary_switch", {2, 4}, "35010 2:35012 4:35011"},
      {"s_mercenary_recycle", {kFriend, 2}, "35010 2:35012 4:35011"},
      {"s_mercenary_recycle", {kFriend, 4}, "35010 2:35012"},
      {"s_change_shape_id", {kStranger}, "35010 2:35012"},
      {"s_change_shape_id", {kReserve}, "35012 2:35010"},
      {"s_change_shape_id", {kFriend}, "35011 2:35010"},
  };
  for (const auto& step : kSteps) {
    Ask(step.request, Args(step.fields));
    EXPECT_EQ(LineUp(), step.lineUp) << step.request.Str() << " " << step.fields[0].ToText();
  }
}

TEST_F(CompanionsTest, WhatTheyNeedLiesWhereItsFrameLeads) {
  const auto expectInAStage = [](int id) {
    const std::string& source = ItemRow::kTable.At(id).Shed.front();
    ASSERT_TRUE(source.starts_with("关卡|")) << id;
    const StageRow& stage =
        StageRow::kTable.At(text::ToNumber(source.substr(source.find('|') + 1)));
    std::set<int> left;
    for (const auto* const drops : {&stage.MonsterDrop, &stage.BossDrop, &stage.StagePassDrop}) {
      for (const StageDrop& drop : *drops) {
        for (const Reward& reward : GetRewardListByBonusId(drop.Rule.Key())) {
          left.insert(reward.item.Int());
        }
      }
    }
    EXPECT_THAT(left, Contains(id)) << source;
  };
  for (const CompanionRankRow& rank : CompanionRankRow::kTable) {
    for (const Id<ItemRow>& piece : rank.Items) expectInAStage(piece.Int());
  }
  for (const MercenarySheetRow& row : MercenarySheetRow::kTable) expectInAStage(FragmentOf(row.id));
}

TEST_F(CompanionsTest, WhoHelpedSomebodyBeforeHeCouldJoinFindsHimThere) {
  const Client::Scope scope(Join("35012").client);
  EXPECT_EQ(Of(kFriend).GetMLevel(), UserMgr().Hero()->GetLevel());
  EXPECT_EQ(Of(kFriend).GetFight(), 0);
}

TEST_F(CompanionsTest, BadgesCallWhereSomethingWaits) {
  constexpr int kWear = 1, kJoin = 2, kLearn = 15, kRise = 17, kStar = 31;
  const auto calls = [this] {
    Seconds(1.5);
    std::string ids;
    for (const int id : {kWear, kJoin, kLearn, kRise, kStar}) {
      if (RedDotMgr().ResultOf(id)) ids += std::to_string(id) + ' ';
    }
    return ids;
  };
  for (int star = 1; star < 3; ++star) Ask("s_mercenary_star_up", {35001});
  EXPECT_EQ(calls(), "1 15 ");  // scrolls and books lie in the bag, and a friend can use them
  Get(53005, 29);
  Get(53010, 16);
  EXPECT_EQ(calls(), "1 2 15 31 ");
  Ask("s_mercenary_wield_equip", {kCaptain, 3003});
  Ask("s_mercenary_wield_equip", {kCaptain, 40011});
  EXPECT_EQ(calls(), "1 2 15 17 31 ");
  Ask("s_mercenary_ranklv_up", {kCaptain});
  Ask("s_mercenary_star_up", {kCaptain});
  Ask("s_item_compound", {10105});
  EXPECT_EQ(calls(), "1 15 ");
}

TEST_F(CompanionsTest, TheCityCallsWhileAStageCanBeSweptForWhoFights) {
  const Node& place = uiMgr().GetUiViewObj("main/mainMenuFactory")->Comp("FlashNode");
  const auto calls = [&] {
    UserHub().DispatchEvent("CanSweepEquipNum");
    Seconds(1);
    return !place.Children().empty();
  };
  EXPECT_FALSE(calls());
  StageRecords().stages[104].Score = StageRow::kStars;  // where a friend's armour lies
  EXPECT_TRUE(calls());
  Seconds(7);
  EXPECT_TRUE(place.Children().empty());  // for a while
}

TEST_F(CompanionsTest, ATapBesideTheChoiceOfACompanionIsNone) {
  uiMgr().Show("ArmingView", {101});
  Seconds(0.5);
  Tap("三号位");
  Seconds(0.5);
  ASSERT_TRUE(Shows("挑选伙伴"));
  Tap("出战");
  Seconds(2);
  EXPECT_TRUE(Shows("挑选伙伴"));
}

TEST_F(CompanionsTest, WhereCompanionsStayBehindTheyHaveNoPlaces) {
  uiMgr().Show("ArmingView", {111});
  Seconds(0.5);
  EXPECT_TRUE(Shows("队长"));
  EXPECT_FALSE(Shows("一号位"));
}

TEST_F(CompanionsTest, ThreePiecesMakeOneForAHigherRank) {
  constexpr int kLow = 3001, kHigh = 3004;
  const double before = Held(kLow);
  Get(kLow, 4);
  AskTwice("s_item_compound", {kHigh});
  EXPECT_EQ(Held(kHigh), std::floor((before + 4) / 3) >= 2 ? 2 : 1);
  EXPECT_EQ(Held(kLow), before + 4 - 3 * Held(kHigh));
}

TEST_F(CompanionsTest, APieceThatIsLookedAtStaysUntilItIsWorn) {
  constexpr int kPiece = 3003;
  uiMgr().Show("MercenarynewView", {kCaptain, 2});
  Seconds(0.5);
  const auto& pieces = CompanionRankRow::After(Of(kCaptain).GetRankLv())->Items;
  int place = 1;
  while (pieces[place - 1].Int() != kPiece) ++place;
  const auto page = dynamic_cast<clsCompBaseUI&>(*uiMgr().GetCurUi()).Part("Page");
  Tap(page->Comp(Numbered("Piece", place)).ConvertToWorldSpace(0, 0));
  ASSERT_TRUE(Shows("激活"));
  Get(ItemRow::kMoney, 5);
  EXPECT_TRUE(Shows("激活"));
  Tap("激活");
  Seconds(0.5);
  EXPECT_FALSE(Shows("激活"));
  EXPECT_EQ(Of(kCaptain).GetItems().Count(), 3);
}

TEST_F(CompanionsTest, EachMedalCountsForItsGoal) {
  constexpr int kMedal = 30039;
  Get(kMedal, 2);
  AskTwice("s_mercenary_add_attr", {kCaptain, kMedal});
  uiMgr().Show("AchievementView");
  Seconds(0.5);
  EXPECT_TRUE(Shows("2/50"));
}

TEST_F(CompanionsTest, AnotherCaptainIsAnotherFighterForEverybody) {
  Player& friendly = Join("veteran");
  for (const int captain : {kReserve, kFriend, kCaptain}) {
    Ask("s_change_shape_id", {captain});
    Both(4);
    for (const Name value : {"Atk"_n, "MagAtk"_n, "MaxHp"_n}) {  // nothing of the old one stays
      EXPECT_EQ(BoundHero()->GetByName(value), Of(captain).GetByName(value)) << captain;
    }
    const ObjUid uid = BoundHero()->GetObjUid();
    const Client::Scope there(friendly.client);
    const clsSceneObj* const seen = FindObj(uid);
    ASSERT_TRUE(seen);
    EXPECT_EQ(seen->GetByName("Id"), captain);
  }
}

TEST_F(CompanionsTest, ThroughTheLineUpTheListOfStagesIsLeftBehind) {
  ShowStageView({101});
  Tap("开始挑战");
  Seconds(0.5);
  ASSERT_TRUE(Shows("出 阵"));
  Tap("出战");
  ASSERT_TRUE(Until([] { return sceneMgr().IsCombatScene() && BoundHero(); }));
  Seconds(1);
  stage::Leave(stage::LeaveFrom::Exit);
  ASSERT_TRUE(Until([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); }));
  EXPECT_FALSE(uiMgr().GetCurUi());
}

TEST_F(CompanionsTest, SeveralBooksAreReadAtOnce) {
  constexpr int kBook = 53101, kHero = 35010;
  const double books = bag().GetItemAmountByItemId(kBook);
  ShowMercenarynewView();
  Tap("升级");
  Tap("多本");
  Tap(Vec2{820, 441});  // as many as there are
  Tap("确定");
  Seconds(0.5);
  // Up to the player's own level, and no more.
  EXPECT_EQ(bag().GetItemAmountByItemId(kBook), books - 2);
  EXPECT_EQ(UserMgr().Hero()->FindMercenary(kHero)->GetMLevel(), 18);
}

TEST_F(CompanionsTest, WhoIsTooTiredForAStageIsOfferedAPotion) {
  practiceServer().Find(UserMgr().HEROUID)->Set("Strength"_n, 5);
  Frames();
  ShowStageView({101});
  EXPECT_TRUE(Shows("体力不足，需要 6"));
  Tap("补充体力");
  Seconds(0.5);
  ASSERT_TRUE(Shows("批量使用"));
  Tap("确定");
  Seconds(0.5);
  EXPECT_EQ(UserMgr().Hero()->GetStrength(), 15);
  Tap("开始挑战");
  Seconds(0.5);
  EXPECT_TRUE(Shows("出 阵"));
}

}  // namespace
