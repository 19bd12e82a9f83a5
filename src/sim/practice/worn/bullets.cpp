// What the weapons of a hero are: his sword, his gun, and the two magazines in it.

#include <algorithm>
#include <cmath>
#include <map>
#include <tuple>
#include <utility>

#include "feature/worn/bulletRows.h"
#include "feature/worn/forgingRows.h"
#include "sim/practice/bag.h"
#include "sim/practice/growth/fashions.h"
#include "sim/practice/growth/gear.h"
#include "sim/practice/rewards.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

// Moves weapons and magazines between a hero's bag and the places where they are worn, and lets
// magazines grow, be taken apart or begin anew. The grid of a stack says where it is: 0 is the
// bag, up to kGun are weapons, and above that, up to kSecond, are magazines. Handlers check first,
// then change the stacks, then tell the client. Reload fills the gun's first place, and
// s_bullet_oper refuses to move what is there. The growth requests pass through MagazineToGrow,
// and Rise turns experience into levels. FirstMagazine remembers that the plain magazine was
// given, so that it comes once.
struct FirstMagazine {
  LASTS(FirstMagazine, isHanded)
  bool isHanded = false;
};

const int kFirst = GridOfMagazine(1), kSecond = GridOfMagazine(2);

void TellWeapons(Account& me) {
  Table weapons, magazines;
  for (const ItemStack& stack : StacksOf(me)) {
    if (stack.Grid == 0 || stack.Grid > kSecond) continue;
    if (stack.Grid <= kGun) weapons.Push(Table{{"Index", stack.Grid}, {"Uid", stack.Uid}});
    if (stack.Grid > kGun) magazines.Push(Table{{"Uid", stack.Uid}, {"ItemId", stack.ItemId}});
  }
  me.Send("c_weapon_rabbet_info"_n, {weapons});
  me.Send("c_bullet_get_list"_n, {magazines});
  // The two role fields are derived from what is worn, with 0 for an empty place. They must be set
  // before the whole role is sent below.
  for (const auto& [field, grid] : {std::pair("BulletAUid"_n, kFirst), {"BulletBUid"_n, kSecond}}) {
    const ItemStack* const loaded = FindWorn(me, grid);
    me.role.Set(field, loaded ? loaded->Uid : 0);
  }
  me.Send("c_hero_attribute_all"_n, {me.role});
}

// What that gun does not take comes out, and its first place gets the best that there is, unless
// something fits there already. False if nothing does.
bool Reload(Account& me, const ItemRow& gun) {
  std::map<double, int> grids;
  const ItemStack* best = nullptr;
  const auto worthOf = [](const ItemStack& stack) {
    // Compared from left to right: what is in the first place already wins over any quality, and
    // level only decides between equal qualities. So a fitting magazine there is never replaced by
    // a better one from the bag.
    return std::tuple(stack.Grid == kFirst, ItemRow::kTable.At(stack.ItemId).Quality, stack.Level);
  };
  for (const ItemStack& stack : StacksOf(me)) {
    const ItemRow* const magazine = FindMagazine(stack.ItemId);
    if (!magazine) continue;
    const bool fits = TakesMagazine(gun, *magazine);
    if (fits && (!best || worthOf(stack) > worthOf(*best))) best = &stack;
    if (!fits && stack.IsWorn()) grids[stack.Uid] = 0;
  }
  // This comes before WearItems, so if nothing fits, the magazines that do not fit stay where they
  // are too.
  if (!best) return false;
  if (best->Grid != kFirst) grids[best->Uid] = kFirst;
  if (!grids.empty()) WearItems(me, grids);
  return true;
}

void HandMagazine(Account& me) {
  const ItemStack* const gun = FindWorn(me, kGun);
  const ItemRow* const row = gun ? ItemRow::Find(gun->ItemId) : nullptr;
  // The gun is tested first, so a hero without one does not use up the gift. It is given before
  // Reload, which can then load it.
  if (row && !std::exchange(me.State<FirstMagazine>().isHanded, true)) me.Give(kPlainMagazine, 1);
  if (row) Reload(me, *row);
  TellWeapons(me);
}

