#include "feature/growth/companionChecks.h"

#include <algorithm>
#include <set>

#include "base/setting.h"
#include "combat/ai/aiSkillRows.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/skill/skillInfo.h"
#include "feature/activity/lottery.h"
#include "feature/activity/welfareRows.h"
#include "feature/growth/archiveRows.h"
#include "feature/growth/companionRows.h"
#include "feature/growth/skillRows.h"
#include "feature/item/compoundRow.h"
#include "feature/worn/gearRows.h"
#include "record/item/itemRow.h"
#include "record/item/reward.h"
#include "world/model/shapeRow.h"

namespace {

// Without what these look for a page of its windows stays empty, or nobody gets it.
using Needs = Closure<void(bool has, const char* what)>;

// What a group and those that it turns to list, and its common skill. A joint attack is on no
// button.
void AddSkillsOf(const SkillGroupRow& group, std::set<int>& skills, int depth = 0) {
  constexpr int kDeepest = 3;
  skills.insert(group.SkillList.begin(), group.SkillList.end());
  for (const SkillGroupRow::Entry& entry : group.Judgement) {
    if (entry.isCommon) skills.insert(entry.Skill);
    if (entry.SkillGroup && depth < kDeepest) AddSkillsOf(*entry.SkillGroup, skills, depth + 1);
  }
}

void CheckSkills(int companion, const Value& row, const Needs& needs) {
  const auto isUnnamed = [](int id) {
    const SkillInfo* const skill = SkillInfo::kTable.Find(id);
    return skill && skill->name.empty();
  };
  const auto isOfAnother = [companion](int id) {
    const AiSkillRow* const skill = AiSkillRow::kTable.Find(id);
    return skill && CompanionOfSkill(skill->RealSkillId.Int()) != companion;
  };
  const SkillGroupRow* const group = SkillGroupRow::kTable.Find(row["SkillGroupId"_n]);
  needs(SkillSlotRow::kTable.Find(companion), "no skills in setting/skill_slot");
  needs(std::ranges::none_of(SkillsOf(companion), isUnnamed), "a skill without tips()");
  std::set<int> tried;
  if (group) AddSkillsOf(*group, tried);
  needs(std::ranges::none_of(tried, isOfAnother), "its ai_group has skills that are not its own");
  needs(!group || std::ranges::any_of(group->Judgement, &SkillGroupRow::Entry::isCommon),
        "its ai_group answers to no tap in a duel");
  needs(static_cast<bool>(row["CmdGroupId"_n]), "no CmdGroup of setting/autofight_cfg");
  needs(PeakAttrRow::kTable.Find(companion), "no levelled() in setting/stage/stage_cfg");
}

// Galaxies and talents serve a kind of attack, or all.
void CheckKind(int companion, const Value& row, const Needs& needs) {
  constexpr int kPhysical = 1, kMagical = 2;  // or both
  constexpr int kServesAll = 1, kServesPhysical = 3, kServesMagical = 4;
  const bool isPhysical = row["AttrPrint"_n] != kMagical;
  const bool isMagical = row["AttrPrint"_n] != kPhysical;
  const auto isServedBy = [companion](int galaxy) {
    return std::ranges::count(GalaxyRow::kTable.At(galaxy).MercenaryIds, companion) > 0;
  };
  const auto isForItsAttack = [=](int talent) {
    const SkillCfg::GiftLevel* const first = SkillCfg::kTable->GiftAt(talent, 1);
    return first && ((isPhysical && first->ExpendArgs == "AddAtkPer"_n) ||
                     (isMagical && first->ExpendArgs == "AddMagAtkPer"_n));
  };
  needs(row["AtkBase"_n].Number() > 0 && row["HpBase"_n].Number() > row["AtkBase"_n].Number(),
        "no attack, or no more health than that");
  needs(isServedBy(kServesAll), "missing in ALL of setting/item/equip_cfg");
  needs(isServedBy(kServesPhysical) == isPhysical && isServedBy(kServesMagical) == isMagical,
        "not among its kind in setting/item/equip_cfg");
  needs(!TalentsOf(companion).empty(), "no talents in setting/skill_cfg");
  needs(std::ranges::any_of(TalentsOf(companion), isForItsAttack),
        "no talent for its kind of attack in setting/skill_cfg");
}

void CheckItems(int companion, const Value& row, const Needs& needs) {
  const ItemRow* const card = ItemRow::kTable.Find(CardOf(companion));
  needs(card, "no card in setting/item/item_cfg/people");
  needs(!card || card->name == row["Name"_n].Text(), "its card has another name");
  needs(CompoundRow::kTable.Find(CardOf(companion)), "no card in setting/compound_cfg");
  needs(static_cast<bool>(ALLSETTING("FASHION_CFG"_n)["角色时装列表"_n][companion]),
        "no fashions in setting/item/fashion_attribute");
  const auto& drawn = RewardRule::kTable.At(DrawRow::Recruiting(0).Normal).entries;
  needs(std::ranges::count(drawn, FragmentOf(companion),
                           [](const auto& prize) { return prize.GetItem().Int(); }) > 0,
        "missing in anybody() of setting/reward/reward_item_cfg");
  needs(BiographyRow::Of(companion), "no story in setting/shared/biographies");
  const Name account = std::to_string(companion);
  needs(static_cast<bool>(setting().Get("setting/practice")["Roles"_n][account]),
        "no tries() in setting/practice");
}

void CheckCompanions(const Table& file, const Setting::Complain& complain) {
  if (!setting().IsChecking()) return;
  for (const auto& [id, row] : file["ConstInfo"_n]["佣兵表"_n]) {
    const auto needs = [&, id = id](bool has, const char* what) {
      if (!has) complain({"ConstInfo"_n, "佣兵表"_n, id, "Name"_n}, what);
    };
    for (const auto check : {CheckSkills, CheckKind, CheckItems}) check(id.Int(), row, needs);
  }
}

// A talent stays with the skill that it is for when another comes on the button.
void CheckTalents(const Table& file, const Setting::Complain& complain) {
  if (!setting().IsChecking()) return;
  for (const auto& [skill, talents] : file["Skill2Gift"_n]) {
    for (const auto& [place, talent] : talents) {
      const int companion = CompanionOfTalent(talent.Int());
      if (!companion || SkillSlotRow::Of(companion).SlotOf(skill.Int())) continue;
      complain({"Skill2Gift"_n, skill},
               "no button of " + std::to_string(companion) + " has skill " + skill.ToText());
    }
  }
}

void CheckFashions(const Table& file, const Setting::Complain& complain) {
  if (!setting().IsChecking()) return;
  std::set<int> worn;
  for (const auto& [companion, row] : file["角色时装列表"_n]) {
    for (const auto& [place, fashion] : row["FashionList"_n]) {
      const int id = fashion.Int();
      if (!worn.insert(id).second) continue;
      const auto lacks = [&, companion = companion](bool has, const char* what) {
        if (!has) complain({"角色时装列表"_n, companion}, std::to_string(id) + " has " + what);
      };
      lacks(ItemRow::kTable.Find(id), "no item");
      lacks(ShapeRow::kTable.Find(id), "no shape in setting/shape_info");
      lacks(CompoundRow::kTable.Find(id), "no cloth in setting/compound_cfg");
    }
  }
  for (const ItemRow& cloth : ItemRow::kTable) {
    if (!cloth.FashionDress || worn.contains(cloth.FashionDress.Int())) continue;
    complain({"角色时装列表"_n}, "nobody wears what is made of " + cloth.name);
  }
}

}  // namespace

void AddCompanionChecks() {
  setting().AddCheck("setting/item/fashion_attribute", CheckFashions);
  setting().AddCheck("setting/yongbing_cfg", CheckCompanions);
  setting().AddCheck("setting/skill_cfg", CheckTalents);
}
