#include "feature/play/realm.h"

#include "combat/battle/hud/battleHud.h"
#include "combat/battle/stage/leave.h"
#include "combat/fighter/player.h"
#include "feature/team/team.h"
#include "record/item/bag.h"
#include "record/item/itemRow.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/view/views.h"
#include "sim/practice/rewards.h"
#include "sim/sharedStageFixture.h"
#include "sim/sharedWin.h"

namespace {

constexpr int kRealm = 1101, kOre = 40032;

// In this realm a single monster waits.
class RealmTest : public SharedStageTest {
 protected:
  RealmTest() {
    for (Player* const player : {static_cast<Player*>(this), &mate}) {
      On(*player, [&] {
        for (const char* const place : {"maps/1101", "maps/1102", "maps/1103"}) {
          player->Write(place, R"(use "setting/shared/mapParts"
          PlayerAppearInfo = { entry(1440, 1450), entry(1632, 1450) }, AreaInfo = { [1] = {} },
          MonsterInfo = { one(1, BRUTE, 1536, 1650) })");
        }
      });
    }
  }

  static bool IsInRealm() {
    return stage::InstMgr().GetCurrentId() == kRealm && !loading().IsLoading() && HeroFighter() &&
           Brute();
  }
  static clsBaseFighter* Brute() {
    return roster().FindIf([](const clsBaseFighter& other) {
      return other.IsMonster() && other.GetByName("Id"_n) == 3;
    });
  }
  static double Ores() { return bag().GetItemAmountByItemId(kOre); }
  static bool HasButton(Name name) { return CurBattle()->hud().Find(name)->IsVisible(); }

  // The brute's health is the same for both.
  double FightTogether(bool waitsForBoxes = false) {
    mate.Tap("准备");
    Both(15);
    Tap("出击");
    Both(15);
    mate.Tap("同意");
    EXPECT_TRUE(AreBoth(IsInRealm));
    Both(5);  // before a companion strikes
    const double health = Brute()->GetHp();
    EXPECT_EQ(health, Brute()->GetMaxHp());
    EXPECT_EQ(health, On(mate, [] { return Brute()->GetMaxHp(); }));
    OnBoth([] { AsPlayer(HeroFighter())->EnableAutoFight(true); });
    EXPECT_TRUE(AreBoth(IsDecided, 120 * 30));
    EXPECT_EQ(stage::InstMgr().run.end.IsWon(), true);
    if (waitsForBoxes) OpenBoxes();
    ReturnToRoom();
    Both(15);
    return health;
  }

  // One opens the own box, the other one leaves it to the server.
  void OpenBoxes() {
    constexpr int kNotes = 53102;
    const double notes = bag().GetItemAmountByItemId(kNotes);
    const double theirs = On(mate, [] { return bag().GetItemAmountByItemId(kNotes); });
    EXPECT_TRUE(notes + theirs >= 2);  // the best player's gift
    EXPECT_TRUE(BothUntil([&] { return Shows("点击打开") && mate.Shows("点击打开"); }));
    Tap("点击打开");
    Both(15);
    EXPECT_TRUE(Shows("已打开") && mate.Shows("旅人　"));
  }

