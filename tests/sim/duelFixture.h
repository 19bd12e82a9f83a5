#pragma once

#include "sim/duelStage.h"
#include "sim/sharedStageFixture.h"

// Two clients whose players meet in the battlefield.
class DuelTest : public SharedStageTest {
 protected:
  // Both seek an opponent, and find each other.
  void Meet() {
    if (!UserMgr().Hero()) LogInBoth();
    for (Player* const player : {static_cast<Player*>(this), &mate}) {
      On(*player, [] { uiMgr().ShowBattlefieldView(); });
      Both(15);
      player->Tap("开始匹配");
    }
    ASSERT_TRUE(BoutBegins());
  }
  static DuelStage* Ring() {
    return dynamic_cast<DuelStage*>(practiceServer().Find(UserMgr().HEROUID)->Shared());
  }
  bool BoutBegins() {
    const auto isFree = [] { return IsIn() && !CurBattle()->IsPause(); };
    return BothUntil([&] { return Ring() && Ring()->IsFighting() && isFree() && On(mate, isFree); },
                     30 * 30);
  }
  // The client of each player works out what he loses.
  void LoseBout(Player& loser) {
    On(loser, [] { Lose(UserMgr().HEROUID, HeroFighter()->GetMaxHp()); });
    ASSERT_TRUE(BothUntil([&] { return Shows("获胜") && mate.Shows("获胜"); }));
  }
};
