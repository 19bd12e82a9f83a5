#include "combat/fighter/shooting.h"

#include "combat/missile/missileFixture.h"
#include "combat/missile/thorn.h"
#include "combat/skill/coolDownComp.h"
#include "core/math.h"
#include "world/worldFixture.h"

namespace {

class ShootingTest : public MissileTest {
 protected:
  static void Cast(const std::string& effects, clsBaseFighter& target = Hero()) {
    Run(effects, Hero(), target, {}, SkillInfo::kTable.At(kSkill));
  }
  // An animation whose key fires from before the chest.
  void PlayMissileKey(clsBaseFighter& shooter, int MissileId) {
    const Name clip = "shoot" + std::to_string(++m_Shots);
    AddBall(shooter, clip,
            {.kind = VolumeKind::Missile,
             .position = {0, 120, -40},
             .data = std::make_shared<HitData>(HitData{.MissileId = MissileId})});
    shooter.GetEntity()->Play(clip);
    shooter.GetEntity()->Advance(1);
  }
  static void Look(const Vec3& eye, const Vec3& target) {
    host().camera.SetFollow({});
    host().camera.LookAt(Hero().GetPosition() + eye, Hero().GetPosition() + target);
  }

 private:
  int m_Shots = 0;
};

TEST_F(ShootingTest, SkillsPlaceAndAimTheirMissiles) {
  WriteMissiles({""});
  BeginPlain();
  clsMonster& target = SpawnDummy({400, 0});
  const struct {
    std::string call;
    Vec3 start, direction;
  } cases[] = {
      {"创建子弹(990001, nil, 200)", {0, 0, 200}, {0, 0, 1}},
      {"创建子弹(990001, nil, { 0, 300 }, false, 0, 0, nil, { 2000, 9, 2148 })",
       {-48, 300, 100},
       {0, 0, 1}},
      {"创建子弹(990001, nil, 200, true, 0, 0, Hitter)", {400, 0, 0}, {0, 0, 1}},
      {"发射子弹(990001, 50, 1.5707963, 80, 3.1415926)", {50, 80, 0}, {0, 0, -1}},
      {"发射子弹(990001, 0, 0, 80, 0, false, 0, 0, true, Hitter)", {0, 80, 0}, {1, 0, 0}},
      {"发射子弹(990001, 0, 0, 80, 0, false, 0, 0, false, nil, { 0, 0, 2048 })",
       {0, 80, 0},
       {-1, 0, 0}},
      {"虫洞(990001, 200, 500, 1, 0, 100, 100, 70, 70, 0)", {500, 70, 0}, {-1, 0, 0}},
  };
  for (const auto& one : cases) {
    Cast(one.call, target);
    ASSERT_EQ(Flying().size(), 1u) << one.call;
    EXPECT_THAT(FromHero(*Flying()[0]), LiesAt(one.start)) << one.call;
    EXPECT_THAT(Flying()[0]->flight.GetDir(), LiesAt(one.direction)) << one.call;
    EXPECT_EQ(Flying()[0]->info.SkillId, kSkill);
    CurBattle()->GetBulletMap().DestroyAll();
  }
}

TEST_F(ShootingTest, DelayedShotsAllComeFromWhereTheShooterIsByThen) {
  WriteMissiles({"MoveParams = { 0 }"});
  BeginPlain();
  Cast("创建子弹(990001, nil, 100, false, 5); 创建子弹(990001, nil, 100, false, 5)");
  Frames(4);
  EXPECT_THAT(Flying(), IsEmpty());
  Hero().SetPosition(Hero().GetPosition() + Vec3{300, 0, 0});
  Frames();
  ASSERT_EQ(Flying().size(), 2u);
  EXPECT_THAT(FromHero(*Flying()[1]), LiesAt(Vec3{0, 0, 100}));
}

TEST_F(ShootingTest, AWormholeMarksTheEnemiesInItsConeAndStrikesThemInTurn) {
  WriteMissiles({""});
  BeginPlain();
  clsMonster &first = SpawnDummy({0, 400}), &second = SpawnDummy({300, 500});
  clsMonster &leaving = SpawnDummy({-300, 500}), &behind = SpawnDummy({0, -400});
  const auto widgets = [] { return CurBattle()->GetUiLayer("UI")->Children().size(); };
  const std::size_t before = widgets();

  Cast("虫洞(990001, 120, 800, 4, 0, 200, 200, 150, 150, 9, true)");
  Frames(7);
  EXPECT_EQ(widgets(), before + 3);
  CurBattle()->GetFighterMap().DestroyByUid(leaving.GetUid());
  Frames(45);
  EXPECT_EQ(widgets(), before);
  EXPECT_THAT((std::array{Lost(first), Lost(second), Lost(behind)}), ElementsAre(2, 1, 0));
}

TEST_F(ShootingTest, AMissileKeyFiresFromItsPlaceAndASingleMissileReplacesTheLast) {
  WriteMissiles({"Single = true", "IsNeedTarget = true"});
  BeginPlain();
  for (const int MissileId : {-1, 77, kMissile + 1}) PlayMissileKey(Hero(), MissileId);
  EXPECT_THAT(Flying(), IsEmpty());

  for (int shot = 0; shot < 3; ++shot) {
    PlayMissileKey(Hero(), kMissile);
    ASSERT_EQ(Flying().size(), 1u);
    EXPECT_THAT(FromHero(*Flying()[0]), LiesAt(Vec3{0, 120, 40}));
    Frames(2);
  }
}

TEST_F(ShootingTest, EveryMissileOfThePackageHurtsWhoStandsInItsWay) {
  const std::array onlySeen{"eff1081"_n, "eff1082"_n, "eff10043"_n, "eff19010"_n};
  const std::array sentAhead{"eff10001"_n, "eff10002"_n, "eff10003"_n, "eff10004"_n,
                             "eff20161"_n, "eff20162"_n, "eff20163"_n, "eff20164"_n};
  BeginPlain();
  clsMonster& shooter = SpawnDummy({0, -150});
  for (const MissileRow& row : MissileRow::kTable) {
    const auto behaves = [&row](Name name) {
      return std::ranges::any_of(row.SpecialFuncIds,
                                 [&](const auto& special) { return special->ApiName == name; });
    };
    if (behaves("仅主角可见"_n)) continue;  // it only shows where another will go
    if (std::ranges::count(onlySeen, row.BoxPath) > 0) continue;
    double unmoved = 100;
    if (std::ranges::count(sentAhead, row.BoxPath) > 0) unmoved = 300;
    if (row.BoxPath == "eff10020"_n) unmoved = 800;  // a barrage falls far ahead
    const double way = row.Circles() ? row.MoveParams[1] : row.MoveParams[0] == 0 ? unmoved : 600;
    Hero().CallState(ActState::Idle, true);
    Hero().SetPosition(shooter.GetPosition() + Vec3{0, 0, way});
    const int before = Lost(Hero());
    Fire({.Id = row.id, .StartPos = shooter.GetPosition() + kChest}, shooter);
    const bool comesDownAnywhere = behaves("自身位置范围随机出生"_n);
    if (comesDownAnywhere) Hero().SetPosition(Flying().front()->flight.GetPosition());
    ASSERT_TRUE(FlyOut()) << row.id;
    EXPECT_GT(Lost(Hero()), before) << row.id;
    Frames(120);
  }
}

TEST_F(ShootingTest, TheHeroAimsAtWhatLiesInTheMiddleOfThePicture) {
  WriteMissiles({"Type = 0", ""});
  BeginPlain();
  const Vec3 muzzle = Hero().GetPosition() + kChest;
  Look({0, 300, -200}, {0, 0, 100});
  EXPECT_NEAR(Hero().shooting.GetElevation(muzzle, kMissile), -Const::PI / 4, 0.01);
  EXPECT_EQ(Hero().shooting.GetElevation(muzzle, kMissile + 1), 0);

  SpawnDummy({0, 500});
  Look({0, 130, -200}, {0, 130, 0});
  EXPECT_NEAR(Hero().shooting.GetElevation(muzzle, kMissile), 30 / 440.0, 0.01);
}

TEST_F(ShootingTest, TheArcOfALobbedMissileShowsWhileTheGunIsInHand) {
  WriteMissiles({"MoveType = 1, MoveParams = { 300, 10, 3 }, FireMode = 1, LifeTime = 100"});
  BeginPlain().weapons.ChangeWeapon(WEAPON_TYPE::RANGE);
  host().camera.locked = true;  // so nobody aims it
  PlayMissileKey(Hero(), kMissile);
  ASSERT_TRUE(FlyOut());
  const auto* const arc = dynamic_cast<Shape*>(host().world.Current()->Children().back());
  ASSERT_TRUE(arc && arc->Figures().size() == 1);
  const std::vector<Vec3>& way = arc->Figures()[0].points;
  EXPECT_THAT(way.back() - way.front(), LiesAt(Vec3{0, 8.5 + 8.4 + 8.3, 30}));

  Hero().weapons.ChangeWeapon(WEAPON_TYPE::MELEE);
  Frames();
  EXPECT_THAT(arc->Figures(), IsEmpty());
}

TEST_F(ShootingTest, ShowingOneWeaponPutsTheOtherAway) {
  clsPlayer& hero = BeginPlain();
  const auto held = [&] {
    const auto [sword, swordTrans, gun, gunTrans] = hero.GetWeapons();
    return std::string(sword->GetParent() ? "sword" : "") + (gun->GetParent() ? "gun" : "");
  };
  const AttachList both{{"weapon", 5001}, {"gun", 5002}};
  hero.SetWeaponType(WEAPON_TYPE::MELEE);
  hero.RefreshModelShow(0, both);
  EXPECT_EQ(held(), "sword");
  hero.OnHideWeapon(AnimEvent(Table{{"Param1", "1"}}));
  EXPECT_FALSE(hero.GetWeapons()[0]->IsVisible());

  hero.weapons.BeforeChangeWeapon();
  EXPECT_EQ(hero.GetState(), ActState::ChangeWeapon);
  ASSERT_TRUE(FramesUntil([&] { return hero.IsRanged(); }));
  EXPECT_EQ(held(), "gun");
  EXPECT_EQ(hero.GetAtkType(), ATK_TYPE::Gun);

  hero.RefreshModelShow(0, both);
  EXPECT_EQ(held(), "gun");
}

TEST_F(ShootingTest, AWeaponLacksTheSpecialsOfTheTiersAboveItsBreaks) {
  Write("item/item_cfg", R"([9] = {
    Skill1 = { SpecialFuncIds = { { Id = 5, SpecialFuncId = 1 } } },
    Skill2 = { SpecialFuncIds = { { Id = 5, SpecialFuncId = 2 } } },
    Skill6 = { SpecialFuncIds = { { Id = 5, SpecialFuncId = 2 }, { Id = 6, SpecialFuncId = 3 } } } })");
  EXPECT_EQ(*ThirdGetUnActiveSpecialInfo(9, 1), (UnActiveSpecials{{5, {2}}, {6, {3}}}));
  EXPECT_FALSE(ThirdGetUnActiveSpecialInfo(10, 1));
}

