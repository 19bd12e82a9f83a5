// What the weapons of a hero are: his sword, his gun, and the two magazines in it.

#include <map>
#include <tuple>
#include <utility>

#include "feature/growth/bulletRows.h"
#include "sim/practice/bag.h"
#include "sim/practice/growth/fashions.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

// Fits out a hero's gun and tells his client what he carries. Where an item is worn is its Grid: 0
// is none, places up to kGun hold weapons, and those from there to kSecond hold magazines.
// Handlers move items with WearItems and then call TellWeapons, which reads the stacks afresh.
// Reload matches the magazines to a gun, both in HandMagazine and before another gun is put on.
// FirstMagazine remembers that an account has had its free magazine.
struct FirstMagazine {
  LASTS(FirstMagazine, isHanded)
  bool isHanded = false;
};

const int kFirst = GridOfMagazine(1), kSecond = GridOfMagazine(2);

// Call it after WearItems, as both lists and the two role fields are rebuilt from the stacks. An
// empty place is told as Uid 0. The role goes out last, so that it carries the new fields.
void TellWeapons(Caller& me) {
  Table weapons, magazines;
  for (const ItemStack& stack : StacksOf(me)) {
    if (stack.Grid == 0 || stack.Grid > kSecond) continue;
    if (stack.Grid <= kGun) weapons.Push(Table{{"Index", stack.Grid}, {"Uid", stack.Uid}});
    if (stack.Grid > kGun) magazines.Push(Table{{"Uid", stack.Uid}, {"ItemId", stack.ItemId}});
  }
  me.Send("c_weapon_rabbet_info"_n, {weapons});
  me.Send("c_bullet_get_list"_n, {magazines});
  for (const auto& [field, grid] : {std::pair("BulletAUid"_n, kFirst), {"BulletBUid"_n, kSecond}}) {
    const ItemStack* const loaded = FindWorn(me, grid);
    me.role.Set(field, loaded ? loaded->Uid : 0);
  }
  me.Send("c_hero_attribute_all"_n, {me.role});
}

// What that gun does not take comes out, and its first place gets the best that there is, unless
// something fits there already. False if nothing does.
bool Reload(Caller& me, const ItemRow& gun) {
  // Moves are gathered here and made by one call at the end, so when nothing fits the function
  // returns false with no magazine moved.
  std::map<double, int> grids;
  const ItemStack* best = nullptr;
  const auto worthOf = [](const ItemStack& stack) {
    // Compared from left to right: what is in the first place wins, then quality, then level.
    // Outside that place, quality 3 at level 1 beats quality 2 at level 9.
    return std::tuple(stack.Grid == kFirst, ItemRow::kTable.At(stack.ItemId).Quality, stack.Level);
  };
  for (const ItemStack& stack : StacksOf(me)) {
    const ItemRow* const magazine = FindMagazine(stack.ItemId);
    if (!magazine) continue;
    const bool fits = TakesMagazine(gun, *magazine);
    if (fits && (!best || worthOf(stack) > worthOf(*best))) best = &stack;
    if (!fits && stack.IsWorn()) grids[stack.Uid] = 0;
  }
  if (!best) return false;
  if (best->Grid != kFirst) grids[best->Uid] = kFirst;
  if (!grids.empty()) WearItems(me, grids);
  return true;
}

void HandMagazine(Caller& me) {
  constexpr int kPlain = 49005;
  const ItemStack* const gun = FindWorn(me, kGun);
  const ItemRow* const row = gun ? ItemRow::Find(gun->ItemId) : nullptr;
  // Without a gun the && stops before the exchange, so the gift is kept for later. It comes before
  // Reload, which can then load it.
  if (row && !std::exchange(me.State<FirstMagazine>().isHanded, true)) me.Give(kPlain, 1);
  if (row) Reload(me, *row);
  TellWeapons(me);
}

void s_bullet_oper(Caller& me, double Uid, int Pos) {
  if (IsClosed(me, "枪械")) return;
  const ItemStack* const stack = FindStack(me, Uid);
  const ItemRow* const magazine = stack ? FindMagazine(stack->ItemId) : nullptr;
  const ItemStack* const gun = FindWorn(me, kGun);
  if (!magazine || !gun || Pos < 0 || Pos > 2) return me.Refuse();
  if (!TakesMagazine(ItemRow::kTable.At(gun->ItemId), *magazine)) {
    return me.Refuse("这把枪装不下这种弹匣");
  }
  // This holds for each Pos, so the first magazine can be neither taken out nor moved to the
  // second place here. s_bullet_interconvert swaps the two.
  if (stack->Grid == kFirst) return me.Refuse("枪里要留一个弹匣");
  WearItems(me, {{Uid, Pos == 0 ? 0 : GridOfMagazine(Pos)}});
  TellWeapons(me);
  me.Send("c_bullet_oper"_n, {Uid, Pos});
}

void s_bullet_interconvert(Caller& me) {
  const ItemStack *const first = FindWorn(me, kFirst), *const second = FindWorn(me, kSecond);
  if (!first || !second) return me.Refuse();
  WearItems(me, {{first->Uid, kSecond}, {second->Uid, kFirst}});
  TellWeapons(me);
  me.Send("c_bullet_interconvert"_n);
}

void s_weapon_replace_rabbet(Caller& me, double Uid) {
  const ItemStack* const stack = FindStack(me, Uid);
  const ItemRow* const weapon = stack ? ItemRow::Find(stack->ItemId) : nullptr;
  if (!weapon || weapon->Category != "武器"_n) return me.Refuse();
  if (stack->IsWorn()) return me.Refuse(kIsWorn);
  if (weapon->Series == kGun) {
    if (IsClosed(me, "枪械")) return;
    // Runs against the new gun's row before that gun is worn, so a refusal leaves the old gun and
    // its magazines as they were.
    if (!Reload(me, *weapon)) return me.Refuse("没有这把枪能用的弹匣");
  }
  WearItems(me, {{Uid, weapon->Series}});
  TellWeapons(me);
  // The look is worked out from the worn gun and sword, so this has to follow WearItems.
  DressHero(me);
  me.Send("c_weapon_replace_rabbet"_n, {1, Uid});
}

}  // namespace

void AnswerBullets(PracticeServer& server) {
  ANSWER(s_bullet_oper);
  ANSWER(s_bullet_interconvert);
  ANSWER(s_weapon_replace_rabbet);
  server.OnLogin(HandMagazine);
  // It runs for each feature that opens, but the flag in FirstMagazine keeps it from giving a
  // second magazine.
  server.On<FeatureOpened>([](Caller& me, const FeatureOpened&) { HandMagazine(me); });
}
