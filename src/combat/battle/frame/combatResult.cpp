/*
 * Shows a plain line for victory or defeat, and its button sends the request to start the current
 * stage and drama again.
 */
#include "combat/battle/frame/combatResult.h"

#include "combat/battle/stage/stage.h"
#include "link/networkMgr.h"

void clsCombatResult::OnCreate(bool isWon) {
  Build("combatResult");
  SetText("ResultLab"_n, isWon ? "是在下输了,你赢了" : "你输了，大侠请重新来过!");
  OnClick("AgainBtn"_n, [] {
    const clsStageMgr& now = stage::InstMgr();
    networkMgr().SendPto("s_start_chapterstage"_n, {"c_enter_place"_n}, {},
                         {now.GetCurrentId(), now.GetDrama()});
  });
}
