// The monsters and bosses of the package's stages, each at what it is there for.

#include <functional>

#include "combat/ai/aiFixture.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/fighter/partData.h"
#include "combat/skill/combatMgr.h"
#include "record/sheetRows.h"

namespace {

constexpr int kBestiaryMinute = 60 * Const::FPS;

class BestiaryTest : public AiTest {
 public:
  static int Count(int Id) {
    int count = 0;
    roster().ForEach(
        [&](const clsBaseFighter& one) { count += one.GetId() == Id && !one.IsDead(); });
    return count;
  }
  bool Soon(const std::function<bool()>& holds) { return FramesUntil(holds, kBestiaryMinute); }
  bool HurtsTheHero() {
    return Soon([before = Hero().GetHp()] { return Hero().GetHp() < before; });
  }
  bool Uses(const clsMonster& monster, int AiSkillId) {
    return Soon([&] {
      return AiOf(monster).attack.IsUsingSkill() &&
             AiOf(monster).GetCurSkill()->GetId() == AiSkillId;
    });
  }
  bool Warns() {
    return Soon([] { return Hero().targets.IsInWarningArea().Alive(); });
  }
  static void Wound(clsMonster& monster, double share) {
    monster.SetHp(monster.GetMaxHp() * share);
  }
  // The hero walks up to it and swings until that holds.
  bool HacksUntil(const Ref<clsMonster>& monster, const std::function<bool()>& holds) {
    return Soon([&] {
      if (monster && Hero().GetState() == ActState::Idle) {
        Hero().SetPosition(monster->PointAhead(monster->GetRadius() + 120));
        Hero().turning.FaceTo(*monster, true);
        CombatMgr::CastSkill(Hero(), SkillSlot::BaseSkill);
      }
      return holds();
    });
  }

  void Strikes(clsMonster&) { EXPECT_TRUE(HurtsTheHero()); }
  void WarnsAndStrikes(clsMonster&) { EXPECT_TRUE(Warns() && HurtsTheHero()); }
  void StrikesBehindIt(clsMonster& emitter) {
    emitter.SetRotationY(emitter.GetRotationY() + Const::PI);
    WarnsAndStrikes(emitter);
  }
  void SparesWhoeverIsInTheGreenCircle(clsMonster& dome) {
    constexpr int kDome = 79120, kCircle = 79119;
    const double full = Hero().GetHp();
    const Ref<clsMonster> first = &dome;
    EXPECT_TRUE(Soon([&] { return !first; }));
    EXPECT_NEAR(Hero().GetHp(), full * 2 / 3, full / 100);
    Hero().SetHp(full);
    const Ref<clsMonster> second = &Spawn(kDome, {0, 900});
    const Ref<clsMonster> circle = &Spawn(kCircle, {0, 200});
    EXPECT_TRUE(Soon([&] { return !second; }));
    EXPECT_EQ(Hero().GetHp(), full);
    EXPECT_TRUE(Soon([&] { return !circle; }));
  }
  void ShieldsItsSmithForAWhile(clsMonster& frame) {
    constexpr int kSmith = 70303, kShielded = 79132;
    const clsMonster& smith = SpawnDummy({300, 600}, kSmith);
    const Ref<clsMonster> left = &frame;
    EXPECT_TRUE(Soon([&] { return smith.HasBuff(kShielded); }));
    EXPECT_TRUE(Soon([&] { return !left && !smith.HasBuff(kShielded); }));
  }
  template <int Called>
  void CallsTwo(clsMonster&) {
    EXPECT_TRUE(Soon([] { return Count(Called) == 2; }));
  }
  void LeavesTwoThatBurst(clsMonster& keeper) {
    constexpr int kImage = 29024;
    keeper.SetHp(1);
    EXPECT_TRUE(HacksUntil(&keeper, [] { return Count(kImage) == 2; }));
    EXPECT_TRUE(Warns() && Soon([] { return Count(kImage) == 0; }));
  }
  void StrikesFromAfar(clsMonster& beast) {
    EXPECT_TRUE(HurtsTheHero());
    EXPECT_GT(Apart(beast, Hero()), 1500);
  }

