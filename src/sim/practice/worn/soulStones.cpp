// The soul stones in the holes of god bodies: two holes for each second piece that is worn.

#include "feature/worn/soulStoneRows.h"

#include "feature/worn/gearRows.h"
#include "sim/practice/bag.h"
#include "sim/practice/growth/gear.h"
#include "sim/practice/growth/skills.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

struct StoneHoles {
  LASTS(StoneHoles, levels)

  explicit StoneHoles(const Account& me) {
    const int level = me.role["SoulStones"_n].Int();
    for (const auto& [place, id] : level ? me.role["Bodies"_n] : Value()) {
      const BodyRow& body = BodyRow::kTable.At(id);
      levels[body.ShenTiType][body.Index] = level;
    }
  }
  std::map<int, std::map<int, int>> levels;  // by type and hole
};

// What the levels of a row add up to.
int SumOf(const std::map<int, int>& row) {
  int sum = 0;
  for (const auto& [hole, level] : row) sum += std::clamp(level, 0, SoulStoneRow::kMostLevel);
  return sum;
}

// Of the types whose holes are full.
void TellStoneEffects(Account& me, Account& whose) {
  Table effects;
  for (const SoulStoneRow& stone : SoulStoneRow::kTable) {
    const std::map<int, int>& row = whose.State<StoneHoles>().levels[stone.ShenTiType];
    if (row.size() < SoulStoneRow::kHoles) continue;
    effects.Push(Table{{"ItemId", stone.id}, {"Value", stone.PercentOfSkill(SumOf(row))}});
  }
  me.Send("c_soul_stone_special_effect"_n, {whose.Uid(), effects});
}

void TellStones(Account& me) {
  Table stones;
  for (const SoulStoneRow& stone : SoulStoneRow::kTable) {
    const std::map<int, int>& row = me.State<StoneHoles>().levels[stone.ShenTiType];
    for (const auto& [hole, level] : row) {
      stones.Push(Table{{"FrameType", stone.ShenTiType},
                        {"Gidx", PairOf(hole)},
                        {"Hidx", PlaceInPair(hole)},
                        {"ItemId", stone.id},
                        {"Level", level}});
    }
  }
  me.Send("c_soul_stone_info_list"_n, {stones});
  TellStoneEffects(me, me);
}

int CountBodies(Account& me, int type) {
  return static_cast<int>(std::ranges::count_if(StacksOf(me), [=](const ItemStack& stack) {
    const BodyRow* const piece = stack.IsWorn() ? BodyRow::kTable.Find(stack.ItemId) : nullptr;
    return piece && piece->ShenTiType == type;
  }));
}

// What was there comes back into the bag.
void TakeStoneOut(Account& me, int type, int hole) {
  std::map<int, int>& row = me.State<StoneHoles>().levels[type];
  const auto old = row.find(hole);
  if (old == row.end()) return;
  const int level = old->second;
  row.erase(old);
  GiveItem(me, SoulStoneRow::Of(type).id, 1, level);
}

void s_soul_stone_wield(Account& me, int FrameType, int Gidx, int Hidx, int ItemId, int Level) {
  if (IsClosed(me, "魂石")) return;
  const SoulStoneRow* const stone = SoulStoneRow::kTable.Find(ItemId);
  const int hole = HoleOf(Gidx, Hidx);
  if (!stone || stone->ShenTiType != FrameType || !hole) return me.Refuse();
  if (hole > SoulStoneRow::HolesOf(CountBodies(me, FrameType))) {
    return me.Refuse("装备更多神体才能开启这个孔");
  }
  if (CountItem(me, ItemId, Level) < 1) return me.Refuse();
  TakeItem(me, ItemId, 1, Level);
  TakeStoneOut(me, FrameType, hole);
  me.State<StoneHoles>().levels[FrameType][hole] = Level;
  TellStoneEffects(me, me);
  TellGear(me);
  me.Send("c_soul_stone_wield"_n, {FrameType, Gidx, Hidx,
                                   Table{{"FrameType", FrameType},
                                         {"Gidx", Gidx},
                                         {"Hidx", Hidx},
                                         {"ItemId", ItemId},
                                         {"Level", Level}}});
}

void s_soul_stone_unwield(Account& me, int FrameType, int Gidx, int Hidx) {
  const auto& rows = me.State<StoneHoles>().levels;
  const auto row = rows.find(FrameType);
  const int hole = HoleOf(Gidx, Hidx);
  if (row == rows.end() || !row->second.contains(hole)) return me.Refuse();
  TakeStoneOut(me, FrameType, hole);
  TellStoneEffects(me, me);
  TellGear(me);
  me.Send("c_soul_stone_unwield"_n, {FrameType, Gidx, Hidx});
}

void s_soul_stone_enhance(Account& me, int ItemId, int Level) {
  if (IsClosed(me, "魂石")) return;
  if (!SoulStoneRow::kTable.Find(ItemId) || Level < 1) return me.Refuse();
  if (Level >= SoulStoneRow::kMostLevel) return me.Refuse("已达到最高等级");
  if (CountItem(me, ItemId, Level) < kStonesForNext) return me.Refuse("需要两颗同级的魂石");
  TakeItem(me, ItemId, kStonesForNext, Level);
  GiveItem(me, ItemId, 1, Level + 1);
  me.Send("c_soul_stone_enhance"_n, {ItemId, Level + 1});
}

void AddSoulStones(Account& me, const GearAsked& asked) {
  for (const SoulStoneRow& stone : SoulStoneRow::kTable) {
    const int sum = SumOf(me.State<StoneHoles>().levels[stone.ShenTiType]);
    if (sum > 0) asked.Add("魂石", stone.GainsAt(sum));
  }
}

}  // namespace

void AnswerSoulStones(PracticeServer& server) {
  ANSWER(s_soul_stone_wield);
  ANSWER(s_soul_stone_unwield);
  ANSWER(s_soul_stone_enhance);
  server.OnLogin(TellStones);
  server.On(AddSoulStones);
  server.On<StrengthAsked>(
      [](Account& me, const StrengthAsked& asked) { TellStoneEffects(me, asked.whose); });
}
