#include "feature/worn/weaponWindow.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "base/setting.h"
#include "combat/battle/frame/frames.h"
#include "combat/buff/buffRow.h"
#include "core/tableTools.h"
#include "core/text.h"
#include "feature/growth/companionBadges.h"
#include "feature/growth/companionRows.h"
#include "feature/growth/companionWindow.h"
#include "feature/growth/figure.h"
#include "feature/growth/stepView.h"
#include "feature/item/itemFrames.h"
#include "feature/item/itemIcon.h"
#include "feature/worn/feedView.h"
#include "feature/worn/weaponRows.h"
#include "host/gui/buttons.h"
#include "link/networkMgr.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "record/mercenaryMgr.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"
#include "screen/render/audio.h"
#include "screen/view/services.h"
#include "screen/view/views.h"

namespace {

// ---- The weapon

std::string GainOfNext(int level) {
  return text::Format("攻击 +%d  →  +%d", {GainsOfWeapon(level).front().second,
                                           GainsOfWeapon(level + 1).front().second});
}

Table LevelOf(const clsMercenaryData& companion) {
  return {{"Name", NameOfCompanion(companion.GetId())},
          {"Level", LevelOfWeapon(companion.GetWeaponEnhanceLv())}};
}

constexpr int kPutIn = 1, kTakeOut = 2;  // what is done to a rune

// In the bag, where they can be put into a weapon.
Bag::Items FreeRunes() {
  Bag::Items runes = bag().GetItemByItemType({"符文"_n});
  std::erase_if(runes, [](const Ref<clsItemData>& item) {
    return item->IsWorn() || !IsRune(item->GetItemId());
  });
  return runes;
}

// ---- Badges

bool CanRaiseWeapon(const clsMercenaryData& companion) {
  return Fights(companion) &&
         CanRaise(WeaponStepAfter(companion.GetWeaponEnhanceLv(), companion.GetMLevel()));
}
bool CanEnhance(const clsMercenaryData& companion) {
  return !IsTierNext(companion.GetWeaponEnhanceLv()) && CanRaiseWeapon(companion);
}
bool CanAdvance(const clsMercenaryData& companion) {
  return IsTierNext(companion.GetWeaponEnhanceLv()) && CanRaiseWeapon(companion);
}

bool IsMutated(const clsItemData& rune) { return rune.GetIsHasSpecialBuff() == 1; }

AttributeGains GainsOf(const clsItemData& rune) {
  return GainsOfRune(rune.GetItemId(), rune.GetLevel(), rune.GetExtraInfo(), IsMutated(rune));
}

// Equal ones are of equal use. What the rune lab has changed, or has mutated, is unlike any other.
std::tuple<int, int, double> LikeOf(const clsItemData& rune) {
  const bool isPlain = rune.GetExtraInfo().Empty() && !IsMutated(rune);
  return {rune.GetItemId(), rune.GetLevel(), isPlain ? 0 : rune.GetUid()};
}

double PowerOf(const RuneSlots& runes, int level) {
  AttributeGains all = GainsOfSuits(KindsOf(runes));
  for (const Ref<clsItemData>& rune : runes) {
    if (!rune) continue;
    std::ranges::copy(GainsOf(*rune), std::back_inserter(all));
  }
  return PowerOfGains(all, level);
}

// The slot, from 1 on, where a rune makes the most of the weapon, and whether that is more than
// now. Power leaves out what a whole suit does, so none is broken up for it.
std::pair<int, bool> BestSlotFor(const Ref<clsItemData>& rune, const clsMercenaryData& companion) {
  const RuneSlots runes = RunesIn(companion);
  const std::size_t whole = EffectsOfSuits(KindsOf(runes)).size();
  const auto worthOf = [&](const RuneSlots& slots) {
    return std::pair(std::min(whole, EffectsOfSuits(KindsOf(slots)).size()),
                     PowerOf(slots, companion.GetMLevel()));
  };
  int best = 0;
  std::pair<std::size_t, double> most;
  for (int slot = 1; slot <= kRuneSlots; ++slot) {
    RuneSlots changed = runes;
    changed[slot - 1] = rune;
    const auto worth = worthOf(changed);
    if (slot > 1 && worth <= most) continue;
    best = slot;
    most = worth;
  }
  return {best, most > worthOf(runes)};
}

bool IsBetter(const Ref<clsItemData>& rune, const clsMercenaryData& companion) {
  return Fights(companion) && BestSlotFor(rune, companion).second;
}

bool HasBetterRune(const clsMercenaryData& companion) {
  std::map<std::pair<int, double>, Ref<clsItemData>> best;  // of each kind
  for (const Ref<clsItemData>& rune : FreeRunes()) {
    const auto [kind, level, uid] = LikeOf(*rune);
    Ref<clsItemData>& known = best[{kind, uid}];
    if (!known || known->GetLevel() < level) known = rune;
  }
  return std::ranges::any_of(best,
                             [&](const auto& kind) { return IsBetter(kind.second, companion); });
}

// ---- Its pages

void ShowWeapon(clsCompBaseUI& page, clsMercenaryData& companion) {
  const int level = companion.GetWeaponEnhanceLv();
  const RuneSlots runes = RunesIn(companion);
  page.FillTexts(table::add(
      LevelOf(companion), Table{{"Attack", GainsOfWeapon(level).front().second},
                                {"Power", CalWeaponFighting(&companion)},
                                {"Runes", kRuneSlots - std::ranges::count(runes, nullptr)},
                                {"Slots", kRuneSlots},
                                {"RunePower", std::round(PowerOf(runes, companion.GetMLevel()))}}));
  ShowFigure(page, companion.GetId(), companion.GetAttach());
  page.Show("RunesLab"_n, Client::Current().Get<FuncOpenService>().IsFuncOpen("符文"));
  clsCompBaseUI& step = page.SetPart("Step"_n, "weapon/step");
  step.FillTexts(Table{{"Verb", "强化"}});
  ShowStep(step, {}, [id = companion.GetId()] { ShowWeaponnewView({id, 2}); });
}

void ShowEnhancing(clsCompBaseUI& page, clsMercenaryData& companion) {
  const int level = companion.GetWeaponEnhanceLv();
  const GrowthStep next = WeaponStepAfter(level, companion.GetMLevel());
  page.FillTexts(
      table::add(LevelOf(companion), Table{{"Gain", next.price.empty() ? "" : GainOfNext(level)}}));
  ShowFigure(page, companion.GetId(), companion.GetAttach());
  clsCompBaseUI& step = page.SetPart("Step"_n, "weapon/step");
  step.FillTexts(Table{{"Verb", IsTierNext(level) ? "进阶" : "强化"}});
  ShowStep(
      step, next,
      Asks(IsTierNext(level) ? "s_weapon_advanced"_n : "s_weapon_enhance"_n, {companion.GetId()}));
}

// ---- Runes

std::string NameOf(const clsItemData& rune) {
  return (IsMutated(rune) ? "变异" : "") + rune.GetItemCfg()->name +
         (rune.GetLevel() ? "+" + std::to_string(rune.GetLevel()) : "");
}

bool MayMutate(const clsItemData& rune) {
  return IsEssence(rune.GetItemId()) && !IsMutated(rune) && rune.GetLevel() < kMostOfRune;
}

std::string GainOf(const clsItemData& item) {
  return IsRune(item.GetItemId()) ? DescribeGains(GainsOf(item)) : item.GetItemCfg()->Desc;
}

void PutIconOf(const clsItemData& item, Node& holder, bool calls = false) {
  holder.RemoveAllChild();
  clsItemIcon icon(&holder, Reward(item.GetItemId(), item.GetAmount()));
  icon.ShowIcon();
  if (calls) icon.ShowRedDot();
}

void ListItems(clsCompBaseUI& view, Bag::Items items,
               const Closure<void(clsCompBaseUI& row, const clsItemData& item)>& fill) {
  Table records;
  for (const Ref<clsItemData>& item : items) {
    records.Push(Table{{"Uid", item->GetUid()}, {"Name", NameOf(*item)}, {"Gain", GainOf(*item)}});
  }
  view.FillList("List"_n, "weapon/row", records, [&](clsCompBaseUI& row, const Value& record) {
    const clsItemData& item = *bag().Find(record["Uid"_n]);
    PutIconOf(item, row.Comp("Icon"_n));
    fill(row, item);
  });
}

// Those that are begun, the nearest to being whole first, and those that bring something before.
void ListSuits(clsCompBaseUI& page, const RuneSlots& runes) {
  constexpr int kBegun = 2;
  const std::vector<int> kinds = KindsOf(runes);
  const auto countIn = [&](const RuneSuitRow* suit) { return suit->CountIn(kinds); };
  std::vector<const RuneSuitRow*> suits;
  for (const RuneSuitRow& suit : RuneSuitRow::kTable) {
    if (countIn(&suit) >= kBegun || !suit.parts[1].empty()) suits.push_back(&suit);
  }
  std::ranges::stable_sort(suits, std::greater(), countIn);
  Table records;
  for (const RuneSuitRow* const suit : suits) {
    const int worn = countIn(suit);
    const std::string title = text::Format("%s %d/%d", {suit->name, worn, suit->Runes.size()});
    records.Push(Table{{"Text", title + "   " + DescribeSuit(*suit, worn)}});
  }
  page.FillList("Suits"_n, "weapon/suit", records);
}

// ---- What the server tells

void c_weapon_enhance(double MercenaryId, double WeaponEnhanceProbability) {
  const Ref<clsMercenaryData> companion = OwnCompanion(MercenaryId);
  if (companion) companion->SetWeaponEnhanceProbability(WeaponEnhanceProbability);
  EventMgr().DispatchEvent("WEAPON_ENHANCE"_n);
}

void c_weapon_advanced(const std::string& Id, int advancedLv) {
  const Ref<clsMercenaryData> companion = OwnCompanion(text::ToNumber(Id).Number());
  if (companion) companion->SetWeaponAdvancedLv(advancedLv);
  EventMgr().DispatchEvent("WEAPON_ENHANCE"_n);
  EventMgr().DispatchEvent("HAS_WEAPON_ADVANCE"_n);
}

void c_rune_rabbet_info(const Table& RuneRabbetList) {
  for (const auto& [place, runes] : RuneRabbetList) {
    const Ref<clsMercenaryData> companion = OwnCompanion(runes["Id"_n].Number());
    if (companion) companion->SetRuneRabbetList(runes["RabbetList"_n].AsTable());
  }
}

void c_rune_oper(double Uid, int Type, double MId, int Index) {
  constexpr int kInlaid = 2104;
  const Ref<clsMercenaryData> companion = OwnCompanion(MId);
  if (!companion) return;
  Table slots;
  for (const auto& [place, slot] : companion->GetRuneRabbetList()) {
    const bool isIt = slot["Index"_n] == Index;
    slots.Push(isIt ? Table{{"Index", Index}, {"Uid", Type == kPutIn ? Uid : 0}} : slot.AsTable());
  }
  companion->SetRuneRabbetList(slots);
  MessageMgr().ShowMessage(Type == kPutIn ? "符文镶嵌成功" : "符文成功卸下", clsMessageMgr::kToast);
  if (Type == kPutIn) audio().PlayUISound(kInlaid);
  EventMgr().DispatchEvent("WEAPON_RUNE_OPER"_n);
}

void c_rune_enchance(double /*Uid*/, const Value& /*FeedUids*/) {
  constexpr int kFed = 2105;
  audio().PlayUISound(kFed);
  EventMgr().DispatchEvent("WEAPON_RUNE_ENHANCE"_n);
}

}  // namespace

