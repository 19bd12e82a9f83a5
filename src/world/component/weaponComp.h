#pragma once

#include <vector>

#include "world/component/baseComp.h"
#include "world/model/attachList.h"

// The weapons that a player holds when nothing else is known.
class clsWeaponComp : public Comp<CompType::WeaponComp> {
 public:
  using Comp::Comp;

  static AttachList GetDefaultWeapons() { return {{"101", 30000}, {"102", 30001}}; }
};
