#pragma once

#include <optional>

#include "base/module.h"
#include "core/table.h"

// Small things that belong to no record.
class clsOtherData : public Module {
 public:
  // What the enhancement of the hero's weapon adds to attacks; none without a hero. A list of
  // counters, if one is given, gets both where they are above 0.
  struct WeaponBonus {
    double melee, range;
  };
  std::optional<WeaponBonus> GetEchanceAddData(const Value& Counters = {}) const;
  static WeaponBonus WeaponBonusAt(int EnhanceLv);

  // Effects of hits, as many in a frame as the picture quality allows.
  int InitHitEffectMaxCount() const;
  bool TakeHitEffect(int frame);  // false if all of that frame have been taken
  void InitHitEffectData();
  Table m_HitEffectData;  // by frame, from the one key to the other
  int m_MinFrameKey = 0, m_MaxFrameKey = 0;
  int m_HitEffectCount = 0, m_HitEffectFrame = 0;

  // The last change of two values of the hero, for the level-up view.
  struct Change {
    double before = 0, now = 0;
  };
  Change Strength, SkillPoint;
};

clsOtherData& OtherData();
