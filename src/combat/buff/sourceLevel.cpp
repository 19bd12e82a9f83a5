#include <algorithm>

#include "base/setting.h"
#include "combat/buff/buffArgs.h"
#include "combat/buff/buffContext.h"
#include "combat/fighter/fighter.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "record/userMgr.h"

namespace {

int GrooveLevel(const Value& SkillId) {
  const clsUserData* const hero = UserMgr().Hero();
  if (!hero) return 1;
  for (const auto& [slot, groove] : hero->GetSkillGrooveVar()) {
    if (groove["SkillId"_n] == SkillId) return groove["Level"_n].Int(1);
  }
  return 1;
}

// Of the first of its skills for which fits(skill id, row of the sheet) holds.
template <class Fits>
int CompanionSkillLevel(const clsBaseFighter* fighter, Fits fits) {
  const clsUserData* const hero = UserMgr().Hero();
  const Ref<clsMercenaryData> companion =
      hero && fighter ? hero->FindMercenary(fighter->GetId()) : nullptr;
  if (!companion) return 1;
  const Value rows = AttrSheet("MERCENARY_CFG"_n, "佣兵技能表"_n);
  for (const auto& [place, skill] : companion->GetSkillList()) {
    const Value& id = skill["SkillId"_n];
    if (rows[id] && fits(id, rows[id])) return skill["Level"_n].Int(1);
  }
  return 1;
}

}  // namespace

int LevelOfSource(const BuffArgs& args) {
  const clsBaseFighter* const caster = FindFighter(args.CasterFid);
  const std::optional<double> number = ParamNumber(args.Param2);
  if (!caster || !number) return 1;

  const Value &kind = args.Param1, source = *number;
  if (const std::optional<int> named = args.NamedLevel()) return *named;
  if (kind == "ShenJi"_n && caster->IsPlayer()) {
    const Ref<clsItemData> relic = bag().GetItemDataByUid(source);
    return relic ? std::max(relic->GetShenJiLevel(), 1) : 1;
  }
  if (kind == "Skill"_n && caster->IsPlayer()) return GrooveLevel(source);
  if (kind == "Skill"_n && caster->IsMercenary()) {
    return CompanionSkillLevel(caster, [&](const Value& id, const Value&) { return id == source; });
  }
  if (kind != "AISkill"_n) return 1;
  return CompanionSkillLevel(FindFighter(ToObjUid(source)), [&](const Value&, const Value& row) {
    return row["AISkill"_n] == ParamNumber(args.Param3).value_or(-1);
  });
}
