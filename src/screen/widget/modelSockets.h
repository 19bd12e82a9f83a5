#pragma once

#include "base/module.h"
#include "host/scene/model.h"

// What widgets need of the descriptions below setting/bounding/.
class ModelSockets : public Module {
 public:
  // Gives a loaded model its sockets, and its clips their further names.
  virtual void LoadSockets(const Ref<Model>&, Name /*file*/) {}
};
