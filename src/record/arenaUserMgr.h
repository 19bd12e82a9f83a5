#pragma once

#include "record/userData.h"

// The opponents in the arena scenes.
class clsArenaUserMgr : public RecordMgr<clsArenaUserData> {
  GAME_CLASS(clsArenaUserMgr, clsCoreObj)
  GAME_EVENT(AddArenaUser)
  GAME_EVENT(DelArenaUser)

 public:
  clsArenaUserMgr()
      : RecordMgr({event_AddArenaUser, event_DelArenaUser, "s_get_arena_player_info"}) {}

  void AddUser(const Announce& announce, const Value& WeaponType);
  void UpdateUserInfo(const Value& Info) { Update(Info); }
  void DelUser(const Value& Uid) { Delete(Uid); }

  Ref<clsArenaUserData> GetUserDataByUid(const Value& Uid) const { return m_Records.Find(Uid); }
  Ref<clsArenaUserData> GetHeroUserData() const;
  const Records<clsArenaUserData>& GetUserData() const { return m_Records; }
  clsArenaUserData& AddUserData(const Value& Info) { return m_Records.Apply(Info); }
  void DelAllUserData() { m_Records.Clear(); }

  SAVE_VAR(Value, LastUserData)
};

clsArenaUserMgr& ArenaUserMgr();
