// What lies in an account's bag, and what comes of using it.

#include "sim/practice/bag.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "feature/growth/companionRows.h"
#include "feature/item/compoundRow.h"
#include "feature/worn/gearRows.h"
#include "record/item/reward.h"
#include "sim/practice/growth/companions.h"
#include "sim/practice/unlock.h"
#include "sim/practice/worn/ornaments.h"
#include "sim/practiceServer.h"

namespace {

constexpr std::size_t kMostInOne = 1000;  // a message holds only so many

// One of these is as good as another. Without a level, they are as they were found.
bool IsOf(const ItemStack& stack, int ItemId, std::optional<int> level) {
  if (stack.ItemId != ItemId) return false;
  if (!level || *level == FirstLevelOf(ItemId)) return IsSpare(stack);
  return stack.Level == *level && !stack.IsWorn() && stack.Extra.Empty();
}

// Of a new stack.
void RollExtra(const Account& me, ItemStack& stack) {
  const ItemRow* const item = ItemRow::Find(stack.ItemId);
  if (item) stack.Extra = RollOrnament(*item, me.role["Level"_n].Int());
}

struct Belongings {
  LASTS(Belongings, stacks, lastUid, gone)

  explicit Belongings(Account& me) {
    for (const Reward& reward : RewardsOf(me.role["Items"_n]))
      Add(reward.item.Int(), reward.Amount);
    for (const auto& [galaxy, set] : me.role["Genes"_n]) {
      for (const auto& [i, id] : set["Pieces"_n]) {
        ItemStack& piece = Add(id.Int(), 1);
        piece.Grid = GridOfGene(galaxy.Int(), GeneRow::kTable.At(id).Index[0]);
        piece.Level = set["Level"_n].Int();
      }
    }
    for (const auto& [i, id] : me.role["Bodies"_n]) {
      ItemStack& piece = Add(id.Int(), 1);
      piece.Grid =
          GridOfBody(ItemRow::kTable.At(id).ShenTiType.Int(), BodyRow::kTable.At(id).Index);
      piece.HasSuffix = me.role["Suffixes"_n].Int();
    }
    for (const auto& [place, companion] : me.role["Mercenaries"_n]) {
      for (const auto& [slot, id] : me.role["Runes"_n]) {
        ItemStack& rune = Add(id.Int(), 1);
        rune.Grid = GridOfRune(companion["Id"_n].Int(), slot.Int());
        rune.Level = me.role["RuneLevel"_n].Int();
      }
    }
    for (const auto& [place, id] : me.role["Ornaments"_n]) {
      ItemStack& piece = Add(id.Int(), 1);
      piece.Grid = ItemRow::kTable.At(id).Series;
      piece.Level = me.role["OrnamentLevel"_n].Int();
    }
    for (ItemStack& stack : stacks) RollExtra(me, stack);
  }

  // The first sword and the first gun are worn at once.
  ItemStack& Add(int ItemId, double count) {
    const ItemRow* const row = ItemRow::Find(ItemId);
    const int hand = row && row->Category == "武器"_n ? row->Series : 0;
    const bool isFree = std::ranges::count(stacks, hand, &ItemStack::Grid) == 0;
    return stacks.emplace_back(++lastUid, ItemId, count, isFree ? hand : 0, FirstLevelOf(ItemId));
  }

