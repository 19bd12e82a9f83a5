#pragma once

#include "screen/view/services.h"

// What the player sees of his companions beside the fight: their window, and that one has joined
// him.
class Companions : public MercenaryService {
 public:
  Companions();

  int GetQualityNum(int MercenaryId) const override;
  bool HasData(const Value& MercenaryId) const override;
  std::vector<int> GetEffects(int MercenaryId) const override;
  bool LeaveToLottery(const Value& MercenaryId) override;
  Ref<clsComp2D> ShowMercenaryBirthView(const Value& MercenaryId) override;
};
