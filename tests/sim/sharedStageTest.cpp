#include "base/const.h"
#include "combat/battle/stage/leave.h"
#include "combat/battle/statistics/combatDataComp.h"
#include "combat/buff/buffMgr.h"
#include "combat/fighter/monster.h"
#include "combat/fighter/player.h"
#include "combat/fighter/roster.h"
#include "combat/skill/combatMgr.h"
#include "combat/skill/skillInfo.h"
#include "core/math.h"
#include "sim/stageFixture.h"
#include "world/object/ground.h"

namespace {

// The guest, whose client has the server, and the veteran. Who enters first runs the monsters.
class SharedStageTest : public StageTest {
 protected:
  static constexpr int kRing = 110;

  SharedStageTest() {
    LogIn();
    mate.client.host.time.FixSeed(2);
    mate.client.host.link.SetDial([this](const std::string&, int) {
      ++mate.attempts;
      const auto [here, there] = MakeWirePair();
      On(*this, [&wire = there] { practiceServer().Take(wire); });
      return std::make_shared<Cable>(here, mate.faults);
    });
    mate.faults.delay = 3;
    mate.TapEnter("veteran");
    Both(120);
  }
  ~SharedStageTest() override { EXPECT_THAT(mate.errors, IsEmpty()); }

  template <class Step>
  static std::invoke_result_t<Step> On(Player& player, Step step) {
    const Client::Scope there(player.client);
    return step();
  }
  void Both(int frames) {
    for (int frame = 0; frame < frames; ++frame) {
      Frames();
      mate.Frames();
    }
  }
  template <class Holds>
  bool BothUntil(Holds holds, int most = 600) {
    for (int frame = 0; frame < most && !holds(); ++frame) Both(1);
    return holds();
  }

  static bool IsIn() {
    return stage::InstMgr().GetCurrentId() == kRing && !loading().IsLoading() && HeroFighter();
  }
  void Enter(Player& first, Player& second) {
    for (Player* const player : {&first, &second}) {
      On(*player, [] { for_caller().Send("s_start_chapterstage", {kRing, 0}); });
      ASSERT_TRUE(BothUntil([&] { return On(*player, IsIn); }));
    }
    Both(30);
  }

  // One frame of a player who walks up to the nearest enemy and attacks it.
  static void Fight() {
    if (!IsIn() || !HeroFighter()->IsAlive()) return;
    clsBaseFighter& hero = *HeroFighter();
    std::optional<Vec3> goal;
    roster().ForEach([&](const clsBaseFighter& other) {
      const auto away = [&](const Vec3& place) {
        return GroundDistance(hero.GetPosition(), place);
      };
      if (!hero.IsAvailableTarget(TargetType::Enemy, &other)) return;
      if (!goal || away(other.GetPosition()) < away(*goal)) goal = other.GetPosition();
    });
    const Vec3 place = goal.value_or(Vec3{1536, 0, 1900});
    const double direction = math::Point2Rotation(hero.GetPosition(), place);
    const bool isThere = GroundDistance(hero.GetPosition(), place) < 200;
    hero.SetMoveCmd(isThere ? std::nullopt : std::optional(direction));
    if (!isThere || !goal) return;
    if (hero.IsIdle()) hero.SetRotationY(direction + Const::PI);
    CombatMgr::CastSkill(hero, SkillSlot::BaseSkill);
  }
  template <class Holds>
  bool FightUntil(Holds holds) {
    return BothUntil([&] { return Fight(), On(mate, Fight), holds(); }, 300 * 30);
  }
  static int Monsters() { return IsIn() ? static_cast<int>(ObjsOf(ObjKind::Monster).size()) : 0; }
  static bool IsDecided() { return stage::InstMgr().run.isWon.has_value(); }
  static bool HasKilled(int count) {
    return IsIn() && HeroCombatData()->GetAllMonsterKill() >= count;
  }

  // A monster that has fallen leaves each client in its own time.
  static Lines Standing() {
    Lines fighters;
    roster().ForEach([&](const clsBaseFighter& fighter) {
      if (fighter.IsMonster() && fighter.IsDead()) return;
      fighters.push_back(
          Line("", {fighter.GetUid(), fighter.GetHp(), fighter.GetMaxHp(), fighter.IsDead()}));
    });
    std::ranges::sort(fighters);
    return fighters;
  }
  // Once all that is under way has arrived.
  void ExpectAgreement() {
    for (Player* const player : {static_cast<Player*>(this), &mate}) {
      On(*player, [] {
        HeroFighter()->SetMoveCmd({});
        CurBattle()->ai.StopAllAi();
      });
    }
    Both(120);
    EXPECT_EQ(Standing(), On(mate, Standing));
    for (Player* const player : {static_cast<Player*>(this), &mate}) {
      On(*player, [] { CurBattle()->ai.ResumeAllAi(); });
    }
  }
  void ExpectWinForBoth() {
    ASSERT_TRUE(FightUntil([&] { return IsDecided() && On(mate, IsDecided); }));
    EXPECT_EQ(stage::InstMgr().run.isWon, true);
    EXPECT_EQ(On(mate, [] { return stage::InstMgr().run.isWon; }), true);
    EXPECT_THAT(Standing(), testing::SizeIs(2));
    EXPECT_EQ(Standing(), On(mate, Standing));
  }