void s_bullet_oper(Account& me, double Uid, int Pos) {
  if (IsClosed(me, "枪械")) return;
  const ItemStack* const stack = FindStack(me, Uid);
  const ItemRow* const magazine = stack ? FindMagazine(stack->ItemId) : nullptr;
  const ItemStack* const gun = FindWorn(me, kGun);
  if (!magazine || !gun || Pos < 0 || Pos > 2) return me.Refuse();
  if (!TakesMagazine(ItemRow::kTable.At(gun->ItemId), *magazine)) {
    return me.Refuse("这把枪装不下这种弹匣");
  }
  // This also bars the way from the first place to the second. To change the two, the client asks
  // for s_bullet_interconvert.
  if (stack->Grid == kFirst) return me.Refuse("枪里要留一个弹匣");
  WearItems(me, {{Uid, Pos == 0 ? 0 : GridOfMagazine(Pos)}});
  TellWeapons(me);
  me.Send("c_bullet_oper"_n, {Uid, Pos});
}

void s_bullet_interconvert(Account& me) {
  const ItemStack *const first = FindWorn(me, kFirst), *const second = FindWorn(me, kSecond);
  if (!first || !second) return me.Refuse();
  WearItems(me, {{first->Uid, kSecond}, {second->Uid, kFirst}});
  TellWeapons(me);
  me.Send("c_bullet_interconvert"_n);
}

void s_weapon_replace_rabbet(Account& me, double Uid) {
  const ItemStack* const stack = FindStack(me, Uid);
  const ItemRow* const weapon = stack ? ItemRow::Find(stack->ItemId) : nullptr;
  if (!weapon || weapon->Category != "武器"_n) return me.Refuse();
  if (stack->IsWorn()) return me.Refuse(kIsWorn);
  if (weapon->Series == kGun) {
    if (IsClosed(me, "枪械")) return;
    // Reload goes by the new gun's row before that gun is worn, so a refusal leaves the old gun
    // and its magazines as they were.
    if (!Reload(me, *weapon)) return me.Refuse("没有这把枪能用的弹匣");
  }
  // The Series of a weapon is also its grid, so it goes to the place of its kind.
  WearItems(me, {{Uid, weapon->Series}});
  TellWeapons(me);
  DressHero(me);
  TellGear(me);
  me.Send("c_weapon_replace_rabbet"_n, {1, Uid});
}

// ---- How magazines grow

int BreaksOf(const ItemStack& magazine) {
  return BreaksOfMagazine(magazine.Extra["BreakTime"_n].Int());
}

// Refuses if it is none, or the plant is closed.
ItemStack* MagazineToGrow(Account& me, double Uid) {
  if (IsClosed(me, "打造工厂")) return nullptr;
  ItemStack* const stack = FindStack(me, Uid);
  if (!stack || !FindMagazine(stack->ItemId)) return me.Refuse(), nullptr;
  return stack;
}

// As far as what it has eaten leads. The rest is kept for when it has broken through.
void Rise(Account& me, double Uid) {
  // The Uid must be that of a stack which the account still has, as the result is not checked.
  ItemStack& magazine = *FindStack(me, Uid);
  const int most = MagazineRow::Of(magazine.ItemId).LevelsAfter(BreaksOf(magazine));
  // If the next two levels cost 100 and 150, then 300 of experience gives both and leaves 50. At
  // the cap the loop stops, whatever is left.
  for (; magazine.Level < most && magazine.Exp >= MagazineExpOf(magazine.Level); ++magazine.Level) {
    magazine.Exp -= MagazineExpOf(magazine.Level);
  }
  TellStacks(me, {&magazine});
}

void s_bullet_upgrade(Account& me, double Uid, const std::vector<double>& FeedUids) {
  const ItemStack* const magazine = MagazineToGrow(me, Uid);
  if (!magazine) return;
  const MagazineRow& row = MagazineRow::Of(magazine->ItemId);
  const int most = row.LevelsAfter(BreaksOf(*magazine));
  if (magazine->Level >= most)
    return me.Refuse(most < row.Levels ? "需要先突破" : "已达到最高等级");
  // Both terms are totals from the beginning: if the cap takes 1000 and this one has eaten 300, it
  // lacks 700.
  const double lacking = EatenByMagazine(most, 0) - EatenByMagazine(magazine->Level, magazine->Exp);
  const double brought = Feed(me, Uid, FeedUids, lacking, [](const ItemStack& food) {
    // Food is worth its own base and all that it has eaten itself, so experience fed to it earlier
    // is passed on. Anything but a magazine counts 0.
    return FindMagazine(food.ItemId)
               ? MagazineRow::Of(food.ItemId).Food + EatenByMagazine(food.Level, food.Exp)
               : 0;
  });
  if (brought == 0) return;
  // Found anew by its Uid, as feeding works on the stacks and the earlier pointer may not outlast
  // that.
  FindStack(me, Uid)->Exp += brought;
  Rise(me, Uid);
  Table eaten;
  for (const double food : FeedUids) eaten.Push(food);
  me.Send("c_bullet_upgrade"_n, {Uid, eaten});
}

