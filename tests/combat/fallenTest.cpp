#include "combat/fightFixture.h"
#include "world/action/actionComp.h"

namespace {

using FallenTest = FightTest;

TEST_F(FallenTest, TheCameraGoesToACompanionOnlyIfTheHeroStaysDead) {
  LogIn("veteran");
  clsPlayer& hero = Begin(101);
  host().camera.locked = true;
  for (const bool isRevived : {true, false}) {
    hero.SetHp(0);
    hero.CallState(ActState::Dead, true);
    Frames(5);
    if (isRevived) hero.RebornPlayer(false);
    Seconds(2.1);
    const auto isFollowed = [](const clsSceneObj* object) {
      return host().camera.GetFollow() == object->GetEntity().Get();
    };
    EXPECT_EQ(std::ranges::any_of(ObjsOf(ObjKind::Mercenary), isFollowed), !isRevived);
  }
}

}  // namespace
