/*
 * Loads the rows of skills and of the skill slots of companions, and runs the rule that belongs to
 * a phase of a skill. Run binds fighters, skill and hit into a SkillContext and hands it to the
 * rule that Phase picks; RunOn first makes a small hit record for a lone fighter. Lookups that
 * find nothing answer with a shared empty row, so callers can hold a reference without a null
 * check.
 */
#include "combat/skill/skillInfo.h"

#include <algorithm>

#include "base/row/written.h"
#include "base/rule/ruleBook.h"
#include "screen/widget/resRows.h"
#include "world/model/description.h"

const RowTable<SkillInfo> SkillInfo::kTable("setting/skill_info", "SkillData");
const RowTable<SkillSlotRow> SkillSlotRow::kTable("setting/skill_slot", "SkillData");

void ComboSkillInfo::Read(RowReader& in) {
  REQUIRED_FIELDS(in, start);
  FIELDS(in, next, nolimit, changeicon);
  // The icon is a plain Name, so only this check ties it to a row of pictures.
  in.CheckAs<Id<PictureRow>>({"changeicon"});
}

void SkillInfo::Read(RowReader& in) {
  constexpr int kLettersOfTips = 67;  // four lines
  in.Key(SkillId);
  FIELDS(in, SkillType, IsNormalSkill, SkillBtnIcon, name, Desc);
  FIELDS(in, CastCondition, ComsumeEffect, CDEffect, CDPos, AttackSkillEffect, TargetFilter,
         HitSkillEffect, KillSkillEffect, SkillEndEffect, InitEffect);
  FIELDS(in, ActionQueue, ChangeAnim, IsLoop, LoopTimes, IsCanMove, NeedDistance, LockType);
  FIELDS(in, ComboSkillInfo, InterruptSkill, NotInterruptSkill);
  FIELDS(in, TargetCampType, IsIncludeSelf, IsLockTarget, IsIgnoreRushNoHurt, LocalPerformanceType,
         UpgradeSkillId, MercenaryDef, AttackerHitSkillId, SuckBloodParam);
  FIELDS(in, FetterSkillHead, FetterIconPos);
  FIELDS(in, IsForbiddenFetterSkill, FetterSkillId, FetterSkillAct, FetterSkillDist,
         FetterPartnerId, FetterSkillPos);
  in.CheckAs<Id<PictureRow>>({"SkillBtnIcon", "FetterSkillHead"});
  // The clips are read just to be checked and are not kept: the list ends with this method.
  std::vector<Name> DrawnClips;
  FIELDS(in, DrawnClips);
  CheckAnimations(in, "DrawnClips", DrawnClips);
  CheckRoom(in, "Desc", kLettersOfTips);
}

const SkillInfo& SkillInfo::None() {
  static const SkillInfo kNone;
  return kNone;
}

const SkillRule& SkillInfo::Phase(SkillPhase phase) const {
  switch (phase) {
    // Attack leaves the switch for the return below, which also gives a value outside the enum a
    // rule to return.
    case SkillPhase::Attack: break;
    case SkillPhase::Hit: return HitSkillEffect;
    case SkillPhase::End: return SkillEndEffect;
    case SkillPhase::CoolDown: return CDEffect;
    case SkillPhase::Consume: return ComsumeEffect;
  }
  return AttackSkillEffect;
}

Value SkillInfo::Run(SkillPhase phase, clsBaseFighter& Attacker, clsBaseFighter& Hitter,
                     HitInfo& hit) const {
  SkillContext context{Attacker, Hitter, *this, hit};
  return Phase(phase)(context);
}

Value SkillInfo::RunOn(SkillPhase phase, clsBaseFighter& fighter, const Value& ValueCache,
                       Name HitReason) const {
  // Asks for the rule first, so that a phase without one costs no hit record and yields an empty
  // Value.
  if (!Phase(phase)) return {};
  HitInfo hit;
  hit.ValueCache = ValueCache;
  hit.HitReason = HitReason;
  // The fighter stands on both sides, which keeps the context's rule that a hitter is always
  // there.
  return Run(phase, fighter, fighter, hit);
}

Name ButtonOf(std::optional<SkillSlot> slot) {
  // Built once, at the first call, in the order of the enum, so that the slot's number is its
  // index: Blink is 6 and gives "BlinkBtn".
  static const auto kButtons = [] {
    std::vector<Name> buttons;
    for (const char* const word : WordsOf(SkillSlot()))
      buttons.push_back(word + std::string("Btn"));
    return buttons;
  }();
  return slot ? kButtons[static_cast<std::size_t>(*slot)] : "Btn"_n;
}

void SkillSlotRow::Read(RowReader& in) {
  for (std::size_t i = 0; i < kSkillSlots; ++i) in.Field(Name(WordsOf(SkillSlot())[i]), skills[i]);
}

std::optional<SkillSlot> SkillSlotRow::SlotOf(int SkillId) const {
  const auto found = std::ranges::find(skills, Id<SkillInfo>(SkillId));
  // Id 0 means no skill and is refused even if an empty slot compares equal to it. A skill that
  // stands in two slots is found in the first.
  if (SkillId == 0 || found == skills.end()) return {};
  return static_cast<SkillSlot>(found - skills.begin());
}

const SkillSlotRow& SkillSlotRow::Of(int UseMid) {
  static const SkillSlotRow kEmpty;
  const SkillSlotRow* const row = kTable.Find(UseMid);
  return row ? *row : kEmpty;
}
