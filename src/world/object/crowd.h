#pragma once

#include "base/module.h"
#include "core/value.h"
#include "world/model/attachList.h"

class clsSceneObj;

// Only so many other players in the main city show as they are. The rest wear one plain look, and
// who matters more to the hero makes another give way.

// Puts the plain look in place of the one that an object is about to be built with, if need be.
// Shape 0 = only what it wears changes.
void GetReplacedShapeId(const clsSceneObj& object, int& ShapeId, AttachList& Attach);
void LeaveCrowd(const Value& Uid);

// The hero's friends. By itself it knows of none.
class FriendService : public Module {
 public:
  virtual bool IsFriend(const Value& /*Uid*/) const { return false; }
};