RuneSlots RunesIn(const clsMercenaryData& companion) {
  RuneSlots runes;
  for (const auto& [place, slot] : companion.GetRuneRabbetList()) {
    const int index = slot["Index"_n].Int();
    if (index >= 1 && index <= kRuneSlots) runes[index - 1] = bag().Find(slot["Uid"_n]);
  }
  return runes;
}

std::vector<int> KindsOf(const RuneSlots& runes) {
  std::vector<int> kinds;
  for (const Ref<clsItemData>& rune : runes) {
    if (rune) kinds.push_back(rune->GetItemId());
  }
  return kinds;
}

std::string DescribeSuit(const RuneSuitRow& suit, int worn) {
  std::string text;
  const auto add = [&](int count, const std::string& what) {
    const char* const style = count <= worn ? "m5" : "t7";
    if (what.empty()) return;
    text += (text.empty() ? "" : "   ") + text::Format("[%s]%d件 %s#n", {style, count, what});
  };
  for (std::size_t i = 0; i < suit.parts.size(); ++i) {
    add(static_cast<int>(i) + 1, DescribeGains(suit.parts[i]));
  }
  add(static_cast<int>(suit.Runes.size()), suit.Effect->AtLevel(1).Desc);
  return text;
}

void AddWeaponWindow(Client& client) { client.Add<WeaponWindow>(); }

