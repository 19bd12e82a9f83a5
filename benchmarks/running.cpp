#include "running.h"

#include "app/game.h"
#include "app/startOrder.h"
#include "combat/battle/combatScene.h"
#include "link/networkMgr.h"
#include "screen/scene/loading.h"

Running::Running() {
  CreateModules(client);
  game().Enter();
}

void Running::LogIn(const Closure<void()>& whileLoading) {
  client.host.time.FixSeed(1);
  client.host.time.SetWall(client.host.time.Wall());  // from here on it follows the frames
  networkMgr().Start();
  for (int frame = 0; !loading().IsLoading(); ++frame) {
    Assert(frame < 1000, "the city was not entered");
    client.Step(Host::kFrameMs);
  }
  if (whileLoading) whileLoading();
  client.Advance(5000);
}

void Running::EnterStage(int StageId) {
  // Also one that others would have to be won before.
  for_caller().Send("s_wizcmd"_n, {"$stage " + std::to_string(StageId)});
  for (int frame = 0; !CurBattle() || loading().IsLoading(); ++frame) {
    Assert(frame < 1000, "the stage was not entered");
    client.Step(Host::kFrameMs);
  }
}
