#pragma once

#include "combat/battle/stage/stageRow.h"
#include "screen/view/views.h"
#include "sim/duelStage.h"
#include "sim/sharedStageFixture.h"

// Two clients whose players meet in the battlefield.
class DuelTest : public SharedStageTest {
 protected:
  void Seek() {
    for (Player* const player : {static_cast<Player*>(this), &mate}) {
      On(*player, [] { ShowBattlefieldView(); });
      Both(45);
      player->Tap("开始匹配");
    }
  }
  // Both seek an opponent, and find each other.
  void Meet() {
    if (!UserMgr().Hero()) LogInBoth();
    Seek();
    ASSERT_TRUE(BoutBegins());
  }
  static double HpOf(int companion) {
    return *PeakAttrRow::kTable.At(companion).Msic.Find("MaxHp");
  }
  static DuelStage* Ring() {
    return dynamic_cast<DuelStage*>(practiceServer().Find(UserMgr().HEROUID)->Shared());
  }
  bool BoutBegins() {
    const auto isFree = [] { return IsIn() && !CurBattle()->IsPause(); };
    return BothUntil([&] { return Ring() && Ring()->IsFighting() && isFree() && On(mate, isFree); },
                     30 * 30);
  }
  // Out of the ring, with the report.
  void GoHome() {
    const auto isHome = [] { return sceneMgr().IsMainScene() && !loading().IsLoading(); };
    ASSERT_TRUE(BothUntil([&] {
      for (Player* const player : {static_cast<Player*>(this), &mate}) {
        if (player->Shows("离开")) player->Tap("离开");
      }
      return isHome() && On(mate, isHome);
    }));
    Both(60);
  }
  // The client of each player works out what he loses.
  static void Fall() { Lose(UserMgr().HEROUID, HeroFighter()->GetMaxHp()); }
  void LoseBout(Player& loser) {
    On(loser, Fall);
    ASSERT_TRUE(BothUntil([&] { return Shows("获胜"); }));
  }
};
