#include "combat/battle/hud/battleHud.h"
#include "combat/battle/stage/leave.h"
#include "combat/battle/stageFrames.h"
#include "combat/buff/buffMgr.h"
#include "combat/fighter/player.h"
#include "combat/hit/hitFixture.h"
#include "combat/indicator/guideComp.h"
#include "combat/wire.h"
#include "record/item/bag.h"
#include "sim/sharedStageFixture.h"
#include "support/tuned.h"

namespace {

TEST_F(SharedStageTest, TwoFightToTheEndAndAgreeAllTheWay) {
  Enter(*this, mate);
  const double money = UserMgr().Hero()->GetMoney();
  const auto badges = [] { return bag().GetItemAmountByItemId(3001); };  // that a monster leaves
  const double had = badges(), theyHad = On(mate, badges);
  const ObjUid mine = HeroFighter()->GetObjUid(),
               theirs = ToObjUid(On(mate, [] { return UserMgr().HEROUID; }));
  EXPECT_EQ(FindFighter(theirs)->GetHp(), FindFighter(theirs)->GetMaxHp());
  EXPECT_EQ(FindFighter(theirs)->GetMaxHp(), On(mate, [] {
              const clsUserData& hero = *UserMgr().Hero();
              return hero.FindMercenary(hero.GetUseMid())->GetByName("MaxHp"_n).Number();
            }));
  EXPECT_TRUE(global().IsSyncControl);
  EXPECT_FALSE(On(mate, [] { return global().IsSyncControl; }));
  const auto labels = [this, name = FindFighter(theirs)->GetName()] {
    return std::ranges::count(Texts(), name);
  };
  const auto before = labels();
  CurBattle()->hud().meter.UpdateDpsFrame();  // closes the table of damage
  EXPECT_EQ(labels(), before - 1) << "who has just come is in it at once";

  for (const int kills : {1, 4, 7, 10}) {
    ASSERT_TRUE(FightUntil([&] { return HasKilled(kills); }));
    ExpectAgreement();
    // Later on, a blow may meet imps that end with their summoner, a moment earlier on one client.
    for (const ObjUid uid : {mine, theirs}) {
      const auto dealt = [uid] { return CombatDataOf(FindFighter(uid))->GetHurtSum(); };
      EXPECT_EQ(dealt(), On(mate, dealt));
    }
    // A stagger that only one client has imitated lasts until the next move.
    std::vector<ObjUid> fighters;
    roster().ForEach([&](const clsBaseFighter& each) { fighters.push_back(each.GetObjUid()); });
    for (const ObjUid uid : fighters) {
      const auto placeOf = [uid] {
        const clsBaseFighter* const fighter = FindFighter(uid);
        return fighter && !fighter->IsDead() ? std::optional(fighter->GetPosition()) : std::nullopt;
      };
      EXPECT_TRUE(BothUntil(
          [&] {
            const std::optional<Vec3> here = placeOf(), there = On(mate, placeOf);
            return !here || !there || GroundDistance(*here, *there) < 200;
          },
          60));
    }
  }
  ExpectWinForBoth();
  for (const ObjUid uid : {mine, theirs}) {
    EXPECT_GT(CombatDataOf(FindFighter(uid))->GetHurtSum(), 0);
  }
  EXPECT_GT(UserMgr().Hero()->GetMoney(), money);
  EXPECT_EQ(badges(), had + 1);
  EXPECT_EQ(On(mate, badges), theyHad + 1);

  const auto dealt = [](ObjUid uid) { return CombatDataOf(FindFighter(uid))->GetHurtSum(); };
  const std::string best =
      "本场最佳：" + FindFighter(dealt(mine) > dealt(theirs) ? mine : theirs)->GetName();
  EXPECT_TRUE(BothUntil([&] { return Shows(best) && mate.Shows(best); })) << best;
}

TEST_F(SharedStageTest, WhoIsCalledUpIsThereForAllUntilHisOwnerFalls) {
  constexpr int kEndsWithItsOwner = 1;
  LogInBoth();
  for_caller().Send("s_start_chapterstage", {kRing, 0});
  ASSERT_TRUE(BothUntil(IsIn));
  Value owner = UserMgr().HEROUID;
  for (int called = 0; called < 2; ++called) {  // the second one by the first
    for_caller().Send("s_client_create_monster",
                      {owner, 4, 1'536'000, 900'000, 1, 1, 0, kEndsWithItsOwner});
    Both(30);
    owner = ObjsOf(ObjKind::Monster).back()->GetUid();
  }
  On(mate, [] { for_caller().Send("s_start_chapterstage", {kRing, 0}); });
  EXPECT_TRUE(BothUntil([&] { return On(mate, Monsters) == 2; }));
  OnBoth([] { DEBUG_FLAG().PAUSEAI = true; });  // so that nobody fells them

  client.host.dev.CloseSocket();
  ASSERT_TRUE(BothUntil([] { return !IsIn(); }));
  EXPECT_TRUE(BothUntil([] { return Monsters() == 2; }));
  Both(30);
  ASSERT_EQ(Monsters(), 2);
  for (const auto& called : ObjsOf(ObjKind::Monster)) {
    EXPECT_TRUE(AsFighter(called)->IsRunHere());  // they obey nobody else
  }
  Lose(UserMgr().HEROUID, 1e6);
  EXPECT_TRUE(BothUntil([&] { return Monsters() + On(mate, Monsters) == 0; }));
}

TEST_F(SharedStageTest, CompanionsFightForTheirPlayersAndComeAndGoWithThem) {
  Write("maps/110", R"(use "setting/shared/mapParts"
  PlayerAppearInfo = { entry(1400, 576), entry(1672, 576) }, AreaInfo = { [1] = {} },
  MonsterInfo = { pack(1, SCOUT, 4, 1536, 2150) + unending() })");
  Enter(*this, mate);
  const auto companionOf = [](ObjUid player) -> clsBaseFighter* {
    return roster().FindIf([&](const clsBaseFighter& each) {
      return each.IsMercenary() && each.GetOwner() == player && !each.IsDead();
    });
  };
  const ObjUid mine = HeroFighter()->GetObjUid(),
               theirs = On(mate, [] { return HeroFighter()->GetObjUid(); });
  const ObjUid striker = companionOf(mine)->GetObjUid(), healer = companionOf(theirs)->GetObjUid();
  const auto dealt = [&] { return CombatDataOf(FindFighter(striker))->GetHurtSum(); };
  ASSERT_TRUE(FightUntil([&] { return dealt() > 0; }));
  ExpectAgreement();
  EXPECT_EQ(dealt(), On(mate, dealt));
  const auto ofItsPlayer = [&] { return stage::InstMgr().run.CombatStat.at(mine).HurtSum; };
  EXPECT_GE(ofItsPlayer(), dealt());
  EXPECT_GE(On(mate, ofItsPlayer), dealt());

  // One is struck, and the other's heals him.
  const auto share = [](ObjUid uid) {
    return FindFighter(uid)->GetHp() / FindFighter(uid)->GetMaxHp();
  };
  Lose(striker, FindFighter(striker)->GetMaxHp() / 2);
  Both(10);
  EXPECT_LT(On(mate, [&] { return share(striker); }), 0.6);
  EXPECT_TRUE(FightUntil([&] { return share(striker) > 0.6; }));
  EXPECT_GT(CombatDataOf(FindFighter(healer))->GetCureSum(), 0);
  ExpectAgreement();

  // He loses his link, and comes back with his companion as it was. Nobody heals it meanwhile.
  OnBoth([] { DEBUG_FLAG().PAUSEAI = true; });
  On(mate, [&] { Lose(healer, FindFighter(healer)->GetMaxHp() / 2); });
  Both(10);
  mate.client.host.dev.CloseSocket();
  ASSERT_TRUE(BothUntil([&] { return !companionOf(theirs); }));
  Both(200);
  ASSERT_TRUE(companionOf(theirs) && On(mate, [&] { return companionOf(theirs); }));
  EXPECT_LT(share(healer), 0.9);
  EXPECT_EQ(share(healer), On(mate, [&] { return share(healer); }));
  OnBoth([] { DEBUG_FLAG().PAUSEAI = false; });
  EXPECT_TRUE(On(mate, [&] { return companionOf(theirs)->IsRunHere(); }));
  ExpectAgreement();

  On(mate, [&] { Lose(healer, 1e9); });
  Both(90);
  EXPECT_FALSE(companionOf(theirs) || On(mate, [&] { return companionOf(theirs); }));
  On(mate, [] { stage::Leave(stage::LeaveFrom::Exit); });
  Both(150);
  EXPECT_TRUE(companionOf(mine));
  EXPECT_THAT(ObjsOf(ObjKind::Mercenary), testing::SizeIs(1));
}

TEST_F(SharedStageTest, AGateOpensForAllOnceItsPackHasFallen) {
  constexpr int kCorridor = 14001;
  const auto isShut = [] { return host().world.GetBlock(1664, 2368) == 1; };
  const auto isInWall = [](const clsSceneObj* companion) {
    return host().world.Blocked(companion->GetPosition().x, companion->GetPosition().z);
  };
  LogInBoth("level20", "level15");
  for (Player* const player : {static_cast<Player*>(this), &mate}) {
    On(*player, [] { for_caller().Send("s_wizcmd", {"$stage " + std::to_string(kCorridor)}); });
    ASSERT_TRUE(BothUntil([&] { return On(*player, IsIn); }));
    Both(30);
    EXPECT_TRUE(On(*player, isShut));
    On(*player, [&] { EXPECT_TRUE(std::ranges::none_of(ObjsOf(ObjKind::Mercenary), isInWall)); });
  }
  ASSERT_TRUE(FightUntil([&] { return !isShut(); }));
  Both(10);
  EXPECT_FALSE(On(mate, isShut));
}

TEST_F(SharedStageTest, OnlyWhoHasReachedTheGreenCircleIsSparedByTheDome) {
  for (Player* const player : {static_cast<Player*>(this), &mate}) {
    On(*player, [&] {
      player->Write("maps/110", R"(use "setting/shared/mapParts"
      PlayerAppearInfo = { entry(1536, 1450), entry(1536, 2200) }, AreaInfo = { [1] = {} },
      MonsterInfo = { one(1, 79119, 1536, 1500), one(1, 79120, 1536, 1800), one(1, CRATE, 1900, 1800) })");
    });
  }
  Enter(*this, mate);
  const auto share = [] { return HeroFighter()->GetHp() / HeroFighter()->GetMaxHp(); };
  EXPECT_TRUE(BothUntil([&] { return On(mate, share) < 1; }, 30 * 30));
  Both(30);
  EXPECT_NEAR(On(mate, share), 2.0 / 3, 0.02);
  EXPECT_EQ(share(), 1);
}

// The one who runs the monsters works out what the other's blows do to them.
TEST_F(SharedStageTest, EachKnowsWhatTheOtherHasPractised) {
  LogInBoth();
  for_caller().Send("s_mercenary_skill_upgrade", {35010, 1005});
  On(mate, [] { for_caller().Send("s_mercenary_skill_upgrade", {35012, 1205}); });
  Both(20);
  Enter(*this, mate);
  const ObjUid mine = HeroFighter()->GetObjUid(),
               theirs = ToObjUid(On(mate, [] { return UserMgr().HEROUID; }));
  using Levels = std::unordered_map<int, int>;
  OnBoth([&] {
    EXPECT_EQ(AsPlayer(FindFighter(mine))->CombatSkillInfo, (Levels{{1005, 2}}));
    EXPECT_EQ(AsPlayer(FindFighter(theirs))->CombatSkillInfo, (Levels{{1205, 2}}));
  });
}

TEST_F(SharedStageTest, WhoComesFirstIsToldThatAPartnerIsAwaited) {
  const auto enter = [this](Player& player) {
    On(player, [] { for_caller().Send("s_start_chapterstage", {kRing, 0}); });
    ASSERT_TRUE(BothUntil([&] { return On(player, IsIn); }));
    Both(30);
  };
  LogInBoth();
  enter(*this);
  EXPECT_TRUE(Shows("等待队友加入"));
  enter(mate);
  EXPECT_FALSE(Shows("等待队友加入") || mate.Shows("等待队友加入"));
}

TEST_F(SharedStageTest, KeysRestUnderThePauseFrameThoughTheFightGoesOn) {
  Enter(*this, mate);
  const Vec3 before = HeroFighter()->GetPosition();
  for (const bool isOpen : {true, false}) {
    isOpen ? CurBattle()->frames().ShowExitFrame() : CurBattle()->frames().HideExitFrame();
    for (const int key : {'W', 'H'}) {
      client.host.Inject(input::KeyInput{key, true});
      Both(5);
      EXPECT_EQ(HeroFighter()->GetState() == ActState::Idle, isOpen);
      client.host.Inject(input::KeyInput{key, false});
      Both(20);
    }
    EXPECT_EQ(HeroFighter()->GetPosition() == before, isOpen);
  }
}

TEST_F(SharedStageTest, AutoBattleEndsItAgainstWhateverIsCalledUp) {
  Enter(*this, mate);
  for (const int id : {6, 7, 11, 10061}) {
    for_caller().Send("s_client_create_monster",
                      {UserMgr().HEROUID, id, 1'536'000, 1'900'000, 1, 1, 0, 0});
  }
  OnBoth([] { AsPlayer(HeroFighter())->EnableAutoFight(true); });
  ASSERT_TRUE(AreBoth(IsDecided, 300 * 30)) << testing::PrintToString(Standing());
  EXPECT_EQ(Standing(), On(mate, Standing));
}

TEST_F(SharedStageTest, GunAndLineAreSeenAndFeltByAll) {
  Enter(*this, mate);
  const ObjUid theirs = On(mate, [] { return HeroFighter()->GetObjUid(); });
  clsBaseFighter& seen = *FindFighter(theirs);
  const auto press = [this](int key, bool isDown) {
    mate.client.host.Inject(input::KeyInput{key, isDown});
  };
  const auto tap = [&](int key) {
    press(key, true);
    Both(2);
    press(key, false);
  };
  const auto dealt = [=] { return CombatDataOf(FindFighter(theirs))->GetHurtSum(); };
  On(mate, [] { HeroFighter()->MoveToPos({1536, 0, 1900}); });
  ASSERT_TRUE(BothUntil([] { return Monsters() > 0; }));
  tap(Const::VK_I);
  ASSERT_TRUE(BothUntil([&] { return On(mate, [] { return HeroFighter()->IsRanged(); }); }));
  press(Const::VK_H, true);
  EXPECT_TRUE(BothUntil([&] { return dealt() > 0 && On(mate, dealt) > 0; }));
  EXPECT_TRUE(seen.IsRanged());
  press(Const::VK_H, false);
  ExpectAgreement();
  EXPECT_EQ(dealt(), On(mate, dealt));

  tap(Const::VK_O);
  tap(Const::VK_O);
  EXPECT_TRUE(BothUntil([&] { return ShowsAtItsCentre(seen, "line"_n); }, 60));
  EXPECT_TRUE(BothUntil(
      [&] { return On(mate, [] { return HeroFighter()->GetState() == ActState::ThornLand; }); }));
  Both(90);
  const Vec3 place = On(mate, [] { return HeroFighter()->GetPosition(); });
  EXPECT_LT(GroundDistance(seen.GetPosition(), place), 100);
  ExpectAgreement();
  tap(Const::VK_J);
  EXPECT_TRUE(BothUntil([&] { return !seen.IsRanged(); }, 60));
}

TEST_F(SharedStageTest, MonstersHurtAPlayerWhoDoesNotRunThem) {
  Enter(*this, mate);
  On(mate, [] { HeroFighter()->MoveToPos({1536, 0, 2100}); });
  const auto isHurt = [] { return HeroFighter()->GetHp() < HeroFighter()->GetMaxHp(); };
  EXPECT_TRUE(BothUntil([&] { return On(mate, isHurt); }));
  ExpectAgreement();
}

struct SeenNumbers : HitTest {
  using HitTest::Numbers;
};

TEST_F(SharedStageTest, ABlowHasTheSameNumberForAll) {
  Enter(*this, mate);
  const ObjUid theirs = On(mate, [] { return HeroFighter()->GetObjUid(); });
  HeroFighter()->MoveToPos({1536, 0, 2100});
  ASSERT_TRUE(BothUntil([&] { return Monsters() > 0 && On(mate, Monsters) == Monsters(); }));
  const ObjUid target = ObjsOf(ObjKind::Monster).at(0)->GetObjUid();
  const auto strike = [=](double damage, bool isImitated) {
    HitInfo hit;
    hit.Attacker = FindFighter(theirs);
    hit.AttackerId = theirs;
    hit.Damage = damage;
    hit.IsLocalPerformance = isImitated;
    FindFighter(target)->health.SubHp(hit);
  };
  On(mate, [=] { strike(99, true); });
  strike(123, false);
  Both(10);
  const Lines seen = On(mate, SeenNumbers::Numbers);
  EXPECT_THAT(seen, Contains(HasSubstr("123")));
  EXPECT_THAT(seen, Not(Contains(HasSubstr("99"))));
}

TEST_F(SharedStageTest, AControllerWhoseLinkIsCutComesBackAsAnyPlayer) {
  Enter(mate, *this);
  ASSERT_TRUE(FightUntil([] { return HasKilled(2); }));
  mate.faults.tamper = [this](Name message, std::string& frame) {
    if (message != "c_obj_dead"_n || mate.attempts > 1) return false;
    frame.clear();
    return true;
  };
  ASSERT_TRUE(FightUntil([&] { return mate.attempts == 2; }));
  Both(200);
  ASSERT_TRUE(On(mate, IsIn));
  EXPECT_TRUE(global().IsSyncControl);
  EXPECT_FALSE(On(mate, [] { return global().IsSyncControl; }));
  ExpectAgreement();
  ExpectWinForBoth();

  // The reward is not shown to him a second time.
  ASSERT_TRUE(BothUntil([&] { return mate.Shows("获得金币"); }));
  mate.client.host.dev.CloseSocket();
  Both(15);
  EXPECT_FALSE(BothUntil([&] { return mate.Shows("获得金币"); }, 200));
  EXPECT_TRUE(On(mate, [] { return sceneMgr().IsMainScene(); }));
}

TEST_F(SharedStageTest, TheTableOfWhatEachHasDoneIsTheSameAfterACut) {
  Enter(*this, mate);
  const ObjUid theirs = On(mate, [] { return HeroFighter()->GetObjUid(); });
  On(mate, [] {
    HitInfo heal;
    heal.AttackerId = HeroFighter()->GetObjUid();
    heal.Heal = 77.5;
    HeroFighter()->health.AddHp(heal);
  });
  Both(30);
  On(mate, [&] { mate.client.host.dev.CloseSocket(); });
  EXPECT_TRUE(BothUntil([&] { return !FindFighter(theirs); }));
  ASSERT_TRUE(BothUntil([&] { return FindFighter(theirs) && On(mate, IsIn); }));
  Both(300);
  const auto healed = [=] { return stage::InstMgr().run.CombatStat[theirs].CureNum; };
  EXPECT_EQ(healed(), 78);
  EXPECT_EQ(On(mate, healed), 78);
  EXPECT_THAT(Texts(), Contains("78"));
}

// A phone rings: its game rests, but the link stays open.
TEST_F(SharedStageTest, NobodyWaitsForAControllerThatSleeps) {
  Enter(mate, *this);
  ASSERT_FALSE(global().IsSyncControl);
  EXPECT_TRUE(FramesUntil([] { return Fight(), HasKilled(1); }, 40 * 30));
  ASSERT_TRUE(BothUntil([&] { return mate.attempts == 2; }));
  Both(200);
  ASSERT_TRUE(On(mate, IsIn));
  ExpectAgreement();
  ExpectWinForBoth();
}

TEST_F(SharedStageTest, WhoSleepsWithTheServerKeepsTheLink) {
  Enter(*this, mate);
  mate.Frames(15 * 30);
  client.Step(15'000);
  Both(60);
  EXPECT_TRUE(global().IsSyncControl);
  ExpectAgreement();
}

TEST_F(SharedStageTest, ACutWhileItLoadsKeepsNobodyOut) {
  LogInBoth();
  mate.faults.cuts = [this](Name request) {
    const bool isDue = request == "s_get_sync_attr"_n && mate.attempts == 1;
    return isDue ? Cable::Faults::Cut::BehindServer : Cable::Faults::Cut::None;
  };
  Enter(*this, mate);
  Both(200);
  EXPECT_EQ(mate.attempts, 2);
  EXPECT_FALSE(mate.Shows("请重新登录"));
  ExpectAgreement();
}

TEST_F(SharedStageTest, WhoComesBackIsShownTheWayOn) {
  LogIn();
  for_caller().Send("s_wizcmd", {"$stage 14001"});
  ASSERT_TRUE(BothUntil(IsIn));
  const auto goal = [] {
    return AsPlayer(HeroFighter())->GetCompObj<clsGuideComp>()->GetNearestArea().value();
  };
  const Vec3 first = goal();
  for_caller().Send("s_sync_pos",
                    {UserMgr().HEROUID, wire::Milli(first.x), wire::Milli(first.z), 0, 0});
  ASSERT_TRUE(BothUntil([&] { return goal() != first; }));
  const Vec3 next = goal();
  client.host.dev.CloseSocket();
  Both(200);
  ASSERT_TRUE(IsIn());
  EXPECT_EQ(goal(), next);
}

TEST_F(SharedStageTest, AShrineGivesItsBuffToTheFirstAndAllSeeIt) {
  constexpr int kShrineBuff = 1012;
  constexpr std::string_view kTriggers = "TriggerInfo = {";
  std::string map = *client.host.files.Read("script/setting/maps/110.cfg");
  map.insert(map.find(kTriggers) + kTriggers.size(), R"(
    [2] = { TriggerId = 4, args = { "1012" }, AreaX = 1150, AreaY = 576, AreaRadius = 50 },)");
  Write("maps/110", map);
  Enter(*this, mate);
  const Value first = UserMgr().HEROUID, second = On(mate, [] { return UserMgr().HEROUID; });
  const auto has = [](const Value& uid) {
    return FindFighter(ToObjUid(uid))->HasBuff(kShrineBuff);
  };
  for_caller().Send("s_sync_pos", {first, wire::Milli(1150), wire::Milli(576), 0, 0});
  EXPECT_TRUE(AreBoth([&] { return has(first); }, 90));
  On(mate, [&] {
    for_caller().Send("s_sync_pos", {second, wire::Milli(1150), wire::Milli(576), 0, 0});
  });
  Both(30);
  EXPECT_FALSE(has(second));
}

TEST_F(SharedStageTest, WhoComesBackToABossHearsHisMusic) {
  LogInBoth();
  const Tuned scout(AttrSheet("MONSTER_CFG"_n, "怪物表"_n)[1], "IsBossHpStrand", true);
  Enter(*this, mate);
  const auto hears = [] { return IsIn() && host().audio.Music().event == "music/boss"_n; };
  ASSERT_TRUE(FightUntil([&] { return hears() && On(mate, hears); }));
  mate.client.host.dev.CloseSocket();
  EXPECT_TRUE(BothUntil([&] { return !On(mate, hears); }));
  EXPECT_TRUE(BothUntil([&] { return On(mate, hears); }));
}

TEST_F(SharedStageTest, WhoClosesTheGameBeforeTheWinHasHisRewardAtTheNextLogin) {
  Enter(*this, mate);
  Account& away = *practiceServer().Find(On(mate, [] { return UserMgr().HEROUID; }));
  const double money = away.Get("Money");
  ASSERT_TRUE(FightUntil([] { return HasKilled(1); }));
  On(mate, [] { for_maker().Call("c_close_connection", {"已注销"}); });
  HeroFighter()->OverrideVar("Atk"_n, 1000);  // it has the work of two to do
  ASSERT_TRUE(FightUntil(IsDecided));
  EXPECT_EQ(stage::InstMgr().run.end.IsWon(), true);
  const Tuned full(PracticeServer::Cfg(), "Places"_n, 1);  // but his place is kept
  mate.TapEnter("veteran");
  Both(120);
  EXPECT_GT(away.Get("Money"), money);
  EXPECT_TRUE(mate.Shows("双人擂台已经取胜"));
}

TEST_F(SharedStageTest, WhoStaysRunsTheMonstersOfTheOneWhoLeaves) {
  Enter(mate, *this);
  ASSERT_TRUE(FightUntil([] { return HasKilled(2); }));
  On(mate, [] { stage::Leave(stage::LeaveFrom::Exit); });
  Both(150);
  EXPECT_TRUE(On(mate, [] { return sceneMgr().IsMainScene() && global().Hero; }));
  EXPECT_THAT(ObjsOf(ObjKind::Player), testing::SizeIs(1));
  ASSERT_GT(Monsters(), 0);
  for (const clsSceneObj* const monster : ObjsOf(ObjKind::Monster))
    EXPECT_TRUE(monster->IsRunHere());
  HeroFighter()->OverrideVar("Atk"_n, 1000);  // it has the work of two to do
  ASSERT_TRUE(FightUntil(IsDecided));
  EXPECT_EQ(stage::InstMgr().run.end.IsWon(), true);
}

TEST_F(SharedStageTest, ARevivalAndItsBuffReachBothAndTheStageIsLostWhenAllStayDown) {
  constexpr int kRebornBuff = 1043;
  Enter(*this, mate);
  const Value theirs = On(mate, [] { return UserMgr().HEROUID; });
  const clsBaseFighter& seen = *FindFighter(ToObjUid(theirs));
  On(mate, [&] { Lose(theirs, 1e9); });
  Both(90);
  EXPECT_TRUE(seen.IsDead());
  EXPECT_TRUE(mate.Shows("等待队友获胜，或立即复活"));
  On(mate, [] { for_caller().Send("s_hero_reborn", {kRing, 1}); });
  Both(20);
  EXPECT_TRUE(seen.IsAlive());
  EXPECT_TRUE(seen.HasBuff(kRebornBuff));
  EXPECT_TRUE(seen.GetNoHurt());
  ExpectAgreement();
  EXPECT_FALSE(seen.HasBuff(kRebornBuff) || seen.GetNoHurt());

  On(mate, [&] { Lose(theirs, 1e9); });
  Lose(UserMgr().HEROUID, 1e9);
  Both(90);
  EXPECT_TRUE(mate.Shows("全员倒下，无人尽快复活就会失败"));
  ASSERT_TRUE(AreBoth(IsDecided, 900));
  EXPECT_EQ(stage::InstMgr().run.end.IsWon(), false);
}

TEST_F(SharedStageTest, WhoLiesThereAtTheWinHasUsedNoRevival) {
  Enter(*this, mate);
  On(mate, [] { Lose(UserMgr().HEROUID, 1e9); });
  HeroFighter()->OverrideVar("Atk"_n, 1000);  // it has the work of two to do
  ASSERT_TRUE(FightUntil([&] { return IsDecided() && On(mate, IsDecided); }));
  EXPECT_THAT(On(mate, [] { return stage::InstMgr().run.Condition; }), testing::Contains(2));
}

TEST_F(SharedStageTest, EveryBuffComesAndGoesOnBothAndLeavesNothingHeld) {
  Enter(*this, mate);
  clsBaseFighter& hero = *HeroFighter();
  const ObjUid uid = hero.GetObjUid();
  const auto state = [uid] {
    const clsBaseFighter& it = *FindFighter(uid);
    return Line("",
                {it.GetAtk(), it.GetDefRate(), it.GetMaxHp(), it.GetWalkSpeed(), it.GetNoHurt()});
  };
  const std::string plain = state();
  int changing = 0;
  for (const BuffRow& row : BuffRow::kTable) {
    const BuffLevelRow& level = row.AtLevel(1);
    if (!level.EventOnCreate || level.EventOnClientCreate || level.EventOnUpdate) continue;
    for (int i = 0; i < 2; ++i) hero.AddOwnBuff(row.id);
    Both(6);
    ASSERT_EQ(state(), On(mate, state)) << row.id;
    changing += state() != plain;
    hero.GetBuffMgr().DelBuffById(BuffReason::kAsked, row.id);
    Both(6);
    ASSERT_EQ(On(mate, state), plain) << row.id;
  }
  EXPECT_GT(changing, 10);
  EXPECT_EQ(Standing(), On(mate, Standing));
}

// Of some the giver says whom they work on or how much; the others start a skill, hide the weapons,
// and kill at the end of their time.
TEST_F(SharedStageTest, ABuffDoesInCompanyWhatItDoesAlone) {
  const auto worth = [this](int StageId) {
    EnterStage(StageId);
    DEBUG_FLAG().PAUSEAI = true;
    Seconds(1);
    clsBaseFighter& hero = *HeroFighter();
    HitInfo loss;
    loss.Damage = hero.GetMaxHp() / 2;
    hero.health.SubHp(loss);
    Lines gains;
    for (const int buff : {10101, 1041, 1128, 10098, 926, 1225, 10084}) {
      Seconds(0.5);
      const double before = hero.GetHp();
      hero.GetBuffMgr().AddBuff(
          buff,
          {.CasterFid = hero.GetObjUid(), .ObjList = {hero.GetObjUid()}, .DefencePercent = 20});
      Seconds(4.5);
      gains.push_back(Line("", {buff, std::round(1000 * (hero.GetHp() - before) / hero.GetMaxHp()),
                                hero.GetByName("AllDamageReduce"), hero.weapons.m_IsHideWeapon}));
      hero.GetBuffMgr().DelBuffById(BuffReason::kAsked, buff);
    }
    return gains;
  };
  EXPECT_EQ(worth(kRing), worth(kBareStage));
}

TEST_F(SharedStageTest, NobodySpeaksForAFighterThatItDoesNotRunOrDeclaresAWin) {
  Enter(*this, mate);
  const Value mine = UserMgr().HEROUID;
  const Vec3 place = HeroFighter()->GetPosition();
  const double money = On(mate, [] { return UserMgr().Hero()->GetMoney(); });
  On(mate, [&] {
    Lose(mine, 10);
    for_caller().Send("s_move_to_pos", {mine, 1'000'000, 700'000, 0, 0});
    for_caller().Send("s_nobj_die", {mine});
    for_caller().Send("s_finish_stage", {kRing, 1, 3});
  });
  Both(30);
  EXPECT_EQ(HeroFighter()->GetHp(), HeroFighter()->GetMaxHp());
  EXPECT_EQ(HeroFighter()->GetPosition(), place);
  EXPECT_EQ(On(mate, [] { return UserMgr().Hero()->GetMoney(); }), money);
}

}  // namespace
