#pragma once

#include "base/module.h"
#include "core/table.h"

// The missions that companions are sent on, and who is for hire, as the server tells it.
class Missions : public Module {
 public:
  Missions();

  void UpdateMissionInfos(const Value& Infos);
  Value GetMissionInfos(const Value& Pid = {}) const;  // without a pid all, by pid
  Value DelMissionInfo(const Value& Pid);
  bool HasFinishTask() const;
  Table GetMissionMercenarys() const;  // a list of the ids of the hero's own that are out
  bool CheckMissionMercenary(const Value& MercenaryId) const;

  void UpdateMissionOpenInfos(const Table& Ids, int RefreshTimes);
  void DelMissionOpenInfo(const Value& Id);
  const Table& GetOpen() const { return told.open; }  // ids of those that can be accepted
  int GetRefreshTimes() const { return told.refreshTimes; }

  const Table& GetOffers() const { return told.loans; }  // of others: { Uid, Id ... }
  Value GetMissionLoanMerIdBy(const Value& Uid, const Value& MerId) const;
  Value FindLeased(const Value& MerId) const;  // among what the hero offers, or nothing
  bool IsAway(const Value& MerId) const {
    return CheckMissionMercenary(MerId) || FindLeased(MerId);
  }

  void ClearData() override { told = {}; }

 private:
  struct Told {
    Table infos, open, loans, leases;
    int refreshTimes = 0;
  } told;
};

Missions& missions();
