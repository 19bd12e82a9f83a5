#pragma once

#include "record/recordMgr.h"

class clsNpcData : public clsAnnouncedData {
  GAME_CLASS(clsNpcData, clsAnnouncedData)
  ATTRIBUTE_FILES({"setting/npc_cfg", "Id"})

 public:
  Table GetOci() const override;

  SAVE_VAR(int, Id)
  SAVE_VAR(double, Dir)  // degrees
};

class clsNpcMgr : public RecordMgr<clsNpcData> {
  GAME_CLASS(clsNpcMgr, clsCoreObj)
  GAME_EVENT(AddNpc)
  GAME_EVENT(DelNpc)

 public:
  clsNpcMgr() : RecordMgr({event_AddNpc, event_DelNpc, "s_get_npc_info"}) {}

  void AddNpc(const Announce& announce) { ShowOrFetch(Note(announce), announce); }
  void UpdateNpcInfo(const Value& Info) { Update(Info); }
  void DelNpc(const Value& Uid) { Delete(Uid); }
  Ref<clsNpcData> GetNpcByUid(const Value& Uid) const { return m_Records.Find(Uid); }
};

clsNpcMgr& NpcMgr();
