#pragma once

#include <map>

#include "base/row/rowTable.h"
#include "core/nameMap.h"

struct AudioRow;
struct EffectRow;

// How hits look and sound, by their AtkType.
struct HitLooks {
  static const OneRow<HitLooks> kTable;
  void Read(RowReader& in);

  using ByWord = NameMap<Id<EffectRow>>;
  using ByElement = std::map<int, ByWord>;

  ByWord HitEffect;                            // of blunt weapons, which have no flash
  NameMap<ByWord> HitBladeFlashEffect;         // then by direction
  ByElement ElementEffect;                     // of a player's hits on others
  ByElement HeroElementEffect;                 // of all the rest
  NameMap<NameMap<Id<AudioRow>>> SoundEffect;  // then on "机械怪" or "肉质怪"
};
