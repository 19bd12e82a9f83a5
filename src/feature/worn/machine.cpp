#include "feature/worn/machine.h"

#include "core/text.h"
#include "feature/growth/stepView.h"
#include "feature/item/itemFrames.h"
#include "feature/item/itemIcon.h"
#include "feature/worn/machineRows.h"
#include "feature/worn/wornView.h"
#include "host/gui/buttons.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "screen/widget/compBaseUI.h"

namespace {

const MachineRules& Machine() { return *MachineRules::kTable; }
Ref<clsItemData> OwnMachine() { return bag().GetItemDataById(Machine().Item.Int()); }
int LevelOf(const clsItemData& machine) { return std::max(machine.GetShenJiLevel(), 1); }

std::string DescribeShield(int level) {
  return text::Format("受到攻击时展开护盾，吸收最大生命%d%%的伤害，每20秒一次",
                      {Machine().ShieldAt(level)});
}

double PowerAt(int level) {
  return PowerForTeam([level](int, bool isCaptain) {
    return isCaptain ? Machine().GainsAt(level) : AttributeGains();
  });
}

}  // namespace

std::string StateOfMachine() {
  const Ref<clsItemData> own = OwnMachine();
  return !own ? "未合成" : own->IsWorn() ? text::Format("%d级", {LevelOf(*own)}) : "空";
}

void ShowMachine(clsCompBaseUI& page) {
  const Ref<clsItemData> own = OwnMachine();
  const int level = own ? LevelOf(*own) : 1;
  const GrowthStep step = own ? Machine().After(level) : GrowthStep{.price = {Machine().Make}};
  const bool isHighest = !step.barrier.empty();
  Node& icon = page.Comp("Icon"_n);
  icon.RemoveAllChild();
  clsItemIcon(&icon, Reward(Machine().Item.Int(), 1)).ShowIcon();
  page.FillTexts(Table{
      {"Name", Machine().Item->name},
      {"Level", own ? text::Format("%d级   战斗力 +%d", {level, PowerAt(level)}) : ""},
      {"Now", DescribeShield(level)},
      {"Next",
       own && !isHighest ? text::Format("下一级：%d%%", {Machine().ShieldAt(level + 1)}) : ""},
      {"Verb", own && own->IsWorn() ? "卸下" : "装备"},
      {"Act", own ? "强化" : "合成"}});
  page.Show("Buttons"_n, static_cast<bool>(own));
  if (!own) return ShowStep(page, step, Asks("s_shen_ji_composite"_n, {Machine().Item.Int()}));
  const double uid = own->GetUid();
  page.OnClick("WearBtn"_n, Asks("s_shen_ji_oper"_n, {uid}));
  OfferStep(page, "RebirthBtn"_n, {.barrier = level > 1 ? "" : "强化之后才能重生"},
            AsksFirst(Machine().Rebirth,
                      text::Format("，让它回到1级，得回%d枚%s",
                                   {Machine().EatenBy(level), Machine().Make.item->name}),
                      Asks("s_shen_ji_rebirth"_n, {uid})));
  ShowStep(page, step, OncePerDoubleTap(page, Asks("s_shen_ji_upgrade"_n, {uid})));
}
