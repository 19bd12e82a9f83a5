// The machine of a hero, whose level its effect takes over.

#include "combat/buff/buffRow.h"
#include "feature/worn/machineRows.h"
#include "sim/practice/bag.h"
#include "sim/practice/growth/gear.h"
#include "sim/practice/rewards.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

const MachineRules& Machine() { return *MachineRules::kTable; }

// From 1 on, also in a damaged account.
int LevelOfMachine(const ItemStack& machine) {
  return std::clamp(machine.Extra["ShenJiLevel"_n].Int(), 1,
                    static_cast<int>(Machine().Shield.size()));
}

// Refuses if it is none, or still closed.
const ItemStack* MachineToGrow(Account& me, double Uid) {
  if (IsClosed(me, "神机")) return nullptr;
  const ItemStack* const stack = FindStack(me, Uid);
  if (!stack || stack->ItemId != Machine().Item.Int()) return me.Refuse(), nullptr;
  return stack;
}

void s_shen_ji_composite(Account& me, int ItemId) {
  if (IsClosed(me, "神机")) return;
  if (ItemId != Machine().Item.Int()) return me.Refuse();
  const bool hasOne = std::ranges::count(StacksOf(me), ItemId, &ItemStack::ItemId) > 0;
  if (hasOne) return me.Refuse("已经有神机了");
  if (!me.Pay(Machine().Make)) return;
  me.Give(ItemId, 1);
  me.Send("c_shen_ji_composite"_n, {1, ItemId, 1});
}

void s_shen_ji_oper(Account& me, double Uid) {
  const ItemStack* const machine = MachineToGrow(me, Uid);
  if (!machine) return;
  WearItems(me, {{Uid, machine->IsWorn() ? 0 : kMachinePlace}});
  TellGear(me);
  me.Send("c_shen_ji_oper"_n, {1});
}

void s_shen_ji_upgrade(Account& me, double Uid) {
  const ItemStack* const machine = MachineToGrow(me, Uid);
  if (!machine) return;
  const int level = LevelOfMachine(*machine);
  if (!me.Pay(Machine().After(level))) return;
  SetExtra(me, Uid, "ShenJiLevel"_n, level + 1);
  TellGear(me);
  me.Send("c_shen_ji_upgrade"_n, {1});
}

// It is as new, and all that it has eaten comes back.
void s_shen_ji_rebirth(Account& me, double Uid) {
  const ItemStack* const machine = MachineToGrow(me, Uid);
  if (!machine) return;
  const double eaten = Machine().EatenBy(LevelOfMachine(*machine));
  if (eaten == 0) return me.Refuse();
  if (!me.Pay(Machine().Rebirth)) return;
  SetExtra(me, Uid, "ShenJiLevel"_n, 0);
  TellGear(me);
  const Rewards back{{Machine().Make.item.Int(), eaten}};
  me.Give(back);
  me.Send("c_shen_ji_rebirth"_n, {Uid, ListRewards(back)});
}

// ---- What it gives

const ItemStack* WornMachine(Account& me) {
  const ItemStack* const worn = FindWorn(me, kMachinePlace);
  return worn && worn->ItemId == Machine().Item.Int() ? worn : nullptr;
}

void AddMachine(Account& me, const GearAsked& asked) {
  const ItemStack* const worn = asked.isCaptain ? WornMachine(me) : nullptr;
  if (worn) asked.Add("神机", Machine().GainsAt(LevelOfMachine(*worn)));
}

void AddMachineEffect(Account& me, const EffectsAsked& asked) {
  const ItemStack* const worn = WornMachine(me);
  if (worn) asked.Add(Machine().Effect.Int(), "ShenJi", worn->Uid, LevelOfMachine(*worn));
}

}  // namespace

void AnswerMachine(PracticeServer& server) {
  ANSWER(s_shen_ji_composite);
  ANSWER(s_shen_ji_oper);
  ANSWER(s_shen_ji_upgrade);
  ANSWER(s_shen_ji_rebirth);
  server.On(AddMachine);
  server.On(AddMachineEffect);
}
