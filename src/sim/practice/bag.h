#pragma once

#include <map>
#include <optional>
#include <vector>

#include "sim/practice/states.h"

class Account;
struct ItemRow;

// What an account has of an item. What is not spare is part of its bag, too, but is neither counted
// nor paid with.
struct ItemStack {
  LASTS(ItemStack, Uid, ItemId, Amount, Grid, Level, Exp, HasSuffix, Extra)

  bool IsWorn() const { return Grid > 0; }
  int CountSuffixes() const;
  bool IsLocked() const { return Extra["Status"_n] == 1; }

  double Uid = 0;
  int ItemId = 0;
  double Amount = 1;
  int Grid = 0;  // where it is worn, by the numbers below
  int Level = 0;
  double Exp = 0;       // on the way to the next one
  Value HasSuffix = 0;  // how many a god body has; `true` is one, from when there was no other
  // What features add, by the names of the client's record of it: Status (1 = locked), EngraveName,
  // AttributeInfos ... What that has no name for is an entry { Key, Value } of ExtraInfo.
  Table Extra = {};
};
// Neither worn nor locked, and nothing has been put into it: what Pay takes, and what can be sold.
bool IsSpare(const ItemStack& stack);
// Its player can't part with it: refuses what is worn or locked. What he chooses to feed or to
// break up may have grown.
bool IsKept(Account& me, const ItemStack& stack);
constexpr int kSword = 1, kGun = 2;                               // a weapon is worn by its Series
constexpr int GridOfMagazine(int place) { return kGun + place; }  // of the gun, 1 or 2
// A damaged account may name any owner: what would be too high begins anew.
constexpr int GridOf(int owner, int place) { return static_cast<int>(10U * owner + place); }
constexpr int GridOfGene(int galaxy, int place) { return GridOf(galaxy, place); }
constexpr int GridOfBody(int type, int place) { return GridOf(type, 100 + place); }
constexpr int GridOfRune(int companion, int slot) { return GridOf(companion, slot); }
constexpr int GridOfFashion(int companion) { return GridOf(companion, 9); }

constexpr int kIsWorn = 1138;  // the refusal, in feedback_cfg

const std::vector<ItemStack>& StacksOf(Account& me);
ItemStack* FindStack(Account& me, double Uid);
ItemStack* FindWorn(Account& me, int grid);
// What a table of gear says of it; none if it is no such piece.
template <class Row>
const Row* FindGear(Account& me, double Uid) {
  const ItemStack* const stack = FindStack(me, Uid);
  return stack ? Row::kTable.Find(stack->ItemId) : nullptr;
}
// Its client is told, also that one has ended: by 0.
void SetExtra(Account& me, double Uid, Name key, const Value& value);
void TellStacks(Account& me, const std::vector<const ItemStack*>& changed);
void RemoveStack(Account& me, double Uid);
// By Uid, where each is worn from now on; 0 = no more. What was there comes off.
void WearItems(Account& me, const std::map<double, int>& grids);
void TakeFrom(Account& me, double Uid, double count);  // there are so many
// One stack eats others, in their order, and only as many as bring what is lacking. Gives what they
// have brought, by what one of each is worth. 0 if it may not, and then the request is refused.
double Feed(Account& me, double eater, const std::vector<double>& food, double lacking,
            double (*worthOf)(const ItemStack& one));

// Others give and take by Account::Give and Pay, which also know the currencies.
// These also know the levels of soul stones, of which each has stacks of its own.
void GiveItem(Account& me, int ItemId, double count, std::optional<int> level = {});
double CountItem(Account& me, int ItemId, std::optional<int> level = {});
// There are so many.
void TakeItem(Account& me, int ItemId, double count, std::optional<int> level = {});

struct ItemUsed {
  const ItemRow& item;
  int count;
};
