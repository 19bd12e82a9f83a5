#pragma once

#include <optional>

#include "core/pool.h"
#include "screen/scene/sceneObj.h"

// For developers: the damage of chosen fighters, skill by skill, to be printed to the log.
class DamageRecord {
 public:
  void EnableDamageRecord(bool IsResetRecord);  // of every player
  void Mark(ObjUid Uid) { m_Records[Uid]; }
  bool IsMarked(ObjUid Uid) const { return m_Records.contains(Uid); }

  void UpdateDamageRecord(ObjUid AttackerUid, int SkillId, double SubValue);
  void ShowDamageRecord() const;

 private:
  struct Tally {
    void Add(double damage);

    double Sum = 0, Min = 0, Max = 0;
    int Valid = 0, Useless = 0;  // hits with and without damage
  };
  struct Record {
    void Show() const;

    std::optional<double> RecordTime;  // battle clock, of the first hit
    Tally total;
    PoolMap<int, Tally> skills;
  };

  PoolMap<ObjUid, Record> m_Records;
};