class GrappleTest : public ShootingTest {
 protected:
  void ThrowAt(const Vec3& target) {
    Look({0, 120, -100}, target);
    Hero().CallState(ActState::ThornThrow, true);
    Frames();
  }
  bool Reaches(THORN_STATE state) {
    return FramesUntil([&] { return Hero().grapple.GetThornState() == state; });
  }
  static bool Rests() {
    return Hero().GetCompObj<clsCoolDownComp>()->IsInCoolDown(Grapple::kSkill);
  }
};

TEST_F(GrappleTest, ALineCatchesOnAFighterGoesAlongWithItAndDrawsTheHeroThere) {
  BeginPlain();
  clsMonster& target = SpawnDummy({0, 800});
  ThrowAt({0, 120, 800});
  EXPECT_THROW(Hero().grapple.AddThorn(1000), AssertError);
  Frames(13);
  EXPECT_THAT(Hero().grapple.GetThorn()->GetPosition() - Hero().GetPosition(),
              LiesAt(Vec3{0, 80, 0}));

  const Vec3 point = *Hero().grapple.GetIntersectPoint() + Vec3{100, 0, 0};
  target.SetPosition(target.GetPosition() + Vec3{100, 0, 0});
  EXPECT_THAT(*Hero().grapple.GetIntersectPoint(), LiesAt(point));
  ASSERT_TRUE(Reaches(THORN_STATE::EndEmit));
  Hero().grapple.Press();
  ASSERT_TRUE(Reaches(THORN_STATE::EndMove));
  EXPECT_THAT(Hero().GetPosition(), LiesAt(point, 220));  // before its body
  EXPECT_EQ(CurBattle()->GetThornMap().Count(), 0u);
  EXPECT_TRUE(Reaches(THORN_STATE::None));
}