  std::vector<ItemStack> stacks;
  std::vector<double> gone;  // the last uids that its client may still show
  double lastUid = 1000;
};

Table InfoOf(const ItemStack& stack) {
  Table extra;
  for (int i = 1; i <= stack.CountSuffixes(); ++i) {
    extra.Push(Table{{"Key", "Suffix" + std::to_string(i)}, {"Value", 1}});
  }
  for (const auto& [place, entry] : stack.Extra["ExtraInfo"_n]) extra.Push(entry);
  return {{"Uid", stack.Uid},       {"ItemId", stack.ItemId},
          {"Amount", stack.Amount}, {"Page", stack.IsWorn() ? 1 : 0},
          {"Grid", stack.Grid},     {"Level", stack.Level},
          {"Exp", stack.Exp},       {"Status", stack.IsLocked() ? 1 : 0},
          {"ExtraInfo", extra}};
}

// The rest of it, in a message of its own.
Table ParamsOf(const ItemStack& stack) {
  Table numbers, texts;
  for (const auto& [id, name] : CONST()["ITEM_INFO_ID2NAME"_n]) {
    const Value& value = stack.Extra[name.AsName()];
    if (value.IsNumber()) numbers.Push(Table{{"id", id}, {"value", value}});
    if (value.IsText()) texts.Push(Table{{"id", id}, {"value", value}});
  }
  return {{"Uid", stack.Uid},
          {"NumberList", numbers},
          {"StringList", texts},
          {"RabbetList", stack.Extra["RabbetList"_n].AsTable()},
          {"AttributeInfos", stack.Extra["AttributeInfos"_n].AsTable()}};
}

void TellExtras(Account& me, const std::vector<const ItemStack*>& changed) {
  constexpr std::size_t kMostParams = 100;
  Table params;
  for (const ItemStack* const stack : changed) {
    if (stack->Extra.Empty()) continue;
    if (params.Count() == kMostParams) {
      me.Send("c_item_param_list"_n, {std::exchange(params, Table())});
    }
    params.Push(ParamsOf(*stack));
  }
  if (!params.Empty()) me.Send("c_item_param_list"_n, {params});
}

// So many at once fill a thousand places, which is more than anybody can use.
double MostAtOnce(const ItemRow& item) { return 1000.0 * item.OverLap; }

// Those of a new role, and of one that has lasted from when more lay in one place. What the tables
// have no more stays, in case it comes back, but nobody wears it.
void PartStacks(Belongings& all) {
  for (std::size_t i = 0; i < all.stacks.size(); ++i) {
    const ItemRow* const item = ItemRow::Find(all.stacks[i].ItemId);
    if (!item) {
      all.stacks[i].Grid = 0;
      continue;
    }
    all.stacks[i].Level = std::max(all.stacks[i].Level, FirstLevelOf(item->id));
    const double rest = std::min(all.stacks[i].Amount, MostAtOnce(*item)) - item->OverLap;
    if (rest <= 0) continue;
    all.stacks[i].Amount = item->OverLap;
    all.Add(item->id, rest);
  }
}

void TellBag(Account& me) {
  Belongings& all = me.State<Belongings>();
  PartStacks(all);
  std::vector<const ItemStack*> stacks;
  for (const ItemStack& stack : all.stacks) stacks.push_back(&stack);
  TellStacks(me, stacks);
  Table gone;
  for (const double uid : all.gone) gone.Push(uid);
  if (!gone.Empty()) me.Send("c_item_del"_n, {gone});
}

void TellAmount(Account& me, const ItemStack& stack) {
  me.Send("c_item_amount"_n,
          {Table::List({Table{{"ItemUid", stack.Uid}, {"Amount", stack.Amount}}})});
}

// The row of a stack that has so many; refuses otherwise.
const ItemRow* Spend(Account& me, double Uid, int Count, bool (*fits)(const ItemRow&)) {
  const ItemStack* const stack = FindStack(me, Uid);
  const ItemRow* const item = stack ? ItemRow::Find(stack->ItemId) : nullptr;
  if (!item || Count < 1 || Count > stack->Amount || !fits(*item)) return me.Refuse(), nullptr;
  if (IsKept(me, *stack)) return nullptr;
  TakeFrom(me, Uid, Count);
  return item;
}

void OpenBox(Account& me, const ItemRow& box, int times, const Rewards& chosen) {
  std::map<int, double> found;
  for (int i = 0; i < times; ++i) {
    for (const Reward& reward : chosen.empty() ? GetRewardListByBonusId(box.Box.Key()) : chosen) {
      found[reward.item.Int()] += reward.Amount;
    }
  }
  Table list;
  for (const auto& [id, count] : found) {
    me.Give(id, count);
    list.Push(Table{{"ItemId", id}, {"Count", count}});
  }
  if (box.Param1 == "taskbox"_n) return me.Send("c_item_special_reward"_n, {box.Param1, list[1]});
  me.Send("c_list_item_pack"_n, {list});
}

// The list names what he chooses, if it is that kind of box.
void s_item_use(Account& me, double Uid, int Count, const Value& List) {
  const ItemStack* const stack = FindStack(me, Uid);
  const ItemRow* const box = stack ? ItemRow::Find(stack->ItemId) : nullptr;
  Rewards chosen = box ? ChoicesIn(*box) : Rewards();
  if (!chosen.empty()) {
    std::erase_if(chosen, [&](const Reward& reward) { return reward.item.Int() != List[1]; });
    if (chosen.empty()) return me.Refuse("请先选择一件");
  }
  const ItemRow* const item =
      Spend(me, Uid, Count, [](const ItemRow& row) { return row.Box || !row.Adds.Empty(); });
  if (!item) return;
  for (const auto& [attribute, amount] : item->Adds) me.Add(attribute, amount * Count);
  if (item->Box) OpenBox(me, *item, Count, chosen);
  me.server.Raise(me, ItemUsed{*item, Count});
}

void s_item_sell(Account& me, double Uid, int Count) {
  const ItemStack* const stack = FindStack(me, Uid);
  if (stack && !stack->IsWorn() && !stack->IsLocked() && !IsSpare(*stack)) {
    return me.Refuse("强化过的物品不能出售");
  }
  const ItemRow* const item =
      Spend(me, Uid, Count, [](const ItemRow& row) { return row.SellPrice > 0; });
  if (item) me.Add("Money"_n, item->SellPrice * Count);
}

void s_item_compound(Account& me, int Id) {
  const CompoundRow* const recipe = CompoundRow::kTable.Find(Id);
  if (!recipe) return me.Refuse();
  if (GeneRow::kTable.Find(Id) && IsClosed(me, "圣物")) return;
  if (CompanionOf(me, CompanionOfCard(Id))) return me.Refuse("这位伙伴已经加入");
  if (!me.Pay(recipe->Materials)) return;
  me.Give(Id, 1);
  me.server.Raise(me, DeedDone{"合成"_deed, 1});
  me.Send("c_item_compound"_n, {Id, 1, Table::List({Table{{"ItemId", Id}, {"Count", 1}}})});
}

}  // namespace