  bool LeavesTheHeroAlone() {
    const double before = Hero().GetHp();
    return !FramesUntil([&] { return Hero().GetHp() < before; }, 10 * Const::FPS);
  }
  void StrikesOnceItIsStruck(clsMonster& calm) {
    EXPECT_TRUE(LeavesTheHeroAlone());
    EXPECT_TRUE(HacksUntil(&calm, [&] { return calm.GetHp() < calm.GetMaxHp(); }));
    EXPECT_TRUE(HurtsTheHero());
  }
  void StrikesOnceOthersFight(clsMonster& calm) {
    EXPECT_TRUE(LeavesTheHeroAlone());
    const Ref<clsMonster> scout = &Spawn(kMelee, {0, 400});
    EXPECT_TRUE(Soon([&] { return AiOf(calm).GetStatus() == AiStatus::Fight; }));
    simulation().OnObjDie(scout->GetObjUid());
    EXPECT_TRUE(HurtsTheHero());
  }
  void JumpsAndStrikesFromAbove(clsMonster& leaper) {
    EXPECT_TRUE(Soon([&] { return leaper.IsInAir() && AiOf(leaper).attack.IsUsingSkill(); }));
    EXPECT_TRUE(Soon([&] { return !leaper.IsInAir(); }) && HurtsTheHero());
  }
  void KeepsAwayAndShoots(clsMonster& archer) {
    ASSERT_TRUE(Soon([&] { return Apart(archer, Hero()) > 500; }));
    EXPECT_TRUE(HurtsTheHero());
    EXPECT_GT(Apart(archer, Hero()), 500);
  }
  void FiresFromItsPlace(clsMonster& turret) {
    const Vec3 place = turret.GetPosition();
    EXPECT_TRUE(HurtsTheHero() && HurtsTheHero());
    EXPECT_EQ(turret.GetPosition(), place);
  }
  void Dives(clsMonster& burrower) {
    EXPECT_TRUE(Soon([&] { return burrower.burrow.IsDunLandState(); }));
    EXPECT_TRUE(HurtsTheHero());
  }
  void Summons(clsMonster&) {
    EXPECT_TRUE(Soon([] { return Count(13) == 3; }));
  }
  void Explodes(clsMonster& bomb) {
    const Ref<clsMonster> left = &bomb;
    EXPECT_TRUE(HurtsTheHero() && Soon([&] { return !left; }));
  }
  void ExplodesAfterTenSeconds(clsMonster& bomb) {
    EXPECT_TRUE(LeavesTheHeroAlone());
    Explodes(bomb);
  }
  void HarmsAllSides(clsMonster& bomb) {
    const clsMonster& other = SpawnDummy({500, 900});
    Explodes(bomb);
    EXPECT_LT(other.GetHp(), other.GetMaxHp());
  }
  void MakesTheGroundStrikeBack(clsMonster&) {
    constexpr int kAftershock = 79149;
    EXPECT_TRUE(Soon([] { return Count(kAftershock) == 1; }) && Warns() && HurtsTheHero());
  }
  void TramplesAndIsGone(clsMonster& hazard) {
    const Ref<clsMonster> left = &hazard;
    EXPECT_TRUE(Warns() && HurtsTheHero());
    EXPECT_TRUE(Soon([&] { return !left; }));
  }
  void LeapsAndStrikes(clsMonster& leaper) {
    EXPECT_TRUE(Reaches(leaper, AiAttack::Phase::Leap) && HurtsTheHero());
  }
  void Stuns(clsMonster&) {
    EXPECT_TRUE(Soon([] { return Hero().GetState() == ActState::Stun; }));
  }
  void StrikesAndRunsAgain(clsMonster& runner) {
    for (const AiStatus next : {AiStatus::Flee, AiStatus::Fight, AiStatus::Flee}) {
      EXPECT_TRUE(Soon([&] { return AiOf(runner).GetStatus() == next; }));
    }
    EXPECT_TRUE(HurtsTheHero());
  }
  void RunsAndLeavesForGood(clsMonster& thief) {
    const Ref<clsMonster> left = &thief;
    EXPECT_TRUE(Soon([&] { return AiOf(thief).GetStatus() == AiStatus::Flee; }));
    EXPECT_TRUE(Soon([&] { return !left; }));
  }
  void HealsItself(clsMonster& priest) {
    EXPECT_TRUE(HurtsTheHero());
    Wound(priest, 0.4);
    EXPECT_TRUE(Soon([&] { return priest.GetHp() > priest.GetMaxHp() / 2; }));
  }
  void Heals(clsMonster&) {
    clsMonster& ally = SpawnDummy({500, 900});
    Wound(ally, 0.2);
    EXPECT_TRUE(Soon([&] { return ally.GetHp() > ally.GetMaxHp() / 2; }));
  }
  void MakesWholeWhoIsAround(clsMonster& core) {
    clsMonster& ally = SpawnDummy({300, 900});
    Wound(ally, 0.2);
    const Ref<clsMonster> left = &core;
    EXPECT_TRUE(Soon([&] { return !left; }));
    EXPECT_EQ(ally.GetHp(), ally.GetMaxHp());
  }
  template <int Help>
  void HelpsWhoIsNear(clsMonster& elite) {
    const clsMonster& ally = SpawnDummy({100, 600});
    EXPECT_TRUE(Soon([&] { return ally.HasBuff(Help); }));
    simulation().OnObjDie(elite.GetObjUid());
    EXPECT_TRUE(Soon([&] { return !ally.HasBuff(Help); }));
  }
  void BreaksWhenStruck(clsMonster& crate) {
    const Ref<clsMonster> left = &crate;
    Give(crate, {{"MaxHp", 100000}, {"Hp", 100000}});
    ASSERT_FALSE(FramesUntil([&] { return !left; }, 150));
    EXPECT_TRUE(HacksUntil(left, [&] { return !left; }));
  }

