#include "world/component/moveComp.h"

#include "base/messages.h"
#include "world/objectFixture.h"

namespace {

class Walker : public clsSceneObj {
 public:
  explicit Walker(ObjKind kind = ObjKind::Plain) : clsSceneObj(kind) {
    AddCompObj<clsMoveComp>(*this);
  }
  double GetMoveSpeed(bool IsRun) const override { return IsRun ? 2 * speed : speed; }

  double speed = 10;
};

class MoveCompTest : public ObjectTest {
 protected:
  MoveCompTest() { EnterField(); }

  WalkOrder Noting(const std::string& walk) {
    return {.CallBack = [=, this] { told.push_back(walk + " arrived"); },
            .CancelCallback = [=, this] { told.push_back(walk + " cancelled"); },
            .FailedCallback = [=, this] { told.push_back(walk + " failed"); }};
  }
  Lines SentOf(std::string_view message) {
    Lines lines = Sent();
    std::erase_if(lines, [&](const std::string& line) { return !line.starts_with(message); });
    return lines;
  }

  static constexpr Vec3 kHome{1056, 0, 1056}, kGoal{1568, 0, 1056};
  Lines told;
};

TEST_F(MoveCompTest, AWalkGoesRoundAWallAndArrivesOnce) {
  Walker& walker = Spawn<Walker>(kBody, kHome);
  for (const int dz : {-1, 0, 1}) Wall(kHome, 4, dz);
  WalkOrder order = Noting("first");
  order.IsRun = true;
  walker.MoveToPos(kGoal, order);
  walker.MoveToPos(kGoal, Noting("again"));
  EXPECT_EQ(walker.GetState(), ActState::Run);
  ASSERT_TRUE(FramesUntil([&] {
    EXPECT_FALSE(host().world.Blocked(walker.GetPosition().x, walker.GetPosition().z));
    return walker.GetState() == ActState::Idle;
  }));
  walker.CancelMoveTo();
  EXPECT_LT(GroundDistance(walker.GetPosition(), kGoal), 20);
  EXPECT_THAT(told, ElementsAre("first arrived"));
}

TEST_F(MoveCompTest, EveryWalkTellsOnceHowItHasEnded) {
  Walker& walker = Spawn<Walker>(kBody, kHome);
  walker.MoveToPos(kGoal, Noting("replaced"));
  walker.MoveToPos({10, 0, 10}, Noting("into a wall"));
  EXPECT_FALSE(walker.IsWalking());

  walker.MoveToPos(kGoal, Noting("forbidden"));
  walker.limit.On("Frozen");
  Frames(2);
  walker.MoveToPos(kGoal, Noting("ignored"));
  walker.limit.Off("Frozen");

  walker.speed = 0.5;
  walker.MoveToPos(kGoal, Noting("stuck"));
  ASSERT_TRUE(FramesUntil([&] { return !walker.IsWalking(); }));

  walker.speed = 10;
  WalkOrder near = Noting("near");
  near.CutPixel = 200;
  walker.MoveToPos(kGoal, near);
  ASSERT_TRUE(FramesUntil([&] { return !walker.IsWalking(); }));
  EXPECT_NEAR(GroundDistance(walker.GetPosition(), kGoal), 185, 5);

  walker.MoveToPos(kHome, Noting("destroyed"));
  Remove(walker);
  Frames();
  EXPECT_THAT(told, ElementsAre("replaced cancelled", "into a wall failed", "forbidden cancelled",
                                "stuck arrived", "near arrived"));
}

// An area of a shared stage counts as reached by that.
TEST_F(MoveCompTest, TheServerHearsWhereAWalkEnds) {
  Walker& walker = Spawn<Walker>(kBody, kHome);
  const auto expectTold = [&] {
    const Lines told = SentOf("s_sync_pos");
    ASSERT_THAT(told, Not(IsEmpty()));
    const double x = 1000 * walker.GetPosition().x;
    EXPECT_THAT(told.back(), HasSubstr(Line("s_sync_pos", {walker.GetUid(), x}) + ' '));
  };
  walker.MoveToPos(kGoal, {});
  ASSERT_TRUE(FramesUntil([&] { return !walker.IsWalking(); }));
  expectTold();
  walker.MoveToPos(kHome, {});
  Frames(14);
  walker.CancelMoveTo();
  expectTold();
}

TEST_F(MoveCompTest, TheStickIsToldAsLongStretchesAndATail) {
  Walker& hero = Spawn<Walker>(kBody, kHome);
  Scene().BindSceneObj(hero.GetUid());
  const auto steer = [&](std::optional<double> direction, int frames) {
    hero.SetMoveCmd(direction);
    while (frames-- > 0) hero.OnUpdate();
    return SentOf("s_move_to_pos");
  };
  EXPECT_THAT(steer(0, 30), ElementsAre(HasSubstr("1056000 1706000")));
  EXPECT_THAT(steer(0.04, 30), IsEmpty());
  EXPECT_THAT(steer(0, 1), ElementsAre(HasSubstr("1056000 2306000")));
  EXPECT_THAT(steer({}, 20), ElementsAre(HasSubstr("1056000 1726000")));
  EXPECT_THAT(hero.GetPosition(), IsAt(Vec3{1056, 0, 1726}));
  EXPECT_EQ(hero.GetState(), ActState::Idle);
}

TEST_F(MoveCompTest, TheServerMovesAndStopsOthersWithoutAnEcho) {
  Walker& other = Spawn<Walker>(kBody, kHome);
  Sent();
  Say("c_move_to_pos", {other.GetUid(), 1'161'500, 1'056'000, 0, 10'000});
  Say("c_move_to_pos", {4711, 0, 0, 0, 10'000});
  Seconds(1);
  EXPECT_THAT(other.GetPosition(), IsAt(Vec3{1161.5, 0, 1056}));
  Say("c_move_to_pos", {other.GetUid(), 3'000'000, 1'056'000, 0, 10'000});
  Say("c_hero_cancel_move_to", {other.GetUid()});
  Seconds(1);
  EXPECT_LT(other.GetPosition().x, 1200);
  EXPECT_THAT(Sent(), IsEmpty());
}

TEST_F(MoveCompTest, ATeleportEndsWhatTheLivingDoAndTheFlightOfTheDead) {
  const struct {
    bool isDead;
    ActState before, after;
  } cases[] = {{false, ActState::FlyUp, ActState::Idle},
               {true, ActState::FlyUp, ActState::Dead},
               {true, ActState::Stun, ActState::Stun}};
  for (const auto& [isDead, before, after] : cases) {
    Walker& object = Spawn<Walker>(kBody, kHome);
    object.GetActionComp().ThirdCallState(before);
    object.reactions.m_IsDead = isDead;
    for_maker().Call("c_nobj_teleport", {object.GetUid(), 600, 700, 90, 0});
    EXPECT_EQ(object.GetPosition(), (Vec3{600, 0, 700}));
    EXPECT_DOUBLE_EQ(object.GetRotationY(), -Const::PI_2);
    EXPECT_EQ(object.GetState(), after);
  }
}

TEST_F(MoveCompTest, CompanionsAndSummonedMonstersFollowATeleport) {
  const struct {
    ObjKind kind;
    int Owner;
    bool follows;
  } cases[] = {{ObjKind::Mercenary, 8, true},
               {ObjKind::Monster, 8, true},
               {ObjKind::Monster, kHero, false},
               {ObjKind::Plain, 8, false}};
  for (const auto& [kind, Owner, follows] : cases) {
    const Walker& object = Place(std::make_unique<Walker>(kind), kBody, kHome, {{"Owner", Owner}});
    Say("c_nobj_teleport", {8, 600, 700, 180, 0});
    EXPECT_EQ(object.GetPosition() != kHome, follows);
  }
}

}  // namespace
