#include "feature/worn/smithy.h"

#include "core/text.h"
#include "feature/goals.h"
#include "feature/growth/stepView.h"
#include "feature/item/itemFrames.h"
#include "feature/worn/ornamentRows.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "record/userMgr.h"
#include "screen/widget/compBaseUI.h"

namespace {

// Where something bars the step, that stands in place of its price.
Goal Work(const std::string& name, const std::string& what, const GrowthStep& step,
          const std::string& verb, Closure<void()> act) {
  Goal work{.text = name, .note = what};
  if (!step.barrier.empty()) return work.note += "#r" + step.barrier, work;
  work.state = Goal::kReady;
  work.price = step.price.front();
  work.action = verb;
  work.claim = std::move(act);
  return work;
}

std::string DescribeSkill(const clsItemData& sword) {
  const std::vector<double>& values = OrnamentRules::kTable->SkillValues;
  const std::size_t level = sword.GetSkillLevel();
  std::string text = "暴击后6秒内伤害提高";
  if (level > 0) text += text::Format("%d%%", {sword.GetSkillValue()});
  if (level < values.size()) text += text::Format("%s%d%%", {level ? " → " : "", values[level]});
  return text;
}

std::vector<Goal> WorksOn(clsCompBaseUI& frame, const clsItemData& sword) {
  const OrnamentRules& rules = *OrnamentRules::kTable;
  const double uid = sword.GetUid();
  const auto once = [&](Name request) { return OncePerDoubleTap(frame, Asks(request, {uid})); };
  std::vector<Goal> works{
      Work("剑意" + (sword.GetSkillLevel() ? text::Format("  %d级", {sword.GetSkillLevel()}) : ""),
           DescribeSkill(sword), rules.SkillAfter(sword.GetSkillLevel()), "提升",
           once("s_weapon_upgrade_skill"_n)),
      Work("打磨", "每条属性换一次数值，只留更好的",
           rules.ToPolish(sword.GetAttributeInfos(), UserMgr().Hero()->GetLevel()), "打磨",
           once("s_weapon_base_wash"_n))};
  if (const ItemRow* const other = OtherSwordOf(*sword.GetItemCfg())) {
    works.push_back(Work("换元素",
                         text::Format("变成%s，枪的子弹也带%s", {other->name, other->Element}),
                         {.price = {rules.Forge}}, "锻造", once("s_weapon_forge"_n)));
  }
  if (!bag().Has(kHeavyGun)) {
    works.push_back(Work("重炮", "抛出会炸开的重弹", {.price = {rules.Develop}}, "研发",
                         Asks("s_weapon_development"_n, {})));
    works.back().pays = "研发一门重炮";
  }
  return works;
}

}  // namespace

void ShowSmithy(double sword) {
  clsCompBaseUI& frame = itemFrames().ShowOwn("factory/smithy");
  FollowGoals(frame,
              {"c_item_list"_n, "c_item_new"_n, "c_item_param_list"_n, "c_hero_change_int"_n},
              [&frame, sword]() -> std::vector<GoalPage> {
                const Ref<clsItemData> item = bag().Find(sword);
                if (!item) return {};
                return {{.name = item->GetItemCfg()->name,
                         .list = [&frame, item] { return WorksOn(frame, *item); },
                         .hint = item->GetItemCfg()->name}};
              });
}
