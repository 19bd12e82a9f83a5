// The hero's guns and their magazines: what each is, where it is loaded, and how it grows.

#include "feature/worn/bullets.h"

#include <algorithm>
#include <array>
#include <memory>
#include <tuple>

#include "base/messages.h"
#include "base/row/rowReader.h"
#include "core/tableTools.h"
#include "core/text.h"
#include "feature/growth/stepView.h"
#include "feature/item/itemFrames.h"
#include "feature/item/itemIcon.h"
#include "feature/worn/bulletRows.h"
#include "feature/worn/feedView.h"
#include "host/gui/buttons.h"
#include "record/item/itemData.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"
#include "screen/widget/compBaseUI.h"

// ---- The rows

const RowTable<MagazineRow> MagazineRow::kTable("setting/item/bullet_cfg", "GROWTH");

void MagazineRow::Read(RowReader& in) { REQUIRED_FIELDS(in, Food, Levels, Breaks); }

const MagazineRow& MagazineRow::Of(int ItemId) {
  return kTable.At(ItemRow::kTable.At(ItemId).Quality);
}

int MagazineRow::LevelsAfter(int BreakTime) const {
  constexpr int kLevelsOfTier = 5;
  return std::min(Levels, kLevelsOfTier * (BreakTime + 1));
}

GrowthStep MagazineRow::BreakAfter(int level, int BreakTime) const {
  const int most = LevelsAfter(BreakTime);
  return {.price = Breaks,
          .barrier = most >= Levels ? "不能再突破了"
                     : level < most ? text::Format("%d级才能突破", {most})
                                    : ""};
}

double MagazineExpOf(int level) { return 10.0 * level; }

double EatenByMagazine(int level, double exp) {
  return exp + MagazineExpOf(level) * (level - 1) / 2;
}

int BreaksOfMagazine(int BreakTime) { return std::clamp(BreakTime, 0, 5); }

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

std::string NameOfMagazine(const clsItemData& magazine) {
  constexpr const char* kPlaces[] = {"", " · A", " · B"};
  return text::Format("%s Lv%d%s", {magazine.GetItemCfg()->name, magazine.GetLevel(),
                                    kPlaces[PlaceOfMagazine(magazine)]});
}

int PowerOfMagazine(const clsItemData& magazine) {
  return magazine.GetItemCfg()
      ->GetBulletPower(magazine.GetLevel(), magazine.GetBreakTime())
      .value_or(0);
}

// ---- The frame of one

struct MagazineButton {
  Name button;
  std::string text;
  Closure<void()> act;  // none: there is nothing to do
};