void s_bullet_break(Account& me, double Uid) {
  const ItemStack* const magazine = MagazineToGrow(me, Uid);
  if (!magazine) return;
  const int breaks = BreaksOf(*magazine);
  if (!me.Pay(MagazineRow::Of(magazine->ItemId).BreakAfter(magazine->Level, breaks))) return;
  SetExtra(me, Uid, "BreakTime"_n, breaks + 1);
  // The cap is higher now, so experience kept from before can bring levels at once.
  Rise(me, Uid);
  me.Send("c_bullet_break"_n, {Uid});
}

// Half of what its recipe takes.
void s_bullet_decompose(Account& me, double Uid) {
  const ItemStack* const magazine = MagazineToGrow(me, Uid);
  if (!magazine || IsKept(me, *magazine)) return;
  const auto& recipes = Forge::kTable->recipes;
  // Recipes are searched by what they make. A magazine that no recipe makes is refused before
  // anything is removed.
  const auto recipe = std::ranges::find_if(
      recipes, [&](const auto& entry) { return entry.second.ItemId.Int() == magazine->ItemId; });
  if (recipe == recipes.end()) return me.Refuse();
  Rewards materials;
  for (const Reward& part : recipe->second.step.price) {
    // Rounded down for each part: 5 gives back 2, and 1 gives nothing. Money is left out
    // altogether.
    const double half = std::floor(part.Amount / 2);
    if (part.item.Int() != ItemRow::kMoney && half > 0)
      materials.emplace_back(part.item.Int(), half);
  }
  RemoveStack(me, Uid);
  me.Give(materials);
  me.Send("c_bullet_decompose"_n, {Uid, ListRewards(materials)});
}

// What it has eaten, also for its breakthroughs, comes back.
void s_bullet_rebirth(Account& me, double Uid) {
  const ItemStack* const magazine = MagazineToGrow(me, Uid);
  if (!magazine) return;
  const MagazineRow& row = MagazineRow::Of(magazine->ItemId);
  const int breaks = BreaksOf(*magazine);
  const double eaten = EatenByMagazine(magazine->Level, magazine->Exp);
  // One that has eaten nothing is refused before the diamonds are paid.
  if (eaten == 0) return me.Refuse();
  if (!me.Pay(ItemRow::kDiamonds, kMagazineRebirth)) return;
  // Experience comes back as whole plain magazines: if one is worth 100, then 1250 gives 12, and
  // the other 50 are lost.
  Rewards back{{kPlainMagazine, std::floor(eaten / MagazineRow::Of(kPlainMagazine).Food)}};
  // One item for each breakthrough made, of the kind that the last entry in Breaks names.
  if (breaks > 0) back.emplace_back(row.Breaks.back().item.Int(), breaks);
  ItemStack& reborn = *FindStack(me, Uid);
  reborn.Level = 1;
  reborn.Exp = 0;
  SetExtra(me, Uid, "BreakTime"_n, 0);
  me.Give(back);
  me.Send("c_bullet_rebirth"_n, {Uid, ListRewards(back)});
}

}  // namespace

void AnswerBullets(PracticeServer& server) {
  ANSWER(s_bullet_oper);
  ANSWER(s_bullet_interconvert);
  ANSWER(s_weapon_replace_rabbet);
  ANSWER(s_bullet_upgrade);
  ANSWER(s_bullet_break);
  ANSWER(s_bullet_decompose);
  ANSWER(s_bullet_rebirth);
  server.OnLogin(HandMagazine);
  // The gun may come into reach only after login, so this runs for every feature that opens. The
  // flag in FirstMagazine keeps the gift from being repeated.
  server.On<FeatureOpened>([](Account& me, const FeatureOpened&) { HandMagazine(me); });
}
