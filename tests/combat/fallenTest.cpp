#include "combat/hit/hitFixture.h"
#include "world/action/actionComp.h"

namespace {

using FallenTest = HitTest;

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

TEST_F(FallenTest, AMonsterDiesAndLeavesWhateverBefallsItBeforeAndAfter) {
  clsPlayer& hero = BeginPlain();
  const Lines knocks = {"当前生命()", "硬直(10, 20, 5)", "浮空(40, 10, 20, 5)",
                        "抓取(100, 150, 5, 60)"};
  std::vector<std::pair<Ref<clsMonster>, std::string>> slain;
  for (const DeathKind kind : {DeathKind::Standing, DeathKind::Launched, DeathKind::Ordinary}) {
    for (const std::string& before : knocks) {
      for (const int wait : {1, 25}) {
        clsMonster& victim = SpawnDummy();
        Run(before, hero, victim);
        Frames(wait);
        HitInfo blow;
        blow.DeadType = kind;
        victim.SetHp(1);
        Run("减生命()", hero, victim, blow);
        for (const std::string& after : knocks) Run(after, hero, victim);
        slain.emplace_back(&victim, before + " " + std::to_string(wait) + " " +
                                        std::to_string(static_cast<int>(kind)));
      }
    }
  }
  Seconds(8);
  for (const auto& [victim, how] : slain) EXPECT_FALSE(victim) << how;
}

TEST_F(FallenTest, AHeroThatFallsInAnyStateRisesFitToFight) {
  constexpr int kRiposte = 1521;  // a buff that answers a hit with a skill
  clsPlayer& hero = BeginPlain();
  clsMonster& foe = SpawnDummy();
  for (const char* const knock :
       {"硬直(10)", "浮空(40, 10, 20, 5)", "抓取(100, 150, 5, 60)", "眩晕(5)"}) {
    SCOPED_TRACE(knock);
    Run(knock, foe, hero);
    Frames(3);
    hero.AddOwnBuff(kRiposte);
    Run("扣除生命(999999)", foe, hero);
    Seconds(5);
    EXPECT_EQ(hero.GetState(), ActState::Dead);
    EXPECT_FALSE(hero.IsInAir());

    CurBattle()->RebornPlayer(hero.GetUid(), false);
    EXPECT_TRUE(FramesUntil([&] { return hero.IsIdle(); }));
    EXPECT_TRUE(hero.limit.GetSkillEnable());
    EXPECT_FALSE(hero.GetNoHurt() || hero.GetNoHitAct());
    EXPECT_EQ(hero.casting.m_CurSkillInfo, nullptr) << "a dead hand has struck back";
  }
}

}  // namespace
