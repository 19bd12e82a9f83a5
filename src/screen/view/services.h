#pragma once

#include "base/module.h"
#include "core/value.h"

// What the HUD units ask of rooms above this one, one service for each neighbour. By itself a
// service knows of nothing; the neighbour installs its own with Client::Provide.

// The gate of features that unlock one by one.
class FuncOpenService : public Module {
 public:
  virtual bool IsFuncOpen(const Value& /*feature*/) const { return false; }
};

// The screens that are about the hero's combat power: equipment and titles.
class HeroPowerService : public Module {
 public:
  virtual bool IsOpen() const { return false; }
};

// The companions.
class MercenaryService : public Module {
 public:
  virtual int GetMaxLv(int teamLevel) const { return teamLevel; }  // their highest level
};