// By where it is: into each place, the two changed round, or out of the second.
std::array<MagazineButton, 2> LoadButtonsOf(const clsItemData& magazine) {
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

// At the end of a tier that is a breakthrough, else food.
MagazineButton GrowButtonOf(const clsItemData& magazine, const Closure<void()>& feed) {
  const MagazineRow& row = MagazineRow::Of(magazine.GetItemId());
  const int breaks = BreaksOfMagazine(magazine.GetBreakTime());
  if (!row.BreakAfter(magazine.GetLevel(), breaks).barrier.empty())
    return {"GrowBtn", "强化", feed};
  std::string price;
  for (const Reward& part : row.Breaks) {
    price += text::Format("%s%s×%d", {price.empty() ? "" : "、", part.item->name, part.Amount});
  }
  return {"GrowBtn", "突破",
          AsksFirst(text::Format("突破需要%s。#r此后：%s",
                                 {price, magazine.GetItemCfg()->tiers[breaks].Desc}),
                    Asks("s_bullet_break"_n, {magazine.GetUid()}))};
}

// What its breakthroughs have brought, and the next one.
std::string TricksOf(const clsItemData& magazine) {
  const ItemRow& row = *magazine.GetItemCfg();
  std::string tricks;
  const int breaks = BreaksOfMagazine(magazine.GetBreakTime());
  const bool hasNext = MagazineRow::Of(row.id).LevelsAfter(breaks) < MagazineRow::Of(row.id).Levels;
  for (int i = 0; i < breaks + hasNext; ++i) {
    tricks += text::Format(i < breaks ? "[m5]%s#n  " : "[t7]突破后%s#n", {row.tiers[i].Desc});
  }
  return tricks;
}

void ShowMagazineFood(clsCompBaseUI& frame, const clsItemData& eater, std::set<double>& chosen,
                      const Closure<void()>& showAgain) {
  const MagazineRow& row = MagazineRow::Of(eater.GetItemId());
  Feeding feeding{.uid = eater.GetUid(),
                  .request = "s_bullet_upgrade"_n,
                  .name = NameOfMagazine(eater),
                  .gain = text::Format("威力 %d%%", {PowerOfMagazine(eater)}),
                  .exp = eater.GetExp(),
                  .needed = MagazineExpOf(eater.GetLevel()),
                  .hint = "选择要消耗的弹匣"};
  const int most = row.LevelsAfter(BreaksOfMagazine(eater.GetBreakTime()));
  if (eater.GetLevel() >= most)
    feeding.barrier = most < row.Levels ? "需要先突破" : "已达到最高等级";
  for (const Ref<clsItemData>& item : bag().GetItemBySort("子弹"_n)) {
    if (item->IsWorn() || &*item == &eater) continue;
    const double exp =
        MagazineRow::Of(item->GetItemId()).Food + EatenByMagazine(item->GetLevel(), item->GetExp());
    feeding.food.push_back({item, NameOfMagazine(*item), text::Format("经验+%d", {exp}), exp});
  }
  std::ranges::stable_sort(feeding.food, {},
                           [](const Feeding::Food& food) {  // the plain ones first
                             return food.item->GetQuality();
                           });
  ShowFeeding(frame, feeding, chosen, showAgain);
}

void FillMagazine(clsCompBaseUI& frame, double uid, const std::shared_ptr<std::set<double>>& food) {
  const Ref<clsItemData> magazine = bag().Find(uid);
  if (!magazine) return itemFrames().HideOwn();
  bag().RemoveNewly(*magazine);
  const auto showAgain = [&frame, uid, food] { FillMagazine(frame, uid, food); };
  frame.FillTexts(Table{{"Name", NameOfMagazine(*magazine)},
                        {"Power", PowerOfMagazine(*magazine)},
                        {"Tricks", TricksOf(*magazine)},
                        {"Desc", magazine->GetItemCfg()->Desc}});
  Node& icon = frame.Comp("Icon"_n);
  icon.RemoveAllChild();
  clsItemIcon(&icon, Reward(magazine->GetItemId(), 1)).ShowIcon();

  const auto [first, second] = LoadButtonsOf(*magazine);
  const auto feed = [&frame, showAgain] {
    frame.SetPart("Frame"_n, "weapon/feed");
    showAgain();
  };
  const bool isWorn = magazine->IsWorn();
  const bool hasGrown = magazine->GetLevel() > 1 || magazine->GetExp() > 0;
  std::vector<MagazineButton> buttons{
      GrowButtonOf(*magazine, feed), first, second,
      MagazineButton{"DecomposeBtn", "分解",
                     isWorn ? nullptr
                            : AsksBeforeLoss({magazine}, "只得回一半的材料。#r确定分解",
                                             Asks("s_bullet_decompose"_n, {uid}), 0)},
      MagazineButton{"RebirthBtn", "重生",
                     hasGrown ? AsksFirst({ItemRow::kDiamonds, kMagazineRebirth},
                                          "，得回它吃掉的弹匣", Asks("s_bullet_rebirth"_n, {uid}))
                              : nullptr}};
  for (const MagazineButton& button : buttons) {
    frame.Show(button.button, static_cast<bool>(button.act));
  }
  std::erase_if(buttons, [](const MagazineButton& button) { return !button.act; });
  for (std::size_t i = 0; i < buttons.size(); ++i) {
    constexpr std::size_t kPerLine = 3;
    const std::size_t line = i / kPerLine,
                      inLine = std::min(buttons.size() - line * kPerLine, kPerLine);
    Button& button = frame.Comp<Button>(buttons[i].button);
    button.SetPosition(200 * (i % kPerLine - (inLine - 1) / 2.0), 140 + 74.0 * line);
    button.Caption()->SetText(buttons[i].text);
    frame.OnClick(buttons[i].button, buttons[i].act);
  }
  const Ref<clsCompBaseUI> open = frame.Part("Frame"_n);
  if (open) ShowMagazineFood(*open, *magazine, *food, showAgain);
}

void ShowMagazine(const Value& Uid) {
  clsCompBaseUI& frame = itemFrames().ShowOwn("weapon/magazine");
  const auto food = std::make_shared<std::set<double>>();
  frame.FollowByFrame({"c_bullet_oper"_n, "c_bullet_interconvert"_n, "c_bullet_upgrade"_n,
                       "c_bullet_break"_n, "c_bullet_decompose"_n, "c_bullet_rebirth"_n},
                      [&frame, uid = Uid.Number(), food] { FillMagazine(frame, uid, food); });
}

}  // namespace

