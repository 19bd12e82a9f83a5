// The buildings of the home town. They open by the hero's level; the alchemy factory makes money.

#include "sim/practice/home/homeTown.h"

#include <algorithm>
#include <cmath>

#include "feature/home/homeRows.h"
#include "feature/home/talents.h"
#include "sim/practice/clock.h"
#include "sim/practice/home/energyTower.h"
#include "sim/practice/home/exploration.h"
#include "sim/practice/unlock.h"

namespace {

struct HomeTown {
  LASTS(HomeTown, buildings, Money, since)

  struct Building {
    LASTS(Building, Level, UpTime, Talent)

    int Level = 1;
    double UpTime = 0;
    int Talent = 0;
  };
  std::map<int, Building> buildings;  // the open ones
  double Money = HomeConstRow::kTable.At("炼金初始金币"_n).IValue;
  double since = PracticeServer::Now();  // of the last money made
};

void OpenBuildings(Account& me) {
  for (const BuildingRow& row : BuildingRow::kTable) {
    if (row.OpenLevel <= me.Get("Level"_n)) me.State<HomeTown>().buildings.try_emplace(row.Id);
  }
}

AlchemyRow MakeMoney(Account& me) {
  HomeTown& town = me.State<HomeTown>();
  const AlchemyRow row =
      AlchemyRow::kTable.At(std::max(HomeBuildingLevel(me, BuildingRow::kAlchemy), 1))
          .With(HomeTalent(me, BuildingRow::kAlchemy));
  for (auto& [id, building] : town.buildings) ComesWithin(building.UpTime);
  const double passed = PracticeServer::Now() - ComesWithin(town.since);
  const double times = std::floor(passed / row.TimeOnce);
  town.since += times * row.TimeOnce;
  town.Money = std::min(town.Money + times * row.MoneyOnce, row.Warehouse);
  return row;
}

void s_get_metallurgy_info(Account& me) {
  const AlchemyRow row = MakeMoney(me);
  me.Send("c_get_metallurgy_info"_n, {me.State<HomeTown>().Money, row.CT});
}

void s_excavate_money(Account& me) {
  const AlchemyRow row = MakeMoney(me);
  double& money = me.State<HomeTown>().Money;
  if (!HomeBuildingLevel(me, BuildingRow::kAlchemy) || money < 1) return me.Refuse();
  const bool isDouble = host().time.Random(1, 100) <= row.CT;
  const double won = std::exchange(money, 0) * (isDouble ? 2 : 1);
  me.Give(ItemRow::kMoney, won);
  me.Send("c_excavate_money"_n, {won, isDouble ? 1 : 0});
}

void s_level_up_building(Account& me, int Building) {
  if (IsClosed(me, "家园")) return;
  MakeMoney(me);
  auto& buildings = me.State<HomeTown>().buildings;
  const auto found = buildings.find(Building);
  if (found == buildings.end()) return me.Refuse();
  auto& [level, upTime, talent] = found->second;
  const BuildingRow& row = BuildingRow::kTable.At(Building);
  const BuildingLevelRow *const now = row.Level(level), *const next = row.Level(level + 1);
  const double today = PracticeServer::Now();
  const bool isBusy = upTime > 0 && now && today < upTime + now->NeedTime;
  if (!next || isBusy || me.Get("Level"_n) < next->NeedLevel) return me.Refuse();
  const auto& [item, price] = next->Material.front();
  if (!me.Pay(item, price)) return;
  ++level;
  upTime = today;
  if (Building == BuildingRow::kPylon) TellEnergyLevel(me, "c_energy_level_up"_n);
  if (Building == BuildingRow::kExplore) TellTriesToExplore(me);
  me.Send("c_level_up_building"_n, {Building, level, today});
}

void s_home_talent(Account& me, int Building) {
  if (!HomeBuildingLevel(me, Building)) return me.Refuse();
  int& talent = me.State<HomeTown>().buildings[Building].Talent;
  const TalentRow* const next = TalentRow::After(Building, talent);
  if (!me.Pay(TalentRow::StepTo(next, static_cast<int>(me.Get("Level"_n))))) return;
  MakeMoney(me);  // as the factory was until now
  talent = next->id;
  TellHomeTown(me);
}

void ToldOfLevel(Account& me, const LevelRose& /*rise*/) { TellHomeTown(me); }

}  // namespace

int HomeBuildingLevel(Account& me, int building) {
  const auto& buildings = me.State<HomeTown>().buildings;
  const auto found = buildings.find(building);
  return found == buildings.end() ? 0 : found->second.Level;
}

int HomeTalent(Account& me, int building) {
  const auto& buildings = me.State<HomeTown>().buildings;
  const auto found = buildings.find(building);
  return found == buildings.end() ? 0 : found->second.Talent;
}

Table BuildingsOf(Account& owner) {
  OpenBuildings(owner);
  Table all;
  for (const BuildingRow& row : BuildingRow::kTable) {
    all.Push(Table{{"Level", HomeBuildingLevel(owner, row.Id)}, {"UpTime", 0}});
  }
  return all;
}

void TellHomeTown(Account& me) {
  OpenBuildings(me);
  const AlchemyRow row = MakeMoney(me);
  HomeTown& town = me.State<HomeTown>();
  Table open;
  for (const auto& [id, building] : town.buildings) open.Push(id);
  const auto info = [&](int id) {
    const auto found = town.buildings.find(id);
    const auto known = found == town.buildings.end() ? HomeTown::Building{0} : found->second;
    return Table{{"Level", known.Level}, {"UpTime", known.UpTime}, {"Talent", known.Talent}};
  };
  Table factory = info(BuildingRow::kAlchemy), tower = InfoOfTower(me, info(BuildingRow::kPylon)),
        exploration = info(BuildingRow::kExplore);
  factory.Set("Money"_n, town.Money);
  factory.Set("CTinfo"_n, row.CT);
  exploration.Set("PlayMapId"_n, ExploredMap(me));
  me.Send("c_home_town_info"_n, {open, info(BuildingRow::kStarBase), info(BuildingRow::kPlayground),
                                 info(BuildingRow::kBountyHunter), factory, tower, exploration});
  TellTriesToExplore(me);
}

void AnswerHome(PracticeServer& server) {
  ANSWER(s_get_metallurgy_info);
  ANSWER(s_excavate_money);
  ANSWER(s_level_up_building);
  ANSWER(s_home_talent);
  server.OnLogin(TellHomeTown);
  server.On(ToldOfLevel);
}
