#pragma once

#include "record/recordMgr.h"

class clsBaseSceneObj;

class clsMonsterData : public clsAnnouncedData {
  GAME_CLASS(clsMonsterData, clsAnnouncedData)
  ATTRIBUTE_FILES({"setting/monster_cfg", "Id"})

  SAVE_VAR(int, Id)
  SAVE_VAR(int, GroupId)
  SAVE_VAR(int, BallId)   // its place in the scene's list of monsters
  SAVE_VAR(double, Face)  // degrees
  SAVE_VAR(Value, ClientMode)
  SAVE_VAR(int, FightStatus)
  TMP_VAR(Value, ControlUid)      // the player whose client runs it, 0 = nobody
  TMP_VAR(Value, Owner)           // the fighter who has summoned it
  TMP_VAR(Value, SceneStageType)  // for its formulas, where no fighter knows it
};

class clsMonsterMgr : public RecordMgr<clsMonsterData> {
  GAME_CLASS(clsMonsterMgr, clsCoreObj)
  GAME_EVENT(AddMonster)
  GAME_EVENT(DelMonster)

 public:
  clsMonsterMgr() : RecordMgr({event_AddMonster, event_DelMonster, "s_get_monster_info"}) {}

  // One that dies with its owner does not appear before it.
  void AddMonster(const Announce& announce, const Value& ControlUid, const Value& Owner,
                  bool IsOwnerDieDel);
  void BringMinionsOf(clsBaseSceneObj& owner);  // who has just appeared
  void UpdateMonsterInfo(const Value& Info) { Update(Info); }
  void DelMonster(const Value& Uid) { Delete(Uid); }
  Ref<clsMonsterData> GetMonsterByUid(const Value& Uid) const { return m_Records.Find(Uid); }
};

clsMonsterMgr& MonsterMgr();
