#include "combat/hit/hitLookRow.h"

#include "base/row/rowReader.h"
#include "screen/render/audioRow.h"
#include "screen/render/effectRow.h"

const OneRow<HitLooks> HitLooks::kTable("setting/damage_effect_cfg");

void HitLooks::Read(RowReader& in) {
  FIELDS(in, HitEffect, HitBladeFlashEffect, ElementEffect, HeroElementEffect, SoundEffect);
}