int ItemStack::CountSuffixes() const {
  return std::clamp(HasSuffix.Int(HasSuffix == true), 0, BodyRow::kSuffixes);
}

bool IsSpare(const ItemStack& stack) {
  return !stack.IsWorn() && stack.Level <= FirstLevelOf(stack.ItemId) && stack.Exp == 0 &&
         stack.CountSuffixes() == 0 && stack.Extra.Empty();
}

bool IsKept(Account& me, const ItemStack& stack) {
  if (stack.IsWorn()) return me.Refuse(kIsWorn), true;
  if (stack.IsLocked()) return me.Refuse("物品已锁定"), true;
  return false;
}

const std::vector<ItemStack>& StacksOf(Account& me) { return me.State<Belongings>().stacks; }

ItemStack* FindStack(Account& me, double Uid) {
  std::vector<ItemStack>& stacks = me.State<Belongings>().stacks;
  const auto found = std::ranges::find(stacks, Uid, &ItemStack::Uid);
  return found == stacks.end() ? nullptr : &*found;
}

ItemStack* FindWorn(Account& me, int grid) {
  std::vector<ItemStack>& stacks = me.State<Belongings>().stacks;
  const auto found = std::ranges::find(stacks, grid, &ItemStack::Grid);
  return found == stacks.end() ? nullptr : &*found;
}

void TellStacks(Account& me, const std::vector<const ItemStack*>& changed) {
  Table infos;
  for (const ItemStack* const stack : changed) {
    if (infos.Count() == kMostInOne) me.Send("c_item_list"_n, {std::exchange(infos, Table())});
    infos.Push(InfoOf(*stack));
  }
  me.Send("c_item_list"_n, {infos});
  TellExtras(me, changed);
}

