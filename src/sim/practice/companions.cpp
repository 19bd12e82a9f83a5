// The companions of an account, and what it does to raise them.

#include "sim/practice/companions.h"

#include <algorithm>

#include "combat/battle/stage/stageRow.h"
#include "feature/growth/companionRows.h"
#include "sim/practice/bag.h"
#include "sim/practice/gear.h"
#include "sim/practice/quests.h"
#include "sim/practiceServer.h"

Value CompanionOf(const Caller& me, const Value& Id) {
  for (const auto& [place, companion] : me.role["Mercenaries"_n]) {
    if (companion["Id"_n] == Id) return companion;
  }
  return {};
}

void SetOf(Caller& me, const Value& companion, Name attribute, double value) {
  if (companion[attribute] == value) return;
  companion.AsTable().Set(attribute, value);
  me.Send("c_mercenary_attr_change"_n,
          {me.Uid(), companion["Id"_n], Table::List({attribute}), Table::List({value})});
  if (attribute == "MLevel"_n && companion["Id"_n] == me.role["UseMid"_n]) me.Set(attribute, value);
}

void AddPowerOf(Caller& me, const Value& companion, double power) {
  power = std::round(power);
  if (power == 0) return;
  SetOf(me, companion, "Fighting"_n, companion["Fighting"_n].Number() + power);
  me.Add("Fighting"_n, power);
}

void JoinCompanion(Caller& me, const Table& companion) {
  me.role["Mercenaries"_n].AsTable().Push(companion);
  me.Add("Fighting"_n, companion["Fighting"_n].Number());
  me.Send("c_add_mercenary_ver"_n, {me.Uid(), companion});
  TellGear(me);
}

void TeachCompanion(Caller& me, const Value& companion, double exp) {
  constexpr double kPowerOfLevel = 200;
  const int most = me.role["Level"_n].Int();
  const int from = companion["MLevel"_n].Int();
  int level = from;
  exp += companion["Exp"_n].Number();
  for (; level < most && exp >= CompanionExpOf(level); ++level) exp -= CompanionExpOf(level);
  SetOf(me, companion, "Exp"_n, std::min(exp, CompanionExpOf(level)));
  SetOf(me, companion, "MLevel"_n, level);
  AddPowerOf(me, companion, kPowerOfLevel * (level - from));
}

namespace {

// ---- Its level

// How much it can still learn: until the next level would be above its player's.
double RoomOf(const Caller& me, const Value& companion) {
  double room = -companion["Exp"_n].Number();
  for (int level = companion["MLevel"_n].Int(); level <= me.Get("Level"_n); ++level) {
    room += CompanionExpOf(level);
  }
  return room;
}

void s_mercenary_add_exp(Caller& me, const Value& Id, int ItemId, int Count) {
  const Value companion = CompanionOf(me, Id);
  const ItemRow* const book = ItemRow::Find(ItemId);
  if (!companion || !book || book->MercenaryExp <= 0 || Count < 1) return me.Refuse();
  const double room = RoomOf(me, companion);
  if (room <= 0) return me.Refuse("伙伴的等级不能超过你的等级");
  const double used = std::min<double>(Count, std::ceil(room / book->MercenaryExp));
  if (!me.Pay(ItemId, used)) return;
  const Value before = companion["MLevel"_n];
  TeachCompanion(me, companion, used * book->MercenaryExp);
  CountForQuests(me, "佣兵喂药");
  if (companion["MLevel"_n] != before) me.Send("c_mercenary_upgrade"_n, {Id, 1});
  me.Send("c_mercenary_add_exp"_n, {1});
}

// Who fights learns from it.
void Learn(Caller& me, double exp) {
  for (const auto& [place, companion] : me.role["Mercenaries"_n]) {
    if (companion["Fight"_n] == 1) TeachCompanion(me, companion, exp);
  }
}
void LearnFromWin(Caller& me, const StageWon& won) { Learn(me, won.stage.MercenaryExp); }
void LearnFromSweep(Caller& me, const StageSwept& swept) {
  Learn(me, swept.stage.MercenaryExp * swept.times);
}

}  // namespace

void AnswerCompanions(PracticeServer& server) {
  ANSWER(s_mercenary_add_exp);
  server.On(LearnFromWin);
  server.On(LearnFromSweep);
}
