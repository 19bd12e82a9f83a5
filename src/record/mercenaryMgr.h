#pragma once

#include "record/mercenaryData.h"
#include "record/recordMgr.h"

// The companions in the scene, and what goes with the hero's own: expeditions, fetters and the
// marks of what is new.
class clsMercenaryMgr : public RecordMgr<clsMercenaryData> {
  GAME_CLASS(clsMercenaryMgr, clsCoreObj)
  GAME_EVENT(AddMercenary)
  GAME_EVENT(DelMercenary)

 public:
  clsMercenaryMgr();

  // ---- In the scene

  void AddMercenary(const Announce& announce, const Value& ClientMode);  // 1 = this client runs it
  void UpdateMercenaryInfo(const Value& Info);
  void DelMercenary(const Value& Uid) { Delete(Uid); }
  Ref<clsMercenaryData> GetMercenaryByUid(const Value& Uid) const { return m_Records.Find(Uid); }

  // ---- The hero's roster

  int GetMercenaryFightNum() const;
  void UpdateEquip(const Value& Mid, const Table& Items);
  // What complete fetters add to the damage of a skill, in percentage points.
  double FetterPercent(const Value& Mid, const Value& SkillId) const;

  void UpdateExpeditionMercenaryInfos(const Value& MercenaryHpList);
  const Table& GetExpeditionMercenaryInfos() const { return m_ExpeditionMercenaryInfos; }  // by id
  Table GetDieMercenaryDatas() const;                      // a list of ids
  double GetExpeditionHp(const Value& MercenaryId) const;  // percent; of the fallen 0

  // ---- What is new

  void PassStageHandle(const Value& StageId);
  const Table& GetNewStorys() const { return m_NewStorys; }  // companion id -> biography id
  void ForgetNewStory(int companion) { m_NewStorys.Set(companion, {}); }

  void ItemNewHandle(const Value& ItemId);
  const Table& GetNewFashions() const { return m_NewFashions; }  // companion id -> item ids
  void ForgetNewFashions(int companion);  // his, also for others who can wear them
  struct Fashions {
    int owned = 0, all = 0;
    Value best;  // of the owned ones
  };
  Fashions CalcFashionCountAndMaxQuality(const Value& MercenaryId) const;

  void ClearData() override;

  // Kept for the companions' views.
  SAVE_VAR(Value, OldFashionUid)
  SAVE_VAR(Table, OldFateList)

 private:
  Table m_ExpeditionMercenaryInfos;
  Table m_NewStorys;
  Table m_NewFashions;
};

clsMercenaryMgr& MercenaryMgr();
Ref<clsMercenaryData> OwnCompanion(const Value& Mid);  // the hero's; none who has not joined
