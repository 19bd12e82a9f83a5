/*
 * Lets a monster use a skill with TargetNum = 3 on the hero and two allies, and checks that each
 * of them loses health.
 */
#include "combat/ai/aiFixture.h"
#include "combat/missile/bullet.h"

namespace {

using AiShotTest = AiTest;

TEST_F(AiShotTest, AGunnerFiresAtEachTargetOfItsSkill) {
  Define("ShapeId = 1003", "inOrder({ 900 })",
         R"([900] = strike("atk01", 60000, 900) + { TargetSelectType = 4, TargetNum = 3 })");
  clsPlayer& hero = Begin();
  clsMonster &left = SpawnAlly({-400, 0}), &right = SpawnAlly({400, 0});
  Spawn(kOwn, {0, 600});

  auto& bullets = CurBattle()->GetBulletMap();
  ASSERT_TRUE(FramesUntil([&] { return bullets.Count() > 0; }));
  // Counted in the first frame that has any bullet, so all three must be fired together.
  EXPECT_EQ(bullets.Count(), 3u);
  ASSERT_TRUE(FramesUntil([&] { return bullets.Count() == 0; }));
  for (const clsBaseFighter* const target : std::array<clsBaseFighter*, 3>{&hero, &left, &right}) {
    EXPECT_LT(target->GetHp(), target->GetMaxHp());
  }
}

}  // namespace
