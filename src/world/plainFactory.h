#pragma once

#include "screen/scene/services.h"

class clsWorldData;

// Puts a plain figure into the scene for every player, companion, NPC and monster that the record
// managers announce, and takes it away again. It holds the place of the factory of real objects.
class PlainFactory : public SceneObjFactory {
 public:
  PlainFactory();

 private:
  static void AddSceneObj(const clsWorldData& record);
};
