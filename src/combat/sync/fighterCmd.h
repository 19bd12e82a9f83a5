#pragma once

#include <optional>

#include "core/table.h"
#include "screen/scene/sceneObj.h"

// One command about one fighter, as it travels. Its arguments stand in the order of the layout of
// its code (Const::SyncCode); places, speeds and angles are scaled by 1000.
struct FighterCmd {
  // From named arguments; one that is left out is 0 or empty. None for a code that is never sent.
  static std::optional<FighterCmd> Pack(int CmdType, const Table& CmdArgs);
  Table Unpack() const;  // by name again; what it lacks at the end is absent

  static FighterCmd From(const Value& sent);
  Table ToTable() const;

  ObjUid Uid = 0;
  int CmdType = 0;
  int Idx = 0;  // frames since the command before
  Table NumArgs = {}, StrArgs = {};
  Table SNumArgs = {}, SStrArgs = {};  // what the server has worked out
};