  void WinWith(int key) {
    WinShared(*practiceServer().Find(UserMgr().HEROUID), kRealm,
              {.key = SecretKeyRow::kTable.Find(key)});
    Frames(10);
  }
};

TEST_F(RealmTest, AKeyThatTwoHaveWonWithOpensTheNextOne) {
  LogInBoth();
  for (Player* const player : {static_cast<Player*>(this), &mate}) {
    On(*player, [] { ShowFBSecretView(); });
    Both(15);
    player->Tap("组队参加");
    Both(15);
    player->Tap(player == &mate ? "加入" : "创建队伍");
    Both(15);
  }
  EXPECT_TRUE(Shows("第1层钥匙") && mate.Shows("第1层钥匙"));
  for_caller().Send("s_secret_active_key", {2});
  Both(15);
  EXPECT_TRUE(Shows("先用前一把钥匙通关") && Shows("第1层钥匙"));
  for_caller().Send("s_secret_active_key", {1});
  Both(15);

  const double first = FightTogether();
  EXPECT_EQ(Ores(), 2);
  EXPECT_EQ(On(mate, Ores), 2);
  EXPECT_TRUE(Shows("第2层钥匙") && mate.Shows("第2层钥匙"));
  EXPECT_NEAR(FightTogether(true), first / 1.2 * 1.8, 1);
  EXPECT_EQ(Ores(), 5);
  On(mate, [] { uiMgr().CloseAllUi(); });
  Both(15);
  EXPECT_TRUE(mate.Shows("队伍宝箱已为你打开"));
  On(mate, [] { TeamMgr().ShowTeamView(); });
  Both(15);

  // Whoever is ready is so for that key.
  mate.Tap("准备");
  Both(15);
  Tap("第3层钥匙");
  Both(15);
  Tap("第1层");
  Both(15);
  Tap("插入");
  Both(15);
  EXPECT_TRUE(mate.Shows("第1层钥匙") && mate.Shows("未准备"));
}

TEST_F(RealmTest, AMemberLendsAHigherKeyUntilHeLeaves) {
  LogInBoth();
  WinShared(*practiceServer().Find(On(mate, [] { return UserMgr().HEROUID; })), kRealm,
            {.key = SecretKeyRow::kTable.Find(8)});
  for_caller().Send("s_create_room", {kRealm, "", 0, 0, 1});
  Both(15);
  On(mate, [] { networkMgr().SendPto("s_join_room", {"c_join_room"}, {}, {1}); });
  Both(15);
  for (const bool isAllowed : {false, true}) {
    mate.Tap("第1层钥匙");
    Both(15);
    On(mate, [] { for_caller().Send("s_secret_apply_insert_key", {9}); });
    Both(15);
    EXPECT_TRUE(Shows("老兵申请使用第9把钥匙"));
    Tap(isAllowed ? "同意" : "拒绝");
    Both(15);
    EXPECT_EQ(Shows("第9层钥匙") && mate.Shows("第9层钥匙"), isAllowed);
    EXPECT_TRUE(mate.Shows(isAllowed ? "队长同意" : "队长没有同意"));
  }
  On(mate, [] { TeamMgr().LeaveTeam(); });
  Both(15);
  EXPECT_TRUE(Shows("第1层钥匙"));
}

TEST_F(RealmTest, AMembersWindowFollowsTheCaptainUntilHeChooses) {
  LogInBoth();
  const Value theirs = On(mate, [] { return UserMgr().HEROUID; });
  for (Account* const player :
       {practiceServer().Find(UserMgr().HEROUID), practiceServer().Find(theirs)}) {
    WinShared(*player, kRealm, {.key = SecretKeyRow::kTable.Find(8)});
  }
  for_caller().Send("s_create_room", {kRealm, "", 0, 0, 1});
  Both(15);
  On(mate, [] { networkMgr().SendPto("s_join_room", {"c_join_room"}, {}, {1}); });
  Both(15);
  const auto useKey = [this](int key) {
    networkMgr().SendPto("s_secret_active_key", {"c_secret_active_key"}, {}, {key});
    Both(15);
  };
  useKey(1);
  mate.Tap("第1层钥匙");
  Both(15);
  useKey(3);
  EXPECT_EQ(std::ranges::count(mate.Texts(), "第3层"), 2) << "in the list, and chosen";
  mate.Tap("第5层");
  Both(15);
  useKey(4);
  EXPECT_TRUE(mate.Shows("申请使用第5把"));
  mate.Tap("申请使用第5把");
  Both(15);
  EXPECT_TRUE(Shows("申请使用第5把钥匙"));
}

TEST_F(RealmTest, ARoomThatIsOpenAtTheTurnOfTheWeekHasTheNewAffixes) {
  constexpr int kWeek = 7 * 24 * 60 * 60;
  LogIn();
  for_caller().Send("s_create_room", {kRealm, "", 0, 0, 1});
  Seconds(0.5);
  const auto affixes = [] { return teamService().GetExtraInfo()[2]["Value"].ToText(); };
  const std::string before = affixes();
  client.host.time.SetWall(client.host.time.Wall() + kWeek);
  Seconds(1);
  EXPECT_NE(affixes(), before);
}

TEST_F(RealmTest, TheBestKeyOfLastWeekStandsBesideThatOfAllTime) {
  constexpr int kWeek = 7 * 24 * 60 * 60;
  LogIn();
  for (const int key : {3, 2}) {
    WinWith(key);
    client.host.time.SetWall(client.host.time.Wall() + kWeek);
    Seconds(1);
  }
  ShowFBSecretView();
  Seconds(0.5);
  EXPECT_TRUE(Shows("最高通关：第3层    上周：第2层"));
}

TEST_F(RealmTest, WhoIsTooYoungIsNotInvitedAndReadsWhen) {
  SkipPrologue();
  LogInBoth("guest", "newcomer");
  for_caller().Send("s_create_room", {kRealm, "", 0, 0, 1});
  Both(15);
  EXPECT_TRUE(uiMgr().IsUiShow("TeamView"));
  EXPECT_THAT(Texts(), Not(Contains("邀请")));
  On(mate, [] { networkMgr().SendPto("s_join_room", {"c_join_room"}, {}, {1}); });
  Both(15);
  EXPECT_TRUE(mate.Shows("13级开放时光秘境"));
}

TEST_F(RealmTest, WhoLosesTheLinkAloneFightsOnWithTheSameKey) {
  LogIn();
  WinWith(1);
  for_caller().Send("s_create_room", {kRealm, "", 0, 0, 1});
  Seconds(0.5);
  EXPECT_EQ(std::ranges::count(Texts(), "已招募"), 2);
  Tap("出击");
  ASSERT_TRUE(FramesUntil(IsInRealm));
  Seconds(1);
  EXPECT_FALSE(HasButton("AutoFightBtn"));  // he has not won with that key
  const double health = Brute()->GetMaxHp();
  faults.tamper = [cuts = true](Name, std::string&) mutable { return std::exchange(cuts, false); };
  const int before = attempts;
  ASSERT_TRUE(FramesUntil([&] { return attempts > before; }));
  ASSERT_TRUE(FramesUntil(IsInRealm));
  Seconds(2);
  EXPECT_EQ(TeamMgr().GetCurTeamKeyId(), 2);
  EXPECT_EQ(Brute()->GetMaxHp(), health);
}

TEST_F(RealmTest, ItPaysFiveTimesADayAndDoubleInTheEvening) {
  std::tm date = host().time.Local(host().time.Wall());
  std::tie(date.tm_hour, date.tm_min) = std::tuple(19, 30);
  client.host.time.SetWall(host().time.FromLocal(date));
  LogIn();
  const auto hasNotice = [] {
    return SceneUnitMgr().GetNoticeUnitByKey("ACTIVITY_SECRET_STAGE").Alive();
  };
  Seconds(3);
  EXPECT_FALSE(hasNotice());
  WinWith(1);
  EXPECT_EQ(Ores(), 2);
  ShowFBSecretView();
  EXPECT_TRUE(Shows("今天20:00至22:00奖励翻倍"));
  Seconds(31 * 60);
  EXPECT_TRUE(Shows("现在奖励翻倍"));
  EXPECT_TRUE(hasNotice());
  for (const double ores : {6, 10, 14, 18, 18}) {
    WinWith(1);
    EXPECT_EQ(Ores(), ores);
  }
}

TEST_F(RealmTest, AWinThatIsBoughtPaysAlsoAfterSomeThatDidNot) {
  LogIn("level50");
  Seconds(1);
  const double before = Ores();
  for (int i = 0; i < 7; ++i) WinWith(1);
  const double paid = Ores() - before;
  WinWith(1);
  EXPECT_EQ(Ores() - before, paid);
  for_caller().Send("s_secret_stage_buy_times");
  Seconds(0.5);
  WinWith(1);
  EXPECT_GT(Ores() - before, paid);
}

TEST_F(RealmTest, ATicketADayDoublesOneWin) {
  std::tm date = host().time.Local(host().time.Wall());
  date.tm_hour = 12;
  client.host.time.SetWall(host().time.FromLocal(date));
  LogIn();
  for_caller().Send("s_create_room", {kRealm, "", 0, 0, 1});
  Seconds(0.5);
  EXPECT_TRUE(Shows("收益100%"));
  Tap("下次胜利用双倍券");
  Seconds(0.5);
  EXPECT_TRUE(Shows("收益200%"));
  for (const double ores : {4, 6}) {
    WinWith(1);
    EXPECT_EQ(Ores(), ores);
  }
  for_caller().Send("s_secret_stage_use_double_ticket", {2});
  WinWith(1);
  EXPECT_EQ(Ores(), 8);
}

TEST_F(RealmTest, FriendsSeeHowFarEachHasCome) {
  LogInBoth();
  const Value own = UserMgr().HEROUID, other = On(mate, [] { return UserMgr().HEROUID; });
  for_caller().Send("s_friend_apply", {other});
  Both(15);
  On(mate, [&] { for_caller().Send("s_friend_accept", {own}); });
  Both(15);
  WinShared(*practiceServer().Find(other), kRealm, {.key = SecretKeyRow::kTable.Find(3)});
  WinShared(*practiceServer().Find(other), kRealm, {.key = SecretKeyRow::kTable.Find(2)});
  ShowFBSecretView();
  Both(15);
  Tap("好友");
  Both(15);
  EXPECT_THAT(Texts(), testing::IsSupersetOf({mate.client.Get<clsUserMgr>().GetHeroName()}));
  EXPECT_FALSE(Shows("可挑战"));
}

TEST_F(RealmTest, TitlesCountTheWinsOfHardKeys) {
  LogIn();
  for (int i = 0; i < 10; ++i) WinWith(12);
  Account& me = *practiceServer().Find(UserMgr().HEROUID);
  EXPECT_THAT(Taken(me, "title"), testing::IsSupersetOf({43, 45}));
  EXPECT_FALSE(Taken(me, "title").contains(46));  // for who is led
}

}  // namespace
