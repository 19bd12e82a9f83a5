// The energy tower of the home town. It makes scrolls, one sort at a time. The energy that its
// owner drinks feeds it, too, so that he wins more.

#include "sim/practice/home/energyTower.h"

#include <algorithm>

#include "feature/home/homeRows.h"
#include "sim/practice/bag.h"
#include "sim/practice/clock.h"
#include "sim/practice/home/homeTown.h"
#include "sim/practice/rewards.h"

namespace {

struct Tower {
  LASTS(Tower, fed, ItemId, Count, end)

  double LeftTime() {
    return std::max(ComesWithin(end, SecondsToMake(ItemId)) - PracticeServer::Now(), 0.);
  }

  double fed = 0;
  int ItemId = 0, Count = 0;  // the scrolls in the making, if any
  double end = 0;
};

// None while it is closed.
const TowerRow* LevelOfTower(Account& me) {
  return TowerRow::kTable.Find(HomeBuildingLevel(me, BuildingRow::kPylon));
}

struct Energy {
  int level = 1;
  double exp = 0;  // towards the next
};

// What goes beyond the highest level that the building allows counts once it has been raised.
Energy EnergyOf(Account& me) {
  const TowerRow* const row = LevelOfTower(me);
  Energy energy{1, me.State<Tower>().fed};
  for (; row && energy.level < row->OpenEnergyLv; ++energy.level) {
    const double needed = EnergyRow::kTable.At(energy.level).LvExp;
    if (energy.exp < needed) break;
    energy.exp -= needed;
  }
  return energy;
}

void s_scroll_make(Account& me, int ItemId) {
  const TowerRow* const row = LevelOfTower(me);
  Tower& tower = me.State<Tower>();
  if (!row || !row->Material.contains(ItemId)) return me.Refuse("能量塔还不能制作这种卷轴");
  if (tower.ItemId) return me.Refuse("能量塔正在制作卷轴");
  tower.ItemId = ItemId;
  tower.Count = row->MakeCount;
  tower.end = PracticeServer::Now() + SecondsToMake(ItemId);
  me.Send("c_scroll_make"_n, {ItemId, tower.Count, tower.LeftTime()});
}

void s_make_scroll_done(Account& me) {
  Tower& tower = me.State<Tower>();
  if (!tower.ItemId || tower.LeftTime() > 0) return me.Refuse("卷轴还没有完成");
  const Rewards scrolls{{std::exchange(tower.ItemId, 0), 1.0 * tower.Count}};
  GiveWon(me, scrolls);
  ShowRewards(me, scrolls);
  me.Send("c_make_scroll_done"_n, {1});
}

void DrinkEnergy(Account& me, const ItemUsed& used) {
  const double* const energy = used.item.Adds.Find("GiftEnergy"_n);
  if (!energy || !LevelOfTower(me)) return;
  me.State<Tower>().fed += *energy * used.count;
  TellEnergyLevel(me, "c_use_energy_property"_n);
}

}  // namespace

Table InfoOfTower(Account& me, Table info) {
  const Energy energy = EnergyOf(me);
  Tower& tower = me.State<Tower>();
  info.Set("EnergyLevel"_n, energy.level);
  info.Set("EnergyExp"_n, energy.exp);
  info.Set("ItemId"_n, tower.ItemId);
  info.Set("Count"_n, tower.Count);
  info.Set("LeftTime"_n, tower.LeftTime());
  return info;
}

void TellEnergyLevel(Account& me, Name message) {
  const Energy energy = EnergyOf(me);
  me.Send(message, {energy.level, energy.exp});
}

double EnergyRate(Account& me) { return EnergyRow::kTable.At(EnergyOf(me).level).Rate; }

void AnswerEnergyTower(PracticeServer& server) {
  ANSWER(s_scroll_make);
  ANSWER(s_make_scroll_done);
  server.On(DrinkEnergy);
}
