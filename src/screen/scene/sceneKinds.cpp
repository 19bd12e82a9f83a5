#include "screen/scene/sceneKinds.h"

#include "screen/scene/base3DScene.h"
#include "screen/scene/sceneMgr.h"

std::span<const SceneKind> SceneKinds() {
  static constexpr SceneKind kKinds[] = {
      {.key = "MainScene",
       .isMainCity = true,
       .staysWhenLeft = true,
       .loadsAgain = true,
       .slidesRaiseCamera = true,
       .hasFrameSetting = true,
       .cacheFrames = 9000},
      {.key = "CombatScene", .isBattle = true, .loadsAgain = true},
      {.key = "MiniScene", .clipsByDistance = false, .hasFrameSetting = true},
      {.key = "CampScene", .slidesRaiseCamera = true},
      {.key = "ExplorePlayScene"},
  };
  return kKinds;
}

void OfferScenes() {
  for (const SceneKind& kind : SceneKinds()) sceneMgr().Offer<clsBase3DScene>(kind.key);
}