void SetExtra(Account& me, double Uid, Name key, const Value& value) {
  ItemStack& stack = *FindStack(me, Uid);
  stack.Extra.Set(key, value);
  TellStacks(me, {&stack});
  if (value == 0) stack.Extra.Set(key, {});
}

void RemoveStack(Account& me, double Uid) {
  Belongings& all = me.State<Belongings>();
  std::erase_if(all.stacks, [=](const ItemStack& stack) { return stack.Uid == Uid; });
  if (all.gone.size() >= kMostInOne) all.gone.erase(all.gone.begin());
  all.gone.push_back(Uid);
  me.Send("c_item_del"_n, {Table::List({Uid})});
}

void WearItems(Account& me, const std::map<double, int>& grids) {
  std::vector<const ItemStack*> changed;
  for (ItemStack& stack : me.State<Belongings>().stacks) {
    const auto meant = grids.find(stack.Uid);
    const bool isReplaced =
        stack.IsWorn() &&
        std::ranges::count(grids, stack.Grid, &std::pair<const double, int>::second);
    if (meant == grids.end() && !isReplaced) continue;
    stack.Grid = meant == grids.end() ? 0 : meant->second;
    changed.push_back(&stack);
  }
  TellStacks(me, changed);
}

void TakeFrom(Account& me, double Uid, double count) {
  ItemStack& stack = *FindStack(me, Uid);
  stack.Amount -= count;
  stack.Amount > 0 ? TellAmount(me, stack) : RemoveStack(me, Uid);
}

double Feed(Account& me, double eater, const std::vector<double>& food, double lacking,
            double (*worthOf)(const ItemStack& one)) {
  if (food.empty()) return me.Refuse(), 0;
  std::set<double> named{eater};
  for (const double uid : food) {
    const ItemStack* const stack = FindStack(me, uid);
    if (!stack || worthOf(*stack) <= 0 || !named.insert(uid).second) return me.Refuse(), 0;
    if (IsKept(me, *stack)) return 0;
  }
  double brought = 0;
  for (const double uid : food) {
    const ItemStack& stack = *FindStack(me, uid);
    const double each = worthOf(stack);
    const double eaten = std::clamp(std::ceil((lacking - brought) / each), 0.0, stack.Amount);
    if (eaten == 0) break;
    brought += each * eaten;
    TakeFrom(me, uid, eaten);
  }
  return brought;
}

void GiveItem(Account& me, int ItemId, double count, std::optional<int> level) {
  const ItemRow* const item = ItemRow::Find(ItemId);
  if (!item) return;
  count = std::min(count, MostAtOnce(*item));
  Belongings& all = me.State<Belongings>();
  for (ItemStack& stack : all.stacks) {
    const double more =
        IsOf(stack, ItemId, level) ? std::min(item->OverLap - stack.Amount, count) : 0;
    if (more <= 0) continue;
    stack.Amount += more;
    count -= more;
    TellAmount(me, stack);
  }
  for (; count > 0; count -= item->OverLap) {
    ItemStack& stack = all.Add(ItemId, std::min<double>(item->OverLap, count));
    stack.Level = level.value_or(stack.Level);
    RollExtra(me, stack);
    me.Send("c_item_new"_n, {InfoOf(stack)});
    TellExtras(me, {&stack});
  }
}

double CountItem(Account& me, int ItemId, std::optional<int> level) {
  double count = 0;
  for (const ItemStack& stack : StacksOf(me)) {
    if (IsOf(stack, ItemId, level)) count += stack.Amount;
  }
  return count;
}

void TakeItem(Account& me, int ItemId, double count, std::optional<int> level) {
  const std::vector<ItemStack> held = StacksOf(me);
  for (const ItemStack& stack : held) {
    const double part = IsOf(stack, ItemId, level) ? std::min(stack.Amount, count) : 0;
    if (part > 0) TakeFrom(me, stack.Uid, part);
    count -= part;
  }
}

void AnswerBag(PracticeServer& server) {
  ANSWER(s_item_use);
  ANSWER(s_item_sell);
  ANSWER(s_item_compound);
  server.OnLogin(TellBag);
}
