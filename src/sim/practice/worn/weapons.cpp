// The weapons of an account's companions: their levels, and the runes in them.

#include "sim/practice/worn/weapons.h"

#include <algorithm>

#include "feature/worn/weaponRows.h"
#include "sim/practice/growth/companions.h"
#include "sim/practice/growth/gear.h"
#include "sim/practice/quests.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

// ---- Their levels

// False if it can't be, and then the request is refused.
bool RaiseWeapon(Account& me, const Value& Id, bool isTier) {
  if (IsClosed(me, "武器")) return false;
  const Value companion = CompanionOf(me, Id);
  if (!companion) return me.Refuse(), false;
  const int level = companion["WeaponEnhanceLv"_n].Int();
  if (IsTierNext(level) != isTier) {
    return me.Refuse(isTier ? "武器还不能进阶" : "武器需要先进阶"), false;
  }
  constexpr int kStone = 40021;
  const GrowthStep step = WeaponStepAfter(level, companion["MLevel"_n].Int());
  if (!me.Pay(step)) return false;
  SetOf(me, companion, "WeaponEnhanceLv"_n, level + 1);
  SetOf(me, companion, "WeaponAdvancedLv"_n, TierOfWeapon(level + 1));
  TellGear(me);
  CountForQuests(me, "武器升级"_deed, Id.Int());
  for (const Reward& part : step.price) {
    if (part.item.Int() != kStone) continue;
    me.server.Raise(me, DeedDone{"强化石消耗"_deed, static_cast<int>(part.Amount)});
  }
  return true;
}

void s_weapon_enhance(Account& me, const Value& Id) {
  constexpr int kAlways = 100;  // percent
  if (RaiseWeapon(me, Id, false)) me.Send("c_weapon_enhance"_n, {Id, kAlways});
}

void s_weapon_advanced(Account& me, const Value& Id) {
  if (!RaiseWeapon(me, Id, true)) return;
  me.Send("c_weapon_advanced"_n, {Id.ToText(), CompanionOf(me, Id)["WeaponAdvancedLv"_n]});
}

// ---- Their runes

const Name kIsMutated = "IsHasSpecialBuff";  // among what a stack has beside

bool IsMutated(const ItemStack& rune) { return rune.Extra[kIsMutated] == 1; }

// Each level that an essence gains may change it, and the last one does.
bool Mutates(const ItemStack& rune, int level) {
  if (!IsEssence(rune.ItemId) || IsMutated(rune)) return false;
  int gained = level - rune.Level;
  if (gained > 0 && level == kMostOfRune) return true;
  while (gained > 0 && host().time.Random(1, kMutatesOneIn) != 1) --gained;
  return gained > 0;
}

void TellRunes(Account& me) {
  Table all;
  for (const auto& [place, companion] : me.role["Mercenaries"_n]) {
    Table slots;
    for (int slot = 1; slot <= kRuneSlots; ++slot) {
      const ItemStack* const rune = FindWorn(me, GridOfRune(companion["Id"_n].Int(), slot));
      slots.Push(Table{{"Index", slot}, {"Uid", rune ? rune->Uid : 0}});
    }
    all.Push(Table{{"Id", companion["Id"_n]}, {"RabbetList", slots}});
  }
  me.Send("c_rune_rabbet_info"_n, {all});
}

// What was in the slot comes back into the bag.
void s_rune_oper(Account& me, double Uid, int Type, int Id, int Index) {
  constexpr int kPutIn = 1;
  if (IsClosed(me, "符文")) return;
  if (!CompanionOf(me, Id) || Index < 1 || Index > kRuneSlots) return me.Refuse();
  ItemStack* const old = FindWorn(me, GridOfRune(Id, Index));
  ItemStack* const rune = Type == kPutIn ? FindStack(me, Uid) : nullptr;
  if (Type == kPutIn) {
    if (!rune || !IsRune(rune->ItemId)) return me.Refuse();
    if (rune->IsWorn()) return me.Refuse(kIsWorn);
  } else if (!old) {
    return me.Refuse();
  }
  std::vector<const ItemStack*> changed;
  if (old) {
    old->Grid = 0;
    changed.push_back(old);
  }
  if (rune) {
    rune->Grid = GridOfRune(Id, Index);
    changed.push_back(rune);
  }
  TellStacks(me, changed);
  if (rune) CountForQuests(me, "符文镶嵌"_deed, Id);
  TellRunes(me);
  TellGear(me);
  me.Send("c_rune_oper"_n, {Uid, Type, Id, Index});
}

