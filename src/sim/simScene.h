#pragma once

#include <utility>
#include <vector>

#include "core/closure.h"
#include "core/table.h"
#include "core/vec.h"

struct MapSpot;
struct Summon;

// Where the simulation's messages for one client go: over the wire, or straight to their handlers.
using Viewer = Closure<void(Name message, const Args& fields)>;

// A scene as the game server keeps it: what stands in it, and who is told about that. The practice
// server and local play both run on it.
//
// An object is its full record as a client gets it, with its Kind: "Player", "ArenaPlayer", "Npc",
// "Monster", "Mercenary" or "Trigger".
class SimScene {
 public:
  // The uids of the scene and of all that it makes follow `firstUid`.
  SimScene(const Value& SceneId, double firstUid);

  const Value& GetId() const { return m_Id; }
  double GetUid() const { return m_Uid; }
  static Vec2 EntryOf(const Value& SceneId);  // where players appear, by its map

  // ---- Objects

  double AllocSceneObjUid() { return ++m_LastUid; }
  Table CreatePlayerByTypeId(int TypeId, const Value& Oci);
  Table CreateMonsterById(const Summon& summon, const Value& ControlUid);  // added, not announced
  Table CreateNpcById(const Summon& npc);                                  // likewise
  void AddMapNpcs();
  void AddMapMonsters(const Value& ControlUid = 0);  // where no stage brings them
  std::vector<Table> CreateCompanions(const std::vector<Table>& lineUp, const Value& Owner);
  // A little behind their player, to its right and left in turn.
  void BringIn(const std::vector<Table>& companions, const MapSpot& spot);
  // It is announced in its first state. Gives its uid.
  Value AddTrigger(int TriggerId, const MapSpot& spot, const Table& extras);
  void SetTriggerState(const Value& Uid, const Value& State);

  void AddSceneObj(const Vec2& place, Table object);  // nobody is told yet
  void Announce(const Value& object) const;  // to all but its own client, if it is a player
  void DelSceneObj(const Value& Uid);
  const Table& AllSceneObjs() const { return m_AllSceneObjs; }  // by uid
  Value FindNpc(int Id) const;                                  // the first of that row, or nothing

  // ---- Clients

  void Watch(const Value& key, Viewer viewer);  // it is told of all that is there
  void Unwatch(const Value& key);
  void Tell(Name message, const Args& fields) const;  // all of them
  void TellOne(const Value& key, Name message, const Args& fields) const;
  void TellOthers(const Value& key, Name message, const Args& fields) const;
  // What any client may ask about a scene. False for every other request.
  bool Answer(const Viewer& viewer, Name request, const Args& fields) const;

 private:
  Value m_Id;
  double m_Uid;
  double m_LastUid;
  Table m_AllSceneObjs;
  std::vector<std::pair<Value, Viewer>> m_Viewers;
};