const char* NewMarkOf(const clsItemData& item) {
  return bag().ItemIsNewly(item) && !item.IsWorn() ? "[m5]新获得#n   " : "";
}

// Those that are as they were made are one for each kind.
std::vector<Goal> ListArms() {
  std::vector<Goal> goals;
  for (const Ref<clsItemData>& gun : bag().GetItemBySort("武器"_n)) {
    constexpr int kGunSeries = 2;
    if (gun->GetSeries() != kGunSeries) continue;
    goals.push_back({.text = gun->GetItemCfg()->name,
                     .rewards = {{gun->GetItemId(), 1}},
                     .state = Goal::kReady,
                     .action = "装备",
                     .isQuiet = true,
                     .note = NewMarkOf(*gun) + std::string(gun->IsWorn() ? "使用中" : "")});
    if (!gun->IsWorn()) goals.back().claim = Asks("s_weapon_replace_rabbet"_n, {gun->GetUid()});
  }
  Bag::Items magazines = bag().GetItemBySort("子弹"_n);
  const auto rankOf = [](const Ref<clsItemData>& item) {
    const int place = PlaceOfMagazine(*item);
    return std::tuple(place ? place : 3, -item->GetQuality(), -item->GetLevel(), item->GetItemId());
  };
  std::ranges::stable_sort(magazines, {}, rankOf);
  int same = 0;
  for (std::size_t i = 0; i < magazines.size(); ++i) {
    const clsItemData& item = *magazines[i];
    const bool isNew = !item.IsWorn() && item.GetLevel() == 1 && item.GetExp() == 0;
    ++same;
    if (isNew && i + 1 < magazines.size() && rankOf(magazines[i]) == rankOf(magazines[i + 1]) &&
        magazines[i + 1]->GetExp() == 0) {
      continue;
    }
    goals.push_back(
        {.text = NameOfMagazine(item),
         .rewards = {{item.GetItemId(), static_cast<double>(std::exchange(same, 0))}},
         .state = Goal::kReady,
         .claim = [uid = item.GetUid()] { ShowMagazine(uid); },
         .action = "查看",
         .isQuiet = true,
         .note = text::Format("%s威力 %d%%", {NewMarkOf(item), PowerOfMagazine(item)})});
  }
  return goals;
}

void AddBullets(Client&) {
  clsForMaker& on = for_maker();
  on.Install("c_weapon_rabbet_info", [](const Table& List) {
    if (!UserMgr().Hero()) return;
    Table all = table::clone(UserMgr().Hero()->GetWeaponRabbetList());
    for (const auto& [place, slot] : List) all.Set(slot["Index"_n], slot);
    UserMgr().Hero()->SetWeaponRabbetList(all);
  });
  on.Install("c_bullet_rebirth", GiveBack);
  on.Install("c_bullet_decompose", [](double /*Uid*/, const Rewards& List) {
    AddRewardPopup(List, -1, RewardService::kDecomposed);
  });

  itemFrames().acts["子弹"_n] = {"装填", ShowMagazine};
  itemFrames().acts["武器"_n] = {
      "装备", [](const Value& Uid) { Asks("s_weapon_replace_rabbet"_n, {Uid})(); }};
}
