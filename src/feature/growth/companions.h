#pragma once

#include "screen/view/services.h"

// What the player sees of his companions beside the fight: that one has joined him.
class Companions : public MercenaryService {
 public:
  Companions();

  Ref<clsComp2D> ShowMercenaryBirthView(const Value& MercenaryId) override;
};
