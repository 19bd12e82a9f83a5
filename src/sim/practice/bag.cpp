// What lies in an account's bag, and what comes of using it.

#include "sim/practice/bag.h"

#include <algorithm>

#include "record/item/reward.h"
#include "sim/practiceServer.h"

namespace {

struct Belongings {
  LASTS(Belongings, stacks, lastUid)

  struct Stack {
    LASTS(Stack, Uid, ItemId, Amount)

    double Uid;
    int ItemId;
    double Amount;
  };

  explicit Belongings(Caller& me) {
    for (const Reward& reward : RewardsOf(me.role["Items"_n])) {
      stacks.push_back({++lastUid, reward.item.Int(), reward.Amount});
    }
  }

  Stack* Find(double Uid) {
    const auto found = std::ranges::find(stacks, Uid, &Stack::Uid);
    return found == stacks.end() ? nullptr : &*found;
  }

  // Its first weapon is in its hand.
  bool IsWorn(const Stack& stack) const {
    const auto weapon = std::ranges::find_if(stacks, [](const Stack& each) {
      const ItemRow* const row = ItemRow::Find(each.ItemId);
      return row && row->Category == "武器"_n;
    });
    return weapon != stacks.end() && &*weapon == &stack;
  }
  Table InfoOf(const Stack& stack) const {
    const int place = IsWorn(stack) ? 1 : 0;
    return {{"Uid", stack.Uid}, {"ItemId", stack.ItemId}, {"Amount", stack.Amount},
            {"Page", place},    {"Grid", place},          {"Level", 0},
            {"Status", 0}};
  }

  std::vector<Stack> stacks;
  Table gone;  // uids that its client may still show
  double lastUid = 1000;
};

void TellBag(Caller& me) {
  const Belongings& all = me.State<Belongings>();
  Table infos;
  for (const Belongings::Stack& stack : all.stacks) infos.Push(all.InfoOf(stack));
  me.Send("c_item_list"_n, {infos});
  if (!all.gone.Empty()) me.Send("c_item_del"_n, {all.gone});
}

void TellAmount(Caller& me, const Belongings::Stack& stack) {
  me.Send("c_item_amount"_n,
          {Table::List({Table{{"ItemUid", stack.Uid}, {"Amount", stack.Amount}}})});
}

void TakeFrom(Caller& me, double Uid, double count) {
  Belongings& all = me.State<Belongings>();
  Belongings::Stack& stack = *all.Find(Uid);
  stack.Amount -= count;
  if (stack.Amount > 0) return TellAmount(me, stack);
  std::erase_if(all.stacks, [&](const Belongings::Stack& other) { return other.Uid == Uid; });
  all.gone.Push(Uid);
  me.Send("c_item_del"_n, {Table::List({Uid})});
}

// The row of a stack that has so many; refuses otherwise.
const ItemRow* Spend(Caller& me, double Uid, int Count, bool (*fits)(const ItemRow&)) {
  const Belongings::Stack* const stack = me.State<Belongings>().Find(Uid);
  const ItemRow* const item = stack ? ItemRow::Find(stack->ItemId) : nullptr;
  if (!item || Count < 1 || Count > stack->Amount || !fits(*item)) {
    me.Refuse();
    return nullptr;
  }
  TakeFrom(me, Uid, Count);
  return item;
}

void Open(Caller& me, const ItemRow& box, int times) {
  std::map<int, double> found;
  for (int i = 0; i < times; ++i) {
    for (const Reward& reward : GetRewardListByBonusId(box.Box.Key())) {
      found[reward.item.Int()] += reward.Amount;
    }
  }
  Table list;
  for (const auto& [id, count] : found) {
    me.Give(id, count);
    list.Push(Table{{"ItemId", id}, {"Count", count}});
  }
  me.Send("c_list_item_pack"_n, {list});
}

void s_item_use(Caller& me, double Uid, int Count, const Value& /*List*/) {
  const ItemRow* const item =
      Spend(me, Uid, Count, [](const ItemRow& row) { return row.Box || !row.Adds.Empty(); });
  if (!item) return;
  for (const auto& [attribute, amount] : item->Adds) me.Add(attribute, amount * Count);
  if (item->Box) Open(me, *item, Count);
}

void s_item_sell(Caller& me, double Uid, int Count) {
  constexpr int kIsWorn = 1138;  // in feedback_cfg
  Belongings& all = me.State<Belongings>();
  if (const Belongings::Stack* const stack = all.Find(Uid); stack && all.IsWorn(*stack)) {
    return me.Refuse(kIsWorn);
  }
  const ItemRow* const item = Spend(me, Uid, Count, [](const ItemRow&) { return true; });
  if (item) me.Add("Money"_n, item->SellPrice * Count);
}

}  // namespace

void GiveItem(Caller& me, int ItemId, double count) {
  const ItemRow* const item = ItemRow::Find(ItemId);
  if (!item) return;
  Belongings& all = me.State<Belongings>();
  for (Belongings::Stack& stack : all.stacks) {
    const double more = stack.ItemId == ItemId ? std::min(item->OverLap - stack.Amount, count) : 0;
    if (more <= 0) continue;
    stack.Amount += more;
    count -= more;
    TellAmount(me, stack);
  }
  for (; count > 0; count -= item->OverLap) {
    all.stacks.push_back({++all.lastUid, ItemId, std::min<double>(item->OverLap, count)});
    me.Send("c_item_new"_n, {all.InfoOf(all.stacks.back())});
  }
}

double CountItem(Caller& me, int ItemId) {
  double count = 0;
  for (const Belongings::Stack& stack : me.State<Belongings>().stacks) {
    if (stack.ItemId == ItemId) count += stack.Amount;
  }
  return count;
}

void TakeItem(Caller& me, int ItemId, double count) {
  const std::vector<Belongings::Stack> held = me.State<Belongings>().stacks;
  for (const Belongings::Stack& stack : held) {
    const double part = stack.ItemId == ItemId ? std::min(stack.Amount, count) : 0;
    if (part > 0) TakeFrom(me, stack.Uid, part);
    count -= part;
  }
}

void AnswerBag(PracticeServer& server) {
  ANSWER(s_item_use);
  ANSWER(s_item_sell);
  server.OnLogin(TellBag);
}
