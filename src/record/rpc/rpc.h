#pragma once

#include <unordered_map>

#include "base/extension/sdk.h"
#include "base/keyedTimers.h"
#include "base/messages.h"
#include "host/scene/shape.h"

class clsBaseSceneObj;
class clsCoreObj;

// The handlers of the server's messages about login, hero and world, a family to a file, and the
// little that they keep. A handler skips the steps whose record, scene or object is not there.
class Rpc : public Module {
 public:
  Rpc();

  KeyedTimers timers;
  // Where the server believes objects to be, for developers.
  std::unordered_map<double, Ref<Shape>> debugMarkers;
  Ref<clsBaseSceneObj> debugHero;  // whose scene they belong to
};

Rpc& rpc();

void InstallLoginHandlers();
void InstallOtherHandlers();
void InstallHeroHandlers();
void InstallItemHandlers();
void InstallMercenaryHandlers();
void InstallWorldHandlers();
void InstallSceneHandlers();

// What the channel SDK is told of a role on the chosen server: the hero, as far as it is known.
clsSdkTools::RoleData SdkRoleInfo();
// Gives a record a message's groups of counters. They come back as group -> list of counters.
Table AddCounterGroups(clsCoreObj& record, const Value& Counts);
// A message's skill slots and skill ids, added to the tables that a player's record keeps of them.
Table WithGrooves(Table slots, const Value& Data);
Table WithSkills(Table skills, const Value& Data);
// The variable that a message names by a text. Never the uid: its owner finds the object by that.
Name VarName(const Value& key);
