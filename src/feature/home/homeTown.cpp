#include "feature/home/homeTown.h"

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/extension/notification.h"
#include "base/messages.h"
#include "base/timeMgr.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/goals.h"
#include "feature/home/exploration.h"
#include "feature/home/homeRows.h"
#include "feature/home/missions.h"
#include "feature/home/talents.h"
#include "feature/home/visits.h"
#include "link/networkMgr.h"
#include "record/item/bag.h"
#include "record/item/itemRow.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"

namespace {

enum Badge { kIsFull = 220, kMissionIsOver, kCanBuild = 224, kIsExplored = 226 };

}  // namespace

clsHomeTownDataMgr& HomeTownDataMgr() { return Client::Current().Get<clsHomeTownDataMgr>(); }

void AddHomeTown(Client& client) { client.Add<clsHomeTownDataMgr>(); }

clsHomeTownDataMgr::clsHomeTownDataMgr() {
  Client::Current().Get<NotifyTimes>().GetHomeTownTime = [this] { return GetHomeTownTime(); };
  clsForMaker& on = for_maker();
  on.Install("c_home_town_info",
             [this](const std::vector<int>& OpenList, const Value& /*MatrixInfo*/,
                    const Value& /*ParkInfo*/, const Value& HunterInfo, const Value& MetallurgyInfo,
                    const Value& EnergyInfo, const Value& ExploreInfo) {
               Update(OpenList, HunterInfo, MetallurgyInfo, EnergyInfo, ExploreInfo);
             });
  on.Install("c_level_up_building", [this](int Building, int Level, double NowTime) {
    UpdateBuildUp(Building, Level, NowTime);
  });
  on.Install("c_excavate_money",
             [this](double Money, int CTinfo) { ReceiveAlchemyMoney(Money, CTinfo > 0); });
  on.Install("c_get_metallurgy_info",
             [this](double Money, const Value& /*CTinfo*/) { UpdateAlchemyCTInfo(Money); });

  RedDotMgr().Answer(kIsFull, [this] { return IsCheckAlchemyFull(); });
  RedDotMgr().Answer(kCanBuild, [this] { return IsCheckUpBulidOver(); });
  RedDotMgr().Answer(kIsExplored, [this] { return CanResetExploration(); });
  uiMgr().Offer("HomeTownView"_n, "homeTown/view", [this](clsCompBaseUI& view, const Args& params) {
    const bool isVisit(params[0]);  // to a friend
    view.Show("Visit"_n, isVisit);
    if (isVisit) {
      return view.Follow({"c_visit_friend_home_town"_n}, [&view] { homeVisits().Show(view); });
    }
    view.Follow({"c_reconnect_flag"_n}, [] { for_caller().Send("s_get_metallurgy_info"_n); });
    view.Follow(EventMgr(),
                {"HOME_TOWN_BUILD"_n, "HOME_BULID_UPDATE"_n, "HOME_EXPLORE_UPDATE"_n,
                 "HOME_HUNTER_UPDATE"_n, "HOME_PYLON_UPDATE"_n},
                [this, &view] { ShowBuildings(view); });
    view.Follow({"c_get_metallurgy_info"_n, "c_excavate_money"_n, "c_explore_info"_n},
                [this, &view] { ShowBuildings(view); });
  });
}

// ---- What the server tells

void clsHomeTownDataMgr::Update(const std::vector<int>& OpenList, const Value& HunterInfo,
                                const Value& MetallurgyInfo, const Value& EnergyInfo,
                                const Value& ExploreInfo) {
  const auto keep = [this](int building, const Value& info) {
    told.buildings[building] = {info["Level"_n].Int(), info["UpTime"_n].Number(),
                                info["Talent"_n].Int()};
  };
  keep(BuildingRow::kBountyHunter, HunterInfo);
  keep(BuildingRow::kAlchemy, MetallurgyInfo);
  keep(BuildingRow::kPylon, EnergyInfo);
  keep(BuildingRow::kExplore, ExploreInfo);
  told.open = {OpenList.begin(), OpenList.end()};
  UpdateAlchemyCTInfo(MetallurgyInfo["Money"_n].Number());
  m_Tower.Update(EnergyInfo);
  ExploreData().SetPlayMapId(ExploreInfo["PlayMapId"_n].Int());
  EventMgr().DispatchEvent("HOME_TOWN_BUILD"_n);
}

