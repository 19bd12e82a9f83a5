/*
 * Reads the single row of skill and talent settings and answers lookups by id and level. Each Read
 * binds columns to fields, and SkillCfg::Read gathers the nested ones and then checks that
 * companions refer to known talents.
 */
#include "combat/skill/skillCfg.h"

#include "base/row/rowReader.h"
#include "record/sheetRows.h"
#include "world/action/actionRows.h"

const OneRow<SkillCfg> SkillCfg::kTable("setting/skill_cfg");

void ResourceAmount::Read(RowReader& in) { in.Items(2, resource, amount); }

void GrooveSkill::Read(RowReader& in) {
  FIELDS(in, PreSkill, SubType, NeedLevel, Job, SkillType, HurtFactor, HurtScheme);
  FIELDS(in, StateList, ActionList, UsePoint, RecoverPoint, AutoAim, Effects, UseEffects);
}

template <class Level>
void SkillCfg::Levels<Level>::Read(RowReader& in) {
  FIELDS(in, Infos);
}

void SkillCfg::SkillLevel::Read(RowReader& in) {
  FIELDS(in, FixedHurt, FixedDefense, SubCD, NeedLevel, Price);
}
void SkillCfg::GiftLevel::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Args);
  FIELDS(in, ExpendArgs, Price);
  in.CheckAs<Id<CounterRow>>({"ExpendArgs"});
}
void SkillCfg::Gift::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Type);
  FIELDS(in, IsInitial, name, Desc);
  in.Field("GiftType", rating);
}
void SkillCfg::Talents::Read(RowReader& in) { FIELDS(in, Gift); }
void SkillCfg::Total::Read(RowReader& in) { FIELDS(in, BasePower); }
void SkillCfg::Aim::Read(RowReader& in) { FIELDS(in, Range, Height, Angle); }

void SkillCfg::Read(RowReader& in) {
  FIELDS(in, SkillInfo, GiftInfo, GiftEffect, Skill2Gift, MercenaryToId, GiftLevelUp, DamageCfg,
         AimCfg);
  in.Rest(grooveSkills);
  // A talent needs both its description in GiftInfo and its levels in GiftEffect; lacking either
  // one is reported with its id.
  for (const auto& [companion, talents] : MercenaryToId) {
    for (const int id : talents.Gift) {
      if (GiftInfo.contains(id) && GiftEffect.contains(id)) continue;
      in.Complain("MercenaryToId", "no talent " + std::to_string(id));
    }
  }
}

// Row 0 steps in only for a skill without a row of its own. If a skill has a row with levels 1 to
// 10, level 11 gives null and doesn't fall back.
const SkillCfg::SkillLevel* SkillCfg::SkillAt(int SkillId, int level) const {
  const auto* const own = FindIn(SkillInfo, SkillId);
  const auto* const row = own ? own : FindIn(SkillInfo, 0);
  return row ? FindIn(row->Infos, level) : nullptr;
}

// Talents have no shared row, so an unknown id gives null just as an unknown level does.
const SkillCfg::GiftLevel* SkillCfg::GiftAt(int GiftId, int level) const {
  const auto* const row = FindIn(GiftEffect, GiftId);
  return row ? FindIn(row->Infos, level) : nullptr;
}
