#pragma once

#include "base/module.h"

// What models and caches need to know of the scene on show. Without scenes there is none.
class ShownScene : public Module {
 public:
  virtual int Id() const { return 0; }  // 0 = none
  // A cut-scene plays, or the scene is the story mini-city: models have to be there at once.
  virtual bool TellsStory() const { return false; }
};