// Only as much as leads to the next level.
void s_rune_enchance(Account& me, double Uid, const std::vector<double>& FeedUids) {
  if (IsClosed(me, "符文")) return;
  const ItemStack* const rune = FindStack(me, Uid);
  if (!rune || !IsRune(rune->ItemId)) return me.Refuse();
  int level = rune->Level;
  double exp = rune->Exp;
  if (level >= kMostOfRune) return me.Refuse("已达到最高等级");
  const double brought = Feed(
      me, Uid, FeedUids, RuneExpOf(level) - exp,
      [](const ItemStack& food) -> double { return FoodIn(food.ItemId, food.Level, food.Exp); });
  if (brought == 0) return;
  exp += brought;
  for (; level < kMostOfRune && exp >= RuneExpOf(level); ++level) exp -= RuneExpOf(level);
  ItemStack& grown = *FindStack(me, Uid);
  const int kind = grown.ItemId;
  const bool mutates = Mutates(grown, level);
  if (mutates) grown.Extra.Set(kIsMutated, 1);
  grown.Level = level;
  grown.Exp = level < kMostOfRune ? exp : 0;
  TellStacks(me, {&grown});
  TellGear(me);
  CountForQuests(me, "符文喂养"_deed, kind);
  me.server.Raise(me, DeedDone{"符文经验"_deed, static_cast<int>(brought)});
  Table eaten;
  for (const double food : FeedUids) eaten.Push(food);
  if (mutates) me.Inform(ItemRow::kTable.At(kind).name + "变异了，属性更强！");
  me.Send("c_rune_enchance"_n, {Uid, eaten});
}

// The tutorial puts the first one in, and feeds it the second.
void BringRunes(Account& me, const FeatureOpened& opened) {
  constexpr int kRunes = 10;  // in openfunc_cfg
  constexpr int kPlain = 49060;
  if (opened.id == kRunes) me.Give(kPlain, 2);
}

}  // namespace

std::vector<const ItemStack*> RunesOf(Account& me, int companion) {
  std::vector<const ItemStack*> runes;
  for (int slot = 1; slot <= kRuneSlots; ++slot) {
    if (const ItemStack* const rune = FindWorn(me, GridOfRune(companion, slot)))
      runes.push_back(rune);
  }
  return runes;
}

std::vector<int> KindsOf(const std::vector<const ItemStack*>& runes) {
  std::vector<int> kinds;
  for (const ItemStack* const rune : runes) kinds.push_back(rune->ItemId);
  return kinds;
}

RuneCounts CountRunes(Account& me) {
  RuneCounts counts;
  for (const auto& [place, companion] : me.role["Mercenaries"_n]) {
    const std::vector<const ItemStack*> runes = RunesOf(me, companion["Id"_n].Int());
    const std::vector<int> kinds = KindsOf(runes);
    counts.all += static_cast<double>(kinds.size());
    counts.mostInOne = std::max<double>(counts.mostInOne, kinds.size());
    for (const RuneSuitRow& suit : RuneSuitRow::kTable) {
      counts.mostOfSuit = std::max<double>(counts.mostOfSuit, suit.CountIn(kinds));
    }
    for (const ItemStack* const rune : runes) {
      if (!IsEssence(rune->ItemId)) continue;
      ++counts.essences;
      counts.mutated += IsMutated(*rune);
    }
  }
  for (const ItemStack& stack : StacksOf(me)) {
    if (IsRune(stack.ItemId)) counts.bestLevel = std::max<double>(counts.bestLevel, stack.Level);
  }
  return counts;
}

namespace {

void AddWeapon(Account& me, const GearAsked& asked) {
  const int level = asked.companion["WeaponEnhanceLv"_n].Int();
  if (level > 0) asked.Add("武器", GainsOfWeapon(level));
  const std::vector<const ItemStack*> runes = RunesOf(me, asked.id);
  asked.Add("符文", GainsOfSuits(KindsOf(runes)));
  for (const ItemStack* const rune : runes) {
    asked.Add("符文", GainsOfRune(rune->ItemId, rune->Level, rune->Extra["ExtraInfo"_n].AsTable(),
                                  IsMutated(*rune)));
  }
}

void AddRuneEffects(Account& me, const EffectsAsked& asked) {
  const std::vector<int> runes = KindsOf(RunesOf(me, asked.captain["Id"_n].Int()));
  for (const int buff : EffectsOfSuits(runes)) asked.Add(buff);
}

}  // namespace

void AnswerWeapons(PracticeServer& server) {
  ANSWER(s_weapon_enhance);
  ANSWER(s_weapon_advanced);
  ANSWER(s_rune_oper);
  ANSWER(s_rune_enchance);
  server.OnLogin(TellRunes);
  server.On(BringRunes);
  server.On(AddWeapon);
  server.On(AddRuneEffects);
}