WeaponWindow::WeaponWindow() {
  INSTALL_HANDLER(c_weapon_enhance);
  INSTALL_HANDLER(c_weapon_advanced);
  INSTALL_HANDLER(c_rune_rabbet_info);
  INSTALL_HANDLER(c_rune_oper);
  INSTALL_HANDLER(c_rune_enchance);
  OfferCompanionWindow(
      "WeaponnewView"_n, "武 器",
      {.pages = {
           {.tab = "武器", .layout = "weapon/main", .show = ShowWeapon},
           {.tab = "强化", .layout = "weapon/enhance", .show = ShowEnhancing, .badges = {12, 311}},
           {.tab = "符文",
            .layout = "weapon/runes",
            .show = [this](clsCompBaseUI& page,
                           clsMercenaryData& companion) { ShowRunes(page, companion); },
            .badges = {11},
            .feature = "符文"}}});
  AnswerForCompanions(11, HasBetterRune);
  AnswerForCompanions(12, CanEnhance);
  AnswerForCompanions(311, CanAdvance);
}

void WeaponWindow::ClearData() {
  m_Slot = 0;
  m_Rune = 0;
  m_Food.clear();
}

void WeaponWindow::ShowRunes(clsCompBaseUI& page, const clsMercenaryData& companion) {
  ShowSlots(page, companion);
  ListSuits(page, RunesIn(companion));
  ListFreeRunes(page, companion);
  ShowFrame(page, companion.GetId());
}

