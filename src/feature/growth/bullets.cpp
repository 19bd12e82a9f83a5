// The magazines of the hero's gun: what each does, and where it is loaded.

#include <array>

#include "feature/growth/bulletRows.h"
#include "feature/growth/stepView.h"
#include "feature/item/itemFrames.h"
#include "feature/item/itemIcon.h"
#include "host/gui/buttons.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "record/userMgr.h"
#include "screen/widget/compBaseUI.h"

const ItemRow* FindMagazine(int ItemId) {
  const ItemRow* const row = ItemRow::Find(ItemId);
  return row && row->Category == "子弹"_n ? row : nullptr;
}

bool TakesMagazine(const ItemRow& gun, const ItemRow& magazine) {
  return magazine.Param1.Empty() || magazine.Param1 == gun.Param1;
}

namespace {

// In the gun, from 1 on; 0 = in the bag.
int PlaceOfMagazine(const clsItemData& magazine) {
  const clsUserData& hero = *UserMgr().Hero();
  return hero.GetBulletAUid() == magazine.GetUid()   ? 1
         : hero.GetBulletBUid() == magazine.GetUid() ? 2
                                                     : 0;
}

struct LoadButton {
  Name button;
  std::string text;
  Closure<void()> act;  // none: there is nothing to do
};

// By where it is: into each place, the two changed round, or out of the second.
std::array<LoadButton, 2> LoadButtonsOf(const clsItemData& magazine) {
  const double uid = magazine.GetUid();
  const auto load = [uid](int place) { return Asks("s_bullet_oper"_n, {uid, place}); };
  const auto swap = Asks("s_bullet_interconvert"_n, {});
  const bool hasSecond{bag().Find(UserMgr().Hero()->GetBulletBUid())};
  switch (PlaceOfMagazine(magazine)) {
    case 1: return {{{"FirstBtn", "", {}}, {"SecondBtn", "装入B", hasSecond ? swap : nullptr}}};
    case 2: return {{{"FirstBtn", "装入A", swap}, {"SecondBtn", "卸下", load(0)}}};
    default: return {{{"FirstBtn", "装入A", load(1)}, {"SecondBtn", "装入B", load(2)}}};
  }
}

void FillMagazine(clsCompBaseUI& frame, const Value& Uid) {
  const Ref<clsItemData> magazine = bag().Find(Uid);
  if (!magazine) return itemFrames().HideOwn();
  const ItemRow& row = *magazine->GetItemCfg();
  constexpr const char* kPlaces[] = {"", "（A）", "（B）"};
  frame.FillTexts(Table{
      {"Name", row.name + kPlaces[PlaceOfMagazine(*magazine)]},
      {"Power", row.GetBulletPower(magazine->GetLevel(), magazine->GetBreakTime()).value_or(0)},
      {"Desc", row.Desc}});
  Node& icon = frame.Comp("Icon"_n);
  icon.RemoveAllChild();
  clsItemIcon(&icon, Reward(row.id, 1)).ShowIcon();
  for (const LoadButton& load : LoadButtonsOf(*magazine)) {
    frame.Show(load.button, static_cast<bool>(load.act));
    frame.Comp<Button>(load.button).Caption()->SetText(load.text);
    if (load.act) frame.OnClick(load.button, load.act);
  }
}

void ShowMagazine(const Value& Uid) {
  clsCompBaseUI& frame = itemFrames().ShowOwn("weapon/magazine");
  frame.Follow({"c_bullet_oper"_n, "c_bullet_interconvert"_n},
               [&frame, Uid] { FillMagazine(frame, Uid); });
}

}  // namespace

void AddBullets(Client&) {
  itemFrames().acts["子弹"_n] = {"装填", ShowMagazine};
  itemFrames().acts["武器"_n] = {
      "装备", [](const Value& Uid) { Asks("s_weapon_replace_rabbet"_n, {Uid})(); }};
}
