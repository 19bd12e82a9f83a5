#pragma once

#include "screen/scene/base3DScene.h"
#include "world/object/clsSceneObj.h"

// step(object) for everybody in the scene's fighter map, NPCs and triggers too. Not for code that
// runs each frame.
template <class Step>
void ForEachObj(clsBase3DScene& scene, Step step) {
  scene.GetFighterMap().Walk([&](clsBaseSceneObj& entry) {
    if (clsSceneObj* const object = AsSceneObj(&entry)) step(*object);
  });
}