void WeaponWindow::ShowSlots(clsCompBaseUI& page, const clsMercenaryData& companion) {
  const RuneSlots runes = RunesIn(companion);
  for (int slot = 1; slot <= kRuneSlots; ++slot) {
    const Ref<clsItemData>& rune = runes[slot - 1];
    Node& holder = page.Comp(Numbered("Slot", slot));
    holder.RemoveAllChild();
    if (rune) PutIconOf(*rune, holder);
    page.SetText(Numbered("SlotLab", slot), rune ? "+" + std::to_string(rune->GetLevel()) : "");
    const Name button = Numbered("SlotBtn", slot);
    page.Comp<CheckButton>(button).SetCheck(slot == m_Slot);
    page.OnClick(button, [=, this, &page, id = companion.GetId()] {
      m_Slot = slot;
      if (rune) OpenRune(page, id, rune->GetUid());
      ShowSlots(page, *UserMgr().Hero()->FindMercenary(id));
    });
  }
}

// A rune that is yet to show what it is does so at a tap, and a box lets the player choose one.
void WeaponWindow::ListFreeRunes(clsCompBaseUI& page, const clsMercenaryData& owner) {
  Bag::Items items = FreeRunes();
  for (const Name sort : {"随机符文"_n, "指定符文宝箱"_n}) {
    std::ranges::copy(bag().GetItemBySort(sort), std::back_inserter(items));
  }
  std::map<std::tuple<int, int, double>, bool> better;  // as there may be hundreds
  ListItems(page, items, [&, this](clsCompBaseUI& row, const clsItemData& item) {
    const double uid = item.GetUid();
    const int companion = owner.GetId();
    const bool isRune = IsRune(item.GetItemId());
    const auto [known, isNew] = better.try_emplace(LikeOf(item));
    if (isNew) known->second = isRune && IsBetter(bag().Find(uid), owner);
    if (known->second) PutIconOf(item, row.Comp("Icon"_n), true);
    row.OnClick("Btn"_n, [=, this, &page, &row, sort = item.GetSort()] {
      row.Comp<CheckButton>("Btn"_n).SetCheck(false);
      if (isRune) return OpenRune(page, companion, uid);
      const ItemFrames::Act* const act = itemFrames().acts.Find(sort);
      act ? act->run(uid) : itemFrames().Spend(uid, ItemFrames::Batch::Use);
    });
  });
}