void clsHomeTownDataMgr::UpdateBuildUp(int Building, int Level, double NowTime) {
  const BuildingRow* const row = BuildingRow::kTable.Find(Building);
  if (!row) return;
  told.buildings[Building] = {Level, NowTime, TalentOf(Building)};
  // All of these raise "HOME_TOWN_BUILD" when they are due.
  const Name clock = Building == BuildingRow::kBountyHunter ? "UPDATE_HOME_HUNTER_BUILD"_n
                     : Building == BuildingRow::kPylon      ? "UPDATE_HOME_PYLON_BUILD"_n
                     : Building == BuildingRow::kExplore    ? "UPDATE_HOME_EXPLORE_BUILD"_n
                                                            : "UPDATE_HOME_ALCHEMY_BUILD"_n;
  TimeMgr().DelClock(clock);
  TimeMgr().AddClock(clock, {}, BusyUntil(*row));
  EventMgr().DispatchEvent("HOME_BULID_UPDATE"_n);
}

void clsHomeTownDataMgr::ReceiveAlchemyMoney(double Money, bool isDouble) {
  if (Money <= 0) return;
  told.Money = 0;
  const Name words = isDouble ? "炼金暴击描述2"_n : "炼金暴击描述1"_n;
  MessageMgr().ShowMessage(text::Format(HomeConstRow::kTable.At(words).SValue, {Money}),
                           clsMessageMgr::kToast);
}

int clsHomeTownDataMgr::LevelOf(int building) const {
  const auto known = told.buildings.find(building);
  const bool isOpen = told.open.contains(building) && known != told.buildings.end();
  return isOpen ? known->second.Level : 0;
}

int clsHomeTownDataMgr::TalentOf(int building) const {
  const auto known = told.buildings.find(building);
  return known == told.buildings.end() ? 0 : known->second.Talent;
}

std::optional<AlchemyRow> clsHomeTownDataMgr::Factory() const {
  const auto known = told.buildings.find(BuildingRow::kAlchemy);
  if (known == told.buildings.end()) return {};
  const AlchemyRow* const row = AlchemyRow::kTable.Find(known->second.Level);
  return row ? std::optional(row->With(known->second.Talent)) : std::nullopt;
}

// Its money is asked for as often as it grows.
void clsHomeTownDataMgr::UpdateAlchemyCTInfo(double Money) {
  told.Money = Money;
  TimeMgr().DelClock("AlchemyData"_n);
  if (Factory()) TimeMgr().AddClock("AlchemyData"_n, Factory()->TimeOnce);
}

bool clsHomeTownDataMgr::IsCheckAlchemyFull() const {
  return Factory() && told.Money >= Factory()->Warehouse;
}

// ---- The page

double clsHomeTownDataMgr::BusyUntil(const BuildingRow& building) const {
  const auto known = told.buildings.find(building.Id);
  if (known == told.buildings.end() || known->second.UpTime <= 0) return 0;
  const BuildingLevelRow* const level = building.Level(known->second.Level);
  return level ? known->second.UpTime + level->NeedTime : 0;
}

const BuildingLevelRow* clsHomeTownDataMgr::NextLevel(const BuildingRow& building) const {
  const auto known = told.buildings.find(building.Id);
  if (known == told.buildings.end() || !told.open.contains(building.Id)) return nullptr;
  const BuildingLevelRow* const next = building.Level(known->second.Level + 1);
  const bool isReady = next && BusyUntil(building) <= TimeMgr().GetTime() &&
                       UserMgr().Hero()->GetLevel() >= next->NeedLevel;
  return isReady ? next : nullptr;
}

