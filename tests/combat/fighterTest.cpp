#include "combat/camp.h"
#include "combat/fightFixture.h"
#include "combat/services.h"
#include "sim/ownStageFixture.h"
#include "world/model/shapeRow.h"

using FighterTest = FightTest;

TEST_F(FighterTest, FightersBeginWithTheAttributesOfTheirRows) {
  clsPlayer& hero = Begin();
  EXPECT_EQ(hero.GetId(), 35010);
  EXPECT_GT(hero.GetAtk(), 0);
  EXPECT_EQ(UserMgr().Hero()->FindMercenary(35010)->GetByName("Location"), "攻");
  EXPECT_EQ(hero.GetHp(), hero.GetMaxHp());

  clsMonster& brute = Spawn(kBrute);
  EXPECT_GT(brute.GetHp(), 2 * Spawn(kMelee).GetMaxHp());
  const double usual = brute.GetRunSpeed();
  const int haste = brute.AddCounter("增加移动速度", {50});
  EXPECT_DOUBLE_EQ(brute.GetRunSpeed(), usual * 1.5);
  brute.DelCounter(haste);
  EXPECT_DOUBLE_EQ(brute.GetRunSpeed(), usual);
}

TEST_F(FighterTest, TargetTypesChooseByCamp) {
  clsPlayer& hero = Begin();
  clsMonster& foe = SpawnDummy();
  clsMonster& ally = SpawnDummy();
  clsMonster& hazard = SpawnDummy();
  ally.SetCamp(hero.GetCamp());
  hazard.SetCamp(campMgr().CAMP.MONSTER_W);

  using enum TargetType;
  const std::pair<TargetType, const char*> cases[] = {
      {Enemy, ".x.."},       {OtherFriend, "..x."},  {Self, "x..."},  {Friend, "x.x."},
      {OtherOfCamp, "..x."}, {OwnersTarget, "...."}, {Other, ".xxx"}, {Any, "xxxx"}};
  for (const auto& [type, wanted] : cases) {
    std::string taken;
    roster().ForEach(
        [&](clsBaseFighter& other) { taken += hero.IsAvailableTarget(type, &other) ? 'x' : '.'; });
    EXPECT_EQ(taken, wanted) << static_cast<int>(type);
  }

  ally.SetOwner(hero.GetObjUid());
  hero.strikes.CurAttackTargets = {foe.GetObjUid()};
  EXPECT_TRUE(ally.IsAvailableTarget(OwnersTarget, &foe));
  Give(foe, {{"IgnoreHatred", true}});
  EXPECT_FALSE(hero.IsAvailableTarget(Enemy, &foe));
  EXPECT_TRUE(hero.IsAvailableTarget(Other, &foe));
  foe.SetHp(0);
  EXPECT_FALSE(hero.IsAvailableTarget(Any, &foe));
}

TEST_F(FighterTest, TheRosterKnowsWhereAllStandWhileTheyComeAndGo) {
  clsPlayer& hero = Begin();
  clsMonster& near = SpawnDummy({0, 200});
  clsMonster& far = SpawnDummy({0, 900});
  const auto within = [&](double range) {
    int count = 0;
    roster().ForNear(hero.GetPosition(), range, [&](clsBaseFighter&) { ++count; });
    return count;
  };
  EXPECT_EQ(within(200), 2);
  far.SetPosition(hero.GetPosition());
  EXPECT_EQ(within(200), 3);

  int met = 0;
  roster().ForEach([&](clsBaseFighter&) {
    if (++met > 1) return;
    CurBattle()->DelSceneObjByUid(near.GetUid());
    SpawnMonster(kMelee, {2048, 2048});
  });
  EXPECT_EQ(met, 2);
  EXPECT_EQ(within(200), 3);
}

TEST_F(FighterTest, OneThatGrowsIsWithinReachBeforeItsNextUpdate) {
  Begin();
  clsMonster& giant = SpawnDummy({0, 900});
  const Vec3 beside = giant.GetPosition() + Vec3{giant.GetReach() + 10, 0, 0};
  const auto isReached = [&] {
    bool reached = false;
    roster().ForReaching(beside, 0, [&](clsBaseFighter& one) { reached |= &one == &giant; });
    return reached;
  };
  EXPECT_FALSE(isReached());
  for_maker().Call("c_change_scale", {giant.GetUid(), 3});
  EXPECT_TRUE(isReached());
}

TEST_F(FighterTest, InACrowdTheRosterFindsExactlyThoseWhoAreNear) {
  using Fighters = std::vector<const clsBaseFighter*>;
  Begin();
  const auto draw = [](int most) { return 1.0 * host().time.Random(0, most); };
  const auto anywhere = [&] { return Vec3{draw(20000) - 5000, 0, draw(20000) - 5000}; };
  std::vector<clsMonster*> crowd(150);
  for (clsMonster*& one : crowd) one = &SpawnDummy();

  for (int round = 0; round < 60; ++round) {
    for (clsMonster* const one : crowd) one->SetPosition(anywhere());
    CurBattle()->DelSceneObjByUid(crowd[round]->GetUid());
    crowd.erase(crowd.begin() + round);
    const Vec3 centre = anywhere();
    const double range = draw(6000);
    Fighters found, near;
    roster().ForReaching(centre, range, [&](clsBaseFighter& one) { found.push_back(&one); });
    roster().ForEach([&](clsBaseFighter& one) {
      if (GroundDistance(one.GetPosition(), centre) <= range + one.GetReach()) near.push_back(&one);
    });
    EXPECT_EQ(found, near) << round;
  }
}