// ---- One of them

void WeaponWindow::OpenRune(clsCompBaseUI& page, int companion, double rune) {
  m_Rune = rune;
  page.SetPart("Frame"_n, "weapon/rune");
  ShowFrame(page, companion);
}

void WeaponWindow::ShowFrame(clsCompBaseUI& page, int companion) {
  const Ref<clsCompBaseUI> frame = page.Part("Frame"_n);
  const Ref<clsItemData> rune = bag().Find(m_Rune);
  if (!frame || !rune) return page.EndPart("Frame"_n);
  frame->FillTexts(Table{{"Name", NameOf(*rune)},
                         {"Gain", GainOf(*rune)},
                         {"Hint", MayMutate(*rune) ? "强化时可能变异，属性更强" : ""},
                         {"Verb", rune->IsWorn() ? "卸下" : "装备"},
                         {"Exp", rune->GetExp()},
                         {"Needed", RuneExpOf(rune->GetLevel())}});
  frame->GetStyleCfgName() == "weapon/rune"_n ? ShowRune(page, *frame, rune, companion)
                                              : ShowFood(page, *frame, rune, companion);
}

void WeaponWindow::ShowRune(clsCompBaseUI& page, clsCompBaseUI& frame, const Ref<clsItemData>& rune,
                            int companion) {
  const clsMercenaryData& owner = *UserMgr().Hero()->FindMercenary(companion);
  const RuneSlots slots = RunesIn(owner);
  const auto slotOf = [&](const Ref<clsItemData>& held) {  // 0 if there is none
    const auto found = std::ranges::find(slots, held);
    return found == slots.end() ? 0 : static_cast<int>(found - slots.begin()) + 1;
  };
  const bool isWorn = slotOf(rune) > 0;
  int slot = isWorn ? slotOf(rune) : m_Slot;
  if (slot == 0) slot = slotOf(nullptr);
  if (slot == 0) slot = BestSlotFor(rune, owner).first;
  PutIconOf(*rune, frame.Comp("Icon"_n));
  frame.OnClick("WearBtn"_n, [=, this, &page] {
    networkMgr().SendPto("s_rune_oper"_n, {"c_rune_oper"_n}, {},
                         {m_Rune, isWorn ? kTakeOut : kPutIn, companion, slot});
    m_Slot = 0;
    page.EndPart("Frame"_n);
  });
  frame.OnClick("GrowBtn"_n, [=, this, &page] {
    m_Food.clear();
    page.SetPart("Frame"_n, "weapon/feed");
    ShowFrame(page, companion);
  });
}

void WeaponWindow::ShowFood(clsCompBaseUI& page, clsCompBaseUI& frame, const Ref<clsItemData>& rune,
                            int companion) {
  Bag::Items items = bag().GetItemByItemType({"符文"_n});
  std::erase_if(items,
                [&](const Ref<clsItemData>& item) { return item->IsWorn() || item == rune; });
  std::ranges::stable_partition(items, [](const Ref<clsItemData>& item) {  // dust costs no rune
    return !IsRune(item->GetItemId());
  });
  Feeding feeding{.uid = m_Rune,
                  .request = "s_rune_enchance"_n,
                  .name = NameOf(*rune),
                  .gain = GainOf(*rune),
                  .exp = rune->GetExp(),
                  .needed = RuneExpOf(rune->GetLevel()),
                  .barrier = rune->GetLevel() >= kMostOfRune ? "已达到最高等级" : "",
                  .hint = "选择要消耗的符文或经验道具"};
  for (const Ref<clsItemData>& item : items) {
    const int id = item->GetItemId();
    const double exp = FoodIn(id, item->GetLevel(), item->GetExp());
    const std::string worth = text::Format("   经验+%d", {exp});  // dust tells it by itself
    feeding.food.push_back(
        {item, NameOf(*item), GainOf(*item) + (IsRune(id) ? worth : ""), exp, IsRune(id)});
  }
  ShowFeeding(frame, feeding, m_Food, [=, this, &page] { ShowFrame(page, companion); });
}