// The last work is over, and the next can be paid.
bool clsHomeTownDataMgr::CanBuild(const BuildingRow& building) const {
  const BuildingLevelRow* const next = NextLevel(building);
  if (!next) return false;
  const auto& [item, price] = next->Material.front();
  return bag().GetItemAmountByItemId(item) >= price;
}

bool clsHomeTownDataMgr::IsCheckUpBulidOver() const {
  for (const BuildingRow& building : BuildingRow::kTable) {
    if (CanBuild(building)) return true;
  }
  return false;
}

// Until the factory is full, a building has been raised, a mission is over or scrolls are made,
// whatever comes first.
double clsHomeTownDataMgr::GetHomeTownTime() const {
  double nearest = -1;
  const auto comesIn = [&nearest](double seconds) {
    if (seconds > 0 && (nearest < 0 || seconds < nearest)) nearest = seconds;
  };
  if (const auto row = Factory(); row && told.open.contains(BuildingRow::kAlchemy)) {
    comesIn((row->Warehouse - told.Money) / row->MoneyOnce * row->TimeOnce);
  }
  for (const BuildingRow& row : BuildingRow::kTable) comesIn(BusyUntil(row) - TimeMgr().GetTime());
  comesIn(m_Tower.TimeLeft());
  for (const auto& [pid, mission] : missions().GetMissionInfos()) {
    comesIn(mission["EndTime"_n].Number() - TimeMgr().GetTime());
  }
  return nearest;
}

// Where the hero has stopped, else the first that still has something; none when the day's tries
// are used up.
int clsHomeTownDataMgr::MapToExplore() const {
  const ExploreRow* const level = ExploreRow::kTable.Find(LevelOf(BuildingRow::kExplore));
  if (!level || ExploreData().GetRemainingTimes() < 1) return 0;
  const auto isLeft = [](int map) {
    return ExploreData().GetMap(map).Progress() < EXPLORE_MAPNODE_COUNT;
  };
  const int last = ExploreData().GetLastMap();
  if (last > 0 && last <= level->OpenMapNum && isLeft(last)) return last;
  for (int map = 1; map <= level->OpenMapNum; ++map) {
    if (isLeft(map)) return map;
  }
  return 0;
}

// Once all maps are done, for the tries that are left.
bool clsHomeTownDataMgr::CanResetExploration() const {
  return LevelOf(BuildingRow::kExplore) && !MapToExplore() &&
         ExploreData().GetRemainingTimes() > 0 &&
         ExploreData().GetUsedDailyResetTimes() < HomeConstRow::kTable.At("探险重置"_n).IValue;
}

std::string clsHomeTownDataMgr::StateOf(const BuildingRow& building) const {
  if (building.Id == BuildingRow::kAlchemy) {
    return text::Format("库存 %d/%d 金币", {told.Money, Factory() ? Factory()->Warehouse : 0});
  }
  if (building.Id == BuildingRow::kExplore) {
    return MapToExplore() || CanResetExploration()
               ? text::Format("今日剩余 %d 次", {ExploreData().GetRemainingTimes()})
               : "今日已探完";
  }
  if (building.Id == BuildingRow::kBountyHunter) {
    return missions().HasFinishTask() ? "有任务已完成" : "派遣伙伴执行任务";
  }
  if (building.Id == BuildingRow::kPylon) return m_Tower.State();
  return "";
}

void clsHomeTownDataMgr::ShowBuildings(clsCompBaseUI& view) {
  std::vector<const BuildingRow*> buildings;
  Table records;
  for (const BuildingRow& building : BuildingRow::kTable) {
    if (building.IsToCome()) continue;
    const int level = LevelOf(building.Id);
    buildings.push_back(&building);
    records.Push(Table{{"Building", building.Id},
                       {"Stage", level},
                       {"Name", building.name},
                       {"Level", level ? text::Format("Lv.%d", {level}) : ""},
                       {"State", level ? StateOf(building) : building.OpenTips}});
  }
  view.FillList("List"_n, "homeTown/row", records, ShowHouse);
  for (std::size_t i = 0; i < buildings.size(); ++i) {
    FillCard(view, *view.Rows("List"_n)[i], *buildings[i]);
  }
}