TEST_F(FighterTest, SummonsDieWithTheirOwnerAndLeaveAFrameLater) {
  Begin();
  const Ref<clsMonster> owner = &SpawnDummy(), summon = &SpawnDummy();
  owner->AddCallMonster(summon->GetUid());
  summon->AddCallMonster(owner->GetUid());
  int deaths = 0;
  summon->AddEvent("test", {"dead"}, [&](const Raised&) { ++deaths; });

  owner->DoDead();
  EXPECT_TRUE(summon->IsDead());
  Frames(2);
  EXPECT_FALSE(owner || summon);
  EXPECT_EQ(deaths, 1);
  EXPECT_EQ(roster().Count(), 1);
}

TEST_F(FighterTest, AFollowerArrivesOnceAndKeepsUp) {
  clsPlayer& hero = Begin();
  clsMonster& follower = SpawnDummy({0, 800});
  int arrivals = 0;
  follower.following.Follow(hero, {.Distance = 200, .Callback = [&] { ++arrivals; }});
  const auto isNear = [&] { return follower.following.IsNearFollower(); };
  EXPECT_TRUE(FramesUntil(isNear));

  hero.SetPosition(hero.GetPosition() + Vec3{700, 0, 0});
  Frames(31);
  EXPECT_TRUE(FramesUntil(isNear));
  EXPECT_LE(GroundDistance(follower.GetPosition(), hero.GetPosition()), 200);
  EXPECT_EQ(arrivals, 1);
}

TEST_F(FighterTest, AModelShrinksToHalfInEightFrames) {
  clsPlayer& hero = Begin();
  hero.rampScale.StarChangeRampScale(0.5);
  for (int frame = 0; frame < 7; ++frame) hero.OnUpdate();
  EXPECT_GT(hero.rampScale.Get(), 0.5);
  hero.OnUpdate();
  EXPECT_EQ(hero.rampScale.Get(), 0.5);
}

TEST_F(FighterTest, TheRosterFindsEveryBodyAtItsEdgeAlsoWhenItHasGrownOnTheSpot) {
  Begin();
  clsMonster& dummy = SpawnDummy({0, 900});
  for (const ShapeRow& shape : ShapeRow::kTable) {
    if (shape.shapeType != ShapeType::Root) continue;
    dummy.RefreshModelShow(shape.ShapeId, {});
    WaitForModel(dummy);
    for (const double scale : {1, 4}) {
      dummy.body.SetPrimevalScale(scale);
      for (const auto& [volume, solid] : dummy.GetEntity()->BodyVolumes().entries) {
        if (volume->GetKind() != VolumeKind::Defence) continue;
        const double edge = GroundDistance(solid.centre, dummy.GetPosition()) +
                            (solid.isBox ? std::hypot(solid.half[0], solid.half[2]) : solid.reach);
        bool isFound = false;
        roster().ForReaching(dummy.GetPosition() + Vec3{edge, 0, 0}, 0,
                             [&](clsBaseFighter& near) { isFound |= &near == &dummy; });
        EXPECT_TRUE(isFound) << "shape " << shape.ShapeId << " x" << scale << ": " << edge << " of "
                             << dummy.GetReach();
      }
    }
  }
}

TEST_F(FighterTest, AHeroThatAimsTurnsOnlyWithTheCamera) {
  clsPlayer& hero = Begin();
  hero.SetFollowCamera(true);
  CurBattle()->SetCamera({}, {}, 1);
  hero.SetRotationY(2);
  EXPECT_EQ(hero.GetRotationY(), 1);
}

TEST_F(FighterTest, ALossWithinALossCountsFromWhatTheFirstLeaves) {
  Begin();
  clsMonster& dummy = SpawnDummy();
  dummy.SetHp(100);
  HitInfo first, second;
  first.Damage = second.Damage = 60;
  dummy.AddEvent("test", {"OBJ_HP_CHANGE"}, [&](const Raised&) {
    if (!second.HpAfter) dummy.health.SubHp(second);
  });
  dummy.health.SubHp(first);
  EXPECT_EQ(second.HpAfter, -20);
  EXPECT_TRUE(dummy.IsDead());
}

using StageFighterTest = StageRulesTest;

TEST_F(StageFighterTest, TheHeroBringsItsWoundsIntoAGuildDuel) {
  wounds().Follow(STAGE_GUILD_PVP_TYPE, [](int /*companion*/) { return 37.; });
  EnterOwn("StageType = " + std::to_string(STAGE_GUILD_PVP_TYPE));
  EXPECT_EQ(HeroFighter()->GetHp(), std::floor(HeroFighter()->GetMaxHp() * 0.37));
}

TEST_F(StageFighterTest, TheCameraClipsNobodyInATeamsStage) {
  EnterOwn("StageType = " + std::to_string(STAGE_ACTIVITY_TYPE));
  EXPECT_TRUE(HeroFighter()->GetEntity()->hints.ignoresCameraClipping);
  EXPECT_TRUE(SpawnMonster(1, {2048, 2400}).GetEntity()->hints.ignoresCameraClipping);
}

TEST(StrayWatchTest, ACompanionHasStrayedAtTheLookAfterTheLimit) {
  const auto looksUntilStrayed = [](double distance, std::optional<double> step) {
    StrayWatch watch;
    for (int look = 1; look < 400; ++look) {
      if (watch.HasStrayed(distance, step)) return look;
    }
    return 0;
  };
  EXPECT_EQ(looksUntilStrayed(3001, {}), 151);
  EXPECT_EQ(looksUntilStrayed(3000, {}), 0);
  EXPECT_EQ(looksUntilStrayed(100, 0.1), 151);
  EXPECT_EQ(looksUntilStrayed(100, 5), 0);
}