  static void Lose(const Value& Uid, double amount) {
    const Table loss{{"SubUid", Uid}, {"AttackerUid", Uid}, {"SubValue", amount}};
    for_caller().Send("s_sub_hp", {Table::List({loss})});
  }

  Player mate;
};

TEST_F(SharedStageTest, TwoFightToTheEndAndAgreeAllTheWay) {
  Enter(*this, mate);
  const double money = UserMgr().Hero()->GetMoney();
  const ObjUid mine = HeroFighter()->GetObjUid(),
               theirs = ToObjUid(On(mate, [] { return UserMgr().HEROUID; }));
  EXPECT_EQ(FindFighter(theirs)->GetHp(), FindFighter(theirs)->GetMaxHp());
  EXPECT_TRUE(global().IsSyncControl);
  EXPECT_FALSE(On(mate, [] { return global().IsSyncControl; }));

  for (const int kills : {1, 4, 7, 10}) {
    ASSERT_TRUE(FightUntil([&] { return HasKilled(kills); }));
    ExpectAgreement();
    roster().ForEach([&](const clsBaseFighter& here) {
      const Vec3 there = On(mate, [&] {
        return here.IsDead() ? here.GetPosition() : FindFighter(here.GetObjUid())->GetPosition();
      });
      // A stagger that only one client has imitated lasts until the next move.
      EXPECT_LT(GroundDistance(here.GetPosition(), there), 200) << here.GetName();
    });
  }
  ExpectWinForBoth();
  for (const ObjUid uid : {mine, theirs}) {
    const auto dealt = [uid] { return CombatDataOf(FindFighter(uid))->GetHurtSum(); };
    EXPECT_GT(dealt(), 0);
    EXPECT_EQ(dealt(), On(mate, dealt));
  }
  EXPECT_GT(UserMgr().Hero()->GetMoney(), money);
}

TEST_F(SharedStageTest, AutoBattleEndsItAgainstWhateverIsCalledUp) {
  Enter(*this, mate);
  for (const int id : {6, 7, 11, 10061}) {
    for_caller().Send("s_client_create_monster",
                      {UserMgr().HEROUID, id, 1'536'000, 1'900'000, 1, 1, 0, 0});
  }
  for (Player* const player : {static_cast<Player*>(this), &mate}) {
    On(*player, [] { AsPlayer(HeroFighter())->EnableAutoFight(true); });
  }
  ASSERT_TRUE(BothUntil([&] { return IsDecided() && On(mate, IsDecided); }, 300 * 30))
      << testing::PrintToString(Standing());
  EXPECT_EQ(Standing(), On(mate, Standing));
}

TEST_F(SharedStageTest, MonstersHurtAPlayerWhoDoesNotRunThem) {
  Enter(*this, mate);
  On(mate, [] { HeroFighter()->MoveToPos({1536, 0, 2100}); });
  const auto isHurt = [] { return HeroFighter()->GetHp() < HeroFighter()->GetMaxHp(); };
  EXPECT_TRUE(BothUntil([&] { return On(mate, isHurt); }));
  ExpectAgreement();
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
  ASSERT_TRUE(FightUntil(IsDecided));
  EXPECT_EQ(stage::InstMgr().run.isWon, true);
}

TEST_F(SharedStageTest, ARevivalAndItsBuffReachBothAndTheStageIsLostWhenAllStayDown) {
  constexpr int kRebornBuff = 1043;
  Enter(*this, mate);
  const Value theirs = On(mate, [] { return UserMgr().HEROUID; });
  const clsBaseFighter& seen = *FindFighter(ToObjUid(theirs));
  On(mate, [&] { Lose(theirs, 1e9); });
  Both(90);
  EXPECT_TRUE(seen.IsDead());
  On(mate, [] { for_caller().Send("s_hero_reborn", {kRing, 1}); });
  Both(20);
  EXPECT_TRUE(seen.IsAlive());
  EXPECT_TRUE(seen.HasBuff(kRebornBuff));
  EXPECT_TRUE(seen.GetNoHurt());
  ExpectAgreement();
  EXPECT_FALSE(seen.HasBuff(kRebornBuff) || seen.GetNoHurt());

  On(mate, [&] { Lose(theirs, 1e9); });
  Lose(UserMgr().HEROUID, 1e9);
  ASSERT_TRUE(BothUntil([&] { return IsDecided() && On(mate, IsDecided); }, 900));
  EXPECT_EQ(stage::InstMgr().run.isWon, false);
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