TEST_F(GrappleTest, ALineThatFindsNothingComesBack) {
  const Vec3 start = BeginPlain().GetPosition();
  ThrowAt({0, 900, 800});
  EXPECT_EQ(Hero().grapple.GetThornState(), THORN_STATE::Emitting);
  ASSERT_TRUE(Reaches(THORN_STATE::None));
  EXPECT_EQ(CurBattle()->GetThornMap().Count(), 0u);
  EXPECT_THAT(Hero().GetPosition(), LiesAt(start));
  EXPECT_FALSE(Rests());
}

TEST_F(GrappleTest, ALineSnapsWhenWhatItHoldsGetsOutOfRange) {
  BeginPlain();
  clsMonster& target = SpawnDummy({0, 500});
  Look({0, 120, -100}, {0, 120, 800});
  Hero().grapple.AddThorn(1000);
  ASSERT_TRUE(Reaches(THORN_STATE::EndEmit));
  target.SetPosition(target.GetPosition() + Vec3{0, 0, 1200});
  Frames(3);
  EXPECT_FALSE(Hero().grapple.GetThorn());
  EXPECT_TRUE(Rests());
}

using OnlineShootingTest = WorldTest;

TEST_F(OnlineShootingTest, TheShotOfASkillIsReportedButNotThatOfAnotherClient) {
  clsBaseFighter& hero = *AsFighter(&EnterField());
  Frames();
  Sent();
  const Shot shot{.Id = 1140,
                  .StartPos = {1, 2, 3},
                  .RadianX = 0.5,
                  .MissileSerialNum = 4,
                  .TargetPos = Vec2{5, 6}};
  hero.shooting.ShootEmit(shot);
  hero.shooting.OnCreateMissile(shot);
  EXPECT_THAT(Sent(),
              ElementsAre("s_create_missile 7 1140 1000 2000 3000 500 利器 0 0 0 1 5000 6000 0 4"));
}

