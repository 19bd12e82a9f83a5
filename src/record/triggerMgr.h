#pragma once

#include "record/recordMgr.h"

// A gate, a wall or an area. It is announced whole, without versions.
class clsTriggerData : public clsWorldData {
  GAME_CLASS(clsTriggerData, clsWorldData)

  SAVE_VAR(int, Id)
  SAVE_VAR(int, ShapeId)
  SAVE_VAR(double, Face)  // degrees
  SAVE_VAR(double, Width)
  SAVE_VAR(double, Height)
  SAVE_VAR(Table, Args)
};

class clsTriggerMgr : public RecordMgr<clsTriggerData> {
  GAME_CLASS(clsTriggerMgr, clsCoreObj)
  GAME_EVENT(AddTrigger)
  GAME_EVENT(DelTrigger)

 public:
  clsTriggerMgr() : RecordMgr({event_AddTrigger, event_DelTrigger}) {}

  // Always a new record: Uid, Id, X, Y, Face, Width, Height, Args.
  void AddTriggerData(const Table& Info);
  void DelTriggerData(const Value& Uid) { Delete(Uid); }
  Ref<clsTriggerData> GetTriggerData(const Value& Uid) const { return m_Records.Find(Uid); }
};

clsTriggerMgr& TriggerMgr();