void clsHomeTownDataMgr::FillCard(clsCompBaseUI& view, clsCompBaseUI& card,
                                  const BuildingRow& building) {
  const int level = LevelOf(building.Id);
  const bool isOpen = level > 0;
  card.Show("TakeBtn"_n, isOpen && building.Id == BuildingRow::kAlchemy && told.Money >= 1);
  card.OnClick("TakeBtn"_n,
               [] { networkMgr().SendPto("s_excavate_money"_n, {"c_excavate_money"_n}); });
  card.Show("MissionBtn"_n, isOpen && building.Id == BuildingRow::kBountyHunter);
  card.Show("MakeBtn"_n, isOpen && building.Id == BuildingRow::kPylon);
  card.OnClick("MakeBtn"_n, [this, &view] { m_Tower.Open(view); });
  card.Show("ExploreBtn"_n, building.Id == BuildingRow::kExplore && MapToExplore());
  card.OnClick("ExploreBtn"_n, [this] {
    networkMgr().SendPto("s_enter_explore_scence"_n, {"c_enter_place"_n},
                         {[] { ReleaseHomeTownView(); }}, {MapToExplore()});
  });

  card.Show("TalentBtn"_n, isOpen && !TalentRow::Of(building.Id).empty());
  card.OnClick("TalentBtn"_n, [&view, id = building.Id] { OpenTalents(view, id); });
  card.Show("ResetBtn"_n, building.Id == BuildingRow::kExplore && CanResetExploration());
  card.OnClick("ResetBtn"_n,
               [] { networkMgr().SendPto("s_reset_explore"_n, {"c_used_reset_times"_n}); });

  // A tap on the building does what its own button does.
  for (const Name act : {"TakeBtn"_n, "MissionBtn"_n, "MakeBtn"_n, "ExploreBtn"_n, "ResetBtn"_n}) {
    const Node& button = card.Comp(act);
    if (!button.IsVisible()) continue;
    card.Comp("HouseBtn"_n).On(UiEvent::OnLButtonUp, button.Handler(UiEvent::OnLButtonUp));
  }

  const BuildingLevelRow *const now = building.Level(level), *const next =
                                                                 building.Level(level + 1);
  const double until = isOpen ? BusyUntil(building) : 0;
  const bool isBusy = until > TimeMgr().GetTime();
  card.Show("UpBtn"_n, NextLevel(building));
  const auto mark = [&card](Name button, int badge, bool holds) {
    RedDotMgr().Mark("HomeTown"_n, &card.Comp(button), badge, holds);
  };
  mark("UpBtn"_n, kCanBuild, CanBuild(building));
  mark("TakeBtn"_n, kIsFull, IsCheckAlchemyFull());
  mark("MissionBtn"_n, kMissionIsOver, missions().HasFinishTask());
  mark("ResetBtn"_n, kIsExplored, CanResetExploration());
  card.OnClick("UpBtn"_n, [next, &building] {
    const auto& [item, price] = next->Material.front();
    AsksFirst({item, price}, "升级" + building.name,
              Claims("s_level_up_building"_n, {building.Id}))();
  });
  if (isBusy) {
    const std::tm done = host().time.Local(static_cast<std::int64_t>(until));
    card.SetText("NextLab"_n, text::Format("建造中，%02d:%02d完成", {done.tm_hour, done.tm_min}));
  } else if (now && next) {
    const auto& [item, price] = next->Material.front();
    card.SetText("NextLab"_n, text::Format("%s（%d级）#r%s",
                                           {now->Tips, next->NeedLevel, AmountOf({item, price})}));
  } else {
    card.SetText("NextLab"_n, now ? now->Tips : "");
  }
}