TEST_F(OnlineShootingTest, OnlyTheClientOfWhoIsStruckAsksForTheBuffOfAMissile) {
  Write("missile_cfg/test", R"(use "setting/shared/missileKinds"
    MissileCfg = { [990001] = bolt(72012, 900, 2000, 20) + { SpecialFuncIds = { 901 } } },
    SpecialFuncCfg = { [901] = special("给目标附加BUFF", { 907 }) })");
  clsBaseFighter& hero = *AsFighter(&EnterField());
  clsBaseFighter& monster = Spawn<clsMonster>(20013, kStart + Vec3{0, 0, 300}, {{"Id", 1}});
  const auto requests = [&](clsBaseFighter& shooter, double yaw) {
    const Vec3 chest = shooter.GetPosition() + Vec3{0, 100, 0};
    shooter.shooting.EmitBullet({.Id = 990001, .StartPos = chest, .RadianX = yaw});
    Frames(15);
    EXPECT_EQ(CurBattle()->GetBulletMap().Count(), 0u);
    return std::ranges::count_if(
        Sent(), [](const std::string& line) { return line.starts_with("s_add_buff"); });
  };
  EXPECT_EQ(requests(hero, 0), 0);
  EXPECT_EQ(requests(monster, Const::PI), 1);
}

}  // namespace