  // The second one has the model of the first, out of the pool.
  void LosesItsParts(clsMonster& first) {
    constexpr int kLeftGun = 1200107, kGunSkill = 4, kPlainBlow = 71005;
    const Vec3 middle = Hero().GetPosition();
    Ref<clsMonster> boss = &first;
    for (int round = 0; round < 2; ++round) {
      Give(*boss, {{"MaxHp", 100000}, {"Hp", 100000}});
      EXPECT_TRUE(Warns());
      const clsPartData& gun = *boss->parts.GetPartById(kLeftGun);
      ASSERT_TRUE(HacksUntil(boss, [&] { return gun.GetIsBroken(); })) << round;
      Hero().SetPosition(middle);  // from where no way may lead to him
      EXPECT_FALSE(Uses(*boss, kGunSkill));
      EXPECT_TRUE(Uses(*boss, kPlainBlow));
      boss->SelfDestroy();
      Frames(30);
      boss = &Spawn(12010, {0, 500});
    }
    EXPECT_TRUE(Uses(*boss, kGunSkill));
  }
  void LosesItsHornAndTheBrowWithIt(clsMonster& boss) {
    constexpr int kHorn = 1200405, kBrow = 1200406, kForeleg = 1200407, kGore = 66, kStamp = 67;
    Give(boss, {{"MaxHp", 10000000}, {"Hp", 10000000}});
    clsPartData& horn = *boss.parts.GetPartById(kHorn);
    horn.SetHp(1);
    EXPECT_TRUE(Uses(boss, kGore));
    ASSERT_TRUE(HacksUntil(&boss, [&] { return horn.GetIsBroken(); }));
    EXPECT_TRUE(boss.parts.GetPartById(kBrow)->GetIsBroken());
    EXPECT_FALSE(boss.parts.GetPartById(kForeleg)->GetIsBroken());
    EXPECT_TRUE(boss.GetEntity()->Element("horn_stump")->visible);
    EXPECT_FALSE(Uses(boss, kGore));
    EXPECT_TRUE(Uses(boss, kStamp));
  }
  void RainsRockets(clsMonster& boss) {
    constexpr int kRockets = 5;
    EXPECT_TRUE(Uses(boss, kRockets));
    EXPECT_TRUE(Warns() && HurtsTheHero());
  }
  void SaysWhomItWants(clsMonster&) {
    EXPECT_TRUE(Soon([this] { return Shows("旅人，接我一剑！"); }));
  }
  void BitesAndHolds(clsMonster&) {
    EXPECT_TRUE(Soon([] { return Hero().GetState() == ActState::Caught; }));
  }
  void ChangesItsBlades(clsMonster& boss) {
    ASSERT_TRUE(Soon([] { return Count(10112) + Count(10113) + Count(10114) == 3; }));
    EXPECT_TRUE(Uses(boss, 1011006));  // only while it is quick
    Wound(boss, 0.4);
    EXPECT_TRUE(Soon([] { return Count(10112) + Count(10113) + Count(10114) == 0; }));
    EXPECT_TRUE(Soon([] { return Count(10115) + Count(10117) + Count(10118) == 3; }));
    EXPECT_TRUE(Uses(boss, 1011009) && Soon([] { return Count(10116) == 1; }));
    EXPECT_TRUE(Soon([] { return Count(10116) == 0; }));
  }
  void CallsSpiritsThatHealIt(clsMonster& boss) {
    constexpr int kSpirit = 79005;
    EXPECT_FALSE(Soon([] { return Count(kSpirit) > 0; }));
    Wound(boss, 0.4);
    EXPECT_TRUE(Soon([] { return Count(kSpirit) == 3; }));
    EXPECT_TRUE(Soon([&] { return boss.GetHp() > boss.GetMaxHp() * 0.45; }));
  }
  void MarksWhoeverDoesNotTouchItsOrb(clsMonster&) {
    constexpr int kMark = 10057, kOrb = 79019;
    ASSERT_TRUE(Soon([] { return Hero().HasBuff(kMark) && Count(kOrb) > 0; }));
    const auto isOrb = [](const clsBaseFighter& one) { return one.GetId() == kOrb; };
    const Vec3 orb = roster().FindIf(isOrb)->GetPosition();
    EXPECT_TRUE(FramesUntil(
        [&] {
          Hero().SetPosition(orb);
          return !Hero().HasBuff(kMark);
        },
        30));
  }
  void IsStrongerByItsDemons(clsMonster& boss) {
    constexpr int kArm = 75001, kSkin = 75002, kDemons[] = {79021, 79022, 79023};
    EXPECT_TRUE(Soon([&] { return boss.HasBuff(kArm) && boss.HasBuff(kSkin); }));
    for (const int demon : kDemons) {
      const auto isIt = [demon](const clsBaseFighter& one) { return one.GetId() == demon; };
      simulation().OnObjDie(roster().FindIf(isIt)->GetObjUid());
    }
    EXPECT_TRUE(Soon([&] { return !boss.HasBuff(kArm) && !boss.HasBuff(kSkin); }));
  }
  void TurnsBlowsIntoHealingUntilItsSpringIsReached(clsMonster&) {
    constexpr int kInverted = 1231, kSpring = 27825;
    const clsMonster& spring = Spawn(kSpring, {0, -1200});
    EXPECT_TRUE(Soon([] { return Hero().HasBuff(kInverted); }));
    EXPECT_FALSE(FramesUntil([] { return !Hero().HasBuff(kInverted); }, 30));
    Hero().SetPosition(spring.PointAhead(300));
    EXPECT_TRUE(FramesUntil([] { return !Hero().HasBuff(kInverted); }, 30));
  }
  void BreaksItsStatuesInPairs(clsMonster& keeper) {
    constexpr int kWarriorsStatue = 26439, kWarrior = 22846;
    for (int statue = 26435; statue <= 26442; ++statue) {
      Spawn(statue, {100.0 * (statue - 26438), 900});
    }
    Wound(keeper, 0.8);
    EXPECT_TRUE(Soon([] { return Count(26435) + Count(26436) == 0; }));
    EXPECT_EQ(Count(kWarriorsStatue), 1);
    Wound(keeper, 0.5);
    EXPECT_TRUE(Soon([] { return Count(kWarriorsStatue) == 0 && Count(kWarrior) == 1; }));
  }
  void RagesWhileItsKeeperLives(clsMonster& boss) {
    constexpr int kRage = 1495, kChain = 1493;
    clsMonster& keeper = Spawn(27823, {300, 600});
    EXPECT_TRUE(Soon([&] { return boss.HasBuff(kRage) && boss.HasBuff(kChain); }));
    EXPECT_TRUE(Uses(boss, 24786) && Warns());
    EXPECT_TRUE(HacksUntil(&keeper, [] { return Count(27823) == 0; }));
    EXPECT_TRUE(Soon([&] { return !boss.HasBuff(kRage); }));
    EXPECT_TRUE(Uses(boss, 24783));
  }
};

struct Beast {
  const char* name;
  int id;
  double distance;  // from the hero
  void (BestiaryTest::*deed)(clsMonster&);
};

void PrintTo(const Beast& beast, std::ostream* out) { *out << beast.name; }

class BeastTest : public BestiaryTest, public testing::WithParamInterface<Beast> {};

TEST_P(BeastTest, DoesWhatItIsThereFor) {
  Begin();
  (this->*GetParam().deed)(Spawn(GetParam().id, {0, GetParam().distance}));
}

const Beast kBeasts[] = {
    {"Scout", 1, 600, &BestiaryTest::Strikes},
    {"Duellist", 2, 600, &BestiaryTest::Strikes},
    {"Brute", 3, 600, &BestiaryTest::WarnsAndStrikes},
    {"Archer", 5, 200, &BestiaryTest::KeepsAwayAndShoots},
    {"Turret", 6, 650, &BestiaryTest::FiresFromItsPlace},
    {"Burrower", 7, 800, &BestiaryTest::Dives},
    {"Summoner", 8, 800, &BestiaryTest::Summons},
    {"Bomb", 9, 800, &BestiaryTest::Explodes},
    {"Healer", 10, 800, &BestiaryTest::Heals},
    {"Crate", 11, 200, &BestiaryTest::BreaksWhenStruck},
    {"Vent", 12, 200, &BestiaryTest::WarnsAndStrikes},
    {"Grazer", 17, 600, &BestiaryTest::StrikesOnceItIsStruck},
    {"Drummer", 21, 600, &BestiaryTest::HelpsWhoIsNear<10049>},
    {"Warden", 22, 600, &BestiaryTest::HelpsWhoIsNear<10050>},
    {"Ironbone", 23, 600, &BestiaryTest::HelpsWhoIsNear<10052>},
    {"Oathkeeper", 24, 600, &BestiaryTest::HelpsWhoIsNear<10056>},
    {"Hound", 31, 600, &BestiaryTest::Strikes},
    {"Wisp", 32, 600, &BestiaryTest::Strikes},
    {"Lancer", 33, 600, &BestiaryTest::Strikes},
    {"HeavyGuard", 34, 600, &BestiaryTest::Strikes},
    {"Leaper", 35, 800, &BestiaryTest::LeapsAndStrikes},
    {"Statue", 36, 600, &BestiaryTest::StrikesOnceOthersFight},
    {"BloodPriest", 37, 600, &BestiaryTest::HealsItself},
    {"FencingMaster", 38, 600, &BestiaryTest::Strikes},
    {"Berserker", 39, 600, &BestiaryTest::Strikes},
    {"Chieftain", 40, 600, &BestiaryTest::Strikes},
    // Of the further lands.
    {"SnowBall", 79422, 900, &BestiaryTest::Strikes},
    {"Messenger", 79041, 500, &BestiaryTest::StrikesAndRunsAgain},
    {"SandLizard", 79433, 600, &BestiaryTest::Dives},
    {"SandBeetle", 79432, 400, &BestiaryTest::Stuns},
    {"SandWorm", 79037, 800, &BestiaryTest::Explodes},
    {"GoldenPig", 79042, 500, &BestiaryTest::StrikesAndRunsAgain},
    {"WindBlade", 79441, 600, &BestiaryTest::Strikes},
    {"LongBlade", 79442, 600, &BestiaryTest::Strikes},
    {"RainPriest", 79445, 800, &BestiaryTest::Heals},
    {"WarDrum", 79046, 600, &BestiaryTest::HelpsWhoIsNear<10049>},
    {"ThunderDrum", 79047, 600, &BestiaryTest::HelpsWhoIsNear<10052>},
    {"Herd", 79054, 1200, &BestiaryTest::TramplesAndIsGone},
    {"Gust", 79055, 800, &BestiaryTest::TramplesAndIsGone},
    {"Lightning", 79056, 100, &BestiaryTest::TramplesAndIsGone},
    {"StrafingInsect", 79452, 600, &BestiaryTest::Strikes},
    {"Driller", 79453, 600, &BestiaryTest::Strikes},
    {"ScrapBeam", 79057, 1200, &BestiaryTest::FiresFromItsPlace},
    {"GreatGun", 79049, 1200, &BestiaryTest::FiresFromItsPlace},
    {"LesserKnight", 79462, 600, &BestiaryTest::Strikes},
    {"CoreOfLight", 79038, 600, &BestiaryTest::MakesWholeWhoIsAround},
    {"BladeOfLight", 79063, 100, &BestiaryTest::WarnsAndStrikes},
    {"GasBubble", 79062, 100, &BestiaryTest::WarnsAndStrikes},
    // Of the ruins.
    {"TrapOfRuins", 79121, 300, &BestiaryTest::Explodes},
    {"WhirlwindOfRuins", 79122, 600, &BestiaryTest::Strikes},
    {"LineOfFireOfRuins", 79123, 50, &BestiaryTest::Strikes},
    {"OrbOfRuins", 79124, 200, &BestiaryTest::WarnsAndStrikes},
    {"OrbThatBurstsOnce", 79129, 200, &BestiaryTest::Explodes},
    {"EndlessFlamesOfRuins", 79125, 50, &BestiaryTest::Strikes},
    {"CloudOfRuins", 79126, 600, &BestiaryTest::Strikes},
    {"TwinBeamsOfRuins", 79127, 1000, &BestiaryTest::StrikesBehindIt},
    // Keepers of the wars, and who is beside them.
    {"StoneWoodKeeper", 70108, 500, &BestiaryTest::BreaksItsStatuesInPairs},
    {"AirborneBlade", 70408, 400, &BestiaryTest::JumpsAndStrikesFromAbove},
    {"IronFrame", 79131, 600, &BestiaryTest::ShieldsItsSmithForAWhile},
    {"BladeSoldier", 79132, 600, &BestiaryTest::Strikes},
    {"KeeperOfImages", 70708, 300, &BestiaryTest::LeavesTwoThatBurst},
    {"Image", 79133, 300, &BestiaryTest::Explodes},
    {"CallerOfBlood", 79134, 600, &BestiaryTest::CallsTwo<79001>},
    {"CallerOfTheTide", 79135, 600, &BestiaryTest::CallsTwo<79001>},
    // Of the later layers.
    {"MachineWithAFuse", 79734, 600, &BestiaryTest::ExplodesAfterTenSeconds},
    {"LizardThatCallsOthers", 79715, 600, &BestiaryTest::CallsTwo<79711>},
    {"HornBlower", 79783, 600, &BestiaryTest::CallsTwo<79281>},
    {"EndlessWhirl", 79773, 600, &BestiaryTest::WarnsAndStrikes},
    {"HeavyHammer", 79782, 400, &BestiaryTest::MakesTheGroundStrikeBack},
    {"Sleeper", 79758, 400, &BestiaryTest::StrikesOnceOthersFight},
    {"EnergyEmitter", 79794, 200, &BestiaryTest::WarnsAndStrikes},
    {"QuickBeam", 79146, 600, &BestiaryTest::WarnsAndStrikes},
    {"SunFlame", 79147, 200, &BestiaryTest::WarnsAndStrikes},
    {"BombForAll", 79148, 600, &BestiaryTest::HarmsAllSides},
    // Of the time realm, and of the festival.
    {"DomeOfTheRealm", 79120, 900, &BestiaryTest::SparesWhoeverIsInTheGreenCircle},
    {"Inverter", 27824, 400, &BestiaryTest::TurnsBlowsIntoHealingUntilItsSpringIsReached},
    {"SnowBeast", 79136, 1800, &BestiaryTest::StrikesFromAfar},
    // Bosses.
    {"Colossus", 12010, 500, &BestiaryTest::LosesItsParts},
    {"RocketPod", 12010, 500, &BestiaryTest::RainsRockets},
    {"HornedBeast", 10147, 500, &BestiaryTest::LosesItsHornAndTheBrowWithIt},
    {"DarkBoss", 10136, 500, &BestiaryTest::MarksWhoeverDoesNotTouchItsOrb},
    {"LordOfThreeDemons", 10138, 500, &BestiaryTest::IsStrongerByItsDemons},
    {"SwordBoss", 10110, 500, &BestiaryTest::ChangesItsBlades},
    {"SwordBossAtPlayers", 10110, 500, &BestiaryTest::SaysWhomItWants},
    {"Crocodile", 10061, 500, &BestiaryTest::CallsSpiritsThatHealIt},
    {"CrocodilesTeeth", 10061, 500, &BestiaryTest::BitesAndHolds},
    {"RagingGiant", 27822, 800, &BestiaryTest::RagesWhileItsKeeperLives},
    {"Thief", 79080, 500, &BestiaryTest::RunsAndLeavesForGood},
};
INSTANTIATE_TEST_SUITE_P(Package, BeastTest, testing::ValuesIn(kBeasts),
                         [](const auto& row) { return row.param.name; });

// Each layer of the wars has a monster of its id. It has its trick from its coming on, again and
// again, or for whom it strikes; and it does strike.
TEST_F(BestiaryTest, EachKeeperOfTheWarsHasItsTrick) {
  constexpr int kOfTricks = 620000, kKeepers = 100;
  constexpr int kSheltered = 10090;    // one of them shelters whoever is near
  constexpr int kRegeneration = 1200;  // and one waits for the half of its health
  const double middle = Begin().GetPosition().z;
  int keepers = 0;
  for (const StageRow& stage : StageRow::kTable) {
    if (stage.type != STAGE_EXPEDITION_TYPE) continue;
    ++keepers;
    Hero().SetHp(Hero().GetMaxHp());
    // Their blows push him away from it, and behind him there may be a wall.
    const double ahead = Hero().GetPosition().z > middle ? -400 : 400;
    const Ref<clsMonster> keeper = &Spawn(stage.id, {0, ahead});
    const int trick = keeper->GetByName("PassiveSkillId"_n).Int() - kOfTricks;
    if (trick == kRegeneration) keeper->SetHp(keeper->GetMaxHp() * 0.45);
    EXPECT_TRUE(Soon([&] {
      Hero().SetHp(Hero().GetMaxHp());
      return Hero().HasBuff(trick) || (keeper && keeper->HasBuff(trick));
    })) << stage.id
        << " " << trick;
    Hero().SetHp(Hero().GetMaxHp());
    EXPECT_TRUE(HurtsTheHero() || Hero().HasBuff(kSheltered)) << stage.id;
    if (keeper) keeper->SelfDestroy();
  }
  EXPECT_EQ(keepers, kKeepers);
}

// Some of their skills come late, or by chance.
TEST_F(BestiaryTest, WhoeverStandsInTheLaterLayersStrikes) {
  constexpr int kFirst = 79711, kLast = 79816, kSleeper = 79758;
  Begin();
  for (int id = kFirst; id <= kLast; ++id) {
    if (id == kSleeper || !MonsterSheetRow::kTable.Find(id)) continue;
    Spawn(id, {0, 350});
    Hero().SetHp(Hero().GetMaxHp());
    EXPECT_TRUE(HurtsTheHero()) << id;
    for (const clsSceneObj* const left : ObjsOf(ObjKind::Monster)) {
      simulation().OnObjDie(left->GetObjUid());
    }
    Frames(60);
  }
}

TEST_F(BestiaryTest, ATrapHurtsNobodyWhoHasWon) {
  constexpr int kLightning = 79056;
  Begin();
  Spawn(kLightning, {0, 100});
  for_maker().Call("c_clean_monsters"_n, {});
  EXPECT_FALSE(HurtsTheHero());
}

class BossStageTest : public FightTest, public testing::WithParamInterface<int> {
 protected:
  // The hero steps ahead, and the guards fall at once. Gives the boss's id.
  int BeginBefore(int StageId) {
    Begin(StageId).SetPosition({1536, 0, 1800});
    const int boss = StageRow::kTable.At(StageId).WinMonsters.front().Int();
    const auto beatsTheGuards = [&] {
      if (BestiaryTest::Count(boss) > 0) return true;
      for (const clsSceneObj* const guard : ObjsOf(ObjKind::Monster)) {
        simulation().OnObjDie(guard->GetObjUid());
      }
      return false;
    };
    Assert(FramesUntil(beatsTheGuards), "the boss did not come");
    return boss;
  }
};

TEST_F(BossStageTest, TheRagingGiantCallsForHelpAtHalfItsHealth) {
  constexpr int kArcher = 5;
  const int boss = BeginBefore(107);
  clsBaseFighter& giant =
      *roster().FindIf([boss](const clsBaseFighter& one) { return one.GetId() == boss; });
  EXPECT_FALSE(FramesUntil([] { return BestiaryTest::Count(kArcher) > 0; }, 300));
  giant.SetHp(giant.GetMaxHp() * 0.45);
  EXPECT_TRUE(FramesUntil([] { return BestiaryTest::Count(kArcher) > 0; }));
}

TEST_P(BossStageTest, WhoStandsStillBeforeTheBossFallsEvenWithACompanion) {
  const int boss = BeginBefore(GetParam());
  const clsPlayer& hero = Hero();
  EXPECT_TRUE(FramesUntil([&] { return hero.IsDead(); }, 4 * kBestiaryMinute));
  EXPECT_EQ(BestiaryTest::Count(boss), 1);
}

INSTANTIATE_TEST_SUITE_P(Package, BossStageTest, testing::Values(104, 105, 106, 107));

}  // namespace
