#include <map>

#include "combat/buff/buffRow.h"
#include "core/text.h"
#include "feature/goals.h"
#include "feature/item/itemFrames.h"
#include "feature/item/itemIcon.h"
#include "feature/worn/weaponWindow.h"
#include "host/gui/buttons.h"
#include "link/networkMgr.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "record/mercenaryData.h"
#include "record/userMgr.h"
#include "screen/widget/compBaseUI.h"

namespace {

using RunesHeld = std::map<int, double>;  // by kind, also those in weapons

RunesHeld HeldRunes() {
  RunesHeld held;
  for (const Ref<clsItemData>& rune : bag().GetItemByItemType({"符文"_n})) {
    held[rune->GetItemId()] += rune->GetAmount();
  }
  return held;
}

std::string NoteOfRune(int rune, const RunesHeld& held) {
  const auto found = held.find(rune);
  const double count = found == held.end() ? 0 : found->second;
  return text::Format("拥有%d   %s", {count, DescribeGains(GainsOfRune(rune, 0))});
}

// Each tells by a tap where it is found. Those that the hero lacks are dim.
Closure<void(Node&)> DrawsRunes(const std::vector<int>& runes, const RunesHeld& held) {
  return [=](Node& place) {
    constexpr double kApart = 64, kScale = 0.85, kLacking = 90;
    double x = 0;
    for (const int rune : runes) {
      clsItemIcon icon(&place, Reward(rune, 1));
      icon.Root()->SetPosition(x, 0);
      icon.Root()->SetScale(kScale);
      icon.ShowIcon();
      icon.CraateShedFrame(0);
      if (!held.contains(rune)) icon.Root()->SetAlpha(kLacking);
      x += kApart;
    }
  };
}

std::vector<Goal> ListRunes() {
  const RunesHeld held = HeldRunes();
  std::vector<Goal> goals;
  for (const int rune : AllRunes()) {
    goals.push_back({.text = ItemRow::kTable.At(rune).name,
                     .note = NoteOfRune(rune, held),
                     .draw = DrawsRunes({rune}, held),
                     .isDrawnFirst = true});
  }
  return goals;
}

std::vector<Goal> ListRuneSuits() {
  const clsUserData* const hero = UserMgr().Hero();
  const Ref<clsMercenaryData> captain = hero ? hero->FindMercenary(hero->GetUseMid()) : nullptr;
  const std::vector<int> inWeapon = captain ? KindsOf(RunesIn(*captain)) : std::vector<int>();
  const RunesHeld held = HeldRunes();
  std::vector<Goal> goals;
  for (const RuneSuitRow& suit : RuneSuitRow::kTable) {
    std::vector<int> runes;
    for (const Id<ItemRow>& rune : suit.Runes) runes.push_back(rune.Int());
    const int worn = suit.CountIn(inWeapon);
    goals.push_back({.text = text::Format("%s   队长%d/%d", {suit.name, worn, runes.size()}),
                     .note = DescribeSuit(suit, worn),
                     .draw = DrawsRunes(runes, held)});
  }
  return goals;
}

// ---- The box of which the player takes one

void TakeRune(double box, int rune) {
  itemFrames().HideOwn();
  networkMgr().SendPto("s_item_use"_n, {"c_item_amount"_n, "c_item_del"_n}, {},
                       {box, 1, Table::List({rune})});
}

void FillRuneBox(clsCompBaseUI& frame, double uid, int chosen) {
  const Ref<clsItemData> box = bag().Find(uid);
  if (!box) return itemFrames().HideOwn();
  const RunesHeld held = HeldRunes();
  Table records;
  for (const Reward& choice : ChoicesIn(*box->GetItemCfg())) {
    const int rune = choice.item.Int();
    records.Push(
        Table{{"Id", rune}, {"Name", choice.item->name}, {"Gain", NoteOfRune(rune, held)}});
  }
  frame.FillList("List"_n, "weapon/row", records, [&](clsCompBaseUI& row, const Value& record) {
    const int rune = record["Id"_n].Int();
    clsItemIcon(&row.Comp("Icon"_n), Reward(rune, 1)).ShowIcon();
    row.Comp<CheckButton>("Btn"_n).SetCheck(rune == chosen);
    row.OnClick("Btn"_n, [&frame, uid, rune] { FillRuneBox(frame, uid, rune); });
  });
  frame.Comp<Button>("TakeBtn"_n).SetEnabled(chosen != 0);
  frame.OnClick("TakeBtn"_n, [uid, chosen] { TakeRune(uid, chosen); });
}

void ShowRuneBox(const Value& Uid) {
  FillRuneBox(itemFrames().ShowOwn("weapon/choose"), Uid.Number(), 0);
}

}  // namespace

// Which runes there are, and what four of them wake together.
void AddRuneAtlas(Client&) {
  itemFrames().acts["指定符文宝箱"_n] = {"选择", ShowRuneBox};
  OfferGoals("CollectibleMainView"_n, "符文图鉴",
             {"c_item_list"_n, "c_item_new"_n, "c_item_del"_n, "c_rune_oper"_n}, [] {
               return std::vector<GoalPage>{{"符文", ListRunes}, {"套装", ListRuneSuits}};
             });
}
