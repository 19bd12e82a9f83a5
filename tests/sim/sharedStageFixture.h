#pragma once

#include "base/const.h"
#include "combat/battle/stage/leave.h"
#include "combat/battle/statistics/combatDataComp.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"
#include "combat/skill/combatMgr.h"
#include "core/math.h"
#include "host/scene/effect.h"
#include "sim/stageFixture.h"
#include "world/object/ground.h"
#include "world/overhead/hpStrandComp.h"

// Two clients, of which the own one has the server. Who enters first runs the monsters.
class SharedStageTest : public StageTest {
 protected:
  static constexpr int kRing = 110;

  SharedStageTest() {
    mate.client.host.time.FixSeed(2);
    mate.client.host.link.SetDial([this](const std::string&, int) {
      ++mate.attempts;
      const auto [here, there] = MakeWirePair();
      On(*this, [&wire = there] { practiceServer().Take(wire); });
      return std::make_shared<Cable>(here, mate.faults);
    });
    mate.faults.delay = 3;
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
  template <class Step>
  void OnBoth(Step step) {
    for (Player* const player : {static_cast<Player*>(this), &mate}) On(*player, step);
  }
  template <class Holds>
  bool AreBoth(Holds holds, int most = 900) {
    return BothUntil([&] { return holds() && On(mate, holds); }, most);
  }

  void LogInBoth(const std::string& mine = "guest", const std::string& theirs = "veteran") {
    LogIn(mine);
    mate.TapEnter(theirs);
    Both(120);
  }
  static bool IsIn() {
    return stage::InstMgr().GetCurrentId() && !loading().IsLoading() && HeroFighter();
  }
  void Enter(Player& first, Player& second) {
    if (!UserMgr().Hero()) LogInBoth();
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
  static bool ShowsAtItsCentre(const clsBaseFighter& fighter, Name clip) {
    return std::ranges::any_of(fighter.sockets.GetCenterNode()->Children(),
                               [clip](const SceneNode* hung) {
                                 const auto* const effect = dynamic_cast<const Effect*>(hung);
                                 return effect && effect->ClipName() == clip;
                               });
  }
  static bool IsDecided() { return stage::InstMgr().run.end.IsWon().has_value(); }
  static bool HasKilled(int count) {
    return IsIn() && HeroCombatData()->GetAllMonsterKill() >= count;
  }

  // A monster that has fallen leaves each client in its own time.
  static Lines Standing() {
    Lines fighters;
    roster().ForEach([&](clsBaseFighter& fighter) {
      if (fighter.IsMonster() && fighter.IsDead()) return;
      const auto* const bar = fighter.GetCompObj<clsHpStrandComp>();
      const bool showsBar = fighter.IsMonster() && bar && bar->IsShow();
      fighters.push_back(Line(
          "", {fighter.GetUid(), fighter.GetHp(), fighter.GetMaxHp(), fighter.IsDead(), showsBar}));
    });
    std::ranges::sort(fighters);
    return fighters;
  }
  // Once all that is under way has arrived.
  void ExpectAgreement() {
    OnBoth([] {
      HeroFighter()->SetMoveCmd({});
      CurBattle()->ai.StopAllAi();
    });
    Both(120);
    EXPECT_EQ(Standing(), On(mate, Standing));
    OnBoth([] { CurBattle()->ai.ResumeAllAi(); });
  }
  void ExpectWinForBoth() {
    ASSERT_TRUE(FightUntil([&] { return IsDecided() && On(mate, IsDecided); }));
    EXPECT_EQ(stage::InstMgr().run.end.IsWon(), true);
    EXPECT_EQ(On(mate, [] { return stage::InstMgr().run.end.IsWon(); }), true);
    // Each with a companion. Imps may outlive their summoner.
    EXPECT_THAT(Standing(), testing::SizeIs(testing::Ge(4)));
    BothUntil([&] { return Standing() == On(mate, Standing); }, 30);  // the last heal is on its way
    EXPECT_EQ(Standing(), On(mate, Standing));
  }

  void ReturnToRoom() {
    OnBoth([] { stage::Leave(stage::LeaveFrom::Stars); });
    EXPECT_TRUE(AreBoth([] { return sceneMgr().IsMainScene() && uiMgr().IsUiShow("TeamView"); }));
  }

  static void Lose(const Value& Uid, double amount) {
    const Table loss{{"SubUid", Uid}, {"AttackerUid", Uid}, {"SubValue", amount}};
    for_caller().Send("s_sub_hp", {Table::List({loss})});
  }

  Player mate;
};
